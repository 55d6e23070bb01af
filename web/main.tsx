import {AppRegistry} from 'react-native';
import {App} from '../src/app/ui/app';

AppRegistry.registerComponent('App', () => App);
AppRegistry.runApplication('App', {rootTag: document.getElementById('phone')});

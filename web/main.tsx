import {AppRegistry} from 'react-native';
import {App} from '../src/app/ui/app';
import {KitPage} from './kit-page';

AppRegistry.registerComponent('App', () => (new URLSearchParams(location.search).has('kit') ? KitPage : App));
AppRegistry.runApplication('App', {rootTag: document.getElementById('phone')});

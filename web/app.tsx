import {AppRegistry} from 'react-native';
import {App} from '../src/app/ui/app';
import {KitPage} from './kit-page';
import {PhonePage} from './phone-page';
import {RidesPage} from './rides-page';
import {scene} from './scene';

const Page = scene().has('kit') ? KitPage : scene().has('phone') ? PhonePage : scene().has('rides') ? RidesPage : App;

AppRegistry.registerComponent('App', () => Page);
AppRegistry.runApplication('App', {rootTag: document.getElementById('phone')});

// These two come first: the phone's own URL misreads hosts, and it has no secure random numbers.
import 'react-native-url-polyfill/auto';
import 'react-native-get-random-values';
import {AppRegistry} from 'react-native';
import {App} from './src/app/ui/app';

AppRegistry.registerComponent('App', () => App);

/** Never ends: for as long as the phone runs it, timers go on behind other apps. */
AppRegistry.registerHeadlessTask('Watch', () => () => new Promise(() => {}));

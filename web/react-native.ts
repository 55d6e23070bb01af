// What `react-native` is in the browser and in unit tests: react-native-web, with what it lacks of Android.
import {Animated as WebAnimated, Platform as WebPlatform} from 'react-native-web';
import {nativeModules} from './native-modules';

export * from 'react-native-web';
export {BackHandler, Linking, PermissionsAndroid, requireNativeComponent, Share} from './android';
export {Image} from './image';
export {Keyboard, KeyboardAvoidingView} from './keyboard';
export {RefreshControl} from './refresh-control';
export {Text} from './text';

/** An animation that is broken off asks for it by this name. */
Object.assign(globalThis, {global: globalThis});

type Choices<T> = {android?: T; native?: T; default?: T};

export const Platform = {
  ...WebPlatform,
  OS: 'android',
  Version: 34,
  select: <T>(choices: Choices<T>) =>
    'android' in choices ? choices.android : 'native' in choices ? choices.native : choices.default,
};

/** The phone animates outside of JavaScript; the browser cannot, and would complain each time it is asked to. */
const scripted =
  <Target, Config extends {useNativeDriver: boolean}, Started>(start: (target: Target, config: Config) => Started) =>
  (target: Target, config: Config) =>
    start(target, {...config, useNativeDriver: false});

export const Animated = {
  ...WebAnimated,
  event: scripted(WebAnimated.event),
  spring: scripted(WebAnimated.spring),
  timing: scripted(WebAnimated.timing),
};

export const TurboModuleRegistry = {
  get: (name: string) => nativeModules[name] ?? null,
};

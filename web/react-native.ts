// What `react-native` is in the browser and in unit tests: react-native-web, with what it lacks of Android.
import {Platform as WebPlatform} from 'react-native-web';
import {nativeModules} from './native-modules';

export * from 'react-native-web';

type Choices<T> = {android?: T; native?: T; default?: T};

export const Platform = {
  ...WebPlatform,
  OS: 'android',
  Version: 34,
  select: <T>(choices: Choices<T>) =>
    'android' in choices ? choices.android : 'native' in choices ? choices.native : choices.default,
};

export const TurboModuleRegistry = {
  get: (name: string) => nativeModules[name] ?? null,
};

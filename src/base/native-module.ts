import {type TurboModule, TurboModuleRegistry} from 'react-native';

/** A native module of the phone, or null where it is not installed. Every operation may be missing. */
export const findNativeModule = <T extends object>(name: string) =>
  TurboModuleRegistry.get<Partial<T> & TurboModule>(name);

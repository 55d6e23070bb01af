import {type TurboModule, TurboModuleRegistry} from 'react-native';

/** A native module of the phone, or null where it is missing or does not start. Every operation may be missing. */
export function findNativeModule<T extends object>(name: string) {
  try {
    return TurboModuleRegistry.get<Partial<T & NativeEvents> & TurboModule>(name);
  } catch {
    return null;
  }
}

interface NativeEvents {
  addListener(event: string, callback: (payload: never) => void): {remove(): void};
}

/** Subscribes to an event of a native module. The remover ends this one subscription and never throws. */
export function listen(module: Partial<NativeEvents> | null, event: string, handler: (payload: never) => void) {
  const subscription = module?.addListener?.(event, payload => handler(payload)); // One handler may subscribe twice.
  return () => {
    try {
      subscription?.remove();
    } catch {
      // The module is gone, and the subscription with it.
    }
  };
}

import {NativeEventEmitter, type NativeModule, type TurboModule, TurboModuleRegistry} from 'react-native';

/** A native module of the phone, or null where it is missing or does not start. Every operation may be missing. */
export function findNativeModule<T extends object>(name: string) {
  try {
    return TurboModuleRegistry.get<Partial<T & NativeEvents> & TurboModule>(name);
  } catch {
    return null;
  }
}

/**
 * How a native module tells its events. One that can keep callbacks does it as here. One in Kotlin can't: it has
 * `addListener(event)` and `removeListeners(count)`, which may do nothing, and emits through `RCTDeviceEventEmitter`.
 */
export interface NativeEvents<Event extends string = string> {
  /** The payload is the event's own. */
  addListener(event: Event, callback: (payload: never) => void): {remove(): void};
}

/** Subscribes to an event of a native module. The remover ends this one subscription and never throws. */
export function listen(
  module: Partial<NativeEvents | NativeModule> | null,
  event: string,
  handler: (payload: never) => void,
) {
  const callback = (payload: unknown) => handler(payload as never); // One handler may subscribe twice.
  const emitter = !module || keepsCallbacks(module) ? module : new NativeEventEmitter(module as NativeModule);
  const subscription = emitter?.addListener(event, callback);
  return () => {
    try {
      subscription?.remove();
    } catch {
      // The module is gone, and the subscription with it.
    }
  };
}

const keepsCallbacks = (module: Partial<NativeEvents | NativeModule>): module is NativeEvents =>
  module.addListener !== undefined && module.addListener.length !== 1;

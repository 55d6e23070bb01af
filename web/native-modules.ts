import type {ComponentType} from 'react';
import type {ViewProps} from 'react-native';

/** The phone's native modules by name. The page plays them; unit tests put their own here. */
export const nativeModules: Record<string, object> = {RNSVGSvgViewModule: {}};

export const nativeViews: Record<string, ComponentType<ViewProps>> = {};

/** The events of one module. As on the phone, they come when the app has finished its step. */
export function createEmitter<Events>() {
  const listeners = new Set<{event: keyof Events; callback: (payload: never) => void}>();
  return {
    addListener(event: keyof Events, callback: (payload: never) => void) {
      const listener = {event, callback};
      listeners.add(listener);
      return {remove: () => void listeners.delete(listener)};
    },
    emit<Name extends keyof Events>(event: Name, payload: Events[Name]) {
      queueMicrotask(() => {
        for (const listener of [...listeners]) if (listener.event === event) listener.callback(payload as never);
      });
    },
  };
}

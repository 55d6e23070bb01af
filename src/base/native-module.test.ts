import {DeviceEventEmitter} from 'react-native';
import {expect, test, vi} from 'vitest';
import {listen} from './native-module';

test('each subscription to a native event ends alone, and ending it never fails', () => {
  const callbacks = new Set<(payload: never) => void>();
  const module = {
    addListener(_: string, callback: (payload: never) => void) {
      callbacks.add(callback);
      return {
        remove() {
          if (!callbacks.delete(callback)) throw new Error('unknown listener');
        },
      };
    },
  };
  const hear = vi.fn((_: {visible: boolean}) => {});
  const removeFirst = listen(module, 'onHudVisibilityChanged', hear);
  listen(module, 'onHudVisibilityChanged', hear);
  removeFirst();
  removeFirst();

  for (const callback of callbacks) callback({visible: true} as never);
  expect(hear.mock.calls).toEqual([[{visible: true}]]);
  expect(listen(null, 'onHudVisibilityChanged', hear)).not.toThrow();
});

test.each([
  ['takes the name of an event alone', {addListener(_event: string) {}, removeListeners(_count: number) {}}],
  ['keeps no listeners', {}],
])('a module that %s is heard through the emitter that all share', (_, module) => {
  const hear = vi.fn((_: {online: boolean}) => {});
  const remove = listen(module, 'onNetworkStatusChanged', hear);
  DeviceEventEmitter.emit('onNetworkStatusChanged', {online: false});
  remove();
  DeviceEventEmitter.emit('onNetworkStatusChanged', {online: true});
  expect(hear.mock.calls).toEqual([[{online: false}]]);
});

import {deriveDispatchWsUrl} from '../../base/server-address';
import type {RideSourceMessage} from '../../core/ride-source';
import {InternalDispatchSource} from '../../server/dispatch-source';
import type {Life} from '../base/life';

export type DispatchState = 'Đang tắt' | 'Đang nối' | 'Đã nối' | 'Mất nối';

/** The rides of the app's own server. Gives what ends them. */
export function startDispatch(
  life: Life,
  serverUrl: string,
  onMessage: (message: RideSourceMessage) => void,
  tellState: (state: DispatchState) => void,
): () => void {
  const source = new InternalDispatchSource(deriveDispatchWsUrl(serverUrl));
  tellState('Đang nối');
  const unsubscribe = source.onMessage(onMessage);
  void source.start();
  const stopAsking = life.every(1500, () => tellState(STATES.get(source.getStatus().state) ?? 'Mất nối'));
  return () => {
    stopAsking();
    unsubscribe();
    void source.stop();
    tellState('Đang tắt');
  };
}

const STATES: ReadonlyMap<string, DispatchState> = new Map([
  ['CONNECTED', 'Đã nối'],
  ['CONNECTING', 'Đang nối'],
  ['RECONNECTING', 'Đang nối'],
]);

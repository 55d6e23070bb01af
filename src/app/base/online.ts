/*
 * Keeps the phone's connection state in a small store, fed by the network listener after `start`
 * and by `refresh`, which asks the phone directly.
 */
import {createStore} from 'zustand/vanilla';
import type {Outside} from '../outside';
import type {Life} from './life';
import {type Readable, watch} from './watch';

/** Whether the phone has the internet. */
export function createOnline({hudAdapter}: Pick<Outside, 'hudAdapter'>, life: Life) {
  const state = createStore(() => ({isDeviceOnline: hudAdapter.isInternetAvailable()}));
  const apply = (isDeviceOnline: boolean) => {
    // A new object would wake the store's subscribers even with the same value inside.
    if (isDeviceOnline !== state.getState().isDeviceOnline) state.setState({isDeviceOnline});
  };
  return {
    state: state as Readable<{isDeviceOnline: boolean}>,
    isDeviceOnline: () => state.getState().isDeviceOnline,
    onReturn: (act: () => void) =>
      watch(
        state,
        ({isDeviceOnline}) => isDeviceOnline,
        isOnline => isOnline && act(),
      ),
    start() {
      life.add(hudAdapter.addNetworkStatusListener(apply));
    },
    refresh: () => apply(hudAdapter.isInternetAvailable()),
  };
}

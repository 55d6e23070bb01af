import {createStore} from 'zustand/vanilla';
import type {Outside} from '../outside';
import type {Life} from './life';
import type {Readable} from './watch';

export type Online = ReturnType<typeof createOnline>;

/** Whether the phone has the internet. */
export function createOnline({hud}: Pick<Outside, 'hud'>, life: Life) {
  const state = createStore(() => ({isDeviceOnline: hud.isInternetAvailable()}));
  const apply = (isDeviceOnline: boolean) => {
    if (isDeviceOnline !== state.getState().isDeviceOnline) state.setState({isDeviceOnline});
  };
  return {
    state: state as Readable<{isDeviceOnline: boolean}>,
    isDeviceOnline: () => state.getState().isDeviceOnline,
    start() {
      life.add(hud.addNetworkStatusListener(apply));
    },
    refresh: () => apply(hud.isInternetAvailable()),
  };
}

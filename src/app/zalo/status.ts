import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {follow, type Readable} from '../base/watch';
import {isSessionEnd, ON_ITS_WAY, type ZaloDeps} from './zalo-state';

export interface ZaloStatus {
  hasLinkedSession: boolean;
  zaloDirectConnected: boolean;
  zaloDirectReconnecting: boolean;
  /** The line has been down for so long that the driver should know. */
  zaloDisconnectConfirmed: boolean;
}

/** What the screens show of the connection: a short interruption is none. */
export function createStatus({saved, life, online, state}: ZaloDeps) {
  const disconnectConfirmed = createStore(() => false);

  function describe(): ZaloStatus & {isMissed: boolean} {
    const {stage, telemetry, hasSavedZaloSession, isSigningIn} = state.getState();
    const {connectionState, wsConnected} = telemetry;
    const isOnline = online.isDeviceOnline();
    const socketUp = wsConnected || connectionState === 'CONNECTED';
    const isKnown = socketUp || stage === 'LOGGED_IN' || hasSavedZaloSession || ON_ITS_WAY.has(connectionState);
    const sessionLostOnline = isOnline && isSessionEnd(connectionState);
    const hasLinkedSession = saved.getState().zaloDirectEnabled && isKnown && !isSigningIn && !sessionLostOnline;
    const isMissed = isOnline && hasLinkedSession && !socketUp;
    const zaloDisconnectConfirmed = disconnectConfirmed.getState();
    return {
      isMissed,
      hasLinkedSession,
      zaloDirectConnected: socketUp || (hasLinkedSession && !(isMissed && zaloDisconnectConfirmed)),
      zaloDirectReconnecting: isMissed && zaloDisconnectConfirmed,
      zaloDisconnectConfirmed,
    };
  }

  let stopWaiting = () => {};
  function awaitLine(isMissed: boolean) {
    stopWaiting();
    disconnectConfirmed.setState(false);
    if (isMissed) stopWaiting = life.after(8000, () => disconnectConfirmed.setState(true));
  }

  const status = createStore<ZaloStatus>(describe);
  const sources = [state, saved, online.state, disconnectConfirmed];
  return {
    status: status as Readable<ZaloStatus>,
    start() {
      life.add(follow(sources, () => describe().isMissed, awaitLine));
      life.add(follow(sources, describe, status.setState, shallow));
    },
  };
}

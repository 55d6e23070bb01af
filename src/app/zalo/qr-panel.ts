import {createStore} from 'zustand/vanilla';
import {follow, type Readable} from '../base/watch';
import type {Remove} from '../outside';
import type {Login} from './login';
import {type Dropped, ON_ITS_WAY, type ZaloDeps, type ZaloState} from './zalo-state';

interface QrPanelState {
  /** Where the code comes from: a login without the messenger's web page, or the page that lies below the panel. */
  source: 'fast' | 'page';
  /** No code has come. */
  hasTimedOut: boolean;
  /** The driver has just asked for another one. */
  isRetrying: boolean;
  /** The driver has scanned the code, and has not confirmed the login; or he has, and this phone is still not connected. */
  isSlow: boolean;
}

type QrPhase = 'waiting' | 'shown' | 'confirming';

/** How far the login has come, by all that tells of it. */
export function readQrPhase({qrState, telemetry}: Pick<ZaloState, 'qrState' | 'telemetry'>): QrPhase {
  if (qrState?.confirmed || ON_ITS_WAY.has(telemetry.connectionState)) return 'confirming';
  return qrState?.dataUrl || qrState?.scanned || qrState?.expired ? 'shown' : 'waiting';
}

/** Sees to it that there is a code to scan, for as long as the driver looks for one. */
export function createQrPanel({life, state: zalo, on}: ZaloDeps, login: Login) {
  const state = createStore<QrPanelState>(() => ({
    source: 'fast',
    hasTimedOut: false,
    isRetrying: false,
    isSlow: false,
  }));
  const {getState, setState} = state;
  let isOpen = false;
  let stopWaiting = () => {};
  let stopRetry = () => {};

  const phase = () => readQrPhase(zalo.getState());
  const source = () => (zalo.getState().qrState?.fallbackWebView ? 'page' : 'fast');

  /** What `enter` gives ends the waits of the value that it was called with. */
  function during<T>(pick: () => T, enter: (value: T) => Remove): Remove {
    let leave = () => {};
    const end = follow([zalo], pick, value => {
      leave();
      leave = enter(value);
    });
    return () => {
      end();
      leave();
    };
  }

  function endRetry() {
    stopRetry();
    setState({isRetrying: false});
  }

  function enterPhase(now: QrPhase): Remove {
    setState({hasTimedOut: false, isSlow: false});
    if (now !== 'waiting') endRetry();
    if (now === 'confirming') return life.after(10_000, () => setState({isSlow: true}));
    if (now === 'shown') return () => {};
    return life.after(15_000, () => {
      setState({hasTimedOut: true});
      endRetry();
    });
  }

  function enterSource(now: QrPanelState['source']): Remove {
    setState({source: now});
    if (now === 'page') login.onEnsureQrWebView();
    return () => {};
  }

  /** The messenger does not tell of a login that was refused. */
  function enterScan(isScanned: boolean): Remove {
    setState({isSlow: false});
    return isScanned ? life.after(20_000, () => setState({isSlow: true})) : () => {};
  }

  /** The page is asked once more, and then left alone. */
  function enterWait(now: QrPanelState['source'] | null): Remove {
    if (now === 'fast') return life.after(8000, login.takePageCode);
    return now === 'page' ? life.after(10_000, login.onRefreshQr) : () => {};
  }

  function wait() {
    stopWaiting();
    const ends = [
      during(() => phase() === 'shown' && zalo.getState().qrState?.scanned === true, enterScan),
      during(phase, enterPhase),
      during(source, enterSource),
      during(() => (phase() === 'waiting' ? source() : null), enterWait),
    ];
    stopWaiting = () => {
      for (const end of ends) end();
    };
  }

  function askAnew() {
    stopWaiting();
    login.handleStartFastQr();
    wait();
  }

  return {
    state: state as Readable<QrPanelState>,
    /** The panel is drawn. Its end closes it. A login that was confirmed goes on, whatever the driver looks at. */
    open(): Remove {
      isOpen = true;
      if (phase() === 'confirming' || source() === 'page') wait();
      else askAnew();
      const isOver = (kind: Dropped) => kind === 'logged-out' && phase() !== 'confirming'; // Else the next one has begun.
      const stopFollowing = on('dropped', kind => isOver(kind) && askAnew());
      return () => {
        isOpen = false;
        stopFollowing();
        stopWaiting();
        endRetry();
        if (phase() !== 'confirming' && source() === 'fast') login.handleCancelFastQr();
      };
    },
    retry() {
      if (getState().isRetrying) return;
      stopRetry = life.after(12_000, endRetry);
      setState({isRetrying: true});
      askAnew();
    },
    /** False when no code of the fast login is on screen. */
    renewFastCode(): boolean {
      const isShown = isOpen && source() === 'fast';
      if (isShown) askAnew();
      return isShown;
    },
  };
}

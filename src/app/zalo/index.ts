import {createStore} from 'zustand/vanilla';
import type {Base} from '../base';
import {createEvents} from '../base/events';
import type {Readable} from '../base/watch';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Speech} from '../speech';
import {createConnection} from './connection';
import {createLineWait} from './line-wait';
import {createLogin} from './login';
import {createQrPanel} from './qr-panel';
import {createRefresh} from './refresh';
import {createStatus} from './status';
import {INITIAL_ZALO_TELEMETRY, isWhole, type ZaloEvents, type ZaloState} from './zalo-state';

export {MISSED_MS} from './missed-pages';
export {
  awaitEcho,
  type Dropped,
  HOPELESS,
  isSessionEnd,
  type ZaloEvents,
  type ZaloState,
  type ZaloTelemetry,
} from './zalo-state';

export type Zalo = ReturnType<typeof createZalo>;

/** The one connection to the messenger. It knows none of the features that use it, and tells them what happens. */
export function createZalo(uses: Base & {nav: Nav; groups: Groups; speech: Speech}) {
  const {zaloBridge} = uses.outside;
  const state = createStore<ZaloState>(() => ({
    stage: zaloBridge.getState(),
    qrState: null,
    isSigningIn: false,
    telemetry: INITIAL_ZALO_TELEMETRY,
    hasSavedZaloSession: isWhole(zaloBridge.getSavedSession()),
    isLoadingGroups: false,
    isSyncingMessages: false,
  }));
  const {on, tell} = createEvents<ZaloEvents>();
  const deps = {...uses, state, tell, on};
  const connection = createConnection(deps);
  const login = createLogin(deps, connection);
  const {status, start: startStatus} = createStatus(deps);
  const qrPanel = createQrPanel(deps, login);
  return {
    state: state as Readable<ZaloState>,
    status,
    on,
    ...connection,
    awaitLine: createLineWait(deps, connection, status),
    /** By the phone's clock, as all that comes live: some drivers set theirs ten minutes ahead. */
    phoneTimeOf: (timestampMs: number) => timestampMs - (connection.client()?.getClockOffsetMs() ?? 0),
    ...login,
    ...createRefresh({...deps, connection, login, qrPanel, status}),
    qrPanel,
    start() {
      startStatus();
      login.start();
      connection.start();
    },
  };
}

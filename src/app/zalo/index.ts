import {createStore} from 'zustand/vanilla';
import type {
  ZaloConnectionState,
  ZaloReactionEvent,
  ZaloRealtimeMessage,
  ZaloSessionCredentials,
  ZaloUndoEvent,
} from '../../zalo';
import type {QrState, ZaloWebViewMessage} from '../../zalo/native-bridge';
import type {Base} from '../base';
import {createEvents} from '../base/events';
import type {Readable} from '../base/watch';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Remove, ZaloClient} from '../outside';

/** The one connection to the messenger. It knows none of the features that use it, and tells them what happens. */
export interface Zalo {
  state: Readable<ZaloState>;
  /** What the screens show of the connection: a short interruption is none. */
  status: Readable<ZaloStatus>;
  /** The client of this moment. Whoever waited asks again: another one is a new login or a new line. */
  client(): ZaloClient | null;
  on<Name extends keyof ZaloEvents>(event: Name, act: (payload: ZaloEvents[Name]) => void): Remove;

  start(): void;
  disconnect(): void;
  /** After the app came back, or the network did. Does nothing while the driver has switched the messenger off. */
  probeZaloConnection(): void;
  connectDirectZaloSession(session: ZaloSessionCredentials): Promise<void>;
  logoutZaloSession(): void;

  handleStartFastQr(): void;
  handleCancelFastQr(): void;
  /** Opens the messenger's tab at the QR code, and switches the connection on. */
  onOpenZaloConnect(): void;
}

export interface ZaloState {
  /** Of the messenger's web page: "IDLE", "QR_READY", "LOGGED_IN" … */
  stage: string;
  qrState: QrState | null;
  telemetry: ZaloTelemetry;
  hasSavedZaloSession: boolean;
}

export interface ZaloTelemetry {
  connectionState: ZaloConnectionState;
  wsConnected: boolean;
  reconnectCount: number;
  clockOffsetMs: number;
  directGroupCount: number;
  /** For the driver. */
  lastError?: string;
}

export interface ZaloStatus {
  hasLinkedSession: boolean;
  zaloDirectConnected: boolean;
  zaloDirectReconnecting: boolean;
  /** The line has been down for so long that the driver should know. */
  zaloDisconnectConfirmed: boolean;
}

export interface ZaloEvents {
  /** Through the client's own line. */
  message: ZaloRealtimeMessage;
  /** Through the messenger's web page; only while the line is down. */
  pageMessage: ZaloWebViewMessage;
  /** A page of the history, oldest first. */
  history: ZaloRealtimeMessage[];
  /** By whoever it names: that may be somebody else than the author. */
  recalled: ZaloUndoEvent;
  reaction: ZaloReactionEvent & {isSelf: boolean};
  /** A name that was not known before. */
  named: {kind: 'GROUP' | 'USER'; id: string; name: string};
  connected: undefined;
  /** The driver has scanned a QR code. */
  newLogin: undefined;
  /** Told in the same step: whatever belongs to the line, or to the login, ends here. */
  dropped: Dropped;
}

/** "logged-out": the login has ended, was taken over, or the driver signed out. */
export type Dropped = 'reconnect' | 'switched-off' | 'logged-out';

export const INITIAL_ZALO_TELEMETRY: ZaloTelemetry = {
  connectionState: 'DISCONNECTED',
  wsConnected: false,
  reconnectCount: 0,
  clockOffsetMs: 0,
  directGroupCount: 0,
};

export function createZalo({outside}: Base & {nav: Nav; groups: Groups}): Zalo {
  const {zaloBridge} = outside;
  const {on} = createEvents<ZaloEvents>();
  return {
    state: createStore<ZaloState>(() => ({
      stage: zaloBridge.getState(),
      qrState: null,
      telemetry: INITIAL_ZALO_TELEMETRY,
      hasSavedZaloSession: false,
    })),
    status: createStore<ZaloStatus>(() => ({
      hasLinkedSession: false,
      zaloDirectConnected: false,
      zaloDirectReconnecting: false,
      zaloDisconnectConfirmed: false,
    })),
    client: () => null,
    on,
    start() {},
    disconnect() {},
    probeZaloConnection() {},
    async connectDirectZaloSession() {},
    logoutZaloSession() {},
    handleStartFastQr() {},
    handleCancelFastQr() {},
    onOpenZaloConnect() {},
  };
}

import type {StoreApi} from 'zustand/vanilla';
import type {
  ZaloConnectionState,
  ZaloErrorCode,
  ZaloReactionEvent,
  ZaloRealtimeMessage,
  ZaloSessionCredentials,
  ZaloUndoEvent,
} from '../../zalo';
import type {QrState, ZaloWebViewMessage} from '../../zalo/phone/native-bridge';
import type {Base} from '../base';
import type {createEvents} from '../base/events';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Speech} from '../speech';

/** What the parts of this feature share. */
export interface ZaloDeps extends Base {
  nav: Nav;
  groups: Groups;
  speech: Speech;
  state: StoreApi<ZaloState>;
  tell: ReturnType<typeof createEvents<ZaloEvents>>['tell'];
  on: ReturnType<typeof createEvents<ZaloEvents>>['on'];
}

export interface ZaloState {
  /** Of the messenger's web page: "IDLE", "QR_READY", "LOGGED_IN" … */
  stage: string;
  qrState: QrState | null;
  /** The driver was shown a code, and the phone has not been connected since: no session counts yet. */
  isSigningIn: boolean;
  telemetry: ZaloTelemetry;
  /** The phone can connect without a QR code. */
  hasSavedZaloSession: boolean;
  isLoadingGroups: boolean;
  /** The driver has asked for the newest messages. */
  isSyncingMessages: boolean;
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

export const INITIAL_ZALO_TELEMETRY: ZaloTelemetry = {
  connectionState: 'DISCONNECTED',
  wsConnected: false,
  reconnectCount: 0,
  clockOffsetMs: 0,
  directGroupCount: 0,
};

export interface ZaloEvents {
  /** Through the client's own line. */
  message: ZaloRealtimeMessage;
  /** Through the messenger's web page; only while the line is down. */
  pageMessage: ZaloWebViewMessage;
  /** A page of the history, oldest first. */
  history: ZaloRealtimeMessage[];
  recalled: ZaloUndoEvent;
  reaction: ZaloReactionEvent & {isSelf: boolean};
  /** A name that was not known before. */
  named: {kind: 'GROUP' | 'USER'; id: string; name: string};
  /** All groups of the account are known. */
  groupsFound: undefined;
  connected: undefined;
  /** The driver has scanned a QR code. */
  newLogin: undefined;
  /** Told in the same step: whatever belongs to the line, or to the login, ends here. */
  dropped: Dropped;
}

/** "logged-out": the login has ended, was taken over, or the driver signed out. */
export type Dropped = 'reconnect' | 'switched-off' | 'logged-out';

/** Whether a session has all that it takes to connect. */
export const isWhole = (session: ZaloSessionCredentials | null) => Boolean(session?.cookies && session.imei);

export const ON_ITS_WAY: ReadonlySet<ZaloConnectionState> = new Set(['CONNECTING', 'RECONNECTING', 'AUTHENTICATING']);

/** After one of these the messenger refuses whatever else is sent. */
export const HOPELESS: ReadonlySet<ZaloErrorCode> = new Set(['QR_EXPIRED', 'DUPLICATE_CONNECTION', 'RATE_LIMITED']);

/** When only the confirmation of a message was lost, the line tells of the message by then. */
const ECHO_MS = 1500;

export const awaitEcho = () => new Promise<void>(resolve => setTimeout(resolve, ECHO_MS));

/** After one of these only a new QR code helps. */
export const SESSION_ENDS = {
  QR_EXPIRED: 'Phiên Zalo đã bị đăng xuất hoặc hết hạn — vui lòng quét lại mã QR.',
  DUPLICATE_CONNECTION: 'Tài khoản Zalo vừa mở ở nơi khác hoặc bị đăng xuất — vui lòng quét lại mã QR.',
};
export type SessionEnd = keyof typeof SESSION_ENDS;
export const isSessionEnd = (state: string | undefined): state is SessionEnd =>
  state !== undefined && Object.hasOwn(SESSION_ENDS, state);

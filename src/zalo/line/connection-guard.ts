import type {ZaloLivenessStats} from './socket-liveness';

export type ZaloConnectionState =
  | 'DISCONNECTED'
  /** The login is running, or done and the socket not yet asked for. */
  | 'AUTHENTICATING'
  | 'CONNECTING'
  /** Waits for the next attempt, or makes it. */
  | 'RECONNECTING'
  | 'CONNECTED'
  /** The driver must scan a QR code. */
  | 'QR_EXPIRED'
  /** The account was opened elsewhere. */
  | 'DUPLICATE_CONNECTION'
  | 'ERROR';

interface ZaloConnectionGuardOptions {
  baseDelayMs?: number | undefined;
  maxDelayMs?: number | undefined;
  /** In a row. */
  maxAttempts?: number | undefined;
  /** The part of a delay that is random, up to a half. */
  jitterRatio?: number | undefined;
  rotateErrorCodes?: readonly number[] | undefined;
  sessionExpiredCloseCodes?: readonly number[] | undefined;
  duplicateCloseCodes?: readonly number[] | undefined;
  nowFn?: (() => number) | undefined;
  randomFn?: (() => number) | undefined;
}

export interface ZaloConnectionTelemetry {
  state: ZaloConnectionState;
  /** Over the guard's whole life. */
  reconnectCount: number;
  lastPingMs: number | null;
  lastPongMs: number | null;
  lastFrameAtMs: number | null;
  clockOffsetMs: number;
  /** 0 without a connection. */
  uptimeSec: number;
  activeWsUrl: string | null;
  lastError?: string;
}

/** A close with code 1000 and this reason is meant: nobody connects again. */
export const NORMAL_CLOSE_REASON = 'client stopped';
export const OPENED_ELSEWHERE = 'Account opened elsewhere';
export const DEFAULT_ROTATE_ERROR_CODES: readonly number[] = [1006, 3001, 3002];

/** Where the connection stands, what the end of one means, and when to try again. It connects nothing itself. */
export class ZaloConnectionGuard {
  private state: ZaloConnectionState = 'DISCONNECTED';
  private reconnectCount = 0;
  /** Reconnects since the last that counts as a success. */
  private consecutiveFailures = 0;
  private connectedAtMs: number | null = null;
  private activeWsUrl: string | null = null;
  private reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  private lastError: string | undefined;
  private readonly listeners = new Set<(telemetry: ZaloConnectionTelemetry) => void>();

  private readonly baseDelayMs: number;
  private readonly maxDelayMs: number;
  private readonly maxAttempts: number;
  private readonly jitterRatio: number;
  private rotateErrorCodes: ReadonlySet<number>;
  private readonly sessionExpiredCloseCodes: ReadonlySet<number>;
  private readonly duplicateCloseCodes: ReadonlySet<number>;
  private readonly nowFn: () => number;
  private readonly randomFn: () => number;

  constructor(options: ZaloConnectionGuardOptions = {}) {
    this.baseDelayMs = Math.max(10, options.baseDelayMs ?? 1000);
    this.maxDelayMs = Math.max(this.baseDelayMs, options.maxDelayMs ?? 60_000);
    this.maxAttempts = options.maxAttempts ?? Infinity;
    this.jitterRatio = Math.min(0.5, Math.max(0, options.jitterRatio ?? 0.25));
    this.rotateErrorCodes = new Set(options.rotateErrorCodes ?? DEFAULT_ROTATE_ERROR_CODES);
    this.sessionExpiredCloseCodes = new Set(options.sessionExpiredCloseCodes ?? [3003, 4001, 4401]);
    this.duplicateCloseCodes = new Set(options.duplicateCloseCodes ?? [3000]);
    this.nowFn = options.nowFn ?? (() => Date.now());
    this.randomFn = options.randomFn ?? (() => Math.random());
  }

  /** The messenger's own codes, beside the default ones. */
  updateRotateErrorCodes(codes: readonly number[]): void {
    if (codes.length > 0) this.rotateErrorCodes = new Set([...DEFAULT_ROTATE_ERROR_CODES, ...codes]);
  }

  getState(): ZaloConnectionState {
    return this.state;
  }

  getReconnectCount(): number {
    return this.reconnectCount;
  }

  onStateChange(listener: (telemetry: ZaloConnectionTelemetry) => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  markAuthenticating(): void {
    this.cancelReconnect();
    this.enter('AUTHENTICATING');
  }

  markConnecting(url: string): void {
    this.activeWsUrl = url;
    this.enter(this.reconnectCount > 0 ? 'RECONNECTING' : 'CONNECTING', this.lastError);
  }

  /** Not proven: the messenger may drop each socket as soon as it is open, so the waits grow until `restartBackoff`. */
  markConnected(url: string, {isProven = true} = {}): void {
    this.cancelReconnect();
    if (isProven) this.restartBackoff();
    this.activeWsUrl = url;
    this.connectedAtMs = this.nowFn();
    this.enter('CONNECTED');
  }

  /** The next wait is the shortest again. */
  restartBackoff(): void {
    this.consecutiveFailures = 0;
  }

  markDisconnected(error?: string): void {
    this.end('DISCONNECTED', error);
  }

  markQrExpired(error?: string): void {
    this.end('QR_EXPIRED', error);
  }

  markDuplicateConnection(error = OPENED_ELSEWHERE): void {
    this.end('DUPLICATE_CONNECTION', error);
  }

  markError(error?: string): void {
    this.end('ERROR', error);
  }

  private end(state: ZaloConnectionState, error?: string): void {
    this.cancelReconnect();
    this.connectedAtMs = null;
    this.enter(state, error);
  }

  private enter(state: ZaloConnectionState, error?: string): void {
    this.state = state;
    this.lastError = error;
    this.emitState();
  }

  classifyClose(code: number, reason = ''): ZaloCloseClass {
    if (code === 1000 && reason === NORMAL_CLOSE_REASON) return 'NORMAL';
    if (this.duplicateCloseCodes.has(code)) return 'DUPLICATE';
    if (this.sessionExpiredCloseCodes.has(code) || EXPIRED_CLOSE_REASON.test(reason)) return 'QR_EXPIRED';
    return this.rotateErrorCodes.has(code) ? 'ROTATE' : 'RETRY';
  }

  classifyHttpError(status: number, errorCode?: number, message = ''): ZaloHttpClass {
    if (isExplicitAuthExpiryCode(status, errorCode)) return 'QR_EXPIRED';
    if (EXPIRED_WORDINGS.some(wording => wording.test(message))) return 'QR_EXPIRED';
    if (status >= 200 && status <= 299 && !errorCode) return 'OK';
    return status === 0 || status === 408 || status === 429 || status >= 500 ? 'TRANSIENT' : 'OTHER';
  }

  computeNextDelayMs(attempt = this.consecutiveFailures): number {
    const {baseDelayMs: baseMs, maxDelayMs: maxMs, jitterRatio, randomFn} = this;
    return computeReconnectDelayMs(Math.max(0, attempt), {baseMs, maxMs, jitterRatio, randomFn});
  }

  scheduleReconnect(run: () => void, error?: string): {scheduled: boolean; delayMs: number; attempt: number} {
    this.cancelReconnect();
    this.connectedAtMs = null;
    if (this.consecutiveFailures >= this.maxAttempts) {
      this.enter('ERROR', error ?? 'Gave up connecting again');
      return {scheduled: false, delayMs: 0, attempt: this.consecutiveFailures};
    }
    const delayMs = this.computeNextDelayMs();
    const attempt = ++this.consecutiveFailures;
    this.reconnectCount++;
    // Before the listeners hear of it: one that stops the client must find the timer.
    this.reconnectTimer = setTimeout(() => {
      this.reconnectTimer = undefined;
      run();
    }, delayMs);
    this.enter('RECONNECTING', error);
    return {scheduled: true, delayMs, attempt};
  }

  hasPendingReconnect(): boolean {
    return this.reconnectTimer !== undefined;
  }

  cancelReconnect(): void {
    clearTimeout(this.reconnectTimer);
    this.reconnectTimer = undefined;
  }

  getTelemetry(stats?: ZaloLivenessStats, clockOffsetMs = 0): ZaloConnectionTelemetry {
    const uptimeMs = this.state === 'CONNECTED' ? this.nowFn() - (this.connectedAtMs ?? this.nowFn()) : 0;
    return {
      state: this.state,
      reconnectCount: this.reconnectCount,
      lastPingMs: stats?.lastPingMs ?? null,
      lastPongMs: stats?.lastPongMs ?? null,
      lastFrameAtMs: stats?.lastFrameAtMs ?? null,
      clockOffsetMs,
      uptimeSec: Math.max(0, Math.floor(uptimeMs / 1000)),
      activeWsUrl: this.activeWsUrl,
      ...(this.lastError !== undefined && {lastError: this.lastError}),
    };
  }

  emitState(): void {
    const telemetry = this.getTelemetry();
    for (const listener of this.listeners) listener(telemetry);
  }
}

interface ReconnectDelayOptions {
  baseMs: number;
  maxMs: number;
  jitterRatio?: number;
  randomFn: () => number;
}

/** Doubles with each attempt, the first being 0. A part is random, so that not all phones come back at once. */
export function computeReconnectDelayMs(
  attempt: number,
  {baseMs, maxMs, jitterRatio = 0.25, randomFn}: ReconnectDelayOptions,
): number {
  const fullMs = Math.min(maxMs, baseMs * 2 ** attempt);
  return Math.round(fullMs * (1 - jitterRatio + jitterRatio * randomFn()));
}

type ZaloCloseClass = 'NORMAL' | 'DUPLICATE' | 'QR_EXPIRED' | 'ROTATE' | 'RETRY';
type ZaloHttpClass = 'QR_EXPIRED' | 'OK' | 'TRANSIENT' | 'OTHER';

/** The messenger says in so many words that the session is over. */
export const isExplicitAuthExpiryCode = (status: number, errorCode = 0): boolean =>
  status === 401 || status === 403 || [-10, -11, -12, 401, 403].includes(errorCode);

const EXPIRED_CLOSE_REASON = /expired|unauth|kick|invalid.?session/i;
const EXPIRED_WORDINGS = [
  /(?:session|cookie|login)[\s_-]*expired|invalid[\s_-]*(?:cookie|session)|zpw_sek|\bunauthorized\b/i,
  /phi[êe]n\s*[đd][ăa]ng\s*nh[ậa]p\s*h[ếe]t\s*h[ạa]n/i,
];

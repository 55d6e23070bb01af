import {msPassed} from '../../base/ms-passed';
import {NORMAL_CLOSE_REASON, OPENED_ELSEWHERE, type ZaloConnectionState} from '../line/connection-guard';
import {ZALO_WEB_ENDPOINTS} from '../wire/endpoints';
import {messageOf, ZaloDirectError} from '../wire/errors';
import {encodeWsBinaryFrame} from '../wire/protocol-codec';
import type {ClientContext} from './client-context';
import type {ZaloSocketHandle} from './transport';

type ZaloProbeResult =
  | 'SKIPPED'
  /** The socket has taken a ping, and was asked for recent history. */
  | 'PINGED'
  | 'RECONNECTING';

/** Keeps one socket open for as long as the session lives, and comes back by itself when it breaks. */
export class RealtimeSocket {
  private readonly context: ClientContext;

  private wsHandle: ZaloSocketHandle | null = null;
  /** Rises when a socket is asked for or given up: what belongs to an older one counts for nothing. */
  private socketGeneration = 0;
  private wsConnectedAtMs = 0;
  private wsCipherKey: string | undefined;
  private wsUrlIndex = 0;
  /** Since the last frame. */
  private consecutiveAbnormalCloses = 0;
  private probePongTimer: ReturnType<typeof setTimeout> | undefined;
  private connectPromise: Promise<void> | null = null;

  constructor(context: ClientContext) {
    this.context = context;
  }

  /** Done when a socket was asked for. Fails as the login does. */
  connectRealtime(): Promise<void> {
    this.connectPromise ??= this.connect().finally(() => {
      this.connectPromise = null;
    });
    return this.connectPromise;
  }

  private async connect(): Promise<void> {
    const {context} = this;
    if (context.disposed) return;
    try {
      if (!context.loginInfo) await context.login.authenticate();
    } catch (error) {
      if (context.disposed) return;
      throw error;
    }
    this.consecutiveAbnormalCloses = 0;
    await this.openWebSocket();
  }

  private async openWebSocket(): Promise<void> {
    const {api, clockOffset, connectionGuard, disposed, loginInfo, transport} = this.context;
    if (disposed || !loginInfo) return;
    connectionGuard.cancelReconnect();
    this.closeSocket(1000, 'replaced');
    const generation = this.socketGeneration;
    const isLive = () => generation === this.socketGeneration;
    const whileLive =
      <Values extends unknown[]>(run: (...values: Values) => void) =>
      (...values: Values) => {
        if (isLive()) run(...values);
      };

    const {zpwWs} = loginInfo;
    let url: string;
    try {
      const address = zpwWs[this.wsUrlIndex % zpwWs.length] ?? ZALO_WEB_ENDPOINTS.wsBase;
      url = api.buildUrl(address, {t: clockOffset.serverNowMs()});
    } catch (error) {
      connectionGuard.markError(messageOf(error));
      this.scheduleReconnect(true, messageOf(error));
      return;
    }
    connectionGuard.markConnecting(url);
    try {
      const headers = {...api.sessionHeaders(), 'Cache-Control': 'no-cache', Pragma: 'no-cache'};
      const handle = await transport.wsConnect(url, headers, {
        onOpen: whileLive(() => this.handleOpen(url)),
        onBinaryFrame: whileLive(bytes => {
          this.clearProbeWatchdog();
          this.context.frames.handleBinaryFrame(bytes);
        }),
        onTextFrame: whileLive(() => {
          this.clearProbeWatchdog();
          this.recordFrame();
        }),
        onError: whileLive(message => this.reportNetworkError(message)),
        onClose: whileLive(({code, reason}) => this.handleSocketClosed(code, reason)),
      });
      if (isLive()) this.wsHandle = handle;
      else this.closeHandle(handle, 1000, 'stale');
    } catch (error) {
      if (!isLive()) return;
      this.loseSocket('not connected', messageOf(error));
      this.reportNetworkError(messageOf(error));
    }
  }

  private handleOpen(url: string): void {
    const {connectionGuard, nowFn} = this.context;
    this.wsConnectedAtMs = nowFn();
    this.startLivenessLoop(); // first: whoever hears of the new state may disconnect
    connectionGuard.markConnected(url, {isProven: false}); // by the first frame
  }

  private startLivenessLoop(): void {
    this.context.livenessMonitor.start({
      onSendPing: () => this.trySend(PING, this.pingPayload()),
      onDeadSocket: reason => this.loseSocket(reason, reason),
    });
  }

  /** The messenger has closed the socket and may say why. */
  private handleSocketClosed(code: number, reason: string): void {
    const {connectionGuard} = this.context;
    this.releaseSocket();
    const closeClass = connectionGuard.classifyClose(code, code === BROKEN ? '' : reason);
    if (closeClass === 'NORMAL') {
      connectionGuard.markDisconnected(reason);
    } else if (closeClass === 'DUPLICATE') {
      this.transitionToDuplicateConnection(reason || undefined);
    } else if (closeClass === 'QR_EXPIRED') {
      const message = reason || `Session expired (WS ${code})`;
      this.transitionToQrExpired(message);
      this.context.emitError(new ZaloDirectError('QR_EXPIRED', message));
    } else {
      this.comeBack(code, closeClass === 'ROTATE', reason || `WS closed (${code})`);
    }
  }

  /** The socket shows no life. */
  private loseSocket(closeReason: string, error: string): void {
    this.closeSocket(4000, closeReason);
    this.comeBack(BROKEN, true, error);
  }

  private comeBack(closeCode: number, isRotate: boolean, error: string): void {
    const {reauthAfterConsecutiveAbnormalCloses = 2} = this.context.options;
    this.consecutiveAbnormalCloses = closeCode === 1000 ? 0 : this.consecutiveAbnormalCloses + 1;
    const logInFirst = this.consecutiveAbnormalCloses >= Math.max(1, reauthAfterConsecutiveAbnormalCloses);
    if (isRotate) this.wsUrlIndex++;
    this.scheduleReconnect(logInFirst, error);
  }

  private scheduleReconnect(logInFirst: boolean, error: string): void {
    this.context.connectionGuard.scheduleReconnect(() => void this.reconnectAfterClose(logInFirst), error);
  }

  private async reconnectAfterClose(logInFirst: boolean): Promise<void> {
    const {context} = this;
    if (logInFirst || !context.loginInfo) {
      const generation = this.socketGeneration;
      try {
        await context.login.authenticate();
      } catch (error) {
        if (context.disposed) return;
        const known = error instanceof ZaloDirectError ? error : new ZaloDirectError('AUTH_FAILED', messageOf(error));
        context.emitError(known);
        // The end of the session is a new generation too.
        if (generation === this.socketGeneration) this.scheduleReconnect(true, known.message);
        return;
      }
      if (generation !== this.socketGeneration) return;
      this.consecutiveAbnormalCloses = 0;
    }
    await this.openWebSocket();
  }

  /** For when the app comes back to the front, or the phone to the network. */
  async probeOrReconnect(): Promise<ZaloProbeResult> {
    const {context} = this;
    // An attempt that is running may have been lost from the start: the next one must not be long in coming.
    context.connectionGuard.restartBackoff();
    if (!this.mayProbe()) return 'SKIPPED';
    if (!this.isReady()) return this.reconnectNow();
    const generation = this.socketGeneration;
    try {
      this.sendFrame(PING, this.pingPayload());
    } catch (error) {
      this.reportNetworkError(`Resume probe failed: ${messageOf(error)}`);
      return this.forceReconnectFromHalfOpen('probe not sent');
    }
    if (!context.frames.requestRecentHistory() || generation !== this.socketGeneration) {
      return this.forceReconnectFromHalfOpen('probe history not sent');
    }
    context.livenessMonitor.recordPingSent();
    this.clearProbeWatchdog();
    this.probePongTimer = setTimeout(
      () => this.forceReconnectFromHalfOpen('probe unanswered'),
      Math.max(50, context.options.probePongTimeoutMs ?? 4500),
    );
    return 'PINGED';
  }

  /** Not while an attempt is running, and never after the session has ended. */
  private mayProbe(): boolean {
    const {connectionGuard, disposed, nowFn} = this.context;
    const state = connectionGuard.getState();
    if (disposed || NEVER_PROBED.has(state)) return false;
    if (state === 'RECONNECTING') return connectionGuard.hasPendingReconnect();
    const waitsForKey = this.isWsConnected() && !this.wsCipherKey;
    return !waitsForKey || msPassed(this.wsConnectedAtMs, nowFn()) >= 5000;
  }

  private forceReconnectFromHalfOpen(closeReason: string): 'RECONNECTING' {
    this.closeSocket(4000, closeReason);
    return this.reconnectNow();
  }

  /** Cuts short the wait for the next attempt. */
  private reconnectNow(): 'RECONNECTING' {
    void this.reconnectAfterClose(false);
    return 'RECONNECTING';
  }

  isWsConnected(): boolean {
    return this.wsHandle !== null && this.context.connectionGuard.getState() === 'CONNECTED';
  }

  /** The messenger takes requests only after it has given the socket its key. */
  isReady(): boolean {
    return this.wsHandle !== null && this.wsCipherKey !== undefined;
  }

  getCipherKey(): string | undefined {
    return this.wsCipherKey;
  }

  setCipherKey(key: string): void {
    const generation = this.socketGeneration;
    this.wsCipherKey = key;
    this.context.emit('cipherKey', key);
    // Listeners ask for history, and may find the socket gone.
    if (generation === this.socketGeneration) this.startLivenessLoop();
  }

  recordFrame(isPong = false): void {
    this.consecutiveAbnormalCloses = 0;
    this.context.connectionGuard.restartBackoff();
    this.context.livenessMonitor.recordActivity(isPong);
  }

  /** False: the socket was gone. The client is on its way to another one. */
  trySend(cmd: number, payload: object): boolean {
    try {
      this.sendFrame(cmd, payload);
      return true;
    } catch (error) {
      const [name, reason] = cmd === PING ? ['ping', 'ping_send_failed'] : ['history request', 'history_send_failed'];
      this.loseSocket(reason, `${reason}: ${messageOf(error)}`);
      this.reportNetworkError(`WS ${name} failed: ${messageOf(error)}`);
      return false;
    }
  }

  private sendFrame(cmd: number, payload: object): void {
    const bytes = encodeWsBinaryFrame({version: 1, cmd, subCmd: 1}, payload);
    const isSent = this.wsHandle && this.context.transport.wsSend(this.wsHandle, bytes) !== false;
    if (!isSent) throw new Error('socket closed');
  }

  private pingPayload(): object {
    return {eventId: this.context.clockOffset.serverNowMs()};
  }

  private reportNetworkError(message: string): void {
    this.context.emitError(new ZaloDirectError('NETWORK', message));
  }

  /** The driver must scan a QR code: nothing reconnects from here. */
  transitionToQrExpired(reason: string): void {
    if (this.context.disposed) return;
    this.closeSocket(4401, 'session expired');
    this.context.connectionGuard.markQrExpired(reason);
  }

  transitionToDuplicateConnection(reason = OPENED_ELSEWHERE): void {
    if (this.context.disposed) return;
    this.closeSocket(3000, 'opened elsewhere');
    this.context.connectionGuard.markDuplicateConnection(reason);
    this.context.emitError(new ZaloDirectError('DUPLICATE_CONNECTION', reason));
  }

  stop(): void {
    this.closeSocket(1000, NORMAL_CLOSE_REASON);
    this.context.connectionGuard.markDisconnected(NORMAL_CLOSE_REASON);
  }

  private closeSocket(code: number, reason: string): void {
    const handle = this.releaseSocket();
    if (handle) this.closeHandle(handle, code, reason);
  }

  private releaseSocket(): ZaloSocketHandle | null {
    const handle = this.wsHandle;
    this.socketGeneration++;
    this.clearProbeWatchdog();
    this.context.livenessMonitor.stop();
    this.wsHandle = null;
    this.wsCipherKey = undefined;
    return handle;
  }

  private closeHandle(handle: ZaloSocketHandle, code: number, reason: string): void {
    try {
      this.context.transport.wsClose(handle, code, reason);
    } catch {
      // It is closed, then.
    }
  }

  private clearProbeWatchdog(): void {
    clearTimeout(this.probePongTimer);
  }
}

const PING = 2;
/**
 * The code of a close that nobody sent. It never ends the session, and its reason is the phone's own wording: a
 * certificate can be "expired" too.
 */
const BROKEN = 1006;
const NEVER_PROBED: ReadonlySet<ZaloConnectionState> = new Set([
  'AUTHENTICATING',
  'CONNECTING',
  'QR_EXPIRED',
  'DUPLICATE_CONNECTION',
]);

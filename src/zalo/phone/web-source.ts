import {monotonicNowMs, msSince} from '../../base/monotonic-time';
import type {
  ReplyCommand,
  ReplyResult,
  RideSource,
  RideSourceGroup,
  RideSourceMessage,
  RideSourceStatus,
} from '../../core/ride-source';
import {computeReconnectDelayMs} from '../line/connection-guard';
import {ReplyRateLimitGuard} from '../line/send-rate-limit';
import {setBoundedLru} from '../wire/bounded-cache';
import {ZALO_WEB_DEFAULT_ENABLED, ZALO_WEB_ENDPOINTS} from '../wire/endpoints';
import {getZaloErrorMessageVi, messageOf} from '../wire/errors';
import {asList, asRecord, firstNonEmptyId, firstNonEmptyString} from '../wire/raw-values';
import {MESSAGE_TYPE, PATH} from '../wire/wire-names';
import {QrLoginController, type QrLoginSnapshot, type ZaloWebSession} from './qr-login';
import {fetchJsonWithTimeout, type WebFetch} from './web-request';
import {decodeWsFrame} from './web-source-frames';

export interface ZaloWebSourceOptions {
  gate?: ZaloWebFeatureGate;
  fetchImpl?: WebFetch;
  wsFactory?: (url: string) => WebSourceSocket;
  reconnectBaseMs?: number;
  reconnectMaxMs?: number;
  /** In a row, without an open socket between them. */
  maxReconnectAttempts?: number;
  randomFn?: () => number;
  nowFn?: () => number;
  minReplyIntervalMs?: number;
  replyJitterMs?: readonly [number, number];
}

interface ZaloWebFeatureGate {
  zaloWebEnabled: boolean;
  remoteKillSwitch: boolean;
}

type WebSourceSocket = Pick<WebSocket, 'onopen' | 'onmessage' | 'onerror' | 'onclose' | 'close'>;

/** Reads and answers the groups as the web chat does, without the phone's own module. */
export class ZaloWebSource implements RideSource {
  readonly id = 'zalo-web-ws';
  readonly kind = 'zalo-web';
  readonly capabilities = {
    canReceiveText: true,
    canReceiveVoiceAudio: true,
    canDirectReply: true,
    canQuoteReply: true,
    supportsIos: true,
  };

  private readonly options: Required<ZaloWebSourceOptions>;
  private gate: ZaloWebFeatureGate;
  private session: ZaloWebSession | null = null;
  private state: 'DISABLED' | 'STOPPED' | 'CONNECTING' | 'RECONNECTING' | 'CONNECTED' | 'ERROR' = 'DISABLED';
  private errorMessage: string | undefined;
  private socket: WebSourceSocket | null = null;
  private reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  private reconnectCount = 0;
  private lastEventAtMs: number | null = null;
  private readonly handlers = new Set<(message: RideSourceMessage) => void>();
  private readonly groupCache = new Map<string, RideSourceGroup>();
  private readonly qrController: QrLoginController;
  private readonly rateLimitGuard: ReplyRateLimitGuard;

  constructor(options: ZaloWebSourceOptions = {}) {
    this.options = {...DEFAULTS, ...options};
    const {gate, fetchImpl, minReplyIntervalMs, replyJitterMs, randomFn, nowFn} = this.options;
    this.gate = gate;
    this.qrController = new QrLoginController(fetchImpl);
    this.rateLimitGuard = new ReplyRateLimitGuard({
      minIntervalMs: minReplyIntervalMs,
      maxPerMinute: 12,
      jitterRangeMs: replyJitterMs,
      randomFn,
      nowFn,
    });
  }

  isEffectivelyEnabled(): boolean {
    return this.gate.zaloWebEnabled && !this.gate.remoteKillSwitch;
  }

  /** Stops the source when it closes; opened again, it starts nothing. */
  updateFeatureGate(gate: ZaloWebFeatureGate): void {
    this.gate = gate;
    if (!this.isEffectivelyEnabled()) void this.stop();
  }

  /** Connects nothing. */
  setSession(session: ZaloWebSession | null): void {
    this.session = session;
  }

  async startQrLogin(): Promise<QrLoginSnapshot> {
    return this.isEffectivelyEnabled() ? this.qrController.generateQr() : {stage: 'ERROR', error: DISABLED};
  }

  /** Keeps the session once the driver has confirmed the login; the source is started by its owner. */
  async pollQrLogin(): Promise<QrLoginSnapshot> {
    if (!this.isEffectivelyEnabled()) return {stage: 'ERROR', error: DISABLED};
    const snapshot = await this.qrController.pollStatus();
    if (snapshot.session) this.session = snapshot.session;
    return snapshot;
  }

  async start(): Promise<void> {
    if (!this.isEffectivelyEnabled()) this.state = 'DISABLED';
    else if (!this.session) this.fail(NO_SESSION);
    else {
      this.reconnectCount = 0;
      this.errorMessage = undefined;
      this.connectSocket();
    }
  }

  async stop(): Promise<void> {
    clearTimeout(this.reconnectTimer);
    this.closeSocket('stopped');
    this.state = this.isEffectivelyEnabled() ? 'STOPPED' : 'DISABLED';
  }

  private fail(errorMessage: string): void {
    this.state = 'ERROR';
    this.errorMessage = errorMessage;
  }

  getStatus(): RideSourceStatus {
    const {kind, state, lastEventAtMs, reconnectCount, errorMessage} = this;
    const enabled = this.isEffectivelyEnabled();
    return {kind, state, enabled, lastEventAtMs, reconnectCount, ...(errorMessage && {errorMessage})};
  }

  onMessage(handler: (message: RideSourceMessage) => void): () => void {
    this.handlers.add(handler);
    return () => void this.handlers.delete(handler);
  }

  /** Those already known, when the messenger does not answer. */
  async listGroups(): Promise<RideSourceGroup[]> {
    const {session} = this;
    if (session && this.isEffectivelyEnabled()) {
      const answer = await this.ask(session, PATH.groupList, {method: 'GET'}).catch(() => undefined);
      for (const group of asList(asRecord(answer?.body)?.groups)) this.setGroupCacheEntry(group);
    }
    return [...this.groupCache.values()];
  }

  private setGroupCacheEntry(group: unknown): void {
    const groupId = firstNonEmptyId(asRecord(group)?.groupId);
    if (!groupId) return;
    const groupName = firstNonEmptyString(asRecord(group)?.groupName) ?? groupId;
    const entry = {groupId, groupName, enabled: true, sourceKind: this.kind};
    setBoundedLru(this.groupCache, groupId, entry, MAX_GROUP_CACHE_ENTRIES);
  }

  async sendReply(command: ReplyCommand): Promise<ReplyResult> {
    let latencyMs = () => 0;
    try {
      this.requireSession();
      const startMs = monotonicNowMs();
      latencyMs = () => msSince(startMs, 3);
      await this.postReply(command);
      return {outcome: command.quoteMsgId ? 'QUOTE_REPLY_SENT' : 'DIRECT_REPLY_SENT', latencyMs: latencyMs()};
    } catch (error) {
      return {outcome: 'FAILED', latencyMs: latencyMs(), detail: messageOf(error) || getZaloErrorMessageVi('NETWORK')};
    }
  }

  private async postReply({groupId, replyText, quoteMsgId}: ReplyCommand): Promise<void> {
    const {allowed, reason, waitMs, jitterMs} = this.rateLimitGuard.canSendNow();
    if (!allowed) throw new Error(`${reason} (retry in ${waitMs}ms)`);
    this.rateLimitGuard.recordSent();
    if (jitterMs > 0) await new Promise<void>(done => setTimeout(done, jitterMs));

    const session = this.requireSession(); // The driver may have signed out meanwhile.
    const quote = quoteMsgId ? {msgId: quoteMsgId} : undefined;
    const reply = {grid: groupId, message: replyText, quote, imei: session.imei};
    const {ok, status, body} = await this.ask(session, PATH.webReply, {method: 'POST', body: JSON.stringify(reply)});
    if (!ok) throw new Error(`HTTP_${status}`);
    const code = asRecord(body)?.error_code;
    if (typeof code === 'number' && code !== 0) throw new Error(`API_${code}`);
  }

  private requireSession(): ZaloWebSession {
    if (!this.isEffectivelyEnabled()) throw new Error(DISABLED);
    if (!this.session) throw new Error(NO_SESSION);
    return this.session;
  }

  private ask({cookieHeader}: ZaloWebSession, path: string, request: {method: string; body?: string}) {
    const headers = {
      Cookie: cookieHeader,
      Origin: ZALO_WEB_ENDPOINTS.chatOrigin,
      ...(request.body && {'Content-Type': 'application/json'}),
    };
    return fetchJsonWithTimeout(this.options.fetchImpl, ZALO_WEB_ENDPOINTS.wpaBase + path, {...request, headers});
  }

  private connectSocket(): void {
    const {session} = this;
    if (!session || !this.isEffectivelyEnabled()) return;
    clearTimeout(this.reconnectTimer);
    this.closeSocket('replaced');
    this.state = this.reconnectCount > 0 ? 'RECONNECTING' : 'CONNECTING';
    const url = `${ZALO_WEB_ENDPOINTS.wsBase}/?imei=${encodeURIComponent(session.imei)}`;
    const socket = this.options.wsFactory(url);
    this.socket = socket;
    const isCurrent = () => socket === this.socket;

    socket.onopen = () => {
      if (!isCurrent()) return;
      this.reconnectCount = 0;
      this.state = 'CONNECTED';
      this.errorMessage = undefined;
    };
    socket.onmessage = ({data}) => {
      if (isCurrent()) this.receive(data);
    };
    socket.onerror = () => {
      if (isCurrent()) this.errorMessage = getZaloErrorMessageVi('NETWORK');
    };
    socket.onclose = () => {
      if (isCurrent()) this.comeBack();
    };
  }

  /** The socket's later events count for nothing. */
  private closeSocket(reason: string): void {
    const {socket} = this;
    this.socket = null;
    socket?.close(1000, reason);
  }

  private comeBack(): void {
    const {reconnectBaseMs: baseMs, reconnectMaxMs: maxMs, maxReconnectAttempts, randomFn} = this.options;
    this.socket = null;
    if (this.reconnectCount >= maxReconnectAttempts) {
      this.fail(getZaloErrorMessageVi('NETWORK'));
      return;
    }
    const delayMs = computeReconnectDelayMs(this.reconnectCount, {baseMs, maxMs, randomFn});
    this.reconnectCount++;
    this.state = 'RECONNECTING';
    this.reconnectTimer = setTimeout(() => this.connectSocket(), delayMs);
  }

  private receive(data: unknown): void {
    const frame = decodeWsFrame(data);
    if (!frame) return;
    const {msgId, sentAtMs, content, msgType, ...origin} = frame;
    const receivedAtMs = this.options.nowFn();
    this.lastEventAtMs = receivedAtMs;
    if (!this.groupCache.has(frame.groupId)) this.setGroupCacheEntry(frame);
    const message: RideSourceMessage = {
      ...origin,
      id: msgId,
      dedupeKey: `${msgId}|${sentAtMs}|zalo-web`,
      sourceKind: this.kind,
      text: content,
      receivedAtMs,
      sentAtMs,
      hasVoiceAudio: msgType === MESSAGE_TYPE.voice,
      canDirectReply: true,
      quoteMsgId: msgId,
    };
    for (const handler of this.handlers) handler(message);
  }
}

const DEFAULTS: Required<ZaloWebSourceOptions> = {
  gate: {zaloWebEnabled: ZALO_WEB_DEFAULT_ENABLED, remoteKillSwitch: true},
  fetchImpl: (url, request) => fetch(url, request),
  wsFactory: url => new WebSocket(url),
  reconnectBaseMs: 500,
  reconnectMaxMs: 30_000,
  maxReconnectAttempts: 8,
  randomFn: () => Math.random(),
  nowFn: () => Date.now(),
  minReplyIntervalMs: 1200,
  replyJitterMs: [150, 450],
};
const MAX_GROUP_CACHE_ENTRIES = 500;

const DISABLED = 'Đọc nhóm qua Zalo web đang tắt.';
const NO_SESSION = getZaloErrorMessageVi('DISPOSED');

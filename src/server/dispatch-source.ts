/*
 * Holds one WebSocket to the server's exchange and passes each new trip on to the registered
 * handlers. start leads to connect, which makes the socket and hangs its callbacks on it; a
 * failure, error or close leads to scheduleReconnect, whose timer calls connect again after a
 * growing delay until stop is called. The field ws says which socket counts, and events from
 * another one are ignored. At most one reconnect timer is pending at a time.
 */
import {finite, isRecord, or, rawText, record} from '../base/guards';
import type {ReplyResult, RideSource, RideSourceGroup, RideSourceMessage, RideSourceStatus} from '../core/ride-source';

export interface DispatchSourceOptions {
  baseDelayMs?: number;
  /**
   * Applied before the jitter, so the default of 30,000 can still become 36,000.
   */
  maxDelayMs?: number;
  /** By how much of itself a delay varies, so that not all phones come back at once. */
  jitterRatio?: number;
  /**
   * Expected to return from 0 up to 1, as Math.random does.
   */
  randomFn?: () => number;
  webSocketFactory?: (url: string) => DispatchSocket;
}

export type DispatchSocket = Pick<WebSocket, 'onopen' | 'onmessage' | 'onerror' | 'onclose' | 'close'>;

/** The rides of the server's own exchange. It only listens. */
export class InternalDispatchSource implements RideSource {
  readonly id = 'internal-dispatch-ws';
  readonly kind = 'internal-dispatch';
  readonly capabilities = {
    canReceiveText: true,
    canReceiveVoiceAudio: false,
    canDirectReply: true,
    canQuoteReply: false,
    supportsIos: true,
  };

  private readonly options: Required<DispatchSourceOptions>;
  private readonly handlers = new Set<(message: RideSourceMessage) => void>();
  private ws: DispatchSocket | undefined;
  private state: 'IDLE' | 'CONNECTING' | 'CONNECTED' | 'RECONNECTING' = 'IDLE';
  /**
   * When the last readable trip arrived by the phone's clock; other frames do not change it.
   */
  private lastEventAtMs: number | null = null;
  private reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  /** Since the last open socket. */
  private reconnectAttempts = 0;
  /**
   * Runs on for the life of the object: start, stop and an open socket leave it alone.
   */
  private reconnectCount = 0;

  constructor(
    private readonly wsUrl: string,
    options: DispatchSourceOptions = {},
  ) {
    this.options = {...DEFAULTS, ...options};
  }

  /** Replaces the socket when there is one: after a change of network it may hear nothing any more. */
  async start(): Promise<void> {
    // Reset here and not in connect, which the timer calls too; there it would keep the delay from
    // ever growing.
    this.reconnectAttempts = 0;
    this.connect();
  }

  async stop(): Promise<void> {
    // Also cancels a waiting reconnect. Handlers stay registered, so a later start serves them
    // again.
    this.disconnect();
    this.reconnectAttempts = 0;
    this.state = 'IDLE';
  }

  getStatus(): RideSourceStatus {
    const {kind, state, lastEventAtMs, reconnectCount} = this;
    return {kind, state, enabled: true, lastEventAtMs, reconnectCount};
  }

  /**
   * Returns the function that unsubscribes. Handlers are kept in a set, so adding the same one
   * twice still gives it each message once.
   */
  onMessage(handler: (message: RideSourceMessage) => void): () => void {
    this.handlers.add(handler);
    return () => void this.handlers.delete(handler);
  }

  async listGroups(): Promise<RideSourceGroup[]> {
    const groupName = 'Sàn Bắn Cuốc Pelmor';
    return [{groupId: 'internal-dispatch-main', groupName, enabled: true, sourceKind: this.kind}];
  }

  /** Nobody is told: accepting a trip is a note inside the app. */
  async sendReply(): Promise<ReplyResult> {
    return {outcome: 'DIRECT_REPLY_SENT', latencyMs: 1, detail: 'INTERNAL_DISPATCH_ACK'};
  }

  private connect(): void {
    // Drops the former socket and any waiting timer first, so that two connections never run side
    // by side.
    this.disconnect();
    this.state = 'CONNECTING';
    let socket: DispatchSocket;
    try {
      // The WebSocket constructor throws on an address it cannot use; that is treated like a lost
      // connection and tried again.
      socket = this.options.webSocketFactory(this.wsUrl);
    } catch {
      this.scheduleReconnect();
      return;
    }
    this.ws = socket;
    const isCurrent = () => socket === this.ws;
    socket.onopen = () => {
      if (!isCurrent()) return;
      // An error may have scheduled a reconnect while this socket stayed current. If it opens
      // after all, that timer would tear it down.
      this.cancelReconnect();
      this.reconnectAttempts = 0;
      this.state = 'CONNECTED';
    };
    socket.onmessage = ({data}) => {
      if (isCurrent()) this.receive(data);
    };
    socket.onerror = () => {
      if (isCurrent()) this.scheduleReconnect();
    };
    socket.onclose = () => {
      if (!isCurrent()) return;
      // Forgotten before the reconnect, as there is nothing left to close.
      this.ws = undefined;
      this.scheduleReconnect();
    };
  }

  private disconnect(): void {
    this.cancelReconnect();
    const {ws} = this;
    this.ws = undefined;
    if (!ws) return;
    // The callbacks go before close is called, so that closing on purpose does not set off a
    // reconnect.
    ws.onopen = ws.onmessage = ws.onerror = ws.onclose = null;
    try {
      ws.close();
    } catch {
      // It is forgotten all the same.
    }
  }

  private cancelReconnect(): void {
    clearTimeout(this.reconnectTimer);
    // scheduleReconnect reads undefined as no timer waiting; a stale handle would block every
    // later reconnect.
    this.reconnectTimer = undefined;
  }

  /** An error and the close that follows it make one reconnect. */
  private scheduleReconnect(): void {
    if (this.reconnectTimer !== undefined) return;
    this.state = 'RECONNECTING';
    this.reconnectTimer = setTimeout(
      () => {
        this.reconnectCount++;
        this.connect();
      },
      this.computeReconnectDelayMs(this.reconnectAttempts++),
    );
  }

  private computeReconnectDelayMs(attempt: number): number {
    const {baseDelayMs, maxDelayMs, jitterRatio, randomFn} = this.options;
    // Maps 0 to 1 onto minus to plus jitterRatio, with 0.5 giving no change.
    const jitter = (randomFn() * 2 - 1) * jitterRatio;
    // With the defaults, attempt 0 waits 1600 to 2400 ms. Attempt 4 would be 32,000, is capped at
    // 30,000 and lands between 24,000 and 36,000. However small the options, the wait is at least
    // 200 ms.
    return Math.max(200, Math.round(Math.min(maxDelayMs, baseDelayMs * 2 ** attempt) * (1 + jitter)));
  }

  private receive(data: unknown): void {
    try {
      const frame: unknown = JSON.parse(String(data));
      // Other events and trips that cannot be read end up as undefined and are dropped before
      // anything is changed.
      const trip = isRecord(frame) && frame.event === 'trip.created' ? readTrip(frame.trip) : undefined;
      if (!trip) return;
      const receivedAtMs = Date.now();
      this.lastEventAtMs = receivedAtMs;
      // createdAtMs is taken out because the message carries it as sentAtMs; the other trip fields
      // go over under their own names.
      const {createdAtMs, ...post} = trip;
      const message: RideSourceMessage = {
        ...post,
        dedupeKey: `${trip.id}|${createdAtMs}|internal-dispatch`,
        sourceKind: this.kind,
        senderId: `dispatch_${trip.senderName}`,
        receivedAtMs,
        sentAtMs: createdAtMs,
        canDirectReply: true,
      };
      for (const handler of this.handlers) handler(message);
    } catch {
      // Junk, or a handler that failed: the next frame may be better.
    }
  }
}

/**
 * A trip needs an id and a text. The group and sender fall back to empty strings and the time to
 * 0, which then also appears in dedupeKey.
 */
const readTrip = record(
  {
    id: rawText(),
    createdAtMs: or(finite, 0),
    groupId: or(rawText(), ''),
    groupName: or(rawText(), ''),
    senderName: or(rawText(), ''),
    text: rawText(),
  },
  'id',
  'text',
);

const DEFAULTS: Required<DispatchSourceOptions> = {
  baseDelayMs: 2000,
  maxDelayMs: 30_000,
  jitterRatio: 0.2,
  randomFn: () => Math.random(),
  webSocketFactory: url => new WebSocket(url),
};

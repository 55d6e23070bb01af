/**
 * Keeps one timer per monitor, whose ticks either send a ping or declare the socket dead. `start`
 * stores the callbacks, which also mark the run as active, and `stop` drops them. Between ticks
 * the owner reports frames with `recordActivity` and its own pings with `recordPingSent`, and the
 * next tick judges by what they left. A death ends the run before it is told, so pings go on only
 * after another `start`.
 */
export interface ZaloSocketLivenessOptions {
  pingIntervalMs?: number | undefined;
  deadSocketTimeoutMs?: number | undefined;
  maxMissedPings?: number | undefined;
  nowFn?: (() => number) | undefined;
}

interface ZaloLivenessCallbacks {
  onSendPing(): void;
  /** At most once a run, which is then over. */
  onDeadSocket(reason: string): void;
}

export interface ZaloLivenessStats {
  running: boolean;
  lastPingMs: number | null;
  lastPongMs: number | null;
  lastFrameAtMs: number | null;
  missedPings: number;
}

/** Pings a socket at an interval and tells when it is dead: long silent, or deaf to pings. */
export class ZaloSocketLivenessMonitor {
  private pingIntervalMs = 0;
  private deadSocketTimeoutMs = 0;
  private readonly maxMissedPings: number;
  private readonly nowFn: () => number;

  private timer: ReturnType<typeof setInterval> | undefined;
  private callbacks: ZaloLivenessCallbacks | null = null;
  private lastPingMs: number | null = null;
  private lastPongMs: number | null = null;
  private lastFrameAtMs: number | null = null;
  private missedPings = 0;
  /** The last ping of the loop: told by what happened since, for the clock may have been set back. */
  private isPingUnanswered = false;

  constructor(options: ZaloSocketLivenessOptions = {}) {
    this.maxMissedPings = Math.max(1, options.maxMissedPings ?? 2);
    this.nowFn = options.nowFn ?? (() => Date.now());
    this.updateIntervals(options.pingIntervalMs ?? 25_000, options.deadSocketTimeoutMs ?? 65_000);
  }

  updateIntervals(pingIntervalMs: number, deadSocketTimeoutMs?: number): void {
    this.pingIntervalMs = Math.max(50, pingIntervalMs);
    // Without a timeout given, 2.6 intervals of silence are allowed: 5000 gives 13,000. This
    // replaces a timeout given earlier, too.
    const silenceMs = deadSocketTimeoutMs ?? Math.round(this.pingIntervalMs * 2.6);
    this.deadSocketTimeoutMs = Math.max(this.pingIntervalMs * 2, silenceMs);
    // A running monitor begins a new run, which forgets missed pings and counts the silence from
    // now. In the constructor there are no callbacks yet, so nothing starts.
    if (this.callbacks) this.start(this.callbacks);
  }

  start(callbacks: ZaloLivenessCallbacks): void {
    this.stop();
    this.callbacks = callbacks;
    // The start counts as a frame, so that a socket that never speaks is also found silent.
    this.lastFrameAtMs = this.nowFn();
    this.restartTimer();
  }

  /**
   * Keeps `lastFrameAtMs`, so the stats still tell the last frame after the end.
   */
  stop(): void {
    clearInterval(this.timer);
    this.callbacks = null;
    this.lastPingMs = null;
    this.lastPongMs = null;
    this.missedPings = 0;
    this.isPingUnanswered = false;
  }

  private restartTimer(): void {
    clearInterval(this.timer);
    this.timer = setInterval(() => this.tick(), this.pingIntervalMs);
  }

  /** A ping went out beside the loop; whoever sent it watches for the answer. */
  recordPingSent(): void {
    this.lastPingMs = this.nowFn();
    this.isPingUnanswered = false;
    // A full interval passes before the loop's next ping; a stopped monitor must not get a timer.
    if (this.callbacks) this.restartTimer();
  }

  /** Any frame shows that the socket lives. */
  recordActivity(isPong = false): void {
    this.lastFrameAtMs = this.nowFn();
    if (isPong) this.lastPongMs = this.lastFrameAtMs;
    this.missedPings = 0;
    this.isPingUnanswered = false;
  }

  tick(): void {
    const {callbacks} = this;
    if (!callbacks) return;
    const now = this.nowFn();
    const deathReason = this.judge(now);
    if (deathReason) {
      // Stopped first, so that a callback that calls `start` at once keeps its new run.
      this.stop();
      callbacks.onDeadSocket(deathReason);
    } else {
      this.lastPingMs = now;
      // Set before the callback, so that an answer recorded during it is not overwritten.
      this.isPingUnanswered = true;
      callbacks.onSendPing();
    }
  }

  private judge(now: number): string | undefined {
    const silenceMs = now - (this.lastFrameAtMs ?? now);
    // Judged at ticks only: with 25,000 and 65,000 a silent socket is found at 75,000.
    if (silenceMs >= this.deadSocketTimeoutMs) return `SOCKET_SILENT_TIMEOUT_${silenceMs}MS`;
    if (!this.isPingUnanswered) return undefined;
    // Counts the ping of an earlier tick, so the first tick of a run adds none.
    this.missedPings++;
    return this.missedPings >= this.maxMissedPings ? `MISSED_PINGS_${this.missedPings}` : undefined;
  }

  getStats(): ZaloLivenessStats {
    const {lastPingMs, lastPongMs, lastFrameAtMs, missedPings} = this;
    return {running: this.callbacks !== null, lastPingMs, lastPongMs, lastFrameAtMs, missedPings};
  }
}

import {msPassed} from '../../base/ms-passed';

const MINUTE_MS = 60_000;

interface ReplyRateLimitOptions {
  minIntervalMs: number;
  maxPerMinute: number;
  /** A send that is allowed waits a random time within it, so that answers look typed. */
  jitterRangeMs: readonly [number, number];
  randomFn: () => number;
  nowFn: () => number;
}

interface SendDecision {
  allowed: boolean;
  /** Why it is refused. */
  reason?: string;
  /** Until a send would be allowed. */
  waitMs: number;
  jitterMs: number;
}

/** Keeps the account from sending faster than the messenger tolerates. */
export class ReplyRateLimitGuard {
  /** Times, the latest last; no more than may go out in a minute. */
  private readonly sent: number[] = [];
  private readonly options: ReplyRateLimitOptions;

  constructor(options: ReplyRateLimitOptions) {
    this.options = {...options};
  }

  /** Decides only. Count an allowed send at once, before anything is awaited. */
  canSendNow(): SendDecision {
    const {minIntervalMs, maxPerMinute, jitterRangeMs, randomFn, nowFn} = this.options;
    const now = nowFn();
    const left = (sentAt = -Infinity, holdMs: number) => holdMs - msPassed(sentAt, now);
    const intervalMs = left(this.sent.at(-1), minIntervalMs);
    const minuteMs = left(this.sent.at(-maxPerMinute), MINUTE_MS);
    const waitMs = Math.max(intervalMs, minuteMs);
    if (waitMs > 0) {
      return {allowed: false, reason: minuteMs > intervalMs ? 'MAX_PER_MINUTE' : 'MIN_INTERVAL', waitMs, jitterMs: 0};
    }
    const [low, high] = jitterRangeMs;
    return {allowed: true, waitMs: 0, jitterMs: Math.round(low + randomFn() * (high - low))};
  }

  /** Gives the token with which the send can be taken back. */
  recordSent(): number {
    const now = this.options.nowFn();
    this.sent.push(now);
    if (this.sent.length > this.options.maxPerMinute) this.sent.shift();
    return now;
  }

  rollbackSent(token: number): void {
    const index = this.sent.lastIndexOf(token);
    if (index >= 0) this.sent.splice(index, 1);
  }

  setJitterRangeMs(range: readonly [number, number]): void {
    this.options.jitterRangeMs = range;
  }
}

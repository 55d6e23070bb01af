import type {RideSourceKind} from '../core/ride-source';

/** Figures for the developers, kept in memory only. */
export class DevMetricsRecorder {
  static readonly MAX_SAMPLES = 500;

  /** From the start of the app to the first screen that answers. */
  private coldStartMs: number | null = null;
  private b2Evaluated = 0;
  private b2Matched = 0;
  /** The oldest first. */
  private readonly b1bSamples: ReplyLatencySample[] = [];

  constructor(private readonly bootAtMs: number = Date.now()) {}

  markFirstInteractive(nowMs: number = Date.now()): number {
    this.coldStartMs ??= Math.max(0, nowMs - this.bootAtMs);
    return this.coldStartMs;
  }

  /** How long a poster waited for the driver's reply. */
  recordB1b(messageId: string, sourceKind: RideSourceKind, sentAtMs: number, repliedAtMs: number = Date.now()): void {
    const endToEndMs = Math.max(0, repliedAtMs - sentAtMs);
    this.b1bSamples.push({messageId, sourceKind, sentAtMs, repliedAtMs, endToEndMs});
    if (this.b1bSamples.length > DevMetricsRecorder.MAX_SAMPLES) this.b1bSamples.shift();
  }

  recordB2Evaluation(matched: boolean): void {
    this.b2Evaluated++;
    if (matched) this.b2Matched++;
  }

  snapshot(): DevMetricsSnapshot {
    const latencies = this.b1bSamples.map(({endToEndMs}) => endToEndMs).sort((a, b) => a - b);
    const percentile = (p: number) => latencies[Math.ceil((latencies.length * p) / 100) - 1] ?? null;
    return {
      coldStartMs: this.coldStartMs,
      b1bCount: latencies.length,
      b1bP50Ms: percentile(50),
      b1bP95Ms: percentile(95),
      b2MatchedCount: this.b2Matched,
      b2EvaluatedCount: this.b2Evaluated,
    };
  }
}

interface ReplyLatencySample {
  messageId: string;
  sourceKind: RideSourceKind;
  sentAtMs: number;
  repliedAtMs: number;
  /** 0 where the clocks of phone and messenger disagree. */
  endToEndMs: number;
}

interface DevMetricsSnapshot {
  coldStartMs: number | null;
  b1bCount: number;
  b1bP50Ms: number | null;
  b1bP95Ms: number | null;
  b2MatchedCount: number;
  b2EvaluatedCount: number;
}

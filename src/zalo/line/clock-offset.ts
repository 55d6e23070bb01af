/** Further apart than any latency: the phone's clock was set meanwhile. */
const CLOCK_SET_MS = 60_000;

/** How far the messenger's clock is from the phone's, as the answers tell it. */
export class ZaloClockOffset {
  private offsetMs = 0;
  private sampleCount = 0;
  private readonly nowFn: () => number;

  constructor(nowFn: () => number = () => Date.now()) {
    this.nowFn = nowFn;
  }

  /** Half of the latency passed since the messenger read its clock. Later samples move the offset a third of the way. */
  recordSample(serverTimeMs: number, latencyMs = 0): number {
    if (!Number.isFinite(serverTimeMs) || serverTimeMs <= 0) return this.offsetMs;
    const sample = Math.round(serverTimeMs + Math.max(0, latencyMs) / 2 - this.nowFn());
    const isNew = this.sampleCount === 0 || Math.abs(sample - this.offsetMs) > CLOCK_SET_MS;
    this.offsetMs = isNew ? sample : Math.round(0.65 * this.offsetMs + 0.35 * sample);
    this.sampleCount++;
    return this.offsetMs;
  }

  recordHttpDateHeader(date: string | undefined, latencyMs = 0): number | null {
    const serverTimeMs = Date.parse(date ?? '');
    return Number.isNaN(serverTimeMs) ? null : this.recordSample(serverTimeMs, latencyMs);
  }

  getOffsetMs(): number {
    return this.offsetMs;
  }

  getSampleCount(): number {
    return this.sampleCount;
  }

  serverNowMs(): number {
    return this.nowFn() + this.offsetMs;
  }

  reset(): void {
    this.offsetMs = 0;
    this.sampleCount = 0;
  }
}

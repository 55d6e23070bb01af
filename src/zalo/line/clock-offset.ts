/** How far the messenger's clock is from the phone's, as the answers tell it. */
export class ZaloClockOffset {
  private offsetMs = 0;
  private sampleCount = 0;
  private readonly nowFn: () => number;
  private readonly clockSetMs: number;

  /** A sample so far off the others shows that the phone's clock was set meanwhile: it counts whole. */
  constructor(nowFn: () => number = () => Date.now(), clockSetMs = Infinity) {
    this.nowFn = nowFn;
    this.clockSetMs = clockSetMs;
  }

  /** Half of the latency passed since the messenger read its clock. Later samples move the offset a third of the way. */
  recordSample(serverTimeMs: number, latencyMs = 0): number {
    if (!Number.isFinite(serverTimeMs) || serverTimeMs <= 0) return this.offsetMs;
    const sample = Math.round(serverTimeMs + Math.max(0, latencyMs) / 2 - this.nowFn());
    const isNew = this.sampleCount === 0 || Math.abs(sample - this.offsetMs) > this.clockSetMs;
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

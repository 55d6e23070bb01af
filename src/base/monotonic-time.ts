// The phone has it too; only its types lack it.
const {performance} = globalThis as unknown as {performance: {now(): number}};

/** On a clock that nobody sets: for measuring, not for telling the time. */
export const monotonicNowMs = (): number => performance.now();

export const msSince = (startMs: number, decimals = 2): number =>
  Number((performance.now() - startMs).toFixed(decimals));

/** A piece of the app, timed against something simpler in the same run, since machines differ and are noisy. */
export interface Comparison {
  what: string;
  /** Done when it returns: a promise is not waited for. */
  run: () => unknown;
  against: string;
  other: () => unknown;
  /** The target: run takes at most this many times as long as the other. */
  atMost: number;
}

const ROUNDS = 15;
const ROUND_MS = 10;

export function compare({what, run, against, other, atMost}: Comparison): string[] {
  const [runCalls, otherCalls] = [callsPerRound(run), callsPerRound(other)];
  const times = Array.from({length: ROUNDS}, () => [time(run, runCalls), time(other, otherCalls)] as const);
  const [runMs, otherMs] = [median(times.map(([ms]) => ms)), median(times.map(([, ms]) => ms))];
  const ratio = runMs / otherMs;
  const target = `at most ${atMost}${ratio > atMost ? '  MISSED' : ''}`;
  return [what, formatMs(runMs), against, formatMs(otherMs), short(ratio, 2), target];
}

function callsPerRound(run: () => unknown): number {
  let calls = 1;
  while (time(run, calls) * calls < ROUND_MS) calls *= 2;
  return calls;
}

/** Milliseconds of one call. */
function time(run: () => unknown, calls: number): number {
  let result: unknown;
  const start = performance.now();
  for (let i = 0; i < calls; i++) result = run();
  const ms = performance.now() - start;
  Object.assign(globalThis, {result}); // What nobody keeps may never be computed.
  return ms / calls;
}

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN;

const formatMs = (ms: number) => (ms < 1 ? `${short(ms * 1000, 3)} µs` : `${short(ms, 3)} ms`);

const short = (value: number, digits: number) => String(Number(value.toPrecision(digits)));

export function formatTable(rows: string[][]): string {
  const widths = rows[0]?.map((_, column) => Math.max(...rows.map(row => row[column]?.length ?? 0))) ?? [];
  return rows
    .map(row =>
      row
        .map((cell, column) => cell.padEnd(widths[column] ?? 0))
        .join('  ')
        .trimEnd(),
    )
    .join('\n');
}

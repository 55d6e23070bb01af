import {getHeapCodeStatistics, setFlagsFromString} from 'node:v8';
import {runInNewContext} from 'node:vm';

/** A piece of the app, measured against something simpler in the same run, since machines differ and are noisy. */
export interface Comparison {
  what: string;
  /** Done when it returns. Only where memory is compared, a promise is waited for. */
  run: () => unknown;
  against: string;
  other: () => unknown;
  /** The target: run takes at most this many times as much as the other. */
  atMost: number;
  /** Compares the memory that stays in use for the two results, not the time. */
  heap?: true;
}

const ROUNDS = 15;
const ROUND_MS = 10;
/** Until the engine has compiled what it runs. */
const WARM_UP_MS = 100;

export async function compare({what, run, against, other, atMost, heap}: Comparison): Promise<string[]> {
  const [measure, format] = heap ? ([bytesHeld, formatBytes] as const) : ([typicalMs, formatMs] as const);
  const [own, others] = await measure(run, other);
  const ratio = own / others;
  const target = `at most ${atMost}${ratio > atMost ? '  MISSED' : ''}`;
  return [what, format(own), against, format(others), short(ratio, 2), target];
}

/** Of one call each, measured in turns. */
async function typicalMs(run: () => unknown, other: () => unknown): Promise<[number, number]> {
  const [runCalls, otherCalls] = [callsPerRound(run), callsPerRound(other)];
  const times: [number, number][] = [];
  while (times.length < ROUNDS) {
    await nextTurn();
    times.push([time(run, runCalls), time(other, otherCalls)]);
  }
  return [median(times.map(([ms]) => ms)), median(times.map(([, ms]) => ms))];
}

function callsPerRound(run: () => unknown): number {
  for (const start = performance.now(); performance.now() - start < WARM_UP_MS; ) run();
  let calls = 4; // Each leaves garbage, and only some have to clear it away.
  while (time(run, calls) * calls < ROUND_MS) calls *= 2;
  return calls;
}

/** Milliseconds of one call. */
function time(run: () => unknown, calls: number): number {
  let result: unknown;
  const start = performance.now();
  for (let i = 0; i < calls; i++) result = run();
  const ms = performance.now() - start;
  keep(result);
  return ms / calls;
}

/** What nobody keeps may never be computed. */
const keep = (result: unknown) => Object.assign(globalThis, {result});

/** Each runs once, the other first, so that what the app itself remembers of a long run counts too. */
async function bytesHeld(run: () => unknown, other: () => unknown): Promise<[number, number]> {
  const others = await bytesHeldBy(other);
  return [await bytesHeldBy(run), others];
}

async function bytesHeldBy(run: () => unknown): Promise<number> {
  keep(undefined);
  const before = await bytesInUse();
  keep(await run());
  return (await bytesInUse()) - before;
}

/** Without what the engine has compiled: how much that is depends on all that ran before. */
async function bytesInUse(): Promise<number> {
  await nextTurn();
  for (let i = 0; i < 2; i++) collectGarbage(); // The first sets free what the second can take.
  const compiled = getHeapCodeStatistics();
  return process.memoryUsage().heapUsed - compiled.code_and_metadata_size - compiled.bytecode_and_metadata_size;
}

/** Until then, whatever waits for a promise stays in memory. */
const nextTurn = () => new Promise(setImmediate);

setFlagsFromString('--expose-gc');
setFlagsFromString('--no-flush-bytecode'); // Code that is dropped and compiled again would count as well.
setFlagsFromString('--no-allocation-site-pretenuring'); // Else what one row keeps slows the objects of the next ones.
const collectGarbage: () => void = runInNewContext('gc');

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN;

const formatMs = (ms: number) => (ms < 1 ? `${short(ms * 1000, 3)} µs` : `${short(ms, 3)} ms`);

const formatBytes = (bytes: number) => `${short(bytes / 1024, 3)} kB`;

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

let renewed = 0;

/** The same text, but new to the app, which does not read again what it remembers. */
export const renew = (text: string) => `${text} z${++renewed}`;

/** A text that would keep the phone busy if a pattern took more than linear time, and what the table calls it. */
export const makeHostile = ([start, unit, end]: readonly [string, string, string], length: number) => ({
  text: start + unit.repeat((length - start.length - end.length) / unit.length) + end,
  name: JSON.stringify(`${start}${unit.repeat(3)}...${end}`),
});

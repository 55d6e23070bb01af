import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {createWaits} from './waits';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a wait ends with its time, or when any of its ids calls it off', async () => {
  const {wait, callOff, callOffAll} = createWaits();
  const waits = [wait(['a', ' b '], 100), wait(['b', ''], 100), wait(['c'], 100), wait(['d', 'd'], 200)];
  callOff('b');
  callOff('', 'unknown');
  await vi.advanceTimersByTimeAsync(100);
  callOff('c');
  callOffAll();
  expect(await Promise.all(waits)).toEqual([false, false, true, false]);
  expect(vi.getTimerCount()).toBe(0);
});

test('a wait that the phone has slept over has not passed', async () => {
  const {wait} = createWaits();
  const isOver = wait(['a'], 1000);
  vi.setSystemTime(Date.now() + 60_000);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await isOver).toBe(false);
});

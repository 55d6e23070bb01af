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

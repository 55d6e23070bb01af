/*
 * Checks the clock below zero, within a second and past an hour, where minutes run on.
 */
import {expect, test} from 'vitest';
import {formatRecordingClock} from './recording-clock';

test.each([
  [-1, '0:00'],
  [999, '0:00'],
  [61_000, '1:01'],
  [3_600_000, '60:00'],
])('%d ms recorded read %s', (elapsedMs, clock) => {
  expect(formatRecordingClock(elapsedMs)).toBe(clock);
});

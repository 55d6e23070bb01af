/*
 * Feeds samples to a clock frozen at 1,000,000 ms, or at a fixed date, and checks the offset that
 * each one leaves.
 */
import {expect, test} from 'vitest';
import {ZaloClockOffset} from './clock-offset';

test('the first sample counts whole, later ones by a third; what is no time counts nothing', () => {
  const clock = new ZaloClockOffset(() => 1_000_000);
  expect(clock.recordSample(1_002_000, 400)).toBe(2200);
  // The sample is 1200, which moves 2200 to 0.65 * 2200 + 0.35 * 1200 = 1850.
  expect(clock.recordSample(1_001_200)).toBe(1850);
  for (const noTime of [0, -5, Number.NaN, Infinity]) expect(clock.recordSample(noTime)).toBe(1850);
  expect([clock.getSampleCount(), clock.serverNowMs()]).toEqual([2, 1_001_850]);
  expect(clock.recordSample(4_600_000)).toBe(1_261_203);
});

test('after the phone was set to another time the next sample counts whole', () => {
  const clock = new ZaloClockOffset(() => 1_000_000, 60_000);
  // The second is far more than 60,000 off and replaces 2000. The third is exactly 60,000 off,
  // which is not more, so it is blended.
  expect([1_002_000, 4_600_000, 4_660_000].map(time => clock.recordSample(time))).toEqual([2000, 3_600_000, 3_621_000]);
});

test('answers tell the time by their date', () => {
  const clock = new ZaloClockOffset(() => Date.UTC(2026, 2, 1, 10));
  expect(clock.recordHttpDateHeader('Sun, 01 Mar 2026 10:00:07 GMT', -50)).toBe(7000);
  expect([clock.recordHttpDateHeader('soon'), clock.recordHttpDateHeader(undefined)]).toEqual([null, null]);
});

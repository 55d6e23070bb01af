/*
 * Pins how many minutes remain until pickup, with 510 standing for 8:30.
 */
import {expect, test} from 'vitest';
import {computeUpcomingPickupDiffMin} from './pickup-time';

const at = (hour: number, minute = 0, day = 5) => new Date(2026, 2, day, hour, minute);

// An hour over for more than 5 minutes moves to tomorrow: 8:30 told at 8:40 leaves 1440 - 10 =
// 1430.
test.each([
  ['tomorrow, when it lies well before the offer', at(8, 40), 510, at(8, 40), 1430],
  ['today, when it has only just passed', at(8, 33), 510, at(8, 35), -5],
  ['unknown for an offer of yesterday', at(8), 510, at(11, 0, 6), null],
  ['unknown without a time', at(8), null, at(8), null],
])('the pickup is %s', (_, received, minute, now, minutes) => {
  expect(computeUpcomingPickupDiffMin(received.getTime(), minute, now.getTime())).toBe(minutes);
});

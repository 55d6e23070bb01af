/*
 * Pins down the arithmetic of hours around midnight, the listing of slots, and the rounding of new
 * windows.
 */
import {expect, test} from 'vitest';
import {listActiveSlots, makeBusyHours} from './busy-hours';
import {makeWindow, stepMinute} from './time-windows';

/**
 * Half past eleven at night, local time, so that even one hour crosses midnight.
 */
const nowMs = new Date(2026, 2, 2, 23, 30).getTime();

test('an hour that begins before midnight ends after it', () =>
  expect(makeBusyHours(1, nowMs)).toEqual({
    startMinute: 1410,
    endMinute: 30,
    label: 'Bận 1h (23:30–00:30)',
    expiresAtMs: nowMs + 3_600_000,
  }));

test('hours that are over are not shown, and the others keep their place in the list', () => {
  // It expires exactly now, which already counts as over.
  const over = {startMinute: 0, endMinute: 60, expiresAtMs: nowMs};
  const always = {startMinute: 1380, endMinute: 120};
  expect(listActiveSlots([over, makeBusyHours(2, nowMs), always], nowMs)).toMatchObject([
    {index: 1, label: 'Bận 2h (23:30–01:30)'},
    {index: 2, label: '23:00–02:00'},
  ]);
});

// 23:59 steps as if it were midnight: 1440 + 30 wraps to 30.
test.each([
  [1439, 30, 30],
  [1439, -30, 1410],
  [0, -30, 1410],
  [1425, 30, 15],
])('minute %i stepped by %i gives %i', (minute, by, stepped) => expect(stepMinute(minute, by)).toBe(stepped));

// 8:15 lies halfway and goes up, to 510.
test.each([
  [1, 480, 600],
  [15, 510, 630],
  [50, 540, 660],
])('hours of a filter that are set at 8:%i begin at the nearest half hour', (minute, startMinute, endMinute) =>
  expect(makeWindow(new Date(2026, 2, 2, 8, minute).getTime())).toEqual({startMinute, endMinute}),
);

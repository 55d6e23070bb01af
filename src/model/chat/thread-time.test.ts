/*
 * Checks that days change at midnight, not after 24 hours.
 */
import {expect, test} from 'vitest';
import {formatThreadTime} from './thread-time';

test('the time of a conversation is told by the calendar', () => {
  // Months count from 0, so this is 2 March, 00:05; six minutes earlier is already yesterday.
  const now = new Date(2026, 2, 2, 0, 5).getTime();
  const at = (minutesAgo: number) => formatThreadTime(now - minutesAgo * 60_000, now);
  expect([0, 6, 24 * 60 + 6].map(at)).toEqual(['00:05', 'Hôm qua', '28/02']);
  expect([0, Number.MAX_SAFE_INTEGER].map(time => formatThreadTime(time, now))).toEqual(['', '']);
});

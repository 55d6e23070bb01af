/*
 * Compares the computed new year, and the length of the month before it, with known dates.
 */
import {expect, test} from 'vitest';
import {findLunarNewYear} from './lunar-new-year';

// In 2007 and 2030 it comes a day sooner than in China.
test.each([
  [2007, '2007-02-17', 29],
  [2024, '2024-02-10', 30],
  [2025, '2025-01-29', 29],
  [2026, '2026-02-17', 29],
  [2027, '2027-02-06', 29],
  [2028, '2028-01-26', 29],
  [2029, '2029-02-13', 29],
  [2030, '2030-02-02', 29],
  [2033, '2033-01-31', 30],
  [2034, '2034-02-19', 30],
])('the lunar year of %i begins on %s, after a month of %i days', (year, date, days) => {
  const {lastMonthMs, newYearMs} = findLunarNewYear(year);
  // With a time but no zone the date is parsed as local midnight, which is what `findLunarNewYear`
  // returns.
  expect(newYearMs).toBe(new Date(`${date}T00:00`).getTime());
  expect(Math.round((newYearMs - lastMonthMs) / 86_400_000)).toBe(days);
});

import {formatMinuteHHMM} from './figures';
import {minuteOfDay} from './minute-of-day';

/** "14:05". */
export const formatTimeOfDay = (at: number | Date): string => formatMinuteHHMM(minuteOfDay(at));

/** "02/03". */
export const formatDayMonth = (day: Date): string =>
  [day.getDate(), day.getMonth() + 1].map(part => String(part).padStart(2, '0')).join('/');

/** By the calendar: yesterday may be a minute ago. */
export function isDaysAgo(day: Date, days: number, nowMs: number): boolean {
  const then = new Date(nowMs);
  then.setDate(then.getDate() - days);
  return then.toDateString() === day.toDateString();
}

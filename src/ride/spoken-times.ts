import {finite} from '../base/guards';
import {wrapMinute} from '../base/minute-of-day';
import {daysUntil, type PickupTime} from '../core/pickup-time';

type Minute = number | null | undefined;

/** "lúc 8 giờ 30 phút sáng". Like all phrases here empty where nothing is known. */
export const formatSpokenTimeVi = (minute: Minute): string =>
  sayClock(minute, clock => `lúc ${sayHour(clock)} ${clock.period}`.trim());

/** "trước 9 giờ sáng". */
export const formatSpokenBeforeHourVi = (minute: Minute): string =>
  sayClock(minute, clock => `trước ${sayHour(clock)} ${sayPeriod(clock)}`);

function sayClock(minute: Minute, say: (clock: SpokenClock) => string): string {
  const at = finite(minute);
  return at === undefined ? '' : say(decomposeSpokenClock(at));
}

/** "từ lúc 10 giờ đến 11 giờ 30 phút đêm". */
export function formatSpokenTimeRangeVi(startMinute: Minute, endMinute: Minute): string {
  const [start, end] = [finite(startMinute), finite(endMinute)];
  if (start === undefined || end === undefined) return formatSpokenTimeVi(start);
  const [from, to] = [decomposeSpokenClock(start), decomposeSpokenClock(end)];
  const firstPeriod = sayPeriod(from) === sayPeriod(to) ? '' : ` ${sayPeriod(from)}`;
  return `từ lúc ${sayHour(from)}${firstPeriod} đến ${sayHour(to)} ${sayPeriod(to)}`;
}

/** "ngày mai", "thứ bảy", "ngày 10 tháng 3"; empty for today. */
export function formatSpokenDayVi(dayMs: number | undefined): string {
  const days = daysUntil({departureMinute: null, departureDayMs: dayMs});
  if (days < 2) return days === 1 ? 'ngày mai' : '';
  const date = new Date(dayMs ?? 0);
  return days > 6 ? `ngày ${date.getDate()} tháng ${date.getMonth() + 1}` : (WEEKDAYS[date.getDay()] ?? '');
}
const WEEKDAYS = ['chủ nhật', 'thứ hai', 'thứ ba', 'thứ tư', 'thứ năm', 'thứ sáu', 'thứ bảy'];

/** "lúc 9 giờ sáng ngày mai". */
export const formatSpokenDepartureVi = ({departureMinute, departureDayMs}: PickupTime): string =>
  [formatSpokenTimeVi(departureMinute), formatSpokenDayVi(departureDayMs)].join(' ').trim();

/** "đợi được tối đa 1 tiếng 30 phút". */
export function formatSpokenMaxWaitVi(minutes: Minute): string {
  const wait = finite(minutes) ?? 0;
  return wait > 0 ? `đợi được tối đa ${sayDuration(Math.round(wait))}` : '';
}

/** A minute of the day as people say it, on a clock of twelve hours. */
export function decomposeSpokenClock(minute: number): SpokenClock {
  const ofDay = wrapMinute(Math.round(minute));
  const [h24, m] = [Math.floor(ofDay / 60), ofDay % 60];
  const period = h24 === 12 && m > 0 ? '' : (PERIODS.find(([lastHour]) => h24 <= lastHour)?.[1] ?? '');
  return {h24, h12: h24 % 12 || 12, m, period};
}

interface SpokenClock {
  h24: number;
  h12: number;
  m: number;
  /** The part of the day. "12 giờ 30 phút" does without. */
  period: string;
}

const PERIODS: readonly (readonly [lastHour: number, name: string])[] = [
  [0, 'đêm'],
  [10, 'sáng'],
  [12, 'trưa'],
  [17, 'chiều'],
  [21, 'tối'],
  [23, 'đêm'],
];

const sayHour = ({h12, m}: SpokenClock) => (m > 0 ? `${h12} giờ ${m} phút` : `${h12} giờ`);

const sayPeriod = ({period}: SpokenClock) => period || 'trưa';

function sayDuration(minutes: number): string {
  if (minutes < 60 || minutes % 30 > 0) return `${minutes} phút`;
  const hours = `${Math.floor(minutes / 60)} tiếng`;
  return minutes % 60 > 0 ? `${hours} ${minutes % 60} phút` : hours;
}

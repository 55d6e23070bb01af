import {MINUTE_MS, startOfDay} from '../pickup-time';
import {markDays} from './departure-day';
import {foldWords} from './ride-text';
import type {TripSegment} from './trip-segment';

/** What the offers of a message leave to the moment at which it was sent: their day, and which half of it is meant. */
export function markDepartures(message: string, offers: TripSegment[], sentAtMs: number): TripSegment[] {
  const dated = markDays(message, offers, sentAtMs);
  const early = dated.filter(({departureMinute}) => departureMinute !== null && departureMinute < NOON);
  const isAfternoon = early.length > 0 && early.every(offer => leavesSoon(offer, sentAtMs));
  return isAfternoon && !TELLS_HALF.test(foldWords(message))
    ? dated.map(offer => (early.includes(offer) ? inAfternoon(offer) : offer))
    : dated;
}

/** "Về Nam Định 4h45" is posted at half past three for the afternoon. Who means the next morning says so. */
function leavesSoon({departureMinute, departureDayMs}: TripSegment, sentAtMs: number): boolean {
  const minute = departureMinute ?? 0;
  const aheadMs = startOfDay(sentAtMs) + (minute + NOON) * MINUTE_MS - sentAtMs;
  return departureDayMs === undefined && minute >= 60 && aheadMs >= -LATE_MS && aheadMs <= SOON_MS;
}

function inAfternoon({departureMinute, departureEndMinute, ...offer}: TripSegment): TripSegment {
  const end = departureEndMinute;
  return {
    ...offer,
    departureMinute: (departureMinute ?? 0) + NOON,
    ...(end !== undefined && {departureEndMinute: end < NOON ? end + NOON : end}),
  };
}

export const NOON = 12 * 60;
const LATE_MS = 10 * MINUTE_MS;
const SOON_MS = 4 * 60 * MINUTE_MS;
/** "5h sáng", and whoever also writes "17h" or "05h". */
const TELLS_HALF = /\b(?:sang|sg|som|trua|dem|khuya|(?:0\d|1[3-9]|2[0-3]) ?[hg]\d{0,2})\b/;

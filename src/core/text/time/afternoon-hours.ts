import {MINUTE_MS, startOfDay} from '../../pickup-time';
import {foldWords} from '../ride-text';
import type {TripSegment} from '../trip-segment';
import {markDays} from './departure-day';
import {markPartsOfDay, moveHalfDay, NOON} from './parts-of-day';

/** What the offers of a message leave to the moment at which it was sent: their day, and which half of it is meant. */
export function markDepartures(message: string, offers: TripSegment[], sentAtMs: number): TripSegment[] {
  const dated = markMidnight(message, markPartsOfDay(message, markDays(message, offers, sentAtMs), sentAtMs), sentAtMs);
  const early = dated.filter(({departureMinute}) => departureMinute !== null && departureMinute < NOON);
  const isAfternoon = early.length > 0 && early.every(offer => leavesSoon(offer, sentAtMs));
  return isAfternoon && !TELLS_HALF.test(foldHours(message))
    ? dated.map(offer => (early.includes(offer) ? moveHalfDay(offer) : offer))
    : dated;
}

/** "Về Nam Định 4h45" is posted at half past three for the afternoon. Who means the next morning says so. */
function leavesSoon({departureMinute, departureDayMs}: TripSegment, sentAtMs: number): boolean {
  const minute = departureMinute ?? 0;
  const aheadMs = startOfDay(sentAtMs) + (minute + NOON) * MINUTE_MS - sentAtMs;
  return departureDayMs === undefined && minute >= 60 && aheadMs >= -LATE_MS && aheadMs <= SOON_MS;
}

/** "12h30 nb về Mai Dịch", posted at ten in the evening, is half past midnight; not behind "5h" and "8h" of the morning. */
function markMidnight(message: string, offers: TripSegment[], sentAtMs: number): TripSegment[] {
  const isMidnight = ({departureMinute, departureDayMs}: TripSegment) =>
    departureDayMs === undefined && departureMinute !== null && departureMinute >= NOON && departureMinute < NOON + 60;
  const hour = new Date(sentAtMs).getHours();
  const isNight = hour >= EVENING_HOUR || hour === 0;
  if (!isNight || !offers.some(isMidnight) || TELLS_NOON.test(foldHours(message))) return offers;
  const isOfMorning = ({departureMinute: minute}: TripSegment) => minute !== null && minute >= MORNING && minute < NOON;
  return offers.some(isOfMorning) ? offers : offers.map(offer => (isMidnight(offer) ? moveHalfDay(offer) : offer));
}

/** "05:00" is "05h00". Other colons are mostly those of a flight: "5h Linh Đàm - NB, bay 19:45". */
const foldHours = (message: string) => foldWords(message.replace(/\b(0\d):(?=\d)/g, '$1h'));

const EVENING_HOUR = 18;
const MORNING = 3 * 60;
/** Who also writes "0h15" has another name for midnight. */
const TELLS_NOON = /\b(?:trua|00? ?[hg]\d{0,2})\b/;
const LATE_MS = 10 * MINUTE_MS;
const SOON_MS = 4 * 60 * MINUTE_MS;
/** "5h sáng", and whoever also writes "17h" or "05h". */
const TELLS_HALF = /\b(?:sang|sg|som|trua|dem|khuya|(?:0\d|1[3-9]|2[0-3]) ?[hg]\d{0,2})\b/;

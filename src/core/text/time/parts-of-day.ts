import {MINUTE_MS, pickupAtMs} from '../../pickup-time';
import {hidePlaces} from '../places/location-hits';
import {stripVietnameseDiacritics} from '../ride-text';
import {EVENINGS, replaceTyped} from '../spelling/typed-accents';
import type {TripSegment} from '../trip-segment';
import {readDay, readEach} from './departure-day';
import {applyVietnameseTimePeriod, DAY, PARTS_OF_DAY} from './departure-time';

/** "Tối nay" tells which 8h an offer means, and when one may leave that names no hour. */
export function markPartsOfDay(message: string, offers: TripSegment[], sentAtMs: number): TripSegment[] {
  if (!MAYBE_PART.test(stripVietnameseDiacritics(message))) return offers;
  const parts = readEach(message, offers, (ride, rawText, places) => {
    const part = PART_OF_DAY.exec(hidePlaces(replaceTyped(ride, rawText, EVENINGS), places));
    return part ?? (readDay(ride, rawText, sentAtMs, places) === undefined ? undefined : null); // "Mai:" ends "Tối nay:".
  });
  return offers.map((offer, i) => {
    const told = parts[i];
    const [, ofDay, alone] = told ?? [];
    const part = ofDay ?? alone;
    const [from, to] = PARTS_OF_DAY.get(part) ?? [0, 0];
    if (!told || to === 0 || isOfOther(told, offer)) return offer;
    if (offer.departureMinute !== null) {
      const hour = Math.floor(offer.departureMinute / 60);
      const meant = applyVietnameseTimePeriod(hour, part);
      const isWithin = (meant - from + 24) % 24 <= to - from + 1; // Not "8h đi, chiều nay về".
      return meant === hour || !isWithin || IN_MORNING.test(offer.normalizedText) ? offer : moveHalfDay(offer);
    }
    if (offer.isImmediate && alone) return offer;
    const minutes = (to - from) * 60;
    const fromMs = pickupAtMs({...offer, departureMinute: from * 60}, sentAtMs, minutes) ?? sentAtMs;
    return {...offer, departurePart: {fromMs: Math.max(fromMs, sentAtMs), toMs: fromMs + minutes * MINUTE_MS}};
  });
}

/** The way back, "6h đi, chiều mai về", or what is said today of a later ride: "mai 6h, tối nay chốt". */
function isOfOther({0: part, index, input}: RegExpExecArray, {departureDayMs}: TripSegment): boolean {
  const isWayBack = /\d[hg]/.test(input.slice(0, index)) && WAY_BACK.test(input.slice(index + part.length));
  return isWayBack || (departureDayMs !== undefined && /\bn(?:ay|i)$/.test(part));
}
const WAY_BACK = /^ (?:quay )?(?:ve|lai)\b/;

/** The same hour of the other half of the day. */
export function moveHalfDay({departureMinute, departureEndMinute: end, ...offer}: TripSegment): TripSegment {
  const start = departureMinute ?? 0;
  const move = (minute: number) => (minute < NOON === start < NOON ? (minute + NOON) % (2 * NOON) : minute);
  return {...offer, departureMinute: move(start), ...(end !== undefined && {departureEndMinute: move(end)})};
}

export const NOON = 12 * 60;
/** "5h sáng" below "Tối nay:" */
const IN_MORNING = new RegExp(`\\d[hg]\\d* sang\\b|\\bsang (?:${DAY} )?\\d`);
const MAYBE_PART = /\b(?:sang|trua|chieu|toi|dem|khuya)\b/;
const UNTIL = 'truoc|trc|den|toi';
/** "Trước tối nay", "2 chiều", "bà Chiều", "ăn trưa", "chúc cả nhà buổi tối vui vẻ" */
const OTHER = `${UNTIL}|(?<![\\d/])\\d|mot|hai|hoi|tu|chi|c|anh|a|co|ba|ten|an|(?:chao|chuc)\\b[^,.;!\\n]*`;
/** "LS - HN", "LS ve HN": the places are crossed out. */
const WAY = 'x[x ]*(?:-|(?:di|ve)\\b)';
/** "Chiều HN - HP", "chiều em có 2 khách", "chiều về HN"; but "chiều về LS - HN" is the way back of an empty car. */
const RIDE = `$|[^a-z ]| (?:[^a-z]|x+\\b|(?:em )?(?:co|can|don|ghep|khach|bao)\\b|(?:di|ve) (?!${WAY})x+\\b)`;
/** Without a day beside it "toi" may also be "I", "sang" another side of the town, and "dem" to bring. */
const PART_OF_DAY = new RegExp(
  `\\b(?:(sang|toi|trua|chieu|eve|dem|khuya)(?<!\\b(?:${UNTIL}|\\d+[hg]\\d*) \\1)(?: som)? ${DAY}\\b(?! \\d+[hg]|(?: [+&]| va|,)? mai\\b)` +
    `|(trua|chieu|eve|khuya|toi(?<![a-z\\d] toi)(?= ${WAY})|sang(?<=\\b${DAY} sang)(?= som\\b| ${WAY}))` +
    `(?<!\\b(?:${OTHER}) \\2)(?=(?: som)?(?:${RIDE})))`,
);

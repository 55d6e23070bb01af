import {MINUTE_MS, pickupAtMs} from '../../pickup-time';
import {extractLocationHits, hidePlaces} from '../places/location-hits';
import {EVENINGS, replaceTyped} from '../spelling/typed-accents';
import type {TripSegment} from '../trip-segment';
import {type Reader, readEach} from './departure-day';
import {DAY, PARTS_OF_DAY} from './departure-time';

/** Tells of the offers without an hour when they may leave: "chiều nay", "tối mai". */
export function markPartsOfDay(message: string, offers: TripSegment[], sentAtMs: number): TripSegment[] {
  if (offers.every(({departureMinute}) => departureMinute !== null)) return offers;
  const parts = readEach(message, offers, readPartOfDay);
  return offers.map((offer, i) => {
    const [, ofDay, alone] = parts[i] ?? [];
    const [from, to] = PARTS_OF_DAY.get(ofDay ?? alone) ?? [0, 0];
    if (to === 0 || offer.departureMinute !== null || (offer.isImmediate && alone)) return offer;
    const minutes = (to - from) * 60;
    const fromMs = pickupAtMs({...offer, departureMinute: from * 60}, sentAtMs, minutes) ?? sentAtMs;
    return {...offer, departurePart: {fromMs: Math.max(fromMs, sentAtMs), toMs: fromMs + minutes * MINUTE_MS}};
  });
}

const readPartOfDay: Reader<RegExpExecArray> = (ride, rawText, places) => {
  if (!MAYBE_PART.test(ride)) return undefined;
  const text = replaceTyped(ride, rawText, EVENINGS);
  return PART_OF_DAY.exec(hidePlaces(text, places ?? extractLocationHits(ride, undefined, rawText))) ?? undefined;
};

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
  `\\b(?:(sang|toi|trua|chieu|eve|dem|khuya)(?<!\\b(?:${UNTIL}) \\1)(?: som)? ${DAY}\\b` +
    `|(trua|chieu|eve|khuya|toi(?<![a-z\\d] toi)(?= ${WAY})|sang(?<=\\b${DAY} sang)(?= som\\b| ${WAY}))` +
    `(?<!\\b(?:${OTHER}) \\2)(?=(?: som)?(?:${RIDE})))`,
);

import {mayMeanHour} from '../core/named-ride';
import {type PickupTime, pickupAtMs} from '../core/pickup-time';
import {readRides, readWords} from '../core/text/read-offers';
import {stripVietnameseDiacritics} from '../core/text/ride-text';
import type {TripSegment} from '../core/text/trip-segment';
import {decomposeSpokenClock} from './spoken-times';

/**
 * An offer in its own words, but for the hour to which it was moved: "Sáng mai 9h đi, 21h về" becomes "Chiều mai 14h đi, 21h
 * về". As it stands where no hour in it can be the old one.
 */
export function writeMovedHour(offer: string, moved: PickupTime, offeredAtMs: number): string {
  const [before] = readRides(offer, offeredAtMs);
  const isMoved = (ride: TripSegment) => pickupAtMs(ride, offeredAtMs) === pickupAtMs(moved, offeredAtMs);
  const {h24, m, period} = decomposeSpokenClock(moved.departureMinute ?? 0);
  const hour = `${h24}h${m ? String(m).padStart(2, '0') : ''}`;
  function writePart(typed = ''): string {
    const isWord = isPlain(typed) && !isPlain(offer); // "9h sang Long Biên"
    if (!typed || isWord || (h24 < 5 && /^s/i.test(typed))) return typed;
    const part = h24 < 5 ? 'đêm' : period || 'trưa'; // "Tối nay 23h" becomes "đêm nay 1h".
    const word = isPlain(typed) ? stripVietnameseDiacritics(part) : part;
    return /^\p{Lu}/u.test(typed) ? word.charAt(0).toUpperCase() + word.slice(1) : word;
  }
  const written = Array.from(offer.matchAll(HOURS)).flatMap(({0: old, index, groups = {}}) => {
    const minute = readWords(old).departureMinute;
    if (!before || minute === null || !mayMeanHour(minute, before)) return []; // "Máy bay hạ 8h30, đón 9h"
    const {early, between = '', gap = '', late} = groups;
    const words = writePart(early) + between + hour + gap + writePart(late);
    return offer.slice(0, index) + words + offer.slice(index + old.length);
  });
  return written.find(text => readRides(text, offeredAtMs).some(isMoved)) ?? offer;
}

/** Many write without accents. */
const isPlain = (typed: string) => stripVietnameseDiacritics(typed) === typed.toLowerCase();

const PART = '(?:sáng|trưa|chiều|tối|đêm|khuya|sang|trua|chieu|toi|dem)(?!\\p{L})';
const MINUTES = '(?:[0-5]\\d(?!\\d)| ?[0-5]\\d ?(?:phút|phut|p)(?!\\p{L})| ?(?:rưỡi|ruoi))';
const CLOCK = `\\d{1,2}(?: ?(?:giờ|gio|[hg:])${MINUTES}?| (?:rưỡi|ruoi))`;
/** "9h30", "sáng mai 9 giờ", "9h-11h tối": with the part of the day that belongs to the hour. */
const HOURS = new RegExp(
  `(?<![\\p{L}\\d])(?:(?<early>${PART})(?<between>(?:[\\s:,]+[^\\s:,]+){0,2}[\\s:,]+))?` +
    `(?:\\d{1,2} ?- ?|${CLOCK} ?- ?)?${CLOCK}(?:(?<gap> ?)(?<late>${PART}))?(?![\\p{L}\\d])`,
  'giu',
);

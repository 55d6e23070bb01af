import {hasFareOrTime} from './ride-cues';
import {normalizeRideText} from './ride-text';
import type {TripSegment} from './trip-segment';
import {notAfter, notBefore} from './words';

/** Marks the offers of a message that leave tomorrow, by their own words or else by a heading above them: "Mai có:". */
export function markTomorrow(message: string, offers: TripSegment[]): TripSegment[] {
  if (!MAI.test(message)) return offers;
  const days = offers.map(({normalizedText}) => saysTomorrow(normalizedText));
  const headings = days.includes(undefined) ? listHeadings(message, offers) : [];
  let at = 0;
  return offers.map((offer, i) => {
    at = Math.max(at, message.indexOf(offer.rawSegment.slice(0, 10), at));
    const isTomorrow = days[i] ?? headings.findLast(heading => heading.at <= at)?.isTomorrow;
    return isTomorrow ? {...offer, leavesTomorrow: true} : offer;
  });
}

/** What a line begins with names a day, and is not a part of one ride alone. */
function listHeadings(message: string, offers: readonly TripSegment[]) {
  return Array.from(message.matchAll(LINE_STARTS), ({0: start, index: at}) => {
    const ride = normalizeRideText(start);
    const isOfRide = !start.endsWith(':') && offers.some(({rawSegment}) => rawSegment.includes(start.trim()));
    return {at, isTomorrow: isOfRide || hasFareOrTime(ride) ? undefined : saysTomorrow(ride)};
  }).filter(({isTomorrow}) => isTomorrow !== undefined);
}

/** The day that is named first counts: "tối nay 8h đi, sáng mai về". Undefined: none is. */
function saysTomorrow(ride: string): boolean | undefined {
  const day = DAY.exec(ride);
  return day ? day[1] === undefined : undefined;
}

const MAI = /\bmai\b/i;
const LINE_STARTS = /^[^\n:]+:?/gm;

const TODAY = `(?:hom|sang|trua|chieu|toi|dem) nay|(?:di|don|chay) (?:luon|ngay)${notBefore('mai')}`;
const TIME = '(?:ngay|lich|sang|sg|s|trua|chieu|toi|dem|khuya|\\d{1,2}[hg:]\\d{0,2})';
/** Hoàng Mai, Xuân Mai, "chị Mai"; but "Thanh Xuân mai 5h". */
const NAMES = 'hoang|bach|phuong|quynh|(?<!thanh )xuan|chi|ten|ms';
/** Mai Dịch, Mai Châu. */
const NAMED = 'dich|chau|linh(?! dam)|dong|son';
/** "Mai về" is the way back, unless it begins the offer or stands behind a time. */
const DAY = new RegExp(
  `\\b(?:(${TODAY})|(?:^|${TIME} )mai${notBefore(NAMED)}|${notAfter(NAMES, 'mai')}${notBefore(`${NAMED}|ve`)})\\b`,
);

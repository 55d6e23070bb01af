import {findNamedRides, mayMeanHour} from '../../named-ride';
import {saysGone} from '../is-it-a-ride/gone';
import {parseTripSegment, readWords} from '../parse-trip-segment';
import {extractPhoneNumbers} from '../people-and-cars/phone-numbers';
import {hidePlaces} from '../places/location-hits';
import {normalizeRideText} from '../ride-text';
import type {TripSegment} from '../trip-segment';
import {joinAccents, typedWord, wholeWord} from '../words';
import {hasFare, isOwnRide, isRideLike} from './ride-cues';

/** A line, a paragraph or a piece of one, trimmed and never empty, with its ride form. */
export interface Item {
  raw: string;
  ride: string;
}

/** Takes the closing lines off that say that the rides are gone. Thanks below them are dropped. */
export function peelTrailingTakenLines<T extends Item>(items: readonly T[]) {
  const bodyItems = [...items];
  const takenTrailers: string[] = [];
  for (let last = bodyItems.at(-1); last; last = bodyItems.at(-1)) {
    const before = bodyItems.at(-2);
    if (!before || takenTrailers.length === MOST_LINES) break;
    if (isTakenTrailer(last)) takenTrailers.unshift(last.raw);
    else if (!isTakenTrailer(before) || isRideLike(last.ride) || extractPhoneNumbers(last.ride).length) break;
    bodyItems.pop();
  }
  return {bodyItems, takenTrailers};
}

/** Each is held against all rides. */
const MOST_LINES = 10;

/** Each offer ends with the closing lines that are about it, so that it is read as taken by itself. */
export function appendTakenTrailers(offers: string[], trailers: readonly string[]): string[] {
  if (trailers.length === 0) return propagateInlineWholeMessageTaken(offers);
  const rides = offers.map(offer => parseTripSegment(offer));
  const closed = trailers.map(line => findClosed(line, rides));
  return offers.map((offer, i) => [offer, ...trailers.filter((_, at) => closed[at]?.includes(rides[i]))].join(' '));
}

/** "Hà Đông xong" ends one, "xong" all; "cuốc 7h đã có xe" may be about a ride that is none of these. */
function findClosed(line: string, rides: TripSegment[]): readonly (TripSegment | undefined)[] {
  const [gone = ''] = joinAccents(line).split(STILL);
  const named = gone.split(AND, MOST_LINES).flatMap(words => {
    const {departureMinute: minute} = readWords(words);
    return findNamedRides(words, rides).filter(ride => minute === null || mayMeanHour(minute, ride));
  });
  return named.length > 0 || tellsWhich(readWords(line)) ? named : rides;
}

/** It tells of which ride it speaks before it says that this one is gone: not "đã có xe, cảm ơn bác Nam Định", "chốt xong 7h15". */
function tellsWhich({normalizedText, locationHits}: TripSegment): boolean {
  const words = hidePlaces(normalizedText, locationHits);
  const at = words.search(PLACE_OR_HOUR);
  return !ALL.test(words) && ((at >= 0 && !saysGone(words.slice(0, at))) || NUMBERED_OFFER.test(words));
}

/** "Hết cuốc 1, còn cuốc 2" */
const STILL = typedWord('c[oò]n');
/** "8h và 9h xong" */
const AND = new RegExp(`,|${typedWord('v[aà]').source}`, 'iu');

/** "... 3. hp ve hn 300k het cuoc": the last offer speaks for those before it. */
function propagateInlineWholeMessageTaken(offers: string[]): string[] {
  const last = offers.at(-1) ?? '';
  const taken = normalizeRideText(last).match(WHOLE_MESSAGE_TAKEN)?.[0];
  const isTold = (offer: string) => offer === last || saysGone(normalizeRideText(offer));
  return taken ? offers.map(offer => (isTold(offer) ? offer : `${offer} ${taken}`)) : offers;
}

/** It may name a ride, but tells none: "Hà Đông xong". */
const isTakenTrailer = ({ride, raw}: Item) => !hasFare(ride) && !isOwnRide(ride) && saysGone(ride, raw);

const WHOLE_MESSAGE_TAKEN = wholeWord(
  ...['(?:da )?(?:chot|huy) (?:het|ca(?: roi)?)', 'da nhan (?:het|ca)', 'full het'],
  'nhan (?:het|ca) roi', // "Nhận cả hàng" takes parcels, too.
  'het (?:cuoc|keo|chuyen)',
);

const PLACE_OR_HOUR = /xx|\b\d{1,2}[hg:]/;
const NUMBERED_OFFER = /\b(?:cuoc|keo|chuyen|don) ?(?:[1-9]|xx)/;
const ALL = /\b(?:ca|het)\b/;

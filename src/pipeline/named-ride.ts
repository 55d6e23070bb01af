import {startOfDay} from '../core/pickup-time';
import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {AIRPORT_WORDS} from '../core/text/places/town-airports';
import {readWords} from '../core/text/read-offers';
import {foldWords} from '../core/text/ride-text';
import {readNamedDay} from '../core/text/time/departure-day';
import type {TripSegment} from '../core/text/trip-segment';
import {extractMessageRideCode} from './ride-code';

type Ends = Pick<TripSegment, 'originId' | 'destId'>;
type Leaving = Pick<TripSegment, 'departureMinute'>;

/** The first offer that an answer may mean: "chốt NB Hà Đông" and "ok 14h" are about that ride, "ok" about any. */
export function findNamedOffer<Offer>(
  answer: string,
  offers: readonly Offer[],
  ridesOf: (offer: Offer) => readonly (Ends & Leaving)[],
  minute = readWords(answer).departureMinute,
): Offer | undefined {
  const {originId, destId} = readEnds(answer);
  const named = offers.filter(offer => ridesOf(offer).some(placeMatcher({originId, destId})));
  const meant = named.length > 0 || (originId && destId) ? named : offers.filter(offer => ridesOf(offer).length > 0);
  if (minute === null) return meant[0];
  const atHour = meant.find(offer => ridesOf(offer).some(ride => mayMeanHour(minute, ride)));
  return atHour ?? meant.find(offer => named.length > 0 || ridesOf(offer).some(ride => isAround(minute, ride)));
}

/** Whether an answer may mean the ride: not where it names other places. "Khách Mỹ Đình" may be who rides to Hà Nội. */
export function mayMeanRide(answer: string, ride: Ends): boolean {
  const ends = readEnds(answer);
  const {originId, destId} = ends;
  const only = originId === null || destId === null ? (originId ?? destId) : null;
  const {matchesTarget} = getDefaultLocationDictionary();
  const isPart = only !== null && [ride.originId, ride.destId].some(id => id !== null && matchesTarget(only, [id]));
  return (originId === null && destId === null) || isPart || placeMatcher(ends)(ride);
}

/** The rides of a list that an answer names, by number, day, hour or place. None: it may mean them all. */
export function findNamedRides(
  answer: string,
  rides: readonly TripSegment[],
  saidAtMs = Date.now(),
): readonly TripSegment[] {
  const numbered = findNumberedRides(answer, rides);
  const found = numbered.length > 0 ? numbered : findDescribedRides(answer, rides, saidAtMs);
  // The list is whole: whoever names a place that it lacks means a part of one, or what lies around.
  return found.length > 0 ? found : listAtHour(rides, readWords(answer).departureMinute);
}

/** "Số 2 xong" */
export function findNumberedRides(answer: string, rides: readonly TripSegment[]): readonly TripSegment[] {
  const numbers = NUMBERS.exec(foldWords(answer))?.[1]?.match(/\d+/g)?.map(Number) ?? [];
  const numberOf = (ride: TripSegment, index: number) => Number(extractMessageRideCode(ride.rawSegment)) || index + 1;
  return rides.filter((ride, index) => numbers.includes(numberOf(ride, index)));
}

/** Those whose day, hour or place somebody names: "khách 6h chủ nhật". He may speak of a ride that is none of these. */
export function findDescribedRides(
  words: string,
  rides: readonly TripSegment[],
  saidAtMs: number,
): readonly TripSegment[] {
  const day = readNamedDay(words.replace(AT_ONCE, ''), saidAtMs);
  const ofDay = rides.filter(({departureDayMs = startOfDay(saidAtMs)}) => departureDayMs === day);
  const meant = ofDay.length > 0 ? ofDay : rides;
  const {departureMinute: minute} = readWords(words);
  const ends = readEnds(words);
  const ofPlace = meant.filter(placeMatcher(ends));
  const namesWay = ends.originId !== null && ends.destId !== null;
  const typed = listTyped(ofPlace.length > 0 || namesWay ? ofPlace : meant, words);
  const there = typed.length > 0 ? typed : ofPlace;
  if (there.length === 0 && (ends.originId ?? ends.destId) !== null) return [];
  // Of a way there and back, "khách Mỹ Đình" is who is picked up there.
  const pickedUp = there.filter(({originId}) => placeMatcher(ends)({originId, destId: null}));
  const atHour = listAtHour(meant, minute);
  const both = atHour.filter(ride => there.includes(ride));
  // "Khách Mỹ Đình lùi đến 7h15" is not the customer of that hour.
  return [both, pickedUp, there, atHour, ofDay].find(found => found.length > 0) ?? [];
}

/** "280 em đi luôn" tells how glad he is, and no day. */
const AT_ONCE = / lu[oô]n\b/gi;

/** All districts of a province are one place, as Linh Đàm and Times City are: "khách Ý Yên" is whose post has that name. */
function listTyped(rides: readonly TripSegment[], words: string): readonly TripSegment[] {
  const told = ` ${foldWords(words)} `;
  const namesOf = ({locationHits, rawSegment}: TripSegment) =>
    locationHits.length > 0 ? locationHits : readWords(rawSegment).locationHits; // Not stored.
  return rides.filter(ride => namesOf(ride).some(({matchedAlias}) => told.includes(` ${matchedAlias} `)));
}

/** In the evening "7h" is 19:00. */
export const mayMeanHour = (minute: number, {departureMinute}: Leaving): boolean =>
  departureMinute !== null && (departureMinute - minute) % HALF_DAY === 0;

/** "Ok, 9h45 em có mặt" takes the ride at ten, and not the one at noon. */
function isAround(minute: number, {departureMinute}: Leaving): boolean {
  const apart = Math.abs(minute - (departureMinute ?? minute)) % HALF_DAY;
  return Math.min(apart, HALF_DAY - apart) <= 60;
}
const HALF_DAY = 12 * 60;

/** Whoever says "ok 7h" may mean the evening, unless a ride leaves at seven in the morning. */
function listAtHour(rides: readonly TripSegment[], minute: number | null): readonly TripSegment[] {
  if (minute === null) return [];
  const then = rides.filter(({departureMinute}) => departureMinute === minute);
  return then.length > 0 ? then : rides.filter(ride => mayMeanHour(minute, ride));
}

/** "số 2", "cuốc 1 và 3", "ok 2"; "1" alone. */
const NUMBERS =
  /(?:^|\b(?:so|cuoc|chuyen|lich|nhan|chot|lay|ok) )(\d{1,2}(?: (?:va |voi )?\d{1,2})*)(?= (?:nhe|nha|a|anh|chi|em|e|roi|luon|xong|het|da|co xe)\b|$)/;

/** "Khách sân bay huỷ rồi" is about the airport of the ride, wherever that is. */
function readEnds(words: string): Ends {
  const {originId, destId, locationHits} = readWords(words);
  const isAnyAirport = (id: string | null) =>
    locationHits.some(hit => hit.locationId === id && AIRPORT_WORDS.has(hit.matchedAlias));
  const [origin, dest] = [originId, destId].map(id => (isAnyAirport(id) ? ANY_AIRPORT : id));
  return {originId: origin ?? null, destId: dest ?? null};
}
const ANY_AIRPORT = 'any_airport';

function placeMatcher({originId, destId}: Ends) {
  const places = getDefaultLocationDictionary();
  const isIn = (placeId: string | null, named: string | null) =>
    placeId !== null &&
    named !== null &&
    (named === ANY_AIRPORT ? places.byId.get(placeId)?.kind === 'airport' : places.matchesTarget(placeId, [named]));
  return (ride: Ends): boolean =>
    destId === null
      ? isIn(ride.originId, originId) || isIn(ride.destId, originId) // "chốt Hà Đông" may mean either end
      : isIn(ride.destId, destId) && (originId === null || isIn(ride.originId, originId));
}

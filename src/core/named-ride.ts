import {startOfDay} from './pickup-time';
import {getDefaultLocationDictionary} from './places/location-dictionary';
import {extractMessageRideCode} from './ride-code';
import {readWords} from './text/parse-trip-segment';
import {AIRPORT_WORDS, findAirportOf} from './text/places/town-airports';
import {foldWords} from './text/ride-text';
import {readNamedDay} from './text/time/departure-day';
import type {TripSegment} from './text/trip-segment';

type Ends = Pick<TripSegment, 'originId' | 'destId'>;
type Leaving = Pick<TripSegment, 'departureMinute'>;

/** Whether words may mean the ride: not where they name other places. */
export function mayMeanRide(words: string, ride: Ends): boolean {
  const {originId, destId} = readWords(words);
  return (originId === null && destId === null) || placeMatcher(words)(ride);
}

/** The rides of a list that words name, by number, day, hour or place. None: they may mean them all. */
export function findNamedRides(
  words: string,
  rides: readonly TripSegment[],
  saidAtMs = Date.now(),
): readonly TripSegment[] {
  const numbered = findNumberedRides(words, rides);
  return numbered.length > 0 ? numbered : findDescribedRides(words, rides, saidAtMs);
}

/** "Số 2 xong"; of "hết cuốc 1 còn cuốc 2" the first. */
export function findNumberedRides(words: string, rides: readonly TripSegment[]): readonly TripSegment[] {
  const [first = ''] = foldWords(words).split(' con ');
  const numbers = NUMBERS.exec(first)?.[1]?.match(/\d+/g)?.map(Number) ?? [];
  const numberOf = (ride: TripSegment, index: number) => Number(extractMessageRideCode(ride.rawSegment)) || index + 1;
  return rides.filter((ride, index) => numbers.includes(numberOf(ride, index)));
}

/** Those whose day, hour or place somebody names: "khách 6h chủ nhật". He may speak of a ride that is none of these. */
export function findDescribedRides(
  words: string,
  rides: readonly TripSegment[],
  saidAtMs: number,
): readonly TripSegment[] {
  const {locationHits, departureMinute} = readWords(words);
  const minute = departureMinute ?? Number.NaN;
  const day = readNamedDay(words, saidAtMs);
  const isThere = placeMatcher(words);
  const named = new Set(locationHits.map(({matchedAlias}) => matchedAlias));
  const traits: readonly ((ride: TripSegment) => boolean)[] = [
    ({departureDayMs = startOfDay(saidAtMs)}) => departureDayMs === day,
    isThere,
    // All districts of a province are one place, as Linh Đàm and Times City are: "khách Ý Yên" is whose post has that name.
    ride => placesOf(ride).some(({matchedAlias}) => named.has(matchedAlias)),
    // Whoever says "ok 7h" may mean the evening, unless a ride leaves at seven in the morning.
    ride => ride.departureMinute === minute,
    ride => mayMeanHour(minute, ride),
    // Of a way there and back, "khách Mỹ Đình" is who is picked up there.
    ({originId}) => isThere({originId, destId: null}),
  ];
  const possible = rides.filter(ride => mayMeanRide(words, ride));
  return traits.reduce<readonly TripSegment[]>((found, hasTrait) => {
    const described = (found.length > 0 ? found : possible).filter(hasTrait);
    return described.length > 0 ? described : found;
  }, []);
}

/** After a restart they are read again. */
const placesOf = ({locationHits, rawSegment}: TripSegment) =>
  locationHits.length > 0 ? locationHits : readWords(rawSegment).locationHits;

/** In the evening "7h" is 19:00. */
export const mayMeanHour = (minute: number, {departureMinute}: Leaving, slackMinutes = 0): boolean =>
  departureMinute !== null && Math.abs(((departureMinute - minute + 1800) % 720) - 360) <= slackMinutes;

/** "số 2", "cuốc 1 và 3", "ok 2", "cuốc 2 khách huỷ"; "1" alone. "2 khách huỷ" are two customers. */
const NUMBERS =
  /(?:^(?!\d+ khach)|\b(?:so|cuoc|chuyen|lich|nhan|chot|lay|ok) )(\d{1,2}(?: (?:va |voi )?\d{1,2})*)(?= (?:nhe|nha|a|anh|chi|em|e|roi|luon|xong|het|chot|giao|(?:khach )?(?:bao |vua )?(?:huy|(?:khong|ko|k) (?:di|can))|da|co xe)\b|$)/;

/** Whether a ride begins or ends where the words name a place. */
function placeMatcher(words: string): (ride: Ends) => boolean {
  const {originId, destId, locationHits} = readWords(words);
  const dictionary = getDefaultLocationDictionary();
  const {byId, matchesTarget} = dictionary;
  const isAnyAirport = locationHits.some(({matchedAlias}) => AIRPORT_WORDS.has(matchedAlias));
  const hasAirport = (id: string) =>
    byId.get(id)?.kind === 'airport' || findAirportOf(id, dictionary)?.locationId === id;
  /** "Khách Mỹ Đình" may be who rides to Hà Nội, and "khách sân bay" is he who rides to that of his town. */
  const isIn = (placeId: string | null, named: string | null) =>
    placeId !== null &&
    named !== null &&
    (matchesTarget(placeId, [named]) ||
      matchesTarget(named, [placeId]) ||
      (isAnyAirport && [placeId, named].every(hasAirport)));
  return ride =>
    destId === null
      ? isIn(ride.originId, originId) || isIn(ride.destId, originId) // "chốt Hà Đông" may mean either end
      : isIn(ride.destId, destId) && (originId === null || isIn(ride.originId, originId));
}

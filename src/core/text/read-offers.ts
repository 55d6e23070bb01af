import {wrapMinute} from '../../base/minute-of-day';
import {lastFew, remember} from '../../base/remember';
import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';
import {splitTripMessage} from './cutting/split-trip-message';
import {parseTripSegment} from './parse-trip-segment';
import {settleByGroup} from './places/group-airport';
import {measureInCity} from './places/ways-in-city';
import {MAX_READ, writePlain} from './ride-text';
import {markDepartures} from './time/afternoon-hours';
import {NOON} from './time/parts-of-day';
import type {TripSegment} from './trip-segment';

export {readWords} from './parse-trip-segment';

/**
 * All rides of a message, in its order, those included that are gone. When they leave is known where it is told when the
 * message was sent.
 */
export function readRides(typed: string, sentAtMs?: number, dictionary?: LocationDictionary): TripSegment[] {
  const text = writePlain(typed.slice(0, MAX_READ));
  const isUsual = dictionary === undefined || dictionary === getDefaultLocationDictionary();
  const rides = isUsual ? readPost(text) : readWith(text, dictionary);
  return sentAtMs === undefined ? rides : markDepartures(text, rides, sentAtMs);
}

/** Those of a message whose group is known. */
export function readPosted(
  {text, receivedAtMs, groupName}: {text: string; receivedAtMs?: number; groupName?: string},
  dictionary?: LocationDictionary,
): TripSegment[] {
  const rides = readRides(text, receivedAtMs, dictionary);
  return groupName && rides.length === 1 ? rides.map(ride => settleByGroup(ride, groupName, dictionary)) : rides;
}

const readWith = (text: string, dictionary?: LocationDictionary) =>
  splitTripMessage(text).map(offer => measureInCity(parseTripSegment(offer, dictionary), dictionary));

/** A post is asked for its rides several times, and again whenever they are held against those of others. */
const readPost = remember(lastFew<string, TripSegment[]>(60), text => readWith(text));

/** The rides for which a message seeks a driver: each names a fare, or both ends of the way. */
export const readOffers = (text: string, sentAtMs?: number): TripSegment[] =>
  readRides(text, sentAtMs).filter(
    ({isNoiseOrTaken, priceVnd, originId, destId}) =>
      !isNoiseOrTaken && (priceVnd !== null || (originId !== null && destId !== null)),
  );

/** Whoever posts "9h" all day means one hour, though it is read as the evening's only once that is near. */
export const nameSameHour = (one: RideHour, other: RideHour): boolean =>
  one.departureMinute === other.departureMinute || writtenMinute(one) === writtenMinute(other);

/** The poster may have corrected it since by some minutes, and after a restart the words may be those of a whole list. */
export function writtenMinute({departureMinute: minute, rawSegment}: RideHour): number | null {
  if (minute === null || (minute >= 60 && minute < NOON)) return minute;
  const hours = readRides(rawSegment).flatMap(({departureMinute}) => departureMinute ?? []);
  const inOtherHalf = wrapMinute(minute + NOON);
  const isMeant = (hour: number) => wrapMinute(hour - inOtherHalf + 30) <= 60;
  return !hours.includes(minute) && hours.some(isMeant) ? inOtherHalf : minute;
}

type RideHour = Pick<TripSegment, 'departureMinute' | 'rawSegment'>;

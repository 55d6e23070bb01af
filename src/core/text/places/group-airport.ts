/*
 * Moves a ride whose places name nothing but an airport to the one its group's name points to. The
 * group name is read only once the ride's own hits pass that test, and the same ride object comes
 * back if either step yields nothing. Otherwise hits, ends and spots are rebuilt together, so that
 * they agree.
 */
import {lastFew, remember} from '../../../base/remember';
import {getDefaultLocationDictionary, type LocationDictionary} from '../../places/location-dictionary';
import {normalizeRideText} from '../ride-text';
import type {TripSegment} from '../trip-segment';
import {findAirportNear} from './airport-words';
import {extractLocationHits, findRideSpots} from './location-hits';
import {namesAirport} from './route-structure';
import {type Airport, findAirportOf, moveTo, namesAirportAlone} from './town-airports';

/** "SB về Hyatt": where a ride names no other place, its group does, "Sân bay Đà Nẵng 24/7". */
export function settleByGroup(
  ride: TripSegment,
  groupName: string,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
): TripSegment {
  const {originId, destId, priceVnd} = ride;
  const airport = namesAirportAlone(ride.locationHits) && findGroupAirport(groupName, priceVnd, dictionary);
  if (!airport) return ride;
  const {locationId} = airport;
  const locationHits = ride.locationHits.map(hit => moveTo(airport, hit, dictionary));
  // An end that is null stays null: only a known end moves.
  const ends = {originId: originId && locationId, destId: destId && locationId};
  return {
    ...ride,
    ...ends,
    ...findRideSpots(locationHits, ends.originId, ends.destId),
    allLocationIds: [locationId],
    locationHits,
  };
}

/** None where the name tells of several: "Vinh - Hà Nội". */
function findGroupAirport(groupName: string, fareVnd: number | null, dictionary: LocationDictionary) {
  const places = readName(groupName);
  const named = places.filter(place => namesAirport(place, dictionary));
  const airports = new Map<string, Airport>();
  // Places that name an airport outrank towns beside them; towns are asked for a near airport only
  // when none is named.
  for (const {locationId} of named.length > 0 ? named : places) {
    const airport =
      named.length > 0
        ? (findAirportOf(locationId, dictionary) ?? {locationId})
        : findAirportNear([{locationId}], dictionary, fareVnd);
    // Keyed by spot first: two spots under one location count as two airports, a repeated one as
    // one.
    if (airport) airports.set(airport.spot ?? airport.locationId, airport);
  }
  const [airport, ...others] = airports.values();
  return others.length > 0 ? undefined : airport;
}

const readName = remember(lastFew<string, ReturnType<typeof extractLocationHits>>(), name =>
  extractLocationHits(normalizeRideText(name), undefined, name),
);

import {type GeoPoint, haversineDistanceKm} from './geo/geo-math';
import {MINUTE_MS, startOfDay} from './pickup-time';
import {AIRPORT, listAreas} from './places/areas';
import {estimateRoadDistanceKm, estimateRoadKm, getDefaultLocationDictionary} from './places/location-dictionary';
import {findEnds, lieInOneCity, listNames, type NamedWay, staysInCity} from './text/places/ways-in-city';
import type {TripSegment} from './text/trip-segment';

/** A place where the driver is at a moment, if anybody knows where it lies. */
export interface Stop {
  /** No `placeId` where only the city is known: `ms` has the way across it already. */
  at: (GeoPoint & {placeId?: string | null}) | undefined;
  ms: number;
}

type Way = NamedWay & Pick<TripSegment, 'distanceKm' | 'isRoundTrip' | 'nights' | 'waitHours' | 'departurePart'>;

/**
 * Where a ride sets the driver free that leaves at a given moment, or "chiều nay" as late as it may. Who waits there for his
 * customer drives him back.
 */
export function endOfRide(ride: Way, fromMs: number, unknownKm = USUAL_KM): Stop {
  const {originId, destId, distanceKm, isRoundTrip} = ride;
  const waitHours = ride.waitHours ?? 0;
  const isWaitedFor = !isRoundTrip && waitHours >= 1; // The length of a round trip has both ways.
  const leavesMs = ride.departurePart?.toMs ?? fromMs;
  const {origin, dest} = findEnds(ride);
  const [end, placeId] = isRoundTrip || isWaitedFor ? [origin, originId] : [dest, destId];
  const leastKm = origin?.isWide || dest?.isWide ? USUAL_KM : 0;
  const rideKm = addTraffic(distanceKm ?? guessKm(ride) ?? unknownKm, originId, destId);
  const km = Math.max(rideKm, leastKm) * (isWaitedFor ? 2 : 1) + (end?.isWide ? ACROSS_TOWN_KM : 0);
  const drivenMs = leavesMs + (km * MINUTES_PER_KM + waitHours * 60) * MINUTE_MS;
  const backMs = isDayOut(ride) ? startOfDay(leavesMs, ride.nights) + BACK_MS : 0;
  return {
    at: end && {...end.at, placeId: end.isWide ? null : placeId},
    ms: Math.max(drivenMs, backMs),
  };
}

/** Whether the driver waits all day where a round trip turns: not at an airport, nor in the next district. */
function isDayOut(ride: Way): boolean {
  const {originId, destId, distanceKm, isRoundTrip, waitHours, destSpot = ''} = ride;
  if (!isRoundTrip || waitHours) return false; // As for most rides.
  if (destId === null) return true;
  const dictionary = getDefaultLocationDictionary();
  if (lieInOneCity(originId ?? '', destId, dictionary) && (distanceKm ?? 0) < DAY_OUT_KM) return false;
  const [dest = {locationId: destId, matchedAlias: '', spot: destSpot}] = listNames(ride)[1]; // After a restart.
  return !listAreas(dest, dictionary).all.includes(AIRPORT);
}

/** Within a city the first kilometres take twice as long as on the road. */
const addTraffic = (km: number, fromId: string | null, toId: string | null) =>
  staysInCity(fromId, toId) ? km + Math.min(km, IN_TRAFFIC_KM) : km;

/** Good enough to keep the driver free, also where an end may be another place of that name. */
function guessKm(ride: Way): number | null {
  const {originId, destId, isRoundTrip} = ride;
  const {origin, dest} = findEnds(ride);
  const isOnMap = (originId === null || destId === null) && origin && dest;
  const km = isOnMap ? estimateRoadKm(origin.at, dest.at) : estimateRoadDistanceKm(originId ?? '', destId ?? '');
  return km && km * (isRoundTrip ? 2 : 1);
}

/** When the driver is with the customer of an offer, if he sets out from there. Where nobody knows, he may be near. */
export function reachesMs({at, ms}: Stop, ride: NamedWay, unknownKm = 0): number {
  const {origin} = findEnds(ride);
  const km = at && origin ? haversineDistanceKm(at, origin.at) * ROAD_PER_LINE : unknownKm;
  return ms + addTraffic(km, at?.placeId ?? null, ride.originId) * MINUTES_PER_KM * MINUTE_MS;
}

const USUAL_KM = 30;
/** From somewhere in a town to its next customer. */
const ACROSS_TOWN_KM = 10;
const IN_TRAFFIC_KM = 15;
/** There and back: a city may have pagodas and hills that lie far out. */
const DAY_OUT_KM = 75;
/** In the afternoon. */
const BACK_MS = 17 * 60 * MINUTE_MS;
/** On the way from place to place, cities and motorways taken together. */
const MINUTES_PER_KM = 1.2;
const ROAD_PER_LINE = 1.25;

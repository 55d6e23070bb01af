import {type GeoPoint, haversineDistanceKm} from './geo/geo-math';
import {MINUTE_MS} from './pickup-time';
import {estimateRoadDistanceKm, getDefaultLocationDictionary, positionOf} from './places/location-dictionary';
import type {TripSegment} from './text/trip-segment';

/** A place where the driver is at a moment, if anybody knows where it lies. */
export interface Stop {
  at: GeoPoint | undefined;
  ms: number;
}

type Way = Pick<TripSegment, 'originId' | 'destId' | 'distanceKm' | 'isRoundTrip' | 'waitHours' | 'departurePart'>;

/**
 * Where a ride sets the driver free that leaves at a given moment, or "chiều nay" as late as it may. Who waits there for his
 * customer drives him back.
 */
export function endOfRide(ride: Way, fromMs: number, unknownKm = USUAL_KM): Stop {
  const {originId, destId, distanceKm, isRoundTrip} = ride;
  const waitHours = ride.waitHours ?? 0;
  const isWaitedFor = !isRoundTrip && waitHours >= 1; // The length of a round trip has both ways.
  const leavesMs = ride.departurePart?.toMs ?? fromMs;
  const endId = isRoundTrip || isWaitedFor ? originId : destId;
  const leastKm = isWide(originId) || isWide(destId) ? USUAL_KM : 0;
  const rideKm = distanceKm ?? guessKm(ride) ?? unknownKm;
  const km = Math.max(rideKm, leastKm) * (isWaitedFor ? 2 : 1) + (isWide(endId) ? ACROSS_TOWN_KM : 0);
  return {at: findPlace(endId), ms: leavesMs + (km * MINUTES_PER_KM + waitHours * 60) * MINUTE_MS};
}

/** Good enough to keep the driver free, also where an end may be another place of that name. */
function guessKm({originId, destId, isRoundTrip}: Way): number | null {
  const km = estimateRoadDistanceKm(originId ?? '', destId ?? '');
  return km && km * (isRoundTrip ? 2 : 1);
}

/** When the driver is with the customer of an offer, if he sets out from there. Where nobody knows, he may be near. */
export function reachesMs({at, ms}: Stop, {originId}: Pick<Way, 'originId'>, unknownKm = 0): number {
  const pickup = findPlace(originId);
  const km = at && pickup ? haversineDistanceKm(at, pickup) * ROAD_PER_LINE : unknownKm;
  return ms + km * MINUTES_PER_KM * MINUTE_MS;
}

const findEntry = (id: string | null) => getDefaultLocationDictionary().byId.get(id ?? '');
const findPlace = (id: string | null) => positionOf(findEntry(id));
/** Where only the city or the province is told, its centre may lie far from the customer. */
const isWide = (id: string | null) => ['city', 'province'].includes(findEntry(id)?.kind ?? '');

const USUAL_KM = 30;
/** From somewhere in a town to its next customer. */
const ACROSS_TOWN_KM = 10;
/** On the way from place to place, cities and motorways taken together. */
const MINUTES_PER_KM = 1.2;
const ROAD_PER_LINE = 1.25;

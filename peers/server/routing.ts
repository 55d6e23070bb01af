/*
 * Answers questions about the way between places: the corridor with its alternatives, the cost of
 * a detour, a search for places, and the same routes once more in the form of the public OSRM
 * service. Points from the request are checked first, then findRoutes gives the ways, shortest
 * first, and a describing function turns km and minutes into the fields that the asker expects. No
 * state is kept between calls.
 */
import {finite, record} from '../../src/base/guards';
import {getVnOldAddressAtlas} from '../../src/core/geo/address-atlas';
import type {CorridorPlace, MotorwaySegment} from '../../src/core/geo/corridor-geometry';
import {type GeoPoint, haversineApproxKm, round1} from '../../src/core/geo/geo-math';
import {findNearestSpot} from '../../src/core/geo/nearest-leg';
import {type Route as FoundRoute, findRoutes, type Step} from './roads';
import {type Answer, badField, type Call, ok, Refusal, type Route} from './route';

/** The road between places, and what lies beside it; also as the public service tells it. */
export const ROUTING: Route[] = [
  ['POST /api/routing/corridor', findCorridor],
  ['POST /api/routing/detour', measureDetour],
  ['GET /api/geocode/search', search],
  ['GET /osrm/route/v1/driving/', answerAsPublicService],
];

const readPoint = record({lat: finite, lng: finite}, 'lat', 'lng');

function demandPoint(body: Call['body'], name: string): GeoPoint {
  const point = readPoint(body[name]);
  if (!point) throw badField(name);
  return point;
}

function findCorridor({body}: Call): Answer {
  // The routes come sorted, so the shortest becomes the answer itself and the other one, if there
  // is one, its alternative.
  const [route, ...alternatives] = findRoutes(demandPoint(body, 'origin'), demandPoint(body, 'dest')).map(describe);
  if (!route) throw new Refusal(404, 'NO_ROUTE');
  return ok({source: 'osrm-server', ...route, alternatives});
}

const describe = ({points, km, minutes, via, steps}: FoundRoute) => ({
  polyline: points,
  totalKm: round1(km),
  durationMin: Math.round(minutes),
  viaSummary: via,
  places: findDistricts(points),
  motorwaySegments: findExpressways(steps),
});

const MAX_KM_BESIDE = 6;

/**
 * The distances are squared, so the limit is squared as well: 36. Where no nearest spot is found,
 * Infinity keeps the place out.
 */
const findDistricts = (line: GeoPoint[]): CorridorPlace[] =>
  getVnOldAddressAtlas()
    .allPlaces.filter(
      place => place.level === 2 && (findNearestSpot(place, line)?.squaredKm ?? Infinity) <= MAX_KM_BESIDE ** 2,
    )
    .map(({id, name, provinceName, lat, lng}) => ({
      id,
      name,
      ...(provinceName && {contextName: provinceName}),
      kind: 'poi',
      lat,
      lng,
    }));

function findExpressways(steps: Step[]): MotorwaySegment[] {
  // Steps carry only their length, so positions are counted up, streets included: 7 km of streets
  // and then 100 km of expressway give 7 to 107. The sum stays unrounded, so that rounding errors
  // do not add up.
  let endKm = 0;
  return steps.flatMap(({km, name, isExpressway}) => {
    const startKm = endKm;
    endKm += km;
    return isExpressway ? [{startKm: round1(startKm), endKm: round1(endKm), name}] : [];
  });
}

/** By the shortest road; away from all of them by whatever streets there are. */
function measure(from: GeoPoint, to: GeoPoint): {km: number; minutes: number} {
  // Without a route, 8 km in a straight line count as 10 km of streets and 15 minutes.
  const [route] = findRoutes(from, to);
  const km = WAY_PER_STRAIGHT_KM * haversineApproxKm(from, to);
  return route ?? {km, minutes: (km / STREET_KMH) * 60};
}

const WAY_PER_STRAIGHT_KM = 1.25;
const STREET_KMH = 40;

/** Without a car the way begins at the pickup. */
function measureDetour({body}: Call): Answer {
  const [pickup, dest] = [demandPoint(body, 'pickup'), demandPoint(body, 'dest')];
  const vehicle = readPoint(body.vehicle);
  const dropoff = readPoint(body.dropoff);
  const toPickup = vehicle && measure(vehicle, pickup);
  // A vehicle or dropoff that cannot be read counts as not given, and its stop falls out of the
  // chain.
  const stops = [vehicle, pickup, dropoff, dest].filter(stop => stop !== undefined);
  const baseRemainingKm = measure(vehicle ?? pickup, dest).km;
  // slice(1) shifts the index by one, so stops[index] is the stop before: vehicle to pickup, then
  // pickup to dest. Each leg is measured by itself, so the sum could come out below the direct
  // way; the maximum below keeps a detour from being negative.
  const viaTripKm = stops.slice(1).reduce((km, stop, index) => km + measure(stops[index] ?? stop, stop).km, 0);
  return ok({
    baseRemainingKm: round1(baseRemainingKm),
    viaTripTotalKm: round1(Math.max(baseRemainingKm, viaTripKm)),
    ...(toPickup && {etaToPickupMinutes: Math.round(toPickup.minutes)}),
  });
}

function search({query}: Call): Answer {
  const nearPoint = readPoint({lat: Number(query.get('lat')), lng: Number(query.get('lng'))});
  // A limit that is missing, zero or not a number becomes 12.
  const limit = Number(query.get('limit')) || 12;
  return ok({results: getVnOldAddressAtlas().searchPlaces(query.get('q') ?? '', {limit, nearPoint})});
}

/** Asked for "105.85400,21.02900;105.80300,21.21500", the longitude first. */
function answerAsPublicService({id}: Call): Answer {
  // A missing second pair leaves to undefined, which is answered like places without a road
  // between them. Pairs after the second are ignored.
  const [from, to] = id.split(';').map(pair => {
    const [lng, lat] = pair.split(',').map(Number);
    return readPoint({lat, lng});
  });
  const routes = from && to ? findRoutes(from, to) : [];
  if (routes.length === 0) return {status: 400, body: {code: 'NoRoute'}};
  return {status: 200, body: {code: 'Ok', routes: routes.map(describeForPublic)}};
}

/**
 * Metres and seconds here, so 27 km and 45 minutes become 27000 and 2700, and the longitude again
 * comes first.
 */
const describeForPublic = ({points, km, minutes, steps}: FoundRoute) => ({
  geometry: {type: 'LineString', coordinates: points.map(({lat, lng}) => [lng, lat])},
  distance: km * 1000,
  duration: minutes * 60,
  legs: [
    {
      steps: steps.map(step => ({
        distance: step.km * 1000,
        name: step.name,
        ref: step.ref,
        intersections: [{classes: step.isExpressway ? ['motorway'] : []}],
      })),
    },
  ],
});

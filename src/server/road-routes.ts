import {clamp, finite, listOf, oneOf, only, or, record, text} from '../base/guards';
import {PUBLIC_ROUTE_SERVICE_URL} from '../base/server-address';
import {buildRouteCorridor} from '../core/geo/build-route-corridor';
import type {CorridorSource, CustomCorridorPlace, RouteCorridor} from '../core/geo/corridor-geometry';
import {collectCorridorPlaces} from '../core/geo/corridor-places';
import type {GeoPoint} from '../core/geo/geo-math';
import {type FoundRoad, readPublicRoutes} from './public-route';
import {askRoadServer} from './road-server';
import {makeRequest, readJson, sendRequest} from './send-request';

export interface CorridorRouteRequest {
  origin: GeoPoint;
  dest: GeoPoint;
  originName: string;
  destName: string;
  maxCorridorWidthKm?: number | undefined;
  customPlaces?: readonly CustomCorridorPlace[] | undefined;
  serverBaseUrl?: string | undefined;
  localCache?: CorridorRouteCacheAccess | undefined;
  skipLocalCache?: boolean | undefined;
}

/** The roads that the phone remembers. */
export interface CorridorRouteCacheAccess {
  get(origin: GeoPoint, dest: GeoPoint): RouteCorridor | null;
  put(corridor: RouteCorridor): void;
}

export interface CorridorRoutes {
  /** The preferred road, then its alternative. */
  routes: [RouteCorridor, ...RouteCorridor[]];
  fromLocalCache?: true;
}

/** The road from the phone's memory, else from the own server, else from the public service, else a straight line. */
export async function fetchSmartRouteCorridorAlternatives(request: CorridorRouteRequest): Promise<CorridorRoutes> {
  const {origin, dest, originName, destName, customPlaces, localCache, maxCorridorWidthKm} = request;

  const known = request.skipLocalCache ? null : localCache?.get(origin, dest);
  if (known && known.source !== 'offline-straight' && known.points.length > 1) {
    const road = withOwnPlaces(known, customPlaces, maxCorridorWidthKm);
    return {routes: [{...road, originName, destName}], fromLocalCache: true};
  }

  const {source, roads} = (await askOwnServer(request)) ?? (await askPublicService(request));
  const now = Date.now();
  const placeBufferKm = getPlaceBufferKm(maxCorridorWidthKm);
  const trip = {origin, dest, originName, destName, customPlaces, placeBufferKm};
  const [first, ...others] = roads.map(({index, ...road}) =>
    buildRouteCorridor({...trip, ...road, source, id: `corr_${now}_${index}`}),
  );
  if (!first) return {routes: [buildRouteCorridor({...trip, source: 'offline-straight'})]};
  if (source !== 'offline-straight') localCache?.put(first);
  return {routes: [first, ...others]};
}

/** The preferred road alone. */
export async function fetchSmartRouteCorridor(
  request: CorridorRouteRequest,
): Promise<RouteCorridor & Pick<CorridorRoutes, 'fromLocalCache'>> {
  const {routes, fromLocalCache} = await fetchSmartRouteCorridorAlternatives(request);
  return {...routes[0], ...(fromLocalCache && {fromLocalCache})};
}

/** The road with its places collected anew: of those that the driver pins, it keeps none that he has deleted since. */
export function withOwnPlaces(
  {places: known = [], ...road}: RouteCorridor,
  customPlaces: readonly CustomCorridorPlace[] | undefined,
  maxCorridorWidthKm?: number,
): RouteCorridor {
  const serverPlaces = known.filter(({id}) => !id.startsWith(PINNED_ID));
  const bufferKm = getPlaceBufferKm(maxCorridorWidthKm);
  const places = collectCorridorPlaces(road, {customPlaces, serverPlaces, bufferKm});
  return places.length > 0 ? {...road, places} : road;
}

/** What the ids of the driver's own places begin with. */
export const PINNED_ID = 'cp_';

/** How far from the road its places are collected. */
const getPlaceBufferKm = (maxCorridorWidthKm = 6) => clamp(6, 28)(maxCorridorWidthKm + 4);

interface FoundRoads {
  source: CorridorSource;
  roads: FoundRoad[];
}

async function askOwnServer(request: CorridorRouteRequest): Promise<FoundRoads | undefined> {
  const {origin, dest, originName, destName, maxCorridorWidthKm} = request;
  const answer = await askRoadServer(
    request.serverBaseUrl,
    '/api/routing/corridor',
    makeRequest('POST', {body: {origin, dest, originName, destName, maxCorridorWidthKm}}),
    {timeoutMs: 3500, tripsCircuit: true},
  );
  const road = readRoad(answer, 0);
  return road && {source: readSource(answer?.source), roads: [road, ...readAlternative(answer?.alternatives)]};
}

const readSource = or(oneOf('osrm-server', 'osrm-public'), 'offline-straight');
const readAlternative = listOf(readRoad, {max: 1}); // counted from 1, behind the preferred road

function readRoad(stored: unknown, index: number): FoundRoad | undefined {
  const road = readFields(stored);
  return road && {...road, index, totalKmOverride: road.totalKm, estimatedDurationMin: road.durationMin};
}

const position = {lat: finite, lng: finite};
const readFields = record(
  {
    polyline: only(listOf(record(position, 'lat', 'lng')), line => line.length > 1),
    totalKm: finite,
    durationMin: finite,
    viaSummary: text(),
    motorwaySegments: listOf(record({startKm: finite, endKm: finite, name: text()}, 'startKm', 'endKm')),
    places: listOf(
      record(
        {id: text(), name: text(), contextName: text(), kind: or(text(), 'poi'), ...position, aliases: listOf(text())},
        'id',
        'name',
        'lat',
        'lng',
      ),
    ),
  },
  'polyline',
);

async function askPublicService({origin, dest}: CorridorRouteRequest): Promise<FoundRoads> {
  const ends = [origin, dest].map(({lat, lng}) => `${lng.toFixed(5)},${lat.toFixed(5)}`).join(';');
  const query = 'overview=simplified&geometries=geojson&steps=true&alternatives=true';
  const answer = await sendRequest(
    `${PUBLIC_ROUTE_SERVICE_URL}/route/v1/driving/${ends}?${query}`,
    {},
    {timeoutMs: 5000, signed: false, read: readJson},
  ).catch(() => null);
  return {source: 'osrm-public', roads: answer?.ok ? readPublicRoutes(answer.data) : []};
}

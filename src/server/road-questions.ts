import {finite, record, text} from '../base/guards';
import type {CorridorPlace} from '../core/geo/corridor-geometry';
import type {CorridorVehicle} from '../core/geo/corridor-trip';
import type {RoadDetourFigures} from '../core/geo/detour-check';
import type {GeoPoint} from '../core/geo/geo-math';
import {askRoadServer} from './road-server';
import {encodeUrlPart, makeRequest} from './send-request';

interface ServerAccess {
  serverBaseUrl: string;
  /** Of the driver's account, if he has one. */
  authToken?: string | undefined;
}

/** Keeps a copy of a pinned place on the server. */
export async function syncCustomCorridorPlaceToServer({
  serverBaseUrl,
  authToken,
  place: {id, name, contextName, kind, lat, lng, aliases = []},
}: ServerAccess & {place: CorridorPlace}): Promise<boolean> {
  const request = makeRequest('POST', {token: authToken, body: {id, name, contextName, kind, lat, lng, aliases}});
  return (await askRoadServer(serverBaseUrl, '/api/routing/places', request, {timeoutMs: 2500})) !== undefined;
}

export async function deleteCustomCorridorPlaceFromServer({
  serverBaseUrl,
  authToken,
  id,
}: ServerAccess & {id: string}): Promise<boolean> {
  const placeId = id.trim();
  if (!placeId) return false;
  const path = `/api/routing/places/${encodeUrlPart(placeId)}`;
  const request = makeRequest('DELETE', {token: authToken});
  return (await askRoadServer(serverBaseUrl, path, request, {timeoutMs: 2500})) !== undefined;
}

/** A place whose name the phone does not know. */
export async function lookupCorridorPlaceViaServer({
  serverBaseUrl,
  query,
  near,
}: {
  serverBaseUrl: string;
  query: string;
  near: GeoPoint;
}): Promise<CorridorPlace | undefined> {
  const name = query.trim();
  if (name.length < 2) return undefined;
  const path = `/api/geocode/search?q=${encodeUrlPart(name)}&lat=${near.lat.toFixed(4)}&lng=${near.lng.toFixed(4)}&limit=1`;
  const answer = await askRoadServer(serverBaseUrl, path, {}, {timeoutMs: 1200});
  const place = readFirstPlace(answer?.results);
  if (!place) return undefined;
  const {id = Date.now(), provinceName, fullName, ...found} = place;
  const contextName = provinceName ?? fullName;
  return {...found, id: `learned_${id}`, ...(contextName && {contextName}), kind: 'poi', aliases: [name]};
}

const readPlace = record(
  {id: text(), name: text(), provinceName: text(), fullName: text(), lat: finite, lng: finite},
  'name',
  'lat',
  'lng',
);
const readFirstPlace = (results: unknown) => (Array.isArray(results) ? readPlace(results[0]) : undefined);

/** How far a trip leads away from the road being driven. A live offer waits for the answer. */
export async function verifyCorridorRoadDetour({
  serverBaseUrl,
  vehicle,
  pickup,
  dropoff,
  dest,
}: {
  serverBaseUrl: string;
  vehicle: CorridorVehicle | null;
  pickup: GeoPoint;
  dropoff?: GeoPoint | undefined;
  dest: GeoPoint;
}): Promise<RoadDetourFigures | undefined> {
  const request = makeRequest('POST', {body: {vehicle, pickup, dropoff, dest}});
  const answer = await askRoadServer(serverBaseUrl, '/api/routing/detour', request, {
    timeoutMs: 700,
    tripsCircuit: true,
  });
  const figures = readFigures(answer);
  return figures && {etaToPickupMinutes: null, ...figures};
}

const readFigures = record(
  {baseRemainingKm: finite, viaTripTotalKm: finite, etaToPickupMinutes: finite},
  'baseRemainingKm',
  'viaTripTotalKm',
);

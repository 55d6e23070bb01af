import {finite, isRecord, listOf, rawText, record} from '../base/guards';
import type {RouteCorridor} from '../core/geo/corridor-geometry';
import type {GeoPoint} from '../core/geo/geo-math';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';
import {isValidGeoPoint} from './live-corridor';

const MAX_ROUTES = 50;
const MAX_AGE_MS = 30 * 86_400_000;

/** The roads that the driver drove last, so that he gets them again without a server. */
export class CorridorRouteCache {
  private readonly backend: KeyValueBackend;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** None with a damaged point either: the road is fetched anew. */
  get(origin: GeoPoint, dest: GeoPoint, now = Date.now()): RouteCorridor | null {
    const key = routeKey(origin, dest);
    const corridor = this.readCorridorRouteCache(now).find(entry => entry.key === key)?.corridor;
    return corridor?.points.every(isValidGeoPoint) ? corridor : null;
  }

  /** A straight line is no road: it would keep the real one from being fetched. */
  put(corridor: RouteCorridor, now = Date.now()): void {
    if (corridor.source === 'offline-straight' || !isRoute(corridor)) return;
    const key = routeKey(corridor.origin, corridor.dest);
    const others = this.readCorridorRouteCache(now).filter(entry => entry.key !== key);
    const entries = [{key, savedAtMs: now, corridor}, ...others].slice(0, MAX_ROUTES);
    try {
      this.backend.set(storageKeys.corridorRouteCache, JSON.stringify(entries));
    } catch {
      // The road can be fetched again.
    }
  }

  /** Newest first. */
  private readCorridorRouteCache(now: number) {
    const entries = readEntries(readJson(this.backend.get(storageKeys.corridorRouteCache)));
    return entries.filter(({savedAtMs}) => savedAtMs >= now - MAX_AGE_MS);
  }
}

/** Some 100 m more or less make no other road. */
const routeKey = (origin: GeoPoint, dest: GeoPoint) =>
  [origin, dest].map(({lat, lng}) => `${lat.toFixed(3)},${lng.toFixed(3)}`).join('->');

const isRoute = (value: unknown): value is RouteCorridor =>
  isRecord(value) && Array.isArray(value.points) && value.points.length > 1;

const readEntries = listOf(
  record(
    {key: rawText(), savedAtMs: finite, corridor: (value: unknown) => (isRoute(value) ? value : undefined)},
    'key',
    'savedAtMs',
    'corridor',
  ),
);

import {
  above0Rounded,
  clamp,
  filled,
  finite,
  flag,
  type Guard,
  ifList,
  isRecord,
  listOf,
  map,
  oneOf,
  only,
  or,
  positive,
  record,
  settings,
  text,
  within,
} from '../base/guards';
import type {RouteCorridor} from '../core/geo/corridor-geometry';
import {resolveDetourCheckMode} from '../core/geo/detour-check';
import type {GeoPoint} from '../core/geo/geo-math';
import {writtenTexts} from './text-lists';

const from0 = within(0);

const readRules = settings({
  /** How far from the road an end of a ride may lie. */
  maxCorridorWidthKm: or(map(positive, clamp(1, 50)), 5),
  /** How far behind the car a pickup may lie. */
  maxBacktrackKm: or(map(from0, clamp(0, 10)), 0.5),
  /** The kinds of road that it takes: on a highway nobody turns back, on a national road a little. */
  skipPassedModes: ifList(listOf(oneOf('highway', 'national'))),
  maxDetourKm: or(map(positive, clamp(0, 50)), 10),
  minPriceVnd: above0Rounded,
  autoAccept: flag,
  /** A ride whose places are not known still passes. */
  allowUnknownLocation: (value: unknown) => value !== false,
  /** When the car was last on the move, to some minutes. */
  movedAtMs: positive,
});

/** The road that the driver is driving, and which rides along it he wants. */
export type PersistedLiveCorridor = NonNullable<ReturnType<typeof readLiveCorridor>>;

/** In place of a filter's id, where the road alone found the ride. */
export const LIVE_CORRIDOR_ID = 'live_corridor';

export function readLiveCorridor(stored: unknown, now: number) {
  if (!isRecord(stored)) return null;
  const corridor = sanitizePersistedRouteCorridor(stored.corridor, now);
  return corridor && {corridor, ...readRules(stored), ...readDetourMode(stored)};
}

/** Null when the line is damaged anywhere: rides would be measured along a wrong road. */
export function sanitizePersistedRouteCorridor(stored: unknown, now: number): RouteCorridor | null {
  const read = readCorridor(stored);
  if (!read || read.points.length < 2 || read.points.length !== read.cumulativeKm.length) return null;
  return {
    ...read,
    id: read.id || `corridor_${read.origin.lat.toFixed(3)}_${read.dest.lat.toFixed(3)}`,
    totalKm: read.totalKm ?? read.cumulativeKm.at(-1) ?? 0,
    createdAtMs: read.createdAtMs ?? now,
  };
}

export const isValidGeoPoint = (value: unknown): value is GeoPoint => readPoint(value) !== undefined;

const latLng = {lat: within(-90, 90), lng: within(-180, 180)};
const readPoint = record(latLng, 'lat', 'lng');

const readPlace = record(
  {
    id: text(),
    name: text(),
    contextName: text(),
    kind: or(oneOf('road', 'folk', 'landmark', 'custom'), 'poi'),
    ...latLng,
    kmAlongRoute: finite,
    aliases: filled(writtenTexts),
  },
  'id',
  'name',
  'lat',
  'lng',
);

const readSegment = only(
  record({startKm: from0, endKm: finite, name: text()}, 'startKm', 'endKm'),
  segment => segment.endKm >= segment.startKm,
);

const readCorridor = record(
  {
    id: or(text(), ''),
    originName: or(text(), ''),
    destName: or(text(), ''),
    origin: readPoint,
    dest: readPoint,
    points: allOf(readPoint),
    cumulativeKm: allOf(from0),
    totalKm: or(from0, null),
    estimatedDurationMin: or(from0, null),
    source: or(oneOf('osrm-server', 'osrm-public'), 'offline-straight'),
    createdAtMs: or(positive, null),
    places: ifList(listOf(readPlace)),
    motorwaySegments: ifList(listOf(readSegment)),
  },
  'origin',
  'dest',
  'points',
  'cumulativeKm',
);

function allOf<T>(entry: Guard<T | undefined>): Guard<T[] | undefined> {
  const readGood = listOf(entry);
  return value => {
    const good = readGood(value);
    return Array.isArray(value) && good.length === value.length ? good : undefined;
  };
}

/** Stored twice: which way the detour is checked, and whether it is checked at all. Either may be missing. */
const readDetourMode = (stored: Record<string, unknown>) => ({
  detourCheckMode: resolveDetourCheckMode(stored),
  verifyDetourViaServer:
    'detourCheckMode' in stored ? stored.detourCheckMode !== 'off' : stored.verifyDetourViaServer !== false,
});

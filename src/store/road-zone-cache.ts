import {
  above0Rounded,
  boolean,
  finite,
  flag,
  from0Rounded,
  type Guard,
  ifList,
  isRecord,
  keepNull,
  listOf,
  or,
  positive,
  record,
  text,
} from '../base/guards';
import {setNewest} from '../base/newest-last';
import {isLiveZone, type RoadgraphZone} from '../core/geo/nearby-zones';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';

export const MAX_ROADGRAPH_CACHE_CELLS = 20;

export interface RoadgraphCacheStats {
  cellCount: number;
  zoneCount: number;
  lastUpdatedMs: number | null;
}

/** The warning zones around the places where the driver was last, for where the server cannot be reached. */
export class RoadZoneCache {
  private readonly backend: KeyValueBackend;
  /** By band of latitude and longitude, the oldest first. Every GPS fix reads them, so they are parsed once. */
  private cells: ReadonlyMap<string, RoadgraphCacheCell> | undefined;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** To be called when the storage was changed elsewhere. */
  invalidate(): void {
    this.cells = undefined;
  }

  /** Replaces what was known around a point. */
  save(lat: number, lng: number, zones: readonly RoadgraphZone[], nowMs?: number): boolean {
    if (![lat, lng].every(Number.isFinite)) return false;
    const cells = new Map(this.readRoadgraphCache());
    setNewest(cells, cellKey(band(lat), band(lng)), {
      updatedAtMs: finite(nowMs) ?? Date.now(),
      zones: sanitizeCachedRoadgraphZones(zones),
    });
    const oldestFirst = [...cells].sort(([, a], [, b]) => a.updatedAtMs - b.updatedAtMs);
    return this.write(oldestFirst.slice(-MAX_ROADGRAPH_CACHE_CELLS));
  }

  saveWithStats(lat: number, lng: number, zones: readonly RoadgraphZone[], nowMs?: number): RoadgraphCacheStats {
    this.save(lat, lng, zones, nowMs);
    return this.stats(nowMs);
  }

  /** The zones in the cell of a point and in the eight around it. */
  loadNear(lat: number, lng: number, nowMs?: number): RoadgraphZone[] {
    const cells = this.readRoadgraphCache();
    const around = [-1, 0, 1].flatMap(north =>
      [-1, 0, 1].flatMap(east => cells.get(cellKey(band(lat) + north, band(lng) + east)) ?? []),
    );
    return liveZones(around, nowMs);
  }

  /** Whether there was such a zone, and its end is written down. */
  expire(zoneId: string, nowMs?: number): boolean {
    const [id, now] = [zoneId.trim(), finite(nowMs) ?? Date.now()];
    const ends = (zone: RoadgraphZone) => zone.id === id && isLiveZone(zone, now);
    const cells = [...this.readRoadgraphCache()];
    if (!cells.some(([, {zones}]) => zones.some(ends))) return false;
    return this.write(
      cells.map(([key, {updatedAtMs, zones}]) => [
        key,
        {updatedAtMs, zones: zones.map(zone => (ends(zone) ? {...zone, expiresAtMs: now} : zone))},
      ]),
    );
  }

  stats(nowMs?: number): RoadgraphCacheStats {
    const cells = [...this.readRoadgraphCache().values()];
    return {
      cellCount: cells.length,
      zoneCount: liveZones(cells, nowMs).length,
      lastUpdatedMs: cells.length ? Math.max(...cells.map(cell => cell.updatedAtMs)) : null,
    };
  }

  private readRoadgraphCache(): ReadonlyMap<string, RoadgraphCacheCell> {
    this.cells ??= readCells(readJson(this.backend.get(storageKeys.roadgraphCache)));
    return this.cells;
  }

  private write(cells: [string, RoadgraphCacheCell][]): boolean {
    this.cells = new Map(cells);
    return this.backend.set(storageKeys.roadgraphCache, JSON.stringify({version: 1, cells: Object.fromEntries(cells)}));
  }
}

interface RoadgraphCacheCell {
  updatedAtMs: number;
  zones: RoadgraphZone[];
}

/** Only what the warnings use. */
export const sanitizeCachedRoadgraphZones: Guard<RoadgraphZone[]> = listOf(
  record(
    {
      id: text(),
      kind: or(text(), 'speed_camera'),
      name: or(text(), ''),
      roadName: or(text(), ''),
      province: text(),
      lat: finite,
      lng: finite,
      speedLimitKmh: or(positive, null),
      radiusM: or(above0Rounded, 500),
      verified: flag,
      bearingDeg: or(finite, null),
      bidirectional: boolean,
      aheadWarnM: above0Rounded,
      roadClass: text(),
      source: text(),
      confirmedCount: from0Rounded,
      dismissCount: from0Rounded,
      expiresAtMs: keepNull(finite),
    },
    'id',
    'lat',
    'lng',
  ),
  {key: zone => zone.id},
);

const readCell = record({updatedAtMs: or(finite, 0), zones: ifList(sanitizeCachedRoadgraphZones)}, 'zones');

function readCells(stored: unknown): Map<string, RoadgraphCacheCell> {
  const cells = isRecord(stored) && isRecord(stored.cells) ? Object.entries(stored.cells) : [];
  return new Map(
    cells.flatMap(([key, value]) => {
      const cell = readCell(value);
      return cell ? [[key, cell]] : [];
    }),
  );
}

const cellKey = (latBand: number, lngBand: number) => `${latBand}:${lngBand}`;

/** A tenth of a degree. Of whole micro-degrees, so that 21 never falls below 21 by a rounding error. */
const band = (degrees: number) => Math.floor(Math.round(degrees * 1e6) / 1e5);

/** Of a zone in several cells the newest copy counts, also when it says that the zone is gone. */
function liveZones(cells: RoadgraphCacheCell[], nowMs?: number): RoadgraphZone[] {
  const now = finite(nowMs) ?? Date.now();
  const newest = new Map<string, RoadgraphZone>();
  for (const {zones} of [...cells].sort((a, b) => b.updatedAtMs - a.updatedAtMs)) {
    for (const zone of zones) if (!newest.has(zone.id)) newest.set(zone.id, zone);
  }
  return [...newest.values()].filter(zone => isLiveZone(zone, now));
}

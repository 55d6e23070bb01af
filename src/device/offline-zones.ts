import {attempt, attemptAsync} from '../base/attempt';
import {boolean, finite, flag, keepNull, listOf, map, only, or, positive, rawText, record, text} from '../base/guards';
import type {RoadgraphZone} from '../core/geo/nearby-zones';

/**
 * The phone's own database of warning zones, for where there is no network. Zones travel as JSON: a list of
 * `RoadgraphZone` out of it, a single one into it. Of two forms of an operation the asynchronous one is used.
 */
export interface OfflineRoadgraphProvider {
  getOfflineDatabaseCountAsync?(): Promise<number>;
  getOfflineDatabaseCount?(): number;
  getOfflineZonesNearJsonAsync?(lat: number, lng: number, radiusM: number, limit: number): Promise<string>;
  getOfflineZonesNearJson?(lat: number, lng: number, radiusM: number, limit: number): string;
  saveLocalOfflineZoneAsync?(zoneJson: string): Promise<boolean>;
  saveLocalOfflineZone?(zoneJson: string): boolean;
}

type Provider = OfflineRoadgraphProvider | null;

let getProvider: () => Provider = () => null;

/** Asked anew at each operation that is given no provider. Gives what brings the former one back. */
export function registerOfflineRoadgraphProvider(getter: () => Provider): () => void {
  const former = getProvider;
  getProvider = getter;
  return () => {
    getProvider = former;
  };
}

/** 0 also for a database that does not answer. */
export const getOfflineDatabaseCountAsync = (provider = getProvider()): Promise<number> =>
  attemptAsync(
    async () =>
      readZoneCount(await (provider?.getOfflineDatabaseCountAsync?.() ?? provider?.getOfflineDatabaseCount?.())),
    0,
  );

export const readZoneCount = or(map(positive, Math.floor), 0);

/** The radius is in kilometres up to 200, else in metres. */
export async function getOfflineZonesNearAsync(
  lat: number,
  lng: number,
  radius = 15,
  limit = 120,
  provider = getProvider(),
): Promise<RoadgraphZone[]> {
  if (![lat, lng].every(Number.isFinite)) return [];
  const where = [lat, lng, resolveOfflineRadiusMeters(radius), Math.floor(positive(limit) ?? 120)] as const;
  const json = () =>
    provider?.getOfflineZonesNearJsonAsync?.(...where) ?? provider?.getOfflineZonesNearJson?.(...where);
  return attemptAsync(async () => parseOfflineZonesJson(await json()), []);
}

export function resolveOfflineRadiusMeters(radius = 15): number {
  const given = positive(radius) ?? 15;
  return Math.round(given <= 200 ? given * 1000 : given);
}

/** Whether the driver's own zone was saved. */
export const saveLocalOfflineZoneAsync = (zone: RoadgraphZone, provider = getProvider()): Promise<boolean> =>
  attemptAsync(async () => {
    const json = JSON.stringify(zone);
    return Boolean(await (provider?.saveLocalOfflineZoneAsync?.(json) ?? provider?.saveLocalOfflineZone?.(json)));
  }, false);

/** Without the zones that have no id or no place. */
export const parseOfflineZonesJson = (json: unknown): RoadgraphZone[] =>
  attempt(() => readZones(JSON.parse(rawText()(json) ?? '')), []);

const filledText = only(rawText(), written => written !== '');

const readZones = listOf(
  record(
    {
      id: only(rawText(), id => id.trim() !== ''),
      kind: or(filledText, 'speed_limit'),
      name: or(rawText(), ''),
      roadName: or(rawText(), ''),
      province: filledText,
      lat: finite,
      lng: finite,
      speedLimitKmh: or(finite, null),
      radiusM: or(positive, 400),
      verified: flag,
      bearingDeg: keepNull(finite),
      bidirectional: boolean,
      aheadWarnM: finite,
      roadClass: filledText,
      source: filledText,
      confirmedCount: finite,
      dismissCount: finite,
      expiresAtMs: keepNull(finite),
    },
    'id',
    'lat',
    'lng',
  ),
);

/** Each zone once, the preferred ones first: of two with one id the first stays. */
export function mergeOfflineZones(
  base: readonly RoadgraphZone[],
  preferred: readonly RoadgraphZone[],
): RoadgraphZone[] {
  const merged = new Map<string, RoadgraphZone>();
  for (const zone of [...preferred, ...base]) {
    const id = readId(zone.id);
    if (id && !merged.has(id)) merged.set(id, zone);
  }
  return [...merged.values()];
}

const readId = text();

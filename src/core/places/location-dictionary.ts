import {remember} from '../../base/remember';
import vnLocations from '../../data/vn-locations.json';
import {type GeoPoint, haversineApproxKm, round1} from '../geo/geo-math';
import {validateLocationDictionary} from './validate-location-dictionary';

/** The places that drivers name, as built. Never changes. */
export interface LocationDictionary {
  version: string;
  entries: readonly LocationEntry[];
  byId: ReadonlyMap<string, LocationEntry>;
  /** The longest first, equal lengths in data order. */
  aliasIndex: readonly LocationAliasEntry[];
  /** From the place itself up to its root. */
  getAncestorsAndSelf(id: string): ReadonlySet<string>;
  /** The place is one of the targets or lies inside one. No targets: any place will do. */
  matchesTarget(id: string, targetIds: readonly string[]): boolean;
}

export interface LocationDictionaryData {
  version: string;
  locations: LocationEntry[];
}

export interface LocationEntry {
  id: string;
  /** For the driver. */
  name: string;
  kind: 'airport' | 'city' | 'province' | 'district' | 'station' | 'industrial_zone' | 'tourist';
  region: 'north' | 'central' | 'south';
  /** The place that it lies in. */
  parentId?: string;
  lat?: number;
  lng?: number;
  /** As drivers write it, folded. */
  aliases: string[];
}

export interface LocationAliasEntry {
  alias: string;
  locationId: string;
}

/** Throws when the data are broken. */
export const createLocationDictionary = (data: unknown = vnLocations): LocationDictionary =>
  buildDictionary(validateLocationDictionary(data));

function buildDictionary({version, locations}: LocationDictionaryData): LocationDictionary {
  const byId = indexById(locations);
  const getAncestorsAndSelf = remember(new Map<string, ReadonlySet<string>>(), id => walkUp(id, byId));
  return {
    version,
    entries: locations,
    byId,
    aliasIndex: indexAliases(locations),
    getAncestorsAndSelf,
    matchesTarget(id, targetIds) {
      const around = getAncestorsAndSelf(id);
      return targetIds.length === 0 || targetIds.some(target => around.has(target));
    },
  };
}

let builtIn: LocationDictionary | undefined;

/** The built-in places, built at the first use. A test checks their data, not each start of the app. */
export function getDefaultLocationDictionary(): LocationDictionary {
  builtIn ??= buildDictionary(vnLocations as LocationDictionaryData);
  return builtIn;
}

/** The ids of places by their aliases. */
export const getIdsByAlias = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(),
  ({aliasIndex}) => new Map(aliasIndex.map(({alias, locationId}) => [alias, locationId])),
);

/** The places and all that lies inside them. */
export function expandLocationIdSet(ids: readonly string[], dictionary = getDefaultLocationDictionary()): Set<string> {
  const wanted = ids.map(id => id.trim()).filter(id => id !== '');
  return new Set(wanted.flatMap(id => [id, ...(getDescendantIndex(dictionary).get(id) ?? [])]));
}

/** By place: itself and all that lies inside it, in data order. */
export const getDescendantIndex = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, readonly string[]>>(),
  ({entries, getAncestorsAndSelf}) => {
    const index = new Map<string, string[]>();
    for (const {id} of entries) {
      for (const ancestor of getAncestorsAndSelf(id)) index.set(ancestor, [...(index.get(ancestor) ?? []), id]);
    }
    return index;
  },
);

/** Guessed from the straight line; null for one and the same place and where a position is unknown. */
export function estimateRoadDistanceKm(
  fromId: string,
  toId: string,
  dictionary = getDefaultLocationDictionary(),
): number | null {
  const [from, to] = [fromId, toId].map(id => positionOf(dictionary.byId.get(id)));
  return from && to && fromId !== toId ? estimateRoadKm(from, to) : null;
}

export function estimateRoadKm(from: GeoPoint, to: GeoPoint): number {
  const km = Math.max(3, 1.25 * haversineApproxKm(from, to));
  return km < 20 ? round1(km) : Math.round(km);
}

export const positionOf = (entry?: LocationEntry) =>
  entry?.lat === undefined || entry.lng === undefined ? undefined : {lat: entry.lat, lng: entry.lng};

function indexById(locations: readonly LocationEntry[]): ReadonlyMap<string, LocationEntry> {
  const byId = new Map<string, LocationEntry>();
  for (const entry of locations) {
    if (byId.has(entry.id)) throw new Error(`Duplicate location id: ${entry.id}`);
    byId.set(entry.id, entry);
  }
  for (const {id, parentId} of locations) {
    if (parentId !== undefined && !byId.has(parentId)) {
      throw new Error(`Unknown parentId "${parentId}" on location "${id}"`);
    }
  }
  return byId;
}

const indexAliases = (locations: readonly LocationEntry[]): LocationAliasEntry[] =>
  locations
    .flatMap(({id, aliases}) =>
      aliases.map(alias => ({alias: alias.trim().toLowerCase().replace(/\s+/g, ' '), locationId: id})),
    )
    .filter(({alias}) => alias !== '')
    .sort((a, b) => b.alias.length - a.alias.length);

/** A circle of parents ends where it closes. */
function walkUp(id: string, byId: ReadonlyMap<string, LocationEntry>): ReadonlySet<string> {
  const passed = new Set<string>();
  for (let at: string | undefined = id; at && !passed.has(at); at = byId.get(at)?.parentId) passed.add(at);
  return passed;
}

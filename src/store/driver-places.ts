/*
 * Reads the driver's location clusters and pinned places from storage and drops entries that lack
 * what they need. Built-in clusters are recognised by their whole content, not by id alone, so
 * unchanged copies can be left out while edited ones stay.
 */
import {filled, type Guard, listOf, oneOf, only, or, positive, record, text, within} from '../base/guards';
import type {RouteFilter} from '../core/filters/route-filter';
import type {CustomCorridorPlace} from '../core/geo/corridor-geometry';
import {DEFAULT_VN_LOCATION_CLUSTERS, type LocationCluster} from '../core/places/clusters';
import {listClusterIds} from './route-filters';
import {uniqueTexts} from './text-lists';

export const MAX_LOCATION_CLUSTERS = 24;

/**
 * The id is not required here, as the reader below can make one up.
 */
const readCluster = record({id: text(80), name: text(120), terms: filled(uniqueTexts(80))}, 'name', 'terms');

export const normalizeLocationClusters: Guard<LocationCluster[]> = listOf(
  (stored, position) => {
    // The spread comes after the made-up id, so a stored id wins.
    const cluster = readCluster(stored);
    return cluster && {id: `cluster_${position}`, ...cluster};
  },
  {max: MAX_LOCATION_CLUSTERS, key: cluster => cluster.id},
);

/** The built-in clusters may be stored among the driver's own; those that a filter names stay. */
export function withoutBuiltInCopies(clusters: LocationCluster[], filters: readonly RouteFilter[]): LocationCluster[] {
  // Filters refer to clusters by id, so an unchanged copy must stay in the list while one of them
  // names it.
  const used = new Set(filters.flatMap(listClusterIds));
  return clusters.filter(cluster => used.has(cluster.id) || !BUILT_IN.has(written(cluster)));
}

/**
 * The fixed order of fields gives equal clusters equal text; a term that is added or merely moved
 * makes a different one.
 */
const written = ({id, name, terms}: LocationCluster) => JSON.stringify([id, name, terms]);
/**
 * Filled while the module loads, so written has to be declared before it.
 */
const BUILT_IN = new Set(DEFAULT_VN_LOCATION_CLUSTERS.map(written));

/**
 * The terms are copied too, so that a caller can add to them without changing the built-in list
 * that copies are compared with.
 */
export const getDefaultVnLocationClusters = (): LocationCluster[] =>
  DEFAULT_VN_LOCATION_CLUSTERS.map(({id, name, terms}) => ({id, name, terms: [...terms]}));

/**
 * One letter is too short: as an alias it is left out, as the name of a place it costs the whole
 * place.
 */
const name = (max: number) => only(text(max), good => good.length >= 2);

/** Places in Vietnam that the driver pinned beside his roads. */
export const normalizeCustomCorridorPlaces: Guard<CustomCorridorPlace[]> = listOf(
  record(
    {
      id: text(),
      name: name(80),
      contextName: text(80),
      kind: or(oneOf('road', 'folk', 'poi', 'landmark'), 'custom'),
      lat: within(7, 25),
      lng: within(101, 111),
      aliases: filled(listOf(name(60), {max: 10})),
      // A time that is missing or 0 does not cost the driver his place.
      createdAtMs: (value: unknown) => positive(value) ?? Date.now(),
    },
    'id',
    'name',
    'lat',
    'lng',
  ),
  {max: 120, key: place => place.id},
);

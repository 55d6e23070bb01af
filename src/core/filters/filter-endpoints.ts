import {listOf, text} from '../../base/guards';
import {remember} from '../../base/remember';
import {DEFAULT_VN_LOCATION_CLUSTERS, type LocationCluster, resolveLocationClusterTerms} from '../places/clusters';
import {
  expandLocationIdSet,
  getDefaultLocationDictionary,
  type LocationDictionary,
} from '../places/location-dictionary';
import {normalizeRideText} from '../text/ride-text';
import type {TripSegment} from '../text/trip-segment';
import {ANY_PLACE_LABEL, formatLocationList} from './labels';
import type {RouteFilter} from './route-filter';

/** Where a filter's rides start and end, ready to be compared with offers. */
export interface FilterEndpoints {
  origin: FilterEnd;
  dest: FilterEnd;
}

export interface FilterEnd {
  ids: readonly string[];
  clusterIds: readonly string[];
  /** What the driver typed, and the terms of his clusters. */
  terms: readonly string[];
  /** For the driver. */
  label: string;
  /** The terms and all names of the places: what to look for in this offer when the filter is judged by text. */
  getRouteTerms(offer: Pick<TripSegment, 'locationHits'>): readonly string[];
}

/** Made once, and again when one of the lists behind it was replaced. */
export function readFilterEndpoints(
  filter: RouteFilter,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
  clusters: readonly LocationCluster[] = DEFAULT_VN_LOCATION_CLUSTERS,
): FilterEndpoints {
  const {originIds, originTerms, originClusterIds, destIds, destTerms, destClusterIds} = filter;
  const madeOf = [dictionary, clusters, originIds, originTerms, originClusterIds, destIds, destTerms, destClusterIds];
  const known = compiledFilters.get(filter.id);
  if (known && madeOf.every((part, index) => part === known.madeOf[index])) return known;

  const compiled = {
    madeOf,
    origin: compileEnd(originIds, originTerms, originClusterIds, dictionary, clusters),
    dest: compileEnd(destIds, destTerms, destClusterIds, dictionary, clusters),
  };
  compiledFilters.delete(filter.id);
  compiledFilters.set(filter.id, compiled);
  const [oldest = ''] = compiledFilters.keys();
  if (compiledFilters.size > MAX_COMPILED) compiledFilters.delete(oldest);
  return compiled;
}

interface CompiledFilter {
  madeOf: readonly unknown[];
  origin: CompiledEnd;
  dest: CompiledEnd;
}

interface CompiledEnd extends FilterEnd {
  /** Equal for equal lists. */
  key: string;
}

/** By filter id: the filters themselves often come as fresh copies. */
const compiledFilters = new Map<string, CompiledFilter>();
const MAX_COMPILED = 100;

/** Filters with equal ends share them, so that an offer is searched only once for all of them. */
function compileEnd(
  placeIds: unknown,
  typedTerms: unknown,
  clustersAsked: unknown,
  dictionary: LocationDictionary,
  clusters: readonly LocationCluster[],
): CompiledEnd {
  const [ids, ownTerms, clusterIds] = [readTexts(placeIds), readTexts(typedTerms), readTexts(clustersAsked)];
  const key = JSON.stringify([ids, ownTerms, clusterIds]);
  const shared = [...compiledFilters.values()]
    .filter(({madeOf}) => madeOf[0] === dictionary && madeOf[1] === clusters)
    .flatMap(({origin, dest}) => [origin, dest])
    .find(end => end.key === key);
  if (shared) return shared;

  const terms = mergeUniqueFreeTextTerms(ownTerms, resolveLocationClusterTerms(clusterIds, clusters));
  const getTerms = remember(new Map<string, readonly string[]>(), aliases =>
    mergeUniqueFreeTextTerms(terms, expandStructuredIdsToTerms(ids, aliases.split(' '), dictionary)),
  );
  return {
    key,
    ids,
    clusterIds,
    terms,
    label: formatEndpointLabel(ownTerms, clusterIds, ids, dictionary, clusters),
    getRouteTerms: ({locationHits}) => getTerms(findShortAliases(ids, locationHits, dictionary)),
  };
}

/** Trimmed; a stored filter may hold anything in place of a list. */
export const readTexts = listOf(text());

/** Of terms with one ride form the first, trimmed. */
export function mergeUniqueFreeTextTerms(...lists: (readonly string[])[]): string[] {
  return mergeTerms(lists, new Set());
}

/** All names of the places and of those inside them, and the short aliases that stand for one of them in the offer. */
export function expandStructuredIdsToTerms(
  ids: readonly string[],
  shortAliases: readonly string[],
  dictionary: LocationDictionary,
): string[] {
  return mergeUniqueFreeTextTerms(...ids.map(id => getExpandedTermsForLocationId(id, dictionary)), shortAliases);
}

/** All names of the place and of those inside it. */
export const getExpandedTermsForLocationId = (id: string, dictionary: LocationDictionary): readonly string[] =>
  getExpandedTerms(dictionary)(id);

const getExpandedTerms = remember(new WeakMap<LocationDictionary, (id: string) => readonly string[]>(), dictionary =>
  remember(new Map<string, readonly string[]>(), id => {
    const names = [...expandLocationIdSet([id], dictionary)].map(placeId => {
      const place = dictionary.byId.get(placeId);
      return place ? [place.name, ...place.aliases] : [placeId];
    });
    return mergeTerms(names, SHORT_ALIASES);
  }),
);

function mergeTerms(lists: readonly (readonly string[])[], leftOut: ReadonlySet<string>): string[] {
  const kept = new Map<string, string>();
  for (const term of lists.flat().map(written => written.trim())) {
    const ride = normalizeRideText(term);
    if (ride && !leftOut.has(ride) && !kept.has(ride)) kept.set(ride, term);
  }
  return [...kept.values()];
}

/** Too short to be looked for unless the offer's own places tell what they mean. */
const SHORT_ALIASES: ReadonlySet<string> = new Set('tp tt dh hh th vt hd ct'.split(' '));

/** Those by which the offer names one of the places, in one order for all offers. */
function findShortAliases(
  ids: readonly string[],
  hits: TripSegment['locationHits'],
  dictionary: LocationDictionary,
): string {
  if (ids.length === 0) return '';
  const found = hits.filter(
    hit => SHORT_ALIASES.has(hit.matchedAlias) && dictionary.matchesTarget(hit.locationId, ids),
  );
  return [...new Set(found.map(hit => hit.matchedAlias))].sort().join(' ');
}

/** "Tây Hà Nội / phố cổ / Nội Bài": the clusters, what the driver typed, the places. */
export function formatEndpointLabel(
  terms: readonly string[],
  clusterIds: readonly string[],
  ids: readonly string[],
  dictionary: LocationDictionary,
  clusters: readonly LocationCluster[],
): string {
  const names = clusterIds.map(id => clusters.find(cluster => cluster.id.trim() === id)?.name ?? id);
  const places = ids.length > 0 ? [formatLocationList(ids, dictionary)] : [];
  return [...names, ...terms, ...places].join(' / ') || ANY_PLACE_LABEL;
}

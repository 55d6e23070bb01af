import {listOf, text} from '../../base/guards';
import {remember} from '../../base/remember';
import {DEFAULT_VN_LOCATION_CLUSTERS, type LocationCluster, resolveLocationClusterTerms} from '../places/clusters';
import {getDefaultLocationDictionary, type LocationDictionary} from '../places/location-dictionary';
import {uniqueTerms} from '../places/unique-terms';
import {ANY_PLACE_LABEL, formatLocationLabel, formatLocationList} from './labels';
import type {RouteFilter} from './route-filter';
import {readTypedName} from './typed-names';

/** Where a filter's rides start and end, ready to be compared with offers. */
export interface FilterEndpoints {
  origin: FilterEnd;
  dest: FilterEnd;
}

export interface FilterEnd {
  /** The places that the driver picked, and those that he or one of his clusters calls by their own names. */
  ids: readonly string[];
  clusterIds: readonly string[];
  /** What the driver typed, and the terms of his clusters. */
  terms: readonly string[];
  /** A ride fits that begins or ends in one of these. */
  areas: readonly string[];
  /** Beside a town: they will do, too, unless the ride leads to the town or from it. */
  nearby: readonly string[];
  /** What else to look for in the text of an offer. */
  words: readonly string[];
  /** The terms behind all that the driver calls otherwise than the dictionary does. */
  meanings: ReadonlyMap<string, Meaning>;
  /** For the driver. */
  label: string;
}

interface Meaning {
  term: string;
  /** Elsewhere a word means something else. None: nobody knows where the place lies. */
  around: readonly string[];
}

/** Made once for each filter. */
export const readFilterEndpoints = (
  filter: RouteFilter,
  dictionary: LocationDictionary = getDefaultLocationDictionary(),
  clusters: readonly LocationCluster[] = DEFAULT_VN_LOCATION_CLUSTERS,
): FilterEndpoints => getReader(dictionary)(clusters)(filter);

const getReader = remember(
  new WeakMap<LocationDictionary, (clusters: readonly LocationCluster[]) => EndpointReader>(),
  dictionary =>
    remember(new WeakMap<readonly LocationCluster[], EndpointReader>(), clusters =>
      remember(new WeakMap<RouteFilter, FilterEndpoints>(), filter => {
        const origin = [filter.originIds, filter.originTerms, filter.originClusterIds].map(readTexts);
        const dest = [filter.destIds, filter.destTerms, filter.destClusterIds].map(readTexts);
        const nameEnd = ([ids = [], terms = []]: readonly (readonly string[])[]) =>
          terms[0] ?? (ids[0] ? formatLocationLabel(ids[0], dictionary) : '');
        return {
          origin: compileEnd(origin, nameEnd(dest), dictionary, clusters),
          dest: compileEnd(dest, nameEnd(origin), dictionary, clusters),
        };
      }),
    ),
);

type EndpointReader = (filter: RouteFilter) => FilterEndpoints;

function compileEnd(
  [pickedIds = [], ownTerms = [], clusterIds = []]: readonly (readonly string[])[],
  beside: string,
  dictionary: LocationDictionary,
  clusters: readonly LocationCluster[],
): FilterEnd {
  const terms = mergeUniqueFreeTextTerms(ownTerms, resolveLocationClusterTerms(clusterIds, clusters));
  const named = terms.map(term => ({term, ...readTypedName(term, beside, dictionary)}));
  const areas = [...new Set([...pickedIds, ...named.flatMap(name => name.areas)])];
  const isPlace = (area: string) => pickedIds.includes(area) || dictionary.byId.has(area);
  const meanings = named.flatMap(({term, around, ...name}) =>
    [...name.areas, ...name.nearby, ...name.words].map(key => [key, {term, around}] as const),
  );
  return {
    ids: areas.filter(isPlace),
    clusterIds,
    terms,
    areas,
    nearby: named.flatMap(name => name.nearby),
    words: named.flatMap(name => name.words),
    meanings: new Map(meanings.filter(([key]) => !isPlace(key))),
    label: formatEndpointLabel(ownTerms, clusterIds, pickedIds, dictionary, clusters),
  };
}

/** Trimmed; a stored filter may hold anything in place of a list. Each message asks for the same lists again. */
export const readTexts = (list: unknown): readonly string[] => (Array.isArray(list) ? readList(list) : NO_TEXTS);

const readList = remember(new WeakMap<readonly unknown[], readonly string[]>(), listOf(text()));
const NO_TEXTS: readonly string[] = [];

/** Of terms with one ride form the first, trimmed. */
export const mergeUniqueFreeTextTerms = (...lists: (readonly string[])[]): string[] => uniqueTerms(lists.flat());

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

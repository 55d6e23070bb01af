import {listOf, text} from '../../base/guards';
import {pruneMap, setNewest} from '../../base/newest-last';
import {lastOnly, remember} from '../../base/remember';
import {stripLeadingAdminWord} from '../geo/geo-text';
import {DEFAULT_VN_LOCATION_CLUSTERS, type LocationCluster, resolveLocationClusterTerms} from '../places/clusters';
import {
  expandLocationIdSet,
  getDefaultLocationDictionary,
  type LocationDictionary,
} from '../places/location-dictionary';
import {foldTerm, uniqueTerms} from '../places/unique-terms';
import type {TripSegment} from '../text/trip-segment';
import {ANY_PLACE_LABEL, formatLocationList} from './labels';
import {findLandmark} from './landmark-names';
import {findPlacesNamed, SHORT_ALIASES} from './own-names';
import type {RouteFilter} from './route-filter';
import {expandFreeTextTermVariants} from './term-hits';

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
  /** The terms that are not just a place's own name: the text of an offer tells, too, whether it means them. */
  words: readonly string[];
  /** The terms as areas, for they may be districts or provinces that the dictionary lacks. "Sân bay Vinh" is none. */
  areas: ReadonlySet<string>;
  /** For the driver. */
  label: string;
  /** The terms and all names of the places: what to look for in this offer when the filter is judged by text. */
  getRouteTerms(offer: Pick<TripSegment, 'locationHits'>): readonly string[];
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
    remember(new WeakMap<readonly LocationCluster[], EndpointReader>(), clusters => {
      const readEnd = endReader(dictionary, clusters);
      return remember(new WeakMap<RouteFilter, FilterEndpoints>(), filter => ({
        origin: readEnd(filter.originIds, filter.originTerms, filter.originClusterIds),
        dest: readEnd(filter.destIds, filter.destTerms, filter.destClusterIds),
      }));
    }),
);

type EndpointReader = (filter: RouteFilter) => FilterEndpoints;

/** Copies of a filter, and filters with equal ends, share them: an offer is searched only once for all of these. */
function endReader(dictionary: LocationDictionary, clusters: readonly LocationCluster[]) {
  const ends = new Map<string, FilterEnd>();
  return (...lists: [placeIds: unknown, terms: unknown, clusterIds: unknown]): FilterEnd => {
    const [ids = [], terms = [], clusterIds = []] = lists.map(readTexts);
    const key = JSON.stringify([ids, terms, clusterIds]);
    const end = ends.get(key) ?? compileEnd(ids, terms, clusterIds, dictionary, clusters);
    setNewest(ends, key, end);
    pruneMap(ends, MAX_SHARED_ENDS);
    return end;
  };
}

const MAX_SHARED_ENDS = 200;

function compileEnd(
  pickedIds: readonly string[],
  ownTerms: readonly string[],
  clusterIds: readonly string[],
  dictionary: LocationDictionary,
  clusters: readonly LocationCluster[],
): FilterEnd {
  const terms = mergeUniqueFreeTextTerms(ownTerms, resolveLocationClusterTerms(clusterIds, clusters));
  const named = terms.map(term => findPlacesNamed(term, dictionary));
  const ids = [...new Set([...pickedIds, ...named.flat()])];
  const getTerms = remember(new Map<string, readonly string[]>(), aliases =>
    mergeUniqueFreeTextTerms(terms, expandStructuredIdsToTerms(ids, aliases.split(' '), dictionary)),
  );
  const words = terms.filter((term, i) => named[i]?.length !== 1 || findLandmark(expandFreeTextTermVariants(term)));
  return {
    ids,
    clusterIds,
    terms,
    words,
    areas: new Set(words.map(term => stripLeadingAdminWord(foldTerm(term).ride))),
    label: formatEndpointLabel(ownTerms, clusterIds, pickedIds, dictionary, clusters),
    getRouteTerms: ({locationHits}) => getTerms(findShortAliases(ids, locationHits, dictionary)),
  };
}

/** Trimmed; a stored filter may hold anything in place of a list. Each message asks for the same lists again. */
export const readTexts = (list: unknown): readonly string[] => (Array.isArray(list) ? readList(list) : NO_TEXTS);

const readList = remember(new WeakMap<readonly unknown[], readonly string[]>(), listOf(text()));
const NO_TEXTS: readonly string[] = [];

/** Of terms with one ride form the first, trimmed. */
export const mergeUniqueFreeTextTerms = (...lists: (readonly string[])[]): string[] => uniqueTerms(lists.flat());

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
    const names = [...expandLocationIdSet([id], dictionary)].flatMap(placeId => {
      const place = dictionary.byId.get(placeId);
      return place ? [place.name, ...place.aliases] : [placeId];
    });
    return uniqueTerms(names, SHORT_ALIASES);
  }),
);

/** Those by which the offer names one of the places, in one order for all offers. */
function findShortAliases(
  ids: readonly string[],
  hits: TripSegment['locationHits'],
  dictionary: LocationDictionary,
): string {
  const shortHits = pickShortHits(hits);
  if (ids.length === 0 || shortHits.length === 0) return '';
  const found = shortHits.filter(hit => dictionary.matchesTarget(hit.locationId, ids));
  return [...new Set(found.map(hit => hit.matchedAlias))].sort().join(' ');
}

/** Hardly any offer has one. */
const pickShortHits = remember(lastOnly<TripSegment['locationHits'], TripSegment['locationHits']>(), hits =>
  hits.filter(hit => SHORT_ALIASES.has(hit.matchedAlias)),
);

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

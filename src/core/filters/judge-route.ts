import {lastOnly, remember} from '../../base/remember';
import type {LocationCluster} from '../places/clusters';
import type {LocationDictionary} from '../places/location-dictionary';
import type {TripSegment} from '../text/trip-segment';
import {tellDirections} from '../text/typed-accents';
import {type FilterEnd, type FilterEndpoints, readFilterEndpoints} from './filter-endpoints';
import {matchFreeTextRoute} from './free-text-route';
import {formatLocationLabel} from './labels';
import {describeReverse, formatVetoReasonVi, type Refusal, refuse} from './reject-reasons';
import {evaluateReverseRouteVeto, type ReverseRouteVeto} from './reverse-route';
import type {RouteFilter} from './route-filter';
import {matchOrderedWildcardPattern} from './wildcard-pattern';

export interface RouteMatch {
  baseScore: number;
  /** For the driver. */
  line: string;
  veto: ReverseRouteVeto;
  /** Those of the filter's terms that the offer holds. */
  originTerm?: string | undefined;
  destTerm?: string | undefined;
}

/** Terms and clusters are looked for in the offer's text, places among those that it names. */
export function judgeRoute(
  offer: TripSegment,
  filter: RouteFilter,
  {dict, locationClusters}: {dict: LocationDictionary; locationClusters?: readonly LocationCluster[]},
): RouteMatch | Refusal {
  const endpoints = readFilterEndpoints(filter, dict, locationClusters);
  const ends = [endpoints.origin, endpoints.dest];
  const hasTerms = ends.some(({terms, clusterIds}) => terms.length > 0 || clusterIds.length > 0);
  if (hasTerms) return judgeTerms(offer, filter, endpoints);
  const isVisual = filter.mode === 'visual';
  if (isVisual && ends.every(isAnywhere)) return {baseScore: 35, line: 'Bộ lọc nhận mọi tuyến', veto: NO_VETO};

  const veto = evaluateReverseRouteVeto(offer, filter, dict);
  if (veto.vetoed) return {veto, ...refuse.reverse(formatVetoReasonVi(veto, offer, filter, dict))};
  return {veto, ...(isVisual ? judgePlaces(offer, filter, endpoints, dict) : judgePattern(offer, filter))};
}

export const NO_VETO: ReverseRouteVeto = {vetoed: false, reason: 'NONE', detail: ''};

const isAnywhere = ({ids}: FilterEnd) => ids.length === 0;

function judgeTerms(
  offer: TripSegment,
  {mode, wildcardPattern, antiReverseEnabled}: RouteFilter,
  {origin, dest}: FilterEndpoints,
): RouteMatch | Refusal {
  const originTerms = origin.getRouteTerms(offer);
  const destTerms = dest.getRouteTerms(offer);
  const {text, spaced} = readCues(offer);
  const match = (post: string) => matchFreeTextRoute(post, originTerms, destTerms, antiReverseEnabled);
  const asTyped = match(text);
  const found = spaced !== text && asTyped.reason === 'ROUTE_MISMATCH' ? match(spaced) : asTyped;
  if (found.reason === 'ROUTE_MISMATCH' || isDead(origin) || isDead(dest)) {
    return refuse.route(origin.label, dest.label);
  }

  const hasBothEnds = originTerms.length > 0 && destTerms.length > 0;
  if (!found.matched) {
    const reversedEnd = originTerms.length > 0 ? 'REVERSE_DEST_IS_ORIGIN' : 'REVERSE_ORIGIN_IS_DEST';
    const reason = hasBothEnds ? 'REVERSE_EXACT' : reversedEnd;
    const detail = describeReverse(reason, origin.label, dest.label);
    return {veto: {vetoed: true, reason, detail}, ...refuse.reverse(detail)};
  }
  if (mode === 'advanced' && wildcardPattern && !matchOrderedWildcardPattern(offer.normalizedText, wildcardPattern)) {
    return refuse.pattern(wildcardPattern);
  }

  const {matchedOriginTerm: originTerm, matchedDestTerm: destTerm, reversed} = found;
  const hasTerms = origin.terms.length > 0 || dest.terms.length > 0;
  const oneEnd = originTerm ? `điểm đón ${originTerm}` : `điểm đến ${destTerm}`;
  const route = `tuyến ${originTerm} → ${destTerm}${reversed ? ', chạy ngược chiều' : ''}`;
  return {
    baseScore: hasBothEnds ? 45 : hasTerms ? 40 : 35,
    line: `Khớp ${originTerm && destTerm ? route : oneEnd}`,
    veto: NO_VETO,
    originTerm,
    destTerm,
  };
}

/** The offer, and the same with the blanks that its glued names lack. All filters ask before the next offer comes. */
const readCues = remember(
  lastOnly<TripSegment, {text: string; spaced: string}>(),
  ({normalizedText, rawSegment, locationHits}) => {
    const text = tellDirections(normalizedText, rawSegment);
    const spaced = locationHits
      .filter(({matchedAlias, startIndex, endIndex}) => matchedAlias.length > endIndex - startIndex)
      .reduceRight((rest, hit) => rest.slice(0, hit.startIndex) + hit.matchedAlias + rest.slice(hit.endIndex), text);
    return {text, spaced};
  },
);

/** Its clusters were deleted, and nothing else names a place. */
const isDead = ({ids, clusterIds, terms}: FilterEnd) => clusterIds.length > 0 && terms.length === 0 && ids.length === 0;

function judgePlaces(
  {originId, destId, waypointIds, allLocationIds, isRoundTrip}: TripSegment,
  {allowWaypoints}: RouteFilter,
  {origin, dest}: FilterEndpoints,
  dictionary: LocationDictionary,
): Omit<RouteMatch, 'veto'> | Refusal {
  const label = (id: string | null) => formatLocationLabel(id, dictionary);
  const findIn = ({ids}: FilterEnd, named: readonly (string | null)[]) =>
    named.find(id => id !== null && dictionary.matchesTarget(id, ids));

  const startsRight = isAnywhere(origin) || findIn(origin, [originId]) !== undefined;
  const endsRight = isAnywhere(dest) || findIn(dest, [destId]) !== undefined;
  const fitsBothEnds = startsRight && endsRight;
  const stops = allowWaypoints === true ? waypointIds : [];
  const passedOrigin = isAnywhere(origin) ? undefined : findIn(origin, stops);
  const passedDest = isAnywhere(dest) ? undefined : findIn(dest, stops);
  const fits =
    fitsBothEnds ||
    (startsRight && passedDest) ||
    (passedOrigin && endsRight) ||
    (isRoundTrip && [origin, dest].every(end => isAnywhere(end) || findIn(end, allLocationIds)));
  if (!fits) {
    const offered = originId || destId ? `${label(originId)} → ${label(destId)}` : undefined;
    return refuse.route(origin.label, dest.label, offered);
  }

  const passed = passedDest ?? passedOrigin;
  const route = `${originId ? label(originId) : origin.label} → ${destId ? label(destId) : dest.label}`;
  const how = passed ? `, có đi qua ${label(passed)}` : fitsBothEnds ? ` ${route}` : ', cuốc khứ hồi';
  return {baseScore: fitsBothEnds ? 45 : 35, line: `Khớp tuyến${how}`};
}

function judgePattern({normalizedText}: TripSegment, {wildcardPattern = ''}: RouteFilter) {
  return matchOrderedWildcardPattern(normalizedText, wildcardPattern)
    ? {baseScore: 40, line: `Khớp mẫu nâng cao "${wildcardPattern}"`}
    : refuse.pattern(wildcardPattern);
}

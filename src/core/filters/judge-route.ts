import {lastOnly, remember} from '../../base/remember';
import type {LocationCluster} from '../places/clusters';
import type {LocationDictionary} from '../places/location-dictionary';
import {findTowns, type Town} from '../places/towns';
import {tellsOfRide} from '../text/is-it-a-ride/tells-of-ride';
import type {LocationHit} from '../text/places/location-hits';
import {stripVietnameseDiacritics} from '../text/ride-text';
import {tellDirections} from '../text/spelling/typed-accents';
import type {TripSegment} from '../text/trip-segment';
import {type FilterEnd, type FilterEndpoints, readFilterEndpoints} from './filter-endpoints';
import {findFreeTextRoute} from './free-text-route';
import {formatLocationLabel} from './labels';
import {findLandmark, isNearby} from './landmark-names';
import {findPlacesNamed} from './own-names';
import {describeReverse, formatVetoReasonVi, type Refusal, refuse} from './reject-reasons';
import {evaluateReverseRouteVeto, type ReverseRouteVeto} from './reverse-route';
import type {RouteFilter} from './route-filter';
import {expandFreeTextTermVariants, type FreeTextTermHit, findFreeTextTermHits} from './term-hits';
import {matchOrderedWildcardPattern} from './wildcard-pattern';

export interface RouteMatch {
  baseScore: number;
  /** For the driver. */
  line: string;
  veto: ReverseRouteVeto;
  /** Those of the filter's terms that the offer holds. */
  originTerm?: string | undefined;
  destTerm?: string | undefined;
  /** What the offer has for these. */
  found?: readonly string[] | undefined;
  /** An end may be another place of that name, or no place: the driver is to decide. */
  isUnsure?: boolean;
}

/** Judges by the places that the offer names. Its text is searched only for what the driver calls otherwise. */
export function judgeRoute(
  offer: TripSegment,
  filter: RouteFilter,
  {dict, locationClusters}: {dict: LocationDictionary; locationClusters?: readonly LocationCluster[]},
): RouteMatch | Refusal {
  const endpoints = readFilterEndpoints(filter, dict, locationClusters);
  const route = findRoute(offer, filter, endpoints, dict);
  return 'rejectReason' in route || !hasUnsureEnd(offer, endpoints, dict) ? route : {...route, isUnsure: true};
}

/** "Thắng về Hà Nội" may be a colleague's way home, but not for a filter from Thắng. There are fifty Tân Thanh. */
function hasUnsureEnd(
  {originId, destId, endsOnMap = []}: TripSegment,
  {origin, dest}: FilterEndpoints,
  dict: LocationDictionary,
): boolean {
  const isOneOfMany = (name: string) => (originId === null || destId === null) && findTowns(name, dict).length > 1;
  const isNamed = (name: string) => origin.areas.has(name) || dest.areas.has(name);
  return endsOnMap.map(stripVietnameseDiacritics).some(name => !isNamed(name) || isOneOfMany(name));
}

function findRoute(
  offer: TripSegment,
  filter: RouteFilter,
  endpoints: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  const {origin, dest} = endpoints;
  if (isDead(origin) || isDead(dest)) return refuse.route(origin.label, dest.label);
  if (filter.mode !== 'visual') {
    const hasTerms = origin.terms.length > 0 || dest.terms.length > 0;
    return hasTerms ? judgeTerms(offer, filter, endpoints, dict) : judgePattern(offer, filter, endpoints, dict);
  }

  const byPlaces = judgePlaces(offer, filter, endpoints, dict);
  const isSearched = 'rejectReason' in byPlaces && (holdsWord(offer, origin) || holdsWord(offer, dest));
  const route = isSearched ? judgeTerms(offer, filter, endpoints, dict) : byPlaces;
  const isTalk = !('rejectReason' in route) && !tellsOfRide(offer, route.found ?? []);
  return isTalk ? refuse.noise(null) : route;
}

export const NO_VETO: ReverseRouteVeto = {vetoed: false, reason: 'NONE', detail: ''};

/** An end is dead when its clusters were deleted, and nothing else names a place. */
const isDead = ({ids, clusterIds, terms}: FilterEnd) => clusterIds.length > 0 && terms.length === 0 && ids.length === 0;

const holdsWord = (offer: TripSegment, {words}: FilterEnd) =>
  words.length > 0 && findFreeTextTermHits(readCues(offer).either, words).length > 0;

function judgeTerms(
  offer: TripSegment,
  {mode, wildcardPattern, antiReverseEnabled}: RouteFilter,
  {origin, dest}: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  const originTerms = origin.getRouteTerms(offer);
  const destTerms = dest.getRouteTerms(offer);
  const {typed, spaced} = readCues(offer);
  const isOneWay = antiReverseEnabled === true && !offer.isRoundTrip;
  const search = ({text, places}: WrittenOffer) =>
    findFreeTextRoute(text, originTerms, destTerms, antiReverseEnabled, {
      isRoundTrip: offer.isRoundTrip,
      mayMean: (side, hit) => mayMean(side, hit, places, offer, isOneWay, dict),
      findSpots: side => findSpotsIn(side === 'origin' ? origin : dest, places, dict),
    });
  const asTyped = search(typed);
  const {match: route, found} = spaced && asTyped.match.reason === 'ROUTE_MISMATCH' ? search(spaced) : asTyped;
  if (route.reason === 'ROUTE_MISMATCH') return refuse.route(origin.label, dest.label);

  const hasBothEnds = originTerms.length > 0 && destTerms.length > 0;
  if (!route.matched) {
    const reversedEnd = originTerms.length > 0 ? 'REVERSE_DEST_IS_ORIGIN' : 'REVERSE_ORIGIN_IS_DEST';
    const reason = hasBothEnds ? 'REVERSE_EXACT' : reversedEnd;
    const detail = describeReverse(reason, origin.label, dest.label);
    return refuse.reverse(detail, {vetoed: true, reason, detail});
  }
  if (mode === 'advanced' && wildcardPattern && !matchOrderedWildcardPattern(offer.normalizedText, wildcardPattern)) {
    return refuse.pattern(wildcardPattern);
  }

  const {matchedOriginTerm, matchedDestTerm, reversed} = route;
  const [originTerm, destTerm] = [nameEnd(matchedOriginTerm, origin, offer), nameEnd(matchedDestTerm, dest, offer)];
  const oneEnd = originTerm ? `điểm đón ${originTerm}` : `điểm đến ${destTerm}`;
  const bothEnds = `tuyến ${originTerm} → ${destTerm}${reversed ? ', chạy ngược chiều' : ''}`;
  return {
    baseScore: hasBothEnds ? 45 : 40,
    line: `Khớp ${originTerm && destTerm ? bothEnds : oneEnd}`,
    veto: NO_VETO,
    originTerm,
    destTerm,
    found,
  };
}

/** Streets and quarters that lie in a place of the filter: "Kiến An" for "Hải Phòng". */
const findSpotsIn = ({ids}: FilterEnd, places: WrittenOffer['places'], dict: LocationDictionary): FreeTextTermHit[] =>
  places.flatMap(({spot, locationId, matchedAlias, startIndex, endIndex}) =>
    spot && dict.matchesTarget(locationId, ids) ? {rawTerm: matchedAlias, start: startIndex, end: endIndex} : [],
  );

/** Whether words of an offer may name that end of the ride, by what else it tells of its places. */
function mayMean(
  side: 'origin' | 'dest',
  {rawTerm, start, end}: FreeTextTermHit,
  places: WrittenOffer['places'],
  {originId, destId}: TripSegment,
  isOneWay: boolean,
  dict: LocationDictionary,
): boolean {
  const named = places.filter(place => place.startIndex < end && start < place.endIndex);
  // "Bãi Cháy" in "Nội Bài chạy"
  if (named.some(place => (place.startIndex - start) * (place.endIndex - end) > 0)) return false;
  const [ownId, otherId] = side === 'origin' ? [originId, destId] : [destId, originId];
  if (ownId === null) return true;
  const landmark = named.every(({spot}) => spot) && findLandmark(expandFreeTextTermVariants(rawTerm));
  if (landmark) return isNearby(landmark.spots, ownId);
  // A mere "sân bay" is the airport that the offer names elsewhere.
  const ids = named.length > 0 ? named.map(({locationId}) => locationId) : findPlacesNamed(rawTerm, dict);
  return !isOneWay || ids.includes(ownId) || otherId === null || !ids.includes(otherId);
}

/** As the driver calls it. Where the offer has another name of the place, in full: "Sân bay Nội Bài" for "nb". */
function nameEnd(term: string | undefined, {terms}: FilterEnd, {locationHits}: TripSegment): string | undefined {
  if (term === undefined || terms.includes(term)) return term;
  return locationHits.find(({matchedAlias}) => matchedAlias === term)?.canonicalName ?? term;
}

/** The text of an offer, and where its places stand in it. */
interface WrittenOffer {
  text: string;
  places: readonly Pick<LocationHit, 'locationId' | 'spot' | 'matchedAlias' | 'startIndex' | 'endIndex'>[];
}

/** The offer, and the same with its glued names written apart. All filters ask before the next offer comes. */
const readCues = remember(
  lastOnly<TripSegment, {typed: WrittenOffer; spaced?: WrittenOffer; either: string}>(),
  ({normalizedText, rawSegment, locationHits}) => {
    const typed = {text: tellDirections(normalizedText, rawSegment), places: locationHits};
    if (locationHits.every(isSpaced)) return {typed, either: typed.text};
    const spaced = addBlanks(typed.text, locationHits);
    return {typed, spaced, either: `${typed.text}\n${spaced.text}`};
  },
);

const isSpaced = ({matchedAlias, startIndex, endIndex}: LocationHit) => matchedAlias.length === endIndex - startIndex;

function addBlanks(text: string, hits: readonly LocationHit[]): WrittenOffer {
  let [spaced, readTo] = ['', 0];
  const places = hits.map(hit => {
    spaced += text.slice(readTo, hit.startIndex);
    const startIndex = spaced.length;
    spaced += isSpaced(hit) ? text.slice(hit.startIndex, hit.endIndex) : hit.matchedAlias;
    readTo = hit.endIndex;
    return {...hit, startIndex, endIndex: spaced.length};
  });
  return {text: spaced + text.slice(readTo), places};
}

function judgePlaces(
  offer: TripSegment,
  filter: RouteFilter,
  endpoints: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  const {origin, dest} = endpoints;
  if (isAnywhere(origin) && isAnywhere(dest)) return {baseScore: 35, line: 'Bộ lọc nhận mọi tuyến', veto: NO_VETO};
  const veto = findVeto(offer, filter, endpoints, dict);
  if (veto.vetoed) return refuse.reverse(formatVetoReasonVi(veto, offer, endpoints, dict), veto);

  const {originId, destId, originSpot, destSpot, waypointIds, allLocationIds, isRoundTrip} = offer;
  const label = (id: string | null) => formatLocationLabel(id, dict);
  const findIn = ({ids}: FilterEnd, named: readonly (string | null)[]) =>
    ids.length > 0 ? named.find(id => id !== null && dict.matchesTarget(id, ids)) : undefined;

  const fitsEnd = (end: FilterEnd, id: string | null, spot?: string) =>
    isAnywhere(end) || findIn(end, [id]) !== undefined || (spot !== undefined && isTownIn(end, id, spot, dict));
  const startsRight = fitsEnd(origin, originId, originSpot);
  const endsRight = fitsEnd(dest, destId, destSpot);
  const fitsBothEnds = startsRight && endsRight;
  const stops = filter.allowWaypoints === true ? waypointIds : [];
  const passedOrigin = findIn(origin, stops);
  const passedDest = findIn(dest, stops);
  const fits =
    fitsBothEnds ||
    (startsRight && passedDest) ||
    (passedOrigin && endsRight) ||
    (isRoundTrip && [origin, dest].every(end => isAnywhere(end) || findIn(end, allLocationIds)));
  if (!fits) {
    const offered = originId || destId ? `${label(originId)} → ${label(destId)}` : undefined;
    return refuse.route(origin.label, dest.label, offered, veto);
  }

  const passed = passedDest ?? passedOrigin;
  const route = `${originId ? label(originId) : origin.label} → ${destId ? label(destId) : dest.label}`;
  const how = passed ? `, có đi qua ${label(passed)}` : fitsBothEnds ? ` ${route}` : ', cuốc khứ hồi';
  return {baseScore: fitsBothEnds ? 45 : 35, line: `Khớp tuyến${how}`, veto};
}

/**
 * Drivers also pick districts that only the map has: "Kép" lies in Lạng Giang. And of the many villages that are called "Tân
 * Thanh", the one in the driver's province matters to him.
 */
function isTownIn({ids, areas}: FilterEnd, id: string | null, spot: string, dict: LocationDictionary): boolean {
  const namesakes = findTowns(stripVietnameseDiacritics(spot), dict).filter(
    ({name, locationId}) => name === spot && (id === null || id === locationId),
  );
  const isMeant = ({locationId, areas: around}: Town) =>
    around.some(area => areas.has(area)) || (ids.length > 0 && locationId && dict.matchesTarget(locationId, ids));
  return namesakes.some(isMeant);
}

const isAnywhere = ({ids, terms}: FilterEnd) => ids.length === 0 && terms.length === 0;

/** The places of a keyword filter only tell which rides run backwards. */
function judgePattern(
  offer: TripSegment,
  filter: RouteFilter,
  endpoints: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  const veto = findVeto(offer, filter, endpoints, dict);
  if (veto.vetoed) return refuse.reverse(formatVetoReasonVi(veto, offer, endpoints, dict), veto);
  const {wildcardPattern: pattern = ''} = filter;
  return matchOrderedWildcardPattern(offer.normalizedText, pattern)
    ? {baseScore: 40, line: `Khớp mẫu nâng cao "${pattern}"`, veto}
    : refuse.pattern(pattern, veto);
}

const findVeto = (
  offer: TripSegment,
  {antiReverseEnabled}: RouteFilter,
  {origin, dest}: FilterEndpoints,
  dict: LocationDictionary,
) => evaluateReverseRouteVeto(offer, {antiReverseEnabled, originIds: origin.ids, destIds: dest.ids}, dict);

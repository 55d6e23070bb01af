/*
 * Decides whether an offer fits a driver's route filter and answers with a RouteMatch or a
 * Refusal, told apart by the key 'rejectReason'. judgeRoute resolves the filter's ends, findRoute
 * picks the way of judging, and a match with a doubtful end is then marked unsure. A visual filter
 * is judged by places first and by text only after a refusal; in other modes typed terms lead to
 * the text and their absence to the wildcard pattern. These ways share the OfferRoute that
 * findRoute reads, and readCues keeps the searched text of the latest offer from one filter to the
 * next.
 */
import {lastOnly, remember} from '../../base/remember';
import {stripLeadingAdminWord} from '../geo/geo-text';
import type {LocationCluster} from '../places/clusters';
import type {LocationDictionary} from '../places/location-dictionary';
import {getNamedSpots} from '../places/more-names';
import {findTowns} from '../places/towns';
import {foldTerm} from '../places/unique-terms';
import {tellsOfRide} from '../text/is-it-a-ride/tells-of-ride';
import type {LocationHit} from '../text/places/location-hits';
import {isCount, type SearchedOffer, searchOffer} from '../text/places/place-context';
import {namesPlace} from '../text/places/spots';
import {stripVietnameseDiacritics} from '../text/ride-text';
import {isTypedAs, TYPED_ACCENT, tellDirections} from '../text/spelling/typed-accents';
import type {TripSegment} from '../text/trip-segment';
import {type FilterEnd, type FilterEndpoints, readFilterEndpoints} from './filter-endpoints';
import {ANYWHERE, findFreeTextRoute, type RouteEnd} from './free-text-route';
import {formatLocationLabel} from './labels';
import {type Areas, type OfferRoute, readOfferRoute} from './offer-route';
import {describeReverse, formatVetoReasonVi, type Refusal, refuse} from './reject-reasons';
import {evaluateReverseRouteVeto, type ReverseRouteVeto} from './reverse-route';
import type {RouteFilter} from './route-filter';
import {type FreeTextTermHit, findFreeTextTermHits} from './term-hits';
import {matchOrderedWildcardPattern} from './wildcard-pattern';

/**
 * A Refusal has 'rejectReason' and this has not, which is how callers here tell the two apart, so
 * a field of that name must not be added.
 */
export interface RouteMatch {
  /**
   * 45 for a route with both ends, 40 for a single typed end or a pattern, 35 for a filter that
   * takes everything or a chosen route that fits only by a stop or a round trip.
   */
  baseScore: number;
  /** For the driver. */
  line: string;
  /**
   * A match by places or by pattern carries the verdict that findVeto gave; a match by text
   * carries NO_VETO, as findFreeTextRoute has judged the direction itself.
   */
  veto: ReverseRouteVeto;
  /** Those of the filter's terms that the offer holds. */
  originTerm?: string | undefined;
  destTerm?: string | undefined;
  /** What the offer has for these. */
  found?: readonly string[] | undefined;
  /** An end may be another place of that name, or no place: the driver is to decide. */
  isUnsure?: boolean;
}

/** Judges by the places that the offer names. Its text is searched only for names that its reader doesn't know. */
export function judgeRoute(
  offer: TripSegment,
  filter: RouteFilter,
  {dict, locationClusters}: {dict: LocationDictionary; locationClusters?: readonly LocationCluster[]},
): RouteMatch | Refusal {
  // Resolved once here, because both the route and the doubt about its ends are judged by the same
  // ends.
  const endpoints = readFilterEndpoints(filter, dict, locationClusters);
  const route = findRoute(offer, filter, endpoints, dict);
  // Only a match can be unsure. Where no doubt is found here the route is passed on as it is, so
  // an isUnsure that judgePlaces has set survives.
  return 'rejectReason' in route || !hasUnsureEnd(offer, endpoints, dict, route.found)
    ? route
    : {...route, isUnsure: true};
}

/**
 * "Thắng về Hà Nội" may be a colleague's way home, but not for a filter from Thắng. There are fifty Tân Thanh, and Him Lam
 * is a ward in one town and an estate in another.
 */
function hasUnsureEnd(
  {originId, destId, endsOnMap = [], locationHits}: TripSegment,
  {origin, dest}: FilterEndpoints,
  dict: LocationDictionary,
  found: readonly string[] = [],
): boolean {
  // With both ends understood, a name that several towns share raises no doubt; with one end
  // missing it does.
  const isHalfKnown = originId === null || destId === null;
  const isSpot = (name: string) => getNamedSpots().has(name);
  const isOneOfMany = (name: string) => isSpot(name) || (isHalfKnown && findTowns(name, dict).length > 1);
  // The filter's terms are folded and lose their leading admin word, so that they compare with
  // names that have lost their accents.
  const isNamed = (name: string) =>
    [...origin.terms, ...dest.terms].some(term => stripLeadingAdminWord(foldTerm(term).ride) === name);
  /** Without accents the reader doesn't look for villages: "cong hoa di vung tau". */
  const mayBeVillage = (name: string) =>
    isSpot(name) &&
    findTowns(name, dict)[0]?.level === 'commune' &&
    locationHits.every(({matchedAlias}) => matchedAlias !== name);
  // A name from endsOnMap is doubtful when the filter doesn't name it, and also when it does but
  // the name is a known spot or, for a half-known offer, fits several towns. The terms found in
  // the text count only for a half-known offer.
  return (
    endsOnMap.map(stripVietnameseDiacritics).some(name => !isNamed(name) || isOneOfMany(name)) ||
    (isHalfKnown && found.some(mayBeVillage))
  );
}

/**
 * Checks for dead ends first, then chooses the judge by the filter's mode and by whether terms
 * were typed.
 */
function findRoute(
  offer: TripSegment,
  filter: RouteFilter,
  endpoints: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  const {origin, dest} = endpoints;
  // This must come before any judging: a dead end has neither ids nor terms, so isAnywhere would
  // take it for an open end and let every place through.
  if (isDead(origin) || isDead(dest)) return refuse.route(origin.label, dest.label);
  const way = readOfferRoute(offer, dict);
  if (filter.mode !== 'visual') {
    return isTyped(endpoints)
      ? judgeText(offer, way, filter, endpoints)
      : judgePattern(offer, way, filter, endpoints, dict);
  }

  const byPlaces = judgePlaces(offer, way, filter, endpoints, dict);
  // findVeto and the text search treat direction differently, so a typed filter that accepts the
  // way back gets a second try by text even when none of its words is found.
  const takesWayBack = !filter.antiReverseEnabled && isTyped(endpoints);
  // A match by places stands. After a refusal the text is searched if the way back is welcome or
  // if either end has a word in the offer that its reader left over.
  const isSearched =
    'rejectReason' in byPlaces && (takesWayBack || [origin, dest].some(end => findWords(offer, way, end).length > 0));
  // The verdict by text replaces the refusal by places altogether, reason included.
  const route = isSearched ? judgeText(offer, way, filter, endpoints) : byPlaces;
  // Even a fitting route is refused as noise when the text doesn't tell of a ride. A match by
  // places has no found terms, so an empty list goes in for it.
  const isTalk = !('rejectReason' in route) && !tellsOfRide(offer, route.found ?? []);
  return isTalk ? refuse.noise(null) : route;
}

export const NO_VETO: ReverseRouteVeto = {vetoed: false, reason: 'NONE', detail: ''};

/** An end is dead when its clusters were deleted, and nothing else names a place. */
const isDead = ({ids, clusterIds, terms}: FilterEnd) => clusterIds.length > 0 && terms.length === 0 && ids.length === 0;

/**
 * Looks at ids and terms but not at clusterIds, and so is also true of a dead end; findRoute has
 * sorted those out by then.
 */
const isAnywhere = ({ids, terms}: FilterEnd) => ids.length === 0 && terms.length === 0;

const isTyped = ({origin, dest}: FilterEndpoints) => origin.terms.length > 0 || dest.terms.length > 0;

/**
 * Direction is judged before fit: a vetoed ride is refused as reversed, even if its stops would
 * have fitted.
 */
function judgePlaces(
  offer: TripSegment,
  way: OfferRoute,
  filter: RouteFilter,
  endpoints: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  const {origin, dest} = endpoints;
  if (isAnywhere(origin) && isAnywhere(dest)) return {baseScore: 35, line: 'Bộ lọc nhận mọi tuyến', veto: NO_VETO};
  const veto = findVeto(offer, way, filter, endpoints);
  if (veto.vetoed) return refuse.reverse(formatVetoReasonVi(veto, offer, endpoints, dict), veto);

  const {originId, destId, isRoundTrip} = offer;
  const label = (id: string | null) => formatLocationLabel(id, dict);
  // Tries the end's own areas, then those nearby, and last the offer's main town for that end. The
  // order matters, since the area found picks the term shown to the driver and may make the match
  // unsure.
  const findEnd = ({areas, nearby}: FilterEnd, own: Areas, mainTown?: string) =>
    findArea(areas, own) ?? findArea(nearby, own) ?? areas.find(area => area === mainTown);
  const [startTown, endTown] = way.mainTowns;
  const [start, end] = [findEnd(origin, way.origin, startTown), findEnd(dest, way.dest, endTown)];
  // An open end is right whatever the offer says, even where the offer's own end is unknown.
  const [startsRight, endsRight] = [isAnywhere(origin) || start !== undefined, isAnywhere(dest) || end !== undefined];
  const fitsBothEnds = startsRight && endsRight;
  // Without allowWaypoints the list is empty, so neither end can be met by a stop.
  const stops = filter.allowWaypoints === true ? [...way.stops] : [];
  // Takes the first stop in the wanted area and tells it by the driver's own term if that area has
  // one, else by the stop's label.
  const findStop = ({areas: wanted, meanings}: FilterEnd) =>
    stops.flatMap(([id, areas]) => {
      const area = findArea(wanted, areas);
      return area === undefined ? [] : (meanings.get(area)?.term ?? label(id));
    })[0];
  const [passedOrigin, passedDest] = [findStop(origin), findStop(dest)];
  // Asks only whether the offer names the place somewhere, in whatever position; enough for a
  // round trip, which runs both ways.
  const isNamed = (end: FilterEnd) => isAnywhere(end) || way.places.some(({areas}) => findArea(end.areas, areas));
  // At least one end must fit at its own place unless it is a round trip: two ends that are both
  // mere stops don't make a match.
  const fits =
    fitsBothEnds ||
    (startsRight && passedDest) ||
    (passedOrigin && endsRight) ||
    (isRoundTrip && isNamed(origin) && isNamed(dest));
  if (!fits) {
    const offered = originId || destId ? `${label(originId)} → ${label(destId)}` : undefined;
    return refuse.route(origin.label, dest.label, offered, veto);
  }

  const originTerm = origin.meanings.get(start ?? '')?.term;
  const destTerm = dest.meanings.get(end ?? '')?.term;
  const from = originTerm ?? (originId ? label(originId) : origin.label);
  const to = destTerm ?? (destId ? label(destId) : dest.label);
  // If both ends are passed on the way, the line names only the destination.
  const passed = passedDest ?? passedOrigin;
  // A single end is told as such only for typed terms. A chosen filter with one open end is told
  // as a full route and scores 45.
  const hasOneEnd = isTyped(endpoints) && (isAnywhere(origin) || isAnywhere(dest));
  const oneEnd = isAnywhere(dest) ? `điểm đón ${from}` : `điểm đến ${to}`;
  const ends = hasOneEnd ? oneEnd : `tuyến ${from} → ${to}`;
  const how = passed ? `tuyến, có đi qua ${passed}` : fitsBothEnds ? ends : 'tuyến, cuốc khứ hồi';
  const baseScore = hasOneEnd ? 40 : fitsBothEnds || isTyped(endpoints) ? 45 : 35;
  // An end that equals the offer's main town may have matched by that last resort of findEnd, so
  // the driver is to decide.
  const isUnsure = (start !== undefined && start === startTown) || (end !== undefined && end === endTown);
  return {baseScore, line: `Khớp ${how}`, veto, originTerm, destTerm, isUnsure};
}

/** The first of a filter's areas that a place is or lies in. */
const findArea = (wanted: readonly string[], areas: Areas) => wanted.find(area => areas.has(area));

/** The places of a keyword filter only tell which rides run backwards. */
function judgePattern(
  offer: TripSegment,
  way: OfferRoute,
  filter: RouteFilter,
  endpoints: FilterEndpoints,
  dict: LocationDictionary,
): RouteMatch | Refusal {
  // The veto goes first, so a ride that runs backwards is refused even if its text fits the
  // pattern.
  const veto = findVeto(offer, way, filter, endpoints);
  if (veto.vetoed) return refuse.reverse(formatVetoReasonVi(veto, offer, endpoints, dict), veto);
  const {wildcardPattern: pattern = ''} = filter;
  return matchOrderedWildcardPattern(offer.normalizedText, pattern)
    ? {baseScore: 40, line: `Khớp mẫu nâng cao "${pattern}"`, veto}
    : refuse.pattern(pattern, veto);
}

function findVeto(
  {isRoundTrip}: TripSegment,
  way: OfferRoute,
  {antiReverseEnabled}: RouteFilter,
  {origin, dest}: FilterEndpoints,
): ReverseRouteVeto {
  // The first area of each set stands for the whole end; an empty set gives null, an end that is
  // not known.
  const [[originId = null], [destId = null]] = [way.origin, way.dest];
  // Leads the id back to its full set of areas, so that a wanted area that merely contains the
  // place counts too. If both ends have one id, the origin's set is used.
  const matchesTarget = (id: string, wanted: readonly string[]) =>
    findArea(wanted, id === originId ? way.origin : way.dest) !== undefined;
  const wanted = {antiReverseEnabled, originIds: origin.areas, destIds: dest.areas};
  return evaluateReverseRouteVeto({originId, destId, isRoundTrip}, wanted, {matchesTarget});
}

/**
 * Finds each end in the text on its own and leaves the order of the two to findFreeTextRoute.
 */
function judgeText(
  offer: TripSegment,
  way: OfferRoute,
  {mode, wildcardPattern, antiReverseEnabled}: RouteFilter,
  {origin, dest}: FilterEndpoints,
): RouteMatch | Refusal {
  const {isRoundTrip} = offer;
  // Each end is checked against the offer's areas at the same end, which findEnds needs to tell
  // places of one name apart.
  const [origins, dests] = [findEnds(offer, way, origin, way.origin), findEnds(offer, way, dest, way.dest)];
  const {match: route, found} = findFreeTextRoute(readCues(offer).text, origins, dests, {
    antiReverseEnabled,
    isRoundTrip,
  });
  if (route.reason === 'ROUTE_MISMATCH') return refuse.route(origin.label, dest.label);

  const hasBothEnds = !isAnywhere(origin) && !isAnywhere(dest);
  // Mismatches have returned above, so what is still unmatched here runs the wrong way. The reason
  // then depends on which ends the filter has.
  if (!route.matched) {
    const reversedEnd = isAnywhere(origin) ? 'REVERSE_ORIGIN_IS_DEST' : 'REVERSE_DEST_IS_ORIGIN';
    const reason = hasBothEnds ? 'REVERSE_EXACT' : reversedEnd;
    const detail = describeReverse(reason, origin.label, dest.label);
    return refuse.reverse(detail, {vetoed: true, reason, detail});
  }
  // In advanced mode the pattern is a further condition on top of the terms, but an empty one is
  // no condition.
  if (mode === 'advanced' && wildcardPattern && !matchOrderedWildcardPattern(offer.normalizedText, wildcardPattern)) {
    return refuse.pattern(wildcardPattern);
  }

  const {matchedOriginTerm: originTerm, matchedDestTerm: destTerm, reversed} = route;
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

/** Where the text of an offer names an end of a filter, by a place or by words that only the driver knows. */
function findEnds(offer: TripSegment, way: OfferRoute, end: FilterEnd, own: Areas): readonly RouteEnd[] {
  // Keeps an open end apart from an end that was searched for and not found, which gives an empty
  // list.
  if (isAnywhere(end)) return ANYWHERE;
  // Places come with their span in the text, so that they can be put in order with the words
  // below. The driver's own term is preferred to the canonical name.
  const named = way.places.flatMap(({areas, canonicalName, startIndex, endIndex}) => {
    const area = findArea(end.areas, areas);
    const rawTerm = end.meanings.get(area ?? '')?.term ?? canonicalName;
    return area === undefined ? [] : {rawTerm, start: startIndex, end: endIndex};
  });
  // A word that may mean several places counts only if the offer doesn't contradict where the
  // driver's place lies.
  const words = findWords(offer, way, end).flatMap(({rawTerm: word, ...hit}) => {
    const {term = word, around = []} = end.meanings.get(word) ?? {};
    // The place must start one or two characters after the word. In "vinh linh quang tri" the word
    // "vinh" ends at 4, so 5 or 6 would do, but "quang tri" starts at 10.
    const isBehind = ({startIndex}: LocationHit) => startIndex > hit.end && startIndex <= hit.end + 2;
    /** "vinh linh quang tri" is no Vinh. */
    const isAddress = () => way.places.some(place => isBehind(place) && findArea(around, place.areas));
    /** Of "Tân Phú Đông" only Tân Phú was read, which lies elsewhere. */
    const isHalfRead = () =>
      way.places.some(
        ({startIndex, endIndex, areas}) =>
          hit.start <= startIndex && endIndex <= hit.end && [...own].every(area => areas.has(area)),
      );
    // Without surroundings, or with an end that the offer leaves unknown, nothing speaks against
    // the word. Otherwise one of the three checks must support it.
    const isThere = around.length === 0 || own.size === 0 || findArea(around, own) || isAddress() || isHalfRead();
    return isThere ? {rawTerm: term, ...hit} : [];
  });
  // Places and words were gathered separately, so only this sort brings them into the order of the
  // text.
  return [...named, ...words].sort((a, b) => a.start - b.start);
}

/** Words of an offer that its reader has not understood. */
function findWords(offer: TripSegment, {places}: OfferRoute, {words, meanings}: FilterEnd): FreeTextTermHit[] {
  if (words.length === 0) return [];
  const searched = readCues(offer);
  const {text} = searched;
  // Accents count only if the name folds to just what was found and has a telling accent itself;
  // then the raw text must have it typed that way.
  const isSpelled = (name: string, found: string) =>
    foldTerm(name).ride !== found || !TYPED_ACCENT.test(name) || isTypedAs(name, offer.rawSegment);
  return findFreeTextTermHits(text, words).filter(({rawTerm, start, end}) => {
    // False only for a term whose meaning has an empty list of surroundings. A term without any
    // meaning gives undefined here and so counts as known.
    const isKnown = meanings.get(rawTerm)?.around.length !== 0;
    if (isKnown && !isSpelled(rawTerm, text.slice(start, end))) return false; // "Nhà bé"
    const span = {startIndex: start, endIndex: end};
    if (!namesPlace(searched, span)) return false; // "Anh Tố Hữu"
    // The name may have swallowed the number of passengers, so a final digit that is a count rules
    // out the hit.
    if (/ \d$/.test(text.slice(start, end)) && isCount(searched, span)) return false; // "Ocean Park 2 khách"
    return places.every(({startIndex, endIndex}) => {
      // Ends are exclusive, so spans that only touch don't overlap.
      if (endIndex <= start || end <= startIndex) return true;
      // "Samsung" in "Samsung Thái Nguyên", but not "Bãi Cháy" in "Nội Bài chạy".
      const isWhole = (startIndex - start) * (endIndex - end) <= 0;
      // The product is above 0 when the spans merely cross: "noi bai" at 0–7 and "bai chay" at
      // 4–12 give -4 × -5 = 20. If one holds the other, a known term must also be longer than the
      // place, as "tan phu dong" is than "tan phu".
      return isWhole && (!isKnown || endIndex - startIndex < end - start);
    });
  });
}

/** All filters ask before the next offer comes. */
const readCues = remember(lastOnly<TripSegment, SearchedOffer>(), ({normalizedText, rawSegment}) =>
  searchOffer(tellDirections(normalizedText, rawSegment), rawSegment),
);

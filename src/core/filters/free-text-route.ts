import {lastOnly, remember} from '../../base/remember';
import {normalizeRideText} from '../text/ride-text';
import {
  CUE_FROM,
  CUE_GO,
  CUE_NONE,
  CUE_TO,
  classifyClauseRole,
  firstClauseAfterSlice,
  hasSubstantiveLocationText,
  scanFreeTextDirectionalCues,
} from './direction-cues';
import {type FreeTextTermHit, findFreeTextTermHits, getRawTerms} from './term-hits';

/** Whether a post runs along a route whose ends are named by terms. */
export interface FreeTextRouteMatch {
  matched: boolean;
  /** The places are there, but the ride goes the other way. */
  reversed: boolean;
  /** Absent on a match. */
  reason?: 'ROUTE_MISMATCH' | 'REVERSE_ROUTE_VETO';
  /** The terms that decided, as the driver wrote them. */
  matchedOriginTerm?: string;
  matchedDestTerm?: string;
}

/** An end without terms may be anywhere. */
export const matchFreeTextRoute = (
  postText: string,
  originTerms: readonly string[],
  destTerms: readonly string[],
  antiReverseEnabled = false,
): FreeTextRouteMatch => findFreeTextRoute(postText, originTerms, destTerms, antiReverseEnabled).match;

/**
 * The same where more is known of the post. What a list finds in it is remembered under the list itself, so hand over the
 * same list again, not a copy.
 */
export function findFreeTextRoute(
  postText: string,
  originTerms: readonly string[],
  destTerms: readonly string[],
  antiReverseEnabled = false,
  {isRoundTrip = false, mayMean = () => true, findSpots = () => []}: KnownOffer = {},
): FoundRoute {
  const post = readPost(postText);
  const findEnds = (side: 'origin' | 'dest', terms: readonly string[]) => {
    const ends = post.findEnds(terms);
    return ends.length > 0 ? ends : findSpots(side);
  };
  const origins = findEnds('origin', originTerms);
  const dests = origins.length > 0 ? findEnds('dest', destTerms) : [];
  const routes = origins.flatMap(origin =>
    dests.flatMap(dest => (origin && dest && overlap(origin, dest) ? [] : [{origin, dest}])),
  );
  const [first] = routes;
  if (!first) return NO_ROUTE;

  const isAnyDirection = isRoundTrip || post.isRoundTrip || !(antiReverseEnabled || (first.origin && first.dest));
  const isForward = (route: Route) => isAnyDirection || runsForward(post, route);
  const isMeant = ({origin, dest}: Route) => (!origin || mayMean('origin', origin)) && (!dest || mayMean('dest', dest));
  const forward = routes.find(route => isForward(route) && isMeant(route));
  if (!forward && routes.some(isForward)) return NO_ROUTE;
  const {origin, dest} = forward ?? first;
  return {
    match: {
      matched: !!forward || !antiReverseEnabled,
      reversed: !forward,
      ...(!forward && antiReverseEnabled && {reason: 'REVERSE_ROUTE_VETO' as const}),
      ...(origin && {matchedOriginTerm: origin.rawTerm}),
      ...(dest && {matchedDestTerm: dest.rawTerm}),
    },
    found: [origin, dest].flatMap(end => (end ? post.text.slice(end.start, end.end) : [])),
  };
}

interface FoundRoute {
  match: FreeTextRouteMatch;
  /** The words of the post that stand for its ends. */
  found: string[];
}

/** What is known of the ride and of the places that the post names. */
interface KnownOffer {
  isRoundTrip?: boolean;
  mayMean?: (side: 'origin' | 'dest', hit: FreeTextTermHit) => boolean;
  /** Asked where the post has none of the terms: other words of it that name that end. */
  findSpots?: (side: 'origin' | 'dest') => readonly FreeTextTermHit[];
}

const NO_ROUTE: FoundRoute = {match: {matched: false, reversed: false, reason: 'ROUTE_MISMATCH'}, found: []};

/** The post at hand: all filters are asked about it before the next one comes. */
interface Post {
  text: string;
  isRoundTrip: boolean;
  /** Where the route may start or end. */
  findEnds(terms: readonly string[]): readonly RouteEnd[];
  /** By where the ends stand: many filters find the same places. */
  directions: Map<string, boolean>;
}

/** Undefined: anywhere. */
type RouteEnd = FreeTextTermHit | undefined;

interface Route {
  origin: RouteEnd;
  dest: RouteEnd;
}

const readPost = remember(lastOnly<string, Post>(), postText => {
  const text = normalizeRideText(postText);
  return {
    text,
    isRoundTrip: ROUND_TRIP.test(text),
    findEnds: remember(new Map<readonly string[], readonly RouteEnd[]>(), terms =>
      getRawTerms(terms).size > 0 ? findFreeTextTermHits(text, terms).slice(0, MAX_HITS) : [undefined],
    ),
    directions: new Map(),
  };
});

const ROUND_TRIP = /\b(?:khu hoi|(?:2|hai) chieu|di va ve|ca di lan ve)\b/;

/** Real posts name a place two or three times, and each is read together with each of the other end. */
const MAX_HITS = 16;

const overlap = (a: FreeTextTermHit, b: FreeTextTermHit) => a.start < b.end && b.start < a.end;

function runsForward({text, directions}: Post, {origin, dest}: Route): boolean {
  const key = `${origin?.start}-${origin?.end} ${dest?.start}-${dest?.end}`;
  const isForward = directions.get(key) ?? readDirection(text, origin, dest);
  directions.set(key, isForward);
  return isForward;
}

function readDirection(text: string, origin: RouteEnd, dest: RouteEnd): boolean {
  if (origin && dest) return readsForward(text, origin, dest);
  return origin ? !isRideEnd(text, origin) : !dest || !isRideStart(text, dest);
}

/** "hn -> hp", "ve hp tu hn"; not "ve hn hp". */
function readsForward(text: string, origin: FreeTextTermHit, dest: FreeTextTermHit): boolean {
  const isOriginFirst = origin.start < dest.start;
  const [first, second] = isOriginFirst ? [origin, dest] : [dest, origin];
  const before = classifyClauseRole(text, false, 0, first.start).role;
  const between = classifyClauseRole(text, true, first.end, second.start).role;
  const startsAtSecond = (between === CUE_FROM && before !== CUE_FROM) || (before === CUE_TO && between === CUE_NONE);
  return startsAtSecond !== isOriginFirst;
}

/** "hp -> hn", "ve hn", "hp di hn" end in hn. */
function isRideEnd(text: string, {start}: FreeTextTermHit): boolean {
  const {role, cueStart, cueEnd} = classifyClauseRole(text, true, 0, start);
  if (role === CUE_TO && text.slice(cueStart, cueEnd) !== '-') return true;
  return (role === CUE_TO || role === CUE_GO) && hasSubstantiveLocationText(text.slice(0, cueStart));
}

/** "tu nb", "nb -> hn" and "di nb ve hn" start in nb. */
function isRideStart(text: string, hit: FreeTextTermHit): boolean {
  const {role} = classifyClauseRole(text, true, 0, hit.start);
  if (role === CUE_FROM) return true;
  if (isRideEnd(text, hit)) return false;
  const clause = firstClauseAfterSlice(text.slice(hit.end));
  const clauseStart = text.indexOf(clause, hit.end);
  const clauseEnd = clauseStart + clause.length;
  const [first, ...others] = scanFreeTextDirectionalCues(text, true, clauseStart, clauseEnd);
  const leadsOn = first?.role === CUE_TO || (first?.role === CUE_GO && role !== CUE_GO);
  const nextStart = others.find(cue => cue.role === CUE_FROM)?.start ?? clauseEnd;
  return leadsOn && hasSubstantiveLocationText(text.slice(first.end, nextStart));
}

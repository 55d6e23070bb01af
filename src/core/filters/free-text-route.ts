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
export function matchFreeTextRoute(
  postText: string,
  originTerms: readonly string[],
  destTerms: readonly string[],
  antiReverseEnabled = false,
): FreeTextRouteMatch {
  const text = normalizeRideText(postText);
  const findEnds = (terms: readonly string[]) =>
    getRawTerms(terms).size > 0 ? findFreeTextTermHits(text, terms) : ANYWHERE;
  return findFreeTextRoute(text, findEnds(originTerms), findEnds(destTerms), {antiReverseEnabled}).match;
}

/** The same where it is known what names the ends in the ride form of a post. */
export function findFreeTextRoute(
  text: string,
  origins: readonly RouteEnd[],
  dests: readonly RouteEnd[],
  {antiReverseEnabled = false, isRoundTrip = false}: {antiReverseEnabled?: boolean | undefined; isRoundTrip?: boolean},
): FoundRoute {
  const routes = origins
    .slice(0, MAX_HITS)
    .flatMap(origin =>
      dests.slice(0, MAX_HITS).flatMap(dest => (origin && dest && overlap(origin, dest) ? [] : [{origin, dest}])),
    );
  const [first] = routes;
  if (!first) return NO_ROUTE;

  const isAnyDirection = isRoundTrip || ROUND_TRIP.test(text) || !(antiReverseEnabled || (first.origin && first.dest));
  const forward = routes.find(route => isAnyDirection || readDirection(text, route));
  const {origin, dest} = forward ?? first;
  return {
    match: {
      matched: !!forward || !antiReverseEnabled,
      reversed: !forward,
      ...(!forward && antiReverseEnabled && {reason: 'REVERSE_ROUTE_VETO' as const}),
      ...(origin && {matchedOriginTerm: origin.rawTerm}),
      ...(dest && {matchedDestTerm: dest.rawTerm}),
    },
    found: [origin, dest].flatMap(end => (end ? text.slice(end.start, end.end) : [])),
  };
}

interface FoundRoute {
  match: FreeTextRouteMatch;
  /** The words of the post that stand for its ends. */
  found: string[];
}

const NO_ROUTE: FoundRoute = {match: {matched: false, reversed: false, reason: 'ROUTE_MISMATCH'}, found: []};

/** Undefined: anywhere. */
export type RouteEnd = FreeTextTermHit | undefined;
export const ANYWHERE: readonly RouteEnd[] = [undefined];

interface Route {
  origin: RouteEnd;
  dest: RouteEnd;
}

const ROUND_TRIP = /\b(?:khu hoi|(?:2|hai) chieu|di va ve|ca di lan ve)\b/;

/** Real posts name a place two or three times, and each is read together with each of the other end. */
const MAX_HITS = 16;

const overlap = (a: FreeTextTermHit, b: FreeTextTermHit) => a.start < b.end && b.start < a.end;

function readDirection(text: string, {origin, dest}: Route): boolean {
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

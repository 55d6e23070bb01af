import {lastOnly, remember} from '../../base/remember';
import {isWordCharacter} from '../places/alias-trie';
import {foldTerm} from '../places/unique-terms';
import {claim, noClaims} from '../text/claims';
import {normalizeRideText} from '../text/ride-text';
import {anyOf, findAll, ROUND_TRIP_PHRASES} from '../text/words';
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

/**
 * An end without terms may be anywhere. What a list finds in a post is remembered under the list itself, so hand over
 * the same list again, not a copy.
 */
export function matchFreeTextRoute(
  postText: string,
  originTerms: readonly string[],
  destTerms: readonly string[],
  antiReverseEnabled = false,
): FreeTextRouteMatch {
  const post = readPost(postText);
  const routes = post
    .findEnds(originTerms)
    .flatMap(origin =>
      post.findEnds(destTerms).flatMap(dest => (origin && dest && overlap(origin, dest) ? [] : [{origin, dest}])),
    );
  const [first] = routes;
  if (!first) return {matched: false, reversed: false, reason: 'ROUTE_MISMATCH'};

  const isAnyDirection = post.isRoundTrip || !(antiReverseEnabled || (first.origin && first.dest));
  const forward = routes.find(route => isAnyDirection || runsForward(post, route));
  const {origin, dest} = forward ?? first;
  return {
    matched: !!forward || !antiReverseEnabled,
    reversed: !forward,
    ...(!forward && antiReverseEnabled && {reason: 'REVERSE_ROUTE_VETO' as const}),
    ...(origin && {matchedOriginTerm: origin.rawTerm}),
    ...(dest && {matchedDestTerm: dest.rawTerm}),
  };
}

/** A term, found in a text. */
export interface FreeTextTermHit {
  /** As the driver wrote it. */
  rawTerm: string;
  start: number;
  /** Just past the last character. */
  end: number;
}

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

const ROUND_TRIP = new RegExp(`(?<![a-z\\d])${anyOf(ROUND_TRIP_PHRASES)}(?![a-z\\d])`);

/** Real posts name a place two or three times, and each is read together with each of the other end. */
const MAX_HITS = 16;

const overlap = (a: FreeTextTermHit, b: FreeTextTermHit) => a.start < b.end && b.start < a.end;

function runsForward({text, directions}: Post, {origin, dest}: {origin: RouteEnd; dest: RouteEnd}): boolean {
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

/** In text order; where they overlap, the longest. Takes a ride form. */
export function findFreeTextTermHits(text: string, terms: readonly string[]): FreeTextTermHit[] {
  const rawTerms = getRawTerms(terms);
  const hits: FreeTextTermHit[] = [];
  for (const {name, start} of findNames(text)) {
    const rawTerm = rawTerms.get(name);
    if (rawTerm !== undefined) hits.push({rawTerm, start, end: start + name.length});
  }
  return hits.length > 1 ? keepLongest(hits, text) : hits;
}

/** By each way of writing them; of terms that are written alike, the first. */
const getRawTerms = remember(new WeakMap<readonly string[], ReadonlyMap<string, string>>(), terms => {
  const rawTerms = new Map<string, string>();
  for (const rawTerm of terms.map(term => term.trim())) {
    for (const name of expandFreeTextTermVariants(rawTerm)) {
      if (!rawTerms.has(name)) rawTerms.set(name, rawTerm);
    }
  }
  addNames(rawTerms.keys());
  return rawTerms;
});

/**
 * All names that any list holds, by their first word. A post is searched for all of them at once: its filters share
 * most of their names, and of the hundreds that a place may have, a post holds only a few.
 */
const allNames = new Map<string, Set<string>>();

function addNames(names: Iterable<string>): void {
  for (const name of names) {
    const [firstWord = ''] = name.match(WORD) ?? [];
    const alike = allNames.get(firstWord) ?? new Set();
    if (alike.has(name)) continue;
    allNames.set(firstWord, alike.add(name));
    lastSearch = undefined; // It did not know this name.
  }
}

/** A sign is a word of its own. */
const WORD = /[a-z\d]+|[^a-z\d ]/g;

interface FoundName {
  name: string;
  start: number;
}

let lastSearch: {text: string; found: readonly FoundName[]} | undefined;

function findNames(text: string): readonly FoundName[] {
  if (lastSearch?.text === text) return lastSearch.found;
  const found: FoundName[] = [];
  for (const {0: word, index: start} of findAll(WORD, text)) {
    for (const name of allNames.get(word) ?? []) {
      const end = start + name.length;
      const isInsideWord = isWordCharacter(text.charCodeAt(end - 1)) && isWordCharacter(text.charCodeAt(end));
      if (!isInsideWord && text.startsWith(name, start)) found.push({name, start});
    }
  }
  lastSearch = {text, found};
  return found;
}

function keepLongest(hits: FreeTextTermHit[], text: string): FreeTextTermHit[] {
  const taken = noClaims(text);
  return hits
    .sort((a, b) => b.end - b.start - (a.end - a.start) || a.start - b.start)
    .filter(({start, end}) => claim(taken, start, end))
    .sort((a, b) => a.start - b.start);
}

/** The ride form, and the name without the kind of place: "san bay noi bai" is also "noi bai". */
export function expandFreeTextTermVariants(term: string): string[] {
  const {ride} = foldTerm(term);
  const name = PLACE_KIND.exec(ride)?.[1];
  return [ride, name ?? ''].filter(variant => variant !== '');
}

/** What is left must tell the place: not "quan 1", nor "xa dong", nor the road "xa lo ha noi". */
const PLACE_KIND = new RegExp(
  '^(?:xa +(?!lo\\b)(?=.* )|(?:phuong|p\\.|thi tran|tt\\.|quan|q\\.|huyen|h\\.|thi xa|tx\\.|thanh pho|tp\\.?|' +
    'khu do thi|kdt|san bay|sb) +)(?!\\d)(.{4,})$',
);

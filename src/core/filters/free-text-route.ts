import {lastOnly, remember} from '../../base/remember';
import {isWordCharacter} from '../places/alias-trie';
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

/** An end without terms may be anywhere. What was found out about a list is kept with it: pass the list itself, no copy. */
export function matchFreeTextRoute(
  postText: string,
  originTerms: readonly string[],
  destTerms: readonly string[],
  antiReverseEnabled = false,
): FreeTextRouteMatch {
  const post = readPost(postText);
  const origins = post.findHits(originTerms);
  const dests = post.findHits(destTerms);
  const hasOrigin = compileTerms(originTerms).length > 0;
  const hasDest = compileTerms(destTerms).length > 0;
  if (!hasOrigin && !hasDest) return {matched: true, reversed: false};
  if (hasOrigin && hasDest) return matchBothEnds(post, origins, dests, antiReverseEnabled);

  const hits = hasOrigin ? origins : dests;
  const readsReversed = hasOrigin ? isRideEnd : isRideStart;
  const forward = hits.find(hit => !antiReverseEnabled || post.isRoundTrip || !readsReversed(post.text, hit));
  const decisive = forward ?? hits[0];
  if (!decisive) return MISMATCH;
  const term = {[hasOrigin ? 'matchedOriginTerm' : 'matchedDestTerm']: decisive.rawTerm};
  return forward ? {matched: true, reversed: false, ...term} : {...REVERSED, ...term};
}

const MISMATCH: FreeTextRouteMatch = {matched: false, reversed: false, reason: 'ROUTE_MISMATCH'};
const REVERSED: FreeTextRouteMatch = {matched: false, reversed: true, reason: 'REVERSE_ROUTE_VETO'};

function matchBothEnds(
  {text, isRoundTrip}: Post,
  origins: readonly FreeTextTermHit[],
  dests: readonly FreeTextTermHit[],
  antiReverseEnabled: boolean,
): FreeTextRouteMatch {
  const pairs = origins.flatMap(origin => dests.filter(dest => !overlap(origin, dest)).map(dest => ({origin, dest})));
  const forward = pairs.find(({origin, dest}) => isRoundTrip || readsForward(text, origin, dest));
  const decisive = forward ?? pairs[0];
  if (!decisive) return MISMATCH;
  const terms = {matchedOriginTerm: decisive.origin.rawTerm, matchedDestTerm: decisive.dest.rawTerm};
  if (forward) return {matched: true, reversed: false, ...terms};
  return antiReverseEnabled ? {...REVERSED, ...terms} : {matched: true, reversed: true, ...terms};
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

/** A term, found in a text. */
export interface FreeTextTermHit {
  /** As the driver wrote it. */
  rawTerm: string;
  start: number;
  /** Just past the last character. */
  end: number;
}

/** The post at hand. All filters are asked about it before the next one comes. */
interface Post {
  text: string;
  isRoundTrip: boolean;
  /** The first ones only: real posts hold two or three, and each is read together with each of the other end. */
  findHits(terms: readonly string[]): readonly FreeTextTermHit[];
}

const MAX_HITS = 16;
const ROUND_TRIP = /(?<![a-z\d])(?:khu hoi|(?:2|hai) chieu|di va ve|ca di lan ve)(?![a-z\d])/;

const readPost = remember(lastOnly<string, Post>(), postText => {
  const text = normalizeRideText(postText);
  return {
    text,
    isRoundTrip: ROUND_TRIP.test(text),
    findHits: remember(new Map<readonly string[], readonly FreeTextTermHit[]>(), terms =>
      findFreeTextTermHits(text, terms).slice(0, MAX_HITS),
    ),
  };
});

/** In text order; where they overlap, the longest. Takes a ride form. */
export function findFreeTextTermHits(text: string, terms: readonly string[]): FreeTextTermHit[] {
  const hits: FreeTextTermHit[] = [];
  for (const {rawTerm, variant, startsWord, endsWord} of compileTerms(terms)) {
    for (let start = text.indexOf(variant); start !== -1; start = text.indexOf(variant, start + 1)) {
      const end = start + variant.length;
      const isInsideWord =
        (startsWord && isWordCharacter(text.charCodeAt(start - 1))) ||
        (endsWord && isWordCharacter(text.charCodeAt(end)));
      if (!isInsideWord) hits.push({rawTerm, start, end});
    }
  }
  return hits.length > 1 ? keepLongest(hits, text.length) : hits;
}

function keepLongest(hits: FreeTextTermHit[], textLength: number): FreeTextTermHit[] {
  const taken = new Uint8Array(textLength);
  const kept = hits
    .sort((a, b) => b.end - b.start - (a.end - a.start) || a.start - b.start)
    .filter(({start, end}) => {
      const isFree = !taken[start] && !taken[end - 1]; // whatever was taken before is no shorter
      if (isFree) taken.fill(1, start, end);
      return isFree;
    });
  return kept.sort((a, b) => a.start - b.start);
}

const overlap = (a: FreeTextTermHit, b: FreeTextTermHit) => a.start < b.end && b.start < a.end;

interface CompiledTerm {
  rawTerm: string;
  variant: string;
  /** "ha" is not in "nha", but "-ha" would be. */
  startsWord: boolean;
  endsWord: boolean;
}

const compileTerms = remember(new WeakMap<readonly string[], readonly CompiledTerm[]>(), terms =>
  terms.flatMap(term =>
    expandFreeTextTermVariants(term).map(variant => ({
      rawTerm: term.trim(),
      variant,
      startsWord: isWordCharacter(variant.charCodeAt(0)),
      endsWord: isWordCharacter(variant.charCodeAt(variant.length - 1)),
    })),
  ),
);

/** The ride form, and the name without the kind of place: "san bay noi bai" is also "noi bai". */
export function expandFreeTextTermVariants(term: string): string[] {
  const ride = normalizeRideText(term);
  const name = PLACE_KIND.exec(ride)?.[1];
  return [ride, name ?? ''].filter(variant => variant !== '');
}

/** What is left must tell the place: not "quan 1", nor "xa dong", nor the road "xa lo ha noi". */
const PLACE_KIND = new RegExp(
  '^(?:xa +(?!lo\\b)(?=.* )|(?:phuong|p\\.|thi tran|tt\\.|quan|q\\.|huyen|h\\.|thi xa|tx\\.|thanh pho|tp\\.?|' +
    'khu do thi|kdt|san bay|sb) +)(?!\\d)(.{4,})$',
);

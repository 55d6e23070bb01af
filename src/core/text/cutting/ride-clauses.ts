import {extractAllPricesVnd} from '../money/prices';
import {detectCharter} from '../people-and-cars/charter';
import {extractPassengerCount} from '../people-and-cars/passengers';
import {extractAcceptedVehicleSeatCounts} from '../people-and-cars/vehicles';
import {extractLocationHits, type LocationHit} from '../places/location-hits';
import {extractRouteStructure} from '../places/route-structure';
import {normalizeRideText, stripVietnameseDiacritics} from '../ride-text';
import {isOfPassenger, namesHour} from '../time/departure-time';
import {findAll} from '../words';

/** What a ride says besides its places. */
export type Term = 'hour' | 'fare' | 'load' | 'car';

/** A piece of a post that may belong to another ride than the pieces around it. */
export interface Clause extends Span {
  ride: string;
  terms: ReadonlySet<Term>;
  places: readonly LocationHit[];
  /** How many of the two ends of a ride it names. */
  ends: number;
  /** Its only place is where the ride ends. */
  leads: boolean;
}

/** What some clauses tell together. */
export type Facts = Pick<Clause, 'terms' | 'ends' | 'leads'>;

export const sum = (clauses: readonly Clause[]): Facts => ({
  terms: new Set(clauses.flatMap(({terms}) => [...terms])),
  ends: Math.min(
    2,
    clauses.reduce((ends, clause) => ends + clause.ends, 0),
  ),
  leads: clauses.some(({leads}) => leads),
});

interface Span {
  start: number;
  /** Just past the last character. */
  end: number;
  /** How clearly it is parted from the one before: by a line (3), a sentence (2), a comma (1) or by nothing (0). */
  gap: number;
}

/** The clauses of a post as typed, with its accents joined. None where no term is told twice: that is one ride. */
export function cutClauses(post: string): Clause[] {
  const clauses = cutSpans(post)
    .map(span => ({...span, ...readTerms(post, span)}))
    .map((clause, i, all) => (countsNext(clause, all[i + 1]) ? {...clause, terms: NOTHING} : clause));
  const terms = clauses.flatMap(clause => [...clause.terms]);
  const isOne = new Set(terms).size === terms.length && !clauses.some(({ride}) => LEFT_OVER.test(ride));
  return isOne ? [] : clauses.map(clause => ({...clause, ...readPlaces(post, clause)}));
}

/** "Còn 2 khách lẻ:", then each of them. */
const countsNext = ({ride, terms}: Told, next?: Told) =>
  ride.endsWith(':') && terms.size === 1 && terms.has('load') && next?.terms.has('load') === true;
type Told = Pick<Clause, 'ride' | 'terms'>;
const NOTHING: ReadonlySet<Term> = new Set();

export function readClause(post: string, span: Span): Clause {
  const terms = readTerms(post, span);
  return {...span, ...terms, ...readPlaces(post, {...span, ...terms})};
}

function cutSpans(post: string): Span[] {
  const folded = stripVietnameseDiacritics(post);
  const cuts = findAll(CUTS, folded);
  if (folded.length !== post.length || cuts.length > MOST_CUTS) return [];
  const spans: Span[] = [];
  let start = 0;
  let gap = 3;
  for (const {end, next, nextGap} of [...cuts.map(readCut), {end: post.length, next: post.length, nextGap: 3}]) {
    if (nextGap === 0 && isOfPassenger(folded, {start: next, end: next})) continue;
    const text = folded.slice(start, end);
    if (WORD.test(text)) {
      spans.push({start: start + text.search(WORD_OR_ARROW), end, gap});
      gap = 0;
    }
    gap = Math.max(gap, nextGap);
    start = next;
  }
  return spans;
}

function readCut({index: end, 0: sign, 1: line, 2: sentence, 3: comma}: RegExpExecArray) {
  const signs = [comma, sentence, line];
  return {end, next: end + sign.length, nextGap: signs.findIndex(found => found !== undefined) + 1};
}

function readTerms(post: string, {start, end}: Span): Told {
  const raw = post.slice(start, end);
  const ride = normalizeRideText(raw);
  const terms = new Set<Term>();
  const hasNumber = /\d/.test(ride);
  if (hasNumber && namesHour(ride)) terms.add('hour');
  if (hasNumber && extractAllPricesVnd(ride, IN_OFFER).priceVnd !== null) terms.add('fare');
  if ((hasNumber || SPELLED_LOAD.test(ride)) && !PER_HEAD.test(ride) && tellsLoad(ride, raw)) terms.add('load');
  else if (hasNumber && extractAcceptedVehicleSeatCounts(ride).length > 0) terms.add('car');
  return {ride, terms};
}

const tellsLoad = (ride: string, raw: string) =>
  ONE_CAR.test(ride) || extractPassengerCount(ride, raw) !== null || detectCharter(ride, raw);

function readPlaces(
  post: string,
  {start, end, ride}: Span & Pick<Clause, 'ride'>,
): Omit<Clause, keyof Span | 'ride' | 'terms'> {
  const raw = post.slice(start, end);
  const places = extractLocationHits(ride, undefined, raw);
  const hasDash = DASHED_WAY.test(ride);
  if (places.length === 0) return {places, ends: hasDash ? 2 : 0, leads: false};
  const {originId, destId} = extractRouteStructure(ride, places, raw);
  return {
    places,
    ends: hasDash ? 2 : Number(originId !== null) + Number(destId !== null),
    leads: destId !== null && originId === null && LEADS.test(ride),
  };
}

/** "Em còn 1 cuốc": pattern source. */
const LEFT = 'con (?:lai )?(?:\\d+ |mot )?(?:cuoc|keo|chuyen|khach|lich|ca)\\b';
export const LEFT_OVER = new RegExp(`\\b${LEFT}`);
export const LEADS = /\b(?:tien|di|ve|quay|ra|len|xuong|vao)\b/;
/** Maybe from a village that nobody knows. */
const DASHED_WAY = /[a-z]{2} ?->? ?[a-z]{2}/;
/** "200k/1 khách" */
const PER_HEAD = /\/ ?(?:1|mot) ?(?:khach|nguoi|ghe)\b/;
/** Without a digit. */
const SPELLED_LOAD = /\b(?:mot|hai|ba|bon|nam|sau|bay|ghep|bao|tron|nguyen|bx|limo)/;
export const DAY = /\b(?:mai|nay|mot|thu [2-7]|t[2-7]|cn|chu nhat|sang|chieu|toi|dem|trua)\b/;
const ONE_CAR = /^(?:1|mot) xe\b/;
/** A number without a unit is a fare where a place is named, be it in another clause. */
const IN_OFFER: readonly LocationHit[] = [
  {locationId: '', canonicalName: '', matchedAlias: '', startIndex: -1, endIndex: -1},
];

/** Each piece is read by itself. */
const MOST_CUTS = 300;
const WORD = /[a-z\d]/;
const WORD_OR_ARROW = /[a-z\d>→]/;

/** Not those that stand for the way, "→", "👉🏻" and "✈️", nor what gives them their colour. */
const WAY_SIGN = '(?:\\ud83d\\udc49|\\ud83c[\\udffb-\\udfff]|[\\u2708\\u2794\\u279c\\u27a1])';
const EMOJI = `(?:(?!${WAY_SIGN})(?:[\\ud83c-\\ud83e][\\udc00-\\udfff]|[\\u2600-\\u27bf]|[\\ufe0f\\u200d](?<!${WAY_SIGN}.)))+`;
const HOUR = '\\d{1,2}\\s*(?:[hg](?![a-z])|gio\\b|ruoi\\b|:\\d\\d)';
const PERIOD = '(?:sang|trua|chieu|toi|dem|khuya)';
const DAY_NAME = '(?:nay|mai|mot|thu\\s+\\S+|t[2-7]|cn)';
/** Not the end of a range, nor in the middle of "sáng mai lúc 5h". */
const BEGINS_HOUR = `(?<!(?:\\b(?:truoc|trc|sau|den|tu|cho|doi|luc|${PERIOD}(?:\\s+${DAY_NAME})?)|-)\\s+)`;
const BEHIND_HOUR = '\\d\\s*(?:[hg]|gio)\\s*\\d{0,2}\\s+';

const LINE = '\\s*\\n\\s*';
const SENTENCE = '(?<!\\b(?:tp|q|p|mrs?|ms))[.;!?]+(?=\\s)\\s*';
const COMMA = [
  ',(?!\\d)\\s*',
  '/\\s+',
  '\\s*\\|\\s*',
  '(?<=[a-z]:)\\s+',
  '\\s*[)\\]],?\\s*',
  `\\s*${EMOJI}\\s*`,
  '\\s+(?:va|voi|\\+)\\s+',
  `\\s+-\\s+(?=${HOUR})(?<!${BEHIND_HOUR}-\\s+)`,
].join('|');
/** Here a term begins, or what is told of another ride. */
const TERM = [
  `(?=(?:luc|${PERIOD})\\s+(?:${DAY_NAME}\\s+)?(?:luc\\s+)?${HOUR})(?<!${BEHIND_HOUR})`,
  `(?=${HOUR})${BEGINS_HOUR}`,
  '(?=\\d{1,2} ?(?:khach|xe)\\b)',
  `(?=(?:(?:em|e|minh) )?${LEFT})(?<!\\b(?:em|e|minh)\\s+)`,
  '(?=(?:cuoc|keo|chuyen|ca) \\d{1,2}\\b(?! ?[hgk]))',
].join('|');
const CUTS = new RegExp(`(${LINE})|(${SENTENCE})|(${COMMA})|\\s*[(\\[]\\s*|\\s+(?:${TERM})`, 'g');

import {whyGone} from '../is-it-a-ride/gone';
import {hidePlaces} from '../places/location-hits';
import {normalizeRideText, stripVietnameseDiacritics} from '../ride-text';
import {unifyTalk} from '../talk';
import {findAll, joinAccents} from '../words';
import {readMarkers} from './list-markers';
import {EACH, isOneTrip} from './one-trip';
import {type Clause, cutClauses, DAY, type Facts, LEADS, LEFT_OVER, readClause, sum, type Term} from './ride-clauses';
import {appendTakenTrailers, type Item} from './taken-trailers';

/**
 * Cuts a post into its rides wherever it tells again what the ride before has told: an hour, a fare or a load. What stands
 * above or below them goes with each that lacks it. Nothing where the post tells of one ride only.
 */
export function splitRidesInARow(lines: readonly Item[]): string[] | undefined {
  const post = joinAccents(lines.map(({raw}) => readMarkers(raw).body.replace(/\s+/g, ' ')).join('\n'));
  const groups = partWhereTermsComeAgain(cutClauses(post));
  const isCounted = groups.length > 1 && Number(COUNT.exec(normalizeRideText(post))?.[1]) === groups.length;
  const isRide = groups.map((group, i) => isCounted || isAlike(group, groups[i - 1]) || isAlike(group, groups[i + 1]));
  const rides = groups.filter((_, i) => isRide[i]);
  if (rides.length < 2 || rides.length > MOST_RIDES) return;
  const clauses = groups.flat();
  if (isOneTrip(normalizeRideText(post), clauses, rides)) return;

  const first = isRide.indexOf(true);
  const last = partLastEnd(post, rides.at(-1) ?? [], rides.at(-2) ?? []);
  const own = [...rides.slice(0, -1), last.slice(0, findEnd(last, rides.at(-2) ?? []))];
  const below = [...last.slice(own.at(-1)?.length), ...groups.filter((_, i) => i > first && !isRide[i]).flat()];
  let above = groups.slice(0, first).flat();
  const offers = own.map((ride, i) => {
    const start = findStart(ride, own[i + 1] ?? own[i - 1] ?? []);
    const heading = ride.slice(0, start);
    if (i > 0 && heading.some(isNewHeading)) above = heading;
    else above = [...above.filter(clause => !isDay(clause) || !heading.some(isDay)), ...heading]; // "Thứ 7 …, chủ nhật …"
    if (isGone(ride)) return textOf(post, ride);
    return complete(post, ride.slice(start), above, below);
  });
  return appendTakenTrailers(
    offers.map(offer => offer.replace(/[.,;:]$/, '')),
    below.filter(clause => isGone([clause])).map(clause => textOf(post, [clause])),
  );
}

/** Two hours, amounts, customers or cars, or what is left: a post without tells of one ride, and need not be cut. */
export function tellsTwice(lines: readonly Item[]): boolean {
  const post = lines.map(({ride}) => ride).join('\n');
  const told = new Set<string>();
  for (const [, number = '', hour, amount, thousand, customers, car] of findAll(NUMBERS, post)) {
    const isFew = thousand && number.length === 1; // "2k" are two customers.
    const isFare = amount || thousand || /^[1-9]\d0$/.test(number);
    const term = (hour && 'hour') || ((customers || isFew) && 'customers') || (car && 'car') || (isFare && 'fare');
    if (term && told.has(term)) return true;
    if (term) told.add(term);
  }
  return post.includes('con ') && LEFT_OVER.test(post);
}

/** The next ride begins at the clearest gap since the ride before has told what comes again. */
function partWhereTermsComeAgain(clauses: Clause[]): Clause[][] {
  const [term, way] = [clauses.findIndex(({terms}) => terms.size > 0), clauses.findIndex(({ends}) => ends > 0)];
  const groups: Clause[][] = [];
  let group: Clause[] = [];
  for (const clause of clauses) {
    const isRest = LEFT_OVER.test(clause.ride) && isGone(group);
    const told = isRest ? group.length - 1 : group.findLastIndex(({terms}) => shares(terms, clause.terms));
    if (told >= 0) {
      const start = findGap([...group, clause], told + 1, way < term);
      groups.push(group.slice(0, start));
      group = group.slice(start);
    }
    group.push(clause);
  }
  return [...groups, group];
}

const isGone = (part: Clause[]) =>
  whyGone(unifyTalk(part.map(({ride, places}) => hidePlaces(ride, places)).join(' '))) !== null;

/**
 * Of equal gaps the first behind the last term, if that leaves the ride before with its places. Where ways stand above
 * their hours, one below an hour heads the next ride.
 */
function findGap(clauses: Clause[], from: number, isHeaded: boolean): number {
  const widest = Math.max(...clauses.slice(from).map(({gap}) => gap));
  const gaps = clauses.flatMap(({gap}, i) => (i >= from && gap === widest ? i : []));
  const lastTerm = clauses.slice(0, -1).findLastIndex(({terms}) => terms.size > 0);
  const hasPlace = (end: number) =>
    (isHeaded && clauses[end]?.ends === 2) || clauses.slice(0, end).some(({ends}) => ends > 0);
  return gaps.find(i => i > lastTerm && hasPlace(i) && clauses.slice(i, i + 1).some(begins)) ?? gaps.at(-1) ?? from;
}

const isDay = ({ride, ends}: Clause) => ends === 0 && DAY.test(ride);

/** "Đón:" below "Tiễn:" tells of other rides, too. */
const isNewHeading = ({ends, ride}: Clause) => ends > 0 || MEETS.test(ride);

const begins = ({terms, ends, ride}: Clause) =>
  terms.size > 0 || ends > 0 || DAY.test(ride) || OFFER_NUMBER.test(ride) || MEETS.test(ride);

const shares = (a: ReadonlySet<Term>, b: ReadonlySet<Term>) => [...a].some(term => b.has(term));

/** "8h10", alone on its line below a route. */
const isBareHour = ({gap, ride}: Clause) => gap === 3 && BARE_HOUR.test(ride);

/** Both tell the same two things at least; one price for one and another for two tell no two rides. */
function isAlike(one: Clause[] | undefined, other: Clause[] | undefined): boolean {
  if (!one || !other) return false;
  if (isGone(one) !== isGone(other)) return true;
  if (one.some(isBareHour) && other.some(isBareHour)) return true;
  const [a, b] = [sum(one), sum(other)];
  const terms = [...a.terms].filter(term => b.terms.has(term));
  const hasEnds = a.ends > 0 && b.ends > 0;
  return (
    terms.length + Number(hasEnds) > 1 &&
    (terms.includes('hour') || (hasEnds && (terms.includes('fare') || a.ends + b.ends > 2)))
  );
}

/** Where a ride names its places: parted from its terms before (-1) or behind them (1), or beside them (0). */
function sideOf(ride: Clause[]): number {
  const place = ride.findIndex(({ends}) => ends > 0);
  const term = ride.findIndex(({terms}) => terms.size > 0);
  const between = ride.slice(Math.min(place, term) + 1, Math.max(place, term) + 1);
  return between.some(({gap}) => gap > 0) ? Math.sign(place - term) : 0;
}

/** Whether a part of one ride still tells what both tell. Places on other sides of their terms are not those of one ride. */
function tellsShared(part: Clause[], one: Clause[], other: Clause[]): boolean {
  const [a, b, c] = [sum(part), sum(one), sum(other)];
  const isWayForAll = one.some(({ends}) => ends > c.ends); // "TB - HN", then "14h 1 khách", then "15h Vũ Thư 2 khách"
  const isShared = (sideOf(one) === sideOf(other) && !isHeadedByEnd(one, c)) || (b.ends === 2 && !isWayForAll);
  const ends = isShared ? Math.min(b.ends, c.ends) : 0;
  return [...b.terms].every(term => !c.terms.has(term) || a.terms.has(term)) && a.ends >= ends;
}

/** "Tiễn NB 4h xóm đình, 5h Hà Đông", "NB 10h về xóm đình, 11h về Hà Đông": the other names its other end. */
function isHeadedByEnd(one: Clause[], other: Facts): boolean {
  const heading = one.find(({ends}) => ends > 0);
  if (heading?.ends !== 1 || heading.leads === other.leads) return false;
  const below = one.slice(one.indexOf(heading) + 1);
  return heading.leads ? SEES_OFF.test(heading.ride) : below.some(({ride}) => LEADS.test(ride));
}

/** What a ride tells beyond its neighbour is its heading, unless nothing parts them. */
function findStart(ride: Clause[], neighbour: Clause[]): number {
  let start = Math.max(
    0,
    ride.findLastIndex((_, i) => tellsShared(ride.slice(i), ride, neighbour)),
  );
  while (ride[start]?.gap === 0 && ride[start - 1]?.ends === 0) start--;
  return start;
}

/** "5h Hà Đông, 6h Mỹ Đình ra NB": both go there. */
function partLastEnd(post: string, ride: Clause[], neighbour: Clause[]): Clause[] {
  const clause = ride.findLast(({ends}) => ends > 0);
  const way = clause && WAY_AT_END.exec(stripVietnameseDiacritics(post.slice(clause.start, clause.end)));
  if (!way || sum(ride).ends < 2 || sum(neighbour).ends !== 1 || sum(neighbour).leads) return ride;
  const at = clause.start + way.index;
  const parts = [readClause(post, {...clause, end: at}), readClause(post, {...clause, start: at, gap: 3})];
  return ride.flatMap(part => (part === clause ? parts : part));
}

/** What is parted from the last ride less clearly than that from the one before is its own, if it is not for each. */
function findEnd(ride: Clause[], neighbour: Clause[]): number {
  const end = ride.findIndex((_, i) => tellsShared(ride.slice(0, i + 1), ride, neighbour)) + 1;
  const least = Math.max(1, ride[0]?.gap ?? 0);
  const next = ride.findIndex(({gap, ride: text}, i) => i >= end && (gap >= least || EACH.test(text)));
  return next < 0 ? ride.length : next;
}

/** The ride as typed, with what it lacks. "Tiễn NB" above it goes behind: the order then tells the direction. */
function complete(post: string, ride: Clause[], above: Clause[], below: Clause[]): string {
  const facts = sum(ride);
  const heading = above.filter(clause => adds(clause, facts));
  const isBehind = ({leads}: Clause) => leads && !facts.leads;
  const parts = [
    ...heading.filter(clause => !isBehind(clause)).map(clause => [clause]),
    ride,
    ...heading.filter(isBehind).map(clause => [clause]),
    ...below.filter(clause => adds(clause, facts) && !isGone([clause])).map(clause => [clause]),
  ];
  return parts.map(part => textOf(post, part)).join(' ');
}

function textOf(post: string, part: Clause[]): string {
  const end = part.at(-1)?.end ?? 0;
  const sign = CLOSING_SIGNS.exec(post.slice(end, end + 4))?.[0] ?? '';
  return post
    .slice(part[0]?.start, end + sign.length)
    .replaceAll('\n', ' ')
    .trim();
}

/** It tells something that the ride leaves open, and nothing that it tells itself. */
const adds = (clause: Clause, {terms, ends}: Facts) =>
  !shares(clause.terms, terms) &&
  (clause.ends > 0 ? ends < 2 : clause.terms.size > 0 || DAY.test(clause.ride) || FOR_ALL.test(clause.ride));

/** Each repeats its heading: many of them would make a text without end. */
const MOST_RIDES = 60;

const CLOSING_SIGNS = /^(?:[,.;:!?)\]]| *[❌✅])+/;
/** "Có 3 cuốc" */
const COUNT = /\b(\d) (?:cuoc|keo|chuyen|lich|ca|xe)\b/;
/** Numbers with what they count: hours, millions, thousands, customers or cars. */
const NUMBERS =
  /\b(\d{1,4})(?: ?(?:([hg:])|(tr|trieu|cu|lit|xi|tram)|(k|nghin|ngan)|(khach|nguoi|kh)|(xe))(?![a-z]))?/g;
const BARE_HOUR = /^\d{1,2}[hg:]\d{0,2}(?: (?:sang|trua|chieu|toi|dem))?$/;
const MEETS = /^(?:lich )?don\b[^a-z]*$/;
const OFFER_NUMBER = /^(?:cuoc|keo|chuyen|ca) \d/;
const SEES_OFF = /\btien\b/;
const WAY_AT_END = /\s+(?:→|->|ra|ve|di|len|xuong)\s+[^\d]*$/;
/** A car that is refused, or whom to call. */
const FOR_ALL = /\b(?:ko|khong|k) (?:(?:lay|di|nhan|om) )?(?:xe|x7|vf|i10|om|hang)|\b0\d(?:[ .-]?\d){8}\b/;

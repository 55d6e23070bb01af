import {namesHour} from './departure-time';
import {INLINE_NUMBERS, LIST_MARKER, readMarkers} from './list-markers';
import {extractLocationHits} from './location-hits';
import {extractPhoneNumbers} from './phone-numbers';
import {
  hasFare,
  hasFareOrTime,
  hasRouteAndPrice,
  hasTerms,
  isOwnRide,
  isRideLike,
  isRouteLine,
  isWholeOffer,
  LOAD,
  namesBothEnds,
  namesRoute,
  namesWay,
} from './ride-cues';
import {normalizeRideText} from './ride-text';
import {splitRidesInARow, tellsTwice} from './rides-in-a-row';
import {
  appendTakenTrailers,
  type Item,
  peelTrailingTakenLines,
  propagateInlineWholeMessageTaken,
  saysTaken,
} from './taken-trailers';
import {DAY_PERIODS, MINUTE_UNIT} from './words';

/** Cuts a chat message into its ride offers, as typed, each on one line. */
export function splitTripMessage(message: string): string[] {
  const blocks = leaveOutSlogans(message.split(BLANK_LINES).map(block => toItems(block.split('\n')))).filter(
    lines => lines.length > 0,
  );
  const isOneBlock = blocks.length < 2 || isOneRideInParagraphs(blocks) || isRouteAboveTimes(blocks);
  const offers = settleHeadings((!isOneBlock && splitParagraphs(blocks)) || splitSingleBlock(blocks.flat()));
  const cut = isOneRide(offers) ? [offers.join(' ')] : offers;
  const lines = blocks.flat();
  return (tellsTwice(lines) && leavesOpen(cut) && splitRidesInARow(lines)) || cut;
}

/** One offer for all, one with a single end, an hour or a fare that only one tells, or a first that tells neither. */
function leavesOpen(offers: string[]): boolean {
  const rides = offers.map(normalizeRideText);
  const [hours, fares] = [rides.map(namesHour), rides.map(hasFare)];
  const isAlone = (told: boolean[]) => told.filter(Boolean).length === 1;
  return isAlone(hours) || isAlone(fares) || !(hours[0] || fares[0]) || offers.length === 1 || rides.some(namesOneEnd);
}

const namesOneEnd = (ride: string) => new Set(extractLocationHits(ride).map(({locationId}) => locationId)).size === 1;

/** "NHÓM XE NỘI BÀI - HÀ NỘI 24/7" above a ride names none of its places. */
function leaveOutSlogans(blocks: Item[][]): Item[][] {
  const isSlogan = ({ride}: Item) => SLOGAN.test(ride) && !hasFareOrTime(ride) && !hasTerms(ride);
  if (!blocks.some(lines => lines.some(isSlogan))) return blocks;
  const others = blocks.map(lines => lines.filter(line => !isSlogan(line)));
  return others.flat().some(({ride}) => namesBothEnds(ride)) ? others : blocks;
}

/** Lines that belong together: a list, a line for each ride, or one ride over all of them. */
export function splitSingleBlock(lines: Item[]): string[] {
  const [first] = lines;
  if (!first) return [];
  if (lines.length === 1) return splitLine(first);
  if (lines.filter(isField).length > 1 || isThereAndBack(lines)) return [joinLines(lines)];

  const {bodyItems, takenTrailers} = peelTrailingTakenLines(lines);
  const {rides, shared} = peelSharedFare(bodyItems);
  const offers =
    splitTimesUnderRoute(rides) ??
    splitList(rides) ??
    splitRouteLines(rides) ??
    splitGroups(rides, TIME_LED) ??
    splitGroups(rides, BARE_ROUTE);
  return offers ? appendTakenTrailers(offers, [...shared, ...takenTrailers]) : [joinLines(lines)];
}

/** The pieces between the cuts, when at least two of them tell of a ride. */
export function splitRideLikeParts(text: string, cut: RegExp): Item[] | undefined {
  const pieces = text.split(cut);
  const parts = pieces.length > 1 ? toItems(pieces) : [];
  return parts.filter(part => isRideLike(part.ride)).length > 1 ? parts : undefined;
}

export const isPhoneOnlyLine = (ride: string) => !isRideLike(ride) && extractPhoneNumbers(ride).length > 0;

const toItems = (texts: string[]): Item[] =>
  texts
    .map(text => text.trim())
    .filter(Boolean)
    .map(toItem);

const toItem = (raw: string): Item => ({raw, ride: normalizeRideText(raw)});

const joinLines = (lines: Item[]) => lines.map(line => line.raw).join(' ');

const joinParts = (offers: string[][]) => offers.map(parts => parts.filter(Boolean).join(' ')).filter(Boolean);

/** "Đón: ...", "Trả: ...", "Giá: ...", each a paragraph of its own. */
function isOneRideInParagraphs(blocks: Item[][]) {
  const fields = blocks.flatMap(([first, ...rest]) =>
    first && isField(first) && !rest.some(isField) ? first.ride : [],
  );
  return fields.length > 1 && fields.some(ride => !PICKUP.test(ride));
}

/** "HN - HP mai:" above other offers is none: they tell their own way, or take this one along. */
function settleHeadings(offers: string[]): string[] {
  const isAbove = offers.map(
    (offer, i) => offers.length > 2 && (i === 0 || offer.endsWith(':')) && isBareHeading(offer),
  );
  if (!isAbove.includes(true)) return offers;
  const settled: string[] = [];
  let heading = '';
  for (const [i, offer] of offers.entries()) {
    const ride = normalizeRideText(offer);
    if (isAbove[i]) heading = offer;
    else if (isOwnRide(ride)) settled.push(offer);
    else if (heading.length > LONGEST_HEADING || !hasFare(ride)) return offers;
    else settled.push(`${heading} ${offer}`.trim());
  }
  return settled;
}

function isBareHeading(raw: string): boolean {
  const ride = normalizeRideText(raw);
  return isHeading({raw, ride}, 0) && (raw.endsWith(':') || !hasTerms(ride));
}

/** "TSN - VT 5h", "TSN - VT 7h", and below them "850k một xe": the lines that go with each ride. */
function peelSharedFare(lines: Item[]): {rides: Item[]; shared: string[]} {
  const priced = lines.findIndex(({ride}) => ride.search(AMOUNTS) >= 0);
  const rides = lines.slice(0, Math.max(0, priced));
  const below = lines.slice(rides.length);
  const tellsRide = (line: Item) => isOwnRide(line.ride) || readTimed(line).terms !== '';
  if (rides.filter(tellsRide).length < 2 || below.some(({ride}) => tellsRoute(ride))) return {rides: lines, shared: []};
  return {rides, shared: below.map(({raw}) => raw)};
}

/** "Đón HN 7h", "trả HP" and "800k" are no offers by themselves: each tells what the others leave open. */
function isOneRide(offers: string[]): boolean {
  if (offers.filter(offer => TYPED_TIME.test(offer)).length > 1 || offers.length < 2) return false;
  const rides = offers.map(normalizeRideText);
  return !rides.some(saysTaken) && FACTS.every(tells => rides.filter(tells).length < 2);
}

/** What an offer says once. */
const FACTS: readonly ((ride: string) => boolean)[] = [
  ride => PICKUP_WORD.test(ride),
  ride => DROP_OFF_WORD.test(ride),
  hasFare,
  ride =>
    namesRoute(ride) || (!PICKUP_WORD.test(ride) && !DROP_OFF_WORD.test(ride) && extractLocationHits(ride).length > 0),
];

/** "HN - HP mai", and the times of its rides in paragraphs below. */
function isRouteAboveTimes(blocks: Item[][]) {
  const [heading, ...lines] = blocks.flat();
  if (blocks[0]?.length !== 1 || !heading || !isHeading(heading, 0)) return false;
  const rideLike = lines.filter(({ride}) => isRideLike(ride));
  return rideLike.length > 0 && rideLike.map(readTimed).every(({terms}) => terms && !namesWay(terms));
}

function splitParagraphs(blocks: Item[][]): string[] | undefined {
  const paragraphs = blocks.map(lines => {
    const raw = joinLines(lines);
    return {raw, ride: normalizeRideText(raw), lines};
  });
  const {bodyItems, takenTrailers} = peelTrailingTakenLines(paragraphs);
  if (bodyItems.filter(({ride}) => isRideLike(ride)).length < 2) return;
  const offers: string[][] = [];
  for (const {raw, ride, lines} of bodyItems) {
    const last = offers.at(-1);
    if (last && isPhoneOnlyLine(ride)) last.push(raw);
    else offers.push(...splitSingleBlock(lines).map(offer => [offer]));
  }
  return appendTakenTrailers(joinParts(offers), takenTrailers);
}

function splitLine({raw: line, ride}: Item): string[] {
  const parted = splitRideLikeParts(line, INLINE_NUMBERS);
  const numbered =
    parted &&
    countsUp(parted) &&
    parted.map(({raw}) => {
      const {isListed, body} = readMarkers(raw);
      return isListed ? body : raw;
    });
  if (numbered) return propagateInlineWholeMessageTaken(numbered);

  const clauses = splitClauses(line, ride);
  if (clauses) return clauses;

  const parts = splitRideLikeParts(line, SEMICOLONS);
  if (!parts) return [line.replace(LIST_MARKER, '')];
  const {bodyItems, takenTrailers} = peelTrailingTakenLines(parts);
  return appendTakenTrailers(bodyItems.map(({raw}) => readMarkers(raw).body).filter(Boolean), takenTrailers);
}

/** "1. ... 2. ..." are numbers of rides, but not the one in "7h tối thứ 6. Có trẻ con". */
function countsUp(parts: Item[]): boolean {
  const numbers = parts.flatMap(({ride}) => OFFER_NUMBER.exec(ride)?.[1] ?? []);
  return numbers.length > 1 && numbers.every((number, i) => i === 0 || Number(number) === Number(numbers[i - 1]) + 1);
}

/**
 * "HN - HP 7h 700k và HP - HN 15h 700k", "HN - HP 5h 2 khách, 7h 1 khách, 250k/khách", "HN - HP 5h có xe rồi, còn cuốc
 * 7h": a time takes the route along, and the fare behind all of them. Not where the pieces share a place.
 */
function splitClauses(line: string, ride: string): string[] | undefined {
  const hasRest = STILL_OPEN.test(ride);
  if (!hasRest && !LATER_HOUR.test(ride) && !hasTwoAmounts(ride)) return;

  const [start = '', ...rest] = line.split(CLAUSES);
  if (rest.length === 0 || rest.length > MOST_CLAUSES) return;
  const first = toItem(readMarkers(start).body.trim());
  const isFirstGone = saysTaken(first.ride);
  if (!isOwnRide(first.ride) && !(hasRest && isFirstGone)) return;

  const route = (BEFORE_TIME.exec(first.raw) ?? (isFirstGone ? BEFORE_CLOSING.exec(first.raw) : null))?.[0].trim();
  const isPriced = hasFare(first.ride);
  const offers = [first.raw];
  const shared: string[] = [];
  const {bodyItems, takenTrailers} = peelTrailingTakenLines(toItems(rest.map(clause => readMarkers(clause).body)));
  for (const {raw, ride} of bodyItems) {
    if (shared.length > 0) shared.push(raw);
    else if (isWholeOffer(ride)) offers.push(raw);
    else if (isFirstGone && STILL_OPEN.test(ride)) offers.push(route && !namesWay(ride) ? `${route} ${raw}` : raw);
    else if (!isRideLike(ride)) offers.push(`${offers.pop()}, ${raw}`);
    else if (route && isTimed({raw, ride}) && (isFirstGone || isPriced === hasFare(ride)))
      offers.push(`${route} ${raw}`);
    else if (offers.length > 1 && !isPriced && hasFare(ride)) shared.push(raw);
    else return;
  }
  return offers.length > 1 ? appendTakenTrailers(offers, [...shared, ...takenTrailers]) : undefined;
}

/** Hardly any line has two fares: the others need not be cut. */
function hasTwoAmounts(ride: string): boolean {
  AMOUNTS.lastIndex = 0;
  return AMOUNTS.test(ride) && AMOUNTS.test(ride);
}

/** "7h 2 khách", not the way back at "17h về 700k". */
function isTimed(item: Item): boolean {
  const {terms} = readTimed(item);
  return terms !== '' && !LEG.test(terms);
}

/** "HN - HP mai:", and below it "5h 1 khách 300k", "7h bao xe 800k": each of them takes the route along. */
function splitTimesUnderRoute(lines: Item[]): string[] | undefined {
  if (!lines.some(isHeading)) return;
  let heading: string | undefined;
  let timed = 0;
  const offers: string[][] = [];
  for (const [i, line] of lines.entries()) {
    const {body, terms} = readTimed(line);
    if (isHeading(line, i) || BARE_ROUTE.test(line.ride)) {
      if (line.raw.length > LONGEST_HEADING) return;
      heading = line.raw;
    } else if (heading && terms) {
      if (namesWay(terms)) return;
      offers.push([heading, body]);
      timed++;
    } else if (isWholeOffer(line.ride)) offers.push([body]);
    else if (heading && isPricedPlace(line.ride)) {
      offers.push([heading, body]);
      timed++;
    } else offers.at(-1)?.push(line.raw);
  }
  return timed > 1 ? joinParts(offers) : undefined;
}

/** "Đi Nội Bài:", and below it "Hà Đông 250k". */
const isPricedPlace = (ride: string) => hasFare(ride) && !namesWay(ride) && extractLocationHits(ride).length > 0;

/** What a line says behind the time that it begins with; nothing where it tells no terms of a ride. */
function readTimed({raw}: Item): {body: string; terms: string} {
  const {body} = readMarkers(raw);
  const ride = normalizeRideText(body);
  const terms = ride.replace(LEADING_TIME, '');
  return {body, terms: terms !== ride && hasTerms(terms) ? terms : ''};
}

/** It names a route, or one end of it, for the lines below it, and nothing else of a ride. */
const isHeading = ({raw, ride}: Item, index: number) =>
  (index === 0 || raw.endsWith(':')) &&
  !hasFareOrTime(ride) &&
  (namesWay(ride) || namesBothEnds(ride)) &&
  !readMarkers(raw).isListed;

/** Each offer repeats its heading: long ones over many lines would make a text without end. */
const LONGEST_HEADING = 60;

/** Numbers or bullets; a line without one goes on with the offer before it, unless it tells of a ride itself. */
function splitList(lines: Item[]): string[] | undefined {
  const rows = lines.map(({raw}) => readMarkers(raw));
  if (rows.filter(({isListed}) => isListed).length < 2) return;
  const offers: string[][] = [];
  for (const {isListed, body} of rows) {
    const ride = normalizeRideText(body);
    const last = offers.at(-1);
    const goesOn = isListed
      ? isPhoneOnlyLine(ride)
      : !isRideLike(ride) || (!tellsRoute(ride) && isDetail(ride) && !isOtherFare(ride, last));
    if (last && goesOn) last.push(body);
    else if (isListed) offers.push(...(splitRideLikeParts(body, SEMICOLONS)?.map(({raw}) => [raw]) ?? [[body]]));
    else if (!goesOn) offers.push([body]);
  }
  return joinParts(offers);
}

const tellsRoute = (ride: string) => isRouteLine(ride) || namesRoute(ride) || isOwnRide(ride);

/** It can belong to the ride above it, unlike "cuốc 7h đã có xe". */
const isDetail = (ride: string) => (isRideLike(ride) || hasFareOrTime(ride)) && !saysTaken(ride);

/** "Ôm cả 2 cuốc 1tr", below an offer that has its own fare. */
const isOtherFare = (ride: string, above: string[] = []) =>
  hasFare(ride) && hasFare(normalizeRideText(above.join(' ')));

/** A line that tells of a ride, but not from where to where, goes on with the offer before it, else with the next. */
function splitRouteLines(lines: Item[]): string[] | undefined {
  if (lines.filter(({ride}) => isRouteLine(ride) || isOwnRide(ride)).length < 2) return;
  const told = lines.filter(({ride}) => tellsRoute(ride) || isDetail(ride) || isPhoneOnlyLine(ride));
  return groupLines(told, (ride, above) => tellsRoute(ride) || isOtherFare(ride, above));
}

/** "HN - HP 7h", "HP - HN 17h", and a line with the fare for both. */
function isThereAndBack(lines: Item[]): boolean {
  const rides = lines.length > 2 ? lines.map(({ride}) => ride).filter(isRideLike) : [];
  if (rides.length !== 3 || rides.findIndex(hasFare) !== 2) return false;
  const [there = [], back = [], fare = []] = rides.map(ride => extractLocationHits(ride).map(hit => hit.locationId));
  return there.length > 1 && there.slice(0, 2).join() === back.slice(0, 2).reverse().join() && fare.length === 0;
}

/** "7h 2 khách", the places and the fare on lines below it, then the next time. */
function splitGroups(lines: Item[], first: RegExp): string[] | undefined {
  const offers = groupLines(lines, ride => first.test(ride)) ?? [];
  return offers.filter(offer => hasRouteAndPrice(normalizeRideText(offer))).length > 1 ? offers : undefined;
}

/** Each offer with the lines below it; a heading goes with the first. */
function groupLines(lines: Item[], begins: (ride: string, above?: string[]) => boolean): string[] | undefined {
  const groups: string[][] = [];
  let hasBegun = false;
  for (const {raw, ride} of lines) {
    const last = groups.at(-1);
    const isFirst = begins(ride, last);
    if (last && !(isFirst && hasBegun)) last.push(raw);
    else groups.push([raw]);
    hasBegun ||= isFirst;
  }
  return groups.length > 1 ? joinParts(groups) : undefined;
}

const isField = ({ride}: Item) => FIELD.test(ride);

const SLOGAN = /^[^a-z\d]*(?:hoi|nhom|cong dong|group)\b/;
const BLANK_LINES = /\n\s*\n/;
const SEMICOLONS = /;\s+/;
const CLAUSES = /(?<=\s)(?:v[àa]\p{M}*|\+)\s+|[/,.;]\s+/iu;
/** "Em còn 1 cuốc", after another one that is gone. */
const STILL_OPEN = /\bcon (?:lai )?(?:\d+ |mot )?(?:cuoc|keo|chuyen|khach|lich)\b/;

const AMOUNTS = /\d ?(?:k|tr|trieu|cu|lit|xi|tram|nghin|ngan)\b|\dtr\d|(?<!\d)[1-9]\d0\b/g;
/** Each offer repeats the route: many of them would make a text without end. */
const MOST_CLAUSES = 30;
const LATER_HOUR = new RegExp(`(?:[,;./+]| va) (?:(?:${DAY_PERIODS}) )?\\d{1,2} ?[hg:]`);
const TYPED_TIME = /\d{1,2}\s*[hg:]/i;
/** No longer than a heading. */
const BEFORE_TIME = /^.{1,60}?(?=\d{1,2}\s*[hg:])/i;
const BEFORE_CLOSING = /^.{1,60}?(?=\s(?:đã|da|có|co|xong|hết|het|chốt|chot)\s)/iu;
const LEG = /\b(?:di|ve|don|tra)\b/;
const PICKUP_WORD = /\bdon\b/;
const DROP_OFF_WORD = /\btra\b/;
const FIELD = /^(?:(?:diem )?(?:don|tra)|gia|cuoc phi|gio|thoi gian|sdt|lh|lien he|xe|khach|ghi chu|note) ?[:.-]/;
const PICKUP = /^(?:diem )?don/;

const TIME = `\\d{1,2} ?[hg:]\\d{0,2}${MINUTE_UNIT}?`;
const TIMES = `${TIME}(?: ?[-/ ] ?${TIME})?`;
const TIME_LED = new RegExp(`^${TIMES} (?:${LOAD})\\b`);
/** "HN - HP", and nothing else. */
const BARE_ROUTE = /^(?!(?:don|tra)\b)[a-z][a-z ]*->? ?[a-z][a-z ]*$/;
const LEADING_TIME = new RegExp(
  `^(?:(?:${DAY_PERIODS})(?: (?:nay|mai))? )?${TIMES}(?: (?:${DAY_PERIODS}))?(?![a-z\\d])`,
);

const OFFER_NUMBER = /^(?:[^\d]{0,24}\b(?:cuoc|keo|chuyen) ?)?(\d{1,2}) ?[:.)-]/;

import {saysGone} from '../is-it-a-ride/gone';
import {speaksForAll} from '../is-it-a-ride/noise';
import {extractPhoneNumbers} from '../people-and-cars/phone-numbers';
import {normalizeRideText} from '../ride-text';
import {INLINE_NUMBERS, LIST_MARKER, readMarkers} from './list-markers';
import {EACH} from './one-trip';
import {hasFare, hasFareOrTime, isOwnRide, isRideLike, namesBothEnds, namesRoute} from './ride-cues';
import {splitRidesInARow, tellsTwice} from './rides-in-a-row';
import {appendTakenTrailers, type Item, peelTrailingTakenLines} from './taken-trailers';

/**
 * Cuts a chat message into its ride offers, as typed, each on one line. Whoever numbers his rides, or parts them by
 * semicolons, shows where each begins: that holds if every piece names both ends of a ride. Else the next ride begins where
 * the post tells again what it has told already: an hour, a fare or a load.
 */
export function splitTripMessage(typed: string): string[] {
  const lines = leaveOutSlogans(toItems(typed.replace(INLINE_NUMBERS, '\n').split('\n')));
  if (lines[0] && speaksForAll(lines[0].ride)) return [joinLines(lines)];
  const offers = splitSingleBlock(lines);
  const isRepeated = tellsTwice(lines);
  // "- Đón HN 7h", "- Trả HP", "- 800k"
  const isOneRide = !isRepeated && lines.filter(({ride}) => namesBothEnds(ride)).length < 2;
  if (isOneRide && offers.length > 1) return [offers.join(' ')];
  return (isRepeated && leavesOpen(offers) && splitRidesInARow(lines)) || offers;
}

/** One offer for all, or one that lacks an end; a mere heading, or a fare that only one of them tells. */
function leavesOpen(offers: string[]): boolean {
  const rides = offers.map(normalizeRideText);
  const isHeaded = rides.slice(0, 1).some(ride => !hasFareOrTime(ride));
  return rides.length === 1 || isHeaded || rides.filter(hasFare).length === 1 || !rides.every(namesBothEnds);
}

/** "NHÓM XE NỘI BÀI - HÀ NỘI 24/7" above a ride names none of its places. */
function leaveOutSlogans(lines: Item[]): Item[] {
  const others = lines.filter(({ride}) => !SLOGAN.test(ride) || hasFareOrTime(ride));
  return others.length < lines.length && others.some(({ride}) => namesBothEnds(ride)) ? others : lines;
}

/** Lines that belong together: a list, a line for each ride, or one ride over all of them. */
function splitSingleBlock(lines: Item[]): string[] {
  const [first] = lines;
  if (!first) return [];
  if (lines.length === 1) return splitLine(first);

  const {bodyItems, takenTrailers} = peelTrailingTakenLines(lines);
  const offers = splitList(bodyItems);
  return offers ? appendTakenTrailers(offers, takenTrailers) : [joinLines(lines)];
}

/** The pieces between the cuts, when at least two of them tell of a ride. */
function splitRideLikeParts(text: string, cut: RegExp): Item[] | undefined {
  if (!cut.test(text)) return; // To split tries the pattern anew at every letter.
  const parts = toItems(text.split(cut));
  return parts.filter(part => isRideLike(part.ride)).length > 1 ? parts : undefined;
}

const isPhoneOnlyLine = (ride: string) => !isRideLike(ride) && extractPhoneNumbers(ride).length > 0;

const toItems = (texts: string[]): Item[] =>
  texts
    .map(text => text.trim())
    .filter(Boolean)
    .map(toItem);

const toItem = (raw: string): Item => ({raw, ride: normalizeRideText(raw)});

const joinLines = (lines: Item[]) => lines.map(line => line.raw).join(' ');

const joinParts = (offers: string[][]) => offers.map(parts => parts.filter(Boolean).join(' ')).filter(Boolean);

function splitLine({raw: line}: Item): string[] {
  const parts = splitRideLikeParts(line, SEMICOLONS);
  if (!parts) return [line.replace(LIST_MARKER, '')];
  const {bodyItems, takenTrailers} = peelTrailingTakenLines(parts);
  return appendTakenTrailers(bodyItems.map(({raw}) => readMarkers(raw).body).filter(Boolean), takenTrailers);
}

/** Numbers or bullets; a line without one goes on with the offer before it, unless it tells of a ride itself. */
function splitList(lines: Item[]): string[] | undefined {
  const rows = lines.map(({raw}) => readMarkers(raw));
  if (rows.filter(({isListed}) => isListed).length < 2) return;
  const offers: string[][] = [];
  for (const {isListed, body} of rows) {
    const ride = normalizeRideText(body);
    const last = offers.at(-1);
    const goesOn = isListed ? isPhoneOnlyLine(ride) : !tellsRoute(ride) && !saysGone(ride) && !isOtherFare(ride, last);
    if (last && goesOn) last.push(body);
    else if (isListed) offers.push(...(splitRideLikeParts(body, SEMICOLONS)?.map(({raw}) => [raw]) ?? [[body]]));
    else if (!goesOn) offers.push([body]);
  }
  return joinParts(offers);
}

const tellsRoute = (ride: string) => namesRoute(ride) || isOwnRide(ride);

/** "Ôm cả 2 cuốc 1tr", below an offer that has its own fare; not "khách lẻ 200k/ghế" and "ck 30k/cuốc". */
const isOtherFare = (ride: string, above: string[] = []) =>
  hasFare(ride) && !EACH.test(ride) && hasFare(normalizeRideText(above.join(' ')));

const SLOGAN = /^[^a-z\d]*(?:hoi|nhom|cong dong|group)\b(?! \d)/;
const SEMICOLONS = /;\s+/;

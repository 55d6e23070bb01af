import {speaksForAll} from '../is-it-a-ride/noise';
import {extractPhoneNumbers} from '../people-and-cars/phone-numbers';
import {normalizeRideText} from '../ride-text';
import {INLINE_NUMBERS, LIST_MARKER, readMarkers} from './list-markers';
import {EACH} from './one-trip';
import {hasFare, hasFareOrTime, isOwnRide, isRideLike, namesBothEnds, namesRoute} from './ride-cues';
import {splitRidesInARow, tellsTwice} from './rides-in-a-row';
import {appendTakenTrailers, type Item, peelTrailingTakenLines} from './taken-trailers';

/**
 * Cuts a chat message into its ride offers, as typed, each on one line. Whoever numbers his rides, or sets signs
 * before them, shows where each begins: that holds if every piece names both ends of a ride. Else the next ride begins where
 * the post tells again what it has told already: an hour, a fare or a load.
 */
export function splitTripMessage(typed: string): string[] {
  const lines = leaveOutSlogans(readLines(typed));
  if (lines[0] && speaksForAll(lines[0].ride)) return [joinLines(lines)];
  const {bodyItems, takenTrailers} = peelTrailingTakenLines(lines);
  return appendTakenTrailers(cutRides(bodyItems), takenTrailers);
}

function cutRides(lines: Item[]): string[] {
  const offers = splitList(lines);
  const isRepeated = tellsTwice(lines);
  // "- Đón HN 7h", "- Trả HP", "- 800k"
  const isOneRide = !isRepeated && lines.filter(({ride}) => namesBothEnds(ride)).length < 2;
  if (isOneRide && offers.length > 1) return [offers.join(' ')];
  return (isRepeated && leavesOpen(offers) && splitRidesInARow(lines)) || offers;
}

/** Semicolons and numbers begin new lines, too. */
const readLines = (typed: string): Item[] =>
  typed
    .replace(INLINE_NUMBERS, '\n')
    .split(/\n|;\s/)
    .map(line => line.trim())
    .filter(Boolean)
    .map(raw => ({raw, ride: normalizeRideText(raw)}));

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

const joinLines = (lines: Item[]) => lines.map(line => line.raw).join(' ');

/**
 * The rides of a list with numbers or bullets, or all lines as one ride. A line without one goes on with the offer before it,
 * unless it tells of a ride itself or heads the next.
 */
function splitList(lines: Item[]): string[] {
  const rows = lines.map(({raw}) => readMarkers(raw));
  if (rows.filter(({isListed}) => isListed).length < 2)
    return [joinLines(lines).replace(LIST_MARKER, '')].filter(Boolean);
  const offers: string[][] = [];
  for (const {isListed, body} of rows) {
    const ride = normalizeRideText(body);
    const last = offers.at(-1);
    const goesOn = isListed ? isPhoneOnlyLine(ride) : !tellsRoute(ride) && !isOtherFare(ride, last);
    if (last && goesOn) last.push(ride.endsWith(':') ? '' : body);
    else if (isListed || !goesOn) offers.push([body]);
  }
  return offers.map(parts => parts.filter(Boolean).join(' ')).filter(Boolean);
}

const isPhoneOnlyLine = (ride: string) => !isRideLike(ride) && extractPhoneNumbers(ride).length > 0;
const tellsRoute = (ride: string) => namesRoute(ride) || isOwnRide(ride);

/** "Ôm cả 2 cuốc 1tr", below an offer that has its own fare; not "khách lẻ 200k/ghế" and "ck 30k/cuốc". */
const isOtherFare = (ride: string, above: string[] = []) =>
  hasFare(ride) && !EACH.test(ride) && hasFare(normalizeRideText(above.join(' ')));

const SLOGAN = /^[^a-z\d]*(?:hoi|nhom|cong dong|group)\b(?! \d)/;

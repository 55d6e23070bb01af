import {mayMeanRide} from '../core/named-ride';
import {DAY_MS, MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {readWords} from '../core/text/read-offers';
import {readNamedDay} from '../core/text/time/departure-day';
import {BESIDE, type Clause, nameRide, readClauses} from '../core/text/told/clauses';
import type {OfferedRide} from './one-car';
import {asks} from './ride-talk';

/**
 * The moment to which a poster moves a ride: "khách delay 23h15 mới hạ", "bay trễ 1 tiếng nhé", "dời sang chủ nhật". She tells
 * by how much, or names one other hour near the ride's own. One that had none leaves at the first hour that she tells for it.
 * Undefined: she doesn't, or it is in doubt, and the driver reads it.
 */
export function readMovedPickup(text: string, ride: OfferedRide, saidAtMs = Date.now()): number | undefined {
  const {segment} = ride.match;
  const clauses = MAY_TELL.test(text) ? readClauses(text).filter(({typed}) => !asks(typed)) : []; // Not of most talk.
  if (!clauses.every(clause => mayMeanRide(nameRide(clause), segment))) return undefined;
  const {byId, matchesTarget} = getDefaultLocationDictionary();
  /** "15h có mặt ở sân bay" tells when he is to be there with his customer, whom he picks up elsewhere. */
  const isElsewhere = ({typed, kinds}: Clause) => {
    const places = GOES_TO.test(kinds) ? readWords(typed).locationHits : [];
    const isOrigin = (id: string) =>
      matchesTarget(id, [segment.originId ?? '']) || matchesTarget(segment.originId ?? '', [id]);
    return places.length > 0 && !places.some(({locationId}) => isOrigin(locationId));
  };
  const beforeMs = pickupAtMs(segment, ride.message.receivedAtMs);
  const ownDayMs = startOfDay(beforeMs ?? segment.departureDayMs ?? saidAtMs);
  const dayMs = readNamedDay(text, saidAtMs) ?? ownDayMs;
  const isOtherDay = dayMs !== ownDayMs;
  if (isOtherDay && !clauses.some(({kinds}) => TO_DAY.test(kinds))) return undefined; // "Mai chị báo lại"
  const nearMs = beforeMs ?? Math.max(saidAtMs, ownDayMs) + DAY_MS / 4;

  const lands = byId.get(segment.originId ?? '')?.kind === 'airport';
  const isMove = clauses.some(({kinds}) => /\b(?:move|late|early|again|not)\b/.test(kinds));
  const pickup = {aroundMs: nearMs + dayMs - ownDayMs, lands, isMove, isFirst: beforeMs === undefined};
  const told = clauses.flatMap(clause => (isElsewhere(clause) ? [] : listTimes(clause, pickup)));
  const surest = Math.min(...told.map(({rank}) => rank));
  const moments = new Set(told.flatMap(({rank, atMs}) => (rank === surest ? atMs : [])));
  const [atMs = isOtherDay && beforeMs && pickup.aroundMs, ...others] = moments;
  const isMoved = atMs && Math.abs(atMs - (beforeMs ?? 0)) >= 15 * MINUTE_MS;
  return isMoved && others.length === 0 ? atMs : undefined;
}

/** What is known of a pickup before somebody tells its hour. */
interface Pickup {
  aroundMs: number;
  /** Its customer comes by plane. */
  lands: boolean;
  isMove: boolean;
  isFirst: boolean;
}
interface Told {
  /** An hour "đón" beats a delay: 0 is the surest. */
  rank: 0 | 1 | 2;
  atMs: number;
}

/** The moments that a clause tells. */
function listTimes({words, kinds}: Clause, {aroundMs, lands, isMove, isFirst}: Pickup): Told[] {
  const isClosed = ONLY_TIME.test(kinds);
  return words.flatMap(({kind, typed}, at) => {
    const before = words.slice(0, at).reduce((all, word) => `${all}${word.kind} `, '');
    const behind = words.slice(at + 1).reduce((all, word) => `${all} ${word.kind}`, '');
    const isSpan = kind === 'span' || (kind === 'hour' && /\blate $/.test(before) && SHORT.test(typed));
    return (isSpan ? readSpan(typed, before) : kind === 'hour' && readHour(typed, before, behind)) || [];
  });

  /** "Delay 1 tiếng"; not "em trễ 20p rồi", and who takes a flight that is late may leave home as before. */
  function readSpan(typed: string, before: string): Told | undefined {
    const isOfFlight = /\bflight\b/.test(before) && !lands;
    if (!isClosed || isOfFlight || !SHIFTS.test(before)) return undefined;
    const unit = /ti|g|h$/i.test(typed) ? 60 : 1;
    const minutes = (Number.parseInt(typed, 10) || 0.5) * unit + (/r[ưu]/i.test(typed) ? 30 : 0);
    return {rank: 2, atMs: aroundMs + (/\bearly\b/.test(before) ? -minutes : minutes) * MINUTE_MS};
  }

  function readHour(typed: string, before: string, behind: string): Told | undefined {
    const {departureMinute: minute} = readWords(typed);
    if (minute === null || LIMITS.test(before) || /^ move hour/.test(behind)) return undefined;
    const step = minute >= 13 * 60 || PART.test(typed) ? DAY_MS : DAY_MS / 2; // "7h" may be either.
    const ofDayMs = startOfDay(aroundMs) + minute * MINUTE_MS;
    const atMs = ofDayMs + Math.round((aroundMs - ofDayMs) / step) * step;
    const minutes = (atMs - aroundMs) / MINUTE_MS;
    const isWithin = (from: number, to: number) => isFirst || (minutes >= from && minutes <= to);
    if (OF_FLIGHT_BEFORE.test(before) || OF_FLIGHT_BEHIND.test(behind))
      return lands && isWithin(0, 240) ? {rank: 1, atMs} : undefined;
    const isOfPickup = PICKUP_BEFORE.test(before) || PICKUP_BEHIND.test(behind);
    if (isOfPickup || (isClosed && /\bgo\b/.test(kinds)))
      return isWithin(-240, isMove ? 720 : 240) ? {rank: 0, atMs} : undefined;
    return isClosed && (isMove ? isWithin(-120, 720) : isWithin(-60, 90)) ? {rank: 1, atMs} : undefined;
  }
}

const GOES_TO = /\b(?:pickup|go)\b.*\bplace\b/;
/** Words that may stand between an hour and what it is for. */
const WHO = '(?:customer|self|title|name|all|when|part|polite|day|on|is)';
const ONLY_TIME = new RegExp(`^(?:(?:${BESIDE}|all|is|on|pickup|go|move|late|early|flight|phone|money|span)(?: |$))+$`);
/** "1h", "2 giờ": behind a delay it tells how long. */
const SHORT = /^[1-4] ?(?:h|giờ|gio|g)$/i;
const SHIFTS = /^(?!(?:polite )*self late).*\b(?:late|early|move)\b/;
/** "Trước 9h", "hẹn bác sĩ 9h". */
const LIMITS = /\b(?:else|not) $/;
const PART = /s[aá]ng|tr[uư]a|chi|t[oố]i|[dđ][eê]m/i;
const OF_FLIGHT_BEFORE = new RegExp(`\\bflight (?:(?:late|flight|go|${WHO}) )*$`);
const OF_FLIGHT_BEHIND = new RegExp(`^(?: ${WHO})* flight`);
const PICKUP_BEFORE = new RegExp(`\\b(?:pickup|move|on) (?:${WHO} )*$`);
const PICKUP_BEHIND = new RegExp(`^(?: ${WHO})* (?:pickup|not)|^(?: ${WHO})* when go`);
/** "8h", "8 giờ", "8 rưỡi", "20p", "nửa tiếng"; "sang chủ nhật". */
const MAY_TELL = /\d ?[hgrpt:k]|ti[eế]ng|\b(?:sang|qua|l[eê]n|d[oờ]i)\b/i;
/** "Dời sang chủ nhật", "9h30 mai đón nhé", "mai mới đi". */
const TO_DAY = new RegExp(`\\bmove (?:(?:hour|${WHO}) )*(?:day|figure)|hour day(?: ${WHO})* pickup|day when go`);

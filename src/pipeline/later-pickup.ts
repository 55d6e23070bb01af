import {wrapMinute} from '../base/minute-of-day';
import {withoutUndefined} from '../base/without-undefined';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {foldWords} from '../core/text/ride-text';
import {wholeWord} from '../core/text/words';
import {mayMeanRide} from './named-ride';
import type {OfferedRide} from './one-car';

/**
 * The time to which a poster puts a ride off, mostly as its flight is late: "khách delay 23h15 mới hạ", "bay trễ 1 tiếng
 * nhé". Undefined: he doesn't, or tells of another ride.
 */
export function readLaterPickup(text: string, {match, message}: OfferedRide) {
  const words = foldWords(text);
  const beforeMs = pickupAtMs(match.segment, message.receivedAtMs);
  if (beforeMs === undefined || words.length > 100 || !PUTS_OFF.test(words) || OTHER_RIDE.test(words)) return undefined;
  if (!mayMeanRide(text, match.segment)) return undefined;
  const before = match.segment.departureMinute ?? 0;
  const departureMinute = readMinute(text, words, before);
  if (departureMinute === null) return undefined;
  const minutes = wrapMinute(departureMinute - before);
  if (minutes < 10 || minutes > 480) return undefined;
  // Where the offer named its day, it may be the next one by now.
  const departureDayMs = match.segment.departureDayMs && startOfDay(beforeMs + minutes * MINUTE_MS);
  return withoutUndefined({departureMinute, departureDayMs});
}

function readMinute(text: string, words: string, before: number): number | null {
  const [, minutes, hours] = LATE_BY.exec(words) ?? [];
  if (minutes || hours) return wrapMinute(before + Number(minutes ?? Number(hours) * 60));
  // "Khách 22h15 delay sang 23h30", "0h15 mới hạ"
  const said = parseTripSegment(words.slice(words.search(PUTS_OFF)));
  const {departureMinute, priceVnd} = parseTripSegment(text);
  return priceVnd === null ? (said.departureEndMinute ?? said.departureMinute ?? departureMinute) : null;
}

const LATE = '(?:delay|tre|cham|muon|lui|hoan)';
const PUTS_OFF = wholeWord(
  LATE,
  'moi (?:ha|bay|toi|den|ra|dap|ve)',
  'doi (?:gio|sang|den|toi|lai|don)',
  'chuyen sang',
  '(?:lo|nho|rot) chuyen',
);
/** "Delay 1h" tells how long, "delay 1h sáng" the hour. */
const LATE_BY = new RegExp(
  `\\b${LATE} (?:(?:them|khoang|tam|hon|mat) )*(?:(\\d{1,2}) ?(?:p|ph|phut)|([1-4]) ?(?:h|tieng))\\b(?! (?:moi|sang|dem))`,
);
const OTHER_RIDE = /\bkhach (?:nua|khac|tiep|sau)\b|\bthem (?:\d |mot )?(?:khach|cuoc)\b/;

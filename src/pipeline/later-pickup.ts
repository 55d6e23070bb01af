import {wrapMinute} from '../base/minute-of-day';
import {MINUTE_MS, pickupAtMs} from '../core/pickup-time';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {foldWords} from '../core/text/ride-text';
import {wholeWord} from '../core/text/words';
import {mayMeanRide} from './named-ride';
import type {OfferedRide} from './one-car';

/**
 * The minute of the day to which a poster puts a ride off, mostly as its flight is late: "khách delay 23h15 mới hạ", "bay
 * trễ 1 tiếng nhé". Undefined: he doesn't, or tells of another ride.
 */
export function readLaterPickup(text: string, {match, message}: OfferedRide): number | undefined {
  const words = foldWords(text);
  const beforeMs = pickupAtMs(match.segment, message.receivedAtMs);
  if (beforeMs === undefined || words.length > 100 || !PUTS_OFF.test(words) || OTHER_RIDE.test(words)) return undefined;
  if (!mayMeanRide(text, match.segment)) return undefined;
  const departureMinute = readMinute(text, words, match.segment.departureMinute ?? 0);
  const laterMs = pickupAtMs({...match.segment, departureMinute}, message.receivedAtMs) ?? 0;
  const minutes = (laterMs - beforeMs) / MINUTE_MS;
  return departureMinute !== null && minutes >= 10 && minutes <= 480 ? departureMinute : undefined;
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

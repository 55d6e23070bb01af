import {mayMeanRide} from '../core/named-ride';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {readWords} from '../core/text/read-offers';
import {foldWords, normalizeRideText} from '../core/text/ride-text';
import {foldTalk} from '../core/text/talk';
import {readNamedDay} from '../core/text/time/departure-day';
import {applyVietnameseTimePeriod, isOfPassenger} from '../core/text/time/departure-time';
import {findAll, joinAccents} from '../core/text/words';
import type {OfferedRide} from './one-car';
import {asks, CLAUSES} from './ride-talk';

/**
 * The moment to which a poster moves a ride: "khách delay 23h15 mới hạ", "bay trễ 1 tiếng nhé", "dời sang chủ nhật". He tells
 * by how much, or names one other hour near the ride's own. Undefined: he doesn't, or it is in doubt, and the driver reads it.
 */
export function readMovedPickup(text: string, ride: OfferedRide, saidAtMs = Date.now()): number | undefined {
  const {segment} = ride.match;
  const {departureMinute: before} = segment;
  const beforeMs = pickupAtMs(segment, ride.message.receivedAtMs);
  const isMoved = text.length <= 100 && MAY_MOVE.test(foldWords(text)) && !asks(text); // Of most messages nothing else is read.
  if (beforeMs === undefined || before === null || !isMoved || !mayMeanRide(text, segment)) return undefined;
  const {priceVnd, departureMinute} = readWords(text);
  if (priceVnd !== null) return undefined;
  const told = text.replace(/[^,.;!\n]+/g, clause => (asks(clause) ? '' : clause)); // "15h em rảnh không, chị có cuốc nữa"
  const words = normalizeRideText(joinAccents(told).replace(LOOKALIKES, ' ')).replace(OLD_HOUR, '');
  const dayMs = readNamedDay(text, saidAtMs) ?? startOfDay(beforeMs);
  if (dayMs !== startOfDay(beforeMs))
    return TO_DAY.test(words) ? dayMs + (departureMinute ?? before) * MINUTE_MS : undefined;
  const lands = getDefaultLocationDictionary().byId.get(segment.originId ?? '')?.kind === 'airport';
  const isMove = MOVES.test(words);
  const [minutes = 0, ...others] = words
    .split(CLAUSES)
    .filter(clause => !OTHER.test(clause))
    .flatMap(clause => readDelay(clause, lands) || listShifts(clause, lands, before, isMove));
  return others.length > 0 || Math.abs(minutes) < 15 ? undefined : beforeMs + minutes * MINUTE_MS;
}

/** A customer whose flight is an hour late may leave home as before. */
function readDelay(words: string, lands: boolean): number {
  const [, early, minutes, hours] = (lands || !/\bbay\b/.test(words) ? DELAY.exec(words) : null) ?? [];
  return (Number(minutes ?? 0) + Number(hours ?? 0) * 60) * (early ? -1 : 1);
}

/**
 * By how many minutes the hours in the words differ from the ride's own. Without a word as "delay" an hour counts only
 * where it stands nearly alone: not in "cụ hẹn bác sĩ 9h30".
 */
function listShifts(clause: string, lands: boolean, before: number, isMove: boolean): number[] {
  const isAlone = foldTalk(clause).replace(CALLED, '').replace(HOURS, '7h').split(' ').length <= 4;
  const [earliest, latest] = isMove ? [-120, 240] : isAlone ? [-60, 60] : [0, 0];
  return findAll(HOURS, clause)
    .filter(({0: hour, index: start}) => lands || !isOfPassenger(clause, {start, end: start + hour.length}))
    .map(([, hour, minutes, part]) => {
      const shift = applyVietnameseTimePeriod(Number(hour), part) * 60 + Number(minutes ?? 0) - before;
      const round = part ? 1440 : 720; // "7h" may be either.
      return ((shift + 1440 + round / 2) % round) - round / 2;
    })
    .filter(shift => shift !== 0 && shift >= earliest && shift <= latest);
}

/** "A ơi … 4h30 em nhé" */
const CALLED = /^(?:[a-z]+ ){1,2}oi | (?:em|anh|chi|a|c)$/g;
/** "8h", "8 giờ", "8 rưỡi", "20p", "1 tiếng"; "sang chủ nhật" */
const MAY_MOVE = /\d ?[hgrpt]|\b(?:sang|qua|len)\b/;
const HOURS = /\b(\d{1,2})[h:](\d\d)?\b(?: (sang|trua|chieu|toi)\b)?/g;
/** "Delay 1h" tells how long, "delay 1h sáng" the hour. */
const DELAY =
  /\b(?:delay|tre|cham|muon|lui|hoan|(som))(?: (?:lai|them|khoang|tam|hon|mat))* (?:(\d{1,2}) ?(?:p|ph|phut)|([1-4]) ?(?:h|tieng))\b(?! (?:moi|sang|dem))/;
const TO_DAY =
  /\b(?:doi|chuyen|lui|hoan|day)(?: lich)? (?:sang|qua|len) (?:ngay |sang |chieu |toi )?(?:mai|kia|mot|thu|t[4-7]|cn|chu|\d)/;
const MOVES =
  /\b(?:delay|tre|cham|muon|lui|hoan|som|doi|day|nham|moi (?:di|ra|ve|toi|ha|dap|xuong)|van (?:(?:di|don|la|luc) )?(?=\d{1,2}[h:]))\b/;
/** "Đổi từ 9h30 sang 11h": she may tell it twice. */
const OLD_HOUR = /\b\d{1,2}[h:](?:\d\d)? (?=(?:sang|qua|len|xuong|thanh) \d{1,2}[h:])/g;
/** Without its accents "đợi" is "đổi", and "muốn" is "muộn". */
const LOOKALIKES = /đợi|muốn/giu;
/** Something else happens then: "18h em gọi lại", "9h phải có mặt ở viện", "đừng trễ 20p", "15h còn khách nữa". */
const OTHER =
  /\b(?:goi|gui|nhan|(?:em|chi) bao|truoc|nhat|(?<!moi )dung|neu|hom qua|phai co mat|khach nua|them (?:\d |mot )?khach)\b/;

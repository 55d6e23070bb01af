import {wrapMinute} from '../base/minute-of-day';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {getDefaultLocationDictionary} from '../core/places/location-dictionary';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {readOffers} from '../core/text/read-offers';
import {foldWords, stripVietnameseDiacritics} from '../core/text/ride-text';
import {readNamedDay} from '../core/text/time/departure-day';
import type {TripSegment} from '../core/text/trip-segment';
import {joinAccents, wholeWord} from '../core/text/words';
import {mayMeanRide} from './named-ride';
import type {OfferedRide} from './one-car';
import {asks} from './ride-talk';

/**
 * The moment to which a poster moves a ride: "khách delay 23h15 mới hạ", "bay trễ 1 tiếng nhé", "khách đi sớm hơn, 5h nhé",
 * "dời sang chủ nhật". Undefined: he doesn't, or tells of another ride.
 */
export function readMovedPickup(text: string, ride: OfferedRide, saidAtMs = Date.now()): number | undefined {
  const pickupMs = tellsOfMove(text) && !asks(text) ? readMove(text, ride, saidAtMs) : undefined;
  return pickupMs !== undefined && mayMeanRide(text, ride.match.segment) ? pickupMs : undefined;
}

/** Most messages do not, and nothing else has to be read of them. */
export function tellsOfMove(text: string): boolean {
  const words = foldMove(joinAccents(text).replace(LOOKALIKES, ' '));
  return (
    words.length <= 100 &&
    (DAY_MOVES.test(words) || ENDS_WITH_HOUR.test(words) || MOVES.some(({cue}) => cue.test(words)))
  );
}

function readMove(text: string, {match, message}: OfferedRide, saidAtMs: number): number | undefined {
  const typed = joinAccents(text).replace(LOOKALIKES, ' ');
  const words = foldMove(typed);
  const beforeMs = pickupAtMs(match.segment, message.receivedAtMs);
  if (beforeMs === undefined || OTHER_RIDE.test(words)) return undefined;
  const before = match.segment.departureMinute ?? 0;
  const toDay = readToDay(typed);
  const dayMs = readNamedDay(toDay.replace(/[,.;].*/, ''), saidAtMs) ?? readDayBeside(words, beforeMs);
  if (dayMs !== undefined && dayMs !== startOfDay(beforeMs)) {
    const atMs = dayMs + (parseTripSegment(toDay).departureMinute ?? before) * MINUTE_MS;
    return atMs > saidAtMs ? atMs : undefined;
  }
  const move = MOVES.find(({cue}) => cue.test(words)) ?? (saysHourAlone(typed, match.segment) ? HOUR_ALONE : undefined);
  if (!move) return undefined;
  const said = words.slice(words.search(move.cue));
  const minute =
    leadsToAirport(match.segment) && FLIGHT.test(words) ? readPickup(words) : readMinute(text, words, said, before);
  if (minute === null) return undefined;
  // "Đổi sang 4h" in the afternoon
  const hours = minute < NOON ? [minute, minute + NOON] : [minute];
  const shifts = hours.flatMap(hour => [wrapMinute(hour - before), -wrapMinute(before - hour)]);
  if (shifts.some(shift => Math.abs(shift) < 10)) return undefined;
  const minutes = shifts.find(shift => shift >= -move.earlier && shift <= move.later);
  // "Sang chiều mai 2h" names the day that it had already.
  const atMs = minutes === undefined ? dayMs && dayMs + minute * MINUTE_MS : beforeMs + minutes * MINUTE_MS;
  const saidDay = readNamedDay(text, saidAtMs);
  return saidDay === undefined || [beforeMs, atMs].some(ms => ms && startOfDay(ms) === saidDay) ? atMs : undefined;
}

/** "Khách đổi vé, 7h15 nhé a", "khách Mỹ Đình 7h15": an hour, and beside it nothing but the ride's own words. */
function saysHourAlone(typed: string, {rawSegment}: TripSegment): boolean {
  const words = foldHours(typed.split(/[,.;\n]/).at(-1) ?? '');
  const isBeside = (word: string) => IS_BESIDE_HOUR.test(word) || (/^[a-z]/.test(word) && own.includes(word));
  const own = foldWords(rawSegment).split(' ');
  return ENDS_WITH_HOUR.test(words) && !BUSY.test(words) && words.split(' ').every(isBeside);
}

/** What is said from the other day on, as it was typed: "thứ năm" is a day, "thu năm" is none. */
function readToDay(typed: string): string {
  const text = typed.replace(MORNING, '');
  const found = TO_DAY.exec(stripVietnameseDiacritics(text));
  const [all = '', toDay = ''] = found ?? [];
  const end = (found?.index ?? 0) + all.length;
  return text.slice(end - toDay.length, end);
}

const foldMove = (typed: string) => foldHours(typed).replace(WARNING, '');
/** "5 giờ 45" is "5h45" here. */
const foldHours = (typed: string) => foldWords(typed).replace(/\b(\d{1,2}) gio(?: (\d\d)\b)?/g, '$1h$2');

/** The whole offer once more: "Nội Bài về Long Biên 15h 250k, em nhầm giờ ạ". */
export function correctsOffer(text: string): boolean {
  const [ride, ...others] = POSTED_ANEW.test(foldWords(text)) ? readOffers(text) : [];
  return others.length === 0 && Boolean(ride?.originId && ride.destId);
}

/** "Lùi 1 ngày", "đi sớm 1 hôm" */
function readDayBeside(words: string, beforeMs: number): number | undefined {
  const [, way, days] = BY_DAYS.exec(words) ?? [];
  return days ? startOfDay(beforeMs, (Number(days) || 1) * (way === 'som' ? -1 : 1)) : undefined;
}

const leadsToAirport = ({destId}: TripSegment) =>
  destId !== null && getDefaultLocationDictionary().byId.get(destId)?.kind === 'airport';

/** Who flies at 9h leaves his home long before: only the hour at which he is picked up counts. */
function readPickup(words: string): number | null {
  const [, before, behind] = PICKUP_HOUR.exec(words) ?? [];
  return parseTripSegment(before ?? behind ?? '').departureMinute;
}

function readMinute(text: string, words: string, said: string, before: number): number | null {
  const [, minutes, hours] = LATE_BY.exec(words) ?? [];
  if (minutes || hours) return wrapMinute(before + Number(minutes ?? Number(hours) * 60));
  const [, minutesEarly, hoursEarly] = EARLY_BY.exec(words) ?? [];
  if (minutesEarly || hoursEarly) return wrapMinute(before - Number(minutesEarly ?? Number(hoursEarly) * 60));
  // "Khách 22h15 delay sang 23h30", "0h15 mới hạ"
  const moved = parseTripSegment(said);
  const {departureMinute, priceVnd} = parseTripSegment(text);
  if (correctsOffer(text)) return departureMinute;
  return priceVnd === null ? (moved.departureEndMinute ?? moved.departureMinute ?? departureMinute) : null;
}

/** Without its accents "đợi" is "đổi", and "muốn" is "muộn". */
const LOOKALIKES = /đợi|muốn/giu;
/** "Chị chuyển cho em sáng mai" is about money, "chuyển sang mai" about the ride. */
const MORNING = /sáng /giu;
/** "Đừng trễ nhé", "muộn là lỡ chuyến", "muộn nhất 8h" */
const WARNING =
  /\b(?:(?:dung|keo|so|lo|tranh|neu|khong|ko|k) (?:(?:co|de|bi|den|ra|toi|khach) )*(?:delay|tre|cham|muon)|(?:tre|cham|muon) (?:(?:gio |\d+ ?p(?:hut)? )?(?:la|thi)|nhat))\b/g;
const FLIGHT = /\b(?:bay|cat canh)\b/;
const PICKUP_HOUR =
  /\b(\d{1,2}h\d{0,2}) (?:moi |a |anh |e |em |qua |den )*don\b|\bdon (?:khach )?(?:luc )?(\d{1,2}h\d{0,2})\b/;

const NOON = 720;
const LATE = '(?:delay|tre|cham|muon|lui|hoan)';
const POLITE = '(?:gio|don|khach|la|ae|anh|a|ah|em|e|chi|c|bac|chau|cac|ca|nha|moi|nguoi|nhe)';
/** "Xin lỗi ae 14h50 ạ", "sorry 14h50", "nhầm giờ, 5h45 nhé", "14h50 mới đúng ạ" */
const CORRECTED = new RegExp(
  `\\b(?:nham|xin loi|sorry|sr|sua lai|sua gio|gio don)(?: ${POLITE})* \\d{1,2}h\\d{0,2}(?: ${POLITE})*$|\\b\\d{1,2}h\\d{0,2} moi dung\\b`,
);
const BESIDE_HOUR =
  `(?:${POLITE}|oi|bao|noi|hen|xin|cho|chot|lai|luc|tam|khoang|di|qua|den|ra|nha|giup|ho|thoi|duoc|dc|doi|thanh|` +
  'ngay|hom|mai|nay|kia|sang|trua|chieu|toi)';
const IS_BESIDE_HOUR = new RegExp(`^(?:${BESIDE_HOUR}|\\d{1,2}h\\d{0,2})$`);
const ENDS_WITH_HOUR = new RegExp(`\\b\\d{1,2}h\\d{0,2}(?: ${BESIDE_HOUR})*$`);
const BUSY = /\b(?:bay|kham|hop|hoc|thi|lam|an)\b/;
const HOUR_ALONE = {cue: ENDS_WITH_HOUR, earlier: 120, later: 240};
const POSTED_ANEW = new RegExp(
  `^(?:${POLITE} )*(?:viet |ghi |bao )?nham\\b|\\bnham(?: gio)?(?: ${POLITE})*$|\\bsua (?:lai )?gio\\b|\\bdinh chinh\\b`,
);
/** What is said, and by how many minutes a ride can leave earlier or later then. */
const MOVES = [
  {cue: wholeWord('doi (?:gio|lich|sang|qua|den|toi|lai|don|len|xuong)', 'chuyen sang'), earlier: 240, later: 480},
  {cue: wholeWord(LATE, 'moi (?:ha|bay|toi|den|ra|dap|ve|di)', '(?:lo|nho|rot) chuyen'), earlier: 0, later: 480},
  {cue: CORRECTED, earlier: 240, later: 480},
  {cue: POSTED_ANEW, earlier: 240, later: 480},
  {cue: wholeWord('som (?:hon|len)', '(?:di|don|ra|ve|bay|ha) som'), earlier: 240, later: 0},
];
/** Words before another day. */
const DAY_MOVES = /\b(?:doi|chuyen|hoan|lui|day|som|cham|muon|tre)\b/;
/** The day stands right behind, its hour may follow later: "đổi sang xe 7 chỗ, mai chị báo" names none. */
const TO_DAY = new RegExp(
  '\\b(?:doi|chuyen|hoan|lui|day(?= len)) (?:(?:giup|gium|ho|c|chi|a|anh|e|em|khach|lai|gio|lich) )*' +
    '(?:(?:(?:ngay(?! (?:kia|mot))|sang|qua|den|len|ve) )+|(?=ngay (?:kia|mot)))' +
    '((?=(?:(?:hom|ngay|trua|chieu|toi|\\d{1,2}h\\d{0,2}) )*(?:nay|mai|kia|mot|thu|t[2-7]|cn|chu|\\d)).*)',
  'i',
);
const BY_DAYS = /\b(som|lui|doi|hoan|cham|muon|tre) (?:(?:lai|len|hon|them|lich) )*([12]|mot) (?:ngay|hom)\b/;
/** "Delay 1h" tells how long, "delay 1h sáng" the hour. */
const LATE_BY = new RegExp(
  `\\b${LATE} (?:(?:lai|them|khoang|tam|hon|mat) )*(?:(\\d{1,2}) ?(?:p|ph|phut)|([1-4]) ?(?:h|tieng))\\b(?! (?:moi|sang|dem))`,
);
const EARLY_BY = /\bsom (?:(?:hon|them|khoang|tam) )*(?:(\d{1,2}) ?(?:p|ph|phut)|([1-4]) ?tieng)\b/;
const OTHER_RIDE = /\bkhach (?:nua|khac|tiep|sau)\b|\bthem (?:\d |mot )?(?:khach|cuoc)\b/;

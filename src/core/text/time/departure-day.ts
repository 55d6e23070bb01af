import {DAY_MS, startOfDay, startOfDayAfter} from '../../pickup-time';
import {hasFareOrTime} from '../cutting/ride-cues';
import {extractLocationHits, hidePlaces, type LocationHit} from '../places/location-hits';
import {MAX_READ, normalizeRideText} from '../ride-text';
import {DAY_WORDS, replaceTyped, TYPED} from '../spelling/typed-accents';
import type {TripSegment} from '../trip-segment';
import {findAll, notAfter, notBefore, WEEKDAY} from '../words';
import {findLunarNewYear} from './lunar-new-year';

/** Tells of the offers of a message on which day they leave: by their own words, or by a heading above them: "Mai có:". */
export function markDays(message: string, offers: TripSegment[], sentAtMs: number): TripSegment[] {
  if (!CUE.test(message)) return offers;
  const days = readEach(message, offers, (ride, rawText, places) => readDay(ride, rawText, sentAtMs, places));
  return offers.map((offer, i) => (days[i] ? {...offer, departureDayMs: days[i]} : offer));
}

/** Reads the ride form of an offer or a heading, and its words as typed. Undefined: they don't tell. */
type Reader<Told> = (ride: string, rawText: string, places: readonly LocationHit[]) => Told | undefined;

/** What each offer tells, or else the heading above it. */
export function readEach<Told>(message: string, offers: readonly TripSegment[], read: Reader<Told>) {
  const told = offers.map(offer => read(offer.normalizedText, offer.rawSegment, offer.locationHits));
  const headings = told.includes(undefined) ? listHeadings(message, offers, read) : [];
  let at = 0;
  return offers.map(({rawSegment}, i) => {
    at = Math.max(at, message.indexOf(rawSegment.slice(0, 10), at));
    return told[i] === undefined ? headings.findLast(heading => heading.at <= at)?.told : told[i];
  });
}

/** The day that somebody names who speaks of a ride: "khách 6h chủ nhật huỷ rồi", "hết t7 rồi ạ". */
export function readNamedDay(words: string, saidAtMs: number): number | undefined {
  const text = words.slice(0, MAX_READ).replace(BEFORE_WEEKDAY, ''); // "Khách thứ 7" is Saturday's customer here, not the seventh.
  const day = readDay(normalizeRideText(text), text, saidAtMs);
  return day === null ? startOfDay(saidAtMs) : day;
}

const BEFORE_WEEKDAY = /^.*?\b(?=(?:t[4-7]|cn)\b|th[uưứ]\S{0,2} [2-7]\b)/i;

/** What a line begins with tells it, and is not a part of one ride alone. */
function listHeadings<Told>(message: string, offers: readonly TripSegment[], read: Reader<Told>) {
  return Array.from(message.matchAll(LINE_STARTS), ({0: start, index: at}) => {
    const ride = normalizeRideText(start);
    const isOfRide = !start.endsWith(':') && offers.some(({rawSegment}) => rawSegment.includes(start.trim()));
    if (isOfRide || hasFareOrTime(ride)) return {at, told: undefined};
    return {at, told: read(ride, start, extractLocationHits(ride, undefined, start))};
  }).filter(({told}) => told !== undefined);
}

/** The first moment of a day. Null: today, or no single day. Undefined: the words name none. */
type Day = number | null | undefined;

/** The day that is named first counts: "tối nay 8h đi, sáng mai về". None is named by "Hoàng Mai" and "Mai Dịch". */
export function readDay(
  ride: string,
  rawText: string,
  sentAtMs: number,
  places: readonly LocationHit[] = extractLocationHits(ride, undefined, rawText),
): Day {
  const text = hidePlaces(replaceTyped(ride, rawText, DAY_WORDS), places);
  const lastDay = readLastLunarDay(text, sentAtMs);
  if (lastDay !== undefined) return lastDay;
  let first: {at: number; day: Day} = {at: Infinity, day: undefined};
  for (const {words, needTime, dayOf} of DAYS) {
    for (const found of findAll(words, text)) {
      if (found.index >= first.at) break;
      if (TOWER.test(ride.slice(0, found.index + 2))) continue;
      const [before, after] = [text.slice(0, found.index), text.slice(found.index + found[0].length)];
      const isOfRide =
        BEHIND_TIME.test(before) ||
        (needTime ? BEFORE_TIME.test(after) : !WAY_BACK.test(after) || CUSTOMERS.test(before));
      const day = isOfRide ? dayOf(found, sentAtMs) : undefined;
      if (day !== undefined) first = {at: found.index, day};
    }
  }
  return first.day === undefined ? readFirstLunarDay(text, sentAtMs) : first.day;
}

/** Most messages name no day, and hold none of these. */
const CUE =
  /\b(?:m[aơ]i|cn|t[2-7]|kia)\b|\bm[oôố]\S{0,2}t\b|\bth[uưứ]\S{0,2} [2-7hbtns]|\bch[uủ]\S? nh|\d\/\d|\bng[aà]\S?y \d|\bm\S{1,3}ng \d|\d ?(?:t[eế]\S?t|[aâ]\S?m|al|ch[aạ]\S?p)\b/i;
const LINE_STARTS = /^[^\n:]+:?/gm;

const PART = 'sang|sg|s|trua|chieu|toi|dem|khuya';
const HOUR = '\\d{1,2}[hg:]\\d{0,2}';
/** A time stands before the day, or nothing does. */
const BEHIND_TIME = new RegExp(`(?:^[^a-z\\d]*|\\b(?:ngay|${TYPED.day}|lich|bua|${PART}|${HOUR})[^a-z\\d]+)$`);
/** "T7 đón 8h", "T7 đi CN về", "T7 về CN": nobody goes back on the day that is named first. */
const LEAVES = `(?:don|di)(?: [a-z]+){0,3} ${HOUR}|(?:di|ve) ${WEEKDAY}`;
const BEFORE_TIME = new RegExp(`^(?:[^a-z\\d]*$|[^a-z\\d]+(?:nay|toi|tuan|luc|tam|co|${PART}|${HOUR}|${LEAVES})\\b)`);
/** "Times City T6": the name of the place is crossed out where days are looked for. */
const TOWER = /\b(?:city|times|park|hill) t\d$/;
const WAY_BACK = new RegExp(`^(?: tuan [a-z]+)? ve\\b(?! ${WEEKDAY}\\b)`);
/** "2 khách mai về Thanh Hoá" have not gone there yet. */
const CUSTOMERS = /\bkhach(?: ghep)? $/;

interface DayName {
  /** With the flag g. */
  words: RegExp;
  /** They mean a day only beside a time; others wherever they stand, but before "về". */
  needTime?: true;
  dayOf(found: RegExpExecArray, sentAtMs: number): Day;
}

/** The second one, not Monday. */
const COUNTED_UP = 'lan|cuoc|chuyen|khach|nguoi|xe';
const WEEK = '\\b(?= tuan (sau|toi)\\b|)';
/** What is counted behind a number, or paid. */
const COUNTED = notBefore(
  'khach|nguoi|ng|cuoc|chuyen|luot|lan|dem|ngay|cho|ghe|ve|phut|p|tieng|gio|tr|trieu|tram|nghin|k|c',
);

const DAYS: readonly DayName[] = [
  {
    // Also "hàng ngày", "t2-t6", "thứ 2, 4, 6".
    words: new RegExp(
      `\\b(?:(?:hom|sang|trua|chieu|toi|dem) nay|(?:di|don|chay) (?:luon|ngay)${notBefore('mai|kia|\\d{1,2}/\\d{1,2}')}` +
        `|(?:hang|moi|cac) (?:ngay|${TYPED.day}|tuan)|(?:thu |${TYPED.weekday} |t)(?:2 ?(?:->?|den|toi) ?(?:thu |${TYPED.weekday} |t)?[3-7]|[2-7](?:, ?[2-7]){2,}))\\b`,
      'g',
    ),
    dayOf: () => null,
  },
  {
    words: new RegExp(`\\b${notAfter('chi|c|ten|ms|phuong|quynh', 'mai')}\\b`, 'g'),
    dayOf: (_, sentAtMs) => startOfDayAfter(sentAtMs),
  },
  {
    words: new RegExp(`\\b(?:(?:ngay|${TYPED.day}|sang|chieu) kia|${TYPED.dayAfterTomorrow}|(?:ngay|bua) mot)\\b`, 'g'),
    dayOf: (_, sentAtMs) => startOfDayAfter(sentAtMs, 2),
  },
  {
    words: new RegExp(
      `\\b(?:${notAfter(COUNTED_UP, TYPED.weekday)} ([2-7]|hai|ba|tu|nam|sau|bay)|${notAfter(COUNTED_UP, 'thu')} ([2-7])${COUNTED}|chu nhat)${WEEK}`,
      'g',
    ),
    dayOf: ([, typed, plain, week], sentAtMs) => findWeekday(typed ?? plain, week, sentAtMs),
  },
  {
    // T2 and T3 are terminals as well.
    words: new RegExp(
      `\\b(?:t([4-7]|[23](?= tuan |(?<=\\b(?:${PART}) ..)))|cn)(?<!\\b(?:toa|nha|sanh|cot|cua|khu|truong) ..)${WEEK}`,
      'g',
    ),
    needTime: true,
    dayOf: ([, name, week], sentAtMs) => findWeekday(name, week, sentAtMs),
  },
  {
    // Not "đường 30/4", "xe 4/7 chỗ" and "phục vụ 24/7".
    words: new RegExp(
      `\\b(?!24/7)${notAfter('duong|ngo|ngach|hem|so|pho|toa|can|phong|xe', '(\\d{1,2})/(\\d{1,2})(?:/(?:20)?\\d\\d)?(?![\\w/])')}${COUNTED}`,
      'g',
    ),
    needTime: true,
    dayOf: ([, day, month], sentAtMs) => findDate(Number(day), Number(month), sentAtMs),
  },
  {
    words: new RegExp(
      `\\b(?:ngay|${TYPED.day}) (\\d{1,2})(?:(?: thang |[-.])(\\d{1,2})\\b|(?! thang|[\\w/:]|[.-]\\d)${COUNTED})`,
      'g',
    ),
    dayOf: ([, day, month], sentAtMs) => findDate(Number(day), month ? Number(month) : undefined, sentAtMs),
  },
];

/** "28 tết", "ngày 27/12 âm": before the lunar new year. */
function readLastLunarDay(text: string, sentAtMs: number): Day {
  const [, day] = LAST_LUNAR_DAY.exec(text) ?? [];
  if (!day) return undefined;
  const {lastMonthMs, newYearMs} = nextNewYear(sentAtMs);
  if (newYearMs - sentAtMs > MAX_DAYS_AHEAD * DAY_MS) return undefined;
  const dayMs = startOfDay(lastMonthMs, Number(day) - 1);
  return dayMs > sentAtMs ? dayMs : null;
}

/** "Mùng 3 tết". Around the lunar new year a mere "mùng 3" is that of the lunar month, too. */
function readFirstLunarDay(text: string, sentAtMs: number): Day {
  const [, day] = FIRST_LUNAR_DAY.exec(text) ?? [];
  if (!day) return undefined;
  const {newYearMs} = nextNewYear(sentAtMs);
  const daysAhead = / tet\b/.test(text) ? MAX_DAYS_AHEAD : 14;
  if (newYearMs - sentAtMs > daysAhead * DAY_MS) return findDate(Number(day), undefined, sentAtMs);
  const dayMs = startOfDay(newYearMs, Number(day) - 1);
  return dayMs > sentAtMs ? dayMs : null;
}

/** Its first days count as well. */
function nextNewYear(sentAtMs: number) {
  const beganMs = sentAtMs - 10 * DAY_MS;
  const year = new Date(beganMs).getFullYear();
  const next = findLunarNewYear(year);
  return next.newYearMs > beganMs ? next : findLunarNewYear(year + 1);
}

const LAST_LUNAR_DAY = /\b(2\d)(?:\/12)? ?(?:tet|am|al|(?:thang )?chap)\b/;
const FIRST_LUNAR_DAY = /\b(?<!chuc )m[uo]ng (\d|10)(?![\w/])/;

/** By the number that the day has as a word; none is Sunday's. */
const WEEKDAYS = ['hai', 'ba', 'tu', 'nam', 'sau', 'bay'];

/** The next one, which may be today. Weeks begin with Monday. */
function findWeekday(name: string | undefined, week: string | undefined, sentAtMs: number): Day {
  const weekday = name === undefined ? 6 : (Number(name) || WEEKDAYS.indexOf(name) + 2) - 2;
  const today = (new Date(sentAtMs).getDay() + 6) % 7;
  const days = week ? 7 - today + weekday : (weekday - today + 7) % 7;
  return days === 0 ? null : startOfDay(sentAtMs, days);
}

/** Nobody looks for a driver earlier: it is a street or a share. */
const MAX_DAYS_AHEAD = 60;

/** The next such date, this month's or the next one's where no month is told. */
function findDate(day: number, month: number | undefined, sentAtMs: number): Day {
  const today = new Date(startOfDay(sentAtMs));
  const months = month === undefined ? [today.getMonth(), today.getMonth() + 1] : [month - 1, month + 11];
  for (const of of months) {
    const date = new Date(today.getFullYear(), of, day);
    const days = Math.round((date.getTime() - today.getTime()) / DAY_MS);
    if (date.getDate() === day && days >= 0)
      return days === 0 ? null : days <= MAX_DAYS_AHEAD ? date.getTime() : undefined;
  }
  return undefined;
}

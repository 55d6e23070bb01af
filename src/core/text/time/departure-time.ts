import {wrapMinute} from '../../../base/minute-of-day';
import {ADDRESS_WORDS, NUMBERED_NAMES, outsidePlaceNames} from '../places/address-words';
import {rewriteHalfHours} from '../ride-text';
import {EVENINGS, MEETINGS, replaceTyped} from '../spelling/typed-accents';
import {DAY_PERIODS, endsWithSpaced, findAll, MINUTE_UNIT, matchAt, textBefore, WEEKDAY, wholeWord} from '../words';
import {collectWaitDurationSpans, type WaitSpan} from './waits';

/** When an offer leaves. Minutes are minutes of the day. */
export interface DepartureTime {
  minute: number | null;
  /** Only for a range; smaller than minute when the range passes midnight. */
  endMinute?: number;
  /** Just before the hour: "7h kem". */
  isBeforeHour?: true;
  isImmediate: boolean;
  /** Hours that the driver is to wait. */
  waitHours?: number;
}

export function extractDepartureMinute(text: string, rawText?: string): DepartureTime {
  const isImmediate = LEAVES_NOW.test(replaceTyped(text, rawText, MEETINGS));
  const clockText = rewriteHalfHours(replaceTyped(text, rawText, EVENINGS));
  const {waitSpans, waitHours} = collectWaitDurationSpans(clockText, rawText);
  const time = findTime(clockText, waitSpans, isImmediate) ?? {minute: null};
  return {isImmediate, ...time, ...(waitHours !== null && {waitHours})};
}

/** Some hour stands in the text, other than that of a flight or a wait. */
export const namesHour = (text: string): boolean =>
  findAll(CLOCK_TIMES, text).some(match => {
    const clock = readClock(text, match);
    return clock !== undefined && !isOfPassenger(text, clock) && !WAIT.test(textBefore(text, clock.start, 12));
  });
const WAIT = endsWithSpaced('cho', 'doi');

/** The hour of the day: 7 "toi" is 19. */
export function applyVietnameseTimePeriod(hour: number, period?: string): number {
  if ((period === 'dem' || period === 'khuya') && hour === 12) return 0;
  const [, , first = 24, last = 24] = PARTS_OF_DAY.get(period) ?? [];
  return first <= hour && hour <= last ? hour + 12 : hour;
}

/** From which hour until which people leave, and the hours of a clock that belong to the day's second half then. */
export const PARTS_OF_DAY = new Map<string | undefined, readonly [from: number, to: number, ...late: number[]]>([
  ['sang', [5, 11]],
  ['trua', [11, 14, 1, 3]],
  ['chieu', [13, 18, 1, 11]],
  ['toi', [18, 22, 1, 11]],
  ['eve', [18, 22, 1, 11]],
  ['dem', [21, 28, 8, 11]],
  ['khuya', [21, 28, 8, 11]],
]);

/** Where the period stands behind the end of a range: "10-12h chieu" begins in the morning. */
const startHour = (hour: number, period?: string) =>
  period === 'chieu' && (hour === 10 || hour === 11) ? hour : applyVietnameseTimePeriod(hour, period);

type Time = Pick<DepartureTime, 'minute' | 'endMinute' | 'isBeforeHour'>;
type IsWait = (start: number, end: number) => boolean;

function findTime(text: string, waitSpans: WaitSpan[], isImmediate: boolean): Time | undefined {
  const isWait: IsWait = (start, end) => waitSpans.some(wait => wait.start < end && start < wait.end);
  const run = findConsecutiveHours(text, isWait);
  let flight: Clock | undefined;
  for (const match of findAll(CLOCK_TIMES, text)) {
    if (run && run.start < match.index) break;
    const clock = readClock(text, match);
    if (!clock || isWait(clock.start, clock.end)) continue;
    if (isImmediate && DELIVERY_DEADLINE.test(textBefore(text, clock.start, 44))) continue;
    if (isOfPassenger(text, clock)) flight ??= clock;
    else if (!flight || isAround(text, flight, clock)) return readTime(text, clock, isWait);
  }
  return flight ? readTime(text, flight, isWait) : run?.time;
}

const readTime = (text: string, clock: Clock, isWait: IsWait): Time =>
  readHourRange(text, clock) ??
  readRangeToClock(text, clock, isWait) ??
  (clock.minutes === null ? readBeforeHour(text, clock) : readMinuteRange(text, clock)) ?? {minute: minuteOf(clock)};

/** At that hour the passenger flies, lands or sees the doctor: the car comes at another, if the offer names one. */
export const isOfPassenger = (text: string, {start, end}: Pick<Clock, 'start' | 'end'>) =>
  BUSY_BEFORE.test(textBefore(text, start, 32)) || BUSY_BEHIND.test(text.slice(end, end + 32));

/** The car comes before a flight, but after a landing. */
function isAround(text: string, flight: Clock, clock: Clock): boolean {
  const ahead = minuteOf(flight) - minuteOf(clock);
  return wrapMinute(LANDS.test(text.slice(Math.max(0, flight.start - 32), flight.end + 32)) ? -ahead : ahead) <= 720;
}

/** "7 8h", "7 8 9h sang". */
function findConsecutiveHours(text: string, isWait: IsWait): {start: number; time: Time} | undefined {
  for (const match of findAll(CONSECUTIVE_HOURS, text)) {
    const start = match.index;
    const [, run = '', period = periodBefore(text, start), delay] = match;
    const hours = Array.from(run.matchAll(/\d+/g), Number);
    const [first = 0] = hours;
    const last = first + hours.length - 1;
    if (delay || last > 23 || hours.some((hour, i) => hour !== first + i)) continue;
    if (isWait(start, start + run.length) || ADDRESS_OR_DATE.test(textBefore(text, start, 24))) continue;
    return {
      start,
      time: {minute: startHour(first, period) * 60, endMinute: applyVietnameseTimePeriod(last, period) * 60},
    };
  }
  return undefined;
}

interface Clock {
  start: number;
  /** The hour before it, where it ends a range: "7-9h". */
  from: number | undefined;
  /** Just past the last character. */
  end: number;
  hour: number;
  /** Null where none are written. */
  minutes: number | null;
  period: string | undefined;
}

/** Nothing for an impossible time, nor for a delay: "2h nua". */
function readClock(text: string, match: RegExpExecArray): Clock | undefined {
  const [all, from, hour, minutes, period = periodBefore(text, match.index), delay] = match;
  if (delay || Number(hour) > 23 || Number(minutes ?? 0) > 59) return undefined;
  return {
    start: match.index,
    from: from === undefined ? undefined : Number(from),
    end: match.index + all.length,
    hour: Number(hour),
    minutes: minutes === undefined ? null : Number(minutes),
    period,
  };
}

const minuteOf = ({hour, minutes, period}: Clock) => applyVietnameseTimePeriod(hour, period) * 60 + (minutes ?? 0);

/** "7-9h", "22-1h", "7-7h30". */
function readHourRange(text: string, clock: Clock): Time | undefined {
  const {start, from = 24, hour, period} = clock;
  if (from > 23 || /[-/]/.test(text.charAt(start - 1)) || ADDRESS_OR_DATE.test(textBefore(text, start, 20))) {
    return undefined;
  }
  const isPastNoon = from === 12 && (hour === 1 || hour === 2);
  const length = (hour - from + 24) % 24;
  if ((!isPastNoon && length > 4) || (length === 0 && !clock.minutes)) return undefined;
  const minute = startHour(from, period) * 60;
  const endMinute = minuteOf(isPastNoon && !period ? {...clock, hour: hour + 12} : clock);
  return endMinute === minute ? {minute} : {minute, endMinute};
}

/** "7h-9h", "7h den 9h", "8h 10h toi". */
function readRangeToClock(text: string, clock: Clock, isWait: IsWait): Time | undefined {
  const match = matchAt(NEXT_CLOCK_TIME, text, clock.end);
  const next = match && readClock(text, match);
  if (!next || isWait(next.start, next.end)) return undefined;
  const period = next.period ?? clock.period;
  const from = clock.period ? applyVietnameseTimePeriod(clock.hour, clock.period) : startHour(clock.hour, period);
  const to = applyVietnameseTimePeriod(next.hour, period);
  const ahead = to + 12 - from; // "14h-4h", "12h-2h"
  const isPastNoon = !period && from >= 12 && to < 12 && ahead >= 1 && ahead <= (from === 12 ? 5 : 4);
  const minute = from * 60 + (clock.minutes ?? 0);
  const endMinute = (isPastNoon ? to + 12 : to) * 60 + (next.minutes ?? 0);
  const length = wrapMinute(endMinute - minute);
  return length >= 1 && length <= 360 ? {minute, endMinute} : undefined;
}

/** "7h30-45". */
function readMinuteRange(text: string, clock: Clock): Time | undefined {
  const [, glued, spaced] = matchAt(UNTIL_MINUTES, text, clock.end) ?? [];
  const more = Number(glued ?? spaced ?? 0) - (clock.minutes ?? 0);
  const minute = minuteOf(clock);
  return more > 0 ? {minute, endMinute: minute + more} : undefined;
}

/** "7h kem 15" and, without saying how much, "7h kem". */
function readBeforeHour(text: string, clock: Clock): Time | undefined {
  const match = matchAt(KEM, text, clock.end);
  if (!match) return undefined;
  const [, missing, periodBehindMinutes, periodBehindKem] = match;
  const minute = minuteOf({...clock, period: clock.period ?? periodBehindMinutes ?? periodBehindKem});
  return missing ? {minute: wrapMinute(minute - Number(missing))} : {minute, isBeforeHour: true};
}

const LEAVES_NOW = wholeWord(
  ...['di ngay', 'di luon', 'ngay bay gio', 'bay gio', 'hien tai', 'gap', 'ngay lap tuc', 'csct', 'cnct', 'cact'],
  ...['ctct', 'snct', 'nnct', 'ntct', 'can san chay', 'san nguoi chay', 'nhan ngay chay', 'chay ngay', 'don ngay'],
  ...['don luon', 'len xe luon', 'san khach', 'cang som cang tot', 'cang nhanh cang tot', 'nhanh nhanh cang tot'],
  ...['som nhat co the', 'nhanh nhat co the', 'tu gio den trua', 'trong sang nay', 'gio nao cung duoc'],
  'trong ngay(?<!\\bve trong ngay)',
  // "Liền"; not "liên tục" and not "Liên Chiểu".
  '(?:di|chay|don) lien(?= *(?:(?:nhe|nha|a|ae|ai|ib|alo|lh)\\b|[^a-z ]|$))',
);

/** "giao hang truoc 5h" tells when a parcel must arrive. */
const DELIVERY_DEADLINE = /\bgiao\b[^.\n]{0,36}\b(?:truoc|trc) *$/;

const periodBefore = (text: string, at: number) => DAY_BEFORE.exec(textBefore(text, at, 32))?.[1];

export const DAY = `(?:(?:hom |ngay )?(?:nay|ni|mai|mot|kia|\\d{1,2}/\\d{1,2})|${WEEKDAY})`;
/** "Chiều 3h", "tối thứ 6 8h"; not "2 chiều 8h", there and back, "Liên Chiểu 8h", and "toi 8h", which is also "until". */
const DAY_BEFORE = new RegExp(
  `\\b(eve|trua|dem|khuya|${outsidePlaceNames('chieu')}(?<!\\b(?:[12]|mot|hai) chieu)|toi(?= ${DAY}))(?: ${DAY}){0,2}(?: (?:luc|tam|khoang))? *$`,
);

const LANDING = 'ha canh|dap|land(?:s|ing)|check ?out';
const BUSY = `(?:(?<!\\b(?:san|may|thu) )bay|kip|kham|hop|an (?:trua|com|gio|co)|check ?in|${LANDING})`;
const BUSY_BEFORE = endsWithSpaced(`${BUSY}(?: (?:(?!(?:don|xong|ve)\\b)[a-z]+|-)){0,5}`);
const BUSY_BEHIND = new RegExp(`^(?: (?:nay|mai|sang|khach|may bay|la|moi|phai))* ${BUSY}\\b`);
const LANDS = wholeWord(LANDING);

/** Numbers behind these begin no range: "so 7 8h", "thu 7 8h". */
const ADDRESS_OR_DATE = endsWithSpaced(
  outsidePlaceNames(
    ...ADDRESS_WORDS,
    ...'quan phuong ocp cs vd vin ql tl dt ct ngay thang nam thu cho doi map cach km xe bx'.split(' '),
  ),
  ...NUMBERED_NAMES,
  'ocean park',
);

const DELAY = '(?:nua\\b|sau\\b(?! +do\\b))';

const WHOLE_CLOCK_TIME = `\\d{1,2} *(?:[hg]|[hg:]\\d{1,2} *${MINUTE_UNIT}?)(?:${DAY_PERIODS})?\\b`;
/** "7h toi" is the evening, but "7h toi 9h" lasts until nine, "8h chieu 16h" leaves in the morning, and "toi da" is "at most". */
const PERIOD = `(?!(?:chieu|toi|eve) *(?:${WHOLE_CLOCK_TIME}|(?:da|thieu)\\b(?! [a-z])))(?:${DAY_PERIODS})`;

/** What ends a time: its period or, without one, maybe the word that makes it a delay. */
const END = `(?: *(${PERIOD})(?!\\w)|(?!\\w)(?= *(${DELAY})?))`;

const BEHIND_ROUND_MINUTES = `$|[-,.;:!?()]|[1-9] *k|(?:${PERIOD}|khach|ghep|bx|bao|di|ve|tu|don)\\b`;
const MINUTES =
  ` *(\\d{1,2})(?: *${MINUTE_UNIT}\\b` + // 7h 30 phut
  '|(?<! \\d{1,2})(?![\\dhgk]|:\\d)' + // 7h30
  `|(?<=[0-5][05])(?![\\dhgk/.-]|:\\d)(?= *(?:${BEHIND_ROUND_MINUTES})))`; // 7h 30 khach

/** Hour, minutes, period, delay; "7:" alone is no time. */
const CLOCK_TIME = `(\\d{1,2}) *[hg:](?:${MINUTES})?(?<!:)${END}`;
const CLOCK_TIMES = new RegExp(`\\b(?!\\D)(?<!\\d[.,])(?:(\\d{1,2}) *- *)?${CLOCK_TIME}`, 'g');
const NEXT_CLOCK_TIME = new RegExp(`( *(?:-|/|den|toi) *| +)${CLOCK_TIME}`, 'y');

/** Tried at every number: "4 7 8h" holds a run too. Neither a date (8/7) nor a terminal (T2) begins one. */
const CONSECUTIVE_HOURS = new RegExp(`\\b(?!\\D)(?<![.,/])(?=(\\d{1,2} +\\d{1,2}(?: +\\d{1,2})? *[hg])\\b${END})`, 'g');

const NO_MINUTES = `km|kg|cho|khach|nguoi|ghe|xe|tr|nghin|ngan|[mc]\\b|${MINUTE_UNIT} +(?:nua|sau)\\b`;
const UNTIL_MINUTES = new RegExp(
  ` *-(?:([0-5]\\d)(?![\\dhg:k/])(?! *(?:${NO_MINUTES}))` + // 7h30-45
    `| +([0-5]\\d) *(?:${MINUTE_UNIT}|chuan)\\b(?! *(?:nua|sau)\\b))`, // 7h30 - 45p
  'y',
);

/** "kem 15 toi", "kem toi". A number of people or a fare behind "kem" tells no minutes. */
const KEM = new RegExp(
  ` *kem\\b(?: +(0?[1-9]|[1-5]\\d)\\b(?! *(?:(?:km?|[cd])\\b|khach|nguoi|ghe|cho|tr|cu|vnd))(?: *(${DAY_PERIODS})\\b)?` +
    `| *(${PERIOD})\\b)?`,
  'y',
);

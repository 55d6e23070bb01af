import {NUMBERED_NAMES, outsidePlaceNames} from './address-words';
import {isLocPlaceNameBefore} from './commission';
import {detectVePassengerToken} from './tickets-and-seats';
import {anyOf, endsWith, findAll, textBefore} from './words';

/** How many passengers or seats an offer fills, 1 to 16. The surest way of saying it comes first. */
export const extractPassengerCount = (text: string, rawText?: string): number | null =>
  countIn(text, PEOPLE) ??
  extractShortKPassengerCount(text) ??
  (detectVePassengerToken(text, rawText) ? countIn(text, TICKETS) : null) ??
  countIn(text, SEATS) ??
  countIn(text, SHARERS) ??
  spelledCountIn(text);

/** The short forms "2k", "2kh" and "2kkhach". */
export function extractShortKPassengerCount(text: string): number | null {
  for (const {index, 0: token, 1: count} of findAll(SHORT_K, text)) {
    const before = textBefore(text, index, 24);
    const fare = FARE_WORD.exec(before);
    if (fare && !(fare[1] === 'loc' && isLocPlaceNameBefore(text, index - before.length + fare.index))) continue;
    if (token.endsWith(' k') && NUMBERED_PLACE_OR_DAY.test(before)) continue;
    return Number(count);
  }
  return null;
}

const countIn = (text: string, form: RegExp) => Number(form.exec(text)?.[1]) || null;
const spelledCountIn = (text: string) => SPELLED.indexOf(SPELLED_PEOPLE.exec(text)?.[1] ?? '') + 1 || null;

/** Not the end of a number: "1.5 khach". Looks behind at digits only, which is dear at every letter. */
const PEOPLE = /\b(?=\d)(?<![.,])(0?[1-9]|1[0-6]) *(?:khach|nguoi|ghe)\b/;
const TICKETS = /\b(?=\d)(?<![.,])([1-4]) *ve\b/;
const SEATS = /\b(?=\d)(?<![.,])([1-9]) *eg\b/;
const SHARERS = /\b(?=\d)(?<![.,])([1-9]) *ghep\b/;

export const SPELLED = 'mot hai ba bon nam sau bay tam chin'.split(' ');
const SPELLED_PEOPLE = new RegExp(`\\b(${SPELLED.join('|')}) +(?:khach|nguoi|ghe|ghep)\\b`);

/** "2 k di" says "không đi". */
const NOT = anyOf([
  ...'om di ve len xuong nhan lay chay vao ghe vong cho doi bao du co biet can phai thich ngoi'.split(' '),
  ...'dung gui cuoi xe i10 vf5 vfe34 vf345 x7 dien xang'.split(' '),
]);
/** "5k/km" and "5k phi" are money. */
const RATE = '/ *\\d* *(?:km|cay|m|h|gio|ngay|thang|chuyen|luot|chieu|kg|ta|tan|can|nguoi|khach|ghe)';
const FEE = anyOf(['phi', 'phe', 'loc', 'tip', 'boa', 'cau duong', 'bot']);
const SHORT_K = new RegExp(
  `\\b(?=\\d)(?<![.,])([1-9])(?: *(?:kkhach|kh)|k| +k(?! *${NOT}\\b))\\b(?! *(?:${RATE}|${FEE})\\b)`,
  'g',
);

const FARE_WORD = new RegExp(
  `\\b${anyOf(['(loc)', 'phe', 'hoa hong', 'boa', 'tip', 'gia', 'cuoc', 'phi', 'thu', 'cau duong'])} *[:=-]? *$`,
);
const NUMBERED_PLACE_OR_DAY = endsWith(
  outsidePlaceNames(...'kcn cs tang toa lo khu quan phuong ngay thu thang so ngo ct vd ql tl tuyen'.split(' ')),
  ...NUMBERED_NAMES,
);

import {isLocPlaceNameBefore} from '../money/commission';
import {ADDRESS_WORDS, NUMBERED_NAMES, outsidePlaceNames} from '../places/address-words';
import {stripVietnameseDiacritics} from '../ride-text';
import {TYPED_ACCENT} from '../spelling/typed-accents';
import {anyOf, endsWith, endsWithSpaced, findAll, joinAccents, LETTER, textBefore} from '../words';
import {detectVePassengerToken} from './tickets-and-seats';

/** How many passengers or seats an offer fills, 1 to 16. The surest way of saying it comes first. */
export const extractPassengerCount = (text: string, rawText?: string): number | null =>
  countIn(text, PEOPLE) ??
  extractShortKPassengerCount(text) ??
  (detectVePassengerToken(text, rawText) ? countIn(text, TICKETS) : null) ??
  countIn(text, SEATS) ??
  countIn(text, SHARERS) ??
  spelledCountIn(text) ??
  countIn(text, FIELD) ??
  countPeople(text, rawText) ??
  countIn(text, SHARED_BY) ??
  countIn(text, FOR_EACH);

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

/** "2 vợ chồng già", "3 bác", "một mình". Most of these words are told from others by their accents alone. */
export function countPeople(text: string, rawText = ''): number | null {
  if (!MAYBE_PEOPLE.test(text)) return null;
  const raw = joinAccents(rawText);
  const people = TYPED_ACCENT.test(raw) ? findAll(TYPED_PEOPLE, raw).find(isCount) : KNOWN_PEOPLE.exec(text);
  const count = stripVietnameseDiacritics(people?.[1] ?? '');
  if (count === 'cap') return 2;
  return Number(count) || SPELLED.indexOf(count) + 1 || null;
}

/** Not "12 Bà Triệu" and "cuốc 3 em lấy". */
const isCount = ({index, 0: token, 1: count = '', input}: RegExpExecArray) =>
  !PROPER_NAME.test(input.slice(index + count.length, index + token.length + 8)) &&
  !NUMBERED.test(stripVietnameseDiacritics(textBefore(input, index, 16)));

const countIn = (text: string, form: RegExp) => Number(form.exec(text)?.[1]) || null;
const spelledCountIn = (text: string) => SPELLED.indexOf(SPELLED_PEOPLE.exec(text)?.[1] ?? '') + 1 || null;

/** Not the end of a number: "1.5 khach". Looks behind at digits only: that is dear at every letter. */
const PEOPLE = /\b(0?[1-9]|1[0-6])(?<![.,]\1|(?:\/|\b\d{3}k?) ?1) *(?:khach|nguoi|ghe|slot|suat)\b/;
/** "150k/1 khách", "150k 1 khách": others may come along, if the offer tells how many. */
const FOR_EACH = /(?:\/|\b\d{3}k?) ?(1) *(?:khach|nguoi|ghe|slot|suat)\b/;
const TICKETS = /\b([1-4])(?<![.,].) *ve\b/;
const SEATS = /\b([1-9])(?<![.,].) *eg\b/;
const SHARERS = /\b([1-9])(?<![.,].) *ghep\b/;

export const SPELLED = 'mot hai ba bon nam sau bay tam chin'.split(' ');
/** Passes over most words by their first letter. */
const MAYBE_NUMBER = `(?![^\\d${SPELLED.map(number => number.charAt(0)).join('')}])`;
/** Not of the fare for each, "220 một người". */
const SPELLED_PEOPLE = new RegExp(
  `\\b${MAYBE_NUMBER}(${SPELLED.join('|')})(?<!\\dk? +mot) +(?:khach|nguoi|ghe|ghep)\\b`,
);

const FIELD = /\bkhach ?: ?(1[0-6]|[1-9])(?![\d.,:])(?! ?[hg]\b)/;
/** "Ghép 2", unless that is a price or a car. */
const SHARED_BY = /\bghep +([1-6])(?= *(?:$|[-,.;!()]|\d{3}|(?:di|ve|len|xuong|ra|tu|don|gia)\b))/;

/** Words that mean nothing but people, however they are typed. */
const PEOPLE_BY_NAME = [
  ...['vợ chồng', 'mẹ con', 'ông bà', 'kỹ sư', 'sinh viên', 'học sinh', 'chuyên gia', 'công nhân', 'nhân viên'],
  ...['thuyền viên', 'thanh niên', 'hành khách', 'pax', 'ngừ', 'ng', 'mình(?<=(?:1|một) +mình)'],
];
const PEOPLE_BY_ACCENT = [
  ...['(?:bố|ba|ông|bà) (?:con|cháu)', 'anh em', 'chị em', 'em (?:gái|trai|bé|nữ|nhỏ)'],
  ...'bác ông bà cụ anh chị cô chú dì cậu cháu bé bạn đứa sếp vị thầy trẻ tây nữ'.split(' '),
];
const countOf = (people: readonly string[]) =>
  `(1[0-6]|[1-9]|một|hai|ba|bốn|năm|sáu|bảy|tám|chín|cặp)(?: +|(?<=\\d))${anyOf(people)}`;

const KNOWN_PEOPLE = new RegExp(`\\b${stripVietnameseDiacritics(countOf(PEOPLE_BY_NAME))}\\b`);
const MAYBE_PEOPLE = new RegExp(
  `\\b${MAYBE_NUMBER}${stripVietnameseDiacritics(countOf([...PEOPLE_BY_NAME, ...PEOPLE_BY_ACCENT]))}\\b`,
);
/** Not the drivers who are asked, "2 bác nào", nor the street Hai Bà Trưng. */
const TYPED_PEOPLE = new RegExp(
  `(?<![${LETTER}\\d.,/:])${countOf([...PEOPLE_BY_NAME, ...PEOPLE_BY_ACCENT])}(?!${LETTER})` +
    '(?! +(?:nào|tài|ơi|lấy|nhận|chạy|trưng|triệu))',
  'giu',
);
/** "Bà Triệu" */
const PROPER_NAME = /^\s*\p{Lu}\p{Ll}+ \p{Lu}\p{Ll}/u;
const NUMBERED = endsWithSpaced(
  outsidePlaceNames(...ADDRESS_WORDS), // "Hải Phòng 2 ng"
  ...'xe cuoc keo chuyen lich quan phuong thu ngay thang ql km tr trieu cu'.split(' '),
);

/** "2 k di" says "không đi". */
const NOT = anyOf([
  ...'om di ve len xuong nhan lay chay vao ghe vong cho doi bao du co biet can phai thich ngoi'.split(' '),
  ...'dung gui cuoi xe i10 vf5 vfe34 vf345 x7 dien xang'.split(' '),
]);
/** "5k/km" and "5k phi" are money. */
const RATE = '/ *\\d* *(?:km|cay|m|h|gio|ngay|thang|chuyen|luot|chieu|kg|ta|tan|can|nguoi|khach|ghe)';
const FEE = anyOf(['phi', 'phe', 'loc', 'tip', 'boa', 'cau duong', 'bot']);
const SHORT_K = new RegExp(
  `\\b([1-9])(?<![.,].)(?: *(?:kkhach|kh)|k| +k(?! *${NOT}\\b))\\b(?! *(?:${RATE}|${FEE})\\b)`,
  'g',
);

const FARE_WORD = new RegExp(
  `\\b${anyOf(['(loc)', 'phe', 'hoa hong', 'boa', 'tip', 'gia', 'cuoc', 'phi', 'thu', 'cau duong'])} *[:=-]? *$`,
);
const NUMBERED_PLACE_OR_DAY = endsWith(
  outsidePlaceNames(...'kcn cs tang toa lo khu quan phuong ngay thu thang so ngo ct vd ql tl tuyen'.split(' ')),
  ...NUMBERED_NAMES,
);

import {or, rawText} from '../../base/guards';
import {mobileDigits, toDialled} from '../../base/mobile-number';
import {stripVietnameseDiacritics} from '../../core/text/ride-text';

/** What the groups read in place of a customer's number. */
export const DEFAULT_PHONE_MASK_PLACEHOLDER = '(nhắn riêng lấy SĐT)';

export interface PhoneMaskResult {
  maskedText: string;
  /** As 0 and nine digits, or ten of a landline, each once, in text order. */
  extractedPhones: string[];
  maskedCount: number;
}

/** Hides every number of a ride's text that can be called. */
export function maskVietnamesePhones(text: string, placeholder = DEFAULT_PHONE_MASK_PLACEHOLDER): PhoneMaskResult {
  const found: string[] = [];
  const maskedText = readText(text).replace(PHONES, phone => {
    found.push(dial(phone));
    return placeholder;
  });
  return {maskedText, extractedPhones: [...new Set(found)], maskedCount: found.length};
}

const dial = (phone: string) => (phone.startsWith('02') ? phone.replace(/\D/g, '') : toDialled(phone));

/** Empty for what is no text. */
const readText = or(rawText(), '');

export const extractVietnamesePhones = (text: string): string[] => maskVietnamesePhones(text).extractedPhones;

/** The numbers in what somebody has typed, however he writes them. */
export const listPhones = (text: string): string[] => extractVietnamesePhones(closeNumberGaps(text));

/** The text with each number as it is dialled. */
export const writeDialled = (text: string): string => closeNumberGaps(text).replace(PHONES, dial);

/** What begins with two digits is a number only in pairs or fours that look alike, and else a day or an hour: "05/12 350.000". */
const NOT_A_TIME = '(?!0\\d([^\\d\\p{L}]+)(?=\\d)(?!\\d(?:\\1?\\d){7}(?!\\d)))';
const GAP = '(?:[ \\t]*[.-][ \\t]*|[ \\t])?';
const MOBILE = `${NOT_A_TIME}(?:0|\\+?84${GAP}(?:\\(?0\\)?${GAP})?)${mobileDigits(GAP)}`;
/** "0230 350.000 4 chỗ" is an hour and a fare. */
const LANDLINE = `02\\d(?![\\d .-]*000)(?:${GAP}\\d){8}`;
const PHONES = new RegExp(`(?<![\\d+])(?:${MOBILE}|${LANDLINE})(?!\\d)`, 'gu');

/**
 * Customers' numbers are pasted, dictated and typed with whatever stands between the digits: "(0912) 345/678", "không
 * chín một hai...". Each becomes one that can be hidden, and called. Hours, days and prices stay.
 */
export const closeNumberGaps = (text: string) =>
  text
    .replace(STYLED_DIGITS, digit => digit.normalize('NFKC'))
    .replace(GLUED_TO_FARE, '$& ')
    .replace(GLUED_BY_PLUS, '$& ')
    .replace(WITH_REPEATS, writeRepeats)
    .replace(LOOSE_PHONES, phone => (extractVietnamesePhones(phone).length > 0 ? phone : toDialled(spellDigits(phone))))
    .replace(ODD_NUMBERS, closeOddNumber)
    .replace(PLAIN_WORDS, phone => toDialled(spellDigits(phone)));

/** "0912345678350k" */
const GLUED_TO_FARE = /(?<!\d)0[35789]\d{8}(?=\d{2,4}(?:k|tr)\b)/gi;

/** "0912345678+0987654321" */
const GLUED_BY_PLUS = /\d(?=\+(?:0[35789]|84))/g;

/** "09-12 345 678", "912 345 678", and one that goes on in the next line: days, hours and fares may look like them. */
const ODD_NUMBERS = new RegExp(
  [
    '0[35789][ .-]+\\d\\d[ .-]\\d{3}[ .-]\\d{3}',
    '[35789]\\d\\d(?<gap>[ .-])\\d{3}\\k<gap>\\d{3}',
    ...[2, 3, 4, 5, 6, 7].map(more => `0[35789](?:[ .-]?\\d){${more}} *\\r?\\n *\\d(?:[ .-]?\\d){${7 - more}}`),
  ]
    .map(form => `(?<!\\d)${form}(?!\\d| ?[kh]\\b)`)
    .reduce((all, form) => `${all}|${form}`, PHONES.source), // None is looked for inside a plain one.
  'giu',
);

/** Fares are round. */
function closeOddNumber(written: string): string {
  if (extractVietnamesePhones(written).length > 0) return written;
  const phone = written.replace(/\D/g, '').replace(/^(?!0)/, '0');
  const isRound = phone.endsWith('000') || (written.match(/\d+/g) ?? []).every(part => Number(part) % 5 === 0);
  return phone.length === 10 && !isRound ? phone : written;
}

const DIGIT_WORDS = new Map(
  ['không o', 'một mốt mười', 'hai', 'ba', 'bốn tư', 'năm lăm', 'sáu', 'bảy bẩy', 'tám', 'chín'].flatMap(
    (words, digit) => words.split(' ').map(word => [word, digit] as const),
  ),
);

const spellDigits = (phone: string) =>
  phone.replace(/\p{L}+/gu, word =>
    String(DIGIT_WORDS.get(word.toLowerCase()) ?? PLAIN_DIGITS.get(word.toLowerCase())),
  );

/** Without accents they mean much else, too: only whole numbers count. */
const PLAIN_DIGITS = new Map([...DIGIT_WORDS].map(([word, digit]) => [stripVietnameseDiacritics(word), digit]));
const PLAIN_WORDS = new RegExp(`\\bkhong(?:[ ,.-]+(?:${[...PLAIN_DIGITS.keys()].join('|')})\\b){9}`, 'gi');

/** A pattern for one of these digits, written as a word. */
function wordOf(digits: string): string {
  const words = [...DIGIT_WORDS].flatMap(([word, digit]) => (digits.includes(String(digit)) ? word : []));
  return `(?<!\\p{L})(?:${words.join('|')})(?!\\p{L})`;
}
/** A pattern for one of these digits, written as a digit or as a word. */
const oneOf = (digits: string) => `(?:[${digits}]|${wordOf(digits)})`;

/** Full-width ones, and the bold ones of adverts. */
const STYLED_DIGITS = /[\uff10-\uff19\u{1d7ce}-\u{1d7ff}]/gu;
const LOOSE_GAP = '[^\\d\\p{L}\\r\\n]*';
/** "Có ai đi không? 350.000 - 400.000": the word for a zero also ends questions. */
const NOT_A_QUESTION = `(?!không${LOOSE_GAP}\\d)`;
/** "Ba số một" is 111. */
const REPEAT = `(${oneOf('234')}) (?:số|con) (${oneOf('0123456789')})`;
const REPEATS = new RegExp(REPEAT, 'giu');
const WITH_REPEATS = new RegExp(
  `(?<!\\d)${oneOf('0')} ?${oneOf('35789')}(?: ?(?:${REPEAT}|${oneOf('0123456789')})){1,8}`,
  'giu',
);

function writeRepeats(written: string): string {
  const phone = written.replace(REPEATS, (_, count, digit) => spellDigits(digit).repeat(Number(spellDigits(count))));
  return spellDigits(phone).replace(/\D/g, '').length < 10 ? written : phone;
}

/** Spreadsheets drop the zero that a number begins with, and so do people who tell one. */
const LOST_ZERO = `(?=\\d{9}(?!\\d)|${wordOf('35789')}(?:[ ,.-]+${wordOf('0123456789')}){8}(?![ ,.-]+${wordOf('0123456789')}))`;
const LOOSE_PHONES = new RegExp(
  `(?<!\\d)${NOT_A_TIME}${NOT_A_QUESTION}(?:\\((?=\\+?\\d+\\)))?\\+?` +
    `(?:${oneOf('0')}${LOOSE_GAP}|(?:00)?84${LOOSE_GAP}(?:0${LOOSE_GAP})?|${LOST_ZERO})` +
    `${oneOf('35789')}(?:${LOOSE_GAP}${oneOf('0123456789')}){8}(?!\\d)`,
  'giu',
);

/** "0912***678": enough to know the customer by. */
export function redactPhonePreview(phone: string): string {
  const number = phone.trim();
  return number.length < 7 ? number : `${number.slice(0, 4)}***${number.slice(-3)}`;
}

export interface BroadcastPhonePreview {
  extractedPhones: string[];
  redactedPhones: string[];
  maskedText: string;
  /** What the groups would read. */
  effectiveText: string;
  maskPhone: boolean;
  /** The groups would read a customer's number. */
  isPublicExposureWarning: boolean;
  summaryText: string;
}

/** What becomes of the numbers in a text that is about to go out. */
export function buildBroadcastPhonePreview(
  text: string,
  maskPhone = false,
  placeholder?: string,
): BroadcastPhonePreview {
  const {maskedText, extractedPhones} = maskVietnamesePhones(text, placeholder);
  const redactedPhones = extractedPhones.map(redactPhonePreview);
  const phones = `${extractedPhones.length} SĐT (${redactedPhones.join(', ')})`;
  const summaryText =
    extractedPhones.length === 0
      ? 'Chưa phát hiện số điện thoại trong nội dung cuốc'
      : maskPhone
        ? `Đã giữ riêng ${phones} để gửi riêng cho tài xế nhận cuốc`
        : `Cảnh báo: phát hiện ${phones} đang gửi công khai trên nhóm`;
  return {
    extractedPhones,
    redactedPhones,
    maskedText,
    effectiveText: maskPhone ? maskedText : readText(text),
    maskPhone,
    isPublicExposureWarning: !maskPhone && extractedPhones.length > 0,
    summaryText,
  };
}

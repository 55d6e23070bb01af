import {mobileDigits, toDialled} from '../../base/mobile-number';

/** What the groups read in place of a customer's number. */
export const DEFAULT_PHONE_MASK_PLACEHOLDER = '(nhắn riêng lấy SĐT)';

export interface PhoneMaskResult {
  maskedText: string;
  /** As 0 and nine digits, each once, in text order. */
  extractedPhones: string[];
  maskedCount: number;
}

/** Hides every mobile number of a ride's text. */
export function maskVietnamesePhones(text: string, placeholder = DEFAULT_PHONE_MASK_PLACEHOLDER): PhoneMaskResult {
  const found: string[] = [];
  const maskedText = text.replace(PHONES, phone => {
    found.push(toDialled(phone));
    return placeholder;
  });
  return {maskedText, extractedPhones: [...new Set(found)], maskedCount: found.length};
}

export const extractVietnamesePhones = (text: string): string[] => maskVietnamesePhones(text).extractedPhones;

/** What begins with two digits is a number only in pairs or fours that look alike, and else a day or an hour: "05/12 350.000". */
const NOT_A_TIME = '(?!0\\d([^\\d\\p{L}]+)(?=\\d)(?!\\d(?:\\1?\\d){7}(?!\\d)))';
const GAP = '(?:[ \\t]*[.-][ \\t]*|[ \\t])?';
const PHONES = new RegExp(
  `(?<!\\d|(?<!\\d)\\+)${NOT_A_TIME}(?:0|\\+?84${GAP}(?:\\(?0\\)?${GAP})?)${mobileDigits(GAP)}(?!\\d)`,
  'gu',
);

/**
 * Customers' numbers are pasted, dictated and typed with whatever stands between the digits: "(0912) 345/678", "không
 * chín một hai...". Each becomes one that can be hidden, and called. Hours, days and prices stay.
 */
export const closeNumberGaps = (text: string) =>
  text
    .replace(STYLED_DIGITS, digit => digit.normalize('NFKC'))
    .replace(LOOSE_PHONES, phone => {
      if (extractVietnamesePhones(phone).length > 0) return phone;
      return toDialled(phone.replace(/\p{L}+/gu, word => String(DIGIT_WORDS.get(word.toLowerCase()))));
    });

const DIGIT_WORDS = new Map(
  ['không o', 'một mốt mười', 'hai', 'ba', 'bốn tư', 'năm lăm', 'sáu', 'bảy bẩy', 'tám', 'chín'].flatMap(
    (words, digit) => words.split(' ').map(word => [word, digit] as const),
  ),
);

/** A pattern for one of these digits, written as a digit or as a word. */
function oneOf(digits: string): string {
  const words = [...DIGIT_WORDS].flatMap(([word, digit]) => (digits.includes(String(digit)) ? word : []));
  return `(?:[${digits}]|(?<!\\p{L})(?:${words.join('|')})(?!\\p{L}))`;
}

/** Full-width ones, and the bold ones of adverts. */
const STYLED_DIGITS = /[\uff10-\uff19\u{1d7ce}-\u{1d7ff}]/gu;
const LOOSE_GAP = '[^\\d\\p{L}\\r\\n]*';
/** "Có ai đi không? 350.000 - 400.000": the word for a zero also ends questions. */
const NOT_A_QUESTION = `(?!không${LOOSE_GAP}\\d)`;
/** Spreadsheets drop the zero that a number begins with. */
const LOST_ZERO = '(?=\\d{9}(?!\\d))';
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
    effectiveText: maskPhone ? maskedText : text,
    maskPhone,
    isPublicExposureWarning: !maskPhone && extractedPhones.length > 0,
    summaryText,
  };
}

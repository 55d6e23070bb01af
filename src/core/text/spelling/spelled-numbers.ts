import {LETTER} from '../words';
import {rewriteWords, type Writer, writeMillions, writeThousands, writeTime} from './speech-transcript';

/**
 * Puts digits for the hours and amounts that are spelt in an offer as typed: "sáu trăm", "triệu bảy", "mười rưỡi". Goes by
 * their accents alone: without them "ba trieu" is also a street.
 */
export const writeSpelledNumbers = (typed: string): string =>
  SHORT_FORMS.reduce((text, [from, to]) => text.replace(from, to), typed.replace(NO_PART, ', ').toLowerCase())
    .split('\n')
    .map(line => rewriteWords(line.trim(), writeSpelled))
    .join(' ');

const writeSpelled: Writer = (words, at, said) => {
  const number = writeTime(words, at) ?? writeMillions(words, at) ?? writeThousands(words, at, said, 2);
  return words.slice(at, at + (number?.used ?? 0)).some(word => NUMERALS.has(word)) ? number : undefined;
};

const DIGITS = 'một|hai|ba|bốn|tư|năm|sáu|bảy|bẩy|tám|chín';
const NUMERALS = new Set([...DIGITS.split('|'), 'mười']);
const NUMERAL = `(?:${DIGITS}|mười)(?!${LETTER})`;

/** "1tr Ba Đình", "triệu hai bác": what follows the millions is no part of them. */
const NO_PART = new RegExp(
  '(?<=tr|triệu|củ)\\s+(?=\\p{Lu}\\p{Ll}|ba (?:đình|vì|la|bể) |hai bà trưng|' +
    `(?:${DIGITS}) (?:chiều|đầu|vợ|mẹ|bố|ông|bà|bác|cụ|anh|chị|cô|chú|cháu|bé|bạn|đứa)(?!${LETTER}))`,
  'gu',
);

/** As they are said in full, and apart from the size of the car. */
const SHORT_FORMS: readonly (readonly [RegExp, string])[] = [
  [new RegExp(`(?<=\\d|${NUMERAL})\\s*(?:tr|củ)(?=\\s+${NUMERAL})`, 'gu'), ' triệu'],
  [new RegExp(`(?<=${NUMERAL})\\s+củ(?!${LETTER})`, 'gu'), ' triệu'],
  [new RegExp(`(?<!(?:\\d|${NUMERAL})\\s*|${LETTER})(?:triệu|củ)(?=\\s+${NUMERAL})`, 'gu'), 'một triệu'],
  [new RegExp(`(?<=${NUMERAL})\\s+(?=xe \\d)`, 'gu'), ', '],
  [new RegExp(`(?<=${NUMERAL})\\s+rưỡi`, 'gu'), ' giờ rưỡi'],
];

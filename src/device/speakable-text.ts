import {DIGIT_WORDS_VI, normalizeVietnameseSpeech} from './vietnamese-speech';

/** A text as the on-device voice can read it: words and the marks between them. */
export function normalizeKokoroText(text: string): string {
  if (!text.trim() || text.length > 2000) throw new Error('Use 1–2000 characters for Kokoro speech.');
  const plain = text.normalize('NFC').replace(NOTE, ' ').trim() || '.';
  const exact = plain.replace(VERSION_POINT, ' chấm ');
  const loose = loosen(exact);
  return protectedReading(exact) ?? protectedReading(loose) ?? readDigits(loose);
}

/** Such as [vui vẻ]. */
const NOTE = /\[[^\]\d]{1,30}\]/g;

/** The point of a number behind a product's name or a word for "version". Looks back only from a point, and once. */
const PRODUCT = '(?=[a-z\\d+#]*[A-Z])(?<![\\p{L}\\p{N}+#])[A-Za-z\\d+#]+';
const VERSION_POINT = new RegExp(
  `\\.(?=\\d{1,3}(?!\\d|[.,]\\d))(?<=(?:${PRODUCT}|(?<!\\p{L})(?:bản|version|v))[\\s-]?(?<!\\d)\\d+\\.)`,
  'gu',
);

/** The text in words, its English words as they are; null when it can't be read for certain. */
function protectedReading(text: string): string | null {
  const words: string[] = [];
  const shielded = text.replace(/\b[a-z]+\b/gi, word =>
    /[fjwz]/i.test(word) ? String.fromCharCode(FIRST_SHIELD + words.push(word) - 1) : word,
  );
  try {
    return normalizeVietnameseSpeech(shielded).replace(
      /[\ue000-\uefff]/g,
      shield => words[shield.charCodeAt(0) - FIRST_SHIELD] ?? shield,
    );
  } catch {
    return null;
  }
}

const FIRST_SHIELD = 0xe000;

const loosen = (text: string) =>
  LOOSENED.reduce(
    (rest, [from, to]) => rest.replace(from, to),
    text.replace(/(?<!\d)\d+(?:\.\d+){2,}/g, version => version.replaceAll('.', ' chấm ')),
  );

/** Each sees what those before it made. */
const LOOSENED: readonly (readonly [RegExp, string])[] = [
  [/(?<=\p{L})\+\+/gu, ' plus plus'],
  [/(?<=\p{L})#/gu, ' sharp'],
  [/(?<=\d),(?=\d{3}(?!\d))/g, ''],
  [/(?<=\d)\s*\/\s*(?=\d)/g, ' trên '],
  [/(?<=\d)\s*[-–]\s*(?=\d)/g, ' đến '],
  [/(?<=\p{L})(?=\d)|(?<=\d)(?=\p{L})/gu, ' '],
  [/(?<!\d):|:(?!\d)/g, ' '],
  [/[-_/\\@#~`*<>[\]{}|^$=+]/g, ' '],
];

const readDigits = (text: string) =>
  text
    .replace(/\d/g, digit => ` ${DIGIT_WORDS_VI[Number(digit)]} `)
    .replace(/[^\p{L}\p{M}\s.,!?;]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim();

import {LETTER} from '../words';

/** The line without its number, bullet or offer label, and without the emoji before it. */
export function readMarkers(line: string): {isListed: boolean; body: string} {
  const bare = line.replace(LEADING_SYMBOLS, '');
  const markers = [
    [line, LIST_MARKER],
    [bare, LIST_MARKER],
    [bare, OFFER_LABEL],
  ] as const;
  for (const [text, marker] of markers) {
    const body = text.replace(marker, '');
    if (body !== text) return {isListed: true, body};
  }
  return {isListed: false, body: bare};
}

/** Offer words as typed, also with their accents as characters of their own. */
const CUOC = 'cu[oôốồổỗộ]\\p{M}*c';
const KEO = 'k[eèéẻẽẹ]\\p{M}*o';
const CHUYEN = 'chuy[eếềểễệ]\\p{M}*n';
const OFFER = `(?:${CUOC}|${CHUYEN}|${KEO})`;
const LABEL = `${OFFER}\\s*\\d{1,2}\\s*[:.)-]`;

const BULLET = '[-*•▪▸➤]';
export const LIST_MARKER = new RegExp(
  `^(?:(?:(?:\\d{1,2}|[a-z])\\s*[.)]|${BULLET}|(?:${CUOC}|${KEO})\\s*\\d+\\s*[:.-])\\s+` +
    `|\\d{1,2}[.)](?=${LETTER})|${BULLET}(?=${LETTER}|\\d))`,
  'iu',
);
const OFFER_LABEL = new RegExp(`^(?:\\S{1,12}\\s+){0,2}?${LABEL}\\s*`, 'iu');
const LEADING_SYMBOLS = new RegExp(`^[^${LETTER}\\p{Nd}❌]+`, 'u');
/** Where a new line might begin. Not in "cuốc 2.", "ghép 2." and "thứ 6."; starts with what is cheap to tell. */
export const INLINE_NUMBERS = new RegExp(
  `\\s(?=[\\s\\dck])(?<!\\s\\s)\\s*(?=(?:(?=\\d)(?<!(?:${OFFER}|gh[eé]\\p{M}*p|th[uưứ]\\p{M}*)\\s+)\\d{1,2}\\s*[.)]|${LABEL})\\s*${LETTER})`,
  'gu',
);

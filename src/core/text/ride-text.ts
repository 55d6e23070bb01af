import {lastFew, remember} from '../../base/remember';
import {speakNorthern} from './spelling/southern-words';
import {writeSpelledNumbers} from './spelling/spelled-numbers';
import {DAY_PERIODS, MINUTE_UNIT} from './words';

/** No post is as long, and what is much longer keeps a phone busy for minutes. */
export const MAX_READ = 10_000;

/** Some posters write "𝐍ộ𝐢 𝐁à𝐢" and "ＮＯＩ ＢＡＩ", to be seen. */
export const writePlain = (text: string) =>
  text.replace(/[\u{1d400}-\u{1d7ff}\uff01-\uff5e]+/gu, letters => letters.normalize('NFKC'));

/** The folded form: lower case, without accents. Neither trims nor collapses blanks. */
export function stripVietnameseDiacritics(text: string): string {
  const lower = text.toLowerCase();
  return NOT_ASCII.test(lower) ? lower.normalize('NFD').replace(COMBINING_MARKS, '').replaceAll('đ', 'd') : lower;
}

/** For searches that the driver types in a hurry: "noi bai" finds "Nội Bài". */
export const foldSearchText = (text: string) => stripVietnameseDiacritics(text).trim();

/** The folded form without punctuation, one blank between words. Names that have the same are the same. */
export const foldWords = (text: string) =>
  stripVietnameseDiacritics(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

/** The ride form: folded, on one line, with one writing for each arrow, clock time and dotted abbreviation. */
export function normalizeRideText(text: string): string {
  return PLAIN_WORDS.test(text) ? speakNorthern(text) : rewrite(text);
}

/** The splitter asks for each line and offer of a message time and again, and the readers after it. */
const rewrite = remember(lastFew<string, string>(), text => rewriteOnce(text));

function foldWriting(text: string): string {
  const typed = speakNorthern(text);
  const folded = stripVietnameseDiacritics(typed);
  return SPELLED_NUMBER.test(folded) ? stripVietnameseDiacritics(writeSpelledNumbers(typed)) : folded;
}

/** For a text that is asked for once: an offer in which some words are masked. */
export const rewriteOnce = (text: string) =>
  REWRITES.reduce(
    (ride, [from, to, sign = '']) => (ride.includes(sign) ? ride.replace(from, to) : ride),
    foldWriting(text),
  ).trim();

/** "7 gio ruoi" becomes "7h30". */
export const rewriteHalfHours = (text: string) => (text.includes('ruoi') ? text.replace(...HALF_HOUR) : text);

/** Hardly any text holds one: most words are passed over by their first letter. */
const SPELLED_NUMBER =
  /\b(?![^mhbnstc\d])(?:(?:mot|hai|ba|bon|nam|sau|bay|tam|chin|muoi) (?:tram|trieu|cu|gio|ruoi|muoi|mot|lam|nghin|ngan)|(?:\d ?)?(?:tr|trieu|cu) (?:mot|hai|ba|bon|tu|nam|sau|bay|tam|chin))\b/;

const NOT_ASCII = /[^\0-\x7f]/;
const COMBINING_MARKS = /[\u0300-\u036f]+/g;

/** Most aliases, keywords and filter terms look like this: there is nothing else to rewrite. */
const PLAIN_WORDS = /^[a-z]+(?: [a-z]+)*$/;

const DOTTED = 't.h k.x t.t d.h h.h q.p v.t t.p h.n h.p t.b h.y h.d'.replaceAll('.', '\\.').replaceAll(' ', '|');
const HALF_HOUR = [/\b([01]?\d|2[0-3])\s*(?:(?:gio|h|g)\s*)?ruoi\b/g, '$1h30'] as const;
/** "9 gio 15", "9 gio 5 phut", "9 gio 5 toi", but not "9 gio 1 khach". */
const MINUTES = `(\\d{2}|\\d(?! *(?!(?:${MINUTE_UNIT}|${DAY_PERIODS})\\b)[a-z]))`;

/**
 * Each sees what those before it made: a dash must not become an arrow, nor "7 gio ruoi" end as "7h ruoi". Hardly any
 * text holds the sign that most of them begin with, and that is found out much faster.
 */
const REWRITES: readonly (readonly [from: RegExp, to: string, sign?: string])[] = [
  [/[→⇒➔➜➡]/g, ' -> '],
  [/(?<!-)-{2,}>+/g, ' -> ', '-->'],
  [/(?<!=)=+>+/g, ' -> ', '=>'],
  [/-{2,}/g, ' -> ', '--'],
  [/(?<![-=])\s>+\s+(?=[a-z])/g, ' -> ', '>'], // a > b
  // Begins with the dot: hardly any character is one.
  [new RegExp(`\\.(?<=(?<![a-z\\d./@])(?=${DOTTED}).\\.)(?=.(?![a-z\\d./@]))`, 'g'), '', '.'],
  // nb21h, hn350k, ghep1khach. Looks for the digit first: there are fewer of them than letters.
  [
    /\d(?<=[a-z]{2}.)(?<!vf.)(?<=(?=\d{1,2}(?:\s*[hg]\d{0,2}|tr\d{0,3}|kh(?:ach)?|nguoi|ghe|cho)\b|\d{1,4}k\b).)/g,
    ' $&',
  ],
  [/(?=\d khach\b)(?<=\b(?:ghep|con|co|them|don|can))/g, ' ', ' khach'], // ghep1 khach, but not vin2 khach
  [/\b(\d{1,2}[hg])(?=\d{1,4}k(?:h|khach)?\b)/g, '$1 ', 'k'], // 7h300k
  [/\b(\d{1,2}[hg])\.>(?=\d{1,2}[hg]\d{0,2}\b)/g, '$1-', '.>'], // 7h.>9h
  [/\b(\d{1,2})\.{2,}(\d{1,2})\s*([hg])(?![a-z])/g, '$1-$2$3', '..'], // 7..9h
  [...HALF_HOUR, 'ruoi'],
  [/\b(\d{1,2})r(?= (?:sang|trua|chieu|toi|dem|khuya)\b)/g, '$1h30', 'r '],
  [new RegExp(`\\b(\\d{1,2})\\s*gio\\s*${MINUTES}\\b`, 'g'), '$1h$2', 'gio'],
  [/\b(\d{1,2})\s*gio\b/g, '$1h', 'gio'],
  [/[–—]/g, ' - '],
  [/ \s+|[^\S ]\s*/g, ' '], // A single blank stays as it is.
];

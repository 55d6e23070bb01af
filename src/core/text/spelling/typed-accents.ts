import {lastOnly, remember} from '../../../base/remember';
import {normalizeRideText, rewriteOnce, stripVietnameseDiacritics} from '../ride-text';
import {copyDifferences, joinAccents, typedWord} from '../words';

// Some words are told apart by their accents alone. Where an offer was typed with them, these replace one by another
// that cannot be mistaken. They take its ride form, or one with blanks in it; all offsets stay. Accents are dear to look
// for: the plain word comes first.

/** Whoever types one accent types them all. Give the text with its accents joined. */
export const TYPED_ACCENT = /[\u00c0-\u1ef9]/;

/** Whether a name was typed as it is written. Plain: its words may lack their accents, "Xuân thuy", but not "Xuân thú y". */
export function isTypedAs(name: string, rawText: string, mayBePlain = true): boolean {
  const spelling = readTyped(rawText)(name);
  return spelling === 'written' || (mayBePlain && spelling === 'plain');
}

/** Tells how an offer spells a name. It is looked for once, however often it stands there. */
const readTyped = remember(lastOnly<string, (name: string) => 'written' | 'plain' | 'other'>(), rawText => {
  const text = joinAccents(rawText).toLowerCase();
  if (!TYPED_ACCENT.test(text)) return () => 'plain';
  return remember(new Map(), name => {
    if (text.includes(name.toLowerCase())) return 'written';
    const typed = readWords(text);
    const words = splitWords(name);
    const isTyped = (others: string[]) =>
      typed.some((_, at) => words.every((word, i) => typed[at + i] === word || typed[at + i] === others[i]));
    return isTyped(words) ? 'written' : isTyped(words.map(stripVietnameseDiacritics)) ? 'plain' : 'other';
  });
});

const readWords = remember(lastOnly<string, string[]>(), text => splitWords(text));

/** Without capitals. People put the tone on one vowel or the other: "Thuỷ", "Thủy". Here it stands behind the word. */
export const splitWords = (text: string): string[] =>
  text.toLowerCase().normalize('NFD').replace(EARLY_TONE, '$2$1').match(WORD) ?? [];
const EARLY_TONE = /([\u0300\u0301\u0303\u0309\u0323])((?:[a-z]|[\u0302\u0306\u031b])+)/g;
const WORD = /[\p{L}\p{M}]+|\d+/gu;

/** Stands for "tiễn", to see somebody off at the airport; not for "tiện" and "tiền". */
export const SEEN_OFF = 'send';

/** "Tới" (to) stays a direction; "tối" (evening) and "sáng" (morning) become other times of the day. */
export function tellDirections(text: string, rawText = ''): string {
  if (!/[tsv](?:oi|ang|ien\b|o\b)/.test(text)) return text;
  const told = replaceTyped(text, rawText, DIRECTIONS);
  return isPlainSeenOff(text, rawText) ? told.replace('tien', SEEN_OFF) : told;
}

/** Somebody is driven to the airport: "tiễn", also "tien 4h" and "tien nb" where an offer without accents begins so. */
export const seesOff = (text: string, rawText: string) =>
  text.includes('tien') && (TYPED_SEEN_OFF.test(joinAccents(rawText)) || isPlainSeenOff(text, rawText));

const isPlainSeenOff = (text: string, rawText: string) =>
  PLAIN_SEEN_OFF.test(text) && !TYPED_ACCENT.test(joinAccents(rawText));

/** "2 cụ" (old people) and "đường 5 cũ" (the old road) no longer look like millions, "2 củ". */
export const tellMillions = (text: string, rawText = '') =>
  /\d *cu\b/.test(text) ? replaceTyped(text, rawText, NO_MILLIONS).replace(OLD_ROADS, '$1co') : text;

/** Stand for "ngày", which is no "ngay" (at once), "thứ", no "thu" (to collect), and "mốt", no "một" (one). */
export const TYPED = {day: 'date', weekday: 'wkd', dayAfterTomorrow: 'aft'} as const;

/** Each word must be as long as the one that it stands for. Its ride form, where given, is looked for first: that is fast. */
export type Replacements = readonly (readonly [typed: RegExp, other: string, ride?: string])[];

export function replaceTyped(text: string, rawText: string | undefined, replacements: Replacements): string {
  const raw = joinAccents(rawText ?? '');
  const replaced = replacements.reduce(
    (rest, [typed, other, ride = '']) => (text.includes(ride) ? rest.replace(typed, other) : rest),
    raw,
  );
  return replaced === raw ? text : copyDifferences(text, normalizeRideText(raw), rewriteOnce(replaced));
}

const TYPED_SEEN_OFF = typedWord('tiễn');
const PLAIN_SEEN_OFF = /^[^a-z\d]*tien (?=\d|nb\b|noi bai|sb\b|san bay|khach\b)/;

const DIRECTIONS: Replacements = [
  [typedWord('tới', 'giu'), 'đến', 'toi'],
  [typedWord('tối', 'giu'), 'đêm', 'toi'],
  [typedWord('sáng', 'giu'), 'trưa', 'sang'],
  [typedWord('tiễn', 'giu'), SEEN_OFF, 'tien'],
  [typedWord('vợ', 'giu'), 'cô', 'vo'], // "vô" is "into" in the South
];
export const DAY_WORDS: Replacements = [
  [typedWord('ngày', 'giu'), TYPED.day, 'ngay'],
  [typedWord('thứ(?!\\s+tự)', 'giu'), TYPED.weekday, 'thu'], // "số thứ tự" is no Wednesday
  [typedWord('mốt', 'giu'), TYPED.dayAfterTomorrow, 'mot'],
];
/** "Gặp ở cổng" (to meet) is in no hurry, as "gấp" is. */
export const MEETINGS: Replacements = [[typedWord('gặp', 'giu'), 'hẹn', 'gap']];
/** "Tối" is the evening; "tới 8h" is until eight, and "tối đa" at most. */
export const EVENINGS: Replacements = [[typedWord('tối(?!\\s+(?:đa|thiểu))', 'giu'), 'eve', 'toi']];
/** Old roads are told without accents, too. */
const OLD_ROADS = /\b((?:duong|ql|quoc lo) ?\d{1,2} )cu\b/g;
const NO_MILLIONS: Replacements = [[typedWord('c[ụũ](?<=\\d\\s*c[ụũ])', 'giu'), 'cô', 'cu']];

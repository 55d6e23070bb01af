import {lastOnly, remember} from '../../base/remember';

/** Text as typed, with each accent in its letter. Phones are slow at that, and many readers ask for one offer in turn. */
export const joinAccents = remember(lastOnly<string, string>(), text => text.normalize('NFC'));

/** A letter of any script, for patterns over text as typed (flag u, accents joined), where \b breaks inside "ghế". */
export const LETTER = '\\p{L}';

/** Finds a word, whole, in text as typed. Looks behind only where the word stands: that is dear at every letter. */
export const typedWord = (word: string, flags = 'iu') => new RegExp(`${word}(?<!${LETTER}${word})(?!${LETTER})`, flags);

/** Pattern source for any of the words; a space in a phrase stands for one or more. */
export const anyOf = (words: readonly string[]) => `(?:${words.join('|').replace(/ (?![+*?])/g, ' +')})`;

/**
 * Finds any of the words, whole, anywhere in a ride form. Entries may be patterns, but no bare "a|b". The phone tries one
 * alternative after the other at each word of a text: most words are passed over by their first letter.
 */
export function wholeWord(...entries: string[]): RegExp {
  const words = [...new Set(entries.flatMap(spellOut))];
  const alternatives = shareBeginnings(words);
  const starts = words.map(word => START.exec(word)?.[0]);
  const isListed = alternatives.length > 2 && !starts.includes(undefined);
  const canBegin = isListed ? `(?![^${starts.join('').replace(/[[\]]/g, '')}])` : '';
  return new RegExp(`\\b${canBegin}${anyOf(alternatives)}\\b`);
}

/** "(?:can|tim) xe" is "can xe" and "tim xe", "(?:da )?huy" is "da huy" and "huy". */
function spellOut(word: string): string[] {
  const [start, choices, isOptional] = FIRST_CHOICE.exec(word) ?? [];
  if (!start || !choices) return [word];
  const rest = word.slice(start.length);
  return [...choices.split('|'), ...(isOptional ? [''] : [])].flatMap(choice => spellOut(choice + rest));
}

/** Makes "c(?:an|ho)" of "can" and "cho". */
export function shareBeginnings(words: readonly string[]): string[] {
  const endings = new Map<string, string[]>();
  for (const word of words) {
    const first = FIRST_LETTER.exec(word)?.[0] ?? word;
    endings.set(first, [...(endings.get(first) ?? []), word.slice(first.length)]);
  }
  return Array.from(endings, ([first, rest]) => {
    const [only = '', ...others] = rest.length > 1 ? shareBeginnings(rest) : rest;
    return first + (others.length > 0 ? `(?:${[only, ...others].join('|')})` : only);
  });
}

const FIRST_CHOICE = /^\(\?:([^()]+)\)(\??)(?![?*+{])/;
/** Not of "a?b", where it may be missing. */
const FIRST_LETTER = /^[a-z ](?![?*+{])/;
/** A character, or one of several, that a word begins with in any case. */
const START = /^(?:[a-z\d]|\\d|\[[^\]^]+\])(?![?*]|\{0)/;

/** The text ends with one of the words, spaces behind it ignored. */
export const endsWith = (...words: string[]) => new RegExp(`\\b${anyOf(words)} *$`);

/** Like `endsWith`, but the word stands after a space or begins the text: not in "x-so". */
export const endsWithSpaced = (...words: string[]) => new RegExp(`(?:^| )${anyOf(words)} *$`);

/** The text begins with one of the words, spaces before it ignored. */
export const beginsWith = (...words: string[]) => new RegExp(`^ *${anyOf(words)}\\b`);

/** Pattern sources for phrases: what stands right before the word, or behind, is none of those given as "a|b c". */
export const notAfter = (words: string, word: string) => `${word}(?<!\\b(?:${words}) ${word})`;
export const notBefore = (words: string) => `(?! (?:${words})\\b)`;

/** Up to so many characters right before an offset. */
export const textBefore = (text: string, offset: number, length: number) =>
  text.slice(Math.max(0, offset - length), offset);

/** Tries a pattern (flag y) at one offset only. */
export function matchAt(pattern: RegExp, text: string, offset: number): RegExpExecArray | null {
  pattern.lastIndex = offset;
  return pattern.exec(text);
}

/** All matches of a pattern (flag g). text.matchAll copies the pattern first, which takes longer than to search an offer. */
export function findAll(pattern: RegExp, text: string): RegExpExecArray[] {
  const matches: RegExpExecArray[] = [];
  pattern.lastIndex = 0;
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    matches.push(match);
    if (match[0] === '') pattern.lastIndex++;
  }
  return matches;
}

/** The number that a text begins with: 1.5 of "1,5 tr". */
export const decimal = (amount: string) => Number.parseFloat(amount.replace(',', '.'));

/** Pattern source for "minutes" behind a number. */
export const MINUTE_UNIT = '(?:phut|ph|p)';

/** Pattern source for the part of the day behind a clock time; group it. */
export const DAY_PERIODS = 'sang(?: *mai)?|s\\.? *mai|trua|chieu|toi|eve|dem|khuya';

/** Pattern source for a day of the week: "thu 6", "t7", "cn". */
export const WEEKDAY = '(?:(?:thu |t)[2-7]|cn|chu nhat)';
const WHEN = `(?:\\d{1,2}[hg:]\\d{0,2}|sang|trua|chieu|toi|dem|${WEEKDAY})(?: (?:nay|mai))?`;

/** "2n1đ"; not "thứ 6 ngày 8 đêm". The number of nights is a group. */
export const STAY = notAfter('thu', '\\d{1,2} ?(?:n|ngay) ?(\\d) ?(?:d|dem)');

/** The ride goes there and back. Entries are patterns. */
export const ROUND_TRIP_PHRASES = [
  'khu hoi',
  '(?:2|hai) *chieu',
  'di va ve',
  'ca di (?:(?:lan|ca|va) )?ve',
  `${notAfter('ai|nao', 've trong ngay')}${notBefore('mai')}`, // "Ai về trong ngày" asks who drives that way.
  // "6h đi 17h về", "đi 6h về 17h", "T7 về CN". They look behind: fewer texts have "về" than an hour.
  `ve(?<=\\b${WHEN} di,? (?:${WHEN} ){1,2}ve)`,
  `ve(?<=\\bdi ${WHEN},? ve)(?= ${WHEN})`,
  // "Đi chờ về", "chờ 2 tiếng rồi về"; not "chở về" and "khám xong rồi về".
  've(?<=\\b(?:di (?:cho|doi)|(?:cho|doi) \\d+ ?(?:tieng|h|p|phut),?(?: roi)?) ve)',
  `ve(?<=\\b${WEEKDAY} ve)(?= ${WEEKDAY})`,
  // "…, chiều về, 1tr1"; not "chiều về tính sau".
  've(?<=, ?(?:trua|chieu|toi) (?:quay )?ve)(?= *(?:[,.;]|$))',
  STAY,
];

/**
 * Carries a mask found in the raw text over to its ride form: where masked differs from plain, its characters replace
 * those of the text. Texts that do not line up leave it as it was.
 */
export function copyDifferences(text: string, plain: string, masked: string): string {
  if (masked === plain || masked.length !== text.length || plain.length !== text.length) return text;
  let copied = '';
  for (let i = 0; i < text.length; i++) copied += masked[i] === plain[i] ? text[i] : masked[i];
  return copied;
}

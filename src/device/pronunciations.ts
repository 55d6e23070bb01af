/** Answers how a word is read, null for one that it lacks. The second reading of a word is the English one. */
export interface PronunciationLookup {
  lookup(word: string, secondReading: boolean): string | null;
}

/** Read so whatever the dictionary says. */
export const PRONUNCIATIONS: ReadonlyMap<string, string> = new Map([
  ['zalo', '<en>zˈɑːloʊ'],
  ['google', '<en>ɡˈuːɡəl'],
  ['facebook', '<en>fˈeɪsbʊk'],
  ['viber', '<en>vˈaɪbɚ'],
  ['youtube', '<en>jˈuːtuːb'],
  ['telegram', '<en>tˈɛlɪɡɹˌæm'],
  ['android', '<en>ˈændɹɔɪd'],
  ['iphone', '<en>ˈaɪfoʊn'],
  ['wifi', '<en>wˈaɪfaɪ'],
  ['gmail', '<en>ʤˈiːmeɪl'],
  ['ram', '<en>ɹˈæm'],
  ['sim', '<en>sˈɪm'],
  ['tech', '<en>tˈɛk'],
]);

export const SPELLED_ACRONYMS: ReadonlySet<string> = new Set(['ide', 'otp', 'gps', 'sms', 'atm']);

/** The English names. */
export const LETTER_READINGS: ReadonlyMap<string, string> = new Map([
  ['a', 'eɪ'],
  ['b', 'biː'],
  ['c', 'siː'],
  ['d', 'diː'],
  ['e', 'iː'],
  ['f', 'ɛf'],
  ['g', 'ʤiː'],
  ['h', 'eɪʧ'],
  ['i', 'aɪ'],
  ['j', 'ʤeɪ'],
  ['k', 'keɪ'],
  ['l', 'ɛl'],
  ['m', 'ɛm'],
  ['n', 'ɛn'],
  ['o', 'oʊ'],
  ['p', 'piː'],
  ['q', 'kjuː'],
  ['r', 'ɑːɹ'],
  ['s', 'ɛs'],
  ['t', 'tiː'],
  ['u', 'juː'],
  ['v', 'viː'],
  ['w', 'dʌbəljuː'],
  ['x', 'ɛks'],
  ['y', 'waɪ'],
  ['z', 'ziː'],
]);

/** A reading of the dictionary, in the symbols that the voice knows. */
export function adaptReading(reading: string, word: string): string {
  const symbols = reading.replace(/<\/?en>|tʃ|dʒ|e-|[\u0329\u032aɗʐ1-7]/g, symbol => MODEL_SYMBOLS.get(symbol) ?? '');
  if (reading.startsWith('<en>')) return symbols;
  const [, dictionary = '', voice = ''] = INITIALS.find(([spelling]) => spelling.test(word)) ?? [];
  return symbols.replaceAll('ɜ', '↗').replace(dictionary, voice);
}

/** The figures are tones: an English compound may have a Vietnamese part. */
const MODEL_SYMBOLS = new Map([
  ['tʃ', 'ʧ'],
  ['dʒ', 'ʤ'],
  ['ɗ', 'd'],
  ['ʐ', 'ʒ'],
  ['e-', 'æ'],
  ['1', '→'],
  ['2', '↘'],
  ['3', '↗'],
  ['4', '↓'],
  ['5', 'ʔ↗'],
  ['6', 'ʔ↓'],
  ['7', '→'],
]);

/** Sounds that the dictionary writes alike and the spelling tells apart. */
const INITIALS: readonly (readonly [RegExp, string, string])[] = [
  [/^th/i, 't', 'θ'],
  [/^tr/i, 'ʧ', 'ʈʂ'],
  [/^gi/i, 'z', 'ʝ'],
  [/^s(?![chklmnptw])/i, 's', 'ʂ'],
];

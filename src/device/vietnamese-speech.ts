/** Puts what a text writes in figures and signs into words. Throws where it would have to guess. */
export function normalizeVietnameseSpeech(text: string): string {
  // Checked before the patterns run, so they never work on a longer text.
  if (text.length > MAX_LENGTH) throw new Error('Use at most 10000 characters before speech normalization.');
  // Composing comes first, because the patterns contain "ngày" in its composed form. The order of
  // `FORMS` then decides: dates and times are already words when the next pattern refuses digits
  // joined by ":" or "/", so "08:05" is read and "3/4" throws. Trimming removes the spaces that
  // sign words leave at the ends.
  const words = FORMS.reduce((rest, [form, read]) => rest.replace(form, read), text.normalize('NFC')).trim();
  // Words are longer than figures, so a text that passed the first check can still fail here.
  if (words.length > MAX_LENGTH) {
    throw new Error('Expanded speech exceeds 10000 characters. Split the source caption before dubbing.');
  }
  return words;
}

const MAX_LENGTH = 10_000;

/**
 * The index is the digit itself.
 */
export const DIGIT_WORDS_VI = ['không', 'một', 'hai', 'ba', 'bốn', 'năm', 'sáu', 'bảy', 'tám', 'chín'];

/** From a to z. */
const LETTER_NAMES_VI = [
  ...['a', 'bê', 'xê', 'dê', 'e', 'ép', 'giê', 'hát', 'i', 'giây', 'ca', 'e lờ', 'em mờ'],
  ...['en nờ', 'o', 'pê', 'quy', 'e rờ', 'ét', 'tê', 'u', 'vê', 'vê kép', 'ích', 'i dài', 'dét'],
];

/**
 * Matches the form only where no letter or digit touches it. The lookarounds capture nothing, so
 * the groups of the form reach the reader as its first arguments. Backslashes in a form must be
 * doubled, as it is a string.
 */
const whole = (form: string) => new RegExp(`(?<![\\p{L}\\p{N}])${form}(?![\\p{L}\\p{N}])`, 'giu');

/**
 * The throw waits until the pattern matches and `replace` calls the function.
 */
const refuse = (message: string) => () => {
  throw new Error(message);
};

/** Each sees what those before it made. */
const FORMS: readonly (readonly [RegExp, (form: string, ...parts: string[]) => string])[] = [
  [/\p{L}[+#]|[+#]\p{L}/u, refuse('Technical names containing symbols need an explicit spoken form.')],
  [whole('(?:ngày\\s+)?(\\d{4})-(\\d\\d)-(\\d\\d)'), (_, year, month, day) => date(day, month, year)],
  [whole('ngày\\s+(\\d{1,2})/(\\d{1,2})/(\\d{4})'), (_, day, month, year) => date(day, month, year)],
  [whole('(?<!:)(\\d{1,2}):(\\d\\d)(?::(\\d\\d))?(?!:)'), clockTime],
  [
    /\d\s*[:/]\s*\d/,
    refuse('Ambiguous date, ratio or fraction. Use an ISO date, explicit ngày day/month/year, or words.'),
  ],
  [/(?<=\d)\s+-\s+(?=\d)/g, () => ' trừ '],
  [/\u2212(?=\d)/g, () => '-'],
  [/(?<=\d)\+(?=\d)/g, () => ' cộng '],
  [/(?<=\d)\s*\*\s*(?=\d)/g, () => ' nhân '],
  // A number on its own, else the start of one that isn't. A caller may have a private character stand for a word.
  [
    /(?<![\p{L}\p{N}\p{Co}:/-]|[\p{L}\p{N}][.,])([+-]?)(\d+)(?:[.,](\d+))?(?![\p{L}\p{N}:/-]|[.,]\d)|[+-]?\d/gu,
    signedNumber,
  ],
  [/%/g, () => ' phần trăm '],
  [/&/g, () => ' và '],
  [/\+/g, () => ' cộng '],
  [/=/g, () => ' bằng '],
  [/×/g, () => ' nhân '],
  [/÷/g, () => ' chia '],
  [/℃|°\s*C(?![\p{L}\p{N}])/giu, () => ' độ xê '],
  [/℉|°\s*F(?![\p{L}\p{N}])/giu, () => ' độ ép '],
  [/°/g, () => ' độ '],
  [/[\p{L}\p{M}]+/gu, word => (/^[a-z]+$/i.test(word) && /[fjwz]/i.test(word) ? spell(word) : word)],
  [/\s+/g, () => ' '],
];

function date(day: string, month: string, year: string): string {
  // `Number` drops leading zeros, so "05" is read as 5. With 2026-02-29 the date lands on 1 March,
  // month index 2 instead of 1, and is refused; month 13 gives index 0 instead of 12.
  const [d, m, y] = [Number(day), Number(month), Number(year)];
  // A day that the month doesn't have falls into another month.
  if (y < 1 || new Date(Date.UTC(y, m - 1, d)).getUTCMonth() !== m - 1) {
    throw new Error('Invalid speech date. Use a valid ISO date or an explicit ngày day/month/year.');
  }
  // Both date patterns take a "ngày" before the figures into the match, so the word isn't doubled.
  return `ngày ${cardinal(d)} tháng ${cardinal(m)} năm ${cardinal(y)}`;
}

function clockTime(_: string, hour: string, minute: string, second?: string): string {
  // A missing second counts as 0 for the range check only.
  const [h, m, s] = [Number(hour), Number(minute), Number(second ?? 0)];
  if (h > 23 || m > 59 || s > 59) throw new Error('Speech times use a valid 24-hour HH:MM or HH:MM:SS value.');
  // Tests the text and not the number: "00" is still read as "không giây", while a missing second
  // is left out.
  return `${cardinal(h)} giờ ${cardinal(m)} phút${second ? ` ${cardinal(s)} giây` : ''}`;
}

function signedNumber(_: string, sign: string, digits?: string, decimals?: string): string {
  // Only the pattern's second branch leaves `digits` undefined: a digit that is part of something
  // larger, as in "xe7", "350k" or "1.2.3".
  if (!digits) {
    throw new Error('Ambiguous speech number or code. Write codes, ranges, fractions and grouping in words.');
  }
  // An empty sign stays an empty string and adds no word.
  const words = (sign && (sign === '-' ? 'âm ' : 'dương ')) + integer(digits);
  if (!decimals) return words;
  // "1.500" may mean one and a half or fifteen hundred, so three decimals are refused whatever
  // they are.
  if (decimals.length === 3) {
    throw new Error('Ambiguous decimal or thousands separator. Write this number in words.');
  }
  if (decimals.length > 6) {
    throw new Error('Speech decimals support at most six fractional digits. Write this number in words.');
  }
  // Read digit by digit to keep the zeros: "2,05" gives "hai phẩy không năm".
  return `${words} phẩy ${digitSequence(decimals)}`;
}

function integer(digits: string): string {
  // Nine digits keep the millions below a thousand, which is as far as `cardinal` goes.
  if (digits.length > 9) {
    throw new Error('Speech numbers support at most nine digits. Write longer numbers or codes in words.');
  }
  // A leading zero marks a code: "0912" is read digit by digit, but a lone "0" is a number.
  return digits.length > 1 && digits.startsWith('0') ? digitSequence(digits) : cardinal(Number(digits));
}

const digitSequence = (digits: string) => Array.from(digits, digit => DIGIT_WORDS_VI[Number(digit)]).join(' ');

/** Of a number below a thousand million. */
function cardinal(number: number): string {
  const words: string[] = [];
  for (const [size, name] of [
    [1_000_000, ' triệu'],
    [1000, ' nghìn'],
    [1, ''],
  ] as const) {
    // Cuts out three digits at a time: 250000 gives 0 millions, 250 thousands and 0 units, and the
    // empty parts are skipped.
    const part = Math.floor(number / size) % 1000;
    // After a larger part the hundreds must be heard: 1005 ends in "không trăm lẻ năm", not just
    // "năm".
    if (part > 0) words.push(group(part, words.length > 0) + name);
  }
  // Zero has no part at all, so its word is put in here.
  return words.join(' ') || 'không';
}

/** A number from 1 to 999; a full one has its hundreds read even when there are none. */
function group(number: number, full: boolean): string {
  const [hundreds, tens, units] = [Math.floor(number / 100), Math.floor(number / 10) % 10, number % 10];
  const words: (string | undefined)[] = [];
  const hasHundreds = hundreds > 0 || full;
  if (hasHundreds) words.push(DIGIT_WORDS_VI[hundreds], 'trăm');
  // Tens of 0 are bridged by "lẻ" if hundreds were read and a unit follows: 105 is "một trăm lẻ
  // năm".
  if (tens > 1) words.push(DIGIT_WORDS_VI[tens], 'mươi');
  else if (tens === 1) words.push('mười');
  else if (units > 0 && hasHundreds) words.push('lẻ');
  // The unit's word depends on the tens: 21 ends in "mốt" but 11 in "một", and 15 in "lăm" but 105
  // in "năm".
  if (units === 1 && tens > 1) words.push('mốt');
  else if (units === 5 && tens > 0) words.push('lăm');
  else if (units > 0) words.push(DIGIT_WORDS_VI[units]);
  return words.join(' ');
}

/**
 * Takes only words made of a to z, which its caller checks first. The code of "a" is 97, so "w"
 * finds entry 22, "vê kép".
 */
const spell = (word: string) =>
  Array.from(word.toLowerCase(), letter => LETTER_NAMES_VI[letter.charCodeAt(0) - 97]).join(' ');

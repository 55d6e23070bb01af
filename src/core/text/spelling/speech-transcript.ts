/*
 * Turns the spoken numbers of a transcript into digits in three passes: phone numbers over the
 * whole text, then flights, times, fares and counts word by word, then capitals for known places.
 * The number readers take a list of words and a position and return a value with the count of
 * words it took, so that a writer can look at what follows and rewriteWords knows where to go on.
 * The word lists hold composed lower-case Vietnamese, so a caller of the exported parts must hand
 * over text in that form.
 */
import {wrapMinute} from '../../../base/minute-of-day';

/** Writes a voice note the way drivers type: "bảy giờ ba mươi, giá ba trăm nghìn" becomes "7h30, giá 300k". */
export const normalizeVietnameseRideText = (transcript: string): string =>
  applyCanonicalPlaceCasing(rewriteWords(writePhones(transcript.normalize().toLowerCase().trim()), writeShorthand));

/** Goes through the words of a text in lower case and puts a shorthand wherever the writer knows one. */
export function rewriteWords(text: string, write: Writer): string {
  // Runs on across pauses, so that "giá, ba trăm" still counts as a price. A shorthand is one
  // entry, however many words it replaced.
  const said: string[] = [];
  const written: string[] = [];
  for (const phrase of text.split(PAUSES)) {
    const end = phrase.match(CLOSING_MARKS)?.[0] ?? '';
    const tokens = phrase.split(/\s+/);
    const words = tokens.map(token => token.replace(OPENING_MARKS, '').replace(CLOSING_MARKS, ''));
    for (let at = 0; at < tokens.length; ) {
      // A writer must take at least one word when it answers, or the loop would stand still.
      const shorthand = write(words, at, said);
      const next = at + (shorthand?.used ?? 1);
      said.push(shorthand?.text ?? words[at] ?? '');
      // Closing marks come back only with a shorthand that takes the last token, as only that one
      // can carry them: "bảy giờ, đi" gives "7h, đi".
      written.push(shorthand ? shorthand.text + (next < tokens.length ? '' : end) : (tokens[at] ?? ''));
      at = next;
    }
  }
  return written.join(' ');
}

/** The words are those up to a pause: "ba trăm, một chiều" is not 310. Said is what was written before them. */
export type Writer = (words: readonly string[], at: number, said: readonly string[]) => Shorthand | undefined;

/** Reads a number below 100 at a word: "7", "mười lăm", "ba mươi", "hai lăm". */
export function parseVnUnder100(words: readonly string[], at: number): SpokenNumber | undefined {
  const [word, next, third] = words.slice(at, at + 3);
  if (numeral(word) <= 99) return {value: numeral(word), used: 1};
  if (word === 'mười') return digitOf(next) >= 1 ? {value: 10 + digitOf(next), used: 2} : {value: 10, used: 1};
  const digit = digitOf(word);
  if (digit >= 2 && next === 'mươi') {
    return digitOf(third) >= 1 ? {value: 10 * digit + digitOf(third), used: 3} : {value: 10 * digit, used: 2};
  }
  if (digit >= 2 && ONLY_AFTER_TENS.has(next)) return {value: 10 * digit + digitOf(next), used: 2};
  return digit >= 0 ? {value: digit, used: 1} : undefined;
}

/** Reads a number below 1000 at a word. "hai trăm năm" is 250, "hai trăm lẻ năm" 205. */
export function parseVnNumber(words: readonly string[], at: number): SpokenNumber | undefined {
  const [word, next, third, fourth] = words.slice(at, at + 4);
  if (numeral(word) <= 999) return {value: numeral(word), used: 1};
  const hundreds = next === 'trăm' ? 100 * digitOf(word) : 0;
  if (!hundreds) return parseVnUnder100(words, at);
  if (third === 'rưỡi') return {value: hundreds + 50, used: 3};
  if (ODD.has(third)) {
    return digitOf(fourth) >= 1 ? {value: hundreds + digitOf(fourth), used: 4} : {value: hundreds, used: 2};
  }
  // "ba trăm năm mươi năm khách": 55 comes back as 50 with two words, so the whole is 350 from
  // four, and "năm khách" is left. A lone digit counts as tens: 5 makes 250 of "hai trăm năm".
  const {value, used} = withoutCount(words, at + 2, parseVnUnder100(words, at + 2));
  return {value: hundreds + (value < 10 ? 10 * value : value), used: 2 + used};
}

export const applyCanonicalPlaceCasing = (text: string) =>
  PLACES.reduce((cased, place) => replaceWordBoundary(cased, place.toLowerCase(), place), text);

/**
 * Looks at the neighbouring characters itself, since \b in JavaScript knows only ASCII letters and
 * would see a word end before "ộ". "vinhomes" thus keeps its small v.
 */
export const replaceWordBoundary = (text: string, needle: string, replacement: string) =>
  text.replaceAll(needle, (found, offset: number) =>
    WORD_CHARACTER.test(text[offset - 1] ?? '') || WORD_CHARACTER.test(text[offset + needle.length] ?? '')
      ? found
      : replacement,
  );

interface SpokenNumber {
  value: number;
  /** How many words it took. */
  used: number;
}

interface Shorthand {
  text: string;
  used: number;
}

/**
 * The first writer with an answer wins. Each but the flight asks for its own word in or behind the
 * number, such as "giờ", "triệu" or "khách"; only the fare also depends on what was said before.
 */
const writeShorthand: Writer = (words, at, said) =>
  writeFlight(words, at) ??
  writeTime(words, at) ??
  writeMillions(words, at) ??
  writeThousands(words, at, said) ??
  writeCount(words, at);

/** "bảy giờ ba mươi | hai khách", "ba trăm | một xe": a last digit belongs to what it counts. */
function withoutCount(words: readonly string[], at: number, number: SpokenNumber = {value: 0, used: 0}): SpokenNumber {
  // With no number, this is the word before, "trăm" or "giờ" for the two callers, so digitOf finds
  // no digit and the empty number is returned.
  const last = words[at + number.used - 1];
  // "ba mươi lăm khách" stays 35, as "lăm" cannot stand alone, and a number that begins with
  // "mười" is kept whole too.
  const isCount = COUNTED.has(words[at + number.used]) && words[at] !== 'mười' && !ONLY_AFTER_TENS.has(last);
  return isCount && digitOf(last) >= 1 ? {value: number.value - digitOf(last), used: number.used - 1} : number;
}

/** "v n một hai ba": VN123 */
function writeFlight(words: readonly string[], at: number): Shorthand | undefined {
  const [word = '', next = ''] = words.slice(at, at + 2);
  const isSpelled = word.length === 1 && SPELLED_AIRLINES.has(word + next);
  if (!isSpelled && !AIRLINES.has(word)) return;
  let used = isSpelled ? 2 : 1;
  let digits = '';
  // A token of several digits goes in whole, so "v n 12345" ends with five. A spoken digit stops
  // the loop when a word like "khách" follows: "vn một hai ba khách" gives VN12 and leaves three
  // customers.
  for (; digits.length < 4; used++) {
    const digit = words[at + used];
    if (numeral(digit) >= 0) digits += digit;
    else if (digitOf(digit) >= 0 && !AFTER_FLIGHT.has(words[at + used + 1])) digits += digitOf(digit);
    else break;
  }
  if (digits.length >= 2) return {text: (isSpelled ? word + next : word).toUpperCase() + digits, used};
}

/** "tám giờ kém mười lăm": 7h45 */
export function writeTime(words: readonly string[], at: number): Shorthand | undefined {
  const hour = parseVnUnder100(words, at);
  if (!hour || hour.value > 23 || words[at + hour.used] !== 'giờ') return;
  const used = hour.used + 1;
  const minutes = readMinutes(words, at + used);
  if (!minutes) return {text: `${hour.value}h`, used};
  // "không giờ kém mười" is 0 - 10 minutes, which wraps to 1430 and so becomes 23h50.
  const minute = wrapMinute(hour.value * 60 + minutes.value);
  return {text: `${Math.floor(minute / 60)}h${pad(minute % 60, 2)}`, used: used + minutes.used};
}

/** What follows "giờ"; below 0 after "kém". */
function readMinutes(words: readonly string[], at: number): SpokenNumber | undefined {
  const [word, next, third] = words.slice(at, at + 3);
  if (word === 'rưỡi') return {value: 30, used: 1};
  if (word === 'kém') {
    const {value, used} = parseVnUnder100(words, at + 1) ?? {value: 0, used: 0};
    return value >= 1 && value < 60 ? {value: -value, used: 1 + used} : undefined;
  }
  // "không năm" is 05, but before a word like "khách" it gives no minutes at all.
  const hasZero = ZERO.has(word) && digitOf(next) >= 0 && !NO_MINUTES.has(third);
  const {value, used} = hasZero ? {value: digitOf(next), used: 2} : withoutCount(words, at, parseVnUnder100(words, at));
  const after = words[at + used];
  // A bare "không" is the minute 00 only before "phút": "bảy giờ không có khách" says that there
  // are no customers. Used is 0 where withoutCount gave the only digit back.
  if (used === 0 || value >= 60 || NO_MINUTES.has(after) || (word === 'không' && !hasZero && after !== 'phút')) return;
  return {value, used: used + (after === 'phút' ? 1 : 0)};
}

/** "hai triệu rưỡi": 2tr5 */
export function writeMillions(words: readonly string[], at: number): Shorthand | undefined {
  const {value, used} = parseVnUnder100(words, at) ?? {value: 0, used: 0};
  if (value < 1 || value > 50 || words[at + used] !== 'triệu') return;
  const rest = writeRestOfMillions(words, at + used + 1);
  return {text: `${value}tr${rest?.text ?? ''}`, used: used + 1 + (rest?.used ?? 0)};
}

function writeRestOfMillions(words: readonly string[], at: number): Shorthand | undefined {
  const [word, next, third, fourth] = words.slice(at, at + 4);
  if (word === 'rưỡi') return {text: '5', used: 1};
  const withUnit = (text: string, used: number) => ({text, used: used + (THOUSAND.has(words[at + used]) ? 1 : 0)});

  // parseVnNumber takes "không trăm" for a plain 0, so it is read here. The padding keeps the
  // place: 50 thousand after two million is 2tr050, where 2tr5 would add 500.
  if (word === 'không' && next === 'trăm') {
    const isOdd = ODD.has(third) && fourth !== undefined;
    const thousands = isOdd ? {value: digitOf(fourth), used: 2} : parseVnUnder100(words, at + 2);
    if (thousands && thousands.value >= 1) return withUnit(pad(thousands.value, 3), 2 + thousands.used);
  }

  const {value, used} = parseVnNumber(words, at) ?? {value: 0, used: 0};
  if (value < 1 || (used === 1 && NO_PART_OF_MILLION.has(next))) return;
  // What follows "tr" reads like decimals, so 500 shortens to 5 and 250 to 25, while 255 stays.
  if (value >= 100) return withUnit(String(value).replace(/0+$/, ''), used);
  // A lone digit counts hundreds of thousands, 3tr2 for "ba triệu hai"; with "nghìn" it is mere
  // thousands, 2tr005 for "hai triệu năm nghìn".
  return value < 10 && !THOUSAND.has(next) ? {text: String(value), used} : withUnit(pad(value, 3), used);
}

/** "ba trăm nghìn": 300k. Without "nghìn" it must be a price by its size or by what was said before it, or take the fewest words. */
export function writeThousands(
  words: readonly string[],
  at: number,
  said: readonly string[],
  fewest = 3,
): Shorthand | undefined {
  const {value, used} = parseVnNumber(words, at) ?? {value: 0, used: 0};
  if (value < 10) return;
  const [next, afterNext] = words.slice(at + used, at + used + 2);
  if (THOUSAND.has(next) || next === 'k') return {text: `${value}k`, used: used + 1};

  const isPrice = asksForPrice(said);
  // Bare "ba trăm" has two words and passes only behind a price cue; "hai trăm rưỡi" has the three
  // that suffice by default. A measure behind it rules a fare out even after "giá".
  if (words[at + 1] !== 'trăm' || used < (isPrice ? 2 : fewest) || MEASURES.has(next)) return;
  if (!isPrice && (isInAddress(said) || (next === 'xe' && !AFTER_CAR.has(afterNext)))) return;
  return {text: `${value}k`, used};
}

function asksForPrice(said: readonly string[]): boolean {
  const [before = '', last = ''] = [said.at(-2), said.at(-1)];
  return (
    PRICE_CUES.has(last) ||
    (CHARGING.has(before) && last === 'khách') ||
    (before === 'trọn' && last === 'gói') ||
    (PRICE_VERBS.has(before) && ABOUT.has(last)) ||
    (/^\d+k$/.test(before) && RANGE.has(last))
  );
}

/** "số nhà", "ngõ 5" */
function isInAddress(said: readonly string[]): boolean {
  const [before, last = ''] = [said.at(-2), said.at(-1)];
  return ADDRESS.has(last) || (ADDRESS.has(before) && /^[a-z\d]{1,2}$/.test(last));
}

/** "bảy chỗ": 7 chỗ */
function writeCount(words: readonly string[], at: number): Shorthand | undefined {
  const {value, used} = parseVnUnder100(words, at) ?? {value: 0, used: 0};
  if (value < 1 || value > 50) return;
  const [next, afterNext] = words.slice(at + used, at + used + 2);
  if (COUNT_WORDS.has(next)) return {text: `${value} ${next}`, used: used + 1};
  if (next === 'va' && afterNext === 'li') return {text: `${value} vali`, used: used + 2};
}

/** The value of a word in digits, else NaN, which is neither above nor below anything. */
const numeral = (word = '') => (/^\d+$/.test(word) ? Number(word) : Number.NaN);

const digitOf = (word = '') => DIGITS.get(word) ?? (numeral(word) <= 9 ? numeral(word) : Number.NaN);

const pad = (value: number, digits: number) => String(value).padStart(digits, '0');

/** "không chín một hai, ba bốn năm, sáu bảy tám": 0912345678. First of all, as a price or an hour may stand right before. */
const writePhones = (text: string) =>
  text.replace(SPOKEN_PHONE, number => (number.match(SPOKEN_DIGIT) ?? []).map(digit => digitOf(digit)).join(''));

const setOf = (words: string) => new Set<string | undefined>(words.split(' '));

const PAUSES = /(?<=[,.;:!?"'])\s+/;
const OPENING_MARKS = /^[,.;:!?"']+/;
const CLOSING_MARKS = /(?<![,.;:!?"'])[,.;:!?"']+$/;
const WORD_CHARACTER = /[\p{L}\p{N}\p{M}]/u;

/**
 * The position in the list is the value, so the order must not change. Several words in one entry
 * are variants of one digit.
 */
const DIGITS = new Map(
  ['không linh lẻ', 'một mốt', 'hai', 'ba', 'bốn tư', 'năm lăm nhăm', 'sáu', 'bảy bẩy', 'tám', 'chín'].flatMap(
    (words, value) => words.split(' ').map(word => [word, value] as const),
  ),
);
const digitsOf = (values: string) => {
  const words = [...DIGITS].filter(([, value]) => values.includes(`${value}`)).map(([word]) => word);
  return `(?:(?:${words.join('|')})(?!\\p{L})|[${values}])`;
};
const SPOKEN_DIGIT = new RegExp(digitsOf('0123456789'), 'gu');
/**
 * Separators are optional and may include pauses, which is why "ba bốn năm, sáu bảy tám" still
 * joins, though rewriteWords would part it at the comma.
 */
const NEXT_DIGIT = `[\\s,.-]*${digitsOf('0123456789')}`;
/** Two digits more would belong to it: then it begins later, as in "bảy giờ không bảy, không chín …". */
const SPOKEN_PHONE = new RegExp(
  `(?<![\\p{L}\\d])${digitsOf('0')}[\\s,.-]*${digitsOf('35789')}(?:${NEXT_DIGIT}){8}(?!(?:${NEXT_DIGIT}){2}|\\d)`,
  'gu',
);

const ONLY_AFTER_TENS = setOf('mốt lăm nhăm tư');
const ODD = setOf('lẻ linh');
const ZERO = setOf('không linh lẻ');
const THOUSAND = setOf('nghìn ngàn');

const AIRLINES = setOf('vn vj qh bl vu');
const SPELLED_AIRLINES = setOf('vn vj qh');
const AFTER_FLIGHT = setOf('khách chuyến xe triệu trăm giờ');

/**
 * Before these the whole number is no minute, as in "bảy giờ 15 khách"; COUNTED only takes away a
 * last digit.
 */
const NO_MINUTES = setOf('trăm triệu nghìn ngàn khách chỗ xe vali va');
const COUNTED = setOf('trăm triệu giờ khách người chỗ xe vali va');
const NO_PART_OF_MILLION = setOf('khách chỗ xe vali va giờ người');

/**
 * One of these right before lowers the words that a fare without "nghìn" needs from three to two,
 * so each addition turns more numbers into fares.
 */
const PRICE_CUES = setOf('giá cước phí trả thu chốt báo lấy hết mất đưa tầm khoảng còn bớt thêm gửi tiền bao');
const CHARGING = setOf('thu báo lấy đòi');
const PRICE_VERBS = setOf('giá cước trả thu chốt');
const ABOUT = setOf('từ đúng cả khoảng tầm là');
const RANGE = setOf('đến tới hay hoặc -');
const ADDRESS = setOf('số nhà ngõ ngách hẻm tòa toà phòng cổng đường lộ ql km tầng lô kiot');
const MEASURES = setOf('mét m km cây người khách chỗ phút giây giờ triệu lít kg cân ngày tháng');
const AFTER_CAR = setOf('bốn năm bảy bẩy mười 4 5 7 16 ghép riêng tiện bao đi về từ chạy');
const COUNT_WORDS = setOf('chỗ khách vali');

/**
 * Each name is searched in lower case in what the names before it left, so a longer name must come
 * before a shorter one that it contains.
 */
const PLACES = (
  'Tân Sơn Nhất, Nội Bài, Hà Nội, Hồ Chí Minh, Sài Gòn, Mỹ Đình, Cầu Giấy, Hoàn Kiếm, Phạm Văn Đồng, Kim Mã, ' +
  'Yên Nghĩa, Giáp Bát, Long Biên, Hà Đông, Thanh Xuân, Times City, Royal City, Hải Phòng, Hạ Long, ' +
  'Quảng Ninh, Vân Đồn, Cát Bi, Đà Nẵng, Hội An, Vũng Tàu, Nha Trang, Cam Ranh, Cần Thơ, Bình Dương, Đồng Nai, ' +
  'Biên Hòa, Bắc Ninh, Bắc Giang, Ninh Bình, Thanh Hóa, Nghệ An, Hà Giang, Lào Cai, Sa Pa, Đà Lạt, Bãi Cháy, ' +
  'Huế, Vinh'
).split(', ');

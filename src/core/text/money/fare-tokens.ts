import {claim, noClaims} from '../claims';
import {SPELLED} from '../people-and-cars/passengers';
import {outsidePlaceNames} from '../places/address-words';
import {extractLocationHits, type LocationHit} from '../places/location-hits';
import {anyOf, beginsWith, decimal, endsWithSpaced, findAll, textBefore} from '../words';
import {findBareFares} from './bare-fares';
import {GROUPED, HUNDREDS, MILLION, MILLIONS, THOUSAND, THOUSANDS} from './price-forms';

/** An amount that can be the fare. */
export interface FareToken {
  /** In dong. */
  value: number;
  start: number;
  /** Just past the last character. */
  end: number;
  /** How sure its form is: 1 is surest. */
  tier: number;
}

/** The amounts of a ride form in which phone numbers and commissions are blanked, surest forms first. */
export function extractFareTokensFromCleaned(
  text: string,
  findPlaces = (): readonly LocationHit[] => extractLocationHits(text),
): FareToken[] {
  if (!AMOUNT.test(text)) return [];
  const tokens: FareToken[] = [];
  const claimed = noClaims(text);
  let lastSign: RegExp | undefined;
  let isSigned = true;
  for (const {tier, sign, form, dong, atLeast = 1, atMost = Number.POSITIVE_INFINITY, isOther} of FARE_FORMS) {
    if (sign !== lastSign) isSigned = sign?.test(text) ?? true;
    lastSign = sign;
    if (!isSigned) continue;
    for (const match of findAll(form, text)) {
      const value = Math.round(dong(match));
      const start = match.index;
      const end = start + match[0].length;
      if (value < atLeast || value > atMost || isOther?.(text, start, end)) continue;
      if (claim(claimed, start, end)) tokens.push({value, start, end, tier});
    }
  }
  return tokens.length ? tokens : findBareFares(text, findPlaces);
}

/** Chatter has none. */
const AMOUNT = /\d|ruoi/;

interface FareForm {
  tier: number;
  /** Stands in each such amount, and in few texts: that is found out much faster. Asked once for forms in a row. */
  sign?: RegExp;
  form: RegExp;
  dong: (match: RegExpExecArray) => number;
  atLeast?: number;
  atMost?: number;
  /** It looks like a fare, but the words around it say otherwise. */
  isOther?: (text: string, start: number, end: number) => boolean;
}

const digits = (amount: string) => Number(amount.replace(/\D/g, ''));

/** "1tr2", "1tr25" and "1tr250": what follows the millions are tenths, hundredths or thousandths. */
const millionsAndPart = ([, millions, part = '']: RegExpExecArray) =>
  Number(millions) * 1_000_000 + Number(part.padEnd(3, '0')) * 1000;

/** These look behind at digits only: that is dear at every letter. "(?=\\d)" says the same, but engines are slower at it. */
const NOT_INSIDE_NUMBER = '(?!\\D)(?<!\\d[.,]?)';
const NOT_DECIMALS = '(?!\\D)(?<!\\d[.,])';

const HALF = /ruoi/;
const MILLION_SIGN = /\d\s*(?:tr|cu)/;
const GROUP_SIGN = /\d[.,]\d|000/;
/** Looser than the words, but told by their first letter: the phone tries one alternative after the other. */
const HUNDRED_SIGN = /[lxt](?:it|i|ram)/;
const PRICE_SIGN = /[gpktb](?:ia|hi|hach|k|ao)/;

const COUNTED = 'k kh khach nguoi ghe ghep cho vali valy h g km xe chieu diem phut slot chuyen'.split(' ');
const PRICE_WORD = anyOf(['gia(?: (?:cuoc|xe|thu|bao|ghep|cung|net|san))?', 'cuoc phi', 'thu khach', 'tk', 'bao']);
const OTHER_UNIT = anyOf(
  (
    'km m kg h g gio phut p cho c ghe khach nguoi vali valy xe chieu diem slot chuyen ngay thang nam ' +
    'tr trieu cu k nghin ngan lit xi d vnd dong'
  ).split(' '),
);

/** Where two forms overlap, the earlier one has the characters. */
const FARE_FORMS: readonly FareForm[] = [
  {
    tier: 1, // 2 trieu ruoi
    sign: HALF,
    form: new RegExp(`\\b[1-9]\\d? *${MILLION} *ruoi\\b`, 'g'),
    dong: ([amount]) => (decimal(amount) + 0.5) * 1_000_000,
  },
  {
    tier: 1, // trieu ruoi, ba trieu ruoi
    sign: HALF,
    form: new RegExp(`\\b(?:trieu|cu)(?<=(?:\\b(${SPELLED.join('|')}) +)?(?:trieu|cu)) +ruoi\\b`, 'g'),
    dong: ([, millions = 'mot']) => (SPELLED.indexOf(millions) + 1.5) * 1_000_000,
  },
  {
    tier: 1, // 2 trieu 50 nghin
    sign: MILLION_SIGN,
    form: new RegExp(`\\b${NOT_DECIMALS}(\\d{1,2}) *${MILLION} *(\\d{2,3}) *${THOUSAND}\\b`, 'g'),
    dong: ([, millions, thousands]) => Number(millions) * 1_000_000 + Number(thousands) * 1000,
  },
  {
    tier: 1, // 1tr2
    sign: MILLION_SIGN,
    form: new RegExp(`\\b(\\d{1,2}) *${MILLION}(\\d{1,3})\\b`, 'g'),
    dong: millionsAndPart,
  },
  {
    tier: 1, // 1 trieu 250 xe 7 cho, but not 1tr 2 khach
    sign: MILLION_SIGN,
    form: new RegExp(
      `\\b${NOT_DECIMALS}(\\d{1,2}) *${MILLION} +(\\d{3}\\b(?! *km\\b)|\\d{1,2}\\b(?! *(?::|${anyOf(COUNTED)}\\b)))`,
      'g',
    ),
    dong: millionsAndPart,
  },
  {
    tier: 1, // 1,5 tr
    sign: MILLION_SIGN,
    form: new RegExp(`\\b${MILLIONS}\\b`, 'g'),
    dong: ([amount]) => decimal(amount) * 1_000_000,
  },
  {
    tier: 1, // 1.200k
    sign: GROUP_SIGN,
    form: new RegExp(`${NOT_INSIDE_NUMBER}[1-9]\\d?[.,]\\d{3} *${THOUSAND}\\b`, 'g'),
    dong: ([amount]) => digits(amount) * 1000,
    atLeast: 30_000,
    atMost: 50_000_000,
  },
  {
    tier: 2, // 1.200.000d, 250000
    sign: GROUP_SIGN,
    form: new RegExp(
      `${NOT_INSIDE_NUMBER}(?:[1-9]\\d?(?:[.,]\\d{3}){2}|${GROUPED}|[1-9]\\d{2,3}000)(?![.,]?\\d)(?! *(?:${THOUSAND}|km)\\b)` +
        '(?: *(?:d|vnd|dong)\\b)?',
      'g',
    ),
    dong: ([amount]) => digits(amount),
    atLeast: 50_000,
  },
  {
    tier: 3, // 350k
    form: new RegExp(`\\b${NOT_INSIDE_NUMBER}${THOUSANDS}\\b`, 'g'),
    dong: ([amount]) => decimal(amount) * 1000,
    atLeast: 30_000,
    atMost: 50_000_000,
    isOther: (text, _, end) => HANDED_ON.test(textBefore(text, end, 24)),
  },
  {
    tier: 4, // 2 lit ruoi
    sign: HALF,
    form: new RegExp(`\\b${HUNDREDS} *ruoi\\b`, 'g'),
    dong: ([amount]) => (decimal(amount) + 0.5) * 100_000,
    isOther: isLiquid,
  },
  {
    tier: 4, // 3 lit
    sign: HUNDRED_SIGN,
    form: new RegExp(`\\b${HUNDREDS}\\b(?! *(?:ruoi|mang|nghiep|hoi)\\b)`, 'g'),
    dong: ([amount]) => decimal(amount) * 100_000,
    isOther: isLiquid,
  },
  {
    tier: 5, // gia 350
    sign: PRICE_SIGN,
    form: new RegExp(
      `\\b(?!\\D)(?<=\\b${PRICE_WORD}\\b *(?:[:=-] *)?)[1-9]\\d{1,3}(?![\\d.,])(?! *(?:[:%]|${OTHER_UNIT}\\b))`,
      'g',
    ),
    dong: ([amount]) => decimal(amount) * 1000,
    atLeast: 50_000,
  },
];

/** "300 về 30k": what the driver hands on to the poster. */
const HANDED_ON = /\d ?k? ve(?: em)? *\d\d ?k$/;

const POURED = ['xang', 'dau', 'mat ong', 'ruou', 'nuoc', 'sua'];
const POURED_BEFORE = endsWithSpaced(
  `${outsidePlaceNames('can', 'binh', 'chai', 'thung', 'lo', 'hu', ...POURED)}(?: (?:nhua|thuy tinh|loai|co|dung))?`,
);
const POURED_AFTER = beginsWith(...POURED, 'bia', 'son', 'nhot', 'mam');

/** "5 lit xang" is petrol; on its own "lit" is slang for a hundred thousand. */
function isLiquid(text: string, start: number, end: number): boolean {
  if (!text.slice(start, end).includes('lit')) return false;
  return POURED_BEFORE.test(textBefore(text, start, 24)) || POURED_AFTER.test(text.slice(end, end + 20));
}

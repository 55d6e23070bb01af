import {ADDRESS_WORDS, outsidePlaceNames} from '../places/address-words';
import type {LocationHit} from '../places/location-hits';
import {stripVietnameseDiacritics} from '../ride-text';
import {anyOf, endsWithSpaced, findAll, matchAt, textBefore} from '../words';
import type {FareToken} from './fare-tokens';
import {FREE_SPELLING} from './free-commission';

/** The fares of an offer that names no unit: "hn hp 350 free". */
export function findBareFares(text: string, findPlaces: () => readonly LocationHit[]): FareToken[] {
  const sure = findClosingFares(text);
  return sure.length > 0 ? sure : findLoneFares(text, findPlaces);
}

/** Nothing but tags stands behind them. */
function findClosingFares(text: string): FareToken[] {
  const answers = new Map<number, boolean>();
  const fares: FareToken[] = [];
  for (const {0: number, index: start} of findAll(BARE_NUMBER, text)) {
    const end = start + number.length;
    const before = textBefore(text, start, 28);
    const value = Number(number) * 1000;
    if (value > 950_000 || OTHER_BEFORE.test(before)) continue;
    if ((value % 50_000 === 0 && PASSENGERS_BEFORE.test(before)) || onlyTagsFollow(text, end, answers)) {
      fares.push({value, start, end, tier: 6});
    }
  }
  return fares;
}

/** "Hà Đông - NB 5h 150, đúng giờ": a number without a unit, in an offer, and nothing around it says what else it is. */
function findLoneFares(text: string, findPlaces: () => readonly LocationHit[]): FareToken[] {
  const numbers = findAll(LONE_NUMBER, text)
    .map(({0: number, index: start}) => ({value: Number(number) * 1000, start, end: start + number.length, tier: 7}))
    .filter(({start}) => {
      const before = textBefore(text, start, 28);
      return PAYS.test(before) || !(OTHER_BEFORE.test(before) || WAY_BEFORE.test(before));
    });
  if (numbers.length === 0) return numbers;
  const places = findPlaces();
  const isAddress = ({end}: FareToken) => places.some(place => place.startIndex === end + 1 && isStreet(place));
  return places.length > 0 || HOUR.test(text) ? numbers.filter(number => !isAddress(number)) : [];
}

/** "250 Minh Khai" is an address, "250 Hà Đông" a fare. */
const isStreet = ({matchedAlias, canonicalName}: LocationHit) =>
  matchedAlias.includes(' ') && !stripVietnameseDiacritics(canonicalName).includes(matchedAlias);

const OTHER_UNIT = anyOf(
  (
    'km m kg g gr l lit xi h gio p phut giay s cho c ghe khach nguoi vali valy xe chieu diem slot chuyen ' +
    'ngay thang nam tan ta yen thung kien hop bao goi cai bo chiec d vnd dong tr trieu cu k nghin ngan'
  ).split(' '),
);
/** Who rides, and in which car: "250 khách bay 6h", "900 xe 7c". Nobody needs so many of them. */
const WHO_AND_HOW = '(?:khach|xe)(?= +[a-z\\d])';
const NO_UNIT = anyOf(['bao +(?:xe|phi|ve|pha|cau duong)', 'ghe +dau', WHO_AND_HOW]);
const BARE_NUMBER = new RegExp(
  `(?<![a-z\\d.,:/])[1-9]\\d0(?![a-z\\d:%]|[.,/]\\d)(?! *(?!${NO_UNIT}\\b)${OTHER_UNIT}\\b)`,
  'g',
);

/** House numbers, roads, flights, weights, guesses, times and places. */
const OTHER_BEFORE = endsWithSpaced(
  outsidePlaceNames(
    ...ADDRESS_WORDS,
    ...'ql tl dt ct ctoc km map tong cach sdt lh ma vn vj qh bl vu kcn tam khoang nang tu luc den'.split(' '),
    ...['o', 'tai', 'don', 'tra', 'vien', 'bv', 'doan'],
  ),
  'toi(?<!\\d ?[hg:]\\d{0,2} toi)', // "8h tối 250" has a fare.
  ...['cao toc', 'ban kinh', 'chuyen bay', 'dong van', 'trong luong', 'chieu dai'],
);
const PASSENGERS_BEFORE = endsWithSpaced('[1-4] *(?:k|kkhach|kh|eg|khach|ghe) ', '(?:mot|hai|ba|bon) (?:khach|ghe) ');

/** Not the year of a car. */
const LONE_NUMBER = new RegExp(
  `(?<![a-z\\d.,:/])(?:[1-9]\\d0|(?!20[0-4])[1-9]\\d[05]0)(?![a-z\\d:%]|[.,]\\d|/\\d(?! ?(?:khach|nguoi|ghe|xe|kh?|ng)\\b))(?! *(?!(?:${NO_UNIT}|chieu|ngay)\\b)${OTHER_UNIT}\\b)`,
  'g',
);
const HOUR = /\b\d{1,2} ?[hg:]/;
/** "Khách trả 150"; in "trả 150 Minh Khai" a street follows. */
const PAYS = endsWithSpaced('tra');
/** "5h sáng 250" leads nowhere. */
const WAY_BEFORE = endsWithSpaced('di', 've', 'ra', 'len', 'xuong', 'vao', 'vo', 'qua', 'ghe', '->', 'pho', 'so nha');
/** What posters write behind the fare: payment, cars that they refuse, calls to answer. */
const CLOSING_TAGS = [
  ...'pl tv vv yc tk tgct ctoc ck csct cnct nnct snct cact ctct'.split(' '),
  ...'kvf5 kvfe34 kvf345 ki10 ghep bhgs chot ib inbox alo lh nhe nha a ah ok'.split(' '),
  ...['lich ck', 'bao xe', 'xin ghe dau', 'ghe dau', 'ae nhan', 'thu khach'],
  ...['bao (?:phi|ve|pha|cau duong)', 'tien mat', 'gap'],
  've (?:em )?\\d{2,3}k?', // What the driver hands on: "300 về 30".
  `${FREE_SPELLING}(?: loc)?`,
  '(?<![-+_])[-+_]+ *\\d+d?',
  '\\d+d?',
  'kcx? *7',
  '(?:ko|khong)(?: cuoi)? (?:x7|7|vf5|vfe34|vf345|i10)',
  '(?:ko|khong) om(?: hang)?',
  '[1-9](?:k|eg)',
  '[12]c',
  'bx(?:[345679]|16)?',
  '\\d*bhs',
  'x[4-7]',
];
const CLOSING_TAG = new RegExp(`${anyOf(CLOSING_TAGS)}\\b`, 'y');

/** What begins a new clause, as a comma does: "230 ai đi", "240 22h", "800 tối nay". */
const NEW_CLAUSE = new RegExp(
  `${anyOf([
    ...['(?:co )?ai', 'ae', 'may anh', 'di (?:ngay|luon)', WHO_AND_HOW],
    ...['\\d{1,2} *[hg:]\\d{0,2}', '[1-9] *khach', '(?:sang|trua|chieu|toi|dem) (?:mai|nay)'],
  ])}\\b`,
  'y',
);

/**
 * Whether nothing but closing tags stands between an offset and the end of the text or clause. Numbers are tags too, so
 * the walks from many numbers would pass the same tags again: the answers behind each are kept.
 */
function onlyTagsFollow(text: string, from: number, answers: Map<number, boolean>): boolean {
  const passed: number[] = [];
  let answer: boolean | undefined;
  for (let at = from; answer === undefined; ) {
    const sign = text.charAt(at);
    CLOSING_TAG.lastIndex = at;
    if (sign === ' ') at++;
    else if ('.,;!?/()'.includes(sign) || matchAt(NEW_CLAUSE, text, at))
      answer = true; // Also at the end, where there is no sign.
    else if (CLOSING_TAG.test(text)) {
      at = CLOSING_TAG.lastIndex;
      passed.push(at);
      answer = answers.get(at);
    } else if (passed.length && (sign === '+' || sign === '-')) at++;
    else answer = false;
  }
  for (const at of passed) answers.set(at, answer);
  return answer;
}

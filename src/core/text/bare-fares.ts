import {ADDRESS_WORDS, outsidePlaceNames} from './address-words';
import type {FareToken} from './fare-tokens';
import {FREE_SPELLING} from './free-commission';
import {HIRED_SIZE} from './vehicle-words';
import {anyOf, decimal, endsWithSpaced, findAll, matchAt, textBefore} from './words';

/** The fares of an offer that names no unit: "hn hp 350 free", "hn hp bao xe 1.2". */
export function findBareFares(text: string): FareToken[] {
  const answers = new Map<number, boolean>();
  const fares = findAll(BARE_MILLIONS, text).map(({0: number, index: start}) => ({
    value: Math.round(decimal(number) * 1_000_000),
    start,
    end: start + number.length,
    tier: 6,
  }));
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

const OTHER_UNIT = anyOf(
  (
    'km m kg g gr l lit xi h gio p phut giay s cho c ghe khach nguoi vali valy xe chieu diem slot chuyen ' +
    'ngay thang nam tan ta yen thung kien hop bao goi cai bo chiec d vnd dong tr trieu cu k nghin ngan'
  ).split(' '),
);
/** The same words behind a fare: "800 xe 7", "250 khách bay 6h". */
const NO_UNIT = [
  'bao +(?:xe|phi|cau|cao|ve|het)',
  'ghe +dau',
  'khach +(?:tra|bay|di|quen)',
  'xe +(?:[4-7](?: *c(?:ho)?)?|nao|dep|sach)\\b',
].join('|');
/** "350/ghế" is a fare, "120/5" a house. */
const PER_HEAD = ' ?1? ?(?:khach|nguoi|ghe|xe|chuyen|cuoc|slot)\\b';
const BARE_NUMBER = new RegExp(
  `(?<![a-z\\d.,:/])[1-9]\\d0(?![a-z\\d:%]|/(?!${PER_HEAD})|[.,]\\d)(?! *(?!${NO_UNIT})${OTHER_UNIT}\\b)`,
  'g',
);

/** "1.2" and "1.200" may also be a date or a distance: only beside what is paid. */
const WHOLE_CAR = `(?:bao xe|bx)(?: *${HIRED_SIZE})?(?: *(?:cho|c))?`;
const BARE_MILLIONS = new RegExp(
  '(?<![\\d.,])[1-9][.,]\\d{1,3}(?![\\d.,:/%])' +
    `(?:(?<=\\b(?:gia|${WHOLE_CAR}) *[:=]? *[\\d.,]+)(?! *${OTHER_UNIT}\\b)` +
    `|(?<!\\b(?:ngay|cach) [\\d.,]+)(?= *${WHOLE_CAR}\\b))`,
  'g',
);

/** House numbers, roads, flights, weights, guesses, times and places. */
const OTHER_BEFORE = endsWithSpaced(
  outsidePlaceNames(
    ...ADDRESS_WORDS,
    ...'ql tl dt ct ctoc km map tong cach sdt lh ma vn vj qh bl vu kcn tam khoang nang tu luc den toi'.split(' '),
    ...['o', 'tai', 'don', 'tra', 'vien', 'bv'],
  ),
  ...['cao toc', 'ban kinh', 'chuyen bay', 'dong van', 'trong luong', 'chieu dai'],
);
const PASSENGERS_BEFORE = endsWithSpaced('[1-4] *(?:k|kkhach|kh|eg|khach|ghe) ', '(?:mot|hai|ba|bon) (?:khach|ghe) ');

/** What posters write behind the fare: payment, cars that they refuse, calls to answer. */
const CLOSING_TAGS = [
  'ck (?:sau|truoc|luon)',
  ...'pl tv vv yc tk tgct ctoc ck csct cnct nnct snct cact ctct'.split(' '),
  ...'kvf5 kvfe34 kvf345 ki10 ghep bhgs chot ib inbox alo lh nhe nha a ah ok'.split(' '),
  ...['lich ck', 'bao xe', 'xin ghe dau', 'ghe dau', 'ae nhan', 'thu khach'],
  'bao (?:phi|cau(?: duong)?|cao toc|ve|het)',
  'canh', // thousand
  ...['tm', 'tien mat', 'net', 've tay', 'tron goi', 'nguyen xe', 'full', 'gap', 'nhanh'],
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

/** What begins a new clause, as a comma does: "230 ai đi", "240 22h", "500 2 khách", "800 tối nay". */
const NEW_CLAUSE = new RegExp(
  `${anyOf([
    ...[
      '(?:co )?ai',
      'ae',
      'may anh',
      '(?:bac|tai|anh) nao',
      'di (?:ngay|luon)',
      'xe',
      'khach',
      'zalo',
      'call',
      'goi',
      'sdt',
    ],
    ...['\\d{1,2} *[hg:]\\d{0,2}', '[1-9] *(?:khach|kh|cho|c|ghe)'],
    '(?:(?:sang|trua|chieu|toi|dem) (?:mai|nay)|mai(?= *\\d| *$))',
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

import {nameRide, readClauses} from '../../core/text/told/clauses';
import {writeDialled} from '../broadcast/phone-mask';

/** A customer's number, as a poster tells it to the driver who has the ride. */
export interface ToldNumber {
  phone: string;
  /** She calls it the customer's: "khách 0912…", "0912… chị Hoa". */
  isSure: boolean;
  /** The words beside it that tell which ride it is for: "khách 14h 0912…". */
  ride: string;
  /** All that is said with it. */
  clause: string;
}

/**
 * A number is the customer's unless what stands right at it says otherwise: an account, "gọi chị", "có gì gọi", "là số chị", or
 * somebody else whom the driver may need. First come those that she calls the customer's, and after "nhầm" the last.
 */
export function listCustomerNumbers(text: string): ToldNumber[] {
  const clauses = MAY_TELL.test(text) ? readClauses(writeDialled(writeForeign(text))) : []; // Not of most talk.
  const parts = clauses
    .map(({kinds}) => kinds)
    .join(' | ')
    .split('phone');
  const numbers = clauses.flatMap((clause, at) =>
    clause.words.flatMap(({kind, typed: phone}) => {
      const before = clauses[at - 1] ?? clause; // "Khách mai nhé: 0912…"
      const isSure = IS_SURE.test(clause.kinds === 'phone' ? before.kinds : clause.kinds);
      return kind === 'phone' ? {phone, isSure, ride: nameRide(clause) || nameRide(before), clause: clause.typed} : [];
    }),
  );
  const told = numbers.filter(({phone}, index) => {
    const [before = '', behind = ''] = parts.slice(index);
    const isOther = OF_OTHER_BEFORE.test(before) || (!CALLED.test(before) && OF_OTHER_BEHIND.test(behind));
    return /^(?:0\d{9,10}|\+\d+)$/.test(phone) && !isOther;
  });
  if (corrects(text)) told.reverse();
  return told.sort((a, b) => Number(b.isSure) - Number(a.isSure));
}

export const findCustomerPhone = (text: string): string | undefined => listCustomerNumbers(text)[0]?.phone;

/** "Nhầm số em ơi", "khách đổi số, 0912… mới đúng" */
export const corrects = (text: string): boolean => readClauses(text).some(({kinds}) => /\bagain\b/.test(kinds));

const IS_SURE = /\bcustomer\b|^(?!.*\bcall\b).*\bname\b/;
const CALLED = /\bcustomer (?:name )*$/;
const MAY_TELL = /\d\D?\d|ch[ií]n/i;

const LINKS = '(?:end|polite|done|when|again|\\||is|of) ';
const OF_OTHER_BEFORE = new RegExp(
  [
    `\\b(?:call|number) (?:(?:else )?of )?self (?:${LINKS})*$`, // "Gọi chị 0912…", "số của chị, 0912…"
    `(?:^|\\| |call )self number (?:${LINKS})*$`, // "Chị số 0912…"; not "gửi em số 0912…"
    // "Vcb 0912…", "có gì gọi Hoa 0912…", "gọi bác bảo vệ 0912…"; not "ck 50k, khách 0912…"
    '\\b(?:account|pay(?! (?:self )?money (?:end |\\| )*$)|incase|person|hotel) (?:(?!customer|\\|)\\S+ )*$',
    '\\b(?:past|next (?:(?!\\|)\\S+ )*place) (?:(?!\\|)\\S+ )*$', // "Khách hôm qua 0912…"; "mai 6h có khách Mỹ Đình 0912…"
  ].join('|'),
);
const OF_OTHER_BEHIND = new RegExp(
  [
    '^ (?:call )?(?:is )?number (?:of )?self(?! name)|^ (?:call )?is self(?! name)', // "… là số chị"
    '^ (?:is )?(?:number )?(?:self )?(?:name )*(?:account|person)', // "… momo", "… là số bảo vệ", "… Hằng điều xe"
  ].join('|'),
);

/** What `writeDialled` doesn't know: "O983…", "+82 10 4427 8815". */
const writeForeign = (text: string): string =>
  text
    .replace(/(?<!\p{L})[\do](?:[ .-]?[\do]){8,}(?!\p{L})/giu, digits => digits.replace(/o/gi, '0'))
    .replace(/\+(?!84)[1-9](?:[ .()-]*\d){8,14}/g, number => `+${number.replace(/\D/g, '')}`);

import {joinAccents, typedWord} from '../words';

/**
 * What a poster adds to one end of her own offer once the ride is gone: "250k xong rồi nhé", "(hết)", "❌", "đã chốt NB - HN".
 * Takes the talk of a post, with x for each letter of its places.
 */
export function findClosingWords(words: string, rawText = ''): string | undefined {
  if (CROSSED_OUT.test(words)) return REFUSED.test(words) ? undefined : '❌';
  const said = words.replace(SIGNS_AT_END, '').replace(THANKS, '');
  const last = LAST.exec(said)?.[1] ?? FIRST.exec(said)?.[1] ?? IN_BRACKETS.exec(said)?.[1];
  return last?.endsWith('huy') && !TYPED_CANCELLED.test(joinAccents(rawText)) ? undefined : last;
}

const SIGNS_AT_END = /(?<![^a-z\d])[^a-z\d]+$/;
const THANKS = /(?<![^a-z\d])[^a-z\d]*\b(?:cam on|thanks|tks)(?: nhieu)?$/;
/** Some tick what is given away. */
const CROSSED_OUT = /^[^a-z\d]*❌(?! *(?:khong|cam|tru)\b)|$(?<=(?:❌|✅)[^a-z\d]*)/;
/** "Không ghép ❌" */
const REFUSED = /\b(?:khong|cam|tru)\b[^,.;❌]*❌[^a-z\d]*$/;

const WHOSE = '(?:ben )?em|minh|(?:cuoc|keo|chuyen|lich)(?: nay)?|da|vua|ok';
const CLOSES = `(?:(?:${WHOSE}) )*(?:${[
  '(?:het|xong)(?: (?:xe|cuoc|keo|roi))*',
  '(?:chot|giao)(?: duoc| xong)* roi',
  '(?:da (?:chot|giao)|giao xong)',
  '(?:tim )?(?:co|duoc|thay|chot|du)(?: duoc)? (?:xe|tai|lai|chu|nguoi(?: (?:di|chay|lay))?)(?: roi)?',
  'xe du roi',
  '(?:full|off|(?:sold )?out|done|huy)(?: roi)?',
].join('|')})`;

/** A customer is done, too, "khám xong rồi": it must stand behind a sign, a fare, an hour or a place, but not "giá 800k". */
const TERM =
  '(?:^|[^a-z\\d ]|x|(?<!\\b(?:gia|tron goi|tong|tinh|bao|ca):? ?)\\b\\d[\\d.,]*[a-z]*\\d*|\\d (?:khach|nguoi|ghe)|free)';
/** Read backwards from the end: hardly any offer ends so. */
const LAST = new RegExp(`$(?<=${TERM} *(${CLOSES}))`);
const FIRST = new RegExp(
  `^[^a-z\\d]*(${CLOSES})(?: (?:ae|oi|cuoc|keo|chuyen|lich))*(?: *:| (?:\\d{1,2}h\\d{0,2} )?xx)`,
);
const IN_BRACKETS = new RegExp(`\\( *(${CLOSES}) *\\)`);

/** "Huỷ" with its accent: Huy is a name. */
const TYPED_CANCELLED = typedWord('h(?:ủy|uỷ)');

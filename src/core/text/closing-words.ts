import {extractLocationHits} from './location-hits';
import {joinAccents, typedWord} from './words';

/** What a poster adds to his own offer once the ride is gone: "250k xong rồi nhé", "(hết)", "- có xe", "❌". */
export function isClosedByPoster(text: string, rawText?: string): boolean {
  if (IN_BRACKETS.test(text)) return true;
  const offset = Math.max(0, text.length - LONGEST_END);
  const end = text.slice(offset);
  if (CROSSED_OUT.test(end)) return !REFUSED.test(end);
  if (GONE.test(end)) return true;
  const match = DONE.exec(end);
  if (!match || (match[1] === 'huy' && !TYPED_CANCELLED.test(joinAccents(rawText ?? '')))) return false;
  const before = text.slice(0, offset + match.index).trimEnd();
  if (BEHIND_TERMS.test(before)) return !STATED_FARE.test(before);
  return extractLocationHits(text, undefined, rawText).some(({endIndex}) => endIndex === before.length);
}

const LONGEST_END = 80;
/** Thanks and the like may follow. */
const END =
  '(?=(?:[^a-z\\d]|\\b(?:nhe|nha|a|ah|ae|anh em|ca nha|moi nguoi|cac (?:bac|anh)|em|e|nhieu|(?:xin )?cam on|thanks|tks|oi)\\b)*$)';
const ROI = 'r(?:oi)?\\b';

const IN_BRACKETS = new RegExp(
  `[([] *(?:het|xong|co (?:xe|tai)|da (?:co|het|xong|chot)|chot ${ROI})(?: ${ROI})? *[)\\]]`,
);

const CROSSED_OUT = /❌[^a-z\d]*$/;
/** "Không ghép ❌" */
const REFUSED = /\b(?:khong|ko|k|cam|tru)\b[^,.;❌]*❌[^a-z\d]*$/;

const GONE = new RegExp(
  `\\b(?:da (?:chot|giao|xong)|(?:co|duoc|thay|chot) (?:xe|tai|nguoi(?: (?:di|chay|lay))) ${ROI})${END}|(?: -|^-) *co (?:xe|tai)${END}`,
);

/** Also of the customer, who is "khám xong rồi": it must stand behind a fare, an hour, a place or a comma. */
const DONE = new RegExp(
  `\\b(?:(?:(?:ben )?(?:em|e|minh)|(?:cuoc|keo|chuyen|lich)(?: nay)?|da|vua) )*(?:(?:chot|het) ${ROI}|(xong|huy)\\b(?: ${ROI})?)${END}`,
);
const BEHIND_TERMS = /(?:^|[^a-z\d]|\d[a-z\d]{0,4}|\b\d{1,2} ?(?:khach|nguoi|ghe|cho)|\bfree)$/;
const STATED_FARE = /\bgia:? ?\d[\d.,]* ?[a-z]*\d*$/;
const TYPED_CANCELLED = typedWord('h(?:ủy|uỷ)');

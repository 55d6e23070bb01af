import {extractLocationHits, type LocationHit} from '../places/location-hits';
import {joinAccents, typedWord} from '../words';

/** What a poster adds to his own offer once the ride is gone: "250k xong rồi nhé", "(hết)", "❌"; "đã chốt NB - HN 250k". */
export function isClosedByPoster(text: string, rawText?: string): boolean {
  if (text.includes('(') && IN_BRACKETS.test(text)) return true;
  if (text.includes('❌') && CROSSED_OUT.test(text)) return !REFUSED.test(text);
  const opening = DONE_FIRST.exec(text)?.[0];
  if (opening && namesPlace(text, rawText, ({startIndex}) => startIndex === opening.length)) return true;
  const signOff = LAST_WORD.exec(text)?.[1];
  if (signOff === undefined) return false;
  const said = text.slice(0, text.length - signOff.length);
  if (GONE.test(said)) return true;
  if (SOLD_OUT.test(said)) return !STATED_FARE.test(said.slice(0, -' het'.length));

  const [, done, cancelled] = DONE.exec(said) ?? [];
  if (!done || (cancelled && !TYPED_CANCELLED.test(joinAccents(rawText ?? '')))) return false;
  const before = said.slice(0, -done.length).trimEnd();
  if (BEHIND_TERMS.test(before)) return !STATED_FARE.test(before);
  return namesPlace(text, rawText, ({endIndex}) => endIndex === before.length);
}

const namesPlace = (text: string, rawText: string | undefined, isMeant: (hit: LocationHit) => boolean) =>
  extractLocationHits(text, undefined, rawText).some(isMeant);

/** Patterns for the end of a text are read backwards from there: hardly any offer ends so. */
const atEnd = (...phrases: string[]) => new RegExp(`$(?<=${phrases.join('|')})`);

const ROI = 'r(?:oi)?';
const IN_BRACKETS = new RegExp(`\\( *(?:het|xong|co (?:xe|tai)|da (?:co|het|xong|chot)|chot ${ROI})(?: ${ROI})? *\\)`);

const DONE_FIRST =
  /^[^a-z\d]*(?:ok )?(?:da (?:chot|giao|xong)|xong(?: r(?:oi)?)?|(?:chot|giao|het) r(?:oi)?|het(?=:)|(?:sold )?out)(?: (?:a|nhe|nha|ae|oi))*:?(?: (?:cuoc|keo|chuyen|lich))?(?: \d{1,2}h\d{0,2})? /;
const CROSSED_OUT = /❌[^a-z\d]*$/;
/** "Không ghép ❌" */
const REFUSED = /\b(?:khong|ko|k|cam|tru)\b[^,.;❌]*❌[^a-z\d]*$/;

/** The last of the words that close a ride, and what stands behind it: thanks and signs. */
const LAST_WORD = atEnd(
  '\\b(?:roi|r|xong|chot|giao|huy|xe|tai|het)' +
    '((?:[^a-z\\d]|\\b(?:nhe|nha|ah?|ae|anh em|ca nha|moi nguoi|cac (?:bac|anh)|em|e|nhieu|(?:xin )?cam on|thanks|tks|oi)\\b)*)',
);
const GONE = atEnd(
  '\\bda (?:chot|giao|xong)',
  `\\b(?:co|duoc|thay|chot) (?:xe|tai|lai|chu|nguoi (?:di|chay|lay)) ${ROI}`,
  `\\bgiao (?:xong|duoc ${ROI})`,
  '(?:(?:^| )-|[,/]|\\dk|\\dtr\\d?) *co (?:xe|tai)',
);

/** "200k hết", "15h hết"; "xe 4 chỗ hết" asks for such cars alone. */
const SOLD_OUT = atEnd('\\d(?:k|tr\\d?|0|h\\d{0,2}),? het');

/** A customer is done, too, "khám xong rồi": it must stand behind a fare, an hour, a place or a comma. */
const DONE = atEnd(
  '\\b((?:(?:(?:ben )?(?:em|e|minh)|(?:cuoc|keo|chuyen|lich)(?: nay)?|da|vua|ok) )*' +
    `(?:(?:chot|het|giao) ${ROI}|xe du ${ROI}|(?:xong|(huy))(?: ${ROI})?))`,
);
const BEHIND_TERMS = /(?:^|[^a-z\d]|\d[a-z\d]{0,4}|\b\d{1,2} ?(?:khach|nguoi|ghe|cho)|\bfree)$/;
/** "Giá 250k chốt rồi", "trọn gói 250k hết" */
const STATED_FARE = /\b(?:gia|tron goi|tong|tinh|bao|ca):? ?\d[\d.,]* ?[a-z]*\d*$/;

const saysOnly = (...words: string[]) =>
  new RegExp(`^(?:${words.join('|')})(?: (?:xe|cuoc|khach|keo|roi|r|a|ah|anh|em|e|ae|nhe|nha|oi))*$`);
/** All that a reply says, in folded words: "hết nhé ae", "full xe". */
export const GONE_ALONE = saysOnly('het', 'du', 'kin', 'full');
/** All that a line says above or below offers. */
export const LINE_CLOSES = saysOnly('het', 'du', 'kin', 'full', 'done', 'off', 'out', 'dong cuoc');

/** With its accent: Huy is a name. */
export const TYPED_CANCELLED = typedWord('h(?:ủy|uỷ)');

import {TYPED_ACCENT} from '../spelling/typed-accents';
import {joinAccents, notAfter, notBefore, typedWord, wholeWord} from '../words';
import {needsDriver} from './seeks-driver';

/** A driver has seats left, or comes back empty, and looks for passengers. Who looks for a driver has them. */
export const detectEmptyCarPost = (words: string, rawText = ''): boolean =>
  (SEEKS_PASSENGERS.test(words) || ((IS_EMPTY.test(words) || HAS_EMPTY.test(words)) && mayBeEmpty(rawText))) &&
  !needsDriver(words);

/** "15h xe 5c hn - hp trống". With a fare or customers it may be the car that is sought. */
export const drivesEmpty = (words: string) => EMPTY_ON_ITS_WAY.test(words);

const notWanted = (words: string) => notAfter('can|tim|ai|co|thue|dat', words);

const MORE = '(?:(?:them|ghep|cho|mua|\\d|hang hoac) )*';
const A_WHILE = '(?:(?:khoang|tam) )?(?:\\d+|nua) ?(?:tieng|gio|phut|p)|roi|xiu|ti|chut';
const SEEKS_PASSENGERS = wholeWord(
  'quay dau tim khach',
  `${notAfter('ai|ae|nao|tai', '(?:can|tim|kiem|nhan|xin|thieu)')} ${MORE}khach${notBefore('san|giup|ho|dum')}`,
  // Not "HN - HP 7h, đợi khách 2 tiếng rồi về": whoever takes that ride waits for its customer.
  `${notAfter('ai|ae|nao|tai', 'doi')} ${MORE}khach${notBefore(`san|giup|ho|dum|${A_WHILE}`)}`,
  '(?:can|tim|kiem|xin) (?:(?:them|tim) )*cuoc',
  '(?:ai|nao|ae) (?:co|du|thua|con) (?:them )?(?:khach|cuoc|keo)',
  'co khach (?:ban|chia|gui|alo|goi|ib|hu|ghep)',
  '(?:con|du|thua) (?:trong )?\\d+ (?:ghe|cho|slot)',
  'chay (?:xe )?(?:khong|rong) (?:ve|len|xuong|tu)',
  '(?:gia nao|\\d+k) cung (?:chay|di|nhan)',
  'chay duoc (?:ve|di)',
  'nhan cho (?:khach|nguoi)',
  'ai (?:can di|di (?:ghep|chung|ke|cung))',
);
const SIZE = '(?: (?:(?!nao\\b)[a-z]+|\\d+ ?(?:cho|c)))?';
const CAR = `${notWanted('xe')}${SIZE}`;
const IS_EMPTY = wholeWord(
  `${CAR} (?:trong${notBefore('ngay(?! mai)|do|cop')}|rong|quay dau|ranh)`,
  notWanted('(?:trong|rong) (?:xe|\\d+ (?:ghe|cho))'),
);
/** "Em có xe trống SG về CT", but not "em có xe trống lúc 9h không": he speaks of himself where the post begins so. */
const HAS_EMPTY = new RegExp(
  `^[^a-z\\d]*(?:em|minh) (?:dang )?co xe${SIZE} trong\\b${notBefore('thi|ngay(?! mai)|do|cop')}(?!.* (?:khong|chua)\\b)`,
);
const EMPTY_ON_ITS_WAY = new RegExp(
  `\\b${CAR}(?: (?:x+|->?|tu|ve|di|len|xuong|con|\\d+h\\d*))+ trong(?= *(?:$|[^a-z\\d ]|(?:nhe|nha|a)\\b))`,
);

/** Whoever types accents tells "trống" from "trong", in, and "rỗng" from "rộng", roomy. */
const mayBeEmpty = (rawText: string) => {
  const typed = joinAccents(rawText);
  return !TYPED_ACCENT.test(typed) || EMPTY.test(typed);
};
const EMPTY = typedWord('(?:trống|rỗng|quay đầu|rảnh)');

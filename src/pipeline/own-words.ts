import {foldWords} from '../core/text/ride-text';
import {joinAccents} from '../core/text/words';
import {detectGroupClaimMessage, NOT} from './group-replies';

// What the driver himself writes to a poster. The app knows his rides: more words count than of other drivers.

const I = '(?:em|e|tui|toi|minh|m|anh|a|chi)';
const RIDE = '(?:cuoc|chuyen|keo|lich)';
const POLITE = `(?:da|vang|[a-z]+ oi|${I}|ban|cho|nhe|nha|nghen|luon|${RIDE}|nay|do)`;

/** Says one of these, and beside it nothing that may change its meaning. */
export const saysOnly = (phrases: readonly string[], beside: string) =>
  new RegExp(`^(?=(?:.* )?(?:${phrases.join('|')})(?: |$))(?:(?:${[...phrases, beside].join('|')})(?: |$))+$`);

const TAKES = saysOnly(
  [
    `${I} (?:nhan|lay|chay|ruoc|don)`,
    `de ${I} (?:lay|ruoc|don|chay|di|lam)`,
    `${I} (?:nhan|lay) (?:${RIDE} )?(?:so \\d{1,2}|\\d{1,2}h(?:\\d{2})?)`, // One ride of a list.
  ],
  POLITE,
);

/** He takes the ride: as all drivers do, or "em lấy ạ", "để tui rước". */
export const takesRide = (text: string): boolean =>
  detectGroupClaimMessage(text.replace(/\btui\b/gi, 'em')) || TAKES.test(foldWords(text));

/** Below a list he names the ride that he takes: "ok khách 6h chủ nhật", "em lấy khách Mỹ Đình", "2k Vụ Bản em nhận". */
export const picksRide = (text: string): boolean =>
  text.length <= 60 && !text.includes('?') && PICKS.test(foldWords(text)) && !PICKS_NONE.test(foldWords(text));

const PICKS = new RegExp(
  `^(?:(?:da|vang|(?:anh|chi|em)(?: [a-z]+)? oi) )*(?:ok|oke|okie|(?:${I} )?(?:nhan|lay|chot|chay))\\b|` +
    `\\b${I} (?:nhan|lay|chot|chay)(?: (?:nhe|nha|luon|a|c|chi|anh))*$`,
);
const PICKS_NONE = new RegExp(`\\b(?:(?:${NOT}|neu|thi|nhung|huy|\\d{2,}k)\\b|(?:ha|chua)$)`);

const GIVES = saysOnly(
  [
    'ok(?:e|ie)?',
    'chot',
    'ib',
    'inbox',
    'giao',
    `${I} (?:(?:di|chay|lay|nhan|qua|toi|den)|(?:don|ruoc)(?: khach)?)(?: di)?`,
  ],
  POLITE,
);

/** He gives the ride that he passes on to whoever has asked for it: "ok ib", "em đi nhé". */
export const givesRide = (text: string): boolean => GIVES.test(foldWords(text));

/** Below an offer "em gần đó ạ" or "15h30 em qua được không ạ" may ask for it; "xa quá" and "mấy khách ạ" don't. */
export const mayAskForRide = (text: string): boolean =>
  !givesRideBack(text, true) && !ASKS_FOR_NONE.test(foldWords(text).replace(ASKING_END, ''));

/** "Vâng ạ" to a driver who says that he comes gives him the ride, too: "a đi nhé", "5p em có mặt". */
export const agreesToCome = (text: string, said: string): boolean =>
  AGREES.test(foldWords(text)) && COMES.test(foldWords(said));

const AGREES = saysOnly(['vang', 'duoc', 'dc', 'uh?', 'uk', `nho ${I}`, 'cam on'], POLITE);
const COMES = new RegExp(`\\b${I} (?:dang )?(?:di|qua|chay|don|ruoc|den|toi|ra|lay|co mat)\\b`);

const ASKS_FOR_NONE = new RegExp(
  `\\b(?:${NOT}|chua|ban|thoi|tiec|xa|re|thap|hen|het|roi|(?:nguoi|xe) khac|may|bao nhieu|dau|gi|nao|sao)\\b`,
);
const ASKING_END = new RegExp(`(?: ${NOT}| chua)?(?: (?:a|vay|the|nhi|${I}|c))*$`);

const SORRY =
  `(?:${POLITE}|xin loi|sorry|xin|phep|thoi|lo|nham|lon|nho|giup|gium|dum|ho|voi|` +
  'roi|r|nua|duoc|dc|chay|di|don|ruoc|khach)';

const GIVES_BACK = saysOnly(
  [
    '(?:bam|an|nhan|chot) (?:nham|lon)',
    `${NOT} (?:lay|nhan|chay|di|don|ruoc|lam) (?:${RIDE}|nua)`,
    `(?:nha|tra|tra lai|bo|nhuong|rut|pass) ${RIDE}`,
    `huy (?:giup|gium|dum|ho|${RIDE})`,
    `(?:cho|giao|de|chuyen|nhuong|tim|kiem|keu|goi) (?:(?:cho|qua) )?(?:nguoi|xe|ban|tai|bac|anh em) khac`,
  ],
  `${SORRY}|(?:luc )?\\d{1,2}h(?:\\d{2})?|(?:thu |t)[2-7]|chu nhat|cn|(?:ngay |sang |trua |chieu |toi )?(?:mai|nay)`,
);
/** May answer anything. Who has "không nhận được" misses a message. */
const REFUSES = saysOnly(
  [
    'nham',
    'lon',
    `${NOT} (?:lay|nhan|don|ruoc)(?! (?:duoc|dc))`,
    `${NOT} (?:chay|di|lam)(?: (?:duoc|dc|noi|kip))?`,
    `${NOT} kip`,
  ],
  SORRY,
);

/**
 * He gives the ride back: "em bấm nhầm ạ", "cho người khác giúp em". Where he quotes its offer or his answer, "nhầm ạ" and
 * "em không chạy được" do so, too.
 */
export function givesRideBack(text: string, isQuoting: boolean): boolean {
  if (text.length > 120 || text.includes('?') || ASKS.test(foldWords(text))) return false;
  const clauses = joinAccents(text)
    .replace(CANCEL, 'bỏ cuốc')
    .split(/[,.;!\n]/)
    .map(foldWords);
  return clauses.some(clause => GIVES_BACK.test(clause)) || (isQuoting && REFUSES.test(foldWords(text)));
}

/** Without its accent Huy is a name, too. */
const CANCEL = /h(?:ủy|uỷ)/giu;
const ASKS = /\b(?:ha|chua|sao|khong|ko|hong)$/;

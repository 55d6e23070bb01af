import {seeksDriver} from '../core/text/is-it-a-ride/seeks-driver';
import {readWords} from '../core/text/read-offers';
import {foldWords} from '../core/text/ride-text';
import {speakNorthern} from '../core/text/spelling/southern-words';
import {foldTalk} from '../core/text/talk';
import {BESIDE, CLAUSES, type Clause, readClauses} from '../core/text/told/clauses';
import {typedWord} from '../core/text/words';
import {detectGroupClaimMessage, detectGroupConfirmMessage} from './short-talk';

// What people say about a ride, at any length. Who says it, and of which ride, is known before: so few words are enough.

/**
 * What a clause makes of a ride: it is off, another driver has it, or it goes on. Who ends it says that and nothing else: any
 * other word may turn it round, and the driver reads it himself.
 */
export function readFateOf({typed, kinds}: Clause): 'off' | 'given' | 'on' | undefined {
  if (asks(typed)) return undefined;
  if (GOES_ON.test(kinds)) return 'on';
  if (OFF.test(kinds)) return 'off';
  return GIVEN.test(kinds) || NONE_LEFT.test(kinds) ? 'given' : undefined;
}
const only = (kinds: string) => `(?:(?:${BESIDE}|${kinds})(?: |$))*`;
/** "Cuốc 15h bỏ nhé", "khách bỏ rồi"; not "bỏ lên xe". */
const OFF = new RegExp(
  `^(?=.*\\boff\\b|.*\\b(?:ride|customer|name)\\b.*\\bdrop\\b|.*\\bdrop ride\\b)${only('off|drop|given|flight|all|go(?= place)')}$`,
);
const GIVEN = new RegExp(`^(?=.*\\bgiven\\b)${only('given|all|go(?= place)')}$`);
/** "Hết em ơi", "có xe"; not "khách hết bận". */
const NONE_LEFT = /^(?=.*\bnone\b)(?:(?:none|polite|end|self|all|when|ride|place|hour|part|day)(?: |$))*$/;
/** "Em vẫn đi nhé", "em tới đi", "10h nhé"; not "em chạy cuốc khác". */
const GOES_ON = new RegExp(`\\bon\\b|^(?=.*\\bself (?:go|pickup)\\b|.*\\bhour\\b)${only('go|pickup')}$`);

/** Whether a poster tells that nobody is to be driven, or that another driver has the ride. In doubt nothing is said. */
export function readFate(text: string): 'off' | 'given' | undefined {
  const fates = readClauses(text).map(readFateOf);
  if (fates.includes('on')) return undefined;
  return fates.includes('off') ? 'off' : fates.find(fate => fate === 'given');
}

/**
 * Whether a poster who answers a driver may have given the ride to another one: "muộn rồi em", "bác Tùng lấy trước rồi", "em giao
 * rồi ạ". He may have it after all, as by "muộn rồi, khách đang đợi": only what says nothing else is a refusal.
 */
export const mayRefuse = (text: string): boolean =>
  !asks(text) && !agrees(text) && (readFate(text) !== undefined || REFUSES.test(foldTalk(text)));

/** "Hết rồi à", "xong chưa" */
export const asks = (text: string): boolean => ASKS.test(speakNorthern(text));
const ASKS = /\?|(?:^|\s)(?:hả|à|chưa|không|ko|k)(?: (?:ạ|a|c|chị|anh|em|e|bác))*[^\p{L}\d]*$/iu;

const oneOf = (...patterns: readonly RegExp[]) => new RegExp(patterns.map(({source}) => source).join('|'));

/** "Bác Tùng", "anh Tài"; not "anh khách" and "em vừa". */
const NAMED = '(?:a|anh|b|ban|bac|c|chi|chu|em|ong) (?!(?:oi|nhe|nha|khach|da|vua|moi|co|di|lay|nhan|chot)\\b)[a-z]+';
const REFUSES = oneOf(
  /^(?:(?:da|thoi|tiec) )*(?:muon|tre|cham)(?: (?:mat|qua))* roi$/,
  /^(?:da )?(?:(?:em|minh|anh|a|chi|c|bac) )?(?:(?:lo|moi|vua) )?(?:giao|nhuong|pass)(?: mat)? roi$/,
  new RegExp(`\\b(?:giao|nhuong|pass) (?:cho )?${NAMED} roi$`),
  /\b(?:a|anh|b|bac|ban|tai|lai|xe|ng|nguoi) (?:khac|kia)\b.* roi$/,
  new RegExp(`\\b${NAMED} (?:(?:vua|moi|da) )?(?:nhan|lay|chot)(?: (?:truoc|mat))? roi$`),
);

export const saysOk = (text: string): boolean => /^\s*[o0]k/i.test(text);

/** Whether talk begins with a yes: "ok em, khách 0912…" */
export const saysYes = (text: string): boolean => {
  const [first = ''] = text.split(CLAUSES);
  return !NO_CLAIM.test(first) && (detectGroupClaimMessage(first) || detectGroupConfirmMessage(first));
};

/** Whether a poster says yes to somebody who takes her ride: "vâng anh", "ib em" and "em đi nhé", too. */
export const agrees = (text: string): boolean => {
  const [first = ''] = text.split(CLAUSES);
  return !asks(first) && (saysOk(text) || saysYes(text) || takesRide(first) || AGREES.test(foldTalk(first)));
};
const AGREES = /^(?:(?:(?:da|vang|duoc|uh?)(?: |$))+$|(?:ib|nhan)\b)/;

/** Whether a poster ends her offer, though nobody has asked for it: "ok", "xong ạ". Other words only add to it. */
export const closesOffer = (text: string): boolean =>
  saysYes(text) && CLOSES.test(foldTalk(text)) && !asks(text) && !seeksTaker(text);
const CLOSES = /^(?:da )?(?:[o0]k|xong|chot|done)/;

/** A poster speaks to all drivers, whoever has written right above: "ai đi ib em", "nhận liên hệ em". */
export const callsAll = (text: string): boolean => TO_ALL.test(foldTalk(text));
const TO_ALL = /^(?:ai|(?:bac|anh|tai|lai) nao|ae|nhan (?:thi )?(?:ib|inbox|lh|lien he|goi|alo))\b/;
/** Where nobody has asked, "nhận giúp em" is for all, too. By "ok" she answers somebody. */
export const seeksTaker = (text: string): boolean => callsAll(text) || (!saysOk(text) && seeksDriver(foldWords(text)));

const RIDE = '(?:cuoc|chuyen|keo|lich|khach)';

/** Below her own post a poster tells all that nobody has the ride yet: "còn nhé", "vẫn chưa có xe", "up". */
export const saysFree = (text: string): boolean => !asks(text) && IS_FREE.test(foldTalk(text));
const IS_FREE = new RegExp(
  `^(?:da )?(?:${RIDE}(?: nay)? )?(?:van )?(?:con(?: (?:${RIDE}|nay))*|` +
    `chua (?:co )?(?:xe|ai|nguoi|tai|lai)(?: (?:nao|nhan|lay|chay|don|di))*|up+(?: (?:lai|tin|bai|${RIDE}))*)$`,
);

const I = '(?:em|tui|toi|minh|m|anh|a|chi)';

/** A driver takes an offer: as all do, or "em lấy ạ", "để tui rước", "để em". */
export const takesRide = (text: string): boolean =>
  !asks(text) && !NO_CLAIM.test(text) && (detectGroupClaimMessage(text) || TAKES.test(foldTalk(text)));

/** Whether talk begins like a claim, perhaps behind a fare: "ok khách 6h chủ nhật", "350 em chạy nhé". */
export function wantsRide(text: string): boolean {
  const words = text.trim().replace(FARE, '').split(/\s+/);
  return !asks(text) && !declines(text) && [2, 3, 4, 5].some(count => takesRide(words.slice(0, count).join(' ')));
}
const FARE = /^(?:(?:dạ|vâng) )?\d{2,4}k? /i;
/** "400 em chạy nhé" takes no ride before its poster agrees. */
export const bids = (text: string): boolean => FARE.test(text) || readWords(text).priceVnd !== null;
/** "Em đi không kịp", "em bấm nhầm ạ", "em bận rồi chị ơi"; not "em nhận, không ib được chị". */
export const declines = (text: string): boolean =>
  givesRideBack(text) || /\bkhong (?:kip|duoc)\b/.test(foldTalk(text)) || IS_BUSY.test(foldTalk(text));
const IS_BUSY = new RegExp(
  `^(?:(?:da|tiec qua|xin loi) )*${I} (?:dang |lai )?(?:(?:ban|ket|vuong)(?: mat)?|co(?= (?:khach|lich|viec)))(?: (?:khach|lich|viec|khac))*(?: roi)?$`,
);

/** "Nhắn riêng cho em", write to me, "nhận là đi luôn nhé", which tells others what to do, and "chốt thổi cồn", the police. */
const NO_CLAIM = typedWord('(?:nhắn|nhận (?:là|thì|phải)|chốt (?:thổi|cồn|nồng độ|csgt|công an|giao thông))');
const TAKES = new RegExp(
  `^(?:(?:da|vang|ok|thoi|[a-z]+(?: [a-z]+)? oi) ){0,5}(?:de ${I}|(?:de )?${I} (?:nhan|lay|chay|don|di|lam))` +
    `(?: (?:luon|di|cho|${RIDE}|nay|do|so \\d+|\\d{1,2}h\\d*))*$`,
);

/** A driver gives his ride back: "em bấm nhầm ạ", "em không chạy được", "cho người khác giúp em". */
export function givesRideBack(text: string): boolean {
  if (text.length > 120 || asks(text)) return false;
  const clauses = text.normalize('NFC').replace(CANCEL, 'rút').split(CLAUSES).map(foldTalk);
  return clauses.some(said => GIVES_BACK.test(said) && !KEEPS.test(said));
}
/**
 * "Khách không đi nữa", "khách gọi xe khác", "lần sau …", "bạn em không đi được cuốc này nên em đi": he keeps it. "Em có khách
 * không đi nữa" is the driver himself.
 */
const KEEPS = new RegExp(
  '\\blan (?:sau|khac)\\b|(?<!\\b(?:co|don|cho|ket|vuong) )khach(?: [a-z]+){0,2} (?:khong di|rut roi)\\b|' +
    `^khach (?!(?:nay|do|c|${I})\\b).* khac\\b|` +
    '\\b(?:nen|de) (?:em|tui|toi|minh) (?:nhan|lay|chay|don|di)$',
);
/** Without its accent Huy is a name, too. */
const CANCEL = /h(?:ủy|uỷ)/giu;
/** Who can't, behind an apology or whom he speaks to: "xin lỗi anh em không chạy được", not "số khách em không nhận được". */
const BEFORE = `${I}|c|bac|chu|co|ae|da|thoi|nhe|xin loi|sorry|[a-z]+(?: [a-z]+)? oi`;
/** The reason often comes first: "em bận không đi được"; not "chị ơi cầu không đi được", which calls her. */
const BUSY = `\\b${I}(?! oi)(?: [a-z]+){1,4} khong (?:chay|di) duoc`;
/** Not "anh đừng giao người khác nhé", nor "khách nhờ giao đồ cho người khác". */
const GIVES = `(?<!\\b(?:(?:khong|dung|chua)|(?:giao|gui|dua) (?!${RIDE})[a-z]+) )`;
/** "Trả khách" is to drop the customer off. */
const GIVES_BACK = new RegExp(
  `\\b(?:bam|an|nhan|chot) (?:nham|lon)$|\\bkhong (?:lay|nhan|chay|di|don|lam) (?:${RIDE}|nua)\\b(?! goi)|` +
    `\\bkhong (?:(?:chay|di) duoc ${RIDE}\\b(?! (?:nao|kia|truoc))|nhan duoc ${RIDE} nay\\b)|` + // Not "cuộc gọi".
    `\\b${GIVES}(?:(?:nha|tra lai|bo|nhuong|rut|pass) ${RIDE}|tra (?:cuoc|chuyen|keo|lich))(?! (?:kia|roi))\\b|` +
    '\\b(?:rut|huy) (?:giup|ho|dum)\\b|' +
    `\\b${GIVES}(?:cho|giao|de|chuyen|nhuong|tim|kiem|keu|goi) (?:(?:cho|qua) )?(?:nguoi|ng|xe|ban|tai|bac) khac\\b|` +
    `(?:${BUSY}|^(?:(?:${BEFORE}) ){0,6}(?:(?:bam )?(?:nham|lon)|khong (?:lay|nhan|chay|di|don|kip)(?: duoc)?))` +
    '(?: (?:nua|roi))?$',
);

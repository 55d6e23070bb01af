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
/** "Cuốc 15h bỏ nhé", "em khỏi đón nữa"; not "huỷ bên bác Tùng rồi", "khỏi đón T2, đón T1" and "bé không đi nữa". */
const OFF = new RegExp(
  '^(?!.*\\b(?:off|spare) (?:of )?(?:self |title )?name|.*\\bspare place|.*\\btitle off(?! done))' +
    '(?=.*\\b(?:off|spare|drop ride)\\b|.*\\b(?:ride|customer|name)\\b.*\\bdrop\\b)' +
    `${only('off|spare|drop|taken|none|all|(?:go|home)(?= place)')}$`,
);
const GIVEN = new RegExp(`^(?=.*(?:taken|given|none done))(?=.*done)${only('taken(?! self done)|given|none|all')}$`);
/** "Hết em ơi", "có xe rồi"; not "khách hết bận", "hết 2h em ạ" and "có xe em rồi". */
const NONE_LEFT =
  /^(?:(?:polite|self|all|when|ride|place|hour|part|day) )*none(?: (?:when|all|done))*(?: (?:polite|end|self|all))*$/;
/** "Em vẫn đi nhé", "em tới đi", "10h nhé", "à nhầm khách khác", and the customer's number; not "em chạy cuốc khác". */
const GOES_ON = new RegExp(
  `\\b(?:on|again|phone)\\b|^(?=.*\\b(?:start|(?:self|customer|name) (?:go|pickup))\\b|.*\\b(?:hour|span)\\b)${only('start|go|pickup|span')}$`,
);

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
export function mayRefuse(text: string): boolean {
  if (asks(text) || agrees(text)) return false;
  const clauses = readClauses(text).filter(({kinds}) => !isPolite(kinds));
  return readFate(text) !== undefined || (clauses.length > 0 && clauses.every(({kinds}) => REFUSES.test(kinds)));
}
/** A clause that tells nothing. */
export const isPolite = (kinds: string) => POLITE.test(kinds);
const POLITE = new RegExp(`^${only('all')}$`);

/** "Hết rồi à", "xong chưa" */
export const asks = (text: string): boolean => ASKS.test(speakNorthern(text));
const ASKS = /\?|(?:^|\s)(?:hả|à|chưa|không|ko|k)(?: (?:ạ|a|c|chị|anh|em|e|bác))*[^\p{L}\d]*$/iu;

/** "Muộn rồi em"; "em giao rồi ạ", "giao bác Hải rồi em", "bác Tùng lấy trước rồi"; "bạn kia nhanh hơn rồi". */
const REFUSES = new RegExp(
  `^(?=.*\\blate\\b)(?:(?:polite|done|end|self|late)(?: |$))*$|\\bother\\b.* done|` +
    `^(?=.*\\b(?:gives(?! self (?!name))|name takes)\\b)${only('gives|takes')}$`,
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
  givesRideBack(text) || readClauses(text).some(({kinds}) => IS_BUSY.test(kinds));
const IS_BUSY =
  /^(?:polite )*(?:start back|self (?:go back|(?:when )?(?:reason|next)))(?: (?:polite|done|self|end|else))*$/;

/** "Nhắn riêng cho em", write to me, "nhận là đi luôn nhé", which tells others what to do, and "chốt thổi cồn", the police. */
const NO_CLAIM = typedWord('(?:nhắn|nhận (?:là|thì|phải)|chốt (?:thổi|cồn|nồng độ|csgt|công an|giao thông))');
const TAKES = new RegExp(
  `^(?:(?:da|vang|ok|thoi|[a-z]+(?: [a-z]+)? oi) ){0,5}(?:de ${I}|(?:de )?${I} (?:nhan|lay|chay|don|di|lam))` +
    `(?: (?:luon|di|cho|${RIDE}|nay|do|so \\d+|\\d{1,2}h\\d*))*$`,
);

/**
 * A driver gives his ride back: "em bấm nhầm ạ", "em không chạy được", "cho người khác giúp em". Not where his customer, or somebody
 * else, can't or doesn't want to.
 */
export const givesRideBack = (text: string): boolean =>
  !asks(text) && readClauses(text).some(({kinds}) => GIVES_BACK.test(kinds) && !OF_OTHERS.test(kinds));
const GIVES_BACK = new RegExp(`^(?=.*\\b(?:back|off|given|drop)\\b)${only('back|off|given|drop|all|next')}$`);
const OF_OTHERS =
  /\b(?:customer|title|name)\b.*\b(?:off|drop)\b|\b(?:customer|title|name|place)(?: (?:when|reason|polite))* (?:given|back)\b/;

import {whyGone} from '../core/text/is-it-a-ride/gone';
import {needsDriver} from '../core/text/is-it-a-ride/seeks-driver';
import {speakNorthern} from '../core/text/spelling/southern-words';
import {foldTalk} from '../core/text/talk';
import {typedWord} from '../core/text/words';
import {detectGroupClaimMessage, detectGroupConfirmMessage} from './group-replies';

// What people say about a ride, at any length. Who says it, and of which ride, is known before: so few words are enough.

/** What a poster tells of a ride that he has offered: somebody has it, or nobody is to be driven. */
export type Fate = 'given' | 'off';

/**
 * Reads what is said below an offer, or of one that is named. A word that tells it in a post, too, belongs into the list that
 * this asks beside its own. In doubt nothing is said.
 */
export function readFate(text: string): Fate | undefined {
  if (text.length > MAX_TOLD) return undefined;
  const talk = foldTalk(text);
  if (GOES_ON.test(talk) || needsDriver(talk) || asks(text)) return undefined;
  const clauses = text
    .split(CLAUSES)
    .map(typed => ({said: foldTalk(typed), typed}))
    .filter(({said}) => !IN_DOUBT.test(said));
  if (clauses.some(({said, typed}) => OFF.test(said) || whyGone(said, typed) === 'CANCELLED')) return 'off';
  return clauses.some(({said, typed}) => GIVEN.test(said) || whyGone(said, typed)) ? 'given' : undefined;
}

export const CLAUSES = /[,.;!\n]+/;
const MAX_TOLD = 100;

/** "Hết rồi à", "xong chưa" */
export const asks = (text: string): boolean => ASKS.test(speakNorthern(text));
const ASKS = /\?|(?:^|\s)(?:hả|à|chưa|không|ko|k)(?: (?:ạ|a|c|chị|anh|em|e|bác))*[^\p{L}\d]*$/iu;

const oneOf = (...patterns: readonly RegExp[]) => new RegExp(patterns.map(({source}) => source).join('|'));

const PUT_OFF = /\b(?:hoan|doi lich|doi ve|(?:lo|nho|rot) chuyen)\b/;

/** Another customer is left, the same one after all, or at another hour; what is to come if he doesn't. */
const GOES_ON = oneOf(
  /\b(?:neu|con \d|van (?:di|bay|ve|can|dat|nhu)|khach (?:kia|khac)|khach\b.*\b(?:khach \d+|don khach))\b/,
  /\b(?:khong|ai|co|hay|dung|de (?:em|minh|chi)) (?:phai |bi |lo |so )?(?:huy|bung|bom)\b/,
  new RegExp(`(?:${PUT_OFF.source}).*\\d`),
);
/** "Em giao anh rồi" gives it to the one who is spoken to. */
const TO_YOU = /\b(?:giao|chot|cho|duyet|de|dua|nhuong) (?:[a-z]+ ){0,3}(?:anh|chi|em|bac|ban|chu|co|ong|chau) roi$/;
const IN_DOUBT = oneOf(/\b(?:chua|thi|giup|(?:khach|cuoc|keo|lich|chuyen) (?:kia|khac|truoc|cu))\b/, TO_YOU);

/** "Không đi nữa", not "không đi cao tốc nữa": the driver may be on his way, and his customer waits for him. */
const OFF = oneOf(
  PUT_OFF,
  /\b(?:huy|cancel|bung|bom|boom)\b(?! la)/,
  /\bkhong (?:[a-z]+ ){0,2}(?:di|bay|ve|ra|vo|vao|can|dat|co)(?: (?:duoc|noi|xe|don|khach))* nua\b/,
  /\bkhong (?:nua|(?:di|bay|ve|can|vo)(?: (?:duoc|noi|xe|don))*)$/,
  /\bkhoi (?:di|don)(?: (?:nua|khach|em))*$/,
);

/** "Có xe rồi", "giao bác Nam rồi", "hết khách rồi"; not "em cho khách số rồi", after which the driver sets out. */
const DRIVER = '(?:xe|ng|nguoi(?! nha)|lai|tai|ban|anh|chi|em|bac|chu|ong|o)';
const RIDES = '(?:xe|nguoi|cho|khach|cuoc|keo|lich|chuyen|truoc|mat|luon)';
const GIVEN = oneOf(
  new RegExp(
    `^(?!(?:gia|tien|khach)\\b).*\\b(?:co|giao|chot|ban|duyet|het|du|kin|full|xong|done|nhan|lay|chay|don|hot)(?: ${RIDES})* roi$`,
  ),
  new RegExp(`\\b(?:co|giao|chot|duyet|duoc|cho|len|de|dua|nhuong) ${DRIVER}\\b.* roi$`),
  /\b(?:dat|goi|bat|di|len|thue|nhay) (?:xe|taxi|grab|bus)\b.* roi$|^thoi khach .*roi$/, // The customer goes with somebody else.
  /\b(?:da|vua) (?:co xe|het|du|giao|chot|ban|xong)\b/,
  new RegExp(`\\b(?:het|xong|full|done|off|out|khong con)(?: ${RIDES})*$`),
  /\b(?:bo|go|rut|dong) (?:cuoc|keo|lich|chuyen|bai|tin)(?: nay| roi)*$/,
);

/** Below his own offer a poster looks for a driver once more: "bác kia ko nghe máy, lịch này e đẩy lại ạ". */
export const offersAgain = (text: string): boolean => needsDriver(foldTalk(text)) || AGAIN.test(foldTalk(text));
const AGAIN = /\b(?:day|dang|up|ban|can|tim) lai\b|\b(?:lai|van) con\b/;

/** Whether a poster gives his ride to who has asked for it: "ok em", "vâng bác qua luôn giúp cháu", "cô Vân đón bé nhé". */
export function givesRide(text: string): boolean {
  const talk = foldTalk(text);
  const isGiven =
    GIVES.test(talk) ||
    detectGroupConfirmMessage(text) ||
    text.split(CLAUSES).some(clause => TO_YOU.test(foldTalk(clause)));
  return isGiven && !PUTS_OFF.test(talk) && !asks(text) && readFate(text) === undefined;
}

/** "Đức nhé", "đã giao Đức", to one who has asked: without his name nothing else is left. */
export const namesAlone = (text: string): boolean =>
  /^(?:(?:em|anh|chi|bac|roi) ?)*$|\b(?:giao|chot)(?: cho)?$/.test(foldTalk(text).replace(/^(?:nhe|nha|nhen)$/, '')) &&
  SETTLED.test(text.normalize('NFC'));
const SETTLED = typedWord('(?:nhé|nha|nhá|nhen|nghen|rồi|giao|chốt)');

const WHO = '(?:anh|chi|em|bac|co|chu|ong|ba|chau|ban|a|c|xe)';
const GIVES = new RegExp(
  `^(?:(?:da|thoi|vay|the|${WHO} oi) )*(?:(?:ok|vang|u|uh|chot|duoc|ib|giao|de|uu tien|nho)\\b|(?:di|chay|nhan|lay|don|qua)(?: luon)?$|` +
    `${WHO} (?:(?!nao\\b)[a-z]+ ){0,3}(?:di|chay|don|nhan|lay|qua|ib)\\b)`,
);
/** "Vâng để em báo khách ạ", "ok em, cuốc sau nhé" */
const PUTS_OFF =
  /\b(?:de (?:em|minh|chi|toi|chau) (?:hoi|bao|xem)|doi|khong|chua|con|hen|(?:cuoc|lan|bua|khi|chuyen|hom) (?:sau|khac|nao|nua))\b/;

const I = '(?:em|tui|toi|minh|m|anh|a|chi)';
const RIDE = '(?:cuoc|chuyen|keo|lich|khach)';

/** The driver takes an offer: as all do, or "em lấy ạ", "để tui rước", "để em". */
export const takesRide = (text: string): boolean =>
  !asks(text) && !NO_CLAIM.test(text) && (detectGroupClaimMessage(text) || TAKES.test(foldTalk(text)));

/** "Nhắn riêng cho em", write to me, and "nhận là đi luôn nhé", which tells others what to do. */
const NO_CLAIM = typedWord('(?:nhắn|nhận (?:là|thì|phải))');
const TAKES = new RegExp(
  `^(?:(?:da|vang|ok|thoi|[a-z]+(?: [a-z]+)? oi) )*(?:de ${I}|(?:de )?${I} (?:nhan|lay|chay|don|di|lam))` +
    `(?: (?:luon|di|cho|${RIDE}|nay|do|so \\d+|\\d{1,2}h\\d*))*$`,
);

/** What he has written below an offer may ask for it: "em gần đó ạ", "hú". His poster's yes gives it to him then. */
export const mayAskForRide = (text: string): boolean =>
  !wantsNone(text) &&
  !givesRideBack(text) &&
  readFate(text) === undefined &&
  (foldTalk(text).split(' ').length < 3 || SPEAKS_OF_SELF.test(foldTalk(text)));
const SPEAKS_OF_SELF = new RegExp(`\\b${I}\\b`);

/** "Xa quá", "có cuốc nữa báo em nhé", and "vâng" to a no. */
export const wantsNone = (text: string): boolean => WANTS_NONE.test(foldTalk(text));
const WANTS_NONE =
  /\b(?:khong (?:di|kip|nhan|lay|chay)|ban|xa|thoi|tiec|(?:cuoc|keo|chuyen) (?:nua|khac|sau))\b|^(?:da|vang)$/;

/** Below a list he names the ride that he takes: "ok khách 6h chủ nhật", "em lấy khách Mỹ Đình". */
export const picksRide = (text: string): boolean => !asks(text) && PICKS.test(foldTalk(text));
const PICKS = /^(?!.*(?:\d\dk|khong|them)\b).*\b(?:ok|nhan|lay|chot|chay)\b/;

/** He gives his ride back: "em bấm nhầm ạ", "em không chạy được", "cho người khác giúp em". */
export function givesRideBack(text: string): boolean {
  const clauses = text.normalize('NFC').replace(CANCEL, 'rút').split(CLAUSES).map(foldTalk);
  return text.length <= 120 && !asks(text) && clauses.some(said => GIVES_BACK.test(said));
}
/** Without its accent Huy is a name, too. */
const CANCEL = /h(?:ủy|uỷ)/giu;
const GIVES_BACK = new RegExp(
  `\\b(?:bam|an|nhan|chot) (?:nham|lon)$|\\bkhong (?:lay|nhan|chay|di|don|lam) (?:${RIDE}|nua)\\b|` +
    `\\b(?:nha|tra|tra lai|bo|nhuong|rut|pass) (?:cuoc|chuyen|keo|lich|khach)(?! (?:kia|roi))\\b|\\b(?:rut|huy) (?:giup|ho|dum)\\b|` +
    '\\b(?:cho|giao|de|chuyen|nhuong|tim|kiem|keu|goi) (?:(?:cho|qua) )?(?:nguoi|xe|ban|tai|bac) khac\\b|' +
    '^(?:(?:em|tui|minh|anh|da) )*(?:(?:bam )?(?:nham|lon)|khong (?:lay|nhan|chay|di|don|kip)(?: duoc)?)$',
);

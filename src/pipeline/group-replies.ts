import {GONE_ALONE, TYPED_CANCELLED} from '../core/text/is-it-a-ride/closing-words';
import {detectNoiseOrTaken} from '../core/text/is-it-a-ride/noise';
import {readWords} from '../core/text/read-offers';
import {foldWords, normalizeRideText, stripVietnameseDiacritics} from '../core/text/ride-text';
import {anyOf, beginsWith, joinAccents, typedWord, wholeWord} from '../core/text/words';

/** Another driver takes the ride: "ok", "em nhận", "ok 7h". */
export const detectGroupClaimMessage = (text: string): boolean =>
  !detectGroupCancelMessage(text) && collectReplyBodyCandidates(text, 52).some(isClaim) && !isStillOpen(text);

/** The poster closes the ride with a driver: "ok ib", "đã chốt". Most of these are claims too. */
export const detectGroupConfirmMessage = (text: string): boolean =>
  !detectGroupCancelMessage(text) &&
  !isStillOpen(text) &&
  collectReplyBodyCandidates(text, 72).some(body => !holdsOffer(body, OFFER_WORDS) && CONFIRM.test(foldWords(body)));

/**
 * The ride is off: "hủy cuốc", "@all khách hủy". Whoever names a whole route looks for another driver: "khách huỷ xe,
 * Nội Bài về Cầu Giấy ai nhận". Not so where the message quotes the offer that it means.
 */
export function detectGroupCancelMessage(text: string, isQuoting = false): boolean {
  const isAddressed = text.trimStart().startsWith('@');
  const isCancel = collectReplyBodyCandidates(text, 72, true).some(
    body => !holdsOffer(body, OFFER_WORDS) && !(isAddressed && namesHuy(body)) && CANCEL.test(foldWords(body)),
  );
  return isCancel && !GOES_ANYWAY.test(foldWords(text)) && (isQuoting || !namesRoute(text));
}

/** The poster tells a driver that somebody else has the ride: "hết rồi em", "bạn kia nhận trước rồi". */
export function detectGroupRefusal(text: string): boolean {
  const words = foldWords(text);
  return (
    words.length <= 72 &&
    [GONE_ALONE, NEXT_TIME, REFUSAL].some(pattern => pattern.test(words)) &&
    !STILL_HIS.test(words)
  );
}

/** The poster says below his own offer that it is gone: "hết nhé ae", "done". */
export const detectClosedPost = (text: string): boolean =>
  detectGroupRefusal(text) ||
  DONE.test(foldWords(text)) ||
  (text.length <= 72 && detectNoiseOrTaken(normalizeRideText(text), text).reason === 'ALREADY_TAKEN');

/** The poster tells the driver who has the ride that nobody needs him: "khách không đi nữa", "thôi khỏi rước nha". */
export function detectGroupCallOff(text: string): boolean {
  const words = foldWords(text).replace(WHICH_CUSTOMER, 'khach');
  const saysHuy = IS_OFF.test(words) && !IS_NOT_OFF.test(words) && TYPED_CANCELLED.test(joinAccents(text));
  const isOff = saysHuy || STAYS.test(words) || CALL_OFF.test(words);
  return words.length <= 72 && isOff && !STILL_ON.test(words);
}

/** "Em chuyển anh khách khác nhé": the hour of the driver who has the ride stays taken. */
export const givesAnotherCustomer = (text: string): boolean => GIVES_ANOTHER.test(foldWords(text));

function namesRoute(text: string): boolean {
  const {originId, destId} = readWords(text);
  return originId !== null && destId !== null;
}

function isClaim(body: string): boolean {
  const words = foldWords(body);
  if (CLAIM_OF_CAR.test(words)) return !OFFER_WORDS_BESIDE_CAR.test(words);
  if (CLAIM_WITH_TIME.test(words)) return !holdsOffer(body, OFFER_WORDS);
  return !holdsOffer(body, OFFER_WORDS_AND_TIMES) && (words === '1' || CLAIM.test(words));
}

/**
 * What a message may say beside the name that it addresses. Names may be several words long, and nothing marks their
 * end: every split is tried, the longest body first.
 */
function collectReplyBodyCandidates(text: string, maxLength: number, mayAddressAll = false): string[] {
  const message = joinAccents(text.trim()).replace(WRITE, 'ghi');
  const isAddressed = message.startsWith('@');
  if (message === '' || message.length > (isAddressed ? 120 : maxLength)) return [];
  if (ARROW.test(message) || PHONE.test(stripVietnameseDiacritics(message))) return [];
  if (!isAddressed) return [message];

  const rest = message.slice(1).trim();
  const words = rest.split(/\s+/);
  const everybody = EVERYBODY.exec(foldWords(rest))?.[0];
  if (everybody && !mayAddressAll) return [];
  const maxNameWords = Math.min(everybody?.split(' ').length ?? 6, words.length - 1);
  const bodies: string[] = [];
  for (let size = 1; size <= maxNameWords; size++) {
    const name = words.slice(0, size).join(' ');
    if (/[:;!?]/.test(name) || holdsOffer(name, OFFER_WORDS_IN_NAME)) break;
    bodies.push(words.slice(size).join(' '));
  }
  return bodies.filter(body => body.length <= maxLength);
}

/** "Nhắn riêng cho em", write to me, is no "nhận". */
const WRITE = typedWord('nhắn', 'giu');
const EVERYBODY = /^(?:all|moi nguoi|tat ca)\b/;

const holdsOffer = (text: string, offerWords: RegExp) =>
  PRICE.test(stripVietnameseDiacritics(text)) || offerWords.test(foldWords(text));

const ARROW = /[-=]>|[→⇒➔➜➡]/;
const PHONE = /\b(?:0|84)\d{8,10}\b/;
/** 300k, 1,2tr, 0.5 triệu, 1tr2, 300.000 */
const PRICE =
  /\b(?:[1-9]\d*(?:[.,]\d+)? *(?:k|tr|trieu|cu|lit)|0[.,]\d+ *(?:tr|trieu|cu)|[1-9]\d* *tr *\d+|[1-9][\d.,]*000)\b/;

const RIDE = [
  'can xe',
  'tim xe',
  'don khach',
  'khach di',
  'khach ve',
  'ai co khach',
  '\\d+ ?(?:khach|ghe|cho|nguoi|km)',
];
const TIME = '\\d+ ?h\\d*';
const OFFER_WORDS = wholeWord(...RIDE, 'bao xe', 'xe ghep');
const OFFER_WORDS_AND_TIMES = wholeWord(...RIDE, 'bao xe', 'xe ghep', TIME);
const OFFER_WORDS_BESIDE_CAR = wholeWord(...RIDE, 'xe ghep', TIME);
const OFFER_WORDS_IN_NAME = wholeWord(...RIDE, TIME, 'thong bao', 'quy dinh', 'noi quy', 'luu y', 'canh bao');

const OK = '(?:[0o]k|oke|okay|okie?)';

const CLAIM = beginsWith(
  OK,
  '[0o]kib(?:ook)?',
  'nhan',
  'chot',
  'xong',
  'done ib',
  '(?:em|e|minh|m|toi|anh|chi) nhan',
  '(?:em|e|minh|m) chay',
  '(?:em|minh) chot',
  'da (?:nhan|chot|xong)',
);
const CLAIM_OF_CAR = beginsWith(`${OK} bao xe`);
/** "oke 5h ruoi em nhan", "ok 14h30 nhe" */
const CLAIM_WITH_TIME = new RegExp(
  `^${OK} (?:2[0-3]|[01]?\\d) ?h(?: ?(?:[0-5]\\d|ruoi))?` +
    '(?: (?:(?:em|e|minh|m) )?(?:nhan|chot)| (?:nhe|nha|a|anh|chi|em|e|ban|b|luon|dc|duoc|roi|n|sang|trua|chieu|toi|dem))?$',
);

/** "Chốt chưa chị?", and what a poster asks of whoever takes the ride: "nhận là đi luôn nhé". */
const isStillOpen = (text: string) => STILL_OPEN.test(foldWords(text));
const STILL_OPEN =
  /\b(?:(?:nhan|chot|xong|done|ok) chua|(?:nhan|chot) (?:roi )?(?:la|thi|phai|(?:khong|ko|dung) huy))\b/;

const CONFIRM = beginsWith(`${OK} ?(?:ib|ibook|ibox|ibx|inbox)`, 'da chot', 'chot cho', 'done ib');

const ROI = '(?:roi|r|rui)';
export const NOT = '(?:khong|ko|k|kg|hong|hok|hem)';
const TAKES = '(?:nhan|chay|lay|di|ok|chot)';
/** Of somebody else alone: "có xe đón rồi" may also mean the driver. */
const DRIVES = `(?:${TAKES}|ruoc|don|ib)`;
/** What may still follow when all is said. */
const END = '(?= (?:anh|a|em|e|chi|ban|oi|nha|nhe|nghen|nua|nx|roi|r|rui)\\b|$)';
const DRIVER = '(?:ban|bac|xe|tai|lai|nguoi|ng)';
const OTHER = '(?:ban|em|e|anh|a|bac|ong|xe|tai|lai|nguoi|ng|dua|ben) (?:kia|khac|tren)';
const REFUSAL = wholeWord(
  `het (?:(?:cuoc|khach|keo|mat|sach) )?${ROI}`,
  `(?:(?:du|kin|full) (?:xe|tai|lai)|xe (?:du|kin|full)) ${ROI}`,
  `co (?:${DRIVER} (?:${TAKES} )?(?:(?:truoc|mat) )?)?${ROI}`,
  `co (?:anh ${TAKES}|(?:anh|ng|nguoi) (?:ruoc|don)) ${ROI}`,
  `co ${DRIVER} ${DRIVES} truoc`,
  `(?:da|vua) co (?:xe|tai|lai|nguoi ${TAKES})`,
  `${NOT} con(?: (?:cuoc|khach|keo))?${END}`,
  `(?:anh|ban|bac|ong|chu|em) (?!(?:da|qua|ghe|cu) )[a-z]+ (?:da )?(?:nhan|lay|chot) truoc ${ROI}${END}`, // "Anh Bảy lấy trước rồi"
  `${OTHER} (?:da )?${DRIVES} (?:truoc|${ROI})`,
  `${OTHER} nhanh`,
  `(?:giao|chot|nhuong) (?:(?:cho|voi) )?(?:${OTHER}|xe truoc|${DRIVER} (?:o )?gan)`,
  `(?:${DRIVER}|anh|em|chu|ong)(?: [a-z]+)? gan hon`, // "Bác Hùng gần hơn"
  `(?:em|e|minh|khach) chon (?:xe|ban) (?!(?:nay|cua|anh|a|em|e|bac)\\b)[a-z0-9 ]+ ${ROI}`, // "Em chọn xe 7 chỗ rồi"
  `(?:em|e|minh) uu tien (?:xe|ban) (?!(?:nay|cua|anh|a|em|e|bac)\\b)[a-z0-9]+`,
  `giao (?:(?:xong|mat|het) |ban (?!(?:nay|nhe|nha) )[a-z]+ )?${ROI}`,
  'vua (?:het|giao xong)',
  `(?:cuoc|keo)(?: nay)? (?:da )?(?:di|bay|out) ${ROI}`,
  `(?:em|e) cham (?:${ROI}|mat|tay)`,
  `cham chan ${ROI}`,
  '(?:cham|tre) (?:mat )?(?:1|mot) (?:nhip|buoc|chan)',
);
const DONE = /^(?:done|off|out|dong cuoc)\b/;
/** "Thôi lần sau anh nhé" */
const NEXT_TIME = /^(?:(?:thoi|de|hen|a|anh|em|e) )*(?:lan|cuoc) sau(?: (?:roi|a|ah|anh|em|e|ae|nhe|nha|oi))*$/;
/** A question, or "bạn kia có cuốc khác rồi, em chạy nhé". */
const STILL_HIS =
  /\b(?:(?:em|e) (?:nhan|chay|lay|di)|(?:anh|a|bac) (?:nhan|chay|lay|di|don) (?:nhe|nha|giup|ho)|lien he|(?:bao|goi) khach|yen tam|cua (?:anh|a|em|e|bac))\b|\b(?:chua|khong|ko|k|ha)$/;

/** "Khách báo ốm không đi nữa"; not "khách sợ anh không đi" and "khách đang chờ, không đi em báo". */
const NO_SUBJECT = '(?!(?:anh|a|em|e|bac|chu|so|hoi|neu|ma|thi|dung|chua|cho|doi(?! y)|len|goi)\\b)';
const STAYS = new RegExp(
  `\\bkhach(?: (?:dong anh|${NO_SUBJECT}[a-z\\d]+)){0,5} ${NOT} (?:di|bay|ve)(?: (?:duoc|dc))?${END}`,
);
const CALL_OFF = wholeWord(
  `khach (?:nay )?(?:hoan(?: (?:chuyen|lich))?|be keo|doi (?:ngay(?: bay)?|(?:(?:chuyen|lich) )?(?:qua|sang) (?:bua|ngay|hom) khac))${END}`,
  `khach (?:bi )?(?:lo|nho|rot) chuyen${END}(?!.*\\dh)`,
  `khach (?:nay )?(?:da )?(?:bung|bom|boom|cancel)${END}`,
  `khach (?:(?:da )?huy|bo|tu di|(?:di|bat) xe khach(?: di)?) ${ROI}${END}`,
  'khach (?:da |tu )*(?:keu|goi|dat|di|bat|len) xe (?:khac|ngoai)',
  `khach (?:da |tu )*(?:(?:keu|goi|dat|di|bat) (?:taxi|grab)|bat xe)(?: ve)? ${ROI}`,
  `nguoi nha (?:(?:ra|den|da|khach) )*(?:don|dua)(?: (?:khach|di))? ${ROI}`,
  `(?:cuoc|keo) (?:nay )?be ${ROI}`,
  `khoi (?:ruoc|don)${END}`,
  `${NOT} (?:(?:can|phai) )+(?:xe|don|ruoc|ra|chay|di|lay|qua)(?: khach)?${END}`,
  'huy (?:gium|nghen)',
);
/** "Khách 15h chủ nhật", "khách của anh" */
const WHICH_CUSTOMER =
  /\bkhach(?: (?:luc )?(?:cua (?:anh|a|em|e|bac)|\d{1,2}h\d{0,2}|(?:ngay|sang|trua|chieu|toi) (?:mai|nay)|(?:thu |t)[2-7]|chu nhat|cn)\b)+/;
/** "1 khách không đi nữa, còn 2 người", "khách kia hoãn, anh cứ chạy nhé" */
const STILL_ON = /\b(?:con|cu|van)\b|\b(?:chua|khong|ko|k|ha)$/;
/** "A đón khách Cầu Giấy nhé", "em đền a khách khác"; not "có khách khác em báo". */
const GIVES_ANOTHER = new RegExp(
  '\\b(?:a|anh|em|e|bac|chu) (?:don|lay|nhan|chay) (?:giup (?:em|e|chi|c) )?(?:\\d )?khach\\b|' +
    '\\b(?:don|den|bu|chuyen|doi|co|lay)(?: (?:cho|anh|a|em|e|bac|luon|1))* khach (?:khac|nay|moi)\\b(?!.*\\b(?:bao|goi)\\b)',
);
const IS_OFF = /\bhuy(?: (?:roi|r|nhe|nha|a|ah|giup|ho|dum|mat|cuoc|keo|chuyen|lich|ve|bay)\b|$)/;
/** "Không đi được thì báo sớm để em huỷ" */
const IS_NOT_OFF =
  /\b(?:khong|ko|k|dung(?: de)?|chua|neu|so|thi|hay|truoc)(?: [a-z]+)? huy\b|\bde (?:em|e|chi|c|minh) huy$/;

const CANCEL = new RegExp(
  `^(?:huy$|${anyOf([
    '(?:lich|cuoc|chuyen|khach|bao|da) huy',
    `${OK} huy`,
    'huy (?:lich|cuoc|chuyen|dbcl|ktlyg?|lyg|cl|nhe|nha|giup|roi|luon|dum|em|e|a)',
  ])}\\b)`,
);

/** "Khách huỷ vé rồi mua lại, vẫn đi 7h nhé" */
const GOES_ANYWAY = /\b(?:van|cu) (?:di|chay|don|bay)\b/;

/** Huy is a name too: "@Tuấn Huy", "@Ba Huy em nhận". */
function namesHuy(body: string): boolean {
  const words = foldWords(body);
  const isWrittenAsName = /^Huy(?![^\s.,!?:;])/.test(body.normalize('NFC'));
  return (isWrittenAsName && !CANCELS_RIDE.test(words)) || HUY_TAKES_RIDE.test(words);
}

const CANCELS_RIDE = beginsWith('huy (?:dbcl|ktlyg?|lyg|cl|lich|cuoc|chuyen)');
const HUY_TAKES_RIDE = beginsWith('huy (?:em|e|a) (?:nhan|chot|chay|lay)');

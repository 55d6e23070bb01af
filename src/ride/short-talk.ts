import {foldWords, stripVietnameseDiacritics} from '../core/text/ride-text';
import {anyOf, beginsWith, joinAccents, wholeWord} from '../core/text/words';

// Few words that settle an offer, whoever writes them. What posters say at more length stands in `ride-talk.ts`.

/** Another driver takes the ride: "ok", "em nhận", "ok 7h". */
export const detectGroupClaimMessage = (text: string): boolean =>
  !detectGroupCancelMessage(text) && collectReplyBodyCandidates(text, 52).some(isClaim);

/** The poster closes the ride with a driver: "ok ib", "đã chốt". Most of these are claims too. */
export const detectGroupConfirmMessage = (text: string): boolean =>
  !detectGroupCancelMessage(text) &&
  collectReplyBodyCandidates(text, 72).some(body => !holdsOffer(body, OFFER_WORDS) && CONFIRM.test(foldWords(body)));

/** The ride is off: "hủy cuốc", "@all khách hủy". */
export function detectGroupCancelMessage(text: string): boolean {
  const isAddressed = text.trimStart().startsWith('@');
  return collectReplyBodyCandidates(text, 72, true).some(
    body => !holdsOffer(body, OFFER_WORDS) && !(isAddressed && namesHuy(body)) && CANCEL.test(foldWords(body)),
  );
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
  const message = joinAccents(text.trim());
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

const CONFIRM = beginsWith(`${OK} ?(?:ib|ibook|ibox|ibx|inbox)`, 'da chot', 'chot cho', 'done ib');

const CANCEL = new RegExp(
  `^(?:huy$|${anyOf([
    '(?:lich|cuoc|chuyen|khach|bao|da) huy',
    `${OK} huy`,
    'huy (?:lich|cuoc|chuyen|dbcl|ktlyg?|lyg|cl|nhe|nha|giup|roi|luon|dum|em|e|a)',
  ])}\\b)`,
);

/** Huy is a name too: "@Tuấn Huy", "@Ba Huy em nhận". */
function namesHuy(body: string): boolean {
  const words = foldWords(body);
  const isWrittenAsName = /^Huy(?![^\s.,!?:;])/.test(body.normalize('NFC'));
  return (isWrittenAsName && !CANCELS_RIDE.test(words)) || HUY_TAKES_RIDE.test(words);
}

const CANCELS_RIDE = beginsWith('huy (?:dbcl|ktlyg?|lyg|cl|lich|cuoc|chuyen)');
const HUY_TAKES_RIDE = beginsWith('huy (?:em|e|a) (?:nhan|chot|chay|lay)');

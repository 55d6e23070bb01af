import {isOwnRide, needsDriver, seeksDriver, seeksSeat} from '../cutting/ride-cues';
import {extractPriceVnd} from '../money/prices';
import {SPELLED} from '../people-and-cars/passengers';
import {hidePlaces, type LocationHit} from '../places/location-hits';
import {replaceTyped, TYPED_ACCENT, tellMillions} from '../spelling/typed-accents';
import type {TripSegment} from '../trip-segment';
import {joinAccents, notAfter, notBefore, typedWord, wholeWord} from '../words';
import {isClosedByPoster} from './closing-words';
import {goesOn, PAST_DAY} from './small-talk';

export type NoiseReasonCode =
  | 'ALREADY_TAKEN'
  | 'CANCELLED'
  | 'SPAM_OR_CHATTER'
  | 'TRAFFIC_OR_ALERT'
  /** "chot" in a post that is no priced trip. */
  | 'ALREADY_CLOSED_WEAK'
  /** A driver's own empty car, looking for passengers. */
  | 'EMPTY_CAR_POST';

export type NoiseVerdict = {isNoise: true; reason: NoiseReasonCode} | {isNoise: false; reason: null};

/** Whether the words alone show that an offer is no open ride. The places that it names say nothing of that. */
export function detectNoiseOrTaken(text: string, rawText?: string, places: readonly LocationHit[] = []): NoiseVerdict {
  const own = leaveOutOthers(text);
  const words = hidePlaces(own, places);
  const rule = RULES.find(([, holds]) => holds(words, rawText, own));
  return rule ? {isNoise: true, reason: rule[0]} : {isNoise: false, reason: null};
}

/** Some ride is gone: this one, or another that the text speaks of. */
export function saysGone(text: string, rawText?: string): boolean {
  const own = leaveOutOthers(text);
  return GONE.some(([, holds]) => holds(own, rawText, own));
}

/** Noise that shows only by what the offer lacks: a price, a place, a time. */
export function detectNoiseOfSegment(offer: OfferFacts): NoiseReasonCode | null {
  const text = offer.normalizedText;
  const hasPrice = offer.priceVnd !== null;
  const hasPlace = offer.originId !== null || offer.destId !== null;
  const isPricedTrip = hasPrice && (hasPlace || TRIP.test(text));
  if (!isPricedTrip && detectSoftClosedSignal(text) && !isStillAsked(text)) return 'ALREADY_CLOSED_WEAK';
  if (!isPricedTrip && !hasPlace && GROUP_NOTICE.test(text)) return 'SPAM_OR_CHATTER';
  const isOffer = hasPrice || offer.departureMinute !== null || offer.isImmediate || RIDE_WORD.test(text);
  const isAlert =
    (!isOffer && EXPRESSWAY.test(text)) ||
    (!hasPrice && (JAM.test(text) || ROAD_TROUBLE.test(text)) && !CUSTOMER.test(text) && !needsDriver(text));
  return isAlert ? 'TRAFFIC_OR_ALERT' : null;
}

/** The car is full, "đủ khách". Without accents that may also be tourists, "du khách". */
export function hasFullPassengerTaken(text: string, rawText = ''): boolean {
  if (!DU_KHACH.test(text)) return false;
  const typed = joinAccents(rawText);
  return TYPED_FULL.test(typed) || (!TYPED_OTHERS.test(typed) && FULL.test(text));
}

/** A driver's own post about his empty car. */
export function detectEmptyCarPost(words: string, rawText = '', text = words): boolean {
  if (ASKS_FOR_CAR.test(words)) return false;
  if (SEEKS_PASSENGERS.test(words) || offersOwnCar(words)) return true;
  const isEmpty = EMPTY_CAR.test(words) && EMPTY_CAR.test(replaceTyped(words, rawText, getOtherWords(rawText)));
  return isEmpty && (OWN_CAR.test(words) || !isPricedRoute(text, rawText));
}

/** Who has a car of his own on the way, or seats left in it, and asks for customers; not who asks for help with his. */
function offersOwnCar(text: string): boolean {
  const [isOwn, hasSeats] = [OWN_CAR.test(text) || EMPTY_FIRST.test(text), SEATS_LEFT.test(text)];
  return (isOwn || hasSeats) && ((isOwn && hasSeats) || ASKS_FOR_CUSTOMERS.test(text)) && !HANDS_ON.test(text);
}

/** "chot": closed, unless a priced trip says otherwise. */
export const detectSoftClosedSignal = (text: string) => CHOT.test(text);

/** "Ai chạy báo giá em chốt với khách" */
const isStillAsked = (text: string) => (seeksDriver(text) || seeksSeat(text)) && !CLOSED.test(text);

type OfferFacts = Pick<
  TripSegment,
  'normalizedText' | 'originId' | 'destId' | 'priceVnd' | 'departureMinute' | 'isImmediate'
>;

/** What is said of another customer, or to drivers who might take the ride and then leave it, closes no offer. */
const leaveOutOthers = (text: string) =>
  OF_OTHERS.reduce(
    (own, [sign, said]) => (own.includes(sign) ? own.replace(said, words => ' '.repeat(words.length)) : own),
    text,
  );

const NOT = 'khong|ko|kg|dung|cam|mien';
const CANCELS = '(?:duoc )?huy(?: (?:cuoc|lich|keo|chuyen|khach))?';
/** "Còn 1 khách, 2 khách kia có xe rồi", "các cuốc khác xong hết", "còn lại đã có xe" */
const saidOfOthers = (which: string) => {
  const isGone =
    '(?:co (?:xe|tai|(?:anh|bac|nguoi) nhan)|xong|het|chot|giao|full)(?: (?:xe|het|sach|xong))?(?: (?:roi|r))?';
  return new RegExp(`\\b${which} (?:(?:da|deu|cung|thi|vua) )*${isGone}\\b`, 'g');
};
const OF_OTHERS: readonly (readonly [sign: string, said: RegExp])[] = [
  ...['kia', 'khac', 'truoc'].map(
    other => [` ${other} `, saidOfOthers(`(?:khach|cuoc|keo|chuyen|lich) ${other}`)] as const,
  ),
  ['con lai ', saidOfOthers('con lai')],
  // "Tài cũ báo huỷ", "hôm trước có bác nhận xong bùng": the ride is open again.
  ['huy', /\b(?:tai|lai|xe)(?: (?:xe|cu|kia|truoc|em|vua|lai|nhan|xong))* (?:bao |bi )?huy\b(?! (?:khach|chuyen))/g],
  [' nhan ', /\bco (?:anh|bac|xe|tai|nguoi) nhan (?:(?:roi|xong|ma|lai) )+(?:huy|bung|bo)\b/g],
  [
    'huy',
    new RegExp(
      `\\b(?:${[
        `(?:da )?(?:nhan|chot)(?: (?:cuoc|lich|keo|roi|la|thi))* (?:(?:${NOT}|k) )?${CANCELS}`, // "Nhận rồi không huỷ"
        `(?:${NOT}|hay|ai|nao) ${CANCELS}(?! roi)`,
        `${CANCELS} (?:(?:em|e|minh) )?(?:phat|mat (?:phe|coc|phi)|chan|block|bao truoc)`,
      ].join('|')})\\b`,
      'g',
    ),
  ],
];

/** "Có ai nhận không?" offers the ride, "có xe nhận" closes it. */
const UNASKED = notBefore('chua|khong|ko|k|ai|la|thi|phai|dung|tien|coc|ck|phong|do|duoc (?:tien|coc|ck)');

/** Some driver takes the ride; not who takes a parcel at its end, nor "bác nào có xe nhắn em". */
const SOMEBODY_TAKES = `${notAfter('nao|ai|chua|khong|ko', 'co (?:anh|bac|xe|tai|nguoi(?<!\\bgui\\b.{0,80})) nhan')}${notBefore('o|tai|hang|do|tan')}`;

/** "Chuyến 10h đã giao anh Sơn, còn chuyến 11h" */
const REMAINS = wholeWord('(?:con|du) (?:lai )?(?:chuyen|cuoc|keo|khach|\\d)');

/** The words are those of the text without its places: "Hoàn Kiếm khách đi" looks for no customers, "kiếm khách". */
type Rule = readonly [NoiseReasonCode, (words: string, rawText: string | undefined, text: string) => boolean];

const GONE: readonly Rule[] = [
  [
    'ALREADY_TAKEN',
    closesUnless(
      (rest, before) => needsDriver(rest) && /[a-z]/.test(before), // "Đã có xe: cần xe đi Nội Bài" is gone.
      `da nhan${UNASKED}`,
      'xe da nhan',
      `${SOMEBODY_TAKES}(?![^,.;!?()-]{0,40} (?:chua|khong|ko|k|ai)\\b)`,
      `${notAfter('ai|nao', 'nhan')}(?: het)? roi${notBefore('ib|goi|nhan|thi|phai|dung|bo|huy|lan|bao (?:ket|ban|huy|hong)')}`,
      'da chot roi',
      'co (?:xe|tai) roi',
      'tu chay roi',
      'chot (?:het|xong|don roi|keo roi)',
      `da (?:co|du) (?:xe|lai|tai${notBefore('khoan')})`,
      'du xe roi',
      `du nguoi${notBefore('la|thi')}`,
      'done',
      'full (?:roi|het)',
      'het (?:ghe|cuoc|keo|khach|chuyen)',
      'kin xe',
      'khoa so',
      '(?:nhan|chot) ca (?:\\d )?roi',
      'da xong het',
      'xong het roi',
    ),
  ],
  ['ALREADY_TAKEN', (text, rawText) => hasFullPassengerTaken(text, rawText) && !needsDriver(text)],
  ['ALREADY_TAKEN', (_, rawText, text) => isClosedByPoster(text, rawText)],
  ['ALREADY_TAKEN', text => SOLD.test(text)],
  [
    'ALREADY_TAKEN',
    closesUnless(
      rest => needsDriver(rest) || REMAINS.test(rest),
      '(?:da giao|chot)(?: (?:cho|voi))? (?:anh|bac|chu|ong) [a-z]+(?= ?(?:[.,]|$|roi|nhe|nha))',
    ),
  ],
  [
    'CANCELLED',
    closesUnless(
      seeksDriver,
      '(?:khach|bao|da|lich|ok) huy',
      'huy (?:cuoc|chuyen|keo|lich|roi|het|ca)',
      '(?:khong|ko|k) (?:di|can)(?: xe)? nua',
    ),
  ],
];

/** The first that holds gives the reason. */
const RULES: readonly Rule[] = [
  ...GONE,
  [
    'SPAM_OR_CHATTER',
    holdsAny(
      'ban sim',
      'cho vay',
      'vay von',
      'tuyen (?:(?:\\d+ )?(?:lai xe|tai xe)|\\d+ tai|dung)',
      '\\d{3} ?tr', // what cars cost
      'cho thue xe',
      'tra gop',
      'dan phim',
      'bao hiem (?:tnds|o to)',
      'quang cao',
      'nham nhom',
      '(?:san cho|phat|xung quy|nho e kt|nho em kt|kt plus)\\b.{0,80}\\bktlyg?',
      'ktlyg?\\b.{0,80}\\b(?:san cho|phat|xung quy)',
      'gia chi tu',
      'bo lich tu dong',
      'phan mem\\b.{0,80}\\bho tro tai xe',
    ),
  ],
  [
    'SPAM_OR_CHATTER',
    (words, rawText, text) =>
      POLITE_WORDS.test(words) && !needsDriver(words) && !isOwnRide(text) && !isPricedRoute(text, rawText),
  ],
  ['SPAM_OR_CHATTER', text => TALK.test(text) && !seeksDriver(text) && !(TELLS_OF_PAST.test(text) && goesOn(text))],
  ['SPAM_OR_CHATTER', text => /play\.google\.com|apps\.apple\.com/.test(text)],
  [
    'TRAFFIC_OR_ALERT',
    unlessOffered(
      'ban toc do',
      'csgt',
      'chot giao thong',
      'nong do con',
      'phat nguoi',
      'chu y doan',
      'canh bao giao thong',
    ),
  ],
  ['TRAFFIC_OR_ALERT', warnsOfDelay],
  ['SPAM_OR_CHATTER', text => NOTICE.test(text)],
  [
    'SPAM_OR_CHATTER',
    // A sample, and customers who don't pay, or worse.
    unlessAsked(
      '(?:vi du|vd)(?= ?:)',
      'canh (?:bao|giac)',
      `khach (?:bung${notBefore('bau|to')}|xu${notBefore('ly')}|boo?m)`,
      '(?:tat|khoa) may',
    ),
  ],
  ['EMPTY_CAR_POST', detectEmptyCarPost],
];

/** Such a heading tells that no line below it offers a ride. */
export const speaksForAll = (text: string) => NOTICE.test(text) || SOLD.test(text);
const NOTICE = /^[^a-z\d]*(?:bang gia|(?:noi quy|luat|gia san) nhom|mau dang)\b/;
const SOLD = /^[^a-z\d]*(?:lich|cuoc|keo) da ban\b/;

function holdsAny(...phrases: string[]) {
  const pattern = wholeWord(...phrases);
  return (text: string) => pattern.test(text);
}

/** Police and jams are also why a ride leaves early. */
function unlessOffered(...phrases: string[]) {
  const holds = holdsAny(...phrases);
  return (words: string, rawText: string | undefined, text: string) => holds(words) && !offersRide(text, rawText);
}

/** A driver with a ride may have been fined, too: he tells where, when and for how much, and asks who goes. */
function unlessAsked(...phrases: string[]) {
  const holds = holdsAny(...phrases);
  return (words: string, rawText: string | undefined, text: string) =>
    holds(words) && !(HOUR.test(text) && ASKS_SOMEBODY.test(words) && isPricedRoute(text, rawText));
}
const HOUR = /\b\d{1,2}h/;
const ASKS_SOMEBODY = wholeWord('ai', 'nao', 'lao', 'giup', 'dum', 'gium');

/** Whoever has lost his car, or has no seat left, says so and looks for another: "khách huỷ xe, ai nhận". */
function closesUnless(isOpen: (rest: string, before: string) => boolean, ...phrases: string[]) {
  const pattern = new RegExp(`${wholeWord(...phrases).source}(?: (?:nhan|lay|chay|don|cho))?`);
  return (text: string) => {
    const said = pattern.exec(text);
    return said !== null && !isOpen(text.slice(said.index + said[0].length), text.slice(0, said.index));
  };
}

/** By themselves they are chatter, but offers also begin or end with them. */
const POLITE_WORDS = wholeWord('chao buoi sang', 'chuc anh em', 'cam on (?:anh em|ae)', '(?:thanks|tks) ae');

const TOLD_DEEDS = [
  `${PAST_DAY} (?:em|e|minh|toi|tui) (?:chay|cho)`,
  `${PAST_DAY} (?:chay|cho)(?<=^[^a-z]*${PAST_DAY} (?:chay|cho))`,
];
const TELLS_OF_PAST = wholeWord(...TOLD_DEEDS);

/** Who takes a ride, finds it badly paid or tells of an old one offers none. "Em lấy 50k phế" does. */
const TALK = wholeWord(
  `${notAfter('anh|a|chi|c|cua|ib|goi|alo|hu|bao|lh|giup', '(?:em|e|minh)')} (?:lay|nhan|chay|xin)(?: (?:cuoc|keo|nhe|nha|a|duoc|dc)|$)`,
  'de em(?: (?:nhe|nha|a))?$',
  'xin (?:cuoc(?! phi\\b| \\d+k)|keo)',
  'thi ai (?:ma )?chay',
  'ai ma chay',
  ...TOLD_DEEDS,
);

/** Jams, accidents and police. In a priced ride they are a reason to leave early, or where the customer works. */
function warnsOfDelay(words: string, rawText: string | undefined, text: string): boolean {
  const isAlert = DELAY.test(words) || (POLICE.test(words) && POLICE_AT_WORK.test(words));
  return isAlert && !offersRide(text, rawText);
}

const offersRide = (text: string, rawText?: string) =>
  needsDriver(text) ||
  isPricedRoute(text, rawText) ||
  (isOwnRide(text) && (CUSTOMER.test(text) || extractPriceVnd(text) !== null));

const isPricedRoute = (text: string, rawText?: string) =>
  ROUTE.test(text) && extractPriceVnd(tellMillions(text, rawText)) !== null;

const DELAY = wholeWord('tac duong', 'ket xe', 'un tac', 'tai nan', 'va cham');

const POLICE = wholeWord('cong an');
const POLICE_AT_WORK = wholeWord('chot', 'ban toc do', 'thoi nong do', 'bat xe', 'kiem tra', 'lam viec');
const ROUTE = /->| - |\b(?:di|ve|don|tra|sang|ra|len|xuong|tu)\b/;

const DU_KHACH = wholeWord('du khach');
const TYPED_FULL = typedWord('đủ\\s+khách');
/** "Dư khách", more customers than seats, neither. */
const TYPED_OTHERS = typedWord('d[uư]\\s+khách');
const FULL = wholeWord(
  notAfter(`\\d+|${SPELLED.join('|')}|muoi|nhom|doan|cac|cho|don|co|gui`, 'du khach'),
  'du khach (?:roi|nhe|nha|a|ah|het)',
);

/** "Xe nào còn trống 1 chỗ" and "tài nhận khách ghép ib em" look for a car. */
const notAsked = (word: string) =>
  notAfter('(?:ai|ae|nao|tai|can|can(?: \\d)? xe)(?: (?!(?:em|e|minh|toi(?! nay)|xe)\\b)[a-z\\d]+){0,3}', word);
const notWanted = (word: string) => notAfter('can|tim|ai|ai co|co ai|thue|dat', word);
const ASKS_FOR_CAR = wholeWord(`co xe nao${notBefore('(?:co|con|du|thua) (?:\\d )?khach')}`);
const SEEKS_PASSENGERS = wholeWord(
  'quay dau tim khach',
  '^(?:tim|can|kiem) (?:hang|khach) (?:hoac|hay|va) (?:hang|khach)',
  `^nhan (?:cho khach${notBefore('giup|ho|dum')}|dua don)`,
  '(?:tim|kiem) khach (?:ve|di|len|xuong|ra|vao|sang|ghep|bao xe)',
  `can khach${notBefore('san')}`,
  'co khach (?:ban|chia) (?:em|e|minh|toi)',
  notAsked('chay (?:xe )?(?:khong|rong) (?:ve|len|xuong|tu)'),
  'ai can (?:di|ghep)',
  `ai di chung${notBefore('cu')}`,
  notAsked('con trong \\d+\\s*(?:ghe|cho|slot)'),
);
/** In a priced ride these are asked of other drivers: "ae có khách HN - HP 800k, ai chạy". */
const EMPTY_CAR = wholeWord(
  '(?:ai|ae|nao) (?:co|thua) (?:khach|cuoc|keo)',
  'co khach (?:ghep )?(?:alo|hu|ib)',
  notAsked('nhan (?:khach ghep|cho (?:khach|nguoi))'),
  notAsked('trong \\d+ (?:ghe|cho)'),
  notAsked('con \\d+ (?:ghe|cho)'),
  notWanted('(?:trong|rong) xe'),
  // "xe trong ngay mai" is empty tomorrow, "bao xe trong ngay" is hired for the day
  notAfter('troi|dang|sap|tai', 'mua (?:them )?(?:\\d+ ?)?(?:khach|k|ghe)'),
  `${notWanted('xe')}(?:\\s*(?:[4579]|16|29|45)\\s*(?:cho|c))? (?:trong${notBefore('ngay(?! mai)|do|cop')}|rong|quay dau${notBefore('cung|uu tien')})`,
);

const OWN_CAR = wholeWord(
  'xe (?:em|e|minh|tui)',
  notAfter('cho|can|tim|giup', '(?:em|e|minh|tui) xe'),
  `${notWanted('xe')}(?: (?:\\d+ ?(?:cho|c)|tien chuyen))? (?:dang (?:o|do|nam|dau|trong)|ranh|tien chuyen|con)`,
  '(?:em|e|minh|tui) (?:co xe|\\d+ cho|tu|dang|ve|di|len|xuong|ra|chay)',
  notWanted('tai ranh'),
);
const EMPTY_FIRST = /^xe (?:trong|rong)\b/;
const SEATS_LEFT = wholeWord(
  notAsked('(?:con|du|thua) (?:trong )?\\d (?:ghe|cho|slot)'),
  notAsked('con cho (?:trong|cho)'),
  notAsked('thieu \\d khach'),
);
const ASKS_FOR_CUSTOMERS = wholeWord(
  `(?:nhan|can|tim|xin|doi|thieu) (?:them )?(?:ghep )?(?:\\d )?khach${notBefore('giup|ho|dum|xong')}`,
  'nhan ghep',
  notAfter('ai|ae|nao|tai|xe', 'chay duoc (?:ve|di)'),
  'co (?:khach|cuoc|doan)(?: [a-z]+){0,6} (?:oi|alo|hu|ib|goi|gui|cho|nhuong|ban|chia|quang|nem|day) (?:em|e|minh|tui)',
  'khach nao',
  'ai di (?:cung|ghep|ke)',
  'di xe (?:em|minh|tui)',
  'chuyen tuyen',
  'goi la co',
  '(?:phut|tieng) ?(?:/|1|mot) ?chuyen',
);
const HANDS_ON = wholeWord(
  '(?:giup|dum|gium|ho em)',
  `${notAfter('ai|nao', '(?:co|du|thua|gui)')} \\d khach`,
  'can (?:\\d )?xe',
);

/** "Rộng" is roomy, "mưa" rains; "trong" is "in", unless the whole post was typed without accents. */
const getOtherWords = (rawText: string) => (TYPED_ACCENT.test(joinAccents(rawText)) ? [ROOMY, RAIN, IN] : []);
const ROOMY = [typedWord('rộng', 'giu'), 'xxxx'] as const;
const RAIN = [typedWord('mưa', 'giu'), 'xxx'] as const;
const IN = [typedWord('trong', 'giu'), 'xxxxx'] as const;

const CHOT = wholeWord(`chot${notBefore('nhanh|luon|som|ngay|gap|gia|lich')}`);
const CLOSED = wholeWord('chot (?:roi|r|xe|nhe|nha|a)');
const TRIP = /->|\b(?:di|ve|don|tra|sang|qua|ra|len|xuong)\b/;
const GROUP_NOTICE = wholeWord('ktlyg?', 'dbcl');
const EXPRESSWAY = wholeWord('cao toc', 'ctoc');
const JAM = wholeWord(
  notAfter('cong|hop|thao|doi', 'tac'),
  'ket (?:cung|xe)',
  'ngap',
  'un (?:dai|u)',
  'cam xe',
  'dang dong lam',
  'dong nghet',
  'suong mu',
  'kiem tra giay to',
);
/** The post is about a road: "Cao tốc Long Thành kẹt từ 16h". */
const ROAD_TROUBLE =
  /^(?:cao toc|duong|quoc lo|ql|cau|deo|ham|pha)\b[^,.]{0,60} (?:ket|sat (?:o|lo)|dang sua|chua thong|cam)\b/;
const CUSTOMER = wholeWord('khach', 'can (?:\\d+ )?xe', 'ghep', 'bao xe', '[1-9] ?(?:k|kh|ghe)');
const RIDE_WORD = wholeWord(
  'can (?:\\d+\\s*)?xe',
  'tim xe',
  'co (?:cuoc|keo)',
  'bao xe',
  'ghep',
  'khach',
  'don',
  'tra',
  'cho',
  '[457]c',
  'val[iy]',
);

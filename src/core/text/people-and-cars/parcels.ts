import {MILLION, THOUSAND} from '../money/price-forms';
import {replaceTyped} from '../spelling/typed-accents';
import {anyOf, joinAccents, LETTER, notAfter, notBefore, typedWord, wholeWord} from '../words';
import {hasBareBxCharter, removeNegatedCharter} from './charter';
import {countPeople, extractShortKPassengerCount, SPELLED} from './passengers';
import {detectVePassengerToken} from './tickets-and-seats';
import {HIRED_SIZE, SIZED_BX} from './vehicle-words';

/** The offer carries goods or documents. Any sign of a passenger makes it a ride. */
export function detectParcelOrDelivery(rideText: string, rawText?: string): boolean {
  const text = replaceTyped(rideText, rawText, NO_GOODS);
  if (hasPassengerSign(text, rawText)) return false;
  if (GOODS.test(text) || (rawText !== undefined && TYPED_THINGS.test(joinAccents(rawText)))) return true;
  return !PASSENGER.test(text) && SENT.test(text);
}

/** Whether a parcel is a set of documents. */
export const isDocumentParcel = (text: string) => DOCUMENTS.test(text);

function hasPassengerSign(text: string, rawText?: string): boolean {
  const offered = removeNegatedCharter(text);
  return (
    PASSENGER_SIGN.test(offered) ||
    hasBareBxCharter(offered) ||
    extractShortKPassengerCount(offered) !== null ||
    detectVePassengerToken(text, rawText) ||
    countPeople(text, rawText) !== null
  );
}

const PASSENGER_SIGN = wholeWord(
  '[1-9]\\d?\\s*(?:khach|ghe|nguoi)',
  `${anyOf(SPELLED)} (?:khach|ghe|nguoi)`,
  '\\d\\s*eg',
  'khach (?:co|mang|di|ve|len|xuong|bx|ghep|dang)',
  `khach can${notBefore('gui')}`,
  'k co (?:\\d+\\s*)?val[iy]',
  `bao xe${HIRED_SIZE}?`,
  SIZED_BX,
  'x[4-7](?!\\s*(?:x\\d|[cm]?m\\b|k[gm]\\b))',
  'bhgs',
  'bao hang ghe sau',
  'me bong con',
);

/** "Gởi", to send, is neither "gọi", to call, nor "gói", a packet; "chị Hằng" and "hãng" are no goods, "hàng". */
const NO_GOODS = [
  [typedWord('gởi', 'giu'), 'gửi', 'goi'],
  [typedWord('h[ằã]ng', 'giu'), 'xxxx', 'hang'],
] as const;

const NO_PARCEL = 'khach|nguoi|so|sdt|bien|bks|ten|gps|stk|dinh vi|vi tri|anh|hinh|tin|thong tin|dia chi|loc|lich';
const GOODS = wholeWord(
  'gui (?:do|hang|giay to|buu pham|chia khoa|tai lieu|phong bi)',
  `gui (?:\\d+\\s*)?(?:thung|boc|goi|kien|hop|tui|bao${notBefore('xe')})`,
  `gui (?:ra|ve|len|xuong)${notBefore(NO_PARCEL)}`,
  'ship (?:hang|do)',
  '(?:ship|cam) (?:ho|giup|dum|gium)',
  '(?:cho|giao) hang',
  'hang (?:hoa|mau)',
  'buu pham',
  'chuyen phat',
  'ho so',
  'bo hs',
  notAfter('don|tra|cho|duoc|la', 'hs'),
  '(?:\\d+)?(?:bhs|cccd|to giay|phong bi|goi thuoc|goi hang|bao dat)',
  `(?:\\d+)?thung${notBefore('xe|sau|lung|kin|bat|rac|lop')}`,
  'hop giay',
  'tam bat',
  'robot',
  'bo dieu hoa',
  // goods, unlike "khach hang", "cua hang", "hang khong" and "hang ghe"
  notAfter('om|kiem|khach|nha|ngan|cua|xep|ban|dat|mua|xong|qua|gan|o|tai|tu|ve|di|len|xuong|ra|vao|na', 'hang') +
    notBefore(
      'khong|bay|ghe|dau|sau|cuoi|xom|ngay|tuan|thang|nam|xang|gio|rong|buom|bac|dao|ngang|ma|bong|gai|tre|cot|luoc|' +
        'vua|chao|com|pho|xe|bai|trong|chieu|khay|ga|bo|than|bun|xanh|hom|thiec|quat|dieu|but|phen|non|khoai|hanh|duong|muoi',
    ),
  '(?:csct|cact|ctct|snct|nnct|ntct|trong sang nay|trong ngay|di ngay|can gui|gui|ship|[123]|mot|hai|ba) ' +
    `do${notBefore('son|luong|xe|lai|dau|ra|vao|di|ve|len|xuong|qua|chua|roi|khong|ko|nhe|nha|a')}`,
  'do (?:nho|gon|nhe|nang|tuoi|kho|an|gia dung)',
);
/** "đồ", things, but not that of a map, a diagram or Đồ Sơn, nor a passenger's luggage. */
const TYPED_THINGS = typedWord(`đồ(?<!(?:bản|sơ|thủ|tự|lý|nhiều|có|ít)\\s+đồ)(?!\\s*sơn(?!${LETTER}))`);

const PASSENGER = wholeWord(`khach${notBefore('gui|can gui')}`);
const RELATIVE =
  '(?:(?:1|mot) )?(?:ba (?:gia|bau|cu|noi|ngoai|chi)|ong|me|chau|be|vo|chong|em (?:be|gai|trai|sinh|hoc)|sv|cu (?:ong|ba))';
/** Not the luggage of a flight, "ký gửi", nor a letter's "kính gửi"; and who sends money pays. */
const SENT = wholeWord(
  notAfter('kinh|ky', 'gui') +
    notBefore(
      `${NO_PARCEL}|${RELATIVE}|zalo|ib|inbox|lai|(?:cho )?(?:em|e|minh|toi|anh|a|bac)|cac|nhom|tien|\\d+ ?(?:${THOUSAND}|${MILLION})|\\d{3,}`,
    ),
);

const DOCUMENTS = wholeWord('(?:\\d+)?bhs', 'bo hs', 'ho so');

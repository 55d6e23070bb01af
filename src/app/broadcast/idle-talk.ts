import {readWords} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {joinAccents, typedWord, wholeWord} from '../../core/text/words';

/**
 * Whether a driver speaks to his group of the road, the weather or dinner, and of no ride. There is no end of words to give
 * one away ("nhanh thật ae"): so only what is listed here is idle.
 */
export const isIdleTalk = (text: string): boolean => LAUGHS.test(text) || (hasTopic(text) && !mayTellOfRide(text));

/** Whether the words may be about a ride, or from somebody who wants one: "em gần đó", "Toàn đi rồi". */
export const mayTellOfRide = (text: string): boolean => OF_RIDE.test(foldWords(text).replace(HARMLESS, ' '));

const hasTopic = (text: string) =>
  TOPIC.test(foldWords(text)) ||
  NO_CUSTOMERS.test(joinAccents(text)) ||
  readWords(text).noiseReason === 'TRAFFIC_OR_ALERT';

const LAUGHS = /^(?:[\s=:)D😂🤣😄😆😁😅😀😃]|[hk][aei]{1,2}(?=[hk\s]|$))+$/iu;

const TOPIC = wholeWord(
  // Good wishes.
  'chao (?:buoi|ca|ae|anh|cac|moi|mn|ngay)',
  'chuc',
  'ngu ngon',
  'sinh nhat',
  'cuoi tuan vui',
  // The weather and the road.
  'mua (?:to|qua|the|roi|r|phun|rao|lon|ghe|lam)',
  '(?:sap|dang|troi|tanh) mua',
  '(?:nang|nong|lanh|ret) (?:qua|the|ghe|vai|vl|vo|lam|kinh|nhi|roi|r|buot|\\d+ do)',
  'troi (?:nang|nong|lanh|ret|am|dep)',
  'thong (?:roi|r|thoang)',
  '(?:co|dang) chot',
  'xang (?:lai )?(?:len|tang|giam|xuong)',
  'thung lop',
  // What else there is in life.
  'an (?:com|sang|trua|toi|bun|pho)',
  'ca ?phe',
  'cafe',
  'tra da',
  'nhau (?:khong|ko|k|nhe|nha|di|thoi)',
  'bong da',
  'buon ngu',
  'met (?:qua|the|ghe|moi|vai|vl)',
  'dau (?:lung|bung)',
  'admin',
);
const NO_CUSTOMERS = typedWord('(?:ế|vắng) (?:quá|thế|ghê|vãi|lắm|khách)');

const HARMLESS =
  /\b(?:(?:di|chay|lai)(?: xe)? (?:can than|cham|tu tu|an toan)(?: thoi)?|(?:co|dang) chot|(?:dat|dong|vang|it|e) khach|cong nhan|ket xe|tai nan|vui ve|cho (?:em|e) hoi|nhau (?:di|nhe|nha))\b/g;

const OF_RIDE = wholeWord(
  'khach',
  'cuoc',
  'keo',
  'lich',
  'so',
  'sdt',
  'ib',
  'xe',
  'tai',
  'chu',
  'don',
  'ruoc',
  'nhan',
  'chay',
  'lay',
  'di',
  've',
  'cho',
  'de',
  'nhuong',
  'giao',
  'gui',
  'chuyen',
  'huy',
  'bung',
  'hoan',
  'delay',
  'doi',
  'het',
  'xong',
  'thoi',
  'chot',
  'tu (?:lo|xu)',
  'nhanh',
  // Who wants one.
  'gan',
  'tien',
  'ranh',
  'trong',
  'san',
  'sat',
  'kip',
  'xin',
  'dang o',
);

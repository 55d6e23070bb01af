import {extractLocationHits, hidePlaces} from '../places/location-hits';
import {unifyTalk} from '../talk';
import {joinAccents, notAfter, notBefore, typedWord, wholeWord} from '../words';
import {findClosingWords} from './closing-words';
import {needsDriver} from './seeks-driver';

/** Some ride of a text in its ride form is gone. */
export const saysGone = (ride: string, rawText?: string): boolean =>
  whyGone(unifyTalk(hidePlaces(ride, extractLocationHits(ride))), rawText) !== null;

/** Somebody has the ride, or nobody is to be driven. Takes the talk of a post, without its places. */
export function whyGone(words: string, rawText = ''): 'ALREADY_TAKEN' | 'CANCELLED' | null {
  const own = withoutOthers(words);
  const isFull = hasFullPassengerTaken(own, rawText) && !needsDriver(own);
  if (says(TAKEN, own) || isFull) return 'ALREADY_TAKEN';
  const closing = findClosingWords(own, rawText);
  if (closing && !closing.includes('huy')) return 'ALREADY_TAKEN';
  return closing || says(CANCELLED, own) ? 'CANCELLED' : null;
}

/** Without what is said of other rides, their customers and drivers. */
export const withoutOthers = (words: string): string => words.replace(OF_OTHERS, '');

/** The car is full, "đủ khách". Without accents that may also be tourists, "du khách". */
export function hasFullPassengerTaken(text: string, rawText = ''): boolean {
  if (!text.includes('du khach')) return false;
  const typed = joinAccents(rawText);
  return TYPED_FULL.test(typed) || (!TYPED_OTHERS.test(typed) && FULL.test(text));
}

/**
 * Who has lost his car, or has no seat left, says so and looks for another: "khách huỷ xe, ai nhận". But "đã có xe: cần xe …"
 * is a heading above what is gone.
 */
function says(phrases: RegExp, words: string): boolean {
  const said = phrases.exec(words);
  if (!said) return false;
  const isHeading = phrases === TAKEN && !/[a-z]/.test(words.slice(0, said.index));
  return isHeading || !needsDriver(words.slice(said.index + said[0].length).replace(HELPS, ''));
}

/** "Đã có xe đón giúp em" */
const HELPS = /^(?: (?:nhan|lay|chay|don|cho))?(?: (?:giup|ho|dum|gium)(?: em)?)?/;

/**
 * What is said of another ride, up to the next sign: "2 khách kia có xe rồi", "còn lại xong hết", "tài cũ báo huỷ"; and to
 * drivers who might take this one and then leave it: "nhận rồi không huỷ", "huỷ cuốc phạt 100%".
 */
const OF_OTHERS = new RegExp(
  `\\b(?:${[
    '(?:khach|cuoc|keo|chuyen|lich|tai|lai|xe|bac) (?:kia|khac|truoc|cu)',
    'con lai',
    '(?:hom|dot|lan|bua) (?:truoc|qua)',
    '(?:tai|lai|xe)(?: (?:em|vua|lai|nhan|xong|bao|bi))* huy(?! khach)',
    '(?:da )?(?:nhan|chot)(?: (?:cuoc|lich|keo|roi|la|thi))* (?:khong )?huy',
    '(?:khong|co|dung|cam|mien|hay|ai|nao|so) (?:(?:duoc|phai|bi|lo) )?(?:huy|bung|bom)',
    'phi huy',
    'huy(?: (?:cuoc|lich|keo|em))* (?:phat|mat|chan|block|bao truoc)',
  ].join('|')})\\b[^,.;:!?()\\n]*`,
  'g',
);

const TAKEN = wholeWord(
  `da nhan${notBefore('chua|khong|ai|la|thi|phai|dung|tien|coc|ck|phong|do')}`,
  `${notAfter('nao|ai|chua|khong', 'co (?:anh|bac|xe|tai|nguoi) nhan')}${notBefore('o|tai|hang|do|tan|san|chua|khong|giup')}`,
  'xe da nhan',
  `${notAfter('ai|nao', 'nhan')}(?: het)? roi${notBefore('ib|goi|nhan|thi|phai|dung|bo|bung|bao|lan')}`,
  'da chot roi',
  'chot (?:het|xong|don roi|keo roi)',
  `(?:da|vua) (?:co|du) (?:xe|lai|tai${notBefore('khoan')})`,
  '(?:co|du) (?:xe|tai) roi',
  'tu chay roi',
  `du nguoi${notBefore('la|thi')}`,
  'done',
  'full (?:roi|het)',
  'het (?:ghe|cuoc|keo|khach|chuyen)',
  'kin xe',
  'khoa so',
  '(?:nhan|chot) ca (?:\\d )?roi',
  'xong (?:roi )?het(?: roi)?',
  '(?:lich|cuoc|keo) da ban',
);
const CANCELLED = wholeWord(
  '(?:khach|bao|da|lich|ok) huy',
  'huy (?:cuoc|chuyen|keo|lich|roi|het|ca)',
  'khong (?:di|can)(?: xe)? nua',
);

const TYPED_FULL = typedWord('đủ\\s+khách');
/** "Dư khách", more customers than seats, neither. */
const TYPED_OTHERS = typedWord('d[uư]\\s+khách');
const FULL = wholeWord(
  notAfter('\\d+|mot|hai|ba|bon|nam|sau|bay|tam|chin|muoi|nhom|doan|cac|cho|don|co|gui', 'du khach'),
  'du khach (?:roi|nhe|nha|a|ah|het)',
);

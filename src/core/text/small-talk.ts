import {notAfter, notBefore, wholeWord} from './words';

/**
 * Much talk names a way, an hour and a fare, as offers do: what happened yesterday, what a coach costs, who has lost his
 * purse. Some of its words also stand in posts that seek a driver or tell all of a ride.
 */
export const isSmallTalk = (text: string, isLikelyOffer: boolean): boolean =>
  NO_OFFER.test(text) || (!isLikelyOffer && (HARDLY_AN_OFFER.test(text) || (PAST.test(text) && !GOES_ON.test(text))));

const NO_OFFER = wholeWord(
  // Lost and found.
  'hau ta',
  'cho (?:(?:em|e|minh|toi) )?xin lai',
  '(?:nhat|luom) (?:duoc|dc|dum|ho|giup)',
  '(?:lam|danh) roi',
  '(?:cam|xach) nham',
  // Cars for sale, and work for months.
  'ban (?:gia )?\\d{3} ?trieu',
  'luong (?:thang )?\\d+ ?(?:tr|cu)',
  // What others do and take.
  'pha gia',
  'an cam',
  'bao admin',
  'ne (?:ra|gap|nhe|nha|ba|ong|khach|so)',
  're qua (?:bac|anh|a|chi|ong|ban)',
);

const HARDLY_AN_OFFER = wholeWord(
  // Coaches, hired cars and firms speak to passengers.
  'quy (?:khach|vi|bac|anh chi)',
  'khai truong',
  'uu dai',
  'kinh moi',
  'ung ho',
  '(?:dat|ban) ve',
  've may bay',
  'xuat ben',
  'giuong nam',
  '(?:giam|sale) (?:gia )?\\d+ ?%',
  'cho thue',
  '(?:nhan|chuyen) (?:chay (?:tinh|tuyen|san bay)|dua don|phuc vu|cho khach|don tra)',
  '(?:em|e|minh|xe) chuyen (?:chay|cho|don|tuyen)',
  '(?:ben|nha) (?:em|e|minh) (?:chuyen|co xe|co dich vu|nhan|mo)',
  `${notAfter('den|sang', 'tu')} \\d+(?:k|tr)`,
  '\\d+k? ?/ ?(?:ve|giuong)',
  'don tra (?:tan|tai) (?:noi|nha|cua)',
  'dat xe (?:inbox|ib|lh|alo|goi|qua)',
  'co nhu cau',
  'ngay nao cung (?:chay|co)',
  // News of flights and tolls.
  `delay${notBefore('thi|nen')}`,
  `bi hoan${notBefore('thi|nen')}`,
  '(?:ve|phi) (?:cao toc|bot|cau duong|san bay)[^.]* (?:len|tang|giam|xe \\d)',
  // Fares that nobody likes.
  're (?:qua|the|vay)',
  'co \\d+k? ma (?:doi|bat)',
  notAfter('khong|ko|k|dung|mien', 'doi bot'),
  '(?:chan|buc) (?:qua|cha|ca|ghe)',
  'met ra',
  // A word to the driver of a ride, or about one.
  'xong (?:huy|bo|bung)',
  'len xe (?:chua|roi)',
  '(?:chua|khong|ko|k) thay (?:dau|mat|xe|nguoi|ai)',
  'nhan chua',
  // A driver without customers.
  '(?:tim|kiem|doi) (?:(?:them|1|mot) )?(?:khach|cuoc|keo)',
  '(?:gia nao|\\d+k) cung (?:chay|di|nhan)',
  '(?:ai|bac nao|ae) (?:gui|du|thua|con) khach',
  '(?:nem|day|chia) (?:cho )?(?:em|e|minh|toi|tui)',
);

const PAST = wholeWord(
  `(?:hom|toi|chieu|sang|trua|dem) qua${notBefore('don|cho')}`,
  '(?:tuan|thang|nam) (?:truoc|ngoai)',
  'hoi (?:sang|trua|chieu|toi|dem|tet|he|nay)',
  'truoc (?:kia|day)',
  'vua (?:di|chay|tra|don)',
  'moi (?:chay|tra) xong',
);
/** "Tối qua xe báo huỷ, em cần xe gấp", "khách hôm qua nay về Nội Bài" */
const GOES_ON = wholeWord('nay', 'mai', 'can', 'nham', 'sua', 'van con');

import {notAfter, notBefore, wholeWord} from '../words';

/**
 * Much talk names a way, an hour and a fare, as offers do: what happened yesterday, what a coach costs, who has lost his
 * purse. Some of its words also stand in posts that seek a driver or tell all of a ride.
 */
export const isSmallTalk = (text: string, isLikelyOffer: boolean): boolean =>
  NO_OFFER.test(text) ||
  THANKS.test(text) ||
  (TO_PASSENGERS.test(text) && !TO_DRIVERS.test(text)) ||
  (!isLikelyOffer && (HARDLY_AN_OFFER.test(text) || (PAST.test(text) && !goesOn(text))));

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
  notAfter('dung|khong|ko|k', 'pha gia'),
  'an cam',
  'ne (?:gap|(?:ba|ong|khach|so|thang) (?:nay|do|kia|khach|\\d))',
  're qua (?:bac|anh|a|chi|ong|ban)',
  '(?:ae|anh em|cac bac|moi nguoi|ba con) (?:nho )?can than (?:voi )?(?:khach|so|sdt)(?<=^[^a-z\\d]*[a-z]+(?: [a-z]+){2,4})',
  'admin (?:xoa|kick|khoa|phat)',
  // Fares that nobody drives for, and customers who may not come.
  're (?:the|vay|qua),? (?:thi )?ai',
  `ai (?:ma )?chay cho (?:noi|lo)${notBefore('bai|thanh')}`,
  '\\d+k cung chay(?= ?(?:a|nha|nhe|het|luon)?$)',
  '(?:chan|buc) cha',
  'chua chac di(?! \\d)',
  'khach cua (?:ai|(?:bac|anh|ong|chu|xe) nao)',
);

/** Thanks for a ride that is over. Who has another one says so: "chiều em lại có 2 khách". */
const THANKS =
  /^(?:[a-z]+ ){0,3}cam on (?!(?:ae|anh em|cac) )(?!.*(?:\d ?(?:k\b|h|tr|ngan|0\b)|\b(?:lai|them|tiep|can|con|gio|chieu)\b))/;

/** Coaches, tours and hired cars: they tell way, hour and fare, too. */
const TO_PASSENGERS = wholeWord(
  'xe giuong nam(?<=^[^a-z\\d]*xe giuong nam)',
  '\\d+k? ?/ ?(?:ve(?! \\d)|giuong)',
  'tour [^/]{0,40} \\d ngay[^/]{0,60}/ ?(?:nguoi|khach)',
  'ngay \\d+ chuyen(?= ?(?:[,.]|$|tu\\b))',
  `(?:ben|nha) (?:em|e|minh) (?:moi mo|mo tuyen|co dich vu|co xe${notBefore('huy|bao|bi|hong|ban')})`,
  `${notAfter('den|sang', 'tu')} \\d+(?:k|tr)`,
  'dat xe (?:inbox|ib|lh|alo|goi|qua)',
  'len \\d{2,}k?(?<=^gia (?!xang|nay|tuan|khach)[^,.]{0,60})',
  '(?:thu|gia|van) \\d+(?:k|tr)? hay',
  'hay (?:van|thu) \\d+k?',
  '(?:len|xuong|tang|giam) gia (?:khong|ko|k|chua|roi)',
  `(?:ben|nha) (?:em|e|minh) chuyen${notBefore('cuoc|keo|lai|tuyen nay')}(?<=^[a-z]+ [a-z]+ chuyen)`,
  'nhan hop dong',
  've cao toc(?<=^ve cao toc)',
  'goi la co',
);
const TO_DRIVERS = wholeWord(
  'khach(?<!(?:quy |/ ?)khach)',
  'giup',
  'dum',
  'can (?:\\d )?(?:xe|tai)',
  '(?:ai|ae|nao|tai) (?:nhan|lay|chay|don)',
);

const HARDLY_AN_OFFER = wholeWord(
  // Coaches, hired cars and firms speak to passengers.
  'quy (?:khach|vi|bac|anh chi)',
  'don tra (?:tan|tai) (?:noi|nha|cua)',
  'khai truong',
  '(?:em|e|minh|xe) chuyen (?:chay|cho|don|tuyen)',
  `nha xe${notBefore('bao|het|bo')}(?<=^[^a-z\\d]*nha xe)`,
  'uu dai',
  'ung ho',
  'xuat ben',
  '(?:giam|sale) (?:gia )?\\d+ ?%',
  'cho thue',
  '(?:nhan|chuyen) (?:chay (?:tinh|tuyen|san bay)|dua don|phuc vu|cho khach|don tra)',
  '(?:ben|nha) (?:em|e|minh) (?:chuyen|co xe|co dich vu|nhan|mo)',
  'co nhu cau',
  'ngay nao cung (?:chay|co)',
  // News of flights and tolls.
  `delay${notBefore('thi|nen')}`,
  `bi hoan${notBefore('thi|nen')}`,
  '(?:ve|phi) (?:cao toc|bot|cau duong|san bay)[^.]* (?:len|tang|giam|xe \\d)',
  // Fares that are compared, or that nobody likes.
  're (?:qua|the|vay)',
  'co \\d+k? ma (?:doi|bat)',
  notAfter('khong|ko|k|dung|mien', 'doi bot'),
  '(?:chan|buc) (?:qua|ca|ghe)',
  'met ra',
  'ne ra',
  // A word to the driver of a ride, or about one.
  'xong (?:huy|bo|bung)',
  'len xe (?:chua|roi)',
  '(?:chua|khong|ko|k) thay (?:dau|mat|xe|nguoi|ai)',
  'nhan chua',
  ...['di roi', 'con (?:khong|ko|k|hong|hog)'].map(
    asked => `${asked}(?= ?[a-z]*$)(?<=^(?:[a-z]+ )?(?:cuoc|keo|lich) [^,.]{0,40})`,
  ),
  '(?:\\d{1,2}h|\\d{1,2}h\\d\\d|la) cua (?:anh|a|bac|chi|chu)',
  // What a day was like.
  '(?:chieu|toi|sang|trua|gio|moi) (?:duoc|dc) (?:co |moi )?\\d cuoc',
  // A driver without customers.
  '(?:tim|kiem|doi) (?:(?:them|1|mot) )?(?:khach|cuoc|keo)',
  '(?:gia nao|\\d+k) cung (?:chay|di|nhan)',
  `(?:rong|ranh)${notBefore('rai|gio|thi')}(?<=^(?:rong|ranh))`,
  '(?:ai|bac nao|ae) (?:gui|du|thua|con) khach',
  '(?:nem|day|chia) (?:cho )?(?:em|e|minh|toi|tui)',
);

export const PAST_DAY =
  '(?:hom (?:qua|wa|truoc|kia|no|bua)|hqua|hoi (?:sang|trua|chieu|toi|dem|tet|he)|bua (?:qua|truoc))';
const PAST = wholeWord(
  `(?:hom|toi|chieu|sang|trua|dem) qua${notBefore('don|cho')}`,
  PAST_DAY,
  '(?:tuan|thang|nam) (?:truoc|ngoai)',
  'truoc (?:kia|day)',
  'vua (?:di|chay|tra|don)',
  'moi (?:chay|tra) xong',
);
/** The past is only why there is a ride now. */
export const goesOn = (text: string) => GOES_ON.test(text);
/** "Tối qua xe báo huỷ, em cần xe gấp", "khách hôm qua nay về Nội Bài" */
const GOES_ON = wholeWord(
  notAfter('day', 'nay'),
  'mai',
  'can',
  'nham',
  'sua',
  'van con',
  '(?:gio|chu) (?:di|ve|quay|khach|doan)',
);

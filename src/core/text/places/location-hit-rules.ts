import {lastOnly, remember} from '../../../base/remember';
import type {AliasOccurrence} from '../../places/alias-trie';
import {isAlsoInSaigon} from '../../places/more-names';
import {NUMBERED_DISTRICTS} from '../../places/written-names';
import {isClaimed} from '../claims';
import {FREE_SPELLING} from '../money/free-commission';
import {GROUPED, HUNDREDS, MILLIONS, THOUSAND, THOUSANDS} from '../money/price-forms';
import {stripVietnameseDiacritics} from '../ride-text';
import {type Replacements, replaceTyped} from '../spelling/typed-accents';
import {typedWord} from '../words';
import {outsidePlaceNames} from './address-words';
import {after, anywhere, before, type ContextTest, isCount, type SearchedOffer, typed} from './place-context';
import {isSpot, namesPlace} from './spots';

/** The words mean something else here than the place of that alias: a namesake elsewhere, or no place at all. */
export function isMisread(offer: SearchedOffer, name: AliasOccurrence): boolean {
  if (name.spot && !isSpot(offer, name, name.spot)) return true;
  if (isAlsoInSaigon(name.alias, name.locationId) && SOUTHERN(offer)) return true;
  const rule = RULES.get(name.alias);
  return (
    (rule?.locationId === name.locationId && rule.tests.some(test => test(offer, name))) || isOtherWord(offer, name)
  );
}

/** People and everyday words that differ from the name of a place in their accents alone. */
const OTHER_WORDS: Replacements = [
  ...[
    'chị linh',
    'cô linh',
    'huệ',
    'bác hải',
    'bác giang',
    'bác ninh',
    'quán bà',
    'vĩnh',
    'phù yên',
    'phù mỹ',
    'từ tân',
  ],
  ...['đi ăn', 'chưa thấy', 'ba triệu', 'vẫn đón', 'tầm chục', 'là tiền', 'tiền là', 'giá lẻ', 'có đường', 'hùng hà'],
  ...['vịnh', 'thùy vân', 'thuỳ vân', 'giá lại', 'đường đông', 'đông đang', 'đông lắm', 'phố có', 'ăn thôi'],
  'văn quan',
].map(words => [typedWord(words, 'giu'), words.replace(/\S/g, 'x'), stripVietnameseDiacritics(words)]);

const LIKE_OTHER_WORDS = new Set(OTHER_WORDS.map(([, , name]) => name));

function isOtherWord(offer: SearchedOffer, {alias, startIndex, endIndex}: AliasOccurrence): boolean {
  if (!LIKE_OTHER_WORDS.has(alias)) return false;
  const others = hideOtherWords(offer);
  return [startIndex, endIndex - 1].every(at => others[at] !== offer.text[at]);
}

/** Once for all names of an offer. */
const hideOtherWords = remember(lastOnly<SearchedOffer, string>(), ({text, rawText}) =>
  replaceTyped(text, rawText, OTHER_WORDS),
);

export const SOUTHERN = anywhere(
  'sg|sai gon|ho chi minh|tphcm|tp hcm|hcm|tsn|tan son nhat|q(?:uan |\\.)?\\d{1,2}|mien dong|mien tay|vung tau|can tho|phu quoc',
  'nha trang|da lat|bien hoa|dong nai|binh duong|ba ria|brvt|ho tram|long hai',
);

export const MEKONG = anywhere(
  'can tho|ninh kieu|mien tay|vinh long|dong thap|an giang|kien giang|rach gia|ca mau|soc trang|bac lieu|hau giang',
  'tra vinh|ben tre|tien giang|my tho|long an|tay ninh|phu quoc|chau doc|sa dec|cao lanh|tan an|long xuyen',
);

const THAI_BINH_AREA = anywhere(
  'tb|thai binh|thai thuy|diem dien|tien hai|th|kien xuong|kx|dong hung|dh|hung ha|hh|quynh phu|qp|vu thu',
);

/** Short for a town only where the offer goes on behind them: "tp di hn", not "tp vinh"; "dh ve hn", not "dh fpt". */
const isPrefixOfName: ContextTest = (offer, {startIndex, endIndex}) => {
  const next = endIndex + offer.text.slice(endIndex).search(/[^ .]|$/);
  const isDotted = offer.text.slice(endIndex, next).includes('.');
  const goesOn = isDotted ? GOES_ON_BEHIND_DOT : GOES_ON;
  const name = {startIndex, endIndex: next};
  return !IN_THAI_BINH(offer, name) && (isClaimed(offer.claimed, next) || !goesOn(offer, name));
};
const IN_THAI_BINH = after(16, 'tb|thai binh');
const isInSouth: ContextTest = offer => SOUTHERN(offer) && !THAI_BINH_AREA(offer);

const RIDE_WORDS = [
  '(?![a-z\\d])', // no word at all
  '\\d+(?:k|[hg]\\d*|p|tr\\d*|trieu|lit|xi|bhs)?',
  FREE_SPELLING,
  've|di|len|ra|vao|qua|tu|don|tra|den|toi|xuong|sang|tai|gan|cach',
  'can|tim|co|ghep|nhan|lay|roi|khach|ko|k|tam|ben|map|huy|vv|yc|cl|lyg|pl|tv|tk',
  'gia|phe|loc|ck|cuoc|phi|tip',
  'xe|ghe|doi|bx[345679]?|bx16|x[45679]|x16|kc7|[12]eg|[1-57]c|16c|oto|limo|bhs',
  'ib|alo|lh|lhe|sdt|dt|zalo|call|goi|inbox|nhe|nha|a|ah|ok|e|em|ae|mn',
  'gap|lich|dem|nay|mai|hom|luc|chieu|trua|ngay|luon|som|muon|truoc|sau|khoang',
  'tb|th|kx|tt|tp|dh|hh|hn|hp|nb|hy',
];
const GOES_ON_BEHIND_DOT = after(40, ...RIDE_WORDS);
const GOES_ON = after(40, ...RIDE_WORDS, 'cho +(?:\\d|khach|them|tam|khoang)', 'bao +(?:xe|tron|hang)');

/** "hh" is also short for the commission: a small amount beside the fare. */
const isCommission: ContextTest = (offer, name) => SMALL_AMOUNT(offer, name) && TWO_PRICES(offer);
const SMALL_AMOUNT = after(24, `-? *(?:[1-9]\\d|100) *${THOUSAND}`);
const PRICE = `(?:${THOUSANDS}|${MILLIONS}|${HUNDREDS}|${GROUPED})`;
const TWO_PRICES = anywhere(`${PRICE}[^a-z\\d](?:.*?[^a-z\\d])?${PRICE}`);

const NEAR_NOI_BAI = anywhere('kcn|kcg|khu cong nghiep|me linh|noi bai|nb|san bay|sb|soc son|thang long');
const KIEN_XUONG = 'kx|kien xuong|tb|thai binh';

const isBeforeRideWord = after(24, 'tang bo|tim|xe|gui|don|tra|1k|2k|khach|ghep|bao xe');
const isTypedDoiCan = typed('đội\\s+cấn');

const isBeforeSize = after(20, '\\d\\w*|khoang|tam|size');
const isTypedDuongKinh = typed('dương\\s+kinh');

const isBuilding = before(12, 'toa|toa nha|block|can');
const isTypedMan = typed('quân\\s+\\d');
/** "Cho Quân 1 khách đi Q7" */
const isMan: ContextTest = (offer, {startIndex}) => offer.text.startsWith('quan ', startIndex) && isTypedMan(offer);
/** "Sg - tra vinh", "ve duyen hai tra vinh", but not "don sg tra vinh". */
const isTraVinh = before(24, '^tra', '(?:->|-|di|ve|len|xuong|ra|vao|den|toi|tu)(?: (?!don\\b)[a-z]+){0,2} tra');

/** "ĐN - HA": elsewhere "ha" is a name, or to get off, and "đi Huế nhận đi ha" only asks. */
const isHoiAn: ContextTest = (offer, name) =>
  (isLedTo(offer, name) || (isLeft(offer, name) && !isCalled(offer, name) && namesPlace(offer, name))) &&
  isNearHoiAn(offer) &&
  isTypedHa(offer);
const NEAR_HOI_AN = 'dn|da nang|my khe|ba na|hue|tam ky|chu lai';
const isNearHoiAn = anywhere(NEAR_HOI_AN);
const isTypedHa = typed('ha');
const isCalled = before(8, 'a|c|e|em|khach');
const WAY = 've|di|ra|vao|vo|den|toi|->|-';
/** Behind a sign, or from a place to which the ride doesn't lead itself. */
const isLedTo = before(40, '->|-', `(?<!(?:${WAY}) )(?:${NEAR_HOI_AN}|sb|san bay)(?: \\d+[hg]\\d*)?(?: (?:${WAY}))?`);
const isLeft = after(8, WAY);

/** "BH - TSN": elsewhere it is insurance, or now. */
const isBienHoa: ContextTest = (offer, name) => (isLeft(offer, name) || isDrivenTo(offer, name)) && SOUTHERN(offer);
const isDrivenTo = before(8, 'don', WAY);
const isShortened: ContextTest = (_, {startIndex, endIndex}) => endIndex - startIndex === 2;

const rule = (locationId: string, alias: string, ...tests: ContextTest[]) => [alias, {locationId, tests}] as const;

/** Misread when one of the tests holds. */
const RULES = new Map([
  rule('kcn_quang_minh', 'quang minh', after(20, KIEN_XUONG), offer => !NEAR_NOI_BAI(offer)),
  rule(
    'nghe_an',
    'vinh', // An Vinh, Quang Vinh, Dong Vinh
    before(
      16,
      outsidePlaceNames(
        ...'an phu quang hoa tan xuan hung my nam bac dong tay thai thanh trung son vinh dai tien'.split(' '),
      ),
      'anh|a|chi|c|chu|(?<!tre )em',
    ),
    after(
      20,
      'qp|quynh phu|kx|kien xuong|hh|hung ha|tt|thai thuy|dh|dong hung|vt|vu thu|th|tien hai|tb|thai binh',
      'bao(?! xe| tron)|tuy|hung|niem|phuc|tuong|quynh', // all of them with "Vĩnh"
      'ha long', // the bay
    ),
    typed('trà\\s+vinh'),
    (offer, name) => isTraVinh(offer, name) && SOUTHERN(offer),
  ),
  rule('thai_binh', 'thai binh', (offer, {startIndex, endIndex}) => endIndex - startIndex === 5 && SOUTHERN(offer)), // Tân Bình
  rule('quang_binh', 'quang binh', after(24, KIEN_XUONG)),
  rule('quy_nhon', 'binh dinh', after(24, KIEN_XUONG)),
  rule('tay_ninh', 'tay ninh', after(24, 'th|tien hai|tb|thai binh')),
  rule('quang_ninh', 'qn', anywhere('da nang|dn|hoi an|tam ky|quy nhon')), // Quảng Nam, Quy Nhơn
  rule('thai_thuy', 'tt', isPrefixOfName, isInSouth),
  rule('thai_binh', 'tp', isPrefixOfName, isInSouth),
  rule('can_tho', 'ct', isPrefixOfName, isBuilding, before(12, 'chung cu')), // building, company, expressway
  rule(
    'hoi_an',
    'hoi an',
    (offer, name) => isShortened(offer, name) && (!isHoiAn(offer, name) || isPrefixOfName(offer, name)),
  ),
  rule('dong_nai', 'bien hoa', (offer, name) => isShortened(offer, name) && !isBienHoa(offer, name)),
  rule('ha_noi', 'noi thanh', after(16, 'tp|hcm|sg|sai gon|dn|da nang|hp|hai phong|hue|can tho')), // of any town
  rule('ha_noi', 'ha noi', before(12, outsidePlaceNames('duong'), 'xa lo')), // a road in Thủ Đức
  rule('hoan_kiem', 'bo ho', after(12, 'so')), // bộ hồ sơ
  rule('bac_tu_liem', 'nhon', typed('nhơn')), // An Nhơn
  rule('hai_phong', 'an duong', after(12, 'vuong')),
  rule('hai_phong', 'gia vien', typed('gia viễn')), // in Ninh Bình
  rule('quang_binh', 'dong hoi', typed('đông hội')), // in Đông Anh
  rule('hai_phong', 'vinh bao', after(8, 'xe|tron')), // a car to Vinh
  rule('bac_ninh', 'tu son', after(8, 'la(?! *\\d)|tay|dong(?! anh)|tinh|ha|hoa')), // từ Sơn La
  rule('ha_nam', 'dong van', anywhere('ha giang')),
  ...['bv bach mai 2', 'bach mai 2'].map(alias => rule('ha_nam', alias, isCount)),
  rule('ha_dong', 'thanh ha', before(8, 'muong')), // hotels, "Mường Thanh Hạ Long"
  rule('phu_tho', 'den hung', after(8, 'ha|yen')), // đến Hưng Hà
  rule('hue', 'hue', before(8, 'chi')),
  rule('soc_son', 'kim anh', before(8, 'chi|(?<!tre )em')),
  rule('dong_hung', 'minh phu', before(8, 'chi|anh|em')),
  rule('vinh_phuc', 'vinh phuc', before(8, 'pho|phuong')), // in Ba Đình
  rule('ha_giang', 'quan ba', SOUTHERN), // Quận Ba
  rule('binh_duong', 'di an', after(8, 'com|cuoi')), // to eat
  rule('nha_trang', 'nt', after(8, 'em|e|minh')), // a message
  rule('phu_quoc', 'duong dong', before(12, 'co'), after(12, 'anh')), // Cổ Dương, Đông Anh
  rule(
    'ba_dinh',
    'doi can',
    typed('đợi\\s+cần|đội\\s+cần|đợi\\s+cấn'),
    before(18, 'nga (?:tu|3|ba)'),
    (offer, name) => isBeforeRideWord(offer, name) && !isTypedDoiCan(offer), // "Đợi cần khách"
  ),
  ...NUMBERED_DISTRICTS.map(alias => rule('tp_hcm', alias, isBuilding, isMan)),
  rule('tien_hai', 'nam hung', after(12, 'yen')), // Việt Nam, Hưng Yên
  rule('tien_hai', 'nam hong', after(24, 'dong anh|ha noi|hn|me linh')),
  rule('tien_hai', 'nam hai', after(24, 'hai phong|hp|hai an')),
  rule(
    'hai_phong',
    'duong kinh',
    typed('đường\\s+kính'),
    (offer, name) => isBeforeSize(offer, name) && !isTypedDuongKinh(offer),
  ),
  rule('thanh_hoa', 'th', before(24, 'truong|tieu hoc')),
  rule('dong_hung', 'dh', isPrefixOfName), // university
  rule('hung_ha', 'hh', after(24, '[1-4][a-c]|linh dam|[:=] *\\d\\w*|\\d{1,2}(?:[.,]\\d+)? *%'), isCommission),
]);

import {haversineApproxKm} from '../../geo/geo-math';
import type {AliasOccurrence} from '../../places/alias-trie';
import {type LocationDictionary, positionOf} from '../../places/location-dictionary';
import {isTypedAs} from '../spelling/typed-accents';
import {before, type ContextTest, leadsToAirport, type SearchedOffer} from './place-context';

// Streets, estates, hospitals and towns that the dictionary lacks. Most are named after people or sound like everyday words.

/** Whether the words mean the spot of that name. */
export const isSpot = (offer: SearchedOffer, words: AliasOccurrence, name: string): boolean =>
  !(OTHER_BEFORE.has(getWordBefore(offer.text, words.startIndex)) && isOther(offer, words)) &&
  !isSignature(offer, words) &&
  isTypedAs(name, offer.rawText, !PLAIN_WORDS.has(words.alias));

/** "Anh Nguyễn Tuân", "lh Xuân Thuỷ" and "cầu Chương Dương cấm nên đi Vĩnh Tuy" tell of people and of the way. */
const isOther = before(
  12,
  'anh|chi|chu|co|ong|ba|mr|ms|mrs|sep|ten|lh|lien he|goi|alo|nha xe|(?:don|tra|gap|khach|ten|cua) (?:a|c|e|em|be)',
  'cau|nen di',
);

/** "HN - HP 700k. Thanh Thuỷ 0912345678": the number is blank here. */
const isSignature: ContextTest = (offer, words) =>
  offer.text.startsWith(PHONE, words.endIndex) && !isOnRoute(offer, words);
const PHONE = ' '.repeat(10);
const isOnRoute = before(8, 've|di|ra|len|xuong|vao|vo|toi|den|sang|qua|don|tra|o|tai|tu|->|-');

/** Their last words: most spots stand behind none of them, which is found out much faster. */
const OTHER_BEFORE = new Set('anh chi chu co ong ba mr ms mrs sep ten lh he goi alo xe a c e em be cau di'.split(' '));

const getWordBefore = (text: string, offset: number) =>
  text.slice(text.lastIndexOf(' ', offset - 2) + 1, offset).trimEnd();

/** Without accents nobody takes them for places: "mai làm" is no "Mai Lâm", and "tiện đường" no "Tiên Dương". */
const PLAIN_WORDS = new Set(
  (
    'hang than, hang ma, hang trong, hang dao, hang be, hang ga, hang dau, hang tre, hang voi, hang bun, ' +
    'hang quat, hang gai, quan thanh, lang bac, cua bac, cong vi, van bao, cua nam, ma may, cau go, nghi tam, ' +
    'tu lien, cho buoi, quan hoa, chua ha, vien e, trung van, quan nhan, la thanh, dong tac, van ho, dai la, ' +
    'dai tu, nam du, thuy linh, bo de, ai mo, viet hung, da ton, co bi, dang xa, dong du, duong xa, phu la, ' +
    'dong mai, ke ve, mai lam, van noi, van tri, hai boi, tien duong, mai dinh, trung gia, di trach, ' +
    'van canh, van dinh, hai an, so dau, dang hai, dang lam, cau dat, co to, ba che, cua ong, gia loc, tu ky, ' +
    'sao do, van lam, gia binh, tien du, doi ngo, co le, lac quan, ngo dong, ba sao, cau bo, tinh gia, ' +
    'nhu thanh, nhu xuan, hai tien, cua hoi, can loc, da bac, bac son, van yen, bac ha, bao thang, bao yen, ' +
    'cam duong, bac quang, bac me, bac yen, bac hong, mai son, song ma, nha be, can gio, cho lon, cat lai, ' +
    'tu du, dien ban, an bang, bai sau, bai sao'
  ).split(', '),
);

/**
 * Many towns have a street or a ward of one name. The one that is known is not meant in "Nguyễn Văn Cừ Q5", since nobody
 * rides as far as to it, and in "đi Đại Từ, Thái Nguyên" the town stands behind the name.
 */
export function settleSpots(
  offer: SearchedOffer,
  named: AliasOccurrence[],
  {byId, getAncestorsAndSelf, matchesTarget}: LocationDictionary,
): AliasOccurrence[] {
  const mayLieElsewhere = ({spot, alias}: AliasOccurrence) => spot !== undefined || STREETS_OF_THE_LIST.has(alias);
  if (!named.some(mayLieElsewhere)) return named;
  const others = named.filter(({spot}) => !spot);
  const isByAirport = leadsToAirport(offer);
  const isInHaNoi =
    (isByAirport || others.length > 0) && others.every(({locationId}) => matchesTarget(locationId, HA_NOI));

  const findTown = (street: AliasOccurrence, next: AliasOccurrence | undefined) => {
    const [own, around] = [byId.get(street.locationId), byId.get(next?.locationId ?? '')];
    const gap = offer.text.slice(street.endIndex, next?.startIndex);
    const isAddress = next && (isByAirport || named.length > 2) && ADDRESS_GAP.test(gap);
    if (!isAddress || !own || !around || around.kind === 'airport') return undefined;
    if (next.alias === 'hd' && (own.id === 'ha_dong' || !street.spot)) return undefined; // Hà Đông, or Hải Dương.
    // "Trường Chinh Kiến An" is an address, but "Ninh Giang, Vĩnh Bảo" are two towns, and "Xuân La, Nghĩa Đô" two wards.
    const isTown = around.parentId === undefined && (!next.spot || matchesTarget(own.id, HA_NOI));
    const isDistrict = street.spot && !next.spot && around.parentId === own.parentId;
    return (isTown || isDistrict) && !getAncestorsAndSelf(own.id).has(around.id) ? around : undefined;
  };
  const isFar = (spot: AliasOccurrence) => {
    const from = positionOf(byId.get(spot.locationId));
    return others.some(({locationId}) => {
      const to = positionOf(byId.get(locationId));
      return from && to && haversineApproxKm(from, to) > LONG_RIDE_KM;
    });
  };
  return named.flatMap((name, i) => {
    if (!mayLieElsewhere(name)) return name;
    if (name.spot && (isFar(name) || (!isInHaNoi && STREETS_OF_ALL_TOWNS.has(name.alias)))) return [];
    const town = findTown(name, named[i + 1]);
    // Elsewhere the town is shown: by the name of the street alone the driver would look for it in Hà Nội.
    return town ? {...name, locationId: town.id, spot: town.parentId && name.spot} : name;
  });
}

/** Only beside places of Hà Nội, or its airport, are they surely its own. */
const STREETS_OF_ALL_TOWNS = new Set(
  (
    'ly thuong kiet, tran hung dao, le duan, tran phu, quang trung, phung hung, le trong tan, ton duc thang, tay son, ' +
    'kim lien, nguyen du, bach dang, van cao'
  ).split(', '),
);
/** What the dictionary itself knows of these lies in Hà Nội. */
const STREETS_OF_THE_LIST = new Set(['nguyen trai', 'hai ba trung', 'minh khai']);
const HA_NOI = ['ha_noi', 'noi_bai'];

const ADDRESS_GAP = /^[ ,(]{1,3}$/;
/** From Hà Nội to Quảng Bình, but not to Huế. */
const LONG_RIDE_KM = 450;

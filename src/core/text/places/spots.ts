import type {AliasOccurrence} from '../../places/alias-trie';
import {type LocationDictionary, positionOf} from '../../places/location-dictionary';
import {findDistrictOf, getNamedSpots, isAlsoInSaigon, nameDistrict} from '../../places/more-names';
import {liesInProvince} from '../../places/new-provinces';
import {findDistrict, findWithin, isWithinRide} from '../../places/towns';
import {isTypedAs} from '../spelling/typed-accents';
import {before, type ContextTest, leadsToAirport, type SearchedOffer} from './place-context';

// Streets, estates, hospitals and towns that the dictionary lacks. Most are named after people or sound like everyday words.

/** Whether the words mean the spot of that name. */
export const isSpot = (offer: SearchedOffer, words: AliasOccurrence, name: string): boolean =>
  namesPlace(offer, words) && isTypedAs(name, offer.rawText, !getNamedSpots().get(words.alias)?.needsAccents);

/** Whether the words mean a place, and neither somebody nor the way. */
export const namesPlace: ContextTest = (offer, words) =>
  !(OTHER_BEFORE.has(getWordBefore(offer.text, words.startIndex)) && isOther(offer, words)) &&
  !isSignature(offer, words);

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

/** The last words of what tells a person or the way: most spots stand behind none, which is found out much faster. */
const OTHER_BEFORE = new Set('anh chi chu co ong ba mr ms mrs sep ten lh he goi alo xe a c e em be cau di'.split(' '));

const getWordBefore = (text: string, offset: number) =>
  text.slice(text.lastIndexOf(' ', offset - 2) + 1, offset).trimEnd();

/**
 * Many towns have a street or a ward of one name. The one that is known is not meant in "Nguyễn Văn Cừ Q5", since nobody
 * rides as far as to it, and in "đi Đại Từ, Thái Nguyên" the town stands behind the name.
 */
export function settleSpots(
  offer: SearchedOffer,
  found: AliasOccurrence[],
  dictionary: LocationDictionary,
): AliasOccurrence[] {
  const {byId, matchesTarget} = dictionary;
  const named = readAddresses(offer, found, dictionary);
  const mayLieElsewhere = ({spot, alias, locationId}: AliasOccurrence) => spot || isAlsoInSaigon(alias, locationId);
  if (!named.some(mayLieElsewhere)) return named;
  const others = named.filter(({spot}) => !spot);
  const sure = [...new Set(named.filter(isSure).map(({locationId}) => locationId))];
  const isBeside = (...city: string[]) => sure.length > 0 && sure.every(id => matchesTarget(id, city));
  const isInHaNoi = isBeside('ha_noi', 'noi_bai') || (others.length === 0 && leadsToAirport(offer));

  const findTown = (street: AliasOccurrence, next: AliasOccurrence | undefined) => {
    const [own, around] = [byId.get(street.locationId), byId.get(next?.locationId ?? '')];
    const mayBeAddress = next && isAddress(offer, found, street, next);
    if (!mayBeAddress || !own || !around || around.kind === 'airport') return undefined;
    if (next.alias === 'hd' && (own.id === 'ha_dong' || !street.spot)) return undefined; // Hà Đông, or Hải Dương.
    // "Trường Chinh Kiến An" is an address, but "Ninh Giang, Vĩnh Bảo" are two towns, and "Xuân La, Nghĩa Đô" two wards.
    const isTown = around.parentId === undefined && (!next.spot || matchesTarget(own.id, ['ha_noi']));
    const isDistrict = street.spot && !next.spot && around.parentId === own.parentId;
    return (isTown || isDistrict) && !liesInProvince(street, around.id, dictionary) ? around : undefined;
  };
  const isFar = ({locationId}: AliasOccurrence) => !isWithinRide(positionOf(byId.get(locationId)), others, dictionary);
  return named.flatMap((name, i) => {
    if (!mayLieElsewhere(name) || (named !== found && !found.includes(name))) return name;
    const known = name.spot ? getNamedSpots().get(name.alias) : undefined;
    const next = named[i + 1];
    const namesake = known?.elsewhere.find(id => isBeside(id));
    // "Lê Lợi Gò Vấp": other districts have one, too.
    const isInDistrict = next && nameDistrict(next.alias, namesake || name.locationId) && isBehind(offer, name, next);
    if (isInDistrict && (namesake || known?.isEverywhere)) return [];
    if (namesake) return {...name, locationId: namesake};
    const isAtHome = isBeside(name.locationId) || (isInHaNoi && matchesTarget(name.locationId, ['ha_noi']));
    if (known && (isFar(name) || (known.isEverywhere && !isAtHome))) return [];
    const town = findTown(name, next);
    // Elsewhere the town is shown: by the name of the street alone the driver would look for it in Hà Nội.
    return town ? {...name, locationId: town.id, spot: town.parentId && name.spot} : name;
  });
}

/** "GV đi Tân Bình": the second lies in Sài Gòn alone, and tells where the first does. */
export function isSure({alias, spot}: AliasOccurrence): boolean {
  const known = getNamedSpots().get(alias);
  return !spot || (known !== undefined && !known.isEverywhere && known.elsewhere.length === 0);
}

/** "Hoàng Mai Nghệ An", "Tân Phú Q7": the map has another place of that name there. */
function readAddresses(
  offer: SearchedOffer,
  names: AliasOccurrence[],
  dictionary: LocationDictionary,
): AliasOccurrence[] {
  const isFollowed = (name: AliasOccurrence, i: number) => {
    const next = names[i + 1];
    return next !== undefined && isBehind(offer, name, next);
  };
  if (!names.some(isFollowed)) return names;
  return names.flatMap((name, i) => {
    const next = names[i + 1];
    if (!next || !isAddress(offer, names, name, next)) return name;
    const {alias, locationId} = name;
    const isInOneCity = locationId === next.locationId;
    const town = (isInOneCity || !liesInProvince(name, next.locationId, dictionary)) && findWithin(alias, next.alias);
    if (!town) return name;
    if (!isInOneCity) return {...name, locationId: next.locationId, spot: town.name};
    if (town.level === 'district') return name; // "Thanh Sơn Phú Thọ": the province, and not its town
    const isDistrict = (area: string) => findDistrict(area, locationId, dictionary) !== undefined;
    const district = findDistrictOf(alias, locationId) || (isDistrict(alias) && alias);
    return district && district !== next.alias && isDistrict(next.alias) ? [] : name;
  });
}

const isBehind = (offer: SearchedOffer, street: AliasOccurrence, next: AliasOccurrence) =>
  next.startIndex - street.endIndex < 4 && ADDRESS_GAP.test(offer.text.slice(street.endIndex, next.startIndex));

/** Of two names alone either may be an end of the ride. */
const isAddress = (offer: SearchedOffer, all: AliasOccurrence[], street: AliasOccurrence, next: AliasOccurrence) =>
  isBehind(offer, street, next) && (all.length > 2 || leadsToAirport(offer));

export const ADDRESS_GAP = /^[ ,(]{1,3}$/;

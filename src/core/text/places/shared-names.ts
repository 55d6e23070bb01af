import type {AliasOccurrence} from '../../places/alias-trie';
import {type LocationDictionary, type LocationEntry, positionOf} from '../../places/location-dictionary';
import {isWithinRide} from '../../places/towns';
import {MEKONG, SOUTHERN} from './location-hit-rules';
import {anywhere, beforeOrSigned, type SearchedOffer, typed} from './place-context';
import {isSure, settleSpots} from './spots';

/** A few names belong to two places, far apart: what else the offer names tells which is meant. Takes them in text order. */
export function settleSharedNames(
  offer: SearchedOffer,
  found: AliasOccurrence[],
  dictionary: LocationDictionary,
): AliasOccurrence[] {
  const {byId} = dictionary;
  const oldTown = found.some(isOldTown) && findOldTown(found, dictionary);
  const isTown = (name: AliasOccurrence, i: number) =>
    isCanTho(name)
      ? isInSouth(offer, found, dictionary) && !isNumbered(offer, name, found[i + 1])
      : found.length < 3 || !isShortBienHoa(name);
  const told = found.filter(isTown).map(name => {
    const place = isOldTown(name) ? oldTown : isHaDong(offer, name) && 'ha_dong';
    return place ? {...name, locationId: place} : name;
  });
  const named = settleSpots(offer, told, dictionary);
  const lookAround = (others: AliasOccurrence[]) => {
    const regions = new Set(others.map(({locationId}) => byId.get(locationId)?.region));
    return (region: Region) => regions.has(region) || REGION_WORDS[region](offer);
  };

  let names = named;
  if (names.some(isTayNinh)) {
    const pointsTo = lookAround(names.filter(name => name.locationId !== 'tay_ninh' && !isShort(name)));
    if (pointsTo('north') && !pointsTo('south')) names = names.filter(name => !isTayNinh(name));
  }

  if (!names.some(isShort)) return names;
  const pointsTo = lookAround(names.filter(name => !isShort(name)));
  const settled: AliasOccurrence[] = [];
  for (const name of names) {
    const short = SHORT_NAMES.get(name.alias);
    const isOther =
      short?.place === name.locationId &&
      byId.has(short.other) &&
      short.isOther({offer, name, previous: settled.at(-1), pointsTo});
    settled.push(isOther ? {...name, locationId: short.other} : name);
  }
  return settled;
}

/** "ct" is also a building, a company and an expressway. */
const isCanTho = ({locationId, alias}: AliasOccurrence) => locationId === 'can_tho' && alias === 'ct';

/** "BH" is short for many things: beside both ends of a ride it is no third place. */
const isShortBienHoa = ({alias, startIndex, endIndex}: AliasOccurrence) =>
  alias === 'bien hoa' && endIndex - startIndex === 2;

const isInSouth = (offer: SearchedOffer, names: AliasOccurrence[], {byId}: LocationDictionary) =>
  SOUTHERN(offer) ||
  MEKONG(offer) ||
  names.some(name => !isCanTho(name) && byId.get(name.locationId)?.region === 'south' && isSure(name));

/** "CT 1 Vĩnh Lộc" is a building there, "CT 1 khách" the town. */
const isNumbered = ({text}: SearchedOffer, {endIndex}: AliasOccurrence, next: AliasOccurrence | undefined) =>
  next?.spot !== undefined && /^ \d{1,2} $/.test(text.slice(endIndex, next.startIndex));

/** "hđ": Hải Dương has no "đ". */
const isHaDong = (offer: SearchedOffer, {alias}: AliasOccurrence) => alias === 'hd' && isTypedWithD(offer);
const isTypedWithD = typed('hđ');

const isOldTown = ({alias}: AliasOccurrence) => alias === 'pho co';
/** That of Hà Nội, or of Hội An where nobody rides as far as from Hà Nội. */
function findOldTown(names: AliasOccurrence[], dictionary: LocationDictionary): string | undefined {
  const others = names.filter(name => !isOldTown(name));
  const towns = ['hoan_kiem', 'hoi_an'].flatMap(id => dictionary.byId.get(id) ?? []);
  return towns.find(town => isWithinRide(positionOf(town), others, dictionary))?.id;
}

type Region = LocationEntry['region'];

/** Besides the places that are found. */
const REGION_WORDS: Record<Region, (offer: SearchedOffer) => boolean> = {
  north: anywhere('cau tham|dong huy|quang binh|quang minh'),
  central: anywhere('thanh hoa|sam son|bim son|nghi son'),
  south: SOUTHERN,
};

/** In the North it is a commune, which the dictionary does not know. */
const isTayNinh = ({locationId, alias}: AliasOccurrence) => locationId === 'tay_ninh' && alias === 'tay ninh';

const isShort = ({alias}: AliasOccurrence) => SHORT_NAMES.has(alias);

interface ShortName {
  /** The place that the dictionary gives it. */
  place: string;
  other: string;
  isOther(around: {
    offer: SearchedOffer;
    name: AliasOccurrence;
    previous: AliasOccurrence | undefined;
    pointsTo: (region: Region) => boolean;
  }): boolean;
}

const SHORT_NAMES = new Map<string, ShortName>([
  ['vt', {place: 'vung_tau', other: 'vu_thu', isOther: ({pointsTo}) => pointsTo('north') && !pointsTo('south')}],
  [
    'th',
    {
      place: 'thanh_hoa',
      other: 'tien_hai',
      isOther: ({offer, name, pointsTo}) =>
        isBehindTienHaiCommune(offer, name) || !(pointsTo('central') || (pointsTo('south') && !pointsTo('north'))),
    },
  ],
  [
    'hd',
    {
      place: 'hai_duong',
      other: 'ha_dong',
      isOther: ({offer, name, previous}) =>
        (previous?.locationId === 'ha_dong' && name.startIndex - previous.endIndex <= 2) ||
        isBehindHaDongWard(offer, name),
    },
  ],
]);

const isBehindTienHaiCommune = beforeOrSigned(
  32,
  'nam (?:cuong|thang|ha|thinh|trung|hai|phu|hong|hung)|hung phu|dong (?:minh|hoang|lam|long|co|quy|tra|xuyen)',
  'tay (?:giang|luong|ninh|phong|tien)|van truong|phuong cong|bac hai|an ninh|vu lang',
);

const isBehindHaDongWard = beforeOrSigned(
  32,
  'thanh lam|phu lam|mo lao|van quan|van khe|duong noi|yen nghia|la khe|kien hung|ha cau|quang trung|van phuc',
  'bien giang|dong mai|phu luong|ba la|kdt thanh ha|thanh ha|xa la|ha dong',
);

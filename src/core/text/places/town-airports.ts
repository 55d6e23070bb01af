import type {LocationDictionary} from '../../places/location-dictionary';
import type {LocationHit} from './location-hits';

export interface Airport {
  locationId: string;
  /** Where the dictionary knows the town alone. */
  spot?: string;
}

/** What "sân bay" means to the people of a town. */
const TOWN_AIRPORTS: ReadonlyMap<string, Airport> = new Map<string, Airport>([
  ['hai_phong', {locationId: 'san_bay_cat_bi'}],
  ['thanh_hoa', {locationId: 'thanh_hoa', spot: 'Sân bay Thọ Xuân'}],
  ['nghe_an', {locationId: 'nghe_an', spot: 'Sân bay Vinh'}],
  ['ha_tinh', {locationId: 'nghe_an', spot: 'Sân bay Vinh'}],
  ['quang_binh', {locationId: 'quang_binh', spot: 'Sân bay Đồng Hới'}],
  ['hue', {locationId: 'hue', spot: 'Sân bay Phú Bài'}],
  ['da_nang', {locationId: 'da_nang', spot: 'Sân bay Đà Nẵng'}],
  ['hoi_an', {locationId: 'da_nang', spot: 'Sân bay Đà Nẵng'}],
  ['quy_nhon', {locationId: 'quy_nhon', spot: 'Sân bay Phù Cát'}],
  ['phu_yen', {locationId: 'phu_yen', spot: 'Sân bay Tuy Hòa'}],
  ['nha_trang', {locationId: 'nha_trang', spot: 'Sân bay Cam Ranh'}],
  ['buon_ma_thuot', {locationId: 'buon_ma_thuot', spot: 'Sân bay Buôn Ma Thuột'}],
  ['pleiku', {locationId: 'pleiku', spot: 'Sân bay Pleiku'}],
  ['da_lat', {locationId: 'da_lat', spot: 'Sân bay Liên Khương'}],
  ['phu_quoc', {locationId: 'phu_quoc', spot: 'Sân bay Phú Quốc'}],
  ['can_tho', {locationId: 'can_tho', spot: 'Sân bay Cần Thơ'}],
]);
export const NOI_BAI = 'noi_bai';
/** From these towns people also ride to a large one. Whoever does pays more than for the way to his own. */
const LARGE_AIRPORTS = new Map([
  ...['hai_phong', 'thanh_hoa', 'nghe_an', 'ha_tinh'].map(town => [town, NOI_BAI] as const),
  ['can_tho', 'tan_son_nhat'],
]);
const OWN_AIRPORT_VND = 250_000;

/** "Sân bay HP" */
export const findAirportOf = (placeId: string, dictionary: LocationDictionary): Airport | undefined =>
  TOWN_AIRPORTS.get(findCity(placeId, dictionary));

/** The city or the province around a place. Nội Bài lies in Hà Nội, though the dictionary has it for itself. */
export const findCity = (id: string, {byId}: LocationDictionary): string =>
  id === NOI_BAI ? 'ha_noi' : (byId.get(id)?.parentId ?? id);

/** The airport of the town in which all other places of the ride lie, if they lie in one. */
export function findTownAirport(
  places: readonly {locationId: string}[],
  dictionary: LocationDictionary,
  fareVnd: number | null = null,
): Airport | undefined {
  const [town = '', ...others] = new Set(places.map(({locationId}) => findCity(locationId, dictionary)));
  if (others.length > 0) return undefined;
  const large = LARGE_AIRPORTS.get(town);
  return large && (fareVnd === null || fareVnd > OWN_AIRPORT_VND) ? {locationId: large} : TOWN_AIRPORTS.get(town);
}

export const AIRPORT_WORDS: ReadonlySet<string> = new Set(['san bay', 'sb']);

/** "SB về Hyatt" names no other place that is known. */
export const namesAirportAlone = (hits: readonly LocationHit[]): boolean =>
  hits.length > 0 && hits.every(({matchedAlias}) => AIRPORT_WORDS.has(matchedAlias));

/** What the places of a ride leave open, its fare tells: "HP đi sb 100k" ends at Cát Bi, "HP đi sb 700k" at Nội Bài. */
export function settleByFare(
  hits: LocationHit[],
  fareVnd: number | null,
  text: string,
  dictionary: LocationDictionary,
): LocationHit[] {
  if (fareVnd === null || !hits.some(({matchedAlias}) => AIRPORT_WORDS.has(matchedAlias) || matchedAlias === 'hd')) {
    return hits;
  }
  return hits.map((hit, i) => {
    if (AIRPORT_WORDS.has(hit.matchedAlias)) {
      if (hits[i + 1]?.startIndex === hit.endIndex + 1) return hit; // "Sân bay HP"

      const others = hits.filter(other => other !== hit);
      const airport = findTownAirport(others, dictionary, fareVnd);
      return airport ? moveTo(airport, hit, dictionary) : hit;
    }
    const isHaDong =
      hit.matchedAlias === 'hd' &&
      hit.locationId === 'hai_duong' &&
      fareVnd < HAI_DUONG_VND &&
      hits.every(other => other === hit || other.locationId === NOI_BAI) &&
      !text.includes('ghep');
    return isHaDong ? moveTo({locationId: 'ha_dong'}, hit, dictionary) : hit;
  });
}

/** The same words, where they mean another place. */
export function moveTo({locationId, spot}: Airport, {spot: _, ...hit}: LocationHit, {byId}: LocationDictionary) {
  const canonicalName = byId.get(locationId)?.name ?? locationId;
  return {...hit, locationId, canonicalName, ...(spot && {spot})};
}

/** Nobody drives from Nội Bài to Hải Dương for less. */
const HAI_DUONG_VND = 400_000;

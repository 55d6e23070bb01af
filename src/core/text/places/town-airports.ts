import type {LocationDictionary} from '../../places/location-dictionary';
import type {LocationHit} from './location-hits';

/** What "sân bay" means to the people of a town. */
interface TownAirport {
  locationId: string;
  /** Where the dictionary knows the town alone. */
  spot?: string;
  /** The large one that they ride to as well, and the fare in VND from which it is meant. */
  far?: {locationId: string; fromVnd: number; isUsual?: true};
}

const NOI_BAI = 'noi_bai';
const TAN_SON_NHAT = 'tan_son_nhat';

const TOWN_AIRPORTS: ReadonlyMap<string, TownAirport> = new Map<string, TownAirport>([
  ['hai_phong', {locationId: 'san_bay_cat_bi', far: {locationId: NOI_BAI, fromVnd: 200_000, isUsual: true}}],
  ['thanh_hoa', {locationId: 'thanh_hoa', spot: 'Sân bay Thọ Xuân', far: {locationId: NOI_BAI, fromVnd: 300_000}}],
  ['nghe_an', {locationId: 'nghe_an', spot: 'Sân bay Vinh', far: {locationId: NOI_BAI, fromVnd: 300_000}}],
  ['ha_tinh', {locationId: 'nghe_an', spot: 'Sân bay Vinh', far: {locationId: NOI_BAI, fromVnd: 1_000_000}}],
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
  [
    'can_tho',
    {
      locationId: 'can_tho',
      spot: 'Sân bay Cần Thơ',
      far: {locationId: TAN_SON_NHAT, fromVnd: 150_000, isUsual: true},
    },
  ],
]);

type Airport = Pick<TownAirport, 'locationId' | 'spot'>;

/** "Sân bay HP" */
export const findAirportOf = (placeId: string, dictionary: LocationDictionary): Airport | undefined =>
  TOWN_AIRPORTS.get(findTown(placeId, dictionary));

const findTown = (placeId: string, {byId}: LocationDictionary) => byId.get(placeId)?.parentId ?? placeId;

/** The airport of the town in which all other places of the ride lie, if they lie in one. */
export function findTownAirport(
  places: readonly {locationId: string; alias: string}[],
  dictionary: LocationDictionary,
  fareVnd: number | null = null,
): Airport | undefined {
  const town = findTown(places[0]?.locationId ?? '', dictionary);
  const airport = TOWN_AIRPORTS.get(town);
  if (!airport || places.some(({locationId}) => findTown(locationId, dictionary) !== town)) return undefined;
  if (!airport.far) return airport;
  const {locationId, fromVnd, isUsual} = airport.far;
  // Whoever rides within a province names a part of it, which may lie at its other end.
  const limitVnd = places.some(({alias}) => PROVINCES.has(alias)) ? fromVnd : 2 * fromVnd;
  const isFar = fareVnd === null ? isUsual : fareVnd > limitVnd;
  return isFar ? {locationId} : airport;
}

const PROVINCES = new Set(['hp', 'hai phong', 'th', 'thanh hoa', 'nghe an', 'ct', 'can tho']);

export const AIRPORT_WORDS: ReadonlySet<string> = new Set(['san bay', 'sb']);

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
  const settle = ({spot: _, ...hit}: LocationHit, {locationId, spot}: Airport) => {
    const canonicalName = dictionary.byId.get(locationId)?.name ?? locationId;
    return {...hit, locationId, canonicalName, ...(spot && {spot})};
  };
  return hits.map((hit, i) => {
    if (AIRPORT_WORDS.has(hit.matchedAlias)) {
      if (hits[i + 1]?.startIndex === hit.endIndex + 1) return hit; // "Sân bay HP"

      const others = hits.filter(other => other !== hit);
      const places = others.map(({locationId, matchedAlias}) => ({locationId, alias: matchedAlias}));
      const airport = findTownAirport(places, dictionary, fareVnd);
      return airport ? settle(hit, airport) : hit;
    }
    const isHaDong =
      hit.matchedAlias === 'hd' &&
      hit.locationId === 'hai_duong' &&
      fareVnd < HAI_DUONG_VND &&
      hits.every(other => other === hit || other.locationId === NOI_BAI) &&
      !text.includes('ghep');
    return isHaDong ? settle(hit, {locationId: 'ha_dong'}) : hit;
  });
}

/** Nobody drives from Nội Bài to Hải Dương for less. */
const HAI_DUONG_VND = 400_000;

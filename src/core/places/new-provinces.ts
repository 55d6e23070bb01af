import {remember} from '../../base/remember';
import {getIdsByAlias, type LocationDictionary} from './location-dictionary';

/** What each province took in in July 2025; folded. */
export const MERGED_PROVINCES: ReadonlyMap<string, readonly string[]> = new Map(
  Object.entries({
    'an giang': ['kien giang'],
    'bac ninh': ['bac giang'],
    'ca mau': ['bac lieu'],
    'can tho': ['soc trang', 'hau giang'],
    'da nang': ['quang nam'],
    'dak lak': ['phu yen'],
    'dong nai': ['binh phuoc'],
    'dong thap': ['tien giang'],
    'gia lai': ['binh dinh'],
    'hai phong': ['hai duong'],
    'ho chi minh': ['binh duong', 'ba ria vung tau'],
    'hung yen': ['thai binh'],
    'khanh hoa': ['ninh thuan'],
    'lam dong': ['dak nong', 'binh thuan'],
    'lao cai': ['yen bai'],
    'ninh binh': ['ha nam', 'nam dinh'],
    'phu tho': ['vinh phuc', 'hoa binh'],
    'quang ngai': ['kon tum'],
    'quang tri': ['quang binh'],
    'tay ninh': ['long an'],
    'thai nguyen': ['bac kan'],
    'tuyen quang': ['ha giang'],
    'vinh long': ['ben tre', 'tra vinh'],
  }),
);

/**
 * Whether a place lies in a province, by its old address or its new one: Lục Ngạn in Bắc Giang is "Lục Ngạn, Bắc Ninh" now.
 * An old province itself is still a place of its own: "Hải Dương Hải Phòng" is a way.
 */
export function liesInProvince(
  {locationId, spot}: {locationId: string; spot?: string | undefined},
  provinceId: string,
  dictionary: LocationDictionary,
): boolean {
  const [id, parentId = spot && id] = dictionary.getAncestorsAndSelf(locationId);
  return (
    id === provinceId ||
    parentId === provinceId ||
    (!!parentId && getNewProvinces(dictionary).get(parentId) === provinceId)
  );
}

/** By the id of the old one. */
const getNewProvinces = remember(new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(), dictionary => {
  const ids = getIdsByAlias(dictionary);
  const merged = [...MERGED_PROVINCES].flatMap(([name, olds]) =>
    olds.map(old => [ids.get(old) ?? '', ids.get(name) ?? ''] as const),
  );
  return new Map(merged.filter(([old]) => old !== ''));
});

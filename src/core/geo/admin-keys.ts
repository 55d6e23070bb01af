import {remember} from '../../base/remember';
import {type GeoPlace, getVnOldAddressAtlas, type VnOldAddressAtlas} from './address-atlas';
import {normalizeVnGeoText} from './geo-text';

/** What areas are compared by; empty where none is known. */
export interface AreaKeys {
  province: string;
  district: string;
}

export const getAreaKeys = remember(
  new WeakMap<GeoPlace, AreaKeys>(),
  ({name, level, provinceName = '', districtName = level === 2 ? name : ''}) => ({
    province: normalizeProvinceKey(provinceName),
    district: normalizeDistrictKey(districtName),
  }),
);

/** Of the cities that are provinces of their own. */
export const liesInLargeCity = (place: GeoPlace): boolean => LARGE_CITIES.has(getAreaKeys(place).province);
const LARGE_CITIES: ReadonlySet<string> = new Set(['ha noi', 'hai phong', 'hue', 'da nang', 'ho chi minh', 'can tho']);

/** One key for a province however it is called: "Quảng Ninh / Hạ Long", "Vũng Tàu". A double name without one has none. */
export function normalizeProvinceKey(name: string): string {
  const keys = getProvinceKeys();
  const names = name.split(' / ').map(one => normalizeVnGeoText(one).replace(/^(?:tinh|thanh pho|tp) /, ''));
  const known = names.find(one => keys.has(one)) ?? '';
  return keys.get(known) ?? (names.length > 1 ? '' : names.join());
}

export const normalizeDistrictKey = (name: string) =>
  normalizeVnGeoText(name).replace(/^(?:quan|huyen|thi xa|thanh pho|tp|tx) /, '');

/** The keys of all provinces of an atlas. */
export const getProvinceNameSet = remember(
  new WeakMap<VnOldAddressAtlas, ReadonlySet<string>>(),
  ({allPlaces}) =>
    new Set(
      allPlaces
        .filter(({level}) => level === 1)
        .map(place => getAreaKeys(place).province)
        .filter(Boolean),
    ),
);

export const hasWholeWordPhrase = (text: string, phrase: string) =>
  phrase !== '' && text.includes(phrase) && ` ${text} `.includes(` ${phrase} `);

let provinceKeys: ReadonlyMap<string, string> | undefined;

/** By folded name: "Bà Rịa - Vũng Tàu" also answers to each of its sides. */
function getProvinceKeys(): ReadonlyMap<string, string> {
  provinceKeys ??= new Map(
    getVnOldAddressAtlas()
      .allPlaces.filter(({id}) => id.startsWith('p_'))
      .flatMap(({name}) => {
        const sides = normalizeVnGeoText(name).split(' - ');
        return [...sides, sides.join(' - ')].map(one => [one, sides.join(' ')] as const);
      }),
  );
  return provinceKeys;
}

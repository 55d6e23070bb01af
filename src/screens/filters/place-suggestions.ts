import {remember} from '../../base/remember';
import {findNamesakeIn} from '../../core/filters/typed-names';
import type {VnOldAddressAtlas} from '../../core/geo/address-atlas';
import {type GeoPoint, haversineApproxKm} from '../../core/geo/geo-math';
import type {LocationDictionary} from '../../core/places/location-dictionary';
import {foldSearchText} from '../../core/text/ride-text';

/** A place that the driver may be typing. */
export interface LocationSuggestion {
  id: string;
  /** What becomes a chip. */
  term: string;
  displayName: string;
}

const MAX_SUGGESTIONS = 6;

/** Those of the atlas first; without it landmarks and the places that drivers name most. */
export function getLocationSuggestions(
  text: string,
  existingTerms: readonly string[],
  dictionary: LocationDictionary,
  atlas?: Pick<VnOldAddressAtlas, 'searchPlaces'> | null,
  nearPoint?: GeoPoint | null,
): LocationSuggestion[] {
  const typed = foldSearchText(text);
  if (typed.length < 2) return [];
  const taken = new Set(existingTerms.map(foldSearchText));
  const offered = new Map<string, LocationSuggestion>();
  const offer = (id: string, name: string, displayName = name) => {
    const term = nameAlone(name, displayName, dictionary);
    const [termKey, nameKey] = [foldSearchText(term), foldSearchText(displayName)];
    if (termKey && !taken.has(termKey) && !offered.has(nameKey)) offered.set(nameKey, {id, term, displayName});
    return offered.size < MAX_SUGGESTIONS;
  };

  const found = atlas?.searchPlaces(text.trim(), {limit: MAX_SUGGESTIONS, nearPoint: nearPoint ?? undefined}) ?? [];
  const hasRoom =
    found.every(({id, name, fullName}) => offer(id, name, fullName)) &&
    FOLDED_LANDMARKS.every(
      ({label, folded, keywords}) =>
        !(folded.includes(typed) || keywords.some(word => word.includes(typed) || typed.includes(word))) ||
        offer(`lm_${folded}`, label),
    );
  if (hasRoom) {
    foldEntries(dictionary).every(
      ({id, name, names}) => !names.some(one => one.includes(typed)) || offer(`dict_${id}`, name),
    );
  }
  return [...offered.values()];
}

const foldEntries = remember(
  new WeakMap<LocationDictionary, readonly {id: string; name: string; names: readonly string[]}[]>(),
  ({entries}) => entries.map(({id, name, aliases}) => ({id, name, names: [name, ...aliases].map(foldSearchText)})),
);

/**
 * The place of the dictionary that was picked, if it is one. A province or district is the one of its name nearby;
 * wards share their names with places far away.
 */
export function findPickedPlace(
  {id}: Pick<LocationSuggestion, 'id'>,
  {byId, entries}: LocationDictionary,
  atlas?: Pick<VnOldAddressAtlas, 'getById'> | null,
): string | undefined {
  const ownId = /^(?:cur|dict)_(.+)$/.exec(id)?.[1];
  if (ownId) return byId.get(ownId)?.id;
  const place = atlas?.getById(id);
  if (!place || place.level === 0 || place.level === 3) return undefined;
  const isCalled = (name: string) => name === place.name || (place.level === 1 && namesProvince(name, place.name));
  return entries.find(
    ({name, lat, lng}) =>
      isCalled(name) && lat !== undefined && lng !== undefined && haversineApproxKm(place, {lat, lng}) <= 60,
  )?.id;
}

/** "Hoàng Mai Nghệ An" where nothing stands beside it, as a mere "Hoàng Mai" is that of Hà Nội. */
function nameAlone(name: string, displayName: string, dictionary: LocationDictionary): string {
  const address = displayName.replace(', ', ' ');
  return findNamesakeIn(foldSearchText(address), dictionary) ? address : name;
}

/** "TP. Hồ Chí Minh" and "Quy Nhơn / Bình Định" do, and "Vũng Tàu" names "Bà Rịa - Vũng Tàu". */
function namesProvince(name: string, province: string): boolean {
  const parts = splitName(province);
  return splitName(name).some(part => parts.includes(part));
}

const splitName = (name: string) =>
  foldSearchText(name)
    .replace(/^tp\. /, '')
    .split(/ [-/] /);

/** Places that drivers name by many words, all of them folded. */
export const LANDMARK_SUGGESTIONS: readonly {label: string; keywords: readonly string[]}[] = [
  {label: 'Hồ Hoàn Kiếm', keywords: ['hoan kiem', 'bo ho', 'ho guom', 'ha noi']},
  {label: 'Times City', keywords: ['times city', 'time city', 'minh khai', 'hai ba trung']},
  {label: 'Royal City', keywords: ['royal city', 'nguyen trai', 'thanh xuan']},
  {label: 'Ecopark', keywords: ['ecopark', 'eco park', 'van giang', 'hung yen']},
  {label: 'Vinhomes Ocean Park', keywords: ['ocean park', 'vinhomes ocean', 'gia lam', 'da ton']},
  {label: 'Vinhomes Smart City', keywords: ['smart city', 'vinhomes smart', 'tay mo', 'nam tu liem']},
  {label: 'Nội Bài', keywords: ['noi bai', 'san bay noi bai', 'sb noi bai', 'sbnb', 'nb']},
  {label: 'Tân Sơn Nhất', keywords: ['tan son nhat', 'san bay tan son nhat', 'tsn', 'sb tsn']},
  {label: 'Mỹ Đình', keywords: ['my dinh', 'ben xe my dinh', 'nam tu liem']},
  {label: 'Giáp Bát', keywords: ['giap bat', 'ben xe giap bat', 'hoang mai']},
  {label: 'Cầu Giấy', keywords: ['cau giay', 'duy tan', 'xuan thuy']},
  {label: 'Long Biên', keywords: ['long bien', 'bo de', 'aeon long bien']},
  {label: 'Phường Bồ Đề', keywords: ['bo de', 'phuong bo de', 'long bien']},
  {label: 'Bệnh viện Bạch Mai', keywords: ['bach mai', 'bv bach mai', 'giai phong']},
  {label: 'Bệnh viện Việt Đức', keywords: ['viet duc', 'bv viet duc', 'trang thi']},
  {label: 'Keangnam', keywords: ['keangnam', 'pham hung', 'me tri']},
  {label: 'Landmark 81', keywords: ['landmark 81', 'vinhomes central park', 'binh thanh']},
  {label: 'Phú Mỹ Hưng', keywords: ['phu my hung', 'quan 7', 'q7']},
  {label: 'Bến xe Miền Đông', keywords: ['mien dong', 'bx mien dong', 'thu duc']},
  {label: 'Bến xe Miền Tây', keywords: ['mien tay', 'bx mien tay', 'binh tan']},
];

const FOLDED_LANDMARKS = LANDMARK_SUGGESTIONS.map(place => ({...place, folded: foldSearchText(place.label)}));

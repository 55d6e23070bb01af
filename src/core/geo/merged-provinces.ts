import type {VnOldAddressAtlas} from './address-atlas';
import {getAreaKeys} from './admin-keys';
import {normalizeVnGeoText} from './geo-text';

/**
 * Since July 2025 the address of Kim Thành in Hải Dương is "Kim Thành, Hải Phòng". Gives such a phrase of an offer with
 * the old province, where the atlas has the district, and any other as it is.
 */
export function nameOldProvince(phrase: string, offer: string, atlas: VnOldAddressAtlas): string {
  const text = shorten(phrase);
  const spans = atlas.findPlacesInSpan(text);
  for (const [i, {matchedText, startIdx, candidates}] of spans.entries()) {
    const before = spans[i - 1];
    const merged = candidates.flatMap(place => (place.level === 1 && MERGED.get(getAreaKeys(place).province)) || []);
    const old = before?.candidates.find(
      place => (place.level === 1 || place.level === 2) && merged.includes(getAreaKeys(place).province),
    );
    if (!old || before?.endIdx !== startIdx) continue;
    const address = `${before.matchedText} ${matchedText}`;
    // "Phủ Lý - Ninh Bình" are two stops.
    if (!shorten(normalizeVnGeoText(offer)).includes(address)) continue;
    const province = old.level === 2 ? ` ${getAreaKeys(old).province}` : '';
    return text.replace(address, before.matchedText + province);
  }
  return phrase;
}

/** The atlas finds no name of five words within a text. */
const shorten = (text: string) => text.replaceAll('thanh pho ho chi minh', 'ho chi minh');

/** What each province took in, as the atlas has it. */
const MERGED: ReadonlyMap<string, readonly string[]> = new Map(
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

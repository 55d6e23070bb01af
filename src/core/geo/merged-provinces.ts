import {remember} from '../../base/remember';
import {MERGED_PROVINCES} from '../places/new-provinces';
import {textBefore} from '../text/words';
import type {VnOldAddressAtlas} from './address-atlas';
import {getAreaKeys} from './admin-keys';
import {normalizeVnGeoText} from './geo-text';
import {VN_GEO_ABBREVIATIONS} from './geo-words';

/**
 * Since July 2025 the address of Kim Thành in Hải Dương is "Kim Thành, Hải Phòng". Gives such a phrase of an offer with
 * the old province, where the atlas has the district, and any other as it is.
 */
export function nameOldProvince(phrase: string, offer: string, atlas: VnOldAddressAtlas): string {
  for (const {0: inProvince, 1: province = '', index} of phrase.matchAll(IN_PROVINCE)) {
    const before = textBefore(phrase, index, 40).split(' '); // No name of four words is longer.
    for (let from = Math.max(0, before.length - 4); from < before.length; from++) {
      const district = before.slice(from).join(' ');
      const old = getOldAddresses(atlas).get(`${district} ${VN_GEO_ABBREVIATIONS.get(province) ?? province}`);
      const address = district + inProvince;
      // "Phủ Lý - Ninh Bình" are two stops.
      if (old && normalizeVnGeoText(offer).includes(address)) return phrase.replace(address, old);
    }
  }
  return phrase;
}

/** By the new one. "Châu Thành, An Giang" is what it always was. */
const getOldAddresses = remember(new WeakMap<VnOldAddressAtlas, ReadonlyMap<string, string>>(), ({allPlaces}) => {
  const districts = allPlaces.filter(({level}) => level === 2).map(getAreaKeys);
  const own = new Set(districts.map(({district, province}) => `${district} ${province}`));
  const addresses = [...MERGED_PROVINCES].flatMap(([merged, olds]) =>
    districts
      .filter(({district, province}) => olds.includes(province) && !own.has(`${district} ${merged}`))
      // "Nam Định" is the town and its province.
      .map(
        ({district, province}) =>
          [`${district} ${merged}`, province.endsWith(district) ? district : `${district} ${province}`] as const,
      ),
  );
  return new Map(addresses);
});

const SHORT_NAMES = [...VN_GEO_ABBREVIATIONS].filter(([, name]) => MERGED_PROVINCES.has(name)).map(([short]) => short);
const IN_PROVINCE = new RegExp(
  ` (?:(?:thanh pho|tinh) )?(${[...MERGED_PROVINCES.keys(), ...SHORT_NAMES].join('|')})\\b`,
  'g',
);

import {remember} from '../../base/remember';
import atlas from '../../data/vn-old-admin-atlas.json';
import type {LocationDictionary} from '../places/location-dictionary';
import type {LocationHit} from './location-hits';
import {stripVietnameseDiacritics} from './ride-text';
import {TYPED_ACCENT} from './typed-accents';
import {findAll, joinAccents, matchAt, textBefore} from './words';

/**
 * "Hàm Yên về HN", "Cầu Giấy lên TQ": where an offer names one place only, the ride may begin or end in a district that the
 * dictionary lacks, or at the initials of a province. They count as the province.
 */
export function addDistrict(
  text: string,
  hits: LocationHit[],
  rawText: string,
  dictionary: LocationDictionary,
): LocationHit[] {
  const [other] = hits;
  if (!other || hits.length > 1) return hits;
  const isNorth = dictionary.byId.get(other.locationId)?.region === 'north';
  for (const {index, 0: way} of findAll(WAYS, text)) {
    const isBehind = other.startIndex < index;
    const start = index + way.length;
    const words = isBehind ? matchAt(NEXT_WORDS, text, start)?.[0] : LAST_WORDS.exec(textBefore(text, index, 48))?.[1];
    const parts = words?.split(' ') ?? [];
    for (let count = parts.length; count > 0; count--) {
      const name = (isBehind ? parts.slice(0, count) : parts.slice(-count)).join(' ');
      const locationId = (isNorth && INITIALS.get(name)) || findProvince(name, rawText, dictionary);
      if (!locationId || locationId === other.locationId) continue;
      const startIndex = isBehind ? start : text.lastIndexOf(name, index);
      if (CHINESE.test(text.slice(0, startIndex + name.length))) continue;
      const canonicalName = dictionary.byId.get(locationId)?.name ?? locationId;
      const hit = {locationId, canonicalName, matchedAlias: name, startIndex, endIndex: startIndex + name.length};
      return isBehind ? [other, hit] : [hit, other];
    }
  }
  return hits;
}

const WAYS = /(?:\b(?:ve|di|len|xuong|ra|vao|vo)\b|->|-) ?/g;
const NEXT_WORDS = /[a-z]+(?: [a-z]+){0,2}(?![a-z\d])/y;
const LAST_WORDS = /((?:[a-z]+ ){0,2}[a-z]+)(?: (?:\d{1,2}[hg]\d{0,2}|sang|trua|chieu|toi|mai|nay))* ?$/;

/** Of the North: in the South they stand for other provinces. */
const INITIALS = new Map([
  ['cb', 'cao_bang'],
  ['hb', 'hoa_binh'],
  ['hg', 'ha_giang'],
  ['pt', 'phu_tho'],
  ['tq', 'tuyen_quang'],
  ['yb', 'yen_bai'],
]);
/** "1 khách TQ" comes from Tuyên Quang. */
const CHINESE = /(?<!\d )khach tq$/;

function findProvince(district: string, rawText: string, dictionary: LocationDictionary): string | undefined {
  const [name, locationId] = getDistricts(dictionary).get(district) ?? [];
  return name && isWritten(name, rawText) && meaningsOf(name) === 'one' ? locationId : undefined;
}

/** Whoever types accents writes "Chợ Đồn" for the district, and "chờ đón" to wait. */
const isWritten = (name: string, rawText: string) =>
  !TYPED_ACCENT.test(joinAccents(rawText)) || dropTones(rawText).includes(dropTones(name));

/** People put the tone on one vowel or the other: "Chiêm Hoá", "Chiêm Hóa". */
const dropTones = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300\u0301\u0303\u0309\u0323]/g, '')
    .normalize('NFC');

/** Phú Lương is a district of Thái Nguyên, but also a part of Hà Đông. To look through all wards takes a moment. */
const meaningsOf = remember(new Map<string, 'one' | 'several'>(), name => {
  const own = atlas.d.find(row => row[1] === name)?.[0];
  return atlas.w.some(row => row[1] === name && atlas.d[Number(row[0])]?.[0] !== own) ? 'several' : 'one';
});

/** By folded name: as written, and the province. Those of which there are several tell none. */
const getDistricts = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, readonly [name: string, locationId: string]>>(),
  ({aliasIndex}) => {
    const known = new Map(aliasIndex.map(({alias, locationId}) => [alias, locationId]));
    const provinceIds = foldNames(atlas.p).map(province => known.get(province));
    const districts = new Map<string, readonly [string, string]>();
    const seen = new Set<string>();
    for (const [i, name] of foldNames(atlas.d).entries()) {
      const [province, written] = atlas.d[i] ?? [];
      const locationId = provinceIds[Number(province)];
      if (seen.has(name)) districts.delete(name);
      else if (locationId && !known.has(name)) districts.set(name, [String(written), locationId]);
      seen.add(name);
    }
    return districts;
  },
);

/** All at once: one by one takes a phone ten times as long. */
const foldNames = (areas: (string | number)[][]) =>
  stripVietnameseDiacritics(areas.map(([, name]) => name).join('\n')).split('\n');

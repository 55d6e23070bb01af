import {remember} from '../../../base/remember';
import atlas from '../../../data/vn-old-admin-atlas.json';
import {haversineApproxKm} from '../../geo/geo-math';
import type {LocationDictionary, LocationEntry} from '../../places/location-dictionary';
import {stripVietnameseDiacritics} from '../ride-text';
import {TYPED_ACCENT} from '../spelling/typed-accents';
import {findAll, joinAccents, matchAt, textBefore} from '../words';
import type {LocationHit} from './location-hits';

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
  const entry = dictionary.byId.get(other.locationId);
  if (!entry) return hits;
  const isNorth = entry.region === 'north';
  for (const {index, 0: way} of findAll(WAYS, text)) {
    const isBehind = other.startIndex < index;
    const start = index + way.length;
    const words = isBehind ? matchAt(NEXT_WORDS, text, start)?.[0] : LAST_WORDS.exec(textBefore(text, index, 48))?.[1];
    const parts = words?.split(' ') ?? [];
    for (let count = parts.length; count > 0; count--) {
      const name = (isBehind ? parts.slice(0, count) : parts.slice(-count)).join(' ');
      const province = isNorth && INITIALS.get(name);
      const {locationId, name: spot} = province
        ? {locationId: province}
        : (findArea(name, entry, rawText, dictionary) ?? {});
      if (!locationId || locationId === other.locationId) continue;
      const startIndex = isBehind ? start : text.lastIndexOf(name, index);
      if (CHINESE.test(text.slice(0, startIndex + name.length))) continue;
      const canonicalName = dictionary.byId.get(locationId)?.name ?? locationId;
      const endIndex = startIndex + name.length;
      const hit = {locationId, canonicalName, ...(spot && {spot}), matchedAlias: name, startIndex, endIndex};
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

interface Area {
  name: string;
  isWard: boolean;
  isInCity: boolean;
  /** The place of the dictionary that lies next around it, if any does. */
  locationId: string | undefined;
  provinceId: string | undefined;
  /** From the other end of the ride. */
  km: number;
}

/** Of several areas with one name the one that is certain by where the ride's other end lies. */
function findArea(name: string, other: LocationEntry, rawText: string, dictionary: LocationDictionary) {
  const rows = getAreas(dictionary).get(name);
  if (!rows) return undefined;
  const areas = [...new Set([...rows, ...rows.flatMap(row => getWards(atlas).get(getRow(row)?.[1]) ?? [])])]
    .flatMap(row => describeArea(row, other, rawText, dictionary) ?? [])
    .sort((a, b) => a.km - b.km);
  const district = areas.find(({isWard}) => !isWard);
  if (!district) {
    const [ward, next] = areas;
    const isCertain = ward && (ward.km < TOWN_KM ? !next || next.km > TOWN_KM : !next && ward.isInCity);
    return isCertain ? ward : undefined;
  }
  const isAsLikely = ({isWard, provinceId, km}: Area) =>
    provinceId !== district.provinceId && km < (isWard ? Math.min(TOWN_KM, district.km) : 1.5 * district.km);
  return areas.some(isAsLikely) ? undefined : district;
}

/** As far as people ride within a town and around it. */
const TOWN_KM = 45;

function describeArea(
  row: number,
  other: LocationEntry,
  rawText: string,
  dictionary: LocationDictionary,
): Area | undefined {
  const isWard = row >= atlas.d.length;
  const area = getRow(row);
  if (!area || !isWritten(String(area[1]), rawText, isWard)) return undefined;
  const district = isWard ? atlas.d[Number(area[0])] : area;
  const province = findPlace(atlas.p[Number(district?.[0])], dictionary);
  const provinceId = province?.kind === 'tourist' ? undefined : province?.id; // Hội An stands for all of its province.
  const isInCity = province?.kind === 'city';
  const [lat, lng] = [Number(area[2]) / 1e4, Number(area[3]) / 1e4];
  const locationId = isWard ? findDistrict(district, provinceId, dictionary) : provinceId;
  return {
    name: String(area[1]),
    isWard,
    isInCity,
    provinceId,
    locationId: locationId ?? (isInCity ? provinceId : undefined),
    km: haversineApproxKm({lat, lng}, {lat: other.lat ?? lat, lng: other.lng ?? lng}),
  };
}

function findDistrict(district: AtlasRow, provinceId: string | undefined, dictionary: LocationDictionary) {
  const found = findPlace(district, dictionary);
  const isIts =
    found && provinceId && found.kind !== 'industrial_zone' && dictionary.matchesTarget(found.id, [provinceId]);
  return isIts ? found.id : undefined;
}

type AtlasRow = (string | number)[] | undefined;
const findPlace = (area: AtlasRow, dictionary: LocationDictionary) =>
  dictionary.byId.get(getKnown(dictionary).get(stripVietnameseDiacritics(String(area?.[1])).toLowerCase()) ?? '');

/** Whoever types accents writes "Chợ Đồn" for the district, and "chờ đón" to wait. */
function isWritten(name: string, rawText: string, isExact: boolean): boolean {
  const typed = joinAccents(rawText);
  if (!TYPED_ACCENT.test(typed)) return true;
  return isExact ? typed.toLowerCase().includes(name.toLowerCase()) : dropTones(typed).includes(dropTones(name));
}

/** People put the tone on one vowel or the other: "Chiêm Hoá", "Chiêm Hóa". */
const dropTones = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300\u0301\u0303\u0309\u0323]/g, '')
    .normalize('NFC');

const getKnown = remember(
  new WeakMap<LocationDictionary, ReadonlyMap<string, string>>(),
  ({aliasIndex}) => new Map(aliasIndex.map(({alias, locationId}) => [alias, locationId])),
);

/** Districts are followed by wards. */
const getRow = (row: number): AtlasRow => atlas.d[row] ?? atlas.w[row - atlas.d.length];

/** By name as written: looking through all of them for each name takes longer. */
const getWards = remember(new WeakMap<typeof atlas, ReadonlyMap<unknown, number[]>>(), ({d, w}) => {
  const wards = new Map<unknown, number[]>();
  w.forEach((ward, i) => {
    const rows = wards.get(ward[1]);
    if (rows) rows.push(d.length + i);
    else wards.set(ward[1], [d.length + i]);
  });
  return wards;
});

/** By folded name the rows of districts and of the cities' wards. To fold all others as well would take a phone too long. */
const getAreas = remember(new WeakMap<LocationDictionary, ReadonlyMap<string, number[]>>(), dictionary => {
  const isCity = atlas.p.map(province => findPlace(province, dictionary)?.kind === 'city');
  const isInCity = atlas.d.map(([province]) => isCity[Number(province)]);
  const rows = [...atlas.d.keys()];
  atlas.w.forEach((ward, i) => {
    if (isInCity[ward[0] as number] && String(ward[1]).includes(' ')) rows.push(atlas.d.length + i);
  });
  const areas = new Map<string, number[]>();
  for (const [i, name] of foldNames(rows.map(row => getRow(row) ?? [])).entries()) {
    const row = rows[i] ?? 0;
    if (!getKnown(dictionary).has(name)) areas.set(name, [...(areas.get(name) ?? []), row]);
  }
  return areas;
});

/** All at once: one by one takes a phone ten times as long. */
const foldNames = (areas: (string | number)[][]) =>
  stripVietnameseDiacritics(areas.map(([, name]) => name).join('\n')).split('\n');

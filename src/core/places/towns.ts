import {remember} from '../../base/remember';
import atlas from '../../data/vn-old-admin-atlas.json';
import {type GeoPoint, haversineApproxKm} from '../geo/geo-math';
import {stripVietnameseDiacritics} from '../text/ride-text';
import {getIdsByAlias, type LocationDictionary, positionOf} from './location-dictionary';

/** A commune, a district or a province that the dictionary lacks. Only the map of the whole country has it. */
export interface Town extends GeoPoint {
  name: string;
  level: Level;
  /** The place of the dictionary around it; none where that lacks the whole province. */
  locationId: string | undefined;
  /** Its folded name, and those of the district and the province around it. */
  areas: readonly string[];
}

type Level = 'province' | 'district' | 'commune';

/** All towns of a folded name, the larger ones first. */
export function findTowns(name: string, dictionary: LocationDictionary): readonly Town[] {
  const namesakes = getAreas().get(name);
  return namesakes ? getReader(dictionary)(namesakes) : NONE;
}

const NONE: readonly Town[] = [];

/** Of namesakes the largest is meant, if people ride from there to the other places. None where nobody can tell. */
export function chooseTown(
  namesakes: readonly Town[],
  others: readonly {locationId: string}[],
  dictionary: LocationDictionary,
): Town | undefined {
  const [first, ...rest] = namesakes.filter(
    town => town.level === namesakes[0]?.level && isWithinRide(town, others, dictionary),
  );
  return rest.every(({locationId}) => locationId === first?.locationId) ? first : undefined;
}

/** Whether people ride as far as from one place to all the others. */
export const isWithinRide = (
  from: GeoPoint | undefined,
  others: readonly {locationId: string}[],
  {byId}: LocationDictionary,
): boolean =>
  others.every(({locationId}) => {
    const to = positionOf(byId.get(locationId));
    return !from || !to || haversineApproxKm(from, to) <= LONG_RIDE_KM;
  });

/** From Hà Nội to Quảng Bình, but not to Huế. */
const LONG_RIDE_KM = 450;

/** A district of a city that the dictionary has for a single place: "quan 7" of Sài Gòn. */
export function findDistrict(name: string, cityId: string, dictionary: LocationDictionary): GeoPoint | undefined {
  const district = findAreas(name, cityId, dictionary).find(({level}) => level === 'district');
  return district && readPosition(district);
}

/** The district around the communes of a province that have a name; none where several districts have one. */
export function findDistrictAround(name: string, provinceId: string, dictionary: LocationDictionary) {
  const areas = findAreas(name, provinceId, dictionary);
  if (areas.some(({level}) => level !== 'commune')) return undefined;
  const [district, ...others] = new Set(areas.map(area => listNames(area)[1]));
  return others.length > 0 ? undefined : district;
}

/** By name, the districts of a province that lie around one of its towns, the closest first. */
export function listDistrictsNear(town: GeoPoint, provinceId: string, km: number, dictionary: LocationDictionary) {
  const districts = ROWS.district.flatMap(row => {
    const area: Area = {level: 'district', row};
    const distance = haversineApproxKm(readPosition(area), town);
    const isNear = distance <= km && row[4] !== UNKNOWN && isInside(area, provinceId, dictionary);
    return isNear ? {name: stripVietnameseDiacritics(row[1]), distance} : [];
  });
  return districts.sort((one, other) => one.distance - other.distance).map(({name}) => name);
}

/** The position is that of the province: "Côn Đảo". */
const UNKNOWN = 1;

/** The main town of a province, by name: the map has the province there. */
export function findMainTown(provinceId: string, dictionary: LocationDictionary): string | undefined {
  const provinces = ROWS.province.map((row): Area => ({level: 'province', row}));
  const province = provinces.find(area => isInside(area, provinceId, dictionary));
  return province && listDistrictsNear(readPosition(province), provinceId, 5, dictionary)[0]?.split('-')[0];
}

/** Folded, as the dictionary writes them: "ba ria vung tau". */
export const listProvinces = () => new Set(ROWS.province.map(row => joinParts(listNames({level: 'province', row})[0])));

const joinParts = (name = '') => name.replace(' - ', ' ');

/** A district in a province, or else a commune in a district. Both folded. */
export function findWithin(name: string, around: string): Pick<Town, 'name' | 'level'> | undefined {
  const isThere = (area: Area) => area.level !== 'province' && joinParts(listNames(area)[1]) === around;
  const area = getAreas().get(name)?.find(isThere);
  return area && {name: area.row[1], level: area.level};
}

/** "An Khê Gia Lai": the words beside the name of a province are a town there. */
export function isBesideTown(
  text: string,
  {locationId, startIndex, endIndex}: {locationId: string; startIndex: number; endIndex: number},
  dictionary: LocationDictionary,
): boolean {
  const before = text.slice(Math.max(0, startIndex - 30), startIndex).match(/[a-z]+/g) ?? [];
  const behind = text.slice(endIndex, endIndex + 30).match(/[a-z]+/g) ?? [];
  const names = [1, 2, 3].flatMap(length => [before.slice(-length), behind.slice(0, length)]);
  return names.some(words => findAreas(words.join(' '), locationId, dictionary).length > 0);
}

const findAreas = (name: string, provinceId: string, dictionary: LocationDictionary) =>
  getAreas()
    .get(name)
    ?.filter(area => isInside(area, provinceId, dictionary)) ?? [];

const isInside = (area: Area, provinceId: string, dictionary: LocationDictionary) =>
  getIdsByAlias(dictionary).get(joinParts(listNames(area).at(-1))) === provinceId;

const getReader = remember(
  new WeakMap<LocationDictionary, (areas: readonly Area[]) => readonly Town[]>(),
  dictionary => {
    const ids = getIdsByAlias(dictionary);
    const readTown = (area: Area): Town | [] => {
      const areas = listNames(area);
      const around = areas.map(name => ids.get(joinParts(name)));
      const province = around.at(-1);
      const locationId = around.find(id => id && province && dictionary.matchesTarget(id, [province]));
      const [, name] = area.row;
      // Of places that have one name the dictionary means its own: "An Dương" is in Hải Phòng.
      const known = ids.get(stripVietnameseDiacritics(name));
      if (known && (area.level === 'commune' || known === locationId)) return [];
      return {name, level: area.level, locationId, areas, ...readPosition(area)};
    };
    return remember(new WeakMap<readonly Area[], readonly Town[]>(), namesakes => namesakes.flatMap(readTown));
  },
);

interface Area {
  level: Level;
  row: readonly [parent: string | number, name: string, lat: number, lng: number, ...rest: number[]];
}

const readPosition = ({row: [, , lat, lng]}: Area): GeoPoint => ({lat: lat / 10000, lng: lng / 10000});

const ROWS = {province: atlas.p, district: atlas.d, commune: atlas.w} as unknown as Record<Level, Area['row'][]>;
const ABOVE = {province: undefined, district: 'province', commune: 'district'} as const;

/** Its own and those of the areas around it, folded. Posts ask for the same few over and over. */
const listNames = remember(new WeakMap<Area, readonly string[]>(), ({level, row}): readonly string[] => {
  const above = ABOVE[level];
  const around = above && ROWS[above][Number(row[0])];
  return [stripVietnameseDiacritics(row[1]), ...(around ? listNames({level: above, row: around}) : [])];
});

let areasByName: ReadonlyMap<string, readonly Area[]> | undefined;

/** By folded name. Made when the first offer asks. */
function getAreas() {
  if (areasByName) return areasByName;
  const areas = (['province', 'district', 'commune'] as const).flatMap(level => ROWS[level].map(row => ({level, row})));
  const names = stripVietnameseDiacritics(areas.map(({row}) => row[1]).join('\n')).split('\n'); // One by one takes longer.
  const byName = new Map<string, Area[]>();
  for (const [i, area] of areas.entries()) {
    const name = names[i] ?? '';
    const namesakes = byName.get(name);
    if (namesakes) namesakes.push(area);
    else byName.set(name, [area]);
  }
  for (const words of EVERYDAY_WORDS) byName.delete(words);
  areasByName = byName;
  return byName;
}

/** "Về trung tâm", "khách dùng xe 7 chỗ", "lát về Hà Nội": some communes are called so, too. */
const EVERYDAY_WORDS = (
  'ba, bo, cho, dong, dung, lat, tu, trung tam, an toan, yen tam, yen tinh, binh an, dong y, hop dong, hop ly, thu ba, ' +
  'tu nhien, dinh cu'
).split(', ');

import {lastFew, remember} from '../../base/remember';
import oldAdminData from '../../data/vn-old-admin-atlas.json';
import {getDefaultLocationDictionary, type LocationEntry} from '../places/location-dictionary';
import {type GeoPoint, haversineApproxKm} from './geo-math';
import {normalizeVnGeoText, stripLeadingAdminWord} from './geo-text';
import {type FoldedPlace, foldPlace} from './place-keys';
import {findPlacesInSpan} from './place-spans';
import {resolveCandidates} from './resolve-candidates';
import {searchPlaces} from './search-places';

export {dedupePlaces} from './place-keys';

/** The old provinces, districts and wards of Vietnam, and the places of the dictionary. Never changes. */
export interface VnOldAddressAtlas {
  totalPlaces: number;
  /** Provinces, districts, wards, then the places of the dictionary. */
  allPlaces: readonly GeoPlace[];
  /** A place of the dictionary is "cur_" and its id. */
  getById(id: string): GeoPlace | undefined;
  /** What a phrase may mean, the likeliest first; at most 20 unless told otherwise. */
  resolveCandidates(text: string, options?: PlaceQuery): GeoPlace[];
  /** What a driver may be typing, the likeliest first; at most 12 unless told otherwise. */
  searchPlaces(text: string, options?: PlaceQuery): GeoPlace[];
  /** The runs of words that name places, from left to right. */
  findPlacesInSpan(text: string): PlaceSpan[];
}

export interface PlaceQuery {
  limit?: number;
  /** Of equally good places the nearer ones come first. */
  nearPoint?: GeoPoint | undefined;
}

export interface GeoPlace {
  id: string;
  name: string;
  /** The name and those of the places that it lies in. */
  fullName: string;
  districtName?: string;
  provinceName?: string;
  level: PlaceLevel;
  /** What the position stands for. */
  precision: PlacePrecision;
  lat: number;
  lng: number;
}

/** 0 is a point of interest, 1 a province or city, 2 a district, 3 a ward. */
export type PlaceLevel = 0 | 1 | 2 | 3;

export type PlacePrecision = 'province' | 'district' | 'ward' | 'poi';

/** Words of a text that name places. */
export interface PlaceSpan {
  /** Folded. */
  matchedText: string;
  /** Counted in words of the folded text. */
  startIdx: number;
  /** Just past the last word. */
  endIdx: number;
  /** At most 16 of the atlas. */
  candidates: GeoPlace[];
}

/** A row is known by its place in the list; degrees are multiplied by 10000. */
export interface VnOldAdminAtlasData {
  version: string;
  schema: string;
  sources: string[];
  p: [code: string, name: string, lat: number, lng: number][];
  d: AreaRow[];
  w: AreaRow[];
}

type AreaRow = [parent: number, name: string, lat: number, lng: number, precision: number];

let shared: VnOldAddressAtlas | undefined;

/** Built at the first use, which takes a moment: have it built before the first message comes. */
export function getVnOldAddressAtlas(): VnOldAddressAtlas {
  shared ??= buildVnOldAddressAtlas();
  return shared;
}

export function buildVnOldAddressAtlas(): VnOldAddressAtlas {
  const {p, d, w} = oldAdminData as VnOldAdminAtlasData;
  const provinces = p.map(([code, name, lat, lng]) =>
    createPlace({id: `p_${code}`, name, level: 1, precision: 'province', lat: lat / 10000, lng: lng / 10000}, '', name),
  );
  const districts = d.map((row, index) => createArea(`d_${index}`, 2, row, provinces));
  const wards = w.map((row, index) => createArea(`w_${index}`, 3, row, districts));
  const areas = [...provinces, ...districts, ...wards].map(place => foldPlace(place));
  return indexPlaces([...areas, ...foldDictionaryPlaces(areas)]);
}

export const precisionFromCode = (code: number): PlacePrecision =>
  code >= 3 ? 'ward' : code === 2 ? 'district' : 'province';

function createArea(id: string, level: 2 | 3, row: AreaRow, parents: readonly GeoPlace[]): GeoPlace {
  const [parentIndex, name, lat, lng, precision] = row;
  const parent = parents[parentIndex];
  return createPlace(
    {id, name, level, precision: precisionFromCode(precision), lat: lat / 10000, lng: lng / 10000},
    level === 2 ? name : parent?.districtName,
    parent?.provinceName,
  );
}

function createPlace(
  {id, name, level, precision, lat, lng}: Omit<GeoPlace, 'fullName' | 'districtName' | 'provinceName'>,
  districtName = '',
  provinceName = '',
): GeoPlace {
  let fullName = name;
  if (districtName && districtName !== name) fullName += `, ${districtName}`;
  if (provinceName && provinceName !== name && provinceName !== districtName) fullName += `, ${provinceName}`;
  const place: GeoPlace = {id, name, fullName, level, precision, lat, lng};
  if (districtName) place.districtName = districtName;
  if (provinceName) place.provinceName = provinceName;
  return place;
}

/** The places of the dictionary that have a position. */
function foldDictionaryPlaces(areas: readonly FoldedPlace[]): FoldedPlace[] {
  const bareNames = (level: PlaceLevel) =>
    new Set(areas.filter(({place}) => place.level === level).map(({normName}) => stripLeadingAdminWord(normName)));
  const [districts, wards] = [bareNames(2), bareNames(3)];
  const largeAreas = areas.filter(({place}) => place.level < 3);
  const {entries, byId} = getDefaultLocationDictionary();
  return entries.flatMap(({id, name, kind, parentId = '', lat, lng, aliases}) => {
    if (lat === undefined || lng === undefined) return [];
    const [level, precision] = KINDS.get(kind) ?? ([0, 'poi'] as const);
    const place = createPlace(
      {id: `cur_${id}`, name, level, precision, lat, lng},
      '',
      byId.get(parentId)?.name ?? (level === 1 ? name : ''),
    );
    const ownName = stripLeadingAdminWord(normalizeVnGeoText(name));
    // An area answers to no name that belongs to a smaller one: "ha long" is the district, not Quảng Ninh.
    const isTaken = (alias: string) => {
      const bare = stripLeadingAdminWord(alias);
      return bare !== ownName && ((level > 0 && wards.has(bare)) || (level === 1 && districts.has(bare)));
    };
    // Nor does a resort to that of a town far away: "bao loc" is none of Đà Lạt.
    const isFarTown = (alias: string) => {
      const namesakes = level > 0 ? [] : largeAreas.filter(({normName}) => normName === alias);
      const isFar = (town: GeoPlace) => town.level === 2 && haversineApproxKm(town, place) > NEAR_KM;
      return namesakes.length > 0 && namesakes.every(town => isFar(town.place));
    };
    return foldPlace(
      place,
      aliases.map(normalizeVnGeoText).filter(alias => !isTaken(alias) && !isFarTown(alias)),
    );
  });
}

const NEAR_KM = 30;

const KINDS = new Map<LocationEntry['kind'], readonly [PlaceLevel, PlacePrecision]>([
  ['province', [1, 'province']],
  ['city', [1, 'poi']],
  ['district', [2, 'district']],
]);

function indexPlaces(folded: readonly FoldedPlace[]): VnOldAddressAtlas {
  const allPlaces = folded.map(({place}) => place);
  const byId = new Map(allPlaces.map(place => [place.id, place]));
  const byKey = new Map<string, GeoPlace[]>();
  const registerKey = (place: GeoPlace, key: string) => {
    const places = byKey.get(key);
    if (!places) byKey.set(key, [place]);
    else if (places.at(-1) !== place) places.push(place);
  };
  for (const {place, normName, normFull, aliases} of [...folded].sort((a, b) => a.place.level - b.place.level)) {
    registerKey(place, normName);
    registerKey(place, normFull);
    for (const alias of aliases) registerKey(place, alias);
    const bare = withoutWrittenAdminWord(place.name);
    if (bare) registerKey(place, bare);
  }
  const atlas: VnOldAddressAtlas = {
    totalPlaces: allPlaces.length,
    allPlaces,
    getById: id => byId.get(id),
    resolveCandidates: (text, query) => resolveCandidates(byKey, text, query),
    searchPlaces: (text, query) => searchPlaces(atlas, folded, text, query),
    findPlacesInSpan: remember(lastFew<string, PlaceSpan[]>(), text => findPlacesInSpan(byKey, text)),
  };
  return atlas;
}

/** "Thành phố Huế" also answers to "hue"; empty for a name without such a word. */
function withoutWrittenAdminWord(name: string): string {
  const written = WRITTEN_ADMIN_WORD.exec(name);
  return written ? normalizeVnGeoText(name.slice(written[0].length)) : '';
}

const WRITTEN_ADMIN_WORD = /^(?:thành phố|tỉnh|quận|huyện|thị xã|phường|xã|thị trấn|t[pxt]\.?)\s+/i;

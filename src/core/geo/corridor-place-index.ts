import {type GeoPlace, getVnOldAddressAtlas, type PlaceSpan} from './address-atlas';
import type {CorridorPlace, RouteCorridor} from './corridor-geometry';
import {collectCorridorPlaces, stripCorridorPlacePrefix} from './corridor-places';
import {ADMIN_WORD, normalizeVnGeoText} from './geo-text';

/** The places beside a road by the names that offers call them. */
export interface CompiledCorridorPlaceIndex {
  /** By folded name; the words that a longer name begins with stand here too. */
  nodes: ReadonlyMap<string, NameNode>;
  /** How many names there are. */
  patternCount: number;
  /** The kind of the corridor place behind each found place. */
  kindById: ReadonlyMap<string, string>;
}

interface NameNode {
  /** None when it is only the beginning of a name. */
  places: GeoPlace[];
  areRoads: boolean;
}

const indexes = new WeakMap<RouteCorridor, {pinned: readonly CorridorPlace[]; index: CompiledCorridorPlaceIndex}>();

/** Built once for a corridor and the places that the driver pinned, however often these come in a new list. */
export function getCompiledCorridorPlaceIndex(
  corridor: RouteCorridor,
  pinned: readonly CorridorPlace[] = [],
): CompiledCorridorPlaceIndex {
  const last = indexes.get(corridor);
  if (last?.pinned.length === pinned.length && pinned.every((place, i) => place === last.pinned[i])) return last.index;
  const known = corridor.places?.length ? corridor.places : collectCorridorPlaces(corridor);
  const index = buildCompiledCorridorPlaceIndex(
    pinned.length > 0
      ? collectCorridorPlaces(corridor, {customPlaces: pinned, serverPlaces: known, bufferKm: 15})
      : known,
  );
  indexes.set(corridor, {pinned: [...pinned], index});
  return index;
}

export function buildCompiledCorridorPlaceIndex(places: readonly CorridorPlace[]): CompiledCorridorPlaceIndex {
  const nodes = new Map<string, NameNode>();
  const getNode = (words: string) => {
    const node = nodes.get(words) ?? {places: [], areRoads: true};
    nodes.set(words, node);
    return node;
  };
  const kindById = new Map<string, string>();
  for (const place of places) {
    const geoPlace = toGeoPlaceFromCorridorPlace(place);
    kindById.set(geoPlace.id, place.kind);
    for (const name of getNames(place)) {
      for (let end = name.indexOf(' '); end > 0; end = name.indexOf(' ', end + 1)) getNode(name.slice(0, end));
      const node = getNode(name);
      if (node.places.some(({id}) => id === geoPlace.id)) continue;
      node.places.push(geoPlace);
      node.areRoads &&= place.kind === 'road';
    }
  }
  const patternCount = [...nodes.values()].filter(node => node.places.length > 0).length;
  return {nodes, patternCount, kindById};
}

export function toGeoPlaceFromCorridorPlace({id, name, contextName = '', lat, lng}: CorridorPlace): GeoPlace {
  const areas = contextName
    .split(',')
    .map(area => area.trim())
    .filter(Boolean);
  const [districtName, provinceName] = [areas[0], areas.at(-1)];
  return {
    id: `cpl_${id}`,
    name,
    fullName: areas.length > 0 ? `${name} (${contextName})` : name,
    ...(districtName && {districtName}),
    ...(provinceName && {provinceName}),
    level: 0,
    precision: 'poi',
    lat,
    lng,
  };
}

/** All that the place may be called, also without words like "cau" or "duong". */
function getNames(place: CorridorPlace): string[] {
  return [place.name, ...(place.aliases ?? [])].map(normalizeVnGeoText).flatMap(name => {
    const bareName = stripCorridorPlacePrefix(name);
    return [
      ...(isTelling(name, place, false) ? [name] : []),
      ...(bareName !== name && isTelling(bareName, place, true) ? [bareName] : []),
    ];
  });
}

/** Whether offers with this name mean the place. What the driver pinned always counts. */
function isTelling(name: string, {id, kind}: CorridorPlace, isBare: boolean): boolean {
  if (name.length < 2) return false;
  if (kind === 'custom') return true;
  if (isEveryday(name)) return false;
  if (!RESERVED_HUB_NAMES.has(name) && !getAdminLevel12Keys().has(name)) return true;
  const isRoadNamedAfterIt = kind === 'road' && stripCorridorPlacePrefix(name) === name;
  return id.startsWith('fl_') && !isBare && !isRoadNamedAfterIt;
}

const isEveryday = (name: string) =>
  NUMBERS.test(name) ||
  HOUSE_NUMBER.test(name) ||
  (name.includes(' ') ? GENERIC_FACILITY_PHRASES.has(name) : name.length < 6 || SINGLE_WORD_STOPLIST.has(name));

const NUMBERS = /^\d+(?: \d+)*$/;
const HOUSE_NUMBER =
  /^(?:so|ngach|hem|kiet|to|lo|ap|tang|nha|cau|cong|cua|(?:duong|pho|ngo|khu|xom|thon)(?: so)?) \d+$/;

const listed = (...lines: string[]): ReadonlySet<string> => new Set(lines.flatMap(line => line.split(', ')));

export const SINGLE_WORD_STOPLIST = listed(
  'center, centre, clinic, coffee, garden, hospital, island, market, office, parking, school, station, street, truong',
);

export const GENERIC_FACILITY_PHRASES = listed(
  'bai do xe, ben xe, buu dien, cay xang, cong an, cong chao, cong vien, khach san, ngan hang, nghia trang, nha hang',
  'nha nghi, nha tho, nha van hoa, quan ca phe, san bong, tram thu phi, tram xang, tram y te, trung tam',
  'truong mam non, truong thcs, truong thpt, truong tieu hoc, ubnd phuong, ubnd thi tran, ubnd xa, uy ban nhan dan',
);

/** Known all over the country, as provinces and districts are. */
export const RESERVED_HUB_NAMES = listed(
  'bach mai, cat bi, dai thanh, den lu, ecopark, giap bat, linh dam, my dinh, noi bai, nuoc ngam, ocean park',
  'royal city, smart city, tan son nhat, thanh ha, time city, times city, van quan, viet duc',
);

let adminKeys: ReadonlySet<string> | undefined;

/** The folded names of all provinces and districts, without the word for what they are. */
export function getAdminLevel12Keys(): ReadonlySet<string> {
  adminKeys ??= new Set(
    getVnOldAddressAtlas()
      .allPlaces.filter(({level}) => level === 1 || level === 2)
      .map(({name}) => normalizeVnGeoText(name).replace(ADMIN_WORD, ''))
      .filter(key => key.length >= 2),
  );
  return adminKeys;
}

/** The places that a text names, from left to right; of names that overlap the first, then the longest. */
export function findCorridorIndexedPlacesInSpan(
  text: string,
  index: CompiledCorridorPlaceIndex,
  allowGenericRoads: boolean,
): PlaceSpan[] {
  const words = normalizeVnGeoText(text).split(' ');
  const spans: PlaceSpan[] = [];
  for (let start = 0; start < words.length; ) {
    const span = findLongestAt(index, words, start, allowGenericRoads);
    if (span) spans.push(span);
    start = span?.endIdx ?? start + 1;
  }
  return spans;
}

function findLongestAt(
  {nodes}: CompiledCorridorPlaceIndex,
  words: readonly string[],
  startIdx: number,
  allowGenericRoads: boolean,
): PlaceSpan | undefined {
  let longest: PlaceSpan | undefined;
  for (let endIdx = startIdx + 1; endIdx <= words.length; endIdx++) {
    const matchedText = words.slice(startIdx, endIdx).join(' ');
    const node = nodes.get(matchedText);
    if (!node) break;
    const {places: candidates, areRoads} = node;
    if (candidates.length === 0) continue;
    if (areRoads && !isRoadMeant(matchedText, words[startIdx - 1], allowGenericRoads)) continue;
    longest = {matchedText, startIdx, endIdx, candidates};
  }
  return longest;
}

/** Roads bear dates and names that stand in every town: these need a word like "duong". */
function isRoadMeant(name: string, wordBefore = '', allowGeneric: boolean): boolean {
  if (ROAD_TYPE_WORDS.has(wordBefore) || stripCorridorPlacePrefix(name) !== name) return true;
  return name.length >= 4 && !NUMBERS.test(name) && (allowGeneric || !GENERIC_PLACE_NAMES.has(name));
}

export const ROAD_TYPE_WORDS = listed('duong, pho, d, ql, tl, dt, ct, cao');

export const GENERIC_PLACE_NAMES = listed(
  'binh minh, tien phong, doc lap, thong nhat, hoa binh, thanh cong, tu do, chien thang, cach mang, giai phong',
  'quang trung, hung vuong, dong tam, tan tien, an binh',
);

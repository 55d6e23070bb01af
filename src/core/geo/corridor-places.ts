import {clamp} from '../../base/guards';
import {type CorridorPlace, projectPointOntoCorridor, type RouteCorridor} from './corridor-geometry';
import {ADMIN_WORD, normalizeVnGeoText} from './geo-text';
import {getVnFolkLandmarks} from './landmarks';

interface CorridorPlaceSources {
  /** Pinned by the driver: their names win. */
  customPlaces?: readonly CorridorPlace[] | undefined;
  serverPlaces?: readonly CorridorPlace[] | undefined;
  /** How far from the road a place may lie: 4 to 35. */
  bufferKm?: number | undefined;
}

/** The named places beside the road, in the order in which the driver comes by. */
export function collectCorridorPlaces(
  corridor: RouteCorridor,
  {customPlaces = [], serverPlaces = [], bufferKm = 12}: CorridorPlaceSources = {},
): CorridorPlace[] {
  const maxLateralKm = clamp(4, 35)(bufferKm);
  const groups = new Map<string, Sighting[]>();
  for (const [rank, places] of [customPlaces, serverPlaces, getVnFolkLandmarks()].entries()) {
    for (const place of places) {
      const {kmAlongRoute, lateralDistanceKm} = projectPointOntoCorridor(place, corridor);
      if (!(lateralDistanceKm <= maxLateralKm)) continue; // NaN, for a place without a position, is not near.
      const name = stripCorridorPlacePrefix(normalizeVnGeoText(place.name));
      if (name.length < 2) continue;
      const key = `${name}||${getAreaKey(place)}`;
      const group = groups.get(key);
      const sighting = {place, rank, km: kmAlongRoute, lateralKm: lateralDistanceKm};
      if (group) group.push(sighting);
      else groups.set(key, [sighting]);
    }
  }
  return [...groups.values()].flatMap(mergeSightings).sort((a, b) => a.kmAlongRoute - b.kmAlongRoute);
}

/** One source's word on a place. */
interface Sighting {
  place: CorridorPlace;
  /** How far its source is trusted; 0 is the most. */
  rank: number;
  km: number;
  lateralKm: number;
}

/** What tells namesakes apart: the areas that they lie in, else a grid of some 15 km. */
function getAreaKey({contextName = '', lat, lng}: CorridorPlace): string {
  const areas = contextName.split(',').map(area => normalizeVnGeoText(area).replace(ADMIN_WORD, '').trim());
  return areas.filter(Boolean).join(' ') || `cell_${Math.floor(lat / 0.14)}_${Math.floor(lng / 0.14)}`;
}

/** All that bear one name become one place in their middle; those along a longer stretch become two. */
function mergeSightings(group: readonly Sighting[]) {
  const sightings = [...group].sort((a, b) => a.km - b.km);
  const {id, name, contextName, kind} = sightings.reduce((best, next) =>
    (next.rank - best.rank || next.lateralKm - best.lateralKm) < 0 ? next : best,
  ).place;
  const aliases = new Map<string, string>();
  for (const alias of sightings.flatMap(({place}) => place.aliases ?? [])) {
    const folded = normalizeVnGeoText(alias);
    if (folded.length >= 2 && !aliases.has(folded)) aliases.set(folded, alias);
  }
  const count = sightings.length;
  const stretchKm = (sightings.at(-1)?.km ?? 0) - (sightings[0]?.km ?? 0);
  const spots = stretchKm > 8 ? [Math.floor(count / 4), Math.floor((count * 3) / 4)] : [Math.floor(count / 2)];
  return sightings
    .filter((_, index) => spots.includes(index))
    .map(({place: {lat, lng}, km}, index) => ({
      id: index === 0 ? id : `${id}_r2`,
      name,
      ...(contextName && {contextName}),
      kind,
      lat,
      lng,
      kmAlongRoute: km,
      ...(aliases.size > 0 && {aliases: [...aliases.values()].slice(0, 10)}),
    }));
}

/** "duong lang hoa lac" becomes "hoa lac". What would be too short by itself keeps its word: "cho moi". */
export function stripCorridorPlacePrefix(text: string): string {
  let name = text.trim();
  for (let round = 0; round < 3; round++) {
    const rest = name.replace(PLACE_TYPE, '');
    if (rest === name || !(rest.includes(' ') || rest.length >= 5)) break;
    name = rest;
  }
  return name;
}

/** Folded; of two that fit, the first counts. */
export const PLACE_TYPE_PREFIXES: readonly string[] = [
  'khu cong nghiep|tram thu phi|khu do thi|benh vien|vong xoay|nut giao|san bay|ben xe|nga tu|nga 4|nga ba|nga 3',
  'duong|thon|lang|xom|pho|cau|cho|kcn|kdt|ban|khu|ap|to|bv|bx|sb|d|p',
].flatMap(line => line.split('|'));

const PLACE_TYPE = new RegExp(`^(?:${PLACE_TYPE_PREFIXES.join('|')}) +`);

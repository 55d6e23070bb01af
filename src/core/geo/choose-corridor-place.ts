import type {GeoPlace} from './address-atlas';
import {type AreaKeys, getAreaKeys, hasWholeWordPhrase} from './admin-keys';
import {
  type CorridorProjection,
  type CorridorSide,
  projectPointOntoCorridor,
  type RouteCorridor,
  resolveEffectiveCorridorWidth,
} from './corridor-geometry';
import {stripCorridorPlacePrefix} from './corridor-places';
import {haversineDistanceKm} from './geo-math';
import {normalizeVnGeoText} from './geo-text';
import {CONTEXT_VN_ABBREVIATIONS} from './geo-words';
import {getPlaceKeys} from './place-keys';

export interface CorridorCandidateChoice {
  place: GeoPlace;
  projection: CorridorProjection;
  /** Another place on the road is nearly as likely. */
  ambiguous: boolean;
  /** A namesake in another province is nearly as likely, and the text names neither province. */
  multiProvinceDuplicate: boolean;
  /** The text names the province or the district. */
  explicitContextMatched: boolean;
}

/** Which of the places is meant: rather one on the road, ahead of the reference and in an area that the text names. */
export function disambiguateCandidateOnCorridor(
  candidates: readonly GeoPlace[],
  corridor: RouteCorridor,
  referenceKm: number,
  widthKm: number,
  preferAhead: boolean,
  side: CorridorSide = 'pickup',
  contextText: string | null = '',
): CorridorCandidateChoice | null {
  const context = writeOut(contextText ?? '');
  const rated = candidates.map(place => {
    const projection = projectPointOntoCorridor(place, corridor);
    const isOnCorridor = liesAlong(corridor, projection, widthKm, side);
    const contextPoints = rateContext(place, context);
    const points =
      (isOnCorridor ? 200 : 0) +
      contextPoints +
      (preferAhead ? rateAhead(projection, referenceKm, side) : 0) +
      BY_LEVEL[place.level] -
      projection.lateralDistanceKm * (isOnCorridor ? 3.5 : 1.5);
    return {place, projection, points, isOnCorridor, isNamed: contextPoints > 0, areas: getAreaKeys(place)};
  });
  const [best, ...others] = rated.sort((a, b) => b.points - a.points);
  if (!best) return null;

  const rivals = others.filter(({place, isOnCorridor}) => isOnCorridor && haversineDistanceKm(place, best.place) > 8);
  const multiProvinceDuplicate = !best.isNamed && rivals.some(({areas}) => lieInTwoProvinces(areas, best.areas));
  return {
    place: best.place,
    projection: best.projection,
    ambiguous: multiProvinceDuplicate || rivals.some(({points}) => best.points - points < 28),
    multiProvinceDuplicate,
    explicitContextMatched: best.isNamed,
  };
}

/** Whether the pickup may as well be a namesake that the car has passed. */
export function mayBePassed(
  {place, explicitContextMatched}: CorridorCandidateChoice,
  candidates: readonly GeoPlace[],
  corridor: RouteCorridor,
  carKm: number,
  widthKm: number,
  contextText: string | null,
): boolean {
  const context = writeOut(contextText ?? '');
  return candidates.some(other => {
    if (other === place || rateContext(other, context) > 0 !== explicitContextMatched) return false;
    const projection = projectPointOntoCorridor(other, corridor);
    return projection.kmAlongRoute < carKm - PASSED_KM && liesAlong(corridor, projection, widthKm, 'pickup');
  });
}

const PASSED_KM = 1;

function liesAlong(
  {totalKm}: RouteCorridor,
  {kmAlongRoute, lateralDistanceKm}: CorridorProjection,
  widthKm: number,
  side: CorridorSide,
): boolean {
  const width = resolveEffectiveCorridorWidth(widthKm, kmAlongRoute, totalKm, side);
  return lateralDistanceKm <= Math.max(widthKm + 2, width);
}

/** By level. */
const BY_LEVEL = [22, 18, 14, 6] as const;

const writeOut = (text: string) =>
  normalizeVnGeoText(text)
    .split(' ')
    .map(word => CONTEXT_VN_ABBREVIATIONS.get(word) ?? word)
    .join(' ');

/** For the province and the district, unless these words only name the place itself. */
function rateContext(place: GeoPlace, context: string): number {
  const {province, district} = getAreaKeys(place);
  const name = stripCorridorPlacePrefix(getPlaceKeys(place).name);
  const isNamed = (area: string) => area !== name && hasWholeWordPhrase(context, area);
  return (isNamed(province) ? 140 : 0) + (district !== province && isNamed(district) ? 110 : 0);
}

/** A pickup had better be near, a drop-off far along the road. */
function rateAhead({kmAlongRoute, progressRatio}: CorridorProjection, referenceKm: number, side: CorridorSide): number {
  const aheadKm = kmAlongRoute - referenceKm;
  if (aheadKm < -2) return 0;
  if (side === 'dropoff') return 60 + 45 * progressRatio;
  return aheadKm <= 15 ? 120 - 2.5 * Math.max(0, aheadKm) : Math.max(20, 82.5 - 0.7 * (aheadKm - 15));
}

const lieInTwoProvinces = (a: AreaKeys, b: AreaKeys) =>
  a.province !== '' && b.province !== '' && a.province !== b.province;

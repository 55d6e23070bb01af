import {projectPointOntoCorridor, type RouteCorridor} from '../../core/geo/corridor-geometry';
import {type GeoPoint, round1} from '../../core/geo/geo-math';

export interface LiveCorridorProgress {
  traveledKm: number;
  remainingKm: number;
  totalKm: number;
}

/** How far along its road the car is; at the start, as long as nobody knows where it is. */
export function measureProgress(corridor: RouteCorridor, position: GeoPoint | null): LiveCorridorProgress {
  const {kmAlongRoute} = projectPointOntoCorridor(position ?? corridor.origin, corridor);
  const traveledKm = round1(kmAlongRoute);
  const totalKm = Math.max(0.1, corridor.totalKm);
  return {traveledKm, remainingKm: Math.max(0, round1(totalKm - traveledKm)), totalKm};
}

export const describeProgress = ({traveledKm, totalKm, remainingKm}: LiveCorridorProgress): string =>
  `Đã đi ${traveledKm}/${totalKm} km · Còn ${remainingKm} km`;

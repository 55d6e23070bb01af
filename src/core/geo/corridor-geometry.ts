import {clamp, finite} from '../../base/guards';
import {computeBearingDeg, type GeoPoint, haversineDistanceKm, round2} from './geo-math';
import {findNearestSpot} from './nearest-leg';

/** The road that the driver is driving: a line with the way along it, and the places beside it. */
export interface RouteCorridor {
  id: string;
  originName: string;
  destName: string;
  origin: GeoPoint;
  dest: GeoPoint;
  points: GeoPoint[];
  /** One for each point, from the origin. */
  cumulativeKm: number[];
  totalKm: number;
  /** Null when a stored corridor does not tell it. */
  estimatedDurationMin: number | null;
  source: CorridorSource;
  createdAtMs: number;
  viaSummary?: string;
  motorwaySegments?: MotorwaySegment[];
  places?: CorridorPlace[];
}

export type CorridorSource = 'osrm-server' | 'osrm-public' | 'offline-straight';

export interface MotorwaySegment {
  startKm: number;
  endKm: number;
  name?: string;
}

export interface CorridorPlace {
  id: string;
  name: string;
  /** Where it lies, from the smaller area to the province. */
  contextName?: string;
  kind: string;
  lat: number;
  lng: number;
  kmAlongRoute?: number;
  aliases?: string[];
}

/** A place that the driver pinned. */
export interface CustomCorridorPlace extends CorridorPlace {
  createdAtMs: number;
}

/** Where along a corridor a point lies. */
export interface CorridorProjection {
  kmAlongRoute: number;
  /** How far off the line. */
  lateralDistanceKm: number;
  /** From 0 at the origin to 1. */
  progressRatio: number;
  /** The nearest leg, counted by its first point. */
  segmentIndex: number;
  segmentBearingDeg: number;
  projectedPoint: GeoPoint;
}

export function projectPointOntoCorridor(point: GeoPoint, corridor: RouteCorridor): CorridorProjection {
  const {origin, dest, points, cumulativeKm, totalKm} = corridor;
  const nearest = findNearestSpot(point, points);
  if (!nearest) {
    const projectedPoint = points[0] ?? origin;
    return {
      kmAlongRoute: 0,
      lateralDistanceKm: haversineDistanceKm(point, projectedPoint),
      progressRatio: 0,
      segmentIndex: 0,
      segmentBearingDeg: computeBearingDeg(origin, dest),
      projectedPoint,
    };
  }
  const {index, along, squaredKm} = nearest;
  const [start = origin, end = dest] = points.slice(index, index + 2);
  const startKm = cumulativeKm[index] ?? 0;
  const km = startKm + ((cumulativeKm[index + 1] ?? startKm) - startKm) * along;
  return {
    kmAlongRoute: round2(km),
    lateralDistanceKm: round2(Math.sqrt(squaredKm)),
    progressRatio: totalKm > 0 ? clamp(0, 1)(km / totalKm) : 0,
    segmentIndex: index,
    segmentBearingDeg: computeBearingDeg(start, end),
    projectedPoint: {lat: start.lat + (end.lat - start.lat) * along, lng: start.lng + (end.lng - start.lng) * along},
  };
}

/** A little before and behind a stretch counts as on it. */
export function isVehicleOnMotorwaySegment(
  {motorwaySegments = []}: RouteCorridor,
  kmAlongRoute: number,
  toleranceKm = 0.25,
): {onMotorway: boolean; segmentName?: string} {
  const tolerance = Math.max(0, toleranceKm);
  const segment = motorwaySegments.find(
    ({startKm, endKm}) => startKm - tolerance <= kmAlongRoute && kmAlongRoute <= endKm + tolerance,
  );
  return {onMotorway: segment !== undefined, ...(segment?.name && {segmentName: segment.name})};
}

export type CorridorSide = 'pickup' | 'dropoff';

/** Wider near the two ends, since customers there live all over the town and not along the road. */
export function resolveEffectiveCorridorWidth(
  widthKm: number,
  kmAlongRoute: number,
  totalKm: number,
  side: CorridorSide,
  terminalBonusKm?: number,
): number {
  const width = side === 'pickup' ? widthKm : widthKm + 2;
  if (!isNearEnd(kmAlongRoute, totalKm, side)) return width;
  return Math.max(width, widthKm + (finite(terminalBonusKm) ?? (widthKm < 5 ? 0 : Math.min(4, 10 - widthKm))));
}

/** Where customers are picked up the road begins, and where they get off it ends. */
export function isNearEnd(kmAlongRoute: number, totalKm: number, side: CorridorSide): boolean {
  const kmFromEnd = side === 'pickup' ? kmAlongRoute : totalKm - kmAlongRoute;
  return totalKm > 0 && kmFromEnd <= Math.min(15, totalKm / 4);
}

/*
 * Turns two ends and perhaps a router's line into a corridor with the distance along it. The
 * points are settled first, then measured, then the distances are stretched to the length of the
 * road. Places are collected last, because that step is handed the corridor with its stretched
 * distances.
 */
import {clamp, positive, text} from '../../base/guards';
import type {CorridorPlace, CorridorSource, MotorwaySegment, RouteCorridor} from './corridor-geometry';
import {collectCorridorPlaces} from './corridor-places';
import {type GeoPoint, haversineDistanceKm, round1} from './geo-math';

export interface RouteCorridorInput {
  id?: string | undefined;
  originName: string;
  destName: string;
  origin: GeoPoint;
  dest: GeoPoint;
  /** The way that a router found; without it the corridor is a straight line. */
  polyline?: readonly GeoPoint[] | undefined;
  /** The length of the road, if the router tells it. */
  totalKmOverride?: number | null | undefined;
  /**
   * Rounded to whole minutes; without it the time follows from the length of the road and is at
   * least 5 minutes.
   */
  estimatedDurationMin?: number | null | undefined;
  /** The main roads. */
  viaSummary?: string | undefined;
  source?: CorridorSource | undefined;
  createdAtMs?: number | undefined;
  motorwaySegments?: readonly MotorwaySegment[] | undefined;
  /** Those that the server knows. */
  places?: readonly CorridorPlace[] | undefined;
  customPlaces?: readonly CorridorPlace[] | undefined;
  placeBufferKm?: number | undefined;
}

export function buildRouteCorridor(input: RouteCorridorInput): RouteCorridor {
  const {origin, dest, createdAtMs = Date.now()} = input;
  // Points without finite coordinates are dropped; if fewer than two remain, the line is drawn
  // straight from origin to dest.
  const route = input.polyline?.filter(({lat, lng}) => Number.isFinite(lat) && Number.isFinite(lng)) ?? [];
  const isRouted = route.length > 1;
  const points = isRouted ? route : drawStraightLine(origin, dest);
  const source = input.source ?? (isRouted ? 'osrm-server' : 'offline-straight');

  const drawnKm = measureLine(points);
  const drawnTotalKm = drawnKm.at(-1) ?? 0;
  // A line of 0.05 km or less ignores the given length: stretching 0.04 km to 9 would multiply
  // every distance by 225, and a line of no length would divide by zero.
  const roadKm = drawnTotalKm > 0.05 ? positive(input.totalKmOverride) : undefined;
  // A line whose source is given as 'offline-straight' is lengthened even if it came as a
  // polyline.
  const bends = isRouted && source !== 'offline-straight' ? 1 : ROAD_BENDS;
  // A given length replaces the usual bends and is not added to them: 20 km for a straight 12 km
  // scales by 1.67, not by 1.22 as well.
  const scale = roadKm ? roadKm / drawnTotalKm : bends;
  const totalKm = roadKm ?? drawnTotalKm * bends;

  const viaSummary = readText(input.viaSummary);
  const motorwaySegments = readMotorwaySegments(input.motorwaySegments);
  const corridor: RouteCorridor = {
    id: input.id ?? `corr_${createdAtMs}`,
    originName: input.originName.trim(),
    destName: input.destName.trim(),
    origin,
    dest,
    points,
    cumulativeKm: drawnKm.map(km => km * scale),
    totalKm: round1(totalKm),
    estimatedDurationMin: Math.round(
      positive(input.estimatedDurationMin) ?? Math.max(5, (totalKm / USUAL_SPEED_KMH) * 60),
    ),
    source,
    createdAtMs,
    ...(viaSummary && {viaSummary}),
    ...(motorwaySegments.length > 0 && {motorwaySegments}),
  };
  const places = collectCorridorPlaces(corridor, {
    customPlaces: input.customPlaces,
    serverPlaces: input.places,
    bufferKm: input.placeBufferKm,
  });
  // The field is left out when there are no places, as viaSummary and motorwaySegments are.
  return places.length > 0 ? {...corridor, places} : corridor;
}

/** How much longer a road is than the straight line between its ends. */
const ROAD_BENDS = 1.22;
const USUAL_SPEED_KMH = 55;
const readText = text();

/** A point every 5 km or so. */
function drawStraightLine(origin: GeoPoint, dest: GeoPoint): GeoPoint[] {
  // Two ends at the same spot still give 3 points. Beyond 400 km the cap of 80 steps spreads the
  // points: 500 km has one every 6.25 km.
  const steps = clamp(2, 80)(Math.ceil(haversineDistanceKm(origin, dest) / 5));
  return Array.from({length: steps + 1}, (_, step) => ({
    lat: origin.lat + ((dest.lat - origin.lat) * step) / steps,
    lng: origin.lng + ((dest.lng - origin.lng) * step) / steps,
  }));
}

/** The way from the first point to each. */
function measureLine(points: readonly GeoPoint[]): number[] {
  // The first point is measured against itself, so the list starts at 0 and has one entry for each
  // point.
  let km = 0;
  return points.map((point, index) => {
    km += haversineDistanceKm(points[index - 1] ?? point, point);
    return km;
  });
}

/**
 * Segments are not scaled, so they must come in kilometres of the finished corridor. A NaN at
 * either end fails the comparisons and drops the segment.
 */
const readMotorwaySegments = (segments: readonly MotorwaySegment[] = []): MotorwaySegment[] =>
  segments
    .filter(({startKm, endKm}) => startKm >= 0 && endKm > startKm && endKm < Infinity)
    .map(({startKm, endKm, name}) => {
      const givenName = readText(name);
      return {startKm: round1(startKm), endKm: round1(endKm), ...(givenName && {name: givenName})};
    });

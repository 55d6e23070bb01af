import {finite, positive, text, within} from '../../base/guards';
import {angularDiffDeg, computeBearingDeg, type GeoPoint, haversineApproxKm, round1} from './geo-math';

/** A spot on the road that drivers are warned of: a camera, a speed limit, a toll station, a jam … */
export interface RoadgraphZone {
  id: string;
  kind: string;
  name: string;
  roadName: string;
  province?: string;
  lat: number;
  lng: number;
  speedLimitKmh: number | null;
  radiusM: number;
  verified: boolean;
  /** Where the traffic goes that it concerns. */
  bearingDeg?: number | null;
  /** Concerns the oncoming traffic too, unless false. */
  bidirectional?: boolean;
  aheadWarnM?: number;
  roadClass?: string;
  source?: string;
  /** By how many drivers, as still there or gone. */
  confirmedCount?: number;
  dismissCount?: number;
  /** Null or absent: never. */
  expiresAtMs?: number | null;
}

/** A zone as seen from the moving car. */
export interface NearbyRoadgraphZone extends RoadgraphZone {
  distanceM: number;
  bearingToZone: number;
  /** How far the car's heading is off the zone; null where the heading is not known. */
  headingDeltaDeg: number | null;
  /** How far the car's heading is off that of the traffic which the zone concerns. */
  roadBearingDeltaDeg: number | null;
  isAhead: boolean;
  etaSeconds: number | null;
}

export interface RoadgraphEvaluation {
  count: number;
  totalDatabaseCount: number;
  /** Of the road that the car is on, by the nearest sign. */
  currentRoadSpeedLimit: number | null;
  currentRoadName: string | null;
  /** What lies ahead first, then by distance. */
  zones: NearbyRoadgraphZone[];
}

export const MAX_OFF_HEADING_DEG = 65;
export const MAX_SIGN_DISTANCE_M = 2500;

/** A heading of -1 is not known: then every zone counts as ahead. */
export function computeOfflineNearbyZones(
  zones: readonly RoadgraphZone[],
  lat: number,
  lng: number,
  headingDeg = -1,
  speedKmh = 0,
  radiusM = 15_000,
  nowMs = Date.now(),
  judge: RoadJudge = judgeDirection,
): RoadgraphEvaluation {
  const now = finite(nowMs) ?? Date.now();
  const radius = positive(radiusM) ?? 15_000;
  const car = {lat, lng, heading: within(0)(headingDeg), speedKmh: within(0)(speedKmh) ?? 0};
  const live = zones.filter(zone => isLiveZone(zone, now));
  const near = live.flatMap(zone => {
    const meters = 1000 * haversineApproxKm(car, zone);
    return meters <= radius ? lookAt(car, zone, meters) : []; // nothing without a valid place of the car
  });
  const concerns = judge(near);
  const seen = near.map(spot => seeFrom(car, spot, concerns(spot)));
  const [sign] = seen
    .filter(isSpeedSign)
    .sort((a, b) => Number(b.concernsCar === 'yes') - Number(a.concernsCar === 'yes') || a.meters - b.meters);
  return {
    count: near.length,
    totalDatabaseCount: live.length,
    currentRoadSpeedLimit: sign?.zone.speedLimitKmh ?? null,
    currentRoadName: text()(sign?.zone.roadName) ?? null,
    zones: seen
      .map(({zone}) => zone)
      .sort((a, b) => Number(b.isAhead) - Number(a.isAhead) || a.distanceM - b.distanceM),
  };
}

export const computeHaversineMeters = (lat1: number, lng1: number, lat2: number, lng2: number) =>
  1000 * haversineApproxKm({lat: lat1, lng: lng1}, {lat: lat2, lng: lng2});

export const isLiveZone = ({expiresAtMs}: RoadgraphZone, nowMs: number) => (expiresAtMs ?? Infinity) > nowMs;

interface Car extends GeoPoint {
  heading: number | undefined;
  speedKmh: number;
}

/** A zone within reach. */
export interface Spot {
  zone: RoadgraphZone;
  meters: number;
  bearingToZone: number;
  /** Between the car's heading and the zone's road. Null where either is not known. */
  offRoad: number | null;
}

/** Whether a zone concerns the car. The limit of a sign that only may do so counts where there is no other. */
export type RoadJudge = (near: readonly Spot[]) => (spot: Spot) => 'yes' | 'perhaps' | 'no';

/** All but what is for the oncoming traffic. */
const judgeDirection: RoadJudge =
  () =>
  ({zone, offRoad}) =>
    offRoad === null || zone.bidirectional !== false || offRoad <= MAX_OFF_HEADING_DEG ? 'yes' : 'no';

function lookAt(car: Car, zone: RoadgraphZone, meters: number): Spot {
  const offTraffic = angleBetween(car.heading, finite(zone.bearingDeg));
  const isTwoWay = zone.bidirectional !== false;
  return {
    zone,
    meters,
    bearingToZone: computeBearingDeg(car, zone),
    offRoad: offTraffic !== null && isTwoWay ? Math.min(offTraffic, 180 - offTraffic) : offTraffic,
  };
}

interface SeenZone {
  zone: NearbyRoadgraphZone;
  meters: number;
  concernsCar: ReturnType<ReturnType<RoadJudge>>;
}

function seeFrom(car: Car, {zone, meters, bearingToZone, offRoad}: Spot, concernsCar: SeenZone['concernsCar']) {
  const offZone = angleBetween(car.heading, bearingToZone);
  const isAhead = concernsCar !== 'no' && (offZone === null || offZone <= MAX_OFF_HEADING_DEG || meters < 1);
  return {
    // Spreading the zone takes many times as long, and this runs for every zone while the car drives.
    zone: Object.assign({}, zone, {
      distanceM: Math.round(meters),
      bearingToZone: round1(bearingToZone),
      headingDeltaDeg: offZone && round1(offZone),
      roadBearingDeltaDeg: offRoad && round1(offRoad),
      isAhead,
      etaSeconds: isAhead && car.speedKmh >= 5 ? round1(meters / (car.speedKmh / 3.6)) : null,
    }),
    meters,
    concernsCar,
  };
}

const angleBetween = (a: number | undefined, b: number | undefined) =>
  a === undefined || b === undefined ? null : angularDiffDeg(a, b);

/** A sign just behind the car still holds. */
const isSpeedSign = ({zone, meters, concernsCar}: SeenZone) =>
  concernsCar !== 'no' &&
  meters <= MAX_SIGN_DISTANCE_M &&
  zone.kind === 'speed_limit' &&
  (zone.verified || (zone.confirmedCount ?? 0) >= 2) &&
  positive(zone.speedLimitKmh) !== undefined;

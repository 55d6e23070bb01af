import {finite} from '../../base/guards';
import {angularDiffDeg} from './geo-math';
import {
  computeOfflineNearbyZones,
  MAX_OFF_HEADING_DEG,
  MAX_SIGN_DISTANCE_M,
  type RoadJudge,
  type Spot,
} from './nearby-zones';

type Look = Parameters<typeof computeOfflineNearbyZones>;

/** The zones around the car. What stands on a road that crosses its own, or runs beside it, doesn't concern it. */
export const evaluateOwnRoad = (...[zones, lat, lng, headingDeg, speedKmh, radiusM, nowMs]: Look) =>
  computeOfflineNearbyZones(zones, lat, lng, headingDeg, speedKmh, radiusM, nowMs, judgeRoad);

const judgeRoad: RoadJudge = near => {
  const roadsBeside: ReadonlySet<string> = new Set(near.filter(isBeside).map(({zone}) => zone.roadName));
  return spot => {
    if (!isOnRoad(spot, roadsBeside)) return 'no';
    return roadsBeside.has(spot.zone.roadName) ? 'perhaps' : 'yes';
  };
};

/** So far from the car its own road may still have signs. */
const ROAD_WIDTH_M = 40;
/** By so much the bearing of a sign may be wrong. */
const INEXACT_DEG = 3;

/** A speed sign whose road passes the car at a distance, and there is no bend on the way that would explain it. */
const isBeside = (spot: Spot): boolean =>
  spot.zone.kind === 'speed_limit' &&
  spot.meters <= MAX_SIGN_DISTANCE_M &&
  spot.offRoad !== null &&
  measureOffLine(spot) > ROAD_WIDTH_M + spot.meters * sine(Math.min(90, spot.offRoad + INEXACT_DEG));

/** Of a road that is known to run beside, no bend brings a sign over. The car's own may have the same name, though. */
function isOnRoad(spot: Spot, roadsBeside: ReadonlySet<string>): boolean {
  const {zone, meters, offRoad} = spot;
  if (offRoad === null) return true;
  if (offRoad > MAX_OFF_HEADING_DEG || isBeside(spot)) return false;
  if (zone.kind !== 'speed_limit' || !roadsBeside.has(zone.roadName)) return true;
  return measureOffLine(spot) + (meters * sine(offRoad)) / 2 <= ROAD_WIDTH_M;
}

/** How far from the car the road would pass, were it straight. */
function measureOffLine({zone, meters, bearingToZone}: Spot): number {
  const roadBearing = finite(zone.bearingDeg);
  return roadBearing === undefined ? 0 : meters * sine(angularDiffDeg(bearingToZone, roadBearing));
}

const sine = (degrees: number) => Math.sin((degrees * Math.PI) / 180);

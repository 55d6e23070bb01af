import {msPassed} from '../../base/ms-passed';
import type {RouteCorridor} from '../../core/geo/corridor-geometry';
import {MINUTE_MS} from '../../core/pickup-time';

const ARRIVED_KM = 2;
/** Farther than anybody turns back for a customer. */
const TURNED_BACK_KM = 5;
/** So far the car has to be followed into the end of the road. */
const SEEN_KM = 1;

/** No car is faster, and a GPS that jumps is not believed until it has been at it for a minute. */
const MAX_KM_PER_MS = 180 / 3_600_000;
const INEXACT_KM = 0.3;
const LOST_MS = 60_000;

/** Whether the driver has come to the end of his road, or is on his way back: then all others lie behind him. */
export function createRoadEnd() {
  let road: RouteCorridor | undefined;
  /** The kilometre where the car was last, and those since it is followed without a gap. */
  let [lastKm, firstKm, farthestKm, atMs] = [0, 0, 0, 0];

  return (corridor: RouteCorridor, km: number, now: number): boolean => {
    const passedMs = msPassed(atMs, now);
    if (corridor !== road || passedMs > LOST_MS) [road, firstKm, farthestKm] = [corridor, km, km];
    else if (Math.abs(km - lastKm) > INEXACT_KM + passedMs * MAX_KM_PER_MS) return false;
    [lastKm, farthestKm, atMs] = [km, Math.max(farthestKm, km), now];
    const hasArrived = km >= corridor.totalKm - ARRIVED_KM && Math.abs(km - firstKm) >= SEEN_KM;
    return hasArrived || km <= farthestKm - TURNED_BACK_KM;
  };
}

/**
 * Whether the driver has left his road before its end, as his car has stood for so long. At its beginning he waits for
 * customers: there only a night ends it.
 */
export const hasLeftRoad = (movedAtMs: number, km: number, now: number, longStopMs = LONG_STOP_MS): boolean =>
  now - movedAtMs > (km > WAITING_KM ? longStopMs : NIGHT_MS);

const WAITING_KM = 10;
const LONG_STOP_MS = 90 * MINUTE_MS;
const NIGHT_MS = 360 * MINUTE_MS;

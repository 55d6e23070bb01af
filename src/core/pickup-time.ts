import {finite} from '../base/guards';

/** What an offer, or its line in the ride history, tells of the moment at which the ride leaves. */
export interface PickupTime {
  departureMinute: number | null;
  /** Seen from the moment of the offer. */
  leavesTomorrow?: boolean | undefined;
}

/**
 * When a ride leaves that was offered at a given moment; undefined: it does not tell. An hour that was over for longer
 * than so many minutes means the next day.
 */
export function pickupAtMs(ride: PickupTime, offeredAtMs: number, lateMinutes = 90): number | undefined {
  const minute = finite(ride.departureMinute) ?? -1;
  if (minute < 0) return undefined;
  const atMs = dayOf(ride, offeredAtMs) + Math.round(minute) * MINUTE_MS;
  return !ride.leavesTomorrow && atMs < offeredAtMs - lateMinutes * MINUTE_MS ? atMs + DAY_MS : atMs;
}

/** Whether the day after the offer is still to come. */
export const isTomorrow = (ride: PickupTime, offeredAtMs: number, nowMs = Date.now()): boolean =>
  ride.leavesTomorrow === true && nowMs < dayOf(ride, offeredAtMs);

/** Its first moment. Whoever says "tomorrow" at one in the night means the day for which people get up. */
const dayOf = ({leavesTomorrow}: PickupTime, offeredAtMs: number) =>
  leavesTomorrow ? new Date(offeredAtMs - NIGHT_MS).setHours(24, 0, 0, 0) : new Date(offeredAtMs).setHours(0, 0, 0, 0);

export const MINUTE_MS = 60_000;
export const DAY_MS = 24 * 60 * MINUTE_MS;
const NIGHT_MS = 4 * 60 * MINUTE_MS;

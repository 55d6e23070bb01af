import {finite} from '../base/guards';

/** What an offer, or its line in the ride history, tells of the moment at which the ride leaves. */
export interface PickupTime {
  departureMinute: number | null;
}

/**
 * When a ride leaves that was offered at a given moment; undefined: it does not tell. An hour that was over for longer
 * than so many minutes means the next day.
 */
export function pickupAtMs({departureMinute}: PickupTime, offeredAtMs: number, lateMinutes = 90): number | undefined {
  const minute = finite(departureMinute) ?? -1;
  if (minute < 0) return undefined;
  const atMs = new Date(offeredAtMs).setHours(0, Math.round(minute), 0, 0);
  return atMs < offeredAtMs - lateMinutes * MINUTE_MS ? atMs + DAY_MS : atMs;
}

export const MINUTE_MS = 60_000;
export const DAY_MS = 24 * 60 * MINUTE_MS;

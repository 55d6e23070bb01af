import {finite} from '../base/guards';

/** What an offer, or its line in the ride history, tells of the moment at which the ride leaves. */
export interface PickupTime {
  departureMinute: number | null;
  /** The first moment of the day that the offer names. Most name none, and leave at the next such hour. */
  departureDayMs?: number | undefined;
}

/**
 * When a ride leaves that was offered at a given moment; undefined: it does not tell. Where no day is named, an hour that
 * was over for longer than so many minutes means the next day.
 */
export function pickupAtMs(ride: PickupTime, offeredAtMs: number, lateMinutes = 90): number | undefined {
  const minute = finite(ride.departureMinute) ?? -1;
  if (minute < 0) return undefined;
  const afterMidnightMs = Math.round(minute) * MINUTE_MS;
  if (ride.departureDayMs !== undefined) return ride.departureDayMs + afterMidnightMs;
  const atMs = startOfDay(offeredAtMs) + afterMidnightMs;
  return atMs < offeredAtMs - lateMinutes * MINUTE_MS ? atMs + DAY_MS : atMs;
}

/** In how many days the day comes that the offer names: 0 once it is there, and where none is named. */
export const daysUntil = ({departureDayMs = 0}: PickupTime, nowMs = Date.now()): number =>
  Math.max(0, Math.round((departureDayMs - startOfDay(nowMs)) / DAY_MS));

/** Below 0 once the time has passed; null where none was told, or for a ride of long ago. */
export function computeUpcomingPickupDiffMin(
  receivedAtMs: number | null | undefined,
  departureMinute: number | null | undefined,
  nowMs: number = Date.now(),
  departureDayMs?: number,
): number | null {
  const received = finite(receivedAtMs) ?? -Infinity;
  const lastMs = (departureDayMs ?? received) + DAY_MS + 120 * MINUTE_MS;
  const pickupMs = pickupAtMs({departureMinute: departureMinute ?? null, departureDayMs}, received, 5);
  return pickupMs === undefined || !(nowMs <= lastMs) ? null : Math.round((pickupMs - nowMs) / MINUTE_MS);
}

/** The first moment of a day. */
export const startOfDay = (atMs: number, daysLater = 0): number => new Date(atMs).setHours(24 * daysLater, 0, 0, 0);

/** Whoever says "tomorrow" at one in the night means the day for which people get up. */
export const startOfDayAfter = (saidAtMs: number, days = 1): number => startOfDay(saidAtMs - NIGHT_MS, days);

export const MINUTE_MS = 60_000;
export const DAY_MS = 24 * 60 * MINUTE_MS;
const NIGHT_MS = 4 * 60 * MINUTE_MS;

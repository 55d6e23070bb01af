import {wrapMinute} from '../base/minute-of-day';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
import {estimateRoadDistanceKm} from '../core/places/location-dictionary';
import type {RideSourceMessage} from '../core/ride-source';
import type {TripSegment} from '../core/text/trip-segment';

/** A ride and when it was offered, as a card has them. */
export interface OfferedRide {
  match: {segment: TripSegment};
  message: Pick<RideSourceMessage, 'receivedAtMs'>;
}

/** Whether one car can drive both rides, as far as their hours and ways are known. */
export function canDriveBoth(one: OfferedRide, other: OfferedRide): boolean {
  const [oneMs, otherMs] = [leavesAtMs(one), leavesAtMs(other)];
  if (oneMs === undefined || otherMs === undefined) return true;
  const [first, next, firstMs, nextMs] = oneMs <= otherMs ? [one, other, oneMs, otherMs] : [other, one, otherMs, oneMs];
  const {distanceKm, isRoundTrip, originId, destId} = first.match.segment;
  const km = (distanceKm ?? 0) + kmBetween(isRoundTrip ? originId : destId, next.match.segment.originId);
  return firstMs + minutesFor(first, km) * MINUTE_MS <= nextMs + patienceMs(next);
}

/** The driver's rides, first the one that he drives now or next. He may have forgotten to say that one is over. */
export const sortByNearness = <Ride extends OfferedRide>(rides: readonly Ride[], nowMs: number): Ride[] =>
  rides
    .map(ride => {
      const {distanceKm, departureDayMs} = ride.match.segment;
      const fromMs = leavesAtMs(ride) ?? departureDayMs ?? nowMs;
      const toMs = fromMs + minutesFor(ride, distanceKm ?? USUAL_KM) * MINUTE_MS;
      return {ride, fromMs, awayMs: Math.max(fromMs - nowMs, nowMs - toMs, 0)};
    })
    .sort((a, b) => a.awayMs - b.awayMs || a.fromMs - b.fromMs)
    .map(({ride}) => ride);

const USUAL_KM = 30;

const minutesFor = ({match: {segment}}: OfferedRide, km: number) => km * MINUTES_PER_KM + (segment.waitHours ?? 0) * 60;

/** On the way from place to place, cities and motorways taken together. */
const MINUTES_PER_KM = 1.2;

/** Without an hour the customer waits already. Undefined: he leaves on another day, nobody knows when. */
export const leavesAtMs = ({match: {segment}, message: {receivedAtMs}}: OfferedRide) =>
  pickupAtMs(segment, receivedAtMs) ?? (segment.departureDayMs === undefined ? receivedAtMs : undefined);

/** Whether the customer may still look for his car then. An hour after his pickup he has found it, or has gone. */
export const isAwaited = (ride: OfferedRide, atMs: number): boolean =>
  (leavesAtMs(ride) ?? startOfDay(ride.match.segment.departureDayMs ?? atMs, 1)) > atMs - 60 * MINUTE_MS;

/** "9h-11h": the customer may be picked up later. */
export function patienceMs({match: {segment}}: OfferedRide): number {
  const {departureMinute, departureEndMinute} = segment;
  return departureMinute === null || departureEndMinute === undefined
    ? 0
    : wrapMinute(departureEndMinute - departureMinute) * MINUTE_MS;
}

const kmBetween = (fromId: string | null, toId: string | null): number =>
  (fromId && toId && estimateRoadDistanceKm(fromId, toId)) || 0;

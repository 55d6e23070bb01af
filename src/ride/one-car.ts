import {wrapMinute} from '../base/minute-of-day';
import {endOfRide, reachesMs, type Stop} from '../core/next-customer';
import {MINUTE_MS, pickupAtMs, startOfDay} from '../core/pickup-time';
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
  const [first, next, firstMs] = oneMs <= otherMs ? [one, other, oneMs] : [other, one, otherMs];
  return canReach(endOfRide(first.match.segment, firstMs + patienceMs(first)), next);
}

/** Whether the driver is with the customer in time from where he is at a moment. */
export const canReach = (stop: Stop, ride: OfferedRide): boolean =>
  reachesMs(stop, ride.match.segment) <= (leavesAtMs(ride) ?? Infinity) + patienceMs(ride);

/** The driver's rides, first the one that he drives now or next. He may have forgotten to tell the app that one is over. */
export const sortByNearness = <Ride extends OfferedRide>(rides: readonly Ride[], nowMs: number): Ride[] =>
  rides
    .map(ride => {
      const {segment} = ride.match;
      const fromMs = leavesAtMs(ride) ?? segment.departureDayMs ?? nowMs;
      return {ride, fromMs, awayMs: Math.max(fromMs - nowMs, nowMs - endOfRide(segment, fromMs).ms, 0)};
    })
    .sort((a, b) => a.awayMs - b.awayMs || a.fromMs - b.fromMs)
    .map(({ride}) => ride);

/** At the earliest. Without an hour the customer waits already. Undefined: on another day, nobody knows when. */
export const leavesAtMs = ({match: {segment}, message: {receivedAtMs}}: OfferedRide) =>
  pickupAtMs(segment, receivedAtMs) ??
  segment.departurePart?.fromMs ??
  (segment.departureDayMs === undefined ? receivedAtMs : undefined);

/** Until when the customer may wait for his car. */
export function leavesByMs(ride: OfferedRide): number {
  const {departurePart, departureDayMs = 0} = ride.match.segment;
  return departurePart?.toMs ?? (leavesAtMs(ride) ?? startOfDay(departureDayMs, 1)) + patienceMs(ride);
}

/** Whether the customer may still look for his car then. An hour after his pickup he has found it, or has gone. */
export const isAwaited = (ride: OfferedRide, atMs: number): boolean => leavesByMs(ride) > atMs - 60 * MINUTE_MS;

/** "9h-11h": the customer may be picked up later. */
export function patienceMs({match: {segment}}: OfferedRide): number {
  const {departureMinute, departureEndMinute} = segment;
  return departureMinute === null || departureEndMinute === undefined
    ? 0
    : wrapMinute(departureEndMinute - departureMinute) * MINUTE_MS;
}

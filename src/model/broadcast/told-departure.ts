import {pickupAtMs, startOfDay} from '../../core/pickup-time';
import {isSameWay} from '../../core/text/places/other-spots';
import {nameSameHour, readRides} from '../../core/text/read-offers';
import {readNamedDay} from '../../core/text/time/departure-day';
import type {TripSegment} from '../../core/text/trip-segment';
import {leavesAtMs, type OfferedRide} from '../../ride/one-car';
import {describeDeparture, nameDay} from '../rides/departure';
import type {BroadcastSession} from './broadcast-session';

/**
 * When the ride leaves, and what a text tells of that which reads otherwise by now: "mai 9h" was written yesterday, or the
 * customer comes later. Undefined: the text is right, or tells nothing of it.
 */
export function findWrongDeparture(text: string, ride: OfferedRide | undefined, nowMs = Date.now()) {
  if (!ride) return undefined;
  const {segment} = ride.match;
  const atMs = leavesAtMs(ride);
  const told = readRides(text, nowMs).filter(one => isSameWay(one, segment));
  const [first] = told;
  if (!first || atMs === undefined || told.some(one => isRight(one, segment, atMs, nowMs))) return undefined;
  return {leaves: tell(segment, ride.message.receivedAtMs), told: tell(first, nowMs)};
}

/** The ride of a broadcast, as it was meant then. */
export function readSent({originalText, startedAtMs: receivedAtMs}: BroadcastSession): OfferedRide | undefined {
  const [segment] = readRides(originalText, receivedAtMs);
  return segment && {match: {segment}, message: {receivedAtMs}};
}

const tell = (ride: TripSegment, offeredAtMs: number) =>
  `${describeDeparture(ride, offeredAtMs) ?? ''} ${nameDay(ride, offeredAtMs) ? '' : 'hôm nay'}`.trim();

function isRight(told: TripSegment, ride: TripSegment, atMs: number, nowMs: number): boolean {
  const {departureMinute, departureDayMs, rawSegment} = told;
  const isHour = departureMinute === null || ride.departureMinute === null || nameSameHour(told, ride);
  const tellsDay = departureDayMs !== undefined || readNamedDay(rawSegment, nowMs) !== undefined;
  return isHour && (!tellsDay || startOfDay(pickupAtMs(told, nowMs) ?? departureDayMs ?? nowMs) === startOfDay(atMs));
}

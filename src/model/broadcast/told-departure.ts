import {startOfDay} from '../../core/pickup-time';
import {isSameWay} from '../../core/text/places/other-spots';
import {nameSameHour, readRides} from '../../core/text/read-offers';
import {readNamedDay} from '../../core/text/time/departure-day';
import {leavesAtMs, type OfferedRide} from '../../ride/one-car';
import {describeDeparture, nameDay} from '../rides/departure';
import type {BroadcastSession} from './broadcast-session';

/**
 * When the ride leaves, and what a text tells of that which reads otherwise by now: "mai 9h" was written yesterday, or the
 * customer comes later. Undefined: the text is right, or tells nothing of it.
 */
export function findWrongDeparture(text: string, ride: OfferedRide | undefined, nowMs = Date.now()) {
  if (!ride) return undefined;
  const told = readOffered(text, nowMs).filter(one => isSameWay(one.match.segment, ride.match.segment));
  const [first] = told;
  return !first || told.some(one => isRight(one, ride)) ? undefined : {leaves: tell(ride), told: tell(first)};
}

/** The ride of a broadcast, as it was meant then. */
export const readSent = ({originalText, startedAtMs}: BroadcastSession): OfferedRide | undefined =>
  readOffered(originalText, startedAtMs)[0];

const readOffered = (text: string, receivedAtMs: number): OfferedRide[] =>
  readRides(text, receivedAtMs).map(segment => ({match: {segment}, message: {receivedAtMs}}));

function isRight(told: OfferedRide, ride: OfferedRide): boolean {
  const {departureMinute, departureDayMs, rawSegment} = told.match.segment;
  const {segment} = ride.match;
  const isHour =
    departureMinute === null || segment.departureMinute === null || nameSameHour(told.match.segment, segment);
  const tellsDay = departureDayMs !== undefined || readNamedDay(rawSegment, told.message.receivedAtMs) !== undefined;
  return isHour && (!tellsDay || dayOf(told) === dayOf(ride));
}

const dayOf = (ride: OfferedRide): number => startOfDay(leavesAtMs(ride) ?? ride.match.segment.departureDayMs ?? 0);

function tell(ride: OfferedRide): string {
  const time = {departureMinute: ride.match.segment.departureMinute, departureDayMs: dayOf(ride)};
  return `${describeDeparture(time, 0) ?? ''} ${nameDay(time, 0) ? '' : 'hôm nay'}`.trim();
}

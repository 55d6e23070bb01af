import {isWanted} from '../core/filters/evaluate-message';
import {mayRefuseCar} from '../core/filters/judge-offer';
import {MINUTE_MS} from '../core/pickup-time';
import type {TripSegment} from '../core/text/trip-segment';
import {leavesAtMs, patienceMs} from '../ride/one-car';
import {LIVE_CORRIDOR_ID} from '../store/live-corridor';
import {findActiveCorridor, roadMatcher} from './corridor-check';
import {firstClosedGate, openRun} from './group-gates';
import {isPosterBlocked, type MatchedRide, mayAutoAccept} from './group-overrides';
import {resolveDriverSeatConstraints} from './pipeline-rules';
import {paysAtLeast, readWishes, withHour} from './ride-evaluation';

/**
 * Whether the app may answer a ride for the driver. Whoever answers asks at first and again after every wait: each time
 * what holds at that moment counts.
 */
export const mayAnswer = (ride: FoundRide): boolean => CONDITIONS.every(holds => holds(ride));

/** With the message as it came, where that is known: the driver may watch its group by an id that judging has replaced. */
type FoundRide = Pick<MatchedRide, 'hooks' | 'match' | 'message' | 'verdict'> & Partial<Pick<MatchedRide, 'received'>>;

const CONDITIONS: readonly ((ride: FoundRide) => boolean)[] = [
  ({match}) => match.autoAccept, // As it was found: not where the road was in doubt.
  isStillWanted,
  hasRoomForAll,
  leavesAsHePasses,
  ({hooks}) => !hooks.shouldSuppressAutoActions?.(),
  ({hooks, message, received = message}) => !firstClosedGate(openRun(hooks, received)),
  ride => !isPosterBlocked(ride),
  ({hooks, match, message}) => !hooks.isAlreadyAcceptedRide?.(match.segment, message.text, message.groupId, message),
  ({hooks, ...ride}) => hooks.canBeThere?.(ride) !== false,
  // Where places of the quota are set aside, whoever answers holds one.
  ({hooks, match}) =>
    hooks.tryReserveAutoAcceptSlot !== undefined || hooks.canAutoAcceptFilter?.(match.filterId) !== false,
];

/** The driver may have changed his filter, his road, his car or what he takes since the ride was found. */
function isStillWanted(ride: FoundRide): boolean {
  const {hooks, match, message, received = message} = ride;
  const {segmentIndex, filterId} = match;
  const segment = withHour(match.segment);
  const wishes = readWishes(openRun(hooks, received, {nowMs: Date.now()}), message);
  const isWilling = (finder: {autoAccept?: boolean | undefined}) => mayAutoAccept(finder.autoAccept === true, ride);
  if (mayRefuseCar(segment, wishes.context)) return false;
  const road = findActiveCorridor(hooks);
  if (filterId === LIVE_CORRIDOR_ID) {
    return road !== undefined && isWilling(road) && roadMatcher(message, wishes, road)(segment);
  }
  const filter = wishes.filters.find(({id}) => id === filterId);
  const isPaid = paysAtLeast(wishes.floorVnd, segment);
  if (!filter || !isWilling(filter) || !isPaid) return false;
  return isWanted({segmentIndex, segment}, filter, message, wishes.context);
}

/** On his road nobody waits for him for long, nor does he wait for hours for a customer whom no filter of his wants. */
function leavesAsHePasses({verdict, ...ride}: FoundRide): boolean {
  if (!verdict || !tellsTime(ride.match.segment)) return true;
  const passesMs = Date.now() + (verdict.etaToPickupMinutes ?? 0) * MINUTE_MS;
  const leavesMs = leavesAtMs(ride) ?? Infinity;
  const {filterId, segment} = ride.match;
  const waitMs = (segment.departurePart?.toMs ?? leavesMs) - passesMs; // "Chiều nay" may be at its end.
  const isEarly = filterId === LIVE_CORRIDOR_ID && waitMs > MAX_WAIT_MINUTES * MINUTE_MS;
  return !isEarly && leavesMs + patienceMs(ride) - passesMs >= -MAX_LATE_MINUTES * MINUTE_MS;
}

const tellsTime = ({departureMinute, departurePart, departureDayMs, isImmediate}: TripSegment) =>
  departureMinute !== null || departurePart !== undefined || departureDayMs !== undefined || isImmediate;

const MAX_WAIT_MINUTES = 30;
const MAX_LATE_MINUTES = 10;

/** Many posts tell how many people travel, and not which car that takes. The driver needs a seat, too. */
function hasRoomForAll({hooks, match}: FoundRide): boolean {
  const {maxVehicleSeats: seats = Infinity} = resolveDriverSeatConstraints(hooks.getDriverProfile?.());
  return (match.segment.passengerCount ?? 0) < seats;
}

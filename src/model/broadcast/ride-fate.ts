import {isCancelled, isClosed, isTakenByOther} from '../../ride/ride-state';
import {isMine, type RideRecord} from '../../store/ride-record';
import {type BroadcastSession, hasSeveralCustomers} from './broadcast-session';

// What has become of a ride that the driver offers to others, as he reads it.

export const OFF = 'Cuốc này đã bị huỷ';
export const TAKEN = 'Cuốc này đã có tài xế khác nhận';
export const HIS = 'Bạn đã nhận cuốc này';

type Ride = {cardId?: string} | BroadcastSession;

/** By the card that it came from. Once somebody has the ride, its post may well go. */
export function findFate(cards: readonly RideRecord[], ride: Ride): string | undefined {
  const card = cards.find(({id}) => id === ride.cardId);
  if (!card) return undefined;
  const isList = 'claimers' in ride && hasSeveralCustomers(ride); // Its card may tell of one ride alone.
  if ((isCancelled(card) && !isList) || (card.recalled && !isMine(card.status) && !isTakenByOther(card))) return OFF;
  if (isList) return undefined;
  if (isMine(card.status)) return HIS;
  return isClosed(card) ? TAKEN : undefined;
}

/** Undefined: nothing new. */
export function findNewFate(now: readonly RideRecord[], before: readonly RideRecord[], ride: Ride) {
  const fate = findFate(now, ride);
  return fate === findFate(before, ride) ? undefined : fate;
}

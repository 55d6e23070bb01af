import {isCancelled, isClosed, isTakenByOther} from '../../ride/ride-state';
import {isMine, type RideRecord} from '../../store/ride-record';

// What has become of a ride that the driver offers to others, as he reads it.

export const OFF = 'Cuốc này đã bị huỷ';
export const TAKEN = 'Cuốc này đã có tài xế khác nhận';
export const HIS = 'Bạn đã nhận cuốc này';

/** By the card that it came from. Once somebody has the ride, its post may well go. */
export function findFate(cards: readonly RideRecord[], {cardId}: {cardId?: string}): string | undefined {
  const card = cards.find(({id}) => id === cardId);
  if (!card) return undefined;
  if (isCancelled(card) || (card.recalled && !isMine(card.status) && !isTakenByOther(card))) return OFF;
  if (isMine(card.status)) return HIS;
  return isClosed(card) ? TAKEN : undefined;
}

/** Undefined: nothing new. */
export function findNewFate(now: readonly RideRecord[], before: readonly RideRecord[], ride: {cardId?: string}) {
  const fate = findFate(now, ride);
  return fate === findFate(before, ride) ? undefined : fate;
}

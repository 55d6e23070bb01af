import {pickupAtMs} from '../../core/pickup-time';
import {isCancelled, isClosed, isConfirmedTaken, isTakenByOther} from '../../ride/ride-state';
import {isMine, type RideRecord} from '../../store/ride-record';
import {type BroadcastSession, hasSeveralCustomers} from './broadcast-session';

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

/** Nobody is to get its customer: he goes with another driver, or not at all. */
export const isLost = (cards: readonly RideRecord[], ride: {cardId?: string}): boolean =>
  findFate(cards, ride) === OFF || cards.some(card => card.id === ride.cardId && isConfirmedTaken(card));

/**
 * What the driver is to hear of the ride that he offers. The card of a list may show one of its rides alone, so it tells only
 * that he has taken one himself, or that the poster has deleted them all.
 */
export function findNews(
  now: readonly RideRecord[],
  before: readonly RideRecord[],
  ride: BroadcastSession,
): string | undefined {
  const news = findNewFate(now, before, ride);
  if (!hasSeveralCustomers(ride) || news === HIS) return news;
  const [card, last] = [now, before].map(cards => cards.find(({id}) => id === ride.cardId));
  return card?.recalled && !last?.recalled ? OFF : undefined;
}

/** The card's ride, where it leaves at another hour than before. Of a list the card may only show another ride. */
export function findMoved(now: readonly RideRecord[], before: readonly RideRecord[], {cardId}: {cardId?: string} = {}) {
  const [ride, last] = [now, before].map(cards => cards.find(({id}) => id === cardId));
  if (!ride || !last || String(ride.segmentIndexes) !== String(last.segmentIndexes)) return undefined;
  const [atMs = 0, wasAtMs] = [ride, last].map(one => pickupAtMs(one, one.receivedAtMs));
  return atMs !== wasAtMs && atMs > Date.now() ? ride : undefined;
}

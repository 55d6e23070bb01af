import {pruneMap} from '../../base/newest-last';
import {isPoster} from '../../pipeline/ride-posts';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {InboxDeps} from '.';
import {offersRide} from './poster-news';
import {idOf} from './records';

export type IsFirst = ReturnType<typeof createIsFirst>;

const MAX_HANDLED = 600;
/** More than a page of the history brings. */
const MAX_SAID = 100;

/**
 * True once for each message: one may come live and out of the history, in any order. What was said to the driver of one
 * ride must not end the next: that is remembered through a restart, and when he signs in to the messenger anew.
 */
export function createIsFirst({saved, rides}: Pick<InboxDeps, 'saved' | 'rides'>) {
  const handledIds = new Set<string>();

  return (message: ZaloRealtimeMessage): boolean => {
    const id = idOf(message);
    if (handledIds.has(id) || saved.getState().heardMessageIds.includes(id)) return false;
    if (!id) return true;
    handledIds.add(id);
    pruneMap(handledIds, MAX_HANDLED);
    if (message.threadType === 'USER' || speaksOfHisRide(rides, message))
      saved.change(state => ({...state, heardMessageIds: [id, ...state.heardMessageIds].slice(0, MAX_SAID)}));
    return true;
  };
}

/** The poster of a ride that the driver had by then says something, and offers no other one. */
export const speaksOfHisRide = (
  {activeAcceptedRides}: InboxDeps['rides'],
  message: ZaloRealtimeMessage,
  saidAtMs = Date.now(),
): boolean =>
  activeAcceptedRides().some(card => isPoster(message, card) && (card.sentAcceptAtMs ?? 0) <= saidAtMs) &&
  (message.quote !== undefined || !offersRide(message.text));

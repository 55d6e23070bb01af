import {type BroadcastSession, findOwner, stopBroadcastSession} from '../../model/broadcast/broadcast-session';
import {isCancelled, isClosed} from '../../pipeline/ride-state';
import {isMine, type RideRecord} from '../../store/ride-record';
import {watch} from '../base/watch';
import type {BroadcastTools} from './broadcast-tools';

/** Ends a broadcast whose ride the driver takes himself after all, or has lost: nobody else may get its customer then. */
export function followRide({outside, life, saved, state, keepSession}: BroadcastTools) {
  function end(session: BroadcastSession, news: string) {
    keepSession(stopBroadcastSession(session));
    outside.toast(news, 'warning');
  }

  /** Hears what becomes of the card that the ride came from. */
  function followCard(now: readonly RideRecord[], before: readonly RideRecord[]) {
    const {activeSession: session} = state.getState();
    const [ride, old] = [now, before].map(rides => rides.find(({id}) => id === session?.cardId));
    if (!session || session.status === 'stopped' || !ride || !old || ride === old) return;
    if (isMine(ride.status) && !isMine(old.status)) {
      end(session, 'Bạn đã nhận cuốc này — đã dừng chuyển.');
      return;
    }
    const [loss, taker] = [describeLoss(ride), findOwner(state.getState())?.claimer];
    // The taker may have said "ok" in the card's own group.
    if (!loss || loss === describeLoss(old) || (taker && loss === TAKEN)) return;
    end(session, `${loss} — ${taker ? `hãy báo cho ${taker.senderName}` : 'đã dừng chuyển'}.`);
  }

  life.add(watch(saved, ({rideHistory}) => rideHistory, followCard));
}

const TAKEN = 'Cuốc này đã có tài xế khác nhận';

/** Why the driver can pass the ride of a card on no more. */
export function describeLoss(ride: RideRecord): string | undefined {
  if (isCancelled(ride) || (ride.recalled && !isMine(ride.status))) return 'Cuốc này đã bị huỷ';
  return isClosed(ride) && !isMine(ride.status) ? TAKEN : undefined;
}

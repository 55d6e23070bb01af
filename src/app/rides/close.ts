import type {RideCard} from '../../ride/ride-card';
import {sayRide} from '../../ride/ride-ends';
import {isCancelled, isHis} from '../../ride/ride-state';
import {postIdsOf} from './card';
import type {RideTools} from './ride-tools';

export type Close = ReturnType<typeof createClose>;

/** Nobody can take the ride any more, or it stands again. */
export function createClose({outside: {toast}, speech, filters, list, waiting}: RideTools) {
  /** The driver may be on his way to the customer. */
  function tellLost(id: string, words: string) {
    const ride = list.findRecord(id);
    if (!ride || isCancelled(ride) || !isHis(ride, ride.status)) return;
    uncount(id);
    const text = `${words}${sayRide(ride)}.`;
    toast(text, 'warning');
    speech.tell(text, id);
  }

  /** Lost, a ride that the app had taken for the driver no longer counts for its filter. */
  function uncount(id: string) {
    const ride = list.findRecord(id);
    if (!ride?.isAutoAnswer) return;
    list.changeRide(id, {record: ({isAutoAnswer: _, ...one}) => one});
    filters.giveBackAutoAccept(ride.filterId);
  }

  /** As if the ride had never been the driver's. */
  function letGo({id}: RideCard) {
    list.changeRide(id, {
      card: ({replyResult: _, ...card}) => card,
      record: ride => ({...ride, status: 'PENDING', replyOutcome: null}),
    });
    uncount(id);
  }

  return {
    letGo,
    /** Somebody calls it off, gives it to a driver or asks for it; whoever has asked first stays its taker. */
    endRide(card: RideCard, end: 'off' | 'given' | 'claim', name: string) {
      waiting.callOff(card.id, ...postIdsOf(card.zaloQuoteRef));
      const taken = {takenByOther: true, takenByName: card.takenByName ?? name};
      const marks = {
        off: {cancelled: true, cancelledByName: name, lifecycleStatus: 'cancelled'},
        given: {...taken, confirmedTaken: true, confirmedTakenByName: name, lifecycleStatus: 'confirmed_taken'},
        claim: {...taken, lifecycleStatus: 'taken_by_other'},
      } as const;
      if (end === 'off') tellLost(card.id, `${name} báo huỷ cuốc`);
      if (end === 'given') tellLost(card.id, `${name} đã giao cho tài xế khác cuốc`);
      list.markRide(card.id, marks[end]);
      if (end !== 'given' || list.statusOf(card.id) !== 'ACCEPTED') return;
      letGo(card);
      list.markRide(card.id, {sentAcceptAtMs: undefined}); // Else the driver seems to have passed it on.
    },
    /** Its poster has refused who had asked for it, or looks for another driver. */
    reopenRide(card: RideCard) {
      const isOff = isCancelled(card) && card.cancelledByName === card.message.senderName; // Others speak of their own.
      if (isOff || card.recalled) return;
      const open = {cancelled: undefined, cancelledByName: undefined, lifecycleStatus: undefined};
      list.markRide(card.id, {...NOT_TAKEN, ...open});
    },
  };
}

/** No other driver has it, or has asked for it. */
export const NOT_TAKEN = {
  ...{takenByOther: undefined, takenByName: undefined},
  ...{confirmedTaken: undefined, confirmedTakenByName: undefined},
};

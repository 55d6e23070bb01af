import {pruneMap} from '../../base/newest-last';
import type {TripSegment} from '../../core/text/trip-segment';
import {findOwner, hasSeveralCustomers, stopBroadcastSession} from '../../model/broadcast/broadcast-session';
import {type Customer, listCustomers} from '../../model/broadcast/customers';
import {findMoved, findNewFate, findNews, OFF, TAKEN} from '../../model/broadcast/ride-fate';
import {isPoster, type Poster} from '../../ride/ride-posts';
import {formatSpokenDepartureVi} from '../../ride/spoken-times';
import type {RideRecord} from '../../store/ride-record';
import {watch} from '../base/watch';
import {isSameTrip} from '../rides';
import type {BroadcastTools} from './broadcast-tools';
import type {Claims} from './claims';
import type {Giving} from './giving';

/**
 * Hears what becomes of the cards that the rides came from. A broadcast ends when the driver takes its ride himself, or loses
 * it: nobody else may get the customer then. Where a taker has a ride that is off, the driver is to tell him.
 */
export function createRideGone(tools: BroadcastTools & Giving & Pick<Claims, 'callOff' | 'tellOfRide'>) {
  const {outside, life, saved, rides, state, passed, keepSession, endedRides, isOfferGone, callOff, tellOfRide} = tools;

  function endLatest(news: string | undefined) {
    const {activeSession: latest} = state.getState();
    const owner = latest && !hasSeveralCustomers(latest) ? findOwner(state.getState()) : undefined;
    // The taker may have said "ok" in the card's own group.
    if (!news || !latest || latest.status === 'stopped' || (owner && news === TAKEN)) return;
    keepSession(stopBroadcastSession(latest));
    if (!owner?.given) outside.toast(`${news} — đã dừng chuyển.`, 'warning');
  }

  /** Whoever has the ride may be there at the old hour. */
  function tellMoved(now: readonly RideRecord[], before: readonly RideRecord[]) {
    for (const taker of state.getState().takers) {
      const moved = findMoved(now, before, taker.given);
      if (moved) tellOfRide(taker, `dời sang ${formatSpokenDepartureVi(moved)}`);
    }
  }

  function followCards(now: readonly RideRecord[], before: readonly RideRecord[]) {
    const {activeSession: latest, takers} = state.getState();
    const owner = findOwner(state.getState());
    endLatest(latest ? findNews(now, before, latest) : undefined);
    callOff(takers.filter(one => findNewFate(now, before, one.given ?? (one === owner ? one.ride : {})) === OFF));
    tellMoved(now, before);
  }

  return {
    followRide: () => life.add(watch(saved, ({rideHistory}) => rideHistory, followCards)),
    /** A poster has ended some of her rides. A list goes on. Below it "khách huỷ rồi" may be about anybody's customer. */
    hearGone(poster: Poster, gone: readonly TripSegment[], isOff: boolean) {
      const {activeSession: latest, takers} = state.getState();
      const cards = rides.listWithDismissed().filter(card => isPoster(poster, card));
      const isHers = ({cardId}: {cardId?: string}) => cards.some(({id}) => id === cardId);
      const hers = takers.filter(({ride}) => isHers(ride));
      const isLost = ({offer}: Customer) => isOff && offer && gone.every(one => isSameTrip(one, offer));
      const lost = hers.flatMap(({ride}) => listCustomers(ride).filter(isLost));
      callOff(hers.filter(({given}) => lost.some(({offer}) => offer && given?.offers.includes(offer.rawSegment))));
      for (const ride of [...passed.listOpen().filter(isHers), ...hers.map(one => one.ride)]) {
        endedRides.set(ride.id, [...(endedRides.get(ride.id) ?? []), ...gone]);
        pruneMap(endedRides, 100); // A dispatcher has fewer under way.
        const isOver = listCustomers(ride).every(({offer}) => offer && isOfferGone(ride, offer));
        if (isOver && ride.id === latest?.id) endLatest(isOff ? OFF : TAKEN);
      }
    },
  };
}

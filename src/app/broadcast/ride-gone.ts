import {pruneMap} from '../../base/newest-last';
import type {TripSegment} from '../../core/text/trip-segment';
import {findOwner, hasSeveralCustomers, stopBroadcastSession} from '../../model/broadcast/broadcast-session';
import {findNewFate, findNews, OFF, TAKEN} from '../../model/broadcast/ride-fate';
import {sayPost} from '../../model/broadcast/taker-news';
import {isPoster, type Poster} from '../../ride/ride-posts';
import type {RideRecord} from '../../store/ride-record';
import {watch} from '../base/watch';
import type {BroadcastTools} from './broadcast-tools';
import type {Claims} from './claims';
import {listCustomers} from './customers';
import type {Giving} from './giving';

/**
 * Hears what becomes of the cards that the rides came from. A broadcast ends when the driver takes its ride himself, or loses
 * it: nobody else may get the customer then. Where a taker has a ride that is off, the driver is to tell him.
 */
export function createRideGone(tools: BroadcastTools & Giving & Pick<Claims, 'callDriver'>) {
  const {outside, life, saved, rides, state, passed, keepSession, endedRides, isOfferGone, callDriver} = tools;

  function endLatest(news: string) {
    const {activeSession: latest} = state.getState();
    const owner = latest && !hasSeveralCustomers(latest) ? findOwner(state.getState()) : undefined;
    // The taker may have said "ok" in the card's own group.
    if (!latest || latest.status === 'stopped' || (owner && news === TAKEN)) return;
    keepSession(stopBroadcastSession(latest));
    if (!owner?.given) outside.toast(`${news} — đã dừng chuyển.`, 'warning');
  }

  function followCards(now: readonly RideRecord[], before: readonly RideRecord[]) {
    const {activeSession: latest, takers} = state.getState();
    const owner = findOwner(state.getState());
    const news = latest && findNews(now, before, latest);
    if (news) endLatest(news);
    const lost = takers.filter(one => findNewFate(now, before, one.given ?? (one === owner ? one.ride : {})) === OFF);
    if (lost.length > 0)
      state.setState({takers: takers.map(one => (lost.includes(one) ? {...one, isOff: true} : one))});
    for (const taker of lost)
      callDriver(taker, [`chưa biết cuốc${sayPost(taker.ride, taker.given?.offers[0])} đã bị huỷ`, 'bạn báo']);
  }

  return {
    followRide: () => life.add(watch(saved, ({rideHistory}) => rideHistory, followCards)),
    /** A poster has ended some of her rides. A list goes on with the others. */
    hearGone(poster: Poster, gone: readonly TripSegment[], isOff: boolean) {
      const {activeSession: latest, takers} = state.getState();
      const cards = rides.listWithDismissed().filter(card => isPoster(poster, card));
      const wanted = takers.map(({ride}) => ride); // Perhaps of an earlier broadcast.
      for (const ride of [...passed.listOpen(), ...wanted].filter(one => cards.some(({id}) => id === one.cardId))) {
        endedRides.set(ride.id, [...(endedRides.get(ride.id) ?? []), ...gone]);
        pruneMap(endedRides, 100); // A dispatcher has fewer under way.
        const isOver = listCustomers(ride).every(({offer}) => offer && isOfferGone(ride, offer));
        if (isOver && ride.id === latest?.id) endLatest(isOff ? OFF : TAKEN);
      }
    },
  };
}

import {readOffers} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {findOwner, hasSeveralCustomers, stopBroadcastSession} from '../../model/broadcast/broadcast-session';
import {findFate, findNewFate, findNews, OFF, TAKEN} from '../../model/broadcast/ride-fate';
import {sayPost} from '../../model/broadcast/taker-news';
import type {RideCard} from '../../ride/ride-card';
import type {RideRecord} from '../../store/ride-record';
import {watch} from '../base/watch';
import {isSameTrip} from '../rides';
import type {BroadcastTools} from './broadcast-tools';
import type {Claims} from './claims';

/**
 * Hears what becomes of the cards that the rides came from. A broadcast ends when the driver takes its ride himself, or loses
 * it: nobody else may get the customer then. Where a taker has a ride that is off, the driver is to tell him.
 */
export function createRideGone(tools: BroadcastTools & Pick<Claims, 'callDriver'>) {
  const {outside, life, saved, state, keepSession, callDriver} = tools;
  const tellEnd = (news: string) => outside.toast(`${news} — đã dừng chuyển.`, 'warning');

  function followCards(now: readonly RideRecord[], before: readonly RideRecord[]) {
    const {activeSession: latest, takers} = state.getState();
    const owner = findOwner(state.getState());
    // "Bác kia bận rồi, ai đi giúp em": nobody knows any more which of the list are gone.
    if (latest?.left && findFate(before, latest) && !findFate(now, latest)) keepSession({...latest, left: undefined});
    const news = latest && findNews(now, before, latest);
    // The taker may have said "ok" in the card's own group.
    if (news && latest.status !== 'stopped' && !(owner && news === TAKEN)) {
      keepSession(stopBroadcastSession(latest));
      if (!owner?.given) tellEnd(news);
    }
    const lost = takers.filter(one => findNewFate(now, before, one.given ?? (one === owner ? one.ride : {})) === OFF);
    if (lost.length > 0)
      state.setState({takers: takers.map(one => (lost.includes(one) ? {...one, isOff: true} : one))});
    for (const taker of lost)
      callDriver(taker, [`chưa biết cuốc${sayPost(taker.ride, taker.given?.offers[0])} đã bị huỷ`, 'bạn báo']);
  }

  return {
    followRide: () => life.add(watch(saved, ({rideHistory}) => rideHistory, followCards)),
    /** The poster of these cards has ended some of her rides. A list goes on with the others. */
    hearGone(cards: readonly RideCard[], gone: readonly TripSegment[], isOff: boolean) {
      const {activeSession: latest} = state.getState();
      const isMeant = latest?.status !== 'stopped' && cards.some(({id}) => id === latest?.cardId);
      if (!latest || !isMeant || !hasSeveralCustomers(latest)) return;
      const {originalText, startedAtMs, left = readOffers(originalText, startedAtMs)} = latest;
      const others = left.filter(ride => !gone.some(one => isSameTrip(one, ride)));
      keepSession(others.length > 0 ? {...latest, left: others} : stopBroadcastSession(latest));
      if (others.length === 0) tellEnd(isOff ? OFF : TAKEN);
    },
  };
}

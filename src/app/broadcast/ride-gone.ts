import {findOwner, stopBroadcastSession} from '../../model/broadcast/broadcast-session';
import {findNewFate, findNews, OFF, TAKEN} from '../../model/broadcast/ride-fate';
import {sayPost} from '../../model/broadcast/taker-news';
import type {RideRecord} from '../../store/ride-record';
import {watch} from '../base/watch';
import type {BroadcastTools} from './broadcast-tools';
import type {Claims} from './claims';

/**
 * Hears what becomes of the cards that the rides came from. A broadcast ends when the driver takes its ride himself, or loses
 * it: nobody else may get the customer then. Where a taker has a ride that is off, the driver is to tell him.
 */
export function followRide(tools: BroadcastTools & Pick<Claims, 'callDriver'>) {
  const {outside, life, saved, chat, state, keepSession, callDriver} = tools;
  /** What somebody has said last. */
  const findWords = (name = '') => chat.state.getState().chatMessages.find(one => one.senderName === name)?.text;

  function followCards(now: readonly RideRecord[], before: readonly RideRecord[]) {
    const {activeSession: latest, takers} = state.getState();
    const owner = findOwner(state.getState());
    const news = latest && findNews(now, before, latest, findWords);
    // The taker may have said "ok" in the card's own group.
    if (news && latest.status !== 'stopped' && !(owner && news === TAKEN)) {
      keepSession(stopBroadcastSession(latest));
      if (!owner?.given) outside.toast(`${news} — đã dừng chuyển.`, 'warning');
    }
    const lost = takers.filter(one => findNewFate(now, before, one.given ?? (one === owner ? one.ride : {})) === OFF);
    if (lost.length > 0)
      state.setState({takers: takers.map(one => (lost.includes(one) ? {...one, isOff: true} : one))});
    for (const taker of lost)
      callDriver(taker, [`chưa biết cuốc${sayPost(taker.ride, taker.given?.offers[0])} đã bị huỷ`, 'bạn báo']);
  }

  life.add(watch(saved, ({rideHistory}) => rideHistory, followCards));
}

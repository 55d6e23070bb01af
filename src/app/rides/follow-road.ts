/*
 * Runs the corridor match of each card through followPickup whenever the clock ticks, and stores
 * the cards whose match has changed.
 */
import {shallow} from 'zustand/vanilla/shallow';
import {followPickup} from '../../core/geo/pickup-ahead';
import type {RideCard} from '../../ride/ride-card';
import {follow} from '../base/watch';
import {changeSome} from './ride-list';
import type {RideTools} from './ride-tools';

/** Once a minute the cards learn how far ahead their customers are by now. */
export function followRoad({life, clock, corridor, list}: RideTools) {
  function updateCards() {
    const live = corridor.getLiveCorridor();
    // A lost car is treated like a missing corridor: both give null.
    const drive = live?.isCarLost ? null : live;
    const update = (card: RideCard) => {
      const corridorMatch = card.corridorMatch && followPickup(card.corridorMatch, drive);
      // Equal values keep the old card object, even if followPickup builds a new match.
      return !corridorMatch || shallow(card.corridorMatch, corridorMatch) ? card : {...card, corridorMatch};
    };
    list.setCards(changeSome(list.cards(), update));
  }
  life.add(follow([clock.state], () => clock.state.getState().nowTickMs, updateCards));
}

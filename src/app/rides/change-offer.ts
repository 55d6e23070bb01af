import {shallow} from 'zustand/vanilla/shallow';
import {withoutUndefined} from '../../base/without-undefined';
import type {RideCard} from '../../ride/ride-card';
import {posterIdOf} from '../../ride/ride-posts';
import {buildSelectedMatchHistoryPatch, pickShared} from './card';
import {compareGroups} from './group-comparison';
import type {RideList} from './ride-list';

/** Shows an offer as it is now. The driver may have corrected its line: only what has changed since is written over it. */
export function changeOffer(list: RideList, known: RideCard, card: RideCard): void {
  const before = new Map<string, unknown>(Object.entries(buildSelectedMatchHistoryPatch(known)));
  const {segmentIndexes, ...offer} = buildSelectedMatchHistoryPatch(card);
  const changed = Object.entries(offer).filter(([name, value]) => !shallow(value, before.get(name)));
  const post = {segmentIndexes, text: card.message.text, senderId: posterIdOf(card)}; // A notification only knew her name.
  list.changeRide(card.id, {
    card: () => card,
    record: ride => withoutUndefined({...ride, ...pickShared(card), ...post, ...Object.fromEntries(changed)}),
  });
  if (card.match.segment.priceVnd !== known.match.segment.priceVnd) compareGroups(list, card);
}

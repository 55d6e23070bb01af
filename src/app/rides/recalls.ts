import type {FilterMatch} from '../../core/filters/judge-offer';
import {readOffers} from '../../core/text/read-offers';
import type {RideCard, ZaloQuoteRef} from '../../ride/ride-card';
import type {ZaloEvents} from '../zalo';
import {answerIdsOf, postIdsOf, rideIdOf} from './card';
import {recomputeCrossGroupBadgesAfterRemoval} from './group-comparison';
import {isSameTrip, showOnly} from './other-rides';
import {quoteRefFinder} from './quote-ref';
import {quoteInstead} from './reposts';
import type {RideTools} from './ride-tools';

type Recall = ZaloEvents['recalled'];

/** Somebody deletes what he has written: an offer that is a ride already, or the driver his "ok". */
export function followRecalls(tools: RideTools & {giveBack(card: RideCard): void}) {
  const {life, zalo, chat, list, waiting, giveBack} = tools;
  /** The driver has taken his "ok" back in the chat or in the messenger itself. */
  function followOwn(recall: Recall) {
    const ids = recall.isSelf ? postIdsOf(recall) : [];
    const isTakenBack = (card: RideCard) =>
      list.statusOf(card.id) === 'ACCEPTED' && answerIdsOf(card).some(id => ids.includes(id));
    for (const card of list.cards().filter(isTakenBack)) giveBack(card);
  }

  /** A ride stands until all its posts are gone. */
  function followPoster(recall: Recall) {
    const goneId = rideIdOf(recall.threadId, recall.msgId);
    const isPost = (card: RideCard) => card.posts?.some(({id, isGone}) => id === goneId && !isGone);
    const isDriven = ({id}: RideCard) => list.statusOf(id) === 'COMPLETED'; // It keeps its money.
    // Each new line tells of it once more.
    const recalled = list.cards().filter(card => !card.recalled && isPost(card) && !isDriven(card));
    if (recalled.length === 0) return;
    const findPost = quoteRefFinder(chat.state.getState().chatMessages);
    const gone = recalled.filter(card => !standsElsewhere(card, goneId, findPost));
    if (gone.length > 0) closeAll(new Set(gone.map(({id}) => id)));
  }

  /** Whether another post of the ride is left. Then that is quoted. */
  function standsElsewhere(card: RideCard, goneId: string, findPost: ReturnType<typeof quoteRefFinder>): boolean {
    const posts = (card.posts ?? []).map(post => (post.id === goneId ? {...post, isGone: true as const} : post));
    if (posts.every(({isGone}) => isGone)) return false;
    list.markRide(card.id, {posts});
    if (!postIdsOf(card.zaloQuoteRef).includes(goneId)) return true;
    const zaloQuoteRef = findPost(card);
    if (zaloQuoteRef && card.alternateMatches) showOnly(list, card, offerFinder(zaloQuoteRef));
    if (zaloQuoteRef) quoteInstead(list, card.id, zaloQuoteRef);
    else list.changeRide(card.id, {card: ({zaloQuoteRef: _, ...one}) => one});
    return true;
  }

  function closeAll(ids: ReadonlySet<string>) {
    waiting.callOff(...ids);
    for (const id of ids) {
      list.offerTracker.removeOffer(id);
      list.markRide(id, {recalled: true});
      list.changeRide(id, {card: card => ({...card, recalledAtMs: Date.now()})});
    }
    list.setCards(recomputeCrossGroupBadgesAfterRemoval(list.cards(), ids, list.offerTracker));
  }

  // A page of the history first tells what was deleted, and then what was posted in its place.
  life.add(zalo.on('recalled', recall => zalo.whenCaughtUp(() => followPoster(recall))));
  life.add(zalo.on('recalled', followOwn));
}

/** Where a list is gone, another post may offer some of its rides alone. */
function offerFinder({rawContent, timestampMs}: ZaloQuoteRef) {
  const rides = typeof rawContent === 'string' ? readOffers(rawContent, timestampMs) : [];
  return ({segment}: FilterMatch) => rides.some(ride => isSameTrip(ride, segment));
}

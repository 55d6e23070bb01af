import {remember} from '../../base/remember';
import type {FilterMatch} from '../../core/filters/judge-offer';
import type {RideSourceMessage} from '../../core/ride-source';
import {readOffers} from '../../core/text/read-offers';
import {DEFAULT_REPOST_DEDUP_MS, isRepost, mergeMatches} from '../../pipeline/card-reconciliation';
import type {MatchedCard} from '../../pipeline/pipeline-hooks';
import type {ReconcilableCard, RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isClosed, isReplySent, lastSeenAtMs} from '../../pipeline/ride-state';
import {matchesOf, withMatches} from './other-rides';
import {type FoundOffer, mayBeSame, type Reposts} from './reposts';
import type {RideTools} from './ride-tools';

/** Posters add to their lists, change them and post them again. */
export function createChangedLists({list}: RideTools, {isTaken, notePost, noteRepeat}: Reposts) {
  /** What the poster has offered a moment ago, but for this very post, of which a notification may have told. */
  function listOffered(message: RideSourceMessage): RideCard[] {
    const {receivedAtMs} = message;
    const isOffered = (card: RideCard) =>
      receivedAtMs - lastSeenAtMs(card) <= DEFAULT_REPOST_DEDUP_MS && !isClosed(card) && !card.acceptUndone;
    return list.cards().filter(card => isOffered(card) && isPoster(message, card));
  }

  /**
   * Tells which rides of a list were offered a moment ago, alone or among others: these are no news. What a card doesn't
   * show of its list is gone, or was none for the driver, who may want it now that it pays something else.
   */
  function findOfferedBefore(message: RideSourceMessage): (ride: FoundOffer) => boolean {
    const cards = listOffered(message);
    return match => {
      const post = {id: message.id, message, match};
      const isForAsMuch = ({segment}: FoundOffer) => segment.priceVnd === match.segment.priceVnd;
      return cards.some(card =>
        [...matchesOf(card), ...offersOf(card.message).filter(isForAsMuch)].some(offer => isAgain(post, card, offer)),
      );
    };
  }

  /** Posters add to their lists and post them again: what is new gets a card, the other rides stay on theirs. */
  function onlyNews(post: MatchedCard): MatchedCard {
    const {message, zaloQuoteRef} = post;
    const rides = post.alternateMatches ? matchesOf(post) : [];
    const known = rides.length > 0 ? rides.filter(findOfferedBefore(message)) : [];
    if (known.length === 0) return post;
    const left = rides.filter(match => !known.includes(match));
    const cards = listOffered(message);
    const isOnList = (card: RideCard, offer: FoundOffer) => known.some(match => isAgain({...post, match}, card, offer));
    /** Without news one of the cards stands for the post, unless its first ride has been answered already. */
    const hasOwnCard = left.length > 0 || isReplySent(post.replyResult);
    const standing = hasOwnCard ? undefined : cards.find(card => isOnList(card, card.match));
    const isFollowed = (card: RideCard) => card !== standing && matchesOf(card).some(offer => isOnList(card, offer));
    for (const card of cards.filter(isFollowed)) {
      // Where its own ride is on the list no more, an answer has to quote the post that has it.
      if (isOnList(card, card.match)) noteRepeat(card, message, zaloQuoteRef, known);
      else notePost(card, zaloQuoteRef, message.text);
      if (isTaken(card)) continue;
      list.markRide(card.id, {lastBumpedAtMs: message.receivedAtMs, bumpCount: (card.bumpCount ?? 0) + 1});
    }
    /** What the poster asks now for a ride that stands beside the first one of its card. */
    const correct = (card: RideCard, shown: FilterMatch) =>
      mergeMatches(shown, known.find(match => isAgain({...post, match}, card, shown)) ?? {});
    for (const card of cards) {
      const alternateMatches = card.alternateMatches?.map(shown => correct(card, shown));
      if (alternateMatches) list.changeRide(card.id, {card: one => ({...one, alternateMatches})});
    }
    const first = rides.find(match => standing && isAgain({...post, match}, standing, standing.match));
    return withMatches(post, first ? [first, ...rides.filter(match => match !== first)] : left) ?? post;
  }

  return {findOfferedBefore, onlyNews};
}

const offersOf = remember(new WeakMap<RideSourceMessage, FoundOffer[]>(), ({text, receivedAtMs}) =>
  readOffers(text, receivedAtMs).map(segment => ({segment})),
);

/** Whether a post offers a ride again that stands in the card's message. */
function isAgain(post: ReconcilableCard, card: RideCard, match: FoundOffer): boolean {
  const offer = {...card, match};
  return mayBeSame(post, offer) && isRepost(post, offer);
}

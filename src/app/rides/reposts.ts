import {remember} from '../../base/remember';
import {withoutUndefined} from '../../base/without-undefined';
import type {FilterMatch} from '../../core/filters/judge-offer';
import type {RideSourceMessage} from '../../core/ride-source';
import {readOffers, readPosted} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import type {HandleMessageOptions} from '../../pipeline/pipeline-hooks';
import {
  DEFAULT_REPOST_DEDUP_MS,
  isNews,
  isRepost,
  listOtherGroups,
  mayBeSameRide,
  mergeMatches,
  pickFresherQuoteRef,
} from '../../ride/card-reconciliation';
import {leavesAtMs, leavesByMs} from '../../ride/one-car';
import {
  type MatchedCard,
  type ReconcilableCard,
  type RideCard,
  withMatch,
  type ZaloQuoteRef,
} from '../../ride/ride-card';
import {hasWords, isForNext, isPoster, wordsOf} from '../../ride/ride-posts';
import {isAccepted, isClosed, isGone, lastSeenAtMs} from '../../ride/ride-state';
import {isMine} from '../../store/ride-record';
import {remembered} from '../base/remembered';
import {addPost} from './card';
import {changeOffer} from './change-offer';
import {matchesOf, withMatches} from './other-rides';
import type {RideList} from './ride-list';
import type {RideTools} from './ride-tools';

/** Posters offer a ride again, in the same words or in others, alone or in a list: which card is it, and what does it change? */
export function createReposts({list}: RideTools) {
  // Each offer is compared with them several times.
  const takenOf = remembered((cards: readonly RideCard[], statuses: ReturnType<RideList['cardStatuses']>) =>
    cards.filter(card => isAccepted(card, statuses.get(card.id)) && !isGone(card)),
  );
  const heardOf = remembered((cards: readonly RideCard[], nowMs: number) =>
    cards.filter(card => isFresh(card, nowMs) && !card.isUnheard),
  );
  const listTaken = () => takenOf(list.cards(), list.cardStatuses());

  /** The ride that the driver has just taken: its poster goes on for a while. Later the same words offer the next one. */
  function findJustTaken(post: ReconcilableCard): RideCard | undefined {
    const {receivedAtMs, text} = post.message;
    /** Until they leave, the customers of a list or of a named day are the same. */
    const isPlanned = (card: RideCard) =>
      (leavesAtMs(card) ?? 0) > receivedAtMs &&
      (card.match.segment.departureDayMs !== undefined || readOffers(text).length > 1);
    /** Whoever has not answered the app goes on in the same words. */
    const isAsked = (card: RideCard) =>
      !card.isPosterHeard &&
      !card.isSettled &&
      list.isAnswered(card) &&
      leavesByMs(card) > receivedAtMs &&
      isPoster(post.message, card) &&
      hasWords(card, wordsOf(post.message));
    const isRecent = (card: RideCard) =>
      receivedAtMs - (card.sentAcceptAtMs ?? 0) <= DEFAULT_REPOST_DEDUP_MS || isPlanned(card) || isAsked(card);
    /** Others copy a ride, and its poster may offer it at another fare in another group. */
    const isAgain = (card: RideCard) =>
      isRepost(post, card) || (isPoster(post.message, card) && mayBeSameRide(post, card));
    return listTaken().find(card => isAgain(card) && isRecent(card)) ?? findGoneSince(post);
  }

  /** The history comes from its end: an older post of a ride that is gone offers it to nobody. */
  function findGoneSince(post: ReconcilableCard): RideCard | undefined {
    const {timestampMs: postedAtMs = Infinity} = post.zaloQuoteRef ?? {};
    const isLater = (card: RideCard) => (card.zaloQuoteRef?.timestampMs ?? 0) > postedAtMs;
    return list
      .cardsOf(post.message)
      .find(card => isLater(card) && isClosed(card) && !card.recalled && holds(card, post));
  }

  /** What the poster has offered a moment ago. */
  const listOffered = (message: RideSourceMessage) =>
    list.cardsOf(message).filter(card => isFresh(card, message.receivedAtMs) && list.isOpen(card));

  /** Whether the driver sees the ride on no card, alone or among others, or it pays better now. */
  function isNewOffer(post: ReconcilableCard & {match: Pick<FilterMatch, 'autoAccept'>}): boolean {
    const heard = heardOf(list.cards(), post.message.receivedAtMs).flatMap(ridesOf);
    const tellsHour = ({match}: ReconcilableCard) => match.segment.departureMinute !== null;
    // The app promises him for an hour only if he hears of it.
    return isNews(post.match.autoAccept && tellsHour(post) ? heard.filter(tellsHour) : heard, post);
  }

  /** Whether nobody could take its ride any more, or only a notification has told of it, by which the app can't answer. */
  function isOfferedAnew(message: RideSourceMessage): boolean {
    const {id, text, receivedAtMs, sourceKind} = message;
    const offers = readOffers(text, receivedAtMs).map(segment => ({id, message, match: {segment}}));
    const latest = list.cardsOf(message).find(card => offers.some(post => holds(card, post)));
    if (!latest) return false;
    const isOnLineNow = sourceKind === 'zalo-web' && latest.message.sourceKind !== sourceKind && !latest.zaloQuoteRef;
    return isOnLineNow || isClosed(latest) || latest.acceptUndone === true;
  }

  /** Tells which rides of a list the driver has, or sees on a card, alone or among others: these are no news. */
  function findOfferedBefore(message: RideSourceMessage) {
    const cards = listOffered(message);
    return (match: Pick<FilterMatch, 'segment'>) => {
      const post = {id: message.id, message, match};
      return findJustTaken(post) !== undefined || cards.some(card => holds(card, post));
    };
  }

  /** Posters add to their lists, change them and post them again: the card shows the latest. */
  function showLatest(post: MatchedCard) {
    const {message, alternateMatches} = post;
    const rides = matchesOf(post);
    const isSameList = (card: RideCard) => rides.some(match => holds(card, {...post, match}));
    const known = alternateMatches && listOffered(message).find(isSameList);
    if (!known) return;
    const {text} = message;
    changeOffer(list, known, {...(withMatches<RideCard>(known, rides) ?? known), message: {...known.message, text}});
  }

  /**
   * Notes a post with the rides that it offers again: its poster may delete the older one, and what is said below this one
   * is for them. She may correct an offer to one that no filter wants: the driver sees that.
   */
  function followPost(message: RideSourceMessage, {zaloQuoteRef}: HandleMessageOptions) {
    const offered = listOffered(message);
    // Of most posters the driver sees no other ride: then the message need not be read once more.
    if (offered.length === 0 && !listTaken().some(card => isPoster(message, card))) return;
    const offers = readOffers(message.text, message.receivedAtMs);
    for (const segment of offers) {
      const post = withoutUndefined({id: message.id, message, match: {segment}, zaloQuoteRef});
      const card = findJustTaken(post) ?? offered.find(one => isRepost(post, one));
      if (!card || !isPoster(message, card) || (isMine(list.statusOf(card.id)) && isForNext(post, card))) continue;
      list.markRide(card.id, {...listOtherGroups(card, post), posts: addPost(card, zaloQuoteRef, message.text)});
      const isInGroup = !card.zaloQuoteRef || card.zaloQuoteRef.threadId === zaloQuoteRef?.threadId;
      const isOfAll = !card.alternateMatches || offers.length > 1;
      if (zaloQuoteRef && list.isOpen(card) && isInGroup && isOfAll && pickFresherQuoteRef(card, {zaloQuoteRef}))
        quoteInstead(list, card.id, zaloQuoteRef);
    }
  }

  return {findJustTaken, isNewOffer, isOfferedAnew, findOfferedBefore, showLatest, followPost};
}

/** Seen a moment ago. */
const isFresh = (card: RideCard, nowMs: number) => nowMs - lastSeenAtMs(card) <= DEFAULT_REPOST_DEDUP_MS;

/** Whether the post offers one of the card's rides again. */
const holds = (card: RideCard, post: ReconcilableCard) => ridesOf(card).some(ride => isRepost(post, ride));

/** Each ride of the card by itself. The same objects each time: what is compared of them is worked out once. */
const ridesOf = remember(new WeakMap<RideCard, readonly ReconcilableCard[]>(), card =>
  card.alternateMatches ? matchesOf(card).map(match => ({...card, match})) : [card],
);

/** Answers quote another post from now on, whose terms may differ. What the driver has agreed on holds. */
export function quoteInstead(list: RideList, id: string, zaloQuoteRef: ZaloQuoteRef) {
  const card = list.findCard(id);
  if (!card) return;
  const text = typeof zaloQuoteRef.rawContent === 'string' ? zaloQuoteRef.rawContent : '';
  const message = {...card.message, text};
  const isMeant = (segment: TripSegment) => isRepost({id, message, match: {segment}}, card);
  const segment = isAccepted(card, list.statusOf(card.id))
    ? undefined
    : readPosted({...message, receivedAtMs: lastSeenAtMs(card)}).find(one => !one.isNoiseOrTaken && isMeant(one));
  const corrected = segment ? withMatch(card, mergeMatches(card.match, {segment})) : card;
  changeOffer(list, card, {...corrected, zaloQuoteRef});
}

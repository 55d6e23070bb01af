import {withoutUndefined} from '../../base/without-undefined';
import type {FilterMatch} from '../../core/filters/judge-offer';
import type {RideSourceMessage} from '../../core/ride-source';
import {isSameGroup} from '../../core/same-group';
import {readOffers} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {
  DEFAULT_REPOST_DEDUP_MS,
  isRepost,
  isSameRide,
  listOtherGroups,
  mergeMatches,
  pickFresherQuoteRef,
} from '../../pipeline/card-reconciliation';
import {leavesAtMs} from '../../pipeline/one-car';
import type {HandleMessageOptions, MatchedCard} from '../../pipeline/pipeline-hooks';
import {groupsOf, type ReconcilableCard, type RideCard, withMatch, type ZaloQuoteRef} from '../../pipeline/ride-card';
import {isPoster, isPostOf, isSameOffer} from '../../pipeline/ride-posts';
import {isAccepted, isClosed, lastSeenAtMs} from '../../pipeline/ride-state';
import {addPost, buildSelectedMatchHistoryPatch, postsOf} from './card';
import {matchesOf, withMatches} from './other-rides';
import type {RideList} from './ride-list';
import type {RideTools} from './ride-tools';

export type Reposts = ReturnType<typeof createReposts>;

/** Posters offer a ride again, in the same words or in others: which card is it, and what does it change? */
export function createReposts({list, waiting}: RideTools) {
  const isTaken = (card: RideCard) => isAccepted(card, list.statusOf(card.id));

  /** The rides that the driver has just taken: their posters go on for a while. Later the same words offer the next one. */
  function listJustTaken(post: ReconcilableCard): RideCard[] {
    const {receivedAtMs, text} = post.message;
    /** A list in the same words has the same customers all day. */
    const isOfList = (card: RideCard) =>
      (leavesAtMs(card) ?? 0) > receivedAtMs && isPostOf(post.message, card) && readOffers(text).length > 1;
    const isFresh = (card: RideCard) =>
      receivedAtMs - (card.sentAcceptAtMs ?? 0) <= DEFAULT_REPOST_DEDUP_MS || isOfList(card);
    return list.cards().filter(card => isTaken(card) && isFresh(card) && !isClosed(card));
  }

  function findJustTaken(post: ReconcilableCard): RideCard | undefined {
    const taken = listJustTaken(post);
    if (taken.length === 0) return undefined; // Most often: then the message need not be read once more.
    return taken.find(card => isPoster(post.message, card) && isSameRide(post, card));
  }

  /** A list that is posted again, without the rides of it that he has. */
  function withoutOwn(post: MatchedCard): MatchedCard {
    if (!post.alternateMatches) return post;
    const left = matchesOf(post).filter(match => !findJustTaken({...post, match}));
    return withMatches(post, left) ?? post;
  }

  /** Notes a list with the rides of it that he has: what its poster says below may be for them. */
  function noteList(post: ReconcilableCard) {
    for (const card of listJustTaken(post).filter(one => isPostOf(post.message, one)))
      notePost(card, post.zaloQuoteRef, post.message.text);
  }

  function notePost(card: RideCard, ref: ZaloQuoteRef | undefined, text: string) {
    const posts = addPost(card, ref, text);
    if (posts !== card.posts) list.markRide(card.id, {posts});
  }

  /** Notes a post that says nothing new: its poster may delete the older one, and answers have to quote what stands. */
  function onRepeat(repeat: RideSourceMessage, {zaloQuoteRef}: HandleMessageOptions) {
    const offers = () =>
      readOffers(repeat.text, repeat.receivedAtMs).map(segment => ({id: repeat.id, message: repeat, match: {segment}}));
    /** A notification may have told of it first, in words that no card has noted. */
    const isOffered = (card: RideCard) => isPoster(repeat, card) && offers().some(offer => isSameOffer(offer, card));
    const isSameRide = (card: RideCard) =>
      !isClosed(card) &&
      groupsOf(card).some(group => isSameGroup(group, repeat)) &&
      (isPostOf(repeat, card) || isOffered(card));
    const [latest, ...others] = list.cards().filter(isSameRide);
    if (!latest) return;
    const ids = new Set(postsOf(latest).map(({id}) => id));
    const ofList = others.filter(card => postsOf(card).some(({id}) => ids.has(id)));
    for (const card of [latest, ...ofList]) noteRepeat(card, repeat, zaloQuoteRef);
  }

  function noteRepeat(card: RideCard, repeat: RideSourceMessage, zaloQuoteRef?: ZaloQuoteRef, offers?: FoundOffer[]) {
    notePost(card, zaloQuoteRef, repeat.text);
    if (zaloQuoteRef && pickFresherQuoteRef(card, {zaloQuoteRef})) quoteInstead(list, card, zaloQuoteRef, offers);
  }

  /**
   * Notes a post that nothing wants with its ride. The hour of the driver's own ride is taken, so its next post is none
   * for him, but what is said below that is. A ride on offer may be corrected to one that his filters do not want: he sees
   * that, and the app does not answer it.
   */
  function onNoMatch(message: RideSourceMessage, offers: readonly TripSegment[], {zaloQuoteRef}: HandleMessageOptions) {
    const isOffered = (card: RideCard) =>
      message.receivedAtMs - lastSeenAtMs(card) <= DEFAULT_REPOST_DEDUP_MS &&
      isPoster(message, card) &&
      !isClosed(card) &&
      !isTaken(card);
    for (const segment of offers.filter(({isNoiseOrTaken}) => !isNoiseOrTaken)) {
      const post = withoutUndefined({id: message.id, message, match: {segment}, zaloQuoteRef});
      if (!list.cards().some(one => mayBeSame(post, one))) continue;
      const own = findJustTaken(post);
      const card = own ?? list.cards().find(one => isOffered(one) && isRepost(post, one));
      if (card) notePost(card, zaloQuoteRef, message.text);
      if (own || !card) continue;
      const others = listOtherGroups(card, post);
      if (others) list.markRide(card.id, others);
      const isInGroup = card.zaloQuoteRef?.threadId === zaloQuoteRef?.threadId;
      if (!zaloQuoteRef || !isInGroup || !pickFresherQuoteRef(card, {zaloQuoteRef})) continue;
      waiting.abortPendingAutoAcceptForIds(card.id);
      quoteInstead(list, card, zaloQuoteRef, [{segment}]);
    }
  }

  return {isTaken, findJustTaken, withoutOwn, notePost, noteRepeat, noteList, onRepeat, onNoMatch};
}

/** Whether the roads may be the same: every message is compared with all cards, and most are told apart by that. */
export const mayBeSame = ({match: {segment: a}}: ReconcilableCard, {match: {segment: b}}: ReconcilableCard) =>
  (a.originId === b.originId || !a.originId || !b.originId) && (a.destId === b.destId || !a.destId || !b.destId);

/** Answers quote another post from now on, whose terms may differ. What the driver has agreed on holds. */
export function quoteInstead(list: RideList, card: RideCard, zaloQuoteRef: ZaloQuoteRef, offers?: FoundOffer[]) {
  const text = typeof zaloQuoteRef.rawContent === 'string' ? zaloQuoteRef.rawContent : '';
  const message = {...card.message, text};
  const isMeant = (match: FoundOffer) => isRepost({id: card.id, message, match}, card);
  const readPost = () =>
    readOffers(text, zaloQuoteRef.timestampMs ?? message.receivedAtMs).map((segment): FoundOffer => ({segment}));
  const offer = isAccepted(card, list.statusOf(card.id)) ? undefined : (offers ?? readPost()).find(isMeant);
  const corrected = offer ? withMatch(card, mergeMatches(card.match, offer)) : card;
  list.changeRide(card.id, {
    card: ({posts}) => withoutUndefined({...corrected, posts, zaloQuoteRef}),
    record: ride => withoutUndefined({...ride, ...findCorrections(card, corrected)}),
  });
}

/** With how it is answered, where that is known. */
export type FoundOffer = Pick<FilterMatch, 'segment'> & Partial<FilterMatch>;

/** The driver may have corrected his line: only what the poster has changed is written over it. */
export function findCorrections(known: RideCard, card: RideCard): Partial<Offer> {
  const before = new Map<string, unknown>(Object.entries(buildSelectedMatchHistoryPatch(known)));
  const offer = Object.entries(buildSelectedMatchHistoryPatch(card));
  return Object.fromEntries(offer.filter(([name, value]) => String(value) !== String(before.get(name))));
}

type Offer = ReturnType<typeof buildSelectedMatchHistoryPatch>;

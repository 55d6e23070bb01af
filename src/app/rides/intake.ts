/*
 * Turns a matched message into a card of the ride list, or merges it into the card its ride has
 * already, and reports the outcome with the id of that card. A match whose id has a record is only
 * completed. Any other is checked against the rides just taken, and what is left goes through
 * reconciliation with the stored cards. Chime and reply state come last, as both depend on the
 * outcome. The cards and the history live in the shared list, so nothing is kept here between two
 * calls.
 */
import {withoutUndefined} from '../../base/without-undefined';
import type {FilterMatch} from '../../core/filters/judge-offer';
import {readOffers} from '../../core/text/read-offers';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {DEFAULT_REPOST_DEDUP_MS, reconcileIncomingCard} from '../../ride/card-reconciliation';
import {type MatchedCard, type MatchedCardReconcileOutcome, type RideCard, withMatch} from '../../ride/ride-card';
import {isReplySent} from '../../ride/ride-state';
import {addRideHistoryItem, MAX_RIDE_HISTORY} from '../../store/ride-history';
import {addPost, createRideRecord, isUrgent} from './card';
import {changeOffer} from './change-offer';
import {compareGroups} from './group-comparison';
import {matchesOf, withMatches} from './other-rides';
import {applyCardReplyState} from './reply-state';
import {createReposts} from './reposts';
import type {RideTools} from './ride-tools';

/** A match becomes a card, or refreshes the card that its ride has already. */
export function createIntake(tools: RideTools) {
  const {outside, saved, clock, list} = tools;
  // The three named functions stay inside; the rest, followPost among it, goes out with the hooks.
  const {findJustTaken, isNewOffer, showLatest, ...reposts} = createReposts(tools);

  function onMatchedCard(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const outcome = list.findRecord(incoming.id) ? recognise(incoming) : takeOthers(incoming);
    const {targetCardId, mergedIntoExisting, shouldSpeakTts} = outcome;
    if (shouldSpeakTts) chime(incoming);

    const {replyResult: result, replyMethod: method} = incoming;
    const isAccepted = isReplySent(result);
    // The reply belongs to the card that was kept, whose id may differ from that of the message.
    const answered = {...incoming, id: targetCardId};
    // A reply that was not sent is noted only on a new card. One that existed before keeps the
    // reply state it had.
    if (result && (isAccepted || !mergedIntoExisting)) {
      applyCardReplyState(list, answered, {result, method, isAccepted});
    }
    if (isAccepted) list.changeRide(targetCardId, {record: ride => ({...ride, isAutoAnswer: true})});
    return outcome;
  }

  /** The same message once more, after a restart: it tells again what was not stored. */
  function recognise({id, zaloQuoteRef, corridorMatch}: MatchedCard): MatchedCardReconcileOutcome {
    // The card comes last in the spread, so the message only fills fields that the card lacks.
    list.changeRide(id, {card: card => withoutUndefined({zaloQuoteRef, corridorMatch, ...card})});
    const alreadyAccepted = list.statusOf(id) !== 'PENDING';
    return {targetCardId: id, mergedIntoExisting: true, alreadyAccepted, shouldSpeakTts: false};
  }

  /** Where the driver has the best ride of a list, he sees the others, and the app answers none by itself. */
  function takeOthers(incoming: MatchedCard): MatchedCardReconcileOutcome {
    // One post can match several times, so each match is looked up by itself.
    const findOwn = (match: FilterMatch) => findJustTaken({...incoming, match});
    const own = findOwn(incoming.match);
    const others = withMatches(
      incoming,
      matchesOf(incoming).filter(match => !findOwn(match)),
    );
    const outcome = others
      ? take(others)
      : {targetCardId: own?.id ?? incoming.id, mergedIntoExisting: true, shouldSpeakTts: false};
    // This counts only a post that offered nothing but rides he has. Without a count so far, the
    // first such post makes it 1.
    if (own && !others) list.markRide(own.id, {bumpCount: (own.bumpCount ?? 0) + 1});
    // A post of one new ride tells nothing of others.
    if (outcome.mergedIntoExisting || readOffers(incoming.message.text).length > 1)
      reposts.followPost(incoming.message, incoming);
    // This speaks of the main match alone. It is true even where the other rides of the list have
    // just got a card, and false where only a lesser match is his.
    return {...outcome, alreadyAccepted: own !== undefined};
  }

  // Whether the offer is new is asked first, while the list is still as it was before this post.
  function take(incoming: MatchedCard) {
    const shouldSpeakTts = isNewOffer(incoming);
    showLatest(incoming);
    const {zaloQuoteRef, message} = incoming;
    const isUnheard = clock.mustKeepQuiet() || undefined;
    const newCard: RideCard = {isUnheard, posts: addPost(incoming, zaloQuoteRef, message.text), ...incoming}; // Engines are slow to add fields to a copy.
    const before = list.cards();
    const {cards, isDuplicate, targetCardId} = reconcileIncomingCard(
      before,
      newCard,
      message.receivedAtMs, // Out of the messenger's history it is older than now.
      MAX_RIDE_HISTORY,
      DEFAULT_REPOST_DEDUP_MS,
      saved.getState().pinnedCardIds,
    );
    // The search runs over the cards from before, since a new card could not be told from an old
    // one afterwards. The list must be set before refresh, which reads the merged card from it.
    const known = before.find(({id}) => id === targetCardId);
    if (known) {
      list.setCards(cards);
      refresh(known, incoming);
    } else {
      compareGroups(list, newCard, cards);
      list.changeHistory(rides => addRideHistoryItem(rides, createRideRecord(newCard)));
    }
    return {targetCardId, mergedIntoExisting: isDuplicate, shouldSpeakTts};
  }

  /** Posted again in the chat, a silent ride is heard of. */
  function refresh(known: RideCard, {silent: isSilent, spokenText, zaloQuoteRef, message}: MatchedCard) {
    // The card is read afresh after the merge, while known still holds the state before it, which
    // changeOffer needs for comparison.
    const card = list.findCard(known.id);
    if (!card) return;
    // One audible post is enough to end silent, and one that is neither silent nor in quiet time
    // ends isUnheard. Neither can come back through a later post.
    const now = withoutUndefined({
      ...withMatch(card, card.match),
      posts: addPost(card, zaloQuoteRef, message.text),
      silent: isSilent && card.silent,
      spokenText: spokenText ?? card.spokenText,
      isUnheard: ((isSilent || clock.mustKeepQuiet()) && card.isUnheard) || undefined,
    });
    changeOffer(list, known, now);
  }

  // The vibration does not depend on the chime mode: with a mode other than 'all' or 'vip' the
  // phone still vibrates, unless power saving is on.
  function chime(card: MatchedCard) {
    if (card.silent || card.senderBlocked || clock.mustKeepQuiet()) return;
    const state = saved.getState();
    const {chimeMode, vibrateEnabled} = state.audioSettings;
    const isLoud = isUrgent(card, state);
    if (chimeMode === 'all' || (chimeMode === 'vip' && isLoud)) outside.ttsAdapter.playAlertChime(isLoud);
    if (vibrateEnabled && !state.uiSettings.powerSaverMode) outside.vibrate(120);
  }

  return {
    ...reposts,
    onMatchedCard,
    // Asks what the intake itself would ask, without making a card: a ride with a record or one
    // just taken is not spoken again.
    shouldSpeakForMatch: ride => !list.findRecord(ride.id) && !findJustTaken(ride) && isNewOffer(ride),
  } satisfies Partial<RidePipelineHooks>;
}

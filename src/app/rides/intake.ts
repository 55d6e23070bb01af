import {withoutUndefined} from '../../base/without-undefined';
import type {RideSourceMessage} from '../../core/ride-source';
import {isSameGroup} from '../../core/same-group';
import {DEFAULT_REPOST_DEDUP_MS, pickFresherQuoteRef, reconcileIncomingCard} from '../../pipeline/card-reconciliation';
import {COPIES_MS} from '../../pipeline/direct-copies';
import type {
  HandleMessageOptions,
  MatchedCard,
  MatchedCardReconcileOutcome,
  RidePipelineHooks,
} from '../../pipeline/pipeline-hooks';
import {groupsOf, type ReconcilableCard, type RideCard, withMatch} from '../../pipeline/ride-card';
import {isPostOf, isSameOffer, type Offer} from '../../pipeline/ride-posts';
import {isAccepted, isClosed, isReplySent, lastSeenAtMs} from '../../pipeline/ride-state';
import {ACCEPTED_MS, addRideHistoryItem, MAX_RIDE_HISTORY} from '../../store/ride-history';
import {buildSelectedMatchHistoryPatch, createRideRecord, isUrgent} from './card';
import {applyCrossGroupOfferComparison} from './group-comparison';
import {applyCardReplyState} from './reply-state';
import {changeOne} from './ride-list';
import type {RideTools} from './ride-tools';

/** A match becomes a card, or refreshes the card that its ride has already. */
export function createIntake({outside, saved, clock, filters, list}: RideTools) {
  function onMatchedCard(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const outcome = list.findRecord(incoming.id) ? recognise(incoming) : take(incoming);
    const {targetCardId, mergedIntoExisting, shouldSpeakTts} = outcome;
    if (shouldSpeakTts) chime(incoming);

    const {replyResult: result, replyMethod: method} = incoming;
    const isAccepted = isReplySent(result);
    const answered = {...incoming, id: targetCardId};
    if (result && (isAccepted || !mergedIntoExisting)) {
      applyCardReplyState(list, answered, {result, method, isAccepted});
    }
    if (isAccepted) {
      list.markAutoAccepted(targetCardId);
      filters.lockBookedSlotForCard(answered);
    }
    return outcome;
  }

  /** The same message once more, after a restart: it tells again what was not stored. */
  function recognise(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const {id, zaloQuoteRef, alternateMatches, corridorMatch} = incoming;
    const isPending = list.statusOf(id) === 'PENDING';
    const told = isPending ? {zaloQuoteRef, alternateMatches, corridorMatch} : {zaloQuoteRef};
    list.changeRide(id, {card: card => withoutUndefined({...told, ...card})});
    return {targetCardId: id, mergedIntoExisting: true, alreadyAccepted: !isPending, shouldSpeakTts: false};
  }

  function take(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const before = list.cards();
    const outcome = reconcileIncomingCard<RideCard>(
      before,
      incoming,
      incoming.message.receivedAtMs, // Out of the messenger's history it is older than now.
      MAX_RIDE_HISTORY,
      repostMsOf(incoming),
      list.idsThatMatter(),
    );
    const {cards, isDuplicate, targetCardId} = outcome;
    const known = before.find(({id}) => id === targetCardId);
    const alreadyAccepted = known !== undefined && isTaken(known);
    const shouldSpeakTts = outcome.shouldSpeakTts && !alreadyAccepted;
    if (isDuplicate) {
      // What the driver has agreed on holds, whatever its poster offers afterwards.
      list.setCards(alreadyAccepted ? changeOne(cards, known.id, card => ({...card, match: known.match})) : cards);
      refresh(targetCardId, incoming, shouldSpeakTts);
    } else {
      const isPending = ({id}: RideCard) => list.statusOf(id) === 'PENDING';
      list.setCards(applyCrossGroupOfferComparison(cards.slice(1), incoming, isPending, list.offerTracker));
      list.changeHistory(rides => addRideHistoryItem(rides, createRideRecord(incoming)));
    }
    return {targetCardId, mergedIntoExisting: isDuplicate, alreadyAccepted, shouldSpeakTts};
  }

  /** Posted again in the chat, a silent ride is heard of; one out of a notification can be quoted now. */
  function refresh(id: string, {silent: isSilent, zaloQuoteRef, message}: MatchedCard, isBetter: boolean) {
    list.changeRide(id, {
      card: ({silent, ...card}) =>
        withoutUndefined({
          zaloQuoteRef,
          ...withMatch(card, card.match),
          silent: isSilent && silent,
          postedSinceMs: zaloQuoteRef ? undefined : message.receivedAtMs,
          toldAtMs: zaloQuoteRef ? message.receivedAtMs : card.toldAtMs,
        }),
    });
    const card = list.findCard(id);
    if (!card) return;
    const {alsoInGroups, bumpCount, lastBumpedAtMs, postedSinceMs} = card;
    // The driver may have corrected his line: only a better offer is written over it.
    const offer = isBetter ? buildSelectedMatchHistoryPatch(card) : {};
    list.changeRide(id, {
      record: ride => withoutUndefined({...ride, ...offer, alsoInGroups, bumpCount, lastBumpedAtMs, postedSinceMs}),
    });
  }

  /** While the driver has a ride, its next post is no other one. */
  const repostMsOf = (ride: Offer) =>
    list.cards().some(card => isTaken(card) && isSameOffer(card, ride)) ? ACCEPTED_MS : DEFAULT_REPOST_DEDUP_MS;

  const isTaken = (card: RideCard) => isAccepted(card, list.statusOf(card.id));

  function chime(card: MatchedCard) {
    if (card.silent || card.senderBlocked || clock.mustKeepQuiet()) return;
    const state = saved.getState();
    const {chimeMode, vibrateEnabled} = state.audioSettings;
    const isLoud = isUrgent(card, state);
    if (chimeMode === 'all' || (chimeMode === 'vip' && isLoud)) outside.ttsAdapter.playAlertChime(isLoud);
    if (vibrateEnabled && !state.uiSettings.powerSaverMode) outside.vibrate(120);
  }

  /** Its poster may delete the older post now, and an answer has to quote what stands. */
  function onRepeat(repeat: RideSourceMessage, {zaloQuoteRef}: HandleMessageOptions) {
    const isSameRide = (card: RideCard) => !isClosed(card) && isPostOf(repeat, card);
    const card = list.cards().find(one => isSameRide(one) && groupsOf(one).some(group => isSameGroup(group, repeat)));
    if (!card) return;
    if (zaloQuoteRef) {
      const told = {toldAtMs: repeat.receivedAtMs, ...pickFresherQuoteRef(card, {zaloQuoteRef})};
      list.changeRide(card.id, {card: one => ({...one, ...told})});
      list.setPostedSince(card, undefined);
    } else if (repeat.receivedAtMs - Math.max(lastSeenAtMs(card), card.toldAtMs ?? 0) > COPIES_MS) {
      list.setPostedSince(card, repeat.receivedAtMs); // So late a notification tells of the next post.
    }
  }

  return {
    onMatchedCard,
    onRepeat,

    shouldSpeakForMatch({id, message, match, zaloQuoteRef}) {
      if (list.findRecord(id)) return false;
      const ride = withoutUndefined({id, message, match, zaloQuoteRef});
      const outcome = reconcileIncomingCard<ReconcilableCard>(
        list.cards(),
        ride,
        message.receivedAtMs,
        Infinity,
        repostMsOf(ride),
      );
      const known = list.findCard(outcome.targetCardId);
      return outcome.shouldSpeakTts && !(known && isTaken(known));
    },
  } satisfies Partial<RidePipelineHooks>;
}

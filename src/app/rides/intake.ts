import {withoutUndefined} from '../../base/without-undefined';
import type {RideSourceMessage} from '../../core/ride-source';
import {isSameGroup} from '../../core/same-group';
import type {TripSegment} from '../../core/text/trip-segment';
import {
  DEFAULT_REPOST_DEDUP_MS,
  isRepost,
  mergeMatches,
  pickFresherQuoteRef,
  reconcileIncomingCard,
} from '../../pipeline/card-reconciliation';
import {COPIES_MS} from '../../pipeline/direct-copies';
import type {
  HandleMessageOptions,
  MatchedCard,
  MatchedCardReconcileOutcome,
  RidePipelineHooks,
} from '../../pipeline/pipeline-hooks';
import {groupsOf, type ReconcilableCard, type RideCard, withMatch, type ZaloQuoteRef} from '../../pipeline/ride-card';
import {isPoster, isPostOf, isSameOffer, type Offer} from '../../pipeline/ride-posts';
import {isAccepted, isClosed, isReplySent, lastSeenAtMs} from '../../pipeline/ride-state';
import {ACCEPTED_MS, addRideHistoryItem, MAX_RIDE_HISTORY} from '../../store/ride-history';
import {addPost, buildSelectedMatchHistoryPatch, createRideRecord, isUrgent} from './card';
import {applyCrossGroupOfferComparison} from './group-comparison';
import {applyCardReplyState} from './reply-state';
import {changeOne} from './ride-list';
import type {RideTools} from './ride-tools';

/** A match becomes a card, or refreshes the card that its ride has already. */
export function createIntake({outside, saved, clock, list, waiting}: RideTools) {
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
    if (isAccepted) list.markAutoAccepted(targetCardId);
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
    if (known) {
      // What the driver has agreed on holds, whatever its poster offers afterwards, and grows old from then on.
      const {match, lastBumpedAtMs} = known;
      const keep = (card: RideCard) => withoutUndefined({...card, match, lastBumpedAtMs});
      const correct = (card: RideCard) =>
        incoming.zaloQuoteRef && card.zaloQuoteRef === incoming.zaloQuoteRef
          ? {...card, match: mergeMatches(match, incoming.match)} // The answer quotes that post, so its terms are meant.
          : card;
      list.setCards(changeOne(cards, known.id, alreadyAccepted ? keep : correct));
      refresh(known, incoming);
    } else {
      const isPending = ({id}: RideCard) => list.statusOf(id) === 'PENDING';
      list.setCards(applyCrossGroupOfferComparison(cards.slice(1), incoming, isPending, list.offerTracker));
      list.changeHistory(rides => addRideHistoryItem(rides, createRideRecord(incoming)));
    }
    return {targetCardId, mergedIntoExisting: isDuplicate, alreadyAccepted, shouldSpeakTts};
  }

  /** Posted again in the chat, a silent ride is heard of; one out of a notification can be quoted now. */
  function refresh(known: RideCard, {silent: isSilent, zaloQuoteRef, message}: MatchedCard) {
    const {id} = known;
    const posts = addPost(known, zaloQuoteRef, message.text);
    list.changeRide(id, {
      card: ({silent, ...card}) =>
        withoutUndefined({
          zaloQuoteRef,
          ...withMatch(card, card.match),
          silent: isSilent && silent,
          posts,
          postedSinceMs: zaloQuoteRef ? undefined : message.receivedAtMs,
          toldAtMs: zaloQuoteRef ? message.receivedAtMs : card.toldAtMs,
        }),
    });
    const card = list.findCard(id);
    if (!card) return;
    const {alsoInGroups, bumpCount, lastBumpedAtMs, postedSinceMs} = card;
    const offer = findCorrections(known, card);
    list.changeRide(id, {
      record: ride =>
        withoutUndefined({...ride, ...offer, alsoInGroups, bumpCount, lastBumpedAtMs, posts, postedSinceMs}),
    });
  }

  /** Once the driver has taken a ride, its next post is no other one for a while. Later the same words offer the next. */
  const isJustTaken = (card: RideCard, atMs: number) =>
    isTaken(card) && !isClosed(card) && atMs - (card.sentAcceptAtMs ?? 0) <= DEFAULT_REPOST_DEDUP_MS;

  const repostMsOf = (ride: Offer) =>
    list.cards().some(card => isJustTaken(card, ride.message.receivedAtMs) && isSameOffer(card, ride))
      ? ACCEPTED_MS
      : DEFAULT_REPOST_DEDUP_MS;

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
    notePost(card, zaloQuoteRef, repeat.text);
    if (zaloQuoteRef) {
      const told = {toldAtMs: repeat.receivedAtMs, ...pickFresherQuoteRef(card, {zaloQuoteRef})};
      list.changeRide(card.id, {card: one => ({...one, ...told})});
      list.setPostedSince(card, undefined);
    } else if (repeat.receivedAtMs - Math.max(lastSeenAtMs(card), card.toldAtMs ?? 0) > COPIES_MS) {
      list.setPostedSince(card, repeat.receivedAtMs); // So late a notification tells of the next post.
    }
  }

  /**
   * The hour of the driver's own ride is taken, so its next post is none for him. But what is said below that is for him.
   * A ride on offer may be corrected to one that his filters do not want: he sees that, and the app does not answer it.
   */
  function onNoMatch(message: RideSourceMessage, offers: readonly TripSegment[], {zaloQuoteRef}: HandleMessageOptions) {
    const isFresh = (card: RideCard) =>
      message.receivedAtMs - lastSeenAtMs(card) <= DEFAULT_REPOST_DEDUP_MS || isJustTaken(card, message.receivedAtMs);
    for (const card of list.cards().filter(one => isFresh(one) && isPoster(message, one) && !isClosed(one))) {
      const isAgain = (segment: TripSegment) => isRepost({id: message.id, message, match: {segment}}, card);
      const segment = offers.find(offer => !offer.isNoiseOrTaken && isAgain(offer));
      if (!segment) continue;
      notePost(card, zaloQuoteRef, message.text);
      const isInGroup = card.zaloQuoteRef?.threadId === zaloQuoteRef?.threadId;
      const latest = isInGroup && !isTaken(card) && pickFresherQuoteRef(card, {zaloQuoteRef});
      if (!latest) continue;
      waiting.abortPendingAutoAcceptForIds(card.id);
      const corrected = {...withMatch(card, mergeMatches(card.match, {segment})), ...latest};
      list.changeRide(card.id, {
        card: ({posts}) => withoutUndefined({...corrected, posts}),
        record: ride => withoutUndefined({...ride, ...findCorrections(card, corrected)}),
      });
    }
  }

  function notePost(card: RideCard, ref: ZaloQuoteRef | undefined, text: string) {
    const posts = addPost(card, ref, text);
    if (posts !== card.posts) list.markRide(card.id, {posts});
  }

  return {
    onMatchedCard,
    onRepeat,
    onNoMatch,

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

/** The driver may have corrected his line: only what the poster has changed is written over it. */
function findCorrections(known: RideCard, card: RideCard): Partial<ReturnType<typeof buildSelectedMatchHistoryPatch>> {
  const before = new Map<string, unknown>(Object.entries(buildSelectedMatchHistoryPatch(known)));
  const offer = Object.entries(buildSelectedMatchHistoryPatch(card));
  return Object.fromEntries(offer.filter(([name, value]) => String(value) !== String(before.get(name))));
}

import {withoutUndefined} from '../../base/without-undefined';
import {
  DEFAULT_REPOST_DEDUP_MS,
  mergeMatches,
  pickFresherQuoteRef,
  reconcileIncomingCard,
} from '../../pipeline/card-reconciliation';
import type {MatchedCard, MatchedCardReconcileOutcome, RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {type ReconcilableCard, type RideCard, withMatch} from '../../pipeline/ride-card';
import {isReplySent} from '../../pipeline/ride-state';
import {addRideHistoryItem, MAX_RIDE_HISTORY} from '../../store/ride-history';
import {addPost, createRideRecord, isUrgent} from './card';
import {createChangedLists} from './changed-lists';
import {applyCrossGroupOfferComparison} from './group-comparison';
import {applyCardReplyState} from './reply-state';
import {createReposts, findCorrections} from './reposts';
import {changeOne} from './ride-list';
import type {RideTools} from './ride-tools';

/** A match becomes a card, or refreshes the card that its ride has already. */
export function createIntake(tools: RideTools) {
  const {outside, saved, clock, list} = tools;
  const reposts = createReposts(tools);
  const {isTaken, findJustTaken, withoutOwn, notePost, noteList, onRepeat, onNoMatch} = reposts;
  const {findOfferedBefore, onlyNews} = createChangedLists(tools, reposts);

  function onMatchedCard(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const outcome = list.findRecord(incoming.id) ? recognise(incoming) : takeOthers(incoming);
    const {targetCardId, mergedIntoExisting, shouldSpeakTts} = outcome;
    if (shouldSpeakTts) chime(incoming);

    const {replyResult: result, replyMethod: method} = incoming;
    const isAccepted = isReplySent(result);
    const answered = {...incoming, id: targetCardId};
    if (result && (isAccepted || !mergedIntoExisting)) {
      applyCardReplyState(list, answered, {result, method, isAccepted});
    }
    if (isAccepted) list.changeRide(targetCardId, {record: ride => ({...ride, isAutoAnswer: true})});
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

  /** Where the driver has the best ride of a list, he sees the others, and the app answers none by itself. */
  function takeOthers(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const others = onlyNews(withoutOwn(incoming));
    const outcome = take(others);
    return others.match === incoming.match ? outcome : {...outcome, alreadyAccepted: true};
  }

  function take(incoming: MatchedCard): MatchedCardReconcileOutcome {
    const before = list.cards();
    const outcome = reconcileIncomingCard<RideCard>(
      before,
      incoming,
      incoming.message.receivedAtMs, // Out of the messenger's history it is older than now.
      MAX_RIDE_HISTORY,
      DEFAULT_REPOST_DEDUP_MS,
      saved.getState().pinnedCardIds,
    );
    const {cards, isDuplicate, targetCardId} = outcome;
    const known = before.find(({id}) => id === targetCardId);
    const own = known ? undefined : findJustTaken(incoming);
    if (own) {
      notePost(own, incoming.zaloQuoteRef, incoming.message.text);
      return {targetCardId: own.id, mergedIntoExisting: true, alreadyAccepted: true, shouldSpeakTts: false};
    }
    const alreadyAccepted = known !== undefined && isTaken(known);
    const shouldSpeakTts = outcome.shouldSpeakTts && !alreadyAccepted;
    if (known) {
      // What the driver has agreed on holds, whatever its poster offers afterwards, and grows old from then on.
      const {match, lastBumpedAtMs} = known;
      const keep = (card: RideCard) => withoutUndefined({...card, match, lastBumpedAtMs});
      /** The answer quotes that post, so its terms are meant. */
      const correct = (card: RideCard) => {
        const isQuoted = !card.zaloQuoteRef || card.zaloQuoteRef === incoming.zaloQuoteRef;
        const latest = isQuoted && pickFresherQuoteRef(card, incoming);
        return latest ? {...card, ...latest, match: mergeMatches(match, incoming.match)} : card;
      };
      list.setCards(changeOne(cards, known.id, alreadyAccepted ? keep : correct));
      refresh(known, incoming);
      const card = list.findCard(known.id);
      if (card && card.match.segment.priceVnd !== match.segment.priceVnd) compareGroups(list.cards(), card);
    } else {
      compareGroups(cards, incoming);
      list.changeHistory(rides => addRideHistoryItem(rides, createRideRecord(incoming)));
    }
    noteList(incoming);
    return {targetCardId, mergedIntoExisting: isDuplicate, alreadyAccepted, shouldSpeakTts};
  }

  /** Each card keeps its place. */
  function compareGroups(cards: RideCard[], card: RideCard) {
    const others = cards.filter(({id}) => id !== card.id);
    const compared = applyCrossGroupOfferComparison(others, card, list.cardStatuses(), list.offerTracker);
    const byId = new Map(compared.map(one => [one.id, one]));
    list.setCards(cards.map(one => byId.get(one.id) ?? one));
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
        }),
    });
    const card = list.findCard(id);
    if (!card) return;
    const {alsoInGroups, bumpCount, lastBumpedAtMs} = card;
    const offer = findCorrections(known, card);
    list.changeRide(id, {
      record: ride => withoutUndefined({...ride, ...offer, alsoInGroups, bumpCount, lastBumpedAtMs, posts}),
    });
  }

  function chime(card: MatchedCard) {
    if (card.silent || card.senderBlocked || clock.mustKeepQuiet()) return;
    const state = saved.getState();
    const {chimeMode, vibrateEnabled} = state.audioSettings;
    const isLoud = isUrgent(card, state);
    if (chimeMode === 'all' || (chimeMode === 'vip' && isLoud)) outside.ttsAdapter.playAlertChime(isLoud);
    if (vibrateEnabled && !state.uiSettings.powerSaverMode) outside.vibrate(120);
  }

  return {
    onMatchedCard,
    findOfferedBefore,
    onRepeat,
    onNoMatch,

    shouldSpeakForMatch({id, message, match, zaloQuoteRef}) {
      const ride = withoutUndefined({id, message, match, zaloQuoteRef});
      if (list.findRecord(id) || findJustTaken(ride)) return false;
      const outcome = reconcileIncomingCard<ReconcilableCard>(list.cards(), ride, message.receivedAtMs, Infinity);
      const known = list.findCard(outcome.targetCardId);
      return outcome.shouldSpeakTts && !(known && isTaken(known));
    },
  } satisfies Partial<RidePipelineHooks>;
}

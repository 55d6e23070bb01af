import {ERROR_TEXTS} from '../../base/error-texts';
import {computeJitteredDelayMs} from '../../pipeline/card-reconciliation';
import {findGroupDelayMs} from '../../pipeline/group-overrides';
import {mayAnswer} from '../../pipeline/may-answer';
import type {MatchedCard, RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import type {RideCard} from '../../pipeline/ride-card';
import {isClosed} from '../../pipeline/ride-state';
import type {ZaloClient} from '../outside';
import type {Answer} from './answer';
import {postIdsOf} from './card';
import type {RideTools} from './ride-tools';

/** An answer that may have arrived keeps its place in the quota for so long: a new line tells of it by then. */
const UNSURE_MS = 60_000;

/** An offer that comes so late has its takers right behind it. */
const LATE_MS = 10_000;
const READING_MS = 1000;

/** How the group is answered: by the client that brought the offer, or through the messenger's web page. */
export type AnswerRoad = {kind: 'direct'; client: ZaloClient} | {kind: 'page'};

interface MessengerAnswersTools extends RideTools {
  answer: Answer;
  hooks: RidePipelineHooks;
}

/** Answers the rides of the messenger for the driver, where he wants that: through its line or its web page. */
export function createMessengerAnswers(tools: MessengerAnswersTools) {
  const {outside, life, saved, zalo, chat, filters, list, waiting, answer, acceptOnce, hooks} = tools;
  const {toast} = outside;

  /** Ends at once when the driver does not want it. Of his filter's quota it holds a place until it ends. */
  async function autoAccept(match: MatchedCard, road: AnswerRoad): Promise<void> {
    const {targetCardId = match.id, alreadyAccepted = false} = match.reconcileOutcome ?? {};
    const ride: RideCard = {...match, id: targetCardId}; // A repost has another id than the card of its ride.
    const {filterId} = match.match;
    if (alreadyAccepted || !isOpen(ride) || !isWanted(ride)) return;
    if (!filters.tryReserveAutoAcceptSlot(filterId)) return;
    try {
      const restMs = await answerAfter(computeDelayMs(ride), ride, match.id, road);
      if (restMs && (await answerAfter(restMs, ride, match.id, road))) toast(ERROR_TEXTS.tooFast, 'warning');
    } finally {
      const release = () => filters.releaseAutoAcceptSlot(filterId);
      const isUnsure = list.statusOf(ride.id) === 'PENDING' && list.findRecord(ride.id)?.isAutoAnswer;
      if (isUnsure) life.after(UNSURE_MS, release);
      else release();
    }
  }

  /** Gives how long the account must rest before it may answer, where it would be too fast. */
  async function answerAfter(delayMs: number, ride: RideCard, messageId: string, road: AnswerRoad) {
    if (!(await awaitMoment(delayMs, ride, messageId, road))) return undefined;
    if (road.kind === 'page') {
      replyOnPage(ride);
      return undefined;
    }
    const reply = await acceptOnce(ride, () => quote(ride));
    if (!reply || reply.ok) return undefined;
    const {restMs, abortFallback, error, latencyMs} = reply;
    if (restMs) return restMs;
    if (abortFallback) toast(error, 'warning');
    else if (isStillMeant(ride)) replyOnPage(ride, latencyMs);
    return undefined;
  }

  /** True when the ride is still to be answered after the wait. */
  async function awaitMoment(delayMs: number, ride: RideCard, messageId: string, road: AnswerRoad): Promise<boolean> {
    const ids = [ride.id, messageId, ...postIdsOf(ride.zaloQuoteRef)];
    const isDue = delayMs === 0 || (await waiting.wait(ids, delayMs));
    if (road.kind === 'page') {
      return isDue && !zalo.state.getState().telemetry.wsConnected && isStillMeant(ride);
    }
    if (delayMs === 0) return true;
    if (zalo.client() !== road.client) return false;
    const isMeant = isDue && isStillMeant(ride);
    const {match, message} = ride;
    // Another group's answer has won him the ride: nothing was called off.
    const isHis =
      list.statusOf(ride.id) !== 'DISMISSED' &&
      hooks.isAlreadyAcceptedRide?.(match.segment, message.text, message.groupId, message);
    if (!isMeant && !isHis) toast('Đã huỷ tự nhận vì cuốc vừa thay đổi', 'warning');
    return isMeant;
  }

  function computeDelayMs({message}: RideCard): number {
    const delayMs =
      findGroupDelayMs({hooks, message}) ?? computeJitteredDelayMs(saved.getState().uiSettings.autoAcceptDelayMs);
    const isLate = Date.now() - zalo.phoneTimeOf(message.sentAtMs) > LATE_MS;
    return isLate ? Math.max(delayMs, READING_MS) : delayMs;
  }

  /** A poster may correct his offer during the wait, and then delete the post that the wait began with. */
  function withLatestPost(ride: RideCard): RideCard {
    const {zaloQuoteRef, match = ride.match} = list.findCard(ride.id) ?? {};
    const isOfGroup = zaloQuoteRef && zaloQuoteRef.threadId === ride.zaloQuoteRef?.threadId;
    return isOfGroup ? {...ride, zaloQuoteRef, match} : ride;
  }

  /** Nobody has the ride or has called it off, and the driver has not dismissed it. */
  function isOpen(ride: RideCard): boolean {
    const card = list.findCard(ride.id);
    const {zaloQuoteRef: ref} = withLatestPost(ride);
    const isOver =
      !['PENDING', 'EXPIRED'].includes(list.statusOf(ride.id)) ||
      (card && (isClosed(card) || DECIDED.has(card.lifecycleStatus)));
    const isGone = ref && (chat.isMessageRecalled(ref) || waiting.isTaken(postIdsOf(ref)));
    return !isOver && !isGone;
  }

  const isWanted = (ride: RideCard) => mayAnswer({hooks, verdict: ride.corridorMatch, ...ride});

  /** The same as at first, but for his place in the quota, which he holds by now. */
  const isStillMeant = (ride: RideCard): boolean =>
    isOpen(ride) && isWanted(withLatestPost(ride)) && filters.canAutoAcceptFilter(ride.match.filterId, true);

  async function quote(ride: RideCard) {
    const reply = await answer.sendZaloQuoteForCard(withLatestPost(ride), true);
    if (reply.ok) toast('⚡ Đã tự động trích dẫn nhận cuốc!');
    return reply;
  }

  function replyOnPage(ride: RideCard, latencyMs?: number) {
    if (!answer.sendPageReplyForCard(ride, latencyMs)) return;
    list.markAutoAccepted(ride.id);
    filters.recordAutoAcceptSuccess(ride.match.filterId);
    saved.flush();
  }

  return autoAccept;
}

/** By the driver, or for him. */
const DECIDED: ReadonlySet<RideCard['lifecycleStatus']> = new Set(['accepted_by_me', 'recalled_by_me']);

import {ERROR_TEXTS} from '../../base/error-texts';
import {findGroupDelayMs} from '../../pipeline/group-overrides';
import {mayAnswer} from '../../pipeline/may-answer';
import type {RidePipelineHooks} from '../../pipeline/pipeline-hooks';
import {computeJitteredDelayMs} from '../../ride/card-reconciliation';
import type {MatchedCard, RideCard} from '../../ride/ride-card';
import type {ZaloClient} from '../outside';
import type {Answer} from './answer';
import {postIdsOf} from './card';
import type {RideTools} from './ride-tools';

/** An answer that may have arrived keeps its place in the quota for so long: the line tells of it by then. */
const UNSURE_MS = 60_000;

/** An offer that comes so late has its takers right behind it. */
const LATE_MS = 10_000;
const READING_MS = 1000;

/** Answers the rides of the messenger for the driver, where he wants that: through its line or its web page. */
export function createMessengerAnswers(tools: RideTools & {answer: Answer; hooks: RidePipelineHooks}) {
  const {outside, life, saved, zalo, chat, filters, list, waiting, answer, acceptOnce, hooks} = tools;
  const {toast} = outside;

  /**
   * Answers through the client that brought the offer; without one, through the web page. Ends at once when the driver does
   * not want it. Of his filter's quota it holds a place until it ends.
   */
  async function autoAccept(match: MatchedCard, client?: ZaloClient): Promise<void> {
    const {targetCardId = match.id, alreadyAccepted = false} = match.reconcileOutcome ?? {};
    const ride: RideCard = {...match, id: targetCardId}; // A repost has another id than the card of its ride.
    const {filterId} = match.match;
    if (alreadyAccepted || !isOpen(ride) || !isWanted(ride)) return;
    if (!filters.tryReserveAutoAcceptSlot(filterId)) return;
    try {
      const restMs = await answerAfter(computeDelayMs(ride), ride, client);
      if (restMs && (await answerAfter(restMs, ride, client))) toast(ERROR_TEXTS.tooFast, 'warning');
    } finally {
      const isUnsure = list.statusOf(ride.id) === 'PENDING' && list.findRecord(ride.id)?.isAutoAnswer;
      life.after(isUnsure ? UNSURE_MS : 0, () => filters.releaseAutoAcceptSlot(filterId));
    }
  }

  /** Gives how long the account must rest before it may answer, where it would be too fast. */
  async function answerAfter(delayMs: number, ride: RideCard, client: ZaloClient | undefined) {
    const ids = [ride.id, ...postIdsOf(ride.zaloQuoteRef)];
    const isMeant = delayMs === 0 || ((await waiting.wait(ids, delayMs)) && isStillMeant(ride));
    const isSameRoad = client ? zalo.client() === client : !zalo.state.getState().telemetry.wsConnected;
    if (!isSameRoad) return undefined;
    if (!isMeant) {
      if (client && !isWon(ride)) toast('Đã huỷ tự nhận vì cuốc vừa thay đổi', 'warning');
      return undefined;
    }
    if (!client) {
      answer.sendPageReplyForCard(ride, true);
      return undefined;
    }
    const reply = await acceptOnce(ride, () => answer.sendZaloQuoteForCard(withLatestPost(ride), true));
    if (reply?.ok) toast('⚡ Đã tự động trích dẫn nhận cuốc!');
    if (!reply || reply.ok || reply.restMs) return reply?.restMs;
    if (reply.abortFallback) toast(reply.error, 'warning');
    else if (isStillMeant(ride)) answer.sendPageReplyForCard(ride, true, reply.latencyMs);
    return undefined;
  }

  /** Another group's answer has won him the ride: nothing was called off. */
  const isWon = ({id, match, message}: RideCard) =>
    list.statusOf(id) !== 'DISMISSED' &&
    hooks.isAlreadyAcceptedRide?.(match.segment, message.text, message.groupId, message);

  function computeDelayMs({message}: RideCard): number {
    const delayMs =
      findGroupDelayMs({hooks, message}) ?? computeJitteredDelayMs(saved.getState().uiSettings.autoAcceptDelayMs);
    const isLate = Date.now() - zalo.phoneTimeOf(message.sentAtMs) > LATE_MS;
    return isLate ? Math.max(delayMs, READING_MS) : delayMs;
  }

  /** During the wait she may correct her offer, and delete its first post. A card from before a restart asks for no answer. */
  function withLatestPost(ride: RideCard): RideCard {
    const {zaloQuoteRef, match = ride.match} = list.findCard(ride.id) ?? {};
    const isOfGroup = zaloQuoteRef && zaloQuoteRef.threadId === ride.zaloQuoteRef?.threadId;
    return isOfGroup ? {...ride, zaloQuoteRef, match: {...match, autoAccept: ride.match.autoAccept}} : ride;
  }

  /** Nobody has the ride or has called it off, and the driver has not dismissed it. */
  function isOpen(ride: RideCard): boolean {
    const {zaloQuoteRef: ref} = withLatestPost(ride);
    const isGone = ref && chat.isMessageRecalled(ref);
    return !isGone && list.isOpen(list.findCard(ride.id) ?? ride);
  }

  const isWanted = (ride: RideCard) => mayAnswer({hooks, verdict: ride.corridorMatch, ...ride});

  /** Asks what was asked before the wait, but for his place in the quota, which he holds by now. */
  const isStillMeant = (ride: RideCard): boolean =>
    isOpen(ride) && isWanted(withLatestPost(ride)) && filters.canAutoAcceptFilter(ride.match.filterId, true);

  return autoAccept;
}

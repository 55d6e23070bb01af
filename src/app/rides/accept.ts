import {withoutUndefined} from '../../base/without-undefined';
import {formatRejectReasonVi} from '../../core/filters/reject-reasons';
import {nameReplyMethod} from '../../pipeline/matched-card';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import type {RideCard} from '../../ride/ride-card';
import {isSameOffer} from '../../ride/ride-posts';
import {isClosed, isReplySent} from '../../ride/ride-state';
import {isMine, SAMPLE_GROUP_ID} from '../../store/ride-record';
import type {Answer} from './answer';
import {postIdsOf} from './card';
import {applyCardReplyState} from './reply-state';
import type {RideTools} from './ride-tools';

/** The driver takes a ride: the best way of telling the group first, then the next best. */
export function createAccept(tools: RideTools & {answer: Answer; pipeline: RidePipelineController}) {
  const {outside, life, saved, device, zalo, filters, list, waiting, answer, acceptOnce, pipeline} = tools;
  const {toast, ask} = outside;

  /** The card holds the ride that the driver chose, where the message has several. */
  const handleAcceptCard = (card: RideCard): Promise<void> =>
    acceptOnce(card, async () => {
      waiting.callOff(card.id, ...postIdsOf(card.zaloQuoteRef)); // The driver is faster than the timer.
      if (isMine(list.statusOf(card.id))) return; // A second tap came after the answer.
      if (acceptOnce.running().some(other => other.id !== card.id && isSameOffer(other, card))) return; // On its other card.
      const reason = answer.explainWithdrawal(card);
      if (reason) toast(reason, 'warning');
      else if ((await isMeant(card)) && !(await acceptWithQuote(card))) await acceptOtherwise(card);
    });

  /** A tap alone promises him to no second customer at the hour of his own. */
  async function isMeant({match}: RideCard): Promise<boolean> {
    const own = list.findBooked(match);
    if (!own) return true;
    const title = formatRejectReasonVi('SCHEDULE_CONFLICT');
    const message = [own.label, 'Bạn vẫn nhận thêm cuốc này?'].filter(Boolean).join('. ');
    return (await ask({title, message, buttons: [{label: 'Không'}, {label: 'Nhận chuyến'}]})) === 1;
  }

  /** False when another way may do better. */
  async function acceptWithQuote(card: RideCard): Promise<boolean> {
    const tellSlow = () =>
      list.statusOf(card.id) === 'PENDING' && toast('Mạng yếu — đang gửi lời nhận cuốc...', 'warning');
    const stopWaiting = life.after(SLOW_MS, tellSlow);
    if (card.message.sourceKind === 'zalo-web') await zalo.awaitLine();
    // The driver had answered before the app ended, as the line tells now, or doesn't want the ride any more.
    if (list.statusOf(card.id) !== 'PENDING') return true;
    const zaloQuoteRef = card.zaloQuoteRef ?? list.findCard(card.id)?.zaloQuoteRef;
    const reply = await answer.sendZaloQuoteForCard(withoutUndefined({...card, zaloQuoteRef}), false);
    stopWaiting();
    if (reply.ok) finish(card, `⚡ Đã trả lời trích dẫn “${card.match.replyText}”!`);
    else if (reply.abortFallback) toast(reply.error, 'warning');
    return reply.ok || reply.abortFallback;
  }

  async function acceptOtherwise(card: RideCard) {
    if (card.message.sourceKind === 'zalo-web' && saved.getState().zaloDirectEnabled) await acceptOnPage(card);
    else if (card.message.groupId === SAMPLE_GROUP_ID) acceptSample(card);
    else await acceptThroughSource(card);
  }

  async function acceptOnPage(card: RideCard) {
    const {replyText} = card.match;
    const live = list.findCard(card.id) ?? card;
    if (isClosed(live)) {
      toast('Cuốc này vừa thay đổi hoặc đã có người nhận.', 'warning');
    } else if (answer.sendPageReplyForCard(card, false)) {
      finish(card, `✓ Đã gửi trực tiếp “${replyText}” vào Zalo!`);
    } else if (device.copyText(REPLY_LABEL, replyText)) {
      await device.openZaloApp();
      const result = {...COPIED, detail: 'COPIED_AND_OPENED_ZALO'};
      applyCardReplyState(list, card, {result, method: 'FALLBACK_COPY', isAccepted: false});
      toast('Chưa gửi trực tiếp được — đã chép sẵn câu trả lời, bạn mở Zalo dán vào nhóm nhé.', 'warning');
    }
  }

  function acceptSample(card: RideCard) {
    const {replyText} = card.match;
    if (!device.copyText(REPLY_LABEL, replyText)) return;
    applyCardReplyState(list, card, {result: COPIED, method: 'FALLBACK_COPY', isAccepted: true});
    toast(`Đã sao chép mẫu “${replyText}” và đánh dấu Đã nhận!`); // Nobody comes back from there.
  }

  /** Through the notification that brought the offer, or at the exchange. */
  async function acceptThroughSource(card: RideCard) {
    const {replyText} = card.match;
    const isDispatch = card.message.sourceKind === 'internal-dispatch';
    const result = await pipeline.manualAccept(card);
    const method = nameReplyMethod(card.message, result);
    applyCardReplyState(list, card, {result, method, isAccepted: result.outcome !== 'FAILED'});
    if (isReplySent(result)) {
      finish(
        card,
        isDispatch ? '✓ Đã xác nhận nhận cuốc trên Sàn đội xe!' : `Đã trả lời trực tiếp “${replyText}” vào Zalo!`,
      );
    } else if (result.outcome === 'FALLBACK_OPENED_CHAT_AND_COPIED') {
      finish(card, `Đã sao chép “${replyText}” và mở Zalo — chỉ cần Dán & Gửi!`);
    } else if (device.copyText(REPLY_LABEL, replyText)) {
      toast('Đã chép câu trả lời — bạn mở Zalo dán và gửi nhé.', 'warning');
    }
  }

  function finish(card: RideCard, text: string) {
    filters.maybeSuggestReturnTrip(card);
    toast(text);
  }

  return handleAcceptCard;
}

/** A driver who has heard nothing by then taps again, or answers in the messenger too. */
const SLOW_MS = 2500;

export const REPLY_LABEL = 'PelmorReply';

const COPIED = {outcome: 'FALLBACK_OPENED_CHAT_AND_COPIED', latencyMs: 0} as const;

import {attemptAsync} from '../../base/attempt';
import {ERROR_TEXTS, toDriverFriendlyErrorVi} from '../../base/error-texts';
import {pick} from '../../base/pick';
import {withoutUndefined} from '../../base/without-undefined';
import {MINUTE_MS} from '../../core/pickup-time';
import {isSameGroup} from '../../core/same-group';
import type {RideCard, ZaloQuoteRef} from '../../ride/ride-card';
import {isAccepted, isCancelled, isConfirmedTaken, isTakenByOther, lastSeenAtMs} from '../../ride/ride-state';
import {isMessengerId} from '../../store/chat-message';
import type {WireMention, ZaloQuoteTarget, ZaloRealtimeMessage} from '../../zalo';
import {awaitEcho, HOPELESS} from '../zalo';
import {answerIdsOf, postIdsOf} from './card';
import {isLeftToHim} from './own-rides';
import {applyCardReplyState, type ReplyState} from './reply-state';
import type {RideTools} from './ride-tools';

export type Answer = ReturnType<typeof createAnswer>;

type QuoteReplyResult =
  | {ok: true; latencyMs: number; restMs?: undefined}
  | {
      ok: false;
      latencyMs: number;
      /** For the driver. */
      error: string;
      /**
       * The offer is gone, the login over, the account too fast, or the answer may be in the group already: any other
       * way of answering makes it worse.
       */
      abortFallback: boolean;
      /** Nothing has gone out: the app keeps the account from sending so soon after the last answer. */
      restMs?: number | undefined;
    };

interface OwnAnswer extends Pick<ZaloQuoteRef, 'threadId' | 'threadType'> {
  msgId?: string | undefined;
  cliMsgId: string;
  timestampMs: number;
}

/** Tells the group that the driver takes the ride. */
export function createAnswer({outside, saved, zalo, chat, filters, list, waiting, acceptOnce}: RideTools) {
  /** Why the poster no longer offers the ride; undefined: she does. */
  function explainWithdrawal(card: RideCard): string | undefined {
    const live = list.findCard(card.id) ?? card;
    if (isCancelled(live)) return 'Cuốc này đã bị huỷ.';
    return live.recalled || chat.isMessageRecalled(card.zaloQuoteRef ?? {})
      ? 'Tin này đã bị người gửi thu hồi.'
      : undefined;
  }

  function explainTaken(card: RideCard): string | undefined {
    const live = list.findCard(card.id) ?? card;
    if (isConfirmedTaken(live)) return 'Cuốc này đã được chốt xong.';
    return isTakenByOther(live) ? 'Cuốc này vừa có tài xế khác nhận.' : undefined;
  }

  /** Quotes the offer. The app's own answers are sent more slowly than the driver's. */
  async function sendZaloQuoteForCard(card: RideCard, isAutoAccept: boolean): Promise<QuoteReplyResult> {
    const client = zalo.client();
    const ref = card.zaloQuoteRef;
    if (!client?.getLoginInfo() || !ref) return refuse('Kết nối Zalo chưa sẵn sàng', false);
    const reason = explainWithdrawal(card) ?? explainTaken(card);
    if (reason) return refuse(reason, true);

    // Of a ride in several groups: what comes back to the answer names this post.
    list.changeRide(card.id, {card: one => (one.zaloQuoteRef === ref ? one : {...one, zaloQuoteRef: ref})});
    const {threadId, threadType} = ref;
    const post = chat.findMessage(ref) ?? card.message; // The card may show it as it was first offered, by somebody else.
    const words = wordAnswer(card.match.replyText, post, ref, saved.getState().uiSettings.replyWithMention);
    const request = {threadId, threadType, ...words, isAutoAccept, quote: quoteOffer(card, ref)};
    const sending = attemptAsync(() => client.sendMessageQuote(request), NOT_SENT);
    noteAttempt(card.id, isAutoAccept);
    const sent = await sending;
    if (!sent.ok) {
      const {mayHaveArrived = false} = sent;
      if (mayHaveArrived) await awaitEcho();
      else noteAttempt(card.id, false);
      if (list.statusOf(card.id) === 'ACCEPTED') return {ok: true, latencyMs: sent.latencyMs};
      if (sent.errorKind === 'DISPOSED') return refuse(LEFT_ALONE, true);
      const isTooFast = sent.errorKind === 'RATE_LIMITED';
      const error = toDriverFriendlyErrorVi(sent, isTooFast ? ERROR_TEXTS.tooFast : NOT_SENT.userMessageVi);
      const abortFallback = HOPELESS.has(sent.errorKind) || (isAutoAccept && mayHaveArrived);
      if (isAutoAccept && mayHaveArrived) client.requestRecentHistory(); // It knows whether the answer arrived.
      return {ok: false, latencyMs: sent.latencyMs, error, abortFallback, restMs: sent.retryAfterMs};
    }

    noteQuote(card, {...sent, threadId, threadType, timestampMs: Date.now()}, sent.latencyMs);
    const {groupName, text} = post;
    const quoted = {quotePreview: text, quoteMsgId: ref.msgId, quoteCliMsgId: ref.cliMsgId};
    chat.addOwn({threadId, threadType, groupName, text: words.message, sent, ...quoted});
    return {ok: true, latencyMs: sent.latencyMs};
  }

  /** The group may tell of an automatic answer much later, or after a restart: it counts all the same. */
  function noteAttempt(id: string, isAutoAccept: boolean) {
    const isAutoAnswer = isAutoAccept || undefined;
    if (list.findRecord(id)?.isAutoAnswer === isAutoAnswer) return;
    list.changeRide(id, {record: ride => withoutUndefined({...ride, isAutoAnswer})});
    saved.flush();
  }

  /**
   * The history of the groups tells of each answer that has arrived. One that it lacks got lost with the line, and must not
   * keep the next post of its ride from being answered.
   */
  function forgetLostAnswers([message]: readonly ZaloRealtimeMessage[]) {
    if (message?.threadType !== 'GROUP') return;
    zalo.whenCaughtUp(() => {
      const running = new Set(acceptOnce.running().map(({id}) => id));
      for (const {id, isAutoAnswer, status} of saved.getState().rideHistory)
        if (isAutoAnswer && status === 'PENDING' && !running.has(id)) noteAttempt(id, false);
    });
  }

  /** The group has the answer. Its own line may tell so first, and then what came of sending it. */
  function noteAnswer(card: RideCard, state: Omit<ReplyState, 'isAccepted'>) {
    const isCounted = list.statusOf(card.id) === 'ACCEPTED';
    applyCardReplyState(list, card, {...state, isAccepted: true});
    if (isCounted || !list.findRecord(card.id)?.isAutoAnswer) return;
    filters.recordAutoAcceptSuccess(card.match.filterId);
    saved.flush();
  }

  const noteQuote = (card: RideCard, sent: OwnAnswer, latencyMs: number) =>
    noteAnswer(card, {
      result: {outcome: 'QUOTE_REPLY_SENT', latencyMs, detail: 'Đã gửi trả lời trích dẫn trực tiếp'},
      method: 'ZALO_QUOTE',
      sent: {
        sentAcceptMsgId: sent.msgId || undefined,
        sentAcceptCliMsgId: sent.cliMsgId || undefined,
        sentAcceptThreadId: sent.threadId,
        sentAcceptThreadType: sent.threadType,
        sentAcceptAtMs: sent.timestampMs,
      },
    });

  /** Stands in the group: written by the driver elsewhere, or by the app, which may not know yet that it went out. */
  function takeOwnAnswer(card: RideCard, message: OwnAnswer) {
    const ids = postIdsOf(message);
    /** The history may tell of it once more, when another ride of the same list stands there. */
    const isKnown = saved.getState().rideHistory.some(ride => answerIdsOf(ride).some(id => ids.includes(id)));
    if (!isKnown && !isAccepted(card, list.statusOf(card.id))) {
      noteQuote(card, {...message, timestampMs: zalo.phoneTimeOf(message.timestampMs)}, 0);
    }
    waiting.callOff(card.id, ...postIdsOf(card.zaloQuoteRef));
  }

  /** Through a notification, the messenger's page or the driver's own hand it went out without an id. The line tells it. */
  function takeEcho(message: OwnAnswer & {groupName: string; text: string}) {
    const {threadId, groupName, text, msgId: sentAcceptMsgId, cliMsgId: sentAcceptCliMsgId} = message;
    const atMs = zalo.phoneTimeOf(message.timestampMs);
    const isEcho = (card: RideCard) =>
      answerIdsOf(card).length === 0 &&
      Math.abs(atMs - (card.sentAcceptAtMs ?? (isLeftToHim(card) ? lastSeenAtMs(card) : 0))) <= ECHO_MS &&
      text === card.match.replyText &&
      isSameGroup(card.message, {groupId: threadId, groupName});
    const card = list.cards().find(isEcho);
    if (!card) return;
    takeOwnAnswer(card, message);
    list.markRide(card.id, {sentAcceptMsgId, sentAcceptCliMsgId, sentAcceptThreadId: threadId});
  }

  /** Types the answer into the group on the messenger's web page. False: it could not. */
  function sendPageReplyForCard(card: RideCard, isAutoAccept: boolean, latencyMs = 0): boolean {
    const isSent = outside.zaloBridge.sendReplyToGroup(card.message.groupName, card.match.replyText);
    if (isSent) {
      noteAttempt(card.id, isAutoAccept);
      noteAnswer(card, {result: {outcome: 'DIRECT_REPLY_SENT', latencyMs}, method: 'ZALO_WEBVIEW'});
    }
    return isSent;
  }

  return {explainWithdrawal, sendZaloQuoteForCard, sendPageReplyForCard, takeOwnAnswer, takeEcho, forgetLostAnswers};
}

export const quoteOffer = ({message}: RideCard, ref: ZaloQuoteRef): ZaloQuoteTarget => ({
  ...pick(ref, ['msgId', 'cliMsgId', 'msgType', 'propertyExt', 'ttl']),
  uidFrom: ref.senderId,
  ts: ref.timestampMs ?? message.sentAtMs,
  content: ref.rawContent || message.text,
});

const refuse = (error: string, abortFallback: boolean) => ({ok: false, latencyMs: 0, error, abortFallback}) as const;

const NOT_SENT = {
  ok: false,
  errorKind: 'UNKNOWN',
  mayHaveArrived: true,
  error: '',
  userMessageVi: 'Không gửi được trả lời trích dẫn lúc này.',
  latencyMs: 0,
} as const;

/** The messenger may send it only once it has its own line again. */
const ECHO_MS = 10 * MINUTE_MS;

/** The line was given up while the answer was on its way. */
const LEFT_ALONE = 'Kết nối Zalo bị ngắt khi đang trả lời — hãy xem trong nhóm trước khi nhận lại.';

/** In a group the poster is called by her name, so that her phone rings. */
function wordAnswer(
  replyText: string,
  {senderName}: {senderName: string},
  {threadType, senderId}: ZaloQuoteRef,
  withMention: boolean,
): {message: string; mentions?: WireMention[]} {
  const name = `@${senderName.trim()}`;
  const isKnown = name !== '@' && isMessengerId(senderId);
  if (!withMention || threadType !== 'GROUP' || !isKnown || replyText.startsWith(name)) return {message: replyText};
  return {message: `${name} ${replyText}`, mentions: [{uid: senderId, pos: 0, len: name.length, type: 0}]};
}

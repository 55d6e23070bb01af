import {readOffers} from '../../core/text/read-offers';
import {
  type BroadcastClaimer,
  type BroadcastSession,
  claimerKey,
  hasSeveralCustomers,
  isExactBroadcastOkReply,
  isSameRide,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
  recordBroadcastClaimer,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
import {extractVietnamesePhones, maskVietnamesePhones} from '../../model/broadcast/phone-mask';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import {findNamedRides} from '../../pipeline/named-ride';
import {canWriteTo, isSenderBlocked} from '../../store/blocked-senders';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {awaitEcho} from '../zalo';
import {type BroadcastTools, listPrivateWords} from './broadcast-tools';
import type {RideDraft} from './ride-draft';

/** What somebody has written in a group that has a name. */
type GroupMessage = ZaloRealtimeMessage & {groupName: string};

type ClaimTools = BroadcastTools & Pick<RideDraft, 'noteGiven'>;

/** Finds the one driver who gets the customer's number, and gives it to him. */
export function createClaims(tools: ClaimTools) {
  const {outside, life, saved, device, speech, zalo, chat, rides, state, posting, keepSession, noteGiven} = tools;
  const {toast} = outside;
  const {getState} = state;

  const ownId = () => zalo.client()?.getLoginInfo()?.uid;

  /** Whether the ride still goes to its taker: also when the next one is on its way by now. */
  function isStillWanted(ride: BroadcastSession): boolean {
    const {activeSession} = getState();
    if (activeSession?.id === ride.id) return activeSession.status !== 'stopped';
    return activeSession !== null && !isSameRide(activeSession, ride);
  }

  function judge(message: GroupMessage, text: string, claimedAtMs: number) {
    const {activeSession} = getState();
    const {senderId, senderName, threadId: groupId, groupName, msgId, cliMsgId, msgType} = message;
    if (life.over) return;
    if (isSenderBlocked(saved.getState().blockedSenders, senderId, senderName)) return;
    if (chat.isMessageRecalled(message)) return;
    const claim = {senderId, senderName, groupId, groupName, text, timestampMs: claimedAtMs, msgId, cliMsgId, msgType};
    if (!activeSession || !posting.isMeant(activeSession.id, message)) {
      const left = posting.takeLeft(message);
      if (left) tellLateTaker(left, claim);
      return;
    }

    const targetGroupIds = posting.reachedGroupIds(activeSession.id); // Of all rounds, and of an earlier broadcast.
    const isList = hasSeveralCustomers(activeSession);
    const {session, isNewClaimer} = recordBroadcastClaimer({...activeSession, targetGroupIds}, claim, {
      autoStopOnClaim: true,
      strictOkOnly: !isList,
      firstClaimerOnly: !isList,
      selfSenderId: ownId(),
    });
    if (!isNewClaimer) {
      const isLate = claimedAtMs - (activeSession.lastSentAtMs ?? claimedAtMs) > MAX_BROADCAST_CLAIM_WINDOW_MS;
      const isTaken = activeSession.status === 'stopped' || activeSession.claimers.length > 0;
      if (isLate && !isTaken) tellLateTaker(activeSession, claim);
      return;
    }
    keepSession(session);
    speech.previewChime(true); // At night, too: whoever passes a ride on waits for this.
    speech.say(`Đã có người nhận cuốc ${senderName} yêu cầu giao lịch`, {interrupt: true});
    if (isList || getState().byHandId === session.id) {
      toast(`⚡ ${senderName} nhận cuốc — bạn tự trả lời ở “${groupName}” nhé!`);
      return;
    }
    const rest = session.autoAssign ? ' & tự động giao lịch...' : '!';
    toast(`⚡ ${senderName} nhận cuốc ở “${groupName}” — đang trả lời “ok ib”${rest}`);
    serve(session, message).catch(() => {
      if (!life.over) toast(`Lỗi giao lịch tự động cho ${senderName} — bạn có thể bấm giao thủ công.`, 'warning');
    });
  }

  /**
   * Somebody quotes a ride whose place another has taken since, its old price, or one that went out long ago. The app
   * doesn't answer him: the driver must know, as he waits.
   */
  function tellLateTaker(ride: BroadcastSession, claimer: BroadcastClaimer) {
    const {senderName} = claimer;
    if (getState().lateTakers.some(one => one.ride.id === ride.id)) return;
    state.setState(({lateTakers}) => ({lateTakers: [...lateTakers, {ride, claimer}]}));
    speech.previewChime(true);
    speech.say(`${senderName} nhận cuốc bạn bắn trước đó`);
    toast(`⚡ ${senderName} nhận cuốc trước — giao ở mục Đang chuyển nhé!`);
  }

  async function serve(session: BroadcastSession, message: GroupMessage) {
    await answerInGroup(message);
    if (session.autoAssign && isStillWanted(session)) await handOff(session, message);
  }

  async function answerInGroup(message: GroupMessage) {
    const {threadId, groupName, text, msgId, cliMsgId} = message;
    const answer = {threadId, threadType: 'GROUP', message: 'ok ib', isAutoAccept: false} as const;
    const sent = await posting.ask(client =>
      msgId
        ? client.sendMessageQuote({...answer, quote: buildQuoteTargetFromMessage(message)})
        : client.sendMessage(answer),
    );
    if (!sent?.ok) return;
    const quoted = {quotePreview: text, quoteMsgId: msgId, quoteCliMsgId: cliMsgId};
    chat.addOwn({threadId, threadType: 'GROUP', groupName, text: 'ok ib', sent, idPrefix: 'out_okib_', ...quoted});
  }

  async function handOff(session: BroadcastSession, {threadId: groupId, senderId, senderName}: GroupMessage) {
    const text = writeHandoff(session);
    if (!text || !canWriteTo(senderId)) return;
    const sent = await posting.ask(client =>
      client.sendMessage({threadId: senderId, threadType: 'USER', message: text, isAutoAccept: false}),
    );
    const mayHaveArrived = sent?.ok === false && sent.mayHaveArrived === true;
    if (mayHaveArrived) await awaitEcho();
    const {activeSession, handedOffClaimerKeys} = getState();
    const isShown = activeSession?.id === session.id;
    const taker = {groupId, senderId, senderName};
    if (!sent?.ok && !(isShown && handedOffClaimerKeys.includes(claimerKey(taker)))) {
      if (life.over || !isStillWanted(session)) return;
      const news = mayHaveArrived
        ? `Chưa rõ ${senderName} đã nhận tin riêng chưa — hãy xem tin riêng trước khi giao lại.`
        : `Chưa gửi tin riêng tự động tới ${senderName} — bấm giao thủ công ở mục Đang chuyển.`;
      toast(news, 'warning');
      return;
    }
    const direct = {threadId: senderId, threadType: 'USER', groupName: senderName} as const;
    if (sent?.ok) chat.addOwn({...direct, text, sent, idPrefix: 'out_handoff_'});
    noteGiven(session, taker);
    if (isShown) keepSession({...activeSession, autoAssigned: true});
    speech.say('Bắn cuốc thành công');
    toast(`✓ Bắn cuốc thành công — đã giao lịch cho ${senderName}!`, 'success');
  }

  /** Whether the ride's taker speaks of it in the group: the driver is to hear that, as he may give it back. */
  function isFromTaker(message: GroupMessage): boolean {
    const {activeSession} = getState();
    const isTaker = activeSession?.claimers.some(({senderId}) => senderId === message.senderId);
    return isTaker === true && message.quote !== undefined && posting.isAboutRide(activeSession?.id ?? '', message);
  }

  /** "@Chị Thuỷ ok": whoever answers the driver may name him first. This app's own answers do. */
  function cutOwnName(text: string, {mentions}: GroupMessage): string {
    const own = mentions.find(({uid}) => uid === ownId());
    return own ? text.slice(0, own.pos) + text.slice(own.pos + own.len) : text;
  }

  /** Which ride of a list somebody takes, only the driver can tell: "ok 7h", "em nhận cuốc đi Hải Phòng". */
  function takesOfList(text: string): boolean {
    const {activeSession} = getState();
    return activeSession !== null && detectGroupClaimMessage(text) && hasSeveralCustomers(activeSession);
  }

  return {
    /** Hears what others write in a group. The time is the phone's: its clock and the messenger's may differ. */
    takeClaim(message: GroupMessage, written: string, claimedAtMs: number) {
      const text = cutOwnName(written, message);
      if (isExactBroadcastOkReply(text) || takesOfList(text))
        posting.whenSettled(() => judge(message, text, claimedAtMs));
      else if (isFromTaker(message)) rides.followDirectMessage({...message, threadId: message.senderId}, claimedAtMs);
    },

    /** Lets the driver give the ride away himself: the text stands ready in their chat, and he sends it. */
    handoffToClaimer(claimer: BroadcastClaimer, ride = getState().activeSession) {
      if (!ride) return;
      const {senderId, senderName} = claimer;
      const phones = ride.extractedPhones.join(' / ');
      const isList = hasSeveralCustomers(ride);
      const text = isList
        ? writeOfList(ride, [claimer.text, ...listPrivateWords(tools, senderId, claimer.timestampMs)])
        : writeHandoff(ride, ' — anh chạy giúp em cuốc này nhé!') ||
          'Em chốt cuốc cho anh nhé, anh liên hệ khách giúp em ạ!';
      const isCopied = device.copyText('PelmorHandoff', text);
      if (!isList && ride.id === getState().activeSession?.id) keepSession(stopBroadcastSession(ride));
      if (canWriteTo(senderId)) {
        chat.openDirectChat(senderId, senderName, text);
      } else if (isCopied) {
        toast(
          phones
            ? `✓ Đã chép sẵn SĐT ${phones} — dán vào tin riêng cho ${senderName}.`
            : '✓ Đã chép lời nhắn chốt cuốc.',
        );
        noteGiven(ride, claimer); // The app does not hear of what he writes there.
      }
    },
  };
}

/**
 * The ride of a list that its taker has named last; while he has named none, the question which. He gets no other customer.
 */
function writeOfList({originalText, broadcastText}: BroadcastSession, words: readonly string[]): string {
  const rides = readOffers(originalText, Date.now());
  const [ride] = words.map(text => findNamedRides(text, rides)).findLast(found => found.length === 1) ?? [];
  if (!ride) return `${maskVietnamesePhones(broadcastText).maskedText}\nAnh nhận cuốc nào ạ?`;
  return extractVietnamesePhones(ride.rawSegment).length > 0 ? ride.rawSegment : `${ride.rawSegment}\nSĐT khách: `;
}

/** What the taker gets to read. He must be able to call: numbers that the driver's own words lack stand below them. */
function writeHandoff({handoffContent, extractedPhones}: BroadcastSession, request = ''): string {
  const written = extractVietnamesePhones(handoffContent);
  const lacking = extractedPhones.filter(phone => !written.includes(phone));
  const numbers = lacking.length > 0 && `SĐT khách: ${lacking.join(' / ')}${request}`;
  return [handoffContent, numbers].filter(Boolean).join('\n');
}

import {
  type BroadcastClaimer,
  type BroadcastSession,
  claimerKey,
  hasSeveralCustomers,
  hasTaker,
  isExactBroadcastOkReply,
  isSameRide,
  type LateTaker,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
  recordBroadcastClaimer,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
import {extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {canWriteTo, isSenderBlocked} from '../../store/blocked-senders';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {awaitEcho} from '../zalo';
import {type BroadcastTools, listPrivateWords} from './broadcast-tools';
import {writeForTaker, writeHandoff} from './customers';
import type {RideDraft} from './ride-draft';
import {takesOneOf} from './taker-words';

/** What somebody has written in a group that has a name. */
type GroupMessage = ZaloRealtimeMessage & {groupName: string};

type ClaimTools = BroadcastTools & Pick<RideDraft, 'noteGiven'>;

/** Finds the one driver who gets the customer's number, and gives it to him. */
export function createClaims(tools: ClaimTools) {
  const {outside, life, saved, device, speech, zalo, chat, rides, state, posting, passed, keepSession, leaveToDriver} =
    tools;
  const {noteGiven} = tools;
  const {toast} = outside;
  const {getState, setState} = state;

  const ownId = () => zalo.client()?.getLoginInfo()?.uid;

  /** Whether the ride still goes to its taker: also when the next one is on its way by now. */
  function isStillWanted(ride: BroadcastSession): boolean {
    const {activeSession} = getState();
    if (activeSession?.id === ride.id) return activeSession.status !== 'stopped';
    return activeSession !== null && !isSameRide(activeSession, ride);
  }

  function judge(message: GroupMessage, text: string, claimedAtMs: number) {
    const {senderId, senderName, threadId: groupId, groupName, msgId, cliMsgId, msgType} = message;
    if (life.over) return;
    if (isSenderBlocked(saved.getState().blockedSenders, senderId, senderName)) return;
    if (chat.isMessageRecalled(message)) return;
    const meant = passed.findMeant(message, text);
    if (!meant) return;
    const claim = {senderId, senderName, groupId, groupName, text, timestampMs: claimedAtMs, msgId, cliMsgId, msgType};
    const {activeSession} = getState();
    const [ride, ...others] = meant.rides;
    if (!activeSession || ride?.id !== activeSession.id || others.length > 0) {
      tellLateTaker(meant.rides, claim);
      return;
    }

    const isList = hasSeveralCustomers(activeSession);
    const known = isList && activeSession.claimers.find(one => claimerKey(one) === claimerKey(claim));
    if (known) {
      takeAnother(activeSession, known, claim);
      return;
    }
    const targetGroupIds = passed.reachedGroupIds(activeSession.id); // Of all rounds, and of an earlier broadcast.
    const {byHandId, chosenId} = getState();
    const isChosen = meant.isSure && meant.quotesPost && byHandId === ride.id && chosenId === senderId;
    const {autoAssign} = isChosen ? ride : activeSession; // As it was when it went out.
    const {session, isNewClaimer} = recordBroadcastClaimer({...activeSession, autoAssign, targetGroupIds}, claim, {
      autoStopOnClaim: true,
      strictOkOnly: meant.isSure,
      isClaim: takesOneOf,
      firstClaimerOnly: !isList && hasTaker(activeSession),
      selfSenderId: ownId(),
    });
    if (!isNewClaimer) {
      const isLate = claimedAtMs - (activeSession.lastSentAtMs ?? claimedAtMs) > MAX_BROADCAST_CLAIM_WINDOW_MS;
      if (isLate) tellLateTaker(meant.rides, claim);
      return;
    }
    if (meant.isSure) keepSession(session);
    else leaveToDriver(session);
    const isByHand = isList || (getState().byHandId === session.id && !isChosen);
    tellTaker(claim, isByHand, session.autoAssign);
    if (isByHand) return;
    serve(session, message).catch(() => {
      if (!life.over) toast(`Lỗi giao lịch tự động cho ${senderName} — bạn có thể bấm giao thủ công.`, 'warning');
    });
  }

  function tellTaker({senderName, groupName}: BroadcastClaimer, isByHand: boolean, isGiven: boolean) {
    speech.previewChime(true); // At night, too: whoever passes a ride on waits for this.
    speech.say(`Đã có người nhận cuốc ${senderName} yêu cầu giao lịch`, {interrupt: true});
    const rest = isGiven ? ' & tự động giao lịch...' : '!';
    toast(
      isByHand
        ? `⚡ ${senderName} nhận cuốc — bạn tự trả lời ở “${groupName}” nhé!`
        : `⚡ ${senderName} nhận cuốc ở “${groupName}” — đang trả lời “ok ib”${rest}`,
    );
  }

  /** Of a list somebody may take two rides. */
  function takeAnother(list: BroadcastSession, known: BroadcastClaimer, claim: BroadcastClaimer) {
    if (known.text.split('\n').includes(claim.text)) return;
    const {handedOffClaimerKeys: given} = getState();
    const key = claimerKey(claim);
    const text = given.includes(key) ? claim.text : `${known.text}\n${claim.text}`;
    setState({handedOffClaimerKeys: given.filter(one => one !== key)});
    keepSession({...list, claimers: list.claimers.map(one => (one === known ? {...claim, text} : one))});
    tellTaker(claim, true, false);
  }

  /**
   * Somebody takes a ride whose place another has taken since, its old price, one that went out long ago, or one of
   * several. The app doesn't answer him: the driver must know, as he waits.
   */
  function tellLateTaker(rides: readonly BroadcastSession[], claimer: BroadcastClaimer) {
    const {lateTakers, activeSession: current} = getState();
    const isSame = (late: LateTaker) => late.rides.length === rides.length && late.rides[0]?.id === rides[0]?.id;
    const isOneRide = rides.length === 1 && !rides.some(hasSeveralCustomers);
    const isKnown = ({claimer: {senderId, text}}: LateTaker) =>
      isOneRide || (senderId === claimer.senderId && text === claimer.text);
    if (lateTakers.some(late => isSame(late) && isKnown(late))) return;
    const mayGet = current?.claimers.length === 0 && rides.some(ride => isSameRide(ride, current));
    if (mayGet && current.status !== 'stopped') leaveToDriver(current);
    const {senderName} = claimer;
    setState({lateTakers: [...lateTakers, {rides, claimer}]});
    speech.previewChime(true);
    if (rides.length === 1) {
      speech.say(`${senderName} nhận cuốc bạn bắn trước đó`);
      toast(`⚡ ${senderName} nhận cuốc trước — giao ở mục Đang chuyển nhé!`);
    } else {
      speech.say(`${senderName} nhận cuốc, chưa rõ cuốc nào`);
      toast(`⚡ ${senderName} nhận cuốc — hỏi lại cuốc nào ở mục Đang chuyển nhé!`);
    }
  }

  async function serve(session: BroadcastSession, message: GroupMessage) {
    await answerInGroup(message);
    if (session.autoAssign && isStillWanted(session)) await handOff(session);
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

  async function handOff(session: BroadcastSession) {
    const [text, [taker]] = [writeHandoff(session), session.claimers];
    if (!text || !taker || !canWriteTo(taker.senderId)) return;
    const {senderId, senderName} = taker;
    const sent = await posting.ask(client =>
      client.sendMessage({threadId: senderId, threadType: 'USER', message: text, isAutoAccept: false}),
    );
    const mayHaveArrived = sent?.ok === false && sent.mayHaveArrived === true;
    if (mayHaveArrived) await awaitEcho();
    const {activeSession, handedOffClaimerKeys} = getState();
    const isShown = activeSession?.id === session.id;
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
    return isTaker === true && message.quote !== undefined && passed.isAbout(activeSession?.id ?? '', message);
  }

  /** "@Chị Thuỷ ok": whoever answers the driver may name him first. This app's own answers do. */
  function cutOwnName(text: string, {mentions}: GroupMessage): string {
    const own = mentions.find(({uid}) => uid === ownId());
    return own ? text.slice(0, own.pos) + text.slice(own.pos + own.len) : text;
  }

  return {
    /** Hears what others write in a group. The time is the phone's: its clock and the messenger's may differ. */
    takeClaim(message: GroupMessage, written: string, claimedAtMs: number) {
      const text = cutOwnName(written, message);
      if (!isExactBroadcastOkReply(text) && !passed.isIn(message.threadId)) return;
      const {activeSession} = getState();
      const isList = activeSession !== null && hasSeveralCustomers(activeSession); // There he may take another ride.
      const takes = isExactBroadcastOkReply(text) || (takesOneOf(text) && (isList || !isFromTaker(message)));
      if (takes) posting.whenSettled(() => judge(message, text, claimedAtMs));
      else if (isFromTaker(message)) rides.followDirectMessage({...message, threadId: message.senderId}, claimedAtMs);
    },

    /** Lets the driver give the ride away himself: the text stands ready in their chat, and he sends it. */
    handoffToClaimer(claimer: BroadcastClaimer, taken?: readonly BroadcastSession[]) {
      const {activeSession, toldNumbers} = getState();
      const meant = taken ?? (activeSession ? [activeSession] : []);
      const [ride] = meant;
      if (!ride) return;
      const {senderId, senderName} = claimer;
      const isOneRide = meant.length === 1 && !hasSeveralCustomers(ride);
      const privately = listPrivateWords(tools, senderId, claimer.timestampMs);
      const isGiven = (phone: string) => toldNumbers.some(one => one.phone === phone && one.toId !== senderId);
      const text =
        writeForTaker(meant, claimer.text.split('\n'), privately, isGiven) ||
        'Em chốt cuốc cho anh nhé, anh liên hệ khách giúp em ạ!';
      const phones = extractVietnamesePhones(text).join(' / ');
      const isCopied = device.copyText('PelmorHandoff', text);
      if (isOneRide && ride.id === activeSession?.id) keepSession(stopBroadcastSession(ride));
      if (canWriteTo(senderId)) {
        chat.openDirectChat(senderId, senderName, text);
        const filled = phones ? `SĐT ${phones}` : 'lời nhắn chốt';
        toast(`✓ Đã mở tin riêng với ${senderName} & điền sẵn ${filled}!`);
      } else if (isCopied) {
        toast(
          phones
            ? `✓ Đã chép sẵn SĐT ${phones} — dán vào tin riêng cho ${senderName}.`
            : '✓ Đã chép lời nhắn chốt cuốc.',
        );
        if (isOneRide || phones) noteGiven(ride, claimer); // The app does not hear of what he writes there.
      }
    },
  };
}

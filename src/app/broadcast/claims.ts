import {
  type BroadcastClaimer,
  type BroadcastSession,
  claimerKey,
  findOwner,
  hasSeveralCustomers,
  isExactBroadcastOkReply,
  isSameRide,
  isUnderWay,
  type LateTaker,
  listWaiting,
  MAX_BROADCAST_CLAIM_WINDOW_MS,
  recordBroadcastClaimer,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
import {extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {canWriteTo, isBlockedByAnyName} from '../../store/blocked-senders';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {awaitEcho} from '../zalo';
import {type BroadcastTools, CLAIM_ANSWER, listPrivateWords} from './broadcast-tools';
import {writeForTaker, writeHandoff} from './customers';
import {ANSWER_MS} from './group-talk';
import type {RideDraft} from './ride-draft';

/** What somebody has written in a group that has a name. */
type GroupMessage = ZaloRealtimeMessage & {groupName: string};

type Caller = Pick<BroadcastClaimer, 'senderId' | 'senderName' | 'text' | 'msgId' | 'timestampMs'>;

type ClaimTools = BroadcastTools & Pick<RideDraft, 'noteGiven'>;

/** Finds the one driver who gets the customer's number, and gives it to him. */
export function createClaims(tools: ClaimTools) {
  const {outside, life, saved, nav, device, speech, zalo, chat, rides, state, posting, passed} = tools;
  const {keepSession, leaveToDriver, noteGiven} = tools;
  const {toast, ask} = outside;
  const {getState, setState} = state;

  const ownId = () => zalo.client()?.getLoginInfo()?.uid;

  /** Whether the ride still goes to its taker: also when the next one is on its way by now. */
  function isStillWanted(ride: BroadcastSession): boolean {
    const {activeSession} = getState();
    if (activeSession?.id === ride.id) return activeSession.status !== 'stopped';
    return activeSession !== null && !isSameRide(activeSession, ride);
  }

  /** False: he does not take the ride. */
  function judge(message: GroupMessage, text: string, claimedAtMs: number): boolean {
    const {senderId, senderName, threadId: groupId, groupName, msgId, cliMsgId, msgType} = message;
    const {activeSession, askers} = getState();
    const isByHand = activeSession?.isByHand === true;
    const asked = activeSession && passed.isAbout(activeSession.id, message) ? [activeSession] : undefined;
    // "Mấy khách?", "2 em", "ok": nobody quotes the post by then.
    const isTold = asked && (isByHand || isExactBroadcastOkReply(text));
    const meant = passed.findMeant(message, text) ?? (isTold && {rides: asked, isSure: false});
    if (!meant && !asked) return false;
    if (isBlockedByAnyName(saved.getState().blockedSenders, senderId, senderName)) return true;
    if (chat.isMessageRecalled(message)) return true;
    const claim = {senderId, senderName, groupId, groupName, text, timestampMs: claimedAtMs, msgId, cliMsgId, msgType};
    if (!meant) {
      setState({askers: [...askers.filter(one => one.senderId !== senderId), claim]});
      rides.followDirectMessage(message, claimedAtMs);
      return false;
    }
    const [ride, ...others] = meant.rides;
    if (!activeSession || ride?.id !== activeSession.id || others.length > 0) {
      tellLateTaker(meant.rides, claim);
      return true;
    }

    const isList = hasSeveralCustomers(activeSession);
    const known = activeSession.claimers.find(one => claimerKey(one) === claimerKey(claim));
    if (known && (isList || isByHand)) {
      hearMore(activeSession, known, claim);
      return true;
    }
    const targetGroupIds = passed.reachedGroupIds(activeSession.id); // Of all rounds, and of an earlier broadcast.
    const isServed = !isList && !isByHand && meant.isSure;
    const {session, isNewClaimer} = recordBroadcastClaimer({...activeSession, targetGroupIds}, claim, {
      autoStopOnClaim: true,
      strictOkOnly: meant.isSure,
      isClaim: () => true,
      firstClaimerOnly: !isList && !isByHand,
      selfSenderId: ownId(),
    });
    if (!isNewClaimer) {
      const isLate = claimedAtMs - (activeSession.lastSentAtMs ?? claimedAtMs) > MAX_BROADCAST_CLAIM_WINDOW_MS;
      if (isLate) tellLateTaker(meant.rides, claim);
      return true;
    }
    if (isServed) {
      keepSession(session);
      serve(session, claim, message).catch(() => {
        if (!life.over) toast(`Lỗi giao lịch tự động cho ${senderName} — bạn có thể bấm giao thủ công.`, 'warning');
      });
      return true;
    }
    if (isList) keepSession(session);
    else leaveToDriver(session);
    callToGive(claim);
    return true;
  }

  /** Tells the driver that it is his turn. Beside the rides a button opens the taker's chat, elsewhere the news itself. */
  function callToGive(taker: Caller, [what, due] = describeCall(taker)) {
    const {senderName} = taker;
    speech.previewChime(true); // At night, too: whoever passes a ride on waits for this.
    speech.say(`${senderName} ${what}, ${due} nhé`, {interrupt: true});
    const isSeen = nav.state.getState().activeTab === 'canh-me';
    showCall(taker, isSeen ? undefined : `⚡ ${senderName} ${what} — ${due} nhé!`);
  }

  function showCall({senderId, senderName, text, msgId = '', timestampMs}: Caller, news?: string) {
    const words = isExactBroadcastOkReply(text) ? 'nhận cuốc của bạn' : text;
    const call = {senderId, senderName, msgId, threadId: senderId, isSelf: false, hasVoiceNote: false, text: words};
    rides.followDirectMessage(call, timestampMs, true);
    if (news) toast(news, 'warning', 10_000, () => answerCall(senderId)); // He may be driving.
  }

  /** Of a list somebody may take two rides. */
  function hearMore(ride: BroadcastSession, known: BroadcastClaimer, claim: BroadcastClaimer) {
    if (known.text.split('\n').includes(claim.text)) return;
    const {handedOffClaimerKeys: given} = getState();
    const key = claimerKey(claim);
    const text = given.includes(key) ? claim.text : `${known.text}\n${claim.text}`;
    setState({handedOffClaimerKeys: given.filter(one => one !== key)});
    const claimers = ride.claimers.map(one => (one === known ? {...claim, text} : one));
    keepSession(stopBroadcastSession({...ride, claimers}, 'claimed'));
    callToGive(claim);
  }

  /**
   * Somebody takes a ride whose place another has taken since, its old price, one that went out long ago, or one of
   * several. The app doesn't answer him: the driver must know, as he waits.
   */
  function tellLateTaker(taken: readonly BroadcastSession[], claimer: BroadcastClaimer) {
    const {lateTakers, activeSession: current} = getState();
    const isSame = (late: LateTaker) => late.rides.length === taken.length && late.rides[0]?.id === taken[0]?.id;
    const isOneRide = taken.length === 1 && !taken.some(hasSeveralCustomers);
    const isKnown = ({claimer: {senderId, text}}: LateTaker) =>
      isOneRide || (senderId === claimer.senderId && text === claimer.text);
    if (lateTakers.some(late => isSame(late) && isKnown(late))) return;
    const mayGet = current?.claimers.length === 0 && taken.some(ride => isSameRide(ride, current));
    if (mayGet && current.status !== 'stopped') leaveToDriver(current);
    setState({lateTakers: [...lateTakers, {rides: taken, claimer}]});
    callToGive(
      claimer,
      taken.length === 1 ? ['nhận cuốc bắn trước đó', 'bạn giao'] : ['chưa rõ nhận cuốc nào', 'bạn hỏi lại'],
    );
  }

  async function serve(session: BroadcastSession, taker: BroadcastClaimer, message: GroupMessage) {
    const {senderName, groupName} = taker;
    speech.previewChime(true);
    speech.say(`Đã có người nhận cuốc ${senderName} yêu cầu giao lịch`, {interrupt: true});
    const news = `⚡ ${senderName} nhận cuốc ở “${groupName}” — đang trả lời “ok ib”`;
    if (session.autoAssign) toast(`${news} & tự động giao lịch...`);
    else showCall(taker, `${news}!`);
    await answerInGroup(message);
    if (session.autoAssign && isStillWanted(session)) await handOff(session, taker);
  }

  async function answerInGroup(message: GroupMessage) {
    const {threadId, groupName, text, msgId, cliMsgId} = message;
    const answer = {threadId, threadType: 'GROUP', message: CLAIM_ANSWER, isAutoAccept: false} as const;
    const quote = msgId && {quote: buildQuoteTargetFromMessage(message)};
    const sent = await posting.ask(client => client.sendMessage({...answer, ...quote}));
    if (!sent?.ok) return;
    const quoted = {quotePreview: text, quoteMsgId: msgId, quoteCliMsgId: cliMsgId};
    chat.addOwn({threadId, threadType: 'GROUP', groupName, text: CLAIM_ANSWER, sent, idPrefix: 'out_okib_', ...quoted});
  }

  async function handOff(session: BroadcastSession, taker: BroadcastClaimer) {
    const text = writeHandoff(session);
    const {senderId, senderName} = taker;
    if (!text || !canWriteTo(senderId)) return;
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
      showCall(taker, news);
      return;
    }
    const direct = {threadId: senderId, threadType: 'USER', groupName: senderName} as const;
    if (sent?.ok) chat.addOwn({...direct, text, sent, idPrefix: 'out_handoff_'});
    speech.say('Bắn cuốc thành công');
    toast(`✓ Bắn cuốc thành công — đã giao lịch cho ${senderName}!`, 'success');
    noteGiven(session, taker); // Where it was his own ride, that news stays.
    if (isShown) keepSession({...activeSession, autoAssigned: true});
  }

  /** Whoever has a customer from the driver and speaks to him again may give him back. What he says at once is thanks. */
  function hearTaker(message: GroupMessage, timestampMs: number) {
    const {senderId, threadType, quote, isMentioningSelf, text} = message;
    if (threadType === 'GROUP' && quote?.ownerId !== ownId() && !isMentioningSelf) return;
    const {served, activeSession} = getState();
    const last = served.findLast(({takerId}) => takerId === senderId);
    const isThanks = !last || timestampMs - last.atMs < ANSWER_MS || isExactBroadcastOkReply(text);
    if (!isThanks && isUnderWay(last.ride, timestampMs)) callToGive({...message, timestampMs});
    else if (last || activeSession?.claimers.some(one => one.senderId === senderId))
      rides.followDirectMessage(message, timestampMs);
  }

  /** "@Chị Thuỷ ok": whoever answers the driver may name him first. This app's own answers do. */
  function cutOwnName(text: string, {mentions}: GroupMessage): string {
    const own = mentions.find(({uid}) => uid === ownId());
    return own ? text.slice(0, own.pos) + text.slice(own.pos + own.len) : text;
  }

  /** Lets the driver give the ride away himself: the text stands ready in their chat, and he sends it. */
  async function handoffToClaimer(claimer: BroadcastClaimer, taken?: readonly BroadcastSession[]) {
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
    const numbers = extractVietnamesePhones(text);
    const owner = findOwner(getState())?.senderName ?? 'người khác'; // Who has the number has the ride.
    const title = `Đã giao cho ${owner}. Vẫn giao cho ${senderName}?`;
    const buttons = [{label: 'Không'}, {label: 'Vẫn giao', look: 'danger' as const}];
    if (isOneRide && numbers.some(isGiven) && (await ask({title, buttons})) !== 1) return;
    const phones = numbers.join(' / ');
    const isCopied = device.copyText('PelmorHandoff', text);
    if (canWriteTo(senderId)) {
      chat.openDirectChat(senderId, senderName, text);
      const filled = phones ? `SĐT ${phones}` : 'lời nhắn chốt';
      toast(`✓ Đã mở tin riêng với ${senderName} & điền sẵn ${filled}!`);
    } else if (isCopied) {
      toast(
        phones ? `✓ Đã chép sẵn SĐT ${phones} — dán vào tin riêng cho ${senderName}.` : '✓ Đã chép lời nhắn chốt cuốc.',
      );
      if (isOneRide || phones) noteGiven(ride, claimer); // The app does not hear of what he writes there.
    }
  }

  /** Opens the chat of who has called, with the text for him where he still waits for his customer. */
  function answerCall(senderId: string) {
    rides.handleOpenDmAlert(senderId);
    const waiting = listWaiting(getState()).findLast(({claimer}) => claimer.senderId === senderId);
    if (waiting) void handoffToClaimer(waiting.claimer, waiting.rides);
  }

  return {
    /** Hears what others write in a group. The time is the phone's: its clock and the messenger's may differ. */
    takeClaim(message: GroupMessage, written: string, claimedAtMs: number) {
      const text = cutOwnName(written, message);
      // While the line was down the driver may have given the ride away in private.
      zalo.whenCaughtUp(() =>
        posting.whenSettled(() => {
          if (!life.over && !judge(message, text, claimedAtMs)) hearTaker(message, claimedAtMs);
        }),
      );
    },

    handoffToClaimer,
    answerCall,
  };
}

const describeCall = ({text}: Caller) =>
  isExactBroadcastOkReply(text)
    ? ['nhận cuốc', 'bạn giao']
    : [`nhắn “${text.replace(/^(.{60}).+/s, '$1…')}”`, 'bạn trả lời'];

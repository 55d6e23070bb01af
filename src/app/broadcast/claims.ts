import {
  type BroadcastClaimer,
  type BroadcastSession,
  type Caller,
  claimerKey,
  hasSeveralCustomers,
  isExactBroadcastOkReply,
  isOnlyFor,
  isSameRide,
  isUnderWay,
  listWaiting,
  recordBroadcastClaimer,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
import {extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {isPoster} from '../../pipeline/ride-posts';
import {canWriteTo, isBlockedByAnyName} from '../../store/blocked-senders';
import type {LiveChatMessage} from '../../store/chat-message';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {awaitEcho} from '../zalo';
import type {BroadcastTools} from './broadcast-tools';
import {sayPost, writeForTaker, writeHandoff} from './customers';
import {ANSWER_MS} from './group-talk';
import type {RideDraft} from './ride-draft';

/** What the app says to who takes the ride. */
const CLAIM_ANSWER = 'ok ib';

/** What somebody has written in a group that has a name. */
type GroupMessage = ZaloRealtimeMessage & {groupName: string};

type Spoken = Pick<BroadcastClaimer, 'senderId' | 'senderName' | 'text' | 'msgId' | 'timestampMs'>;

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

  /** Who has given the driver a customer speaks of that one, and so does who has one from him, until he takes another. */
  const meansOtherRide = (message: GroupMessage, isTaken: boolean) =>
    rides.activeAcceptedRides().some(card => isPoster(message, card)) ||
    (!isTaken && getState().served.some(({taker}) => taker.senderId === message.senderId));

  /** False: he does not take a ride. */
  function judge(message: GroupMessage, text: string, claimedAtMs: number): boolean {
    const {senderId, senderName, threadId: groupId, threadType, msgId, cliMsgId, msgType} = message;
    const groupName = threadType === 'USER' ? 'Tin riêng' : message.groupName;
    const meant = passed.findMeant(message, text);
    if (!meant || !(meant.isSure || message.quote || !meansOtherRide(message, meant.isTaken))) return false;
    if (isBlockedByAnyName(saved.getState().blockedSenders, senderId, senderName)) return true;
    if (chat.isMessageRecalled(message)) return true;
    const claim = {senderId, senderName, groupId, groupName, text, timestampMs: claimedAtMs, msgId, cliMsgId, msgType};
    const {rides: wanted, isTaken, isSure} = meant;
    const {activeSession: latest} = getState();
    if (isSure && latest && wanted[0]?.id === latest.id && !latest.isByHand && !hasSeveralCustomers(latest)) {
      const targetGroupIds = passed.reachedGroupIds(latest.id); // Of all rounds, and of an earlier broadcast.
      const options = {autoStopOnClaim: true, strictOkOnly: true, firstClaimerOnly: true, selfSenderId: ownId()};
      const {session, isNewClaimer} = recordBroadcastClaimer({...latest, targetGroupIds}, claim, options);
      if (isNewClaimer) {
        const isHis = (one: Caller) => one.claimer.senderId === senderId && isOnlyFor(one, session);
        setState(({callers}) => ({callers: callers.filter(one => !isHis(one))}));
        keepSession(session);
        serve(session, claim, message).catch(() => {
          if (!life.over) toast(`Lỗi giao lịch tự động cho ${senderName} — bạn có thể bấm giao thủ công.`, 'warning');
        });
        return true;
      }
    }
    hearCaller({rides: wanted, claimer: claim, isAsking: !isTaken});
    return isTaken;
  }

  /** Somebody wants a ride, and the app doesn't answer him: the driver must know, as he waits. */
  function hearCaller({rides: wanted, claimer, isAsking = false}: Caller) {
    const {callers, activeSession: latest} = getState();
    const isKnown = (one: Caller) =>
      one.claimer.senderId === claimer.senderId &&
      one.rides.length === wanted.length &&
      one.rides[0]?.id === wanted[0]?.id;
    const known = callers.find(isKnown);
    const said = known?.claimer.text.split('\n') ?? [];
    if (said.includes(claimer.text)) return;
    const isOfLatest = latest !== null && wanted.some(ride => isSameRide(ride, latest));
    const isQuiet = isAsking && !(isOfLatest && latest.isByHand);
    if (isOfLatest && !isAsking) leaveToDriver(wanted.length === 1 ? stopBroadcastSession(latest, 'claimed') : latest);
    const caller = {
      rides: wanted,
      claimer: {...claimer, text: [...said, claimer.text].join('\n')},
      isAsking: isQuiet && known?.isAsking !== false,
    };
    setState({callers: [...callers.filter(one => one !== known), caller]});
    if (isQuiet) rides.followDirectMessage({...ANSWER, ...claimer}, claimer.timestampMs);
    else callToGive(claimer, wanted);
  }

  /** Tells the driver that it is his turn. Beside the rides a button opens the taker's chat, elsewhere the news itself. */
  function callToGive(caller: Spoken, wanted: readonly BroadcastSession[] = []) {
    const [what, due] = describeCall(caller, wanted);
    speech.previewChime(true); // At night, too: whoever passes a ride on waits for this.
    speech.say(`${caller.senderName} ${what}, ${due} nhé`, {interrupt: true});
    const isSeen = nav.state.getState().activeTab === 'canh-me';
    showCall(caller, wanted, isSeen ? undefined : `⚡ ${caller.senderName} ${what} — ${due} nhé!`);
  }

  function showCall(caller: Spoken, wanted: readonly BroadcastSession[], news?: string) {
    const text = isExactBroadcastOkReply(caller.text) ? describeCall(caller, wanted)[0] : caller.text;
    rides.followDirectMessage({...ANSWER, ...caller, text}, caller.timestampMs, true);
    if (news) toast(news, 'warning', 10_000, () => answerCall(caller.senderId)); // He may be driving.
  }

  async function serve(session: BroadcastSession, taker: BroadcastClaimer, message: GroupMessage) {
    const {senderName, groupName} = taker;
    speech.previewChime(true);
    speech.say(`Đã có người nhận cuốc ${senderName} yêu cầu giao lịch`, {interrupt: true});
    const news = `⚡ ${senderName} nhận cuốc ở “${groupName}” — đang trả lời “ok ib”`;
    if (session.autoAssign) toast(`${news} & tự động giao lịch...`);
    else showCall(taker, [session], `${news}!`);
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
      showCall(taker, [session], news);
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
    const last = served.findLast(({taker}) => taker.senderId === senderId);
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

  /** What somebody has written to the driver since he has called, the latest last. */
  function listPrivateWords({senderId, timestampMs: sinceMs}: BroadcastClaimer): string[] {
    const isSince = ({threadId, outgoing, timestampMs}: LiveChatMessage) =>
      threadId === senderId && !outgoing && zalo.phoneTimeOf(timestampMs) >= sinceMs;
    const said = chat.state.getState().chatMessages.filter(isSince);
    return said.sort((a, b) => a.timestampMs - b.timestampMs).map(({text}) => text);
  }

  /** Lets the driver give the ride away himself: the text stands ready in their chat, and he sends it. */
  async function handoffToClaimer(claimer: BroadcastClaimer, taken?: readonly BroadcastSession[]) {
    const {activeSession, toldNumbers, served, callers} = getState();
    const meant = taken ?? (activeSession ? [activeSession] : []);
    const [ride] = meant;
    if (!ride) return;
    const {senderId, senderName} = claimer;
    const isOneRide = meant.length === 1 && !hasSeveralCustomers(ride);
    const privately = listPrivateWords(claimer);
    const isGiven = (phone: string) => toldNumbers.some(one => one.phone === phone && one.toId !== senderId);
    const text =
      writeForTaker(meant, claimer.text.split('\n'), privately, isGiven) ||
      'Em chốt cuốc cho anh nhé, anh liên hệ khách giúp em ạ!';
    const numbers = extractVietnamesePhones(text);
    const owner = served.findLast(one => isSameRide(one.ride, ride))?.taker.senderName ?? 'người khác'; // Who has the number has the ride.
    const title = `Đã giao cho ${owner}. Vẫn giao cho ${senderName}?`;
    const buttons = [{label: 'Không'}, {label: 'Vẫn giao', look: 'danger' as const}];
    if (isOneRide && numbers.some(isGiven) && (await ask({title, buttons})) !== 1) return;
    const phones = numbers.join(' / ');
    const isCopied = device.copyText('PelmorHandoff', text);
    if (canWriteTo(senderId)) {
      chat.openDirectChat(senderId, senderName, text);
      const isHis = (one: Caller) => one.claimer === claimer;
      setState({callers: [...callers.filter(one => !isHis(one)), ...callers.filter(isHis)]});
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

/** Whoever answers a ride of the driver is shown, also where the app doesn't know him. */
const ANSWER = {msgId: '', threadId: '', threadType: 'GROUP', isSelf: false, hasVoiceNote: false} as const;

function describeCall({text}: Spoken, wanted: readonly BroadcastSession[]): [what: string, due: string] {
  if (!isExactBroadcastOkReply(text)) return [`nhắn “${text.replace(/^(.{60}).+/s, '$1…')}”`, 'bạn trả lời'];
  const isOne = wanted.length === 1 && !wanted.some(hasSeveralCustomers);
  return isOne ? [`nhận cuốc${wanted.map(sayPost).join('')}`, 'bạn giao'] : ['chưa rõ nhận cuốc nào', 'bạn hỏi lại'];
}

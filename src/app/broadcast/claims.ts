import {
  type BroadcastClaimer,
  type BroadcastSession,
  hasRide,
  hasSeveralCustomers,
  isSameRide,
  isSameTaker,
  isUnderWay,
  isWaiting,
  recordBroadcastClaimer,
  stopBroadcastSession,
  type Taker,
} from '../../model/broadcast/broadcast-session';
import {namesOther, takes} from '../../model/broadcast/claim-words';
import {writeHandoff} from '../../model/broadcast/customers';
import {listPhones} from '../../model/broadcast/phone-mask';
import {describeCall, describeNews, describeWords} from '../../model/broadcast/taker-news';
import {formatSpokenTalk} from '../../ride/spoken-talk';
import {canWriteTo, isBlockedByAnyName} from '../../store/blocked-senders';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {awaitEcho} from '../zalo';
import type {BroadcastTools} from './broadcast-tools';
import type {Giving} from './giving';
import type {GroupTalk} from './group-talk';
import {createMeaning} from './meaning';

/** What the app answers to the taker of a ride. */
const CLAIM_ANSWER = 'ok ib';

/** What somebody has written in a group that has a name. */
type GroupMessage = ZaloRealtimeMessage & {groupName: string};

export type Claims = ReturnType<typeof createClaims>;

/** Answers those who want a ride: one of them gets the customer's number, and the driver hears of the others. */
export function createClaims(tools: BroadcastTools & Giving & {talk: GroupTalk}) {
  const {outside, life, saved, nav, device, speech, zalo, chat, rides, state, posting, passed} = tools;
  const {keepSession, hasOldNumber, prepareHandoff, noteGiven, noteReturned} = tools;
  const {toast, ask} = outside;
  const {getState, setState} = state;
  const findMeaning = createMeaning(tools);

  /** "@Chị Thuỷ ok": whoever speaks to the driver may name him first. This app's own answers do. */
  function cutOwnName(text: string, {mentions}: GroupMessage): string {
    const own = mentions.find(({uid}) => uid === zalo.ownId());
    return own ? text.slice(0, own.pos) + text.slice(own.pos + own.len) : text;
  }

  /** The first taker is just getting the ride. What others say is judged once it is known whether he has got it. */
  let serving: Promise<void> | undefined;

  function judge(message: GroupMessage, text: string, saidAtMs: number) {
    if (life.over) return;
    const {senderId, senderName, threadId: groupId, threadType, msgId, cliMsgId, msgType} = message;
    const isIgnored = isBlockedByAnyName(saved.getState().blockedSenders, senderId, senderName);
    const meaning = isIgnored || chat.isMessageRecalled(message) ? undefined : findMeaning(message, text, saidAtMs);
    if (!meaning) return;
    if (serving && meaning.kind !== 'returns') return void serving.then(() => judge(message, text, saidAtMs));
    const groupName = threadType === 'USER' ? 'Tin riêng' : message.groupName;
    const claimer = {senderId, senderName, groupId, groupName, msgId, cliMsgId, msgType, text, timestampMs: saidAtMs};
    const {kind, returned = [], ...meant} = meaning;
    const taker = {...meant, claimer, isAsking: kind === 'perhaps'};
    if (kind === 'returns') {
      for (const one of returned) noteReturned(one, meant.isUnclear);
      // The number may have been on its way to the taker.
      void serving?.then(() => !meant.isUnclear && hasRide(getState(), taker) && judge(message, text, saidAtMs));
      return callDriver(taker, describeWords(text));
    }
    if (kind === 'tells') return showWords(claimer);
    const {activeSession: latest} = getState();
    if (kind === 'takes' && taker.ride.id === latest?.id) {
      const claimed = claim(latest, claimer);
      if (claimed) {
        serving = serve(claimed, taker, message).finally(() => {
          serving = undefined;
        });
        return;
      }
      keepSession(stopBroadcastSession(latest, 'claimed'));
    }
    hearTaker(taker);
  }

  /** The ride with its taker, if he is the first one and the app may answer him. */
  function claim(latest: BroadcastSession, claimer: BroadcastClaimer): BroadcastSession | undefined {
    if (latest.byHand || hasSeveralCustomers(latest)) return undefined;
    const targetGroupIds = passed.reachedGroupIds(latest); // Of all rounds, and of an earlier broadcast.
    const options = {autoStopOnClaim: true, strictOkOnly: true, firstClaimerOnly: true, selfSenderId: zalo.ownId()};
    const {session, isNewClaimer} = recordBroadcastClaimer({...latest, targetGroupIds}, claimer, options);
    return isNewClaimer ? session : undefined;
  }

  /** The taker as he is known already, unless he has got the ride. */
  const findKnown = (taker: Taker) => getState().takers.find(one => !one.given && isSameTaker(taker, one));

  const keepTaker = (taker: Taker) =>
    setState(({takers}) => ({takers: [...takers.filter(one => one.given || !isSameTaker(taker, one)), taker]}));

  /** Somebody wants a ride, and the app doesn't answer him: the driver hears of it once. */
  function hearTaker(taker: Taker) {
    const {claimer, isAsking = false} = taker;
    const known = findKnown(taker);
    const said = known?.claimer.text.split('\n') ?? [];
    const isCalled = known !== undefined && isWaiting(known);
    if (isCalled && said.includes(claimer.text)) return;
    const text = [...said, claimer.text].join('\n');
    /** Who has taken this ride goes on about it, unless he names another one. */
    const isSure = isCalled && !known.isUnclear && said.some(takes) && !namesOther(claimer.text, taker.ride);
    const marks = {isAsking: isAsking && known?.isAsking !== false, ...(isSure && {isUnclear: false})};
    keepTaker({...taker, claimer: {...claimer, text}, ...marks});
    if (!isAsking && !isCalled) callDriver(taker, describeCall(taker));
    else showWords(claimer);
  }

  function showWords(claimer: BroadcastClaimer) {
    const {senderId, senderName, text, timestampMs} = claimer;
    if (rides.followDirectMessage({...TALK, ...claimer}, timestampMs) && !isBesideRides())
      toast(`${senderName}: ${text}`, 'warning', undefined, () => answerCall(senderId));
  }

  const isBesideRides = () => nav.state.getState().activeTab === 'canh-me';

  /** Tells the driver that it is his turn. On the rides' tab a button opens the taker's chat, elsewhere the news does. */
  function callDriver(taker: Taker, news: readonly [string, string, (string | undefined)?], rideId = '') {
    const [what, due, words = what] = news;
    const {senderName} = taker.claimer;
    speech.previewChime(true); // At night, too: whoever passes a ride on waits for this.
    speech.say(`${senderName} ${formatSpokenTalk(what)}, ${due} nhé`, {interrupt: true, rideId});
    showCall(taker, words, isBesideRides() ? undefined : `⚡ ${senderName} ${what} — ${due} nhé!`);
  }

  /** What the driver has to tell its taker he need not hear twice himself. */
  const tellOfRide = (taker: Taker, news?: string) =>
    callDriver(taker, describeNews(taker, news), (taker.given ?? taker.ride).cardId);

  /** Whoever has a ride that is off hears it from the driver alone. Many posters delete or call off what is long over. */
  function callOff(takers: readonly Taker[]) {
    const lost = takers.filter(one => !one.isOff && isUnderWay(one.ride, Date.now()));
    if (lost.length === 0) return;
    setState(({takers}) => ({takers: takers.map(one => (lost.includes(one) ? {...one, isOff: true} : one))}));
    for (const taker of lost) tellOfRide(taker);
  }

  function showCall({claimer}: Taker, text: string, news?: string) {
    rides.followDirectMessage({...TALK, ...claimer, msgId: '', text}, Date.now(), true); // No id: it stays if the "ok" is deleted.
    if (news) toast(news, 'warning', 10_000, () => answerCall(claimer.senderId)); // The driver may be at the wheel.
  }

  async function serve(session: BroadcastSession, taker: Taker, message: GroupMessage) {
    const {senderId, senderName, groupName} = taker.claimer;
    const isByApp = session.autoAssign && canWriteTo(senderId) && !hasOldNumber(session);
    const text = isByApp ? writeHandoff(session) : '';
    keepTaker(taker);
    keepSession(session);
    speech.previewChime(true);
    speech.say(`Đã có người nhận cuốc ${senderName} yêu cầu giao lịch`, {interrupt: true});
    const news = `⚡ ${senderName} nhận cuốc ở “${groupName}” — đang trả lời “ok ib”`;
    if (text) toast(`${news} & tự động giao lịch...`);
    else showCall(taker, describeCall(taker)[0], `${news}!`);
    if (!text && getState().autoAssign) speech.say('Bạn giao nhé'); // He leaves it to the app, and the taker waits.
    try {
      await answerInGroup(message);
      if (text && isStillWanted(taker)) await handOff(taker, text);
    } catch {
      if (!life.over) toast(`Lỗi giao lịch tự động cho ${senderName} — bạn có thể bấm giao thủ công.`, 'warning');
    }
  }

  /** The taker may have deleted his "ok" by now, and the driver may have given the ride to another one or closed it. */
  const isStillWanted = (taker: Taker) =>
    findKnown(taker) !== undefined && passed.listOpen().some(ride => isSameRide(ride, taker.ride));

  async function answerInGroup(message: GroupMessage) {
    const {threadId, groupName, text, msgId, cliMsgId} = message;
    const answer = {threadId, threadType: 'GROUP', message: CLAIM_ANSWER, isAutoAccept: false} as const;
    const quote = msgId && {quote: buildQuoteTargetFromMessage(message)};
    const sent = await posting.ask(client => client.sendMessage({...answer, ...quote}));
    if (!sent?.ok) return;
    const quoted = {quotePreview: text, quoteMsgId: msgId, quoteCliMsgId: cliMsgId};
    chat.addOwn({threadId, threadType: 'GROUP', groupName, text: CLAIM_ANSWER, sent, idPrefix: 'out_okib_', ...quoted});
  }

  async function handOff(taker: Taker, text: string) {
    const {senderId, senderName} = taker.claimer;
    const direct = {threadId: senderId, threadType: 'USER'} as const;
    const sent = await posting.ask(client => client.sendMessage({...direct, message: text, isAutoAccept: false}));
    const mayHaveArrived = sent?.ok === false && sent.mayHaveArrived === true;
    if (mayHaveArrived) await awaitEcho();
    const isNoted = hasRide(getState(), taker); // The line has told of the message.
    if (!sent?.ok && !isNoted) {
      if (life.over || !isStillWanted(taker)) return;
      const news = mayHaveArrived
        ? `Chưa rõ ${senderName} đã nhận tin riêng chưa — hãy xem tin riêng trước khi giao lại.`
        : `Chưa gửi tin riêng tự động tới ${senderName} — bấm giao thủ công ở mục Đang chuyển.`;
      speech.say(news, {interrupt: true});
      return showCall(taker, describeCall(taker)[0], news);
    }
    if (sent?.ok) chat.addOwn({...direct, groupName: senderName, text, sent, idPrefix: 'out_handoff_'});
    speech.say('Bắn cuốc thành công');
    toast(`✓ Bắn cuốc thành công — đã giao lịch cho ${senderName}!`, 'success');
    const {customer} = prepareHandoff(taker);
    if (!isNoted && customer) noteGiven(taker, customer); // Last: if the driver had the ride himself, this tells him more.
  }

  /** Lets the driver give the ride away himself: the text stands ready in their chat, and he sends it. */
  async function handoffToClaimer(shown: Taker) {
    const {senderId, senderName} = shown.claimer;
    if (serving && getState().activeSession?.autoAssign) await serving; // Somebody else may just be getting the ride.
    const {activeSession: told} = getState();
    const title = `Đã gửi số khách cho ${told?.toldTo}. Vẫn giao cho ${senderName}?`;
    const buttons = [{label: 'Không'}, {label: 'Vẫn giao', look: 'danger' as const}];
    if (told?.toldTo && isSameRide(told, shown.ride) && (await ask({title, buttons})) !== 1) return;
    const taker = shown.given ? shown : findKnown(shown);
    if (!taker) return; // Somebody else has the ride by now, or this taker has deleted his "ok".
    const {text, customer} = prepareHandoff(taker);
    if (!text) return chat.openDirectChat(senderId, senderName);
    const phones = listPhones(text).join(' / ');
    const isCopied = device.copyText('PelmorHandoff', text);
    const {activeSession: latest} = getState();
    if (latest && isSameRide(latest, taker.ride) && latest.claimers.length === 0 && !taker.given)
      keepSession({...stopBroadcastSession(latest, 'claimed'), byHand: 'ended'});
    if (canWriteTo(senderId)) {
      chat.openDirectChat(senderId, senderName, text);
      if (!taker.given) keepTaker(taker); // Now the last: the driver has just turned to him.
      const filled = phones ? `SĐT ${phones}` : 'lời nhắn chốt';
      toast(`✓ Đã mở tin riêng với ${senderName} & điền sẵn ${filled}!`);
    } else if (isCopied) {
      toast(
        phones ? `✓ Đã chép sẵn SĐT ${phones} — dán vào tin riêng cho ${senderName}.` : '✓ Đã chép lời nhắn chốt cuốc.',
      );
      if (customer) noteGiven(taker, customer); // The app does not hear what the driver writes there.
    }
  }

  /** Opens the chat with a taker, and fills in the text for him if he still waits for his customer. */
  function answerCall(senderId: string) {
    rides.handleOpenDmAlert(senderId);
    const waiting = getState().takers.findLast(one => isWaiting(one) && one.claimer.senderId === senderId);
    if (waiting) void handoffToClaimer(waiting);
  }

  return {
    /** Hears what others write or say. The time is the phone's: its clock and the messenger's may differ. */
    takeClaim(message: GroupMessage, written: string, saidAtMs: number) {
      const text = cutOwnName(written, message) || written;
      // While the line was down the driver may have given the ride away in private.
      zalo.whenCaughtUp(() => posting.whenSettled(() => judge(message, text, saidAtMs)));
    },
    callDriver,
    callOff,
    tellOfRide,
    handoffToClaimer,
    answerCall,
  };
}

/** Whoever speaks of a ride of the driver's is shown to him, also where the app knows nothing of that person. */
const TALK = {msgId: '', threadId: '', threadType: 'GROUP', isSelf: false, hasVoiceNote: false} as const;

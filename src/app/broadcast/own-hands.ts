import {
  type BroadcastSession,
  listCallers,
  listCustomerPhones,
  stopBroadcastSession,
  type Takers,
} from '../../model/broadcast/broadcast-session';
import {closeNumberGaps, extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {postIdsOf, quotableIdsOf} from '../rides';
import type {ZaloEvents} from '../zalo';
import type {BroadcastTools} from './broadcast-tools';
import {writeForTaker, writeHandoff} from './customers';
import type {RideDraft} from './ride-draft';

const MAX_TOLD = 50;

/**
 * Whoever says "ok" gets the customer from the app, until the driver writes something himself that may be about his ride:
 * then he may have given it away, and gives it to its taker himself. There is no end of words for that, so none is read:
 * it counts to whom he speaks.
 */
export function followOwnHands(tools: BroadcastTools & Pick<RideDraft, 'noteGiven'>) {
  const {outside, life, speech, zalo, chat, rides, state, posting, passed, leaveToDriver, noteGiven} = tools;
  const {getState, setState} = state;

  /** The ride, until somebody has it from the app. */
  function findOpen(): BroadcastSession | undefined {
    const {activeSession: session} = getState();
    const isOpen = session?.claimers.length === 0 || session?.isByHand;
    return session && session.status !== 'stopped' && isOpen ? session : undefined;
  }

  /** What he says in private may be about something else: the rounds go on until he tells the customer's number. */
  function takeOver(session: BroadcastSession, endsRounds = true) {
    leaveToDriver(endsRounds ? stopBroadcastSession(session, 'max_rounds') : session);
    const isRunning = session.status === 'running';
    if (session.isByHand && !(isRunning && endsRounds)) return;
    const rounds = isRunning ? `app ${endsRounds ? 'thôi' : 'vẫn'} bắn lặp, ` : '';
    const news = `Giờ bạn tự giao cuốc này — ${rounds}có ai nhận sẽ báo bạn.`;
    outside.toast(news, 'warning');
    if (isRunning && endsRounds) speech.say(news); // He writes in the messenger, and doesn't see this app.
  }

  const isCard = (threadId: string, {globalMsgId: msgId, cliMsgId}: NonNullable<ZaloRealtimeMessage['quote']>) => {
    const ids = postIdsOf({threadId, msgId, cliMsgId});
    return rides.listWithDismissed().some(card => quotableIdsOf(card).some(id => ids.includes(id)));
  };

  function followGroup(message: ZaloRealtimeMessage) {
    const {threadId, text, quote} = message;
    const session = findOpen();
    if (!session || passed.isPost(message) || (quote && isCard(threadId, quote))) return;
    const isThere = passed.reachedGroupIds(session.id).includes(threadId);
    if (isThere || tellsAny(text, listCustomerPhones(session))) takeOver(session);
  }

  function followPrivate(message: ZaloRealtimeMessage) {
    const {threadId, text, isSelf} = message;
    if (isSelf) noteGivenNumbers(message);
    const session = isHandoff(threadId, text) ? undefined : findOpen();
    const isGiven = isSelf && session !== undefined && tellsAny(text, listCustomerPhones(session));
    if (session && (isGiven || isAnswer(session, threadId, isSelf))) takeOver(session, isGiven);
  }

  function noteGivenNumbers({threadId: takerId, text}: ZaloRealtimeMessage) {
    const told = listPhones(text).map(phone => ({phone, toId: takerId}));
    if (told.length > 0) setState(({toldNumbers}) => ({toldNumbers: [...toldNumbers, ...told].slice(-MAX_TOLD)}));
    const his = listCallers(getState()).filter(({claimer}) => claimer.senderId === takerId);
    // Several may be of one customer: he gets that for which the driver has turned to him last.
    for (const {rides: taken, claimer, isAsking} of his.reverse()) {
      const tells = (phones: readonly string[]) => (phones.length === 0 && !isAsking) || tellsAny(text, phones);
      const served = taken.find(ride => tells(listCustomerPhones(ride)));
      const due = extractVietnamesePhones(writeForTaker(taken, claimer.text.split('\n'), [], () => false));
      if (served && tells(due)) return noteGiven(served, claimer);
    }
  }

  /** What the app has written for the taker of another ride says nothing of this one. */
  const isHandoff = (takerId: string, text: string) =>
    getState().served.some(
      ({ride, taker}) =>
        taker.senderId === takerId && [writeHandoff(ride), writeForTaker([ride], [], [], () => false)].includes(text),
    );

  /** Whether the other one has spoken since the ride went out: they may agree on it. */
  function isAnswer({id}: BroadcastSession, senderId: string, isSelf = true): boolean {
    const {sinceMs, speakerIds} = passed.findAskers(id);
    const isOther = ({threadId, outgoing = false, timestampMs, text}: LiveChatMessage) =>
      threadId === senderId && outgoing !== isSelf && timestampMs >= sinceMs && !isHandoff(senderId, text);
    return (isSelf && speakerIds.includes(senderId)) || chat.state.getState().chatMessages.some(isOther);
  }

  /** At the wheel a thumb below "em nhận" is the driver's answer. */
  function followReaction({targetMsgId = '', targetCliMsgId = ''}: ZaloEvents['reaction']) {
    const session = findOpen();
    const liked = chat.findMessage({msgId: targetMsgId, cliMsgId: targetCliMsgId});
    if (session && liked && !liked.outgoing && isAnswer(session, liked.senderId)) takeOver(session);
  }

  /** He takes his newest post back, perhaps in one group alone; or its taker his "ok", and then has to be asked. */
  function followRecall(recall: ZaloUndoEvent) {
    const {activeSession, callers} = getState();
    const takers = [...(activeSession?.claimers ?? []), ...callers.map(({claimer}) => claimer)];
    const taker = takers.find(({groupId, msgId}) => groupId === recall.threadId && msgId === recall.msgId);
    if (taker) {
      speech.say(`${taker.senderName} đã thu hồi tin nhận cuốc của bạn`);
      outside.toast(`${taker.senderName} đã thu hồi tin nhận cuốc — bạn hỏi lại nhé!`, 'warning');
    }
    const session = findOpen();
    if (session && recall.isSelf && passed.isLatest(session.id, recall)) takeOver(session);
  }

  function hear(message: ZaloRealtimeMessage) {
    const isPrivate = message.threadType === 'USER';
    if (isPrivate || message.isSelf) posting.whenSettled(() => (isPrivate ? followPrivate : followGroup)(message));
  }

  const waits = (takers: Takers, id: string) => listCallers(takers).some(({claimer}) => claimer.senderId === id);
  life.add(state.subscribe((now, before) => rides.endCalls(id => waits(now, id) || !waits(before, id))));
  life.add(zalo.on('message', hear));
  life.add(
    zalo.on('history', page => {
      const {startedAtMs = Infinity} = getState().activeSession ?? {};
      for (const message of page) if (zalo.phoneTimeOf(message.timestampMs) >= startedAtMs) hear(message);
    }),
  );
  life.add(zalo.on('recalled', followRecall));
  life.add(
    zalo.on('reaction', reaction => {
      if (reaction.isSelf && !reaction.isRemoved) posting.whenSettled(() => followReaction(reaction));
    }),
  );
}

const listPhones = (text: string) => extractVietnamesePhones(closeNumberGaps(text));
const tellsAny = (text: string, phones: readonly string[]) => listPhones(text).some(phone => phones.includes(phone));

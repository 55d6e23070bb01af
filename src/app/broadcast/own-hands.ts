import {
  type BroadcastSession,
  listCustomerPhones,
  listWaiting,
  stopBroadcastSession,
  type Takers,
} from '../../model/broadcast/broadcast-session';
import {closeNumberGaps, extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {isPoster} from '../../pipeline/ride-posts';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {postIdsOf, quotableIdsOf} from '../rides';
import type {ZaloEvents} from '../zalo';
import type {BroadcastTools} from './broadcast-tools';
import {writeForTaker} from './customers';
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

  function takeOver(session: BroadcastSession) {
    leaveToDriver(stopBroadcastSession(session, 'max_rounds'));
    if (session.isByHand) return;
    const rounds = session.status === 'running' ? 'app thôi bắn lặp, ' : '';
    outside.toast(`Giờ bạn tự giao cuốc này — ${rounds}có ai nhận sẽ báo bạn.`, 'warning');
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

  function followPrivate({threadId: takerId, text}: ZaloRealtimeMessage) {
    const told = listPhones(text).map(phone => ({phone, toId: takerId}));
    if (told.length > 0) setState(({toldNumbers}) => ({toldNumbers: [...toldNumbers, ...told].slice(-MAX_TOLD)}));
    const tells = (phones: readonly string[]) => phones.length === 0 || tellsAny(text, phones);
    for (const {rides: taken, claimer} of listWaiting(getState()).filter(one => one.claimer.senderId === takerId)) {
      const served = taken.find(ride => tells(listCustomerPhones(ride)));
      const due = extractVietnamesePhones(writeForTaker(taken, claimer.text.split('\n'), [], () => false));
      if (served && tells(due)) noteGiven(served, claimer);
    }
    const session = findOpen();
    if (session && (tellsAny(text, listCustomerPhones(session)) || mayAsk(session, takerId))) takeOver(session);
  }

  /** Whether somebody may have asked the driver for the ride. With who has given him one he speaks of that. */
  const mayAsk = (session: BroadcastSession, senderId: string) =>
    !isHisPoster(senderId) &&
    (passed.findAskers(session.id).hasSpoken(senderId) || hasWritten(session, senderId, false));

  const isHisPoster = (senderId: string) =>
    rides.activeAcceptedRides().some(card => isPoster({senderId, senderName: ''}, card));

  function hasWritten({id}: BroadcastSession, threadId: string, isOwn: boolean): boolean {
    const {sinceMs} = passed.findAskers(id);
    const isHis = (one: LiveChatMessage) => one.threadId === threadId && (one.outgoing ?? false) === isOwn;
    return chat.state.getState().chatMessages.some(one => isHis(one) && one.timestampMs >= sinceMs);
  }

  /** Whom he has asked himself may say yes to him in private. */
  function followAnswer({threadId}: ZaloRealtimeMessage) {
    const session = findOpen();
    if (session && !isHisPoster(threadId) && hasWritten(session, threadId, true)) takeOver(session);
  }

  /** At the wheel a thumb below "em nhận" is the driver's answer. */
  function followReaction({targetMsgId = '', targetCliMsgId = ''}: ZaloEvents['reaction']) {
    const session = findOpen();
    const liked = chat.findMessage({msgId: targetMsgId, cliMsgId: targetCliMsgId});
    if (session && liked && !liked.outgoing && mayAsk(session, liked.senderId)) takeOver(session);
  }

  /** He takes his newest post back, perhaps in one group alone; or its taker his "ok", and then has to be asked. */
  function followRecall(recall: ZaloUndoEvent) {
    const {claimers = []} = getState().activeSession ?? {};
    const taker = claimers.find(({groupId, msgId}) => groupId === recall.threadId && msgId === recall.msgId);
    if (taker) {
      speech.say(`${taker.senderName} đã thu hồi tin nhận cuốc của bạn`);
      outside.toast(`${taker.senderName} đã thu hồi tin nhận cuốc — bạn hỏi lại nhé!`, 'warning');
    }
    const session = findOpen();
    if (session && recall.isSelf && passed.isLatest(session.id, recall)) takeOver(session);
  }

  function hear(message: ZaloRealtimeMessage) {
    const isPrivate = message.threadType === 'USER';
    const follow = isPrivate ? (message.isSelf ? followPrivate : followAnswer) : followGroup;
    if (isPrivate || message.isSelf) posting.whenSettled(() => follow(message));
  }

  const waits = (takers: Takers, id: string) => listWaiting(takers).some(({claimer}) => claimer.senderId === id);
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

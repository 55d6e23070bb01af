import {type BroadcastSession, stopBroadcastSession, type Takers} from '../../model/broadcast/broadcast-session';
import {listPhones} from '../../model/broadcast/phone-mask';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {createIsFirst} from '../base/handled';
import {findCardsOfPost} from '../rides';
import type {BroadcastTools} from './broadcast-tools';
import type {Claims} from './claims';
import type {Giving} from './giving';
import type {Quoted} from './group-talk';

/** What the driver writes himself. At the wheel he may answer "em nhận" by a mere thumb. */
interface Own extends Pick<ZaloRealtimeMessage, 'threadId' | 'threadType' | 'text'> {
  ids: readonly string[];
  quote?: Quoted;
}

/**
 * Whoever says "ok" gets the customer from the app, until the driver speaks to somebody who may want the ride. He may have
 * given it away then, and goes on himself: of his words the app knows only a customer's number and its own text.
 */
export function followOwnHands(tools: BroadcastTools & Giving & Pick<Claims, 'callDriver'>) {
  const {life, zalo, chat, rides, state, posting, passed, keepSession, hearGiven, noteReturned, callDriver} = tools;
  const {getState} = state;

  /** The ride, until somebody has it from the app. */
  function findOpen(): BroadcastSession | undefined {
    const {activeSession: session} = getState();
    return session && session.status !== 'stopped' && session.claimers.length === 0 ? session : undefined;
  }

  const endRounds = (session: BroadcastSession, toldTo?: string) =>
    keepSession({...stopBroadcastSession(session, 'max_rounds'), byHand: 'ended', toldTo});

  const isCard = (threadId: string, {globalMsgId: msgId, cliMsgId}: Quoted) =>
    findCardsOfPost(rides.listWithDismissed(), {threadId, msgId, cliMsgId}).length > 0;

  function followOwn(own: Own) {
    const {threadId, threadType, text, quote} = own;
    const isPrivate = threadType === 'USER';
    if (isPrivate ? hearGiven(threadId, text) : passed.isPost(threadId, own) || (quote && isCard(threadId, quote)))
      return;
    const session = findOpen();
    if (!session) return;
    const told = listPhones(text);
    const tells = ({extractedPhones}: BroadcastSession) => extractedPhones.some(phone => told.includes(phone));
    const groupIds = passed.reachedGroupIds(session);
    const isHeard = isPrivate
      ? passed.isMember(groupIds, threadId) !== false && !passed.listRides().some(tells) // With another ride's number.
      : groupIds.includes(threadId);
    if (tells(session))
      endRounds(session, isPrivate ? chat.findExistingThreadName(threadId) || 'người khác' : undefined);
    else if (isHeard) keepSession({...session, byHand: session.byHand ?? 'spoken'});
  }

  /** The driver deletes a post, perhaps in one group alone. */
  function followOwnRecall({threadId, msgId, cliMsgId}: ZaloUndoEvent) {
    const post = passed.findQuoted(threadId, {globalMsgId: msgId, cliMsgId});
    passed.dropPost(threadId, [msgId, cliMsgId]);
    const session = findOpen();
    if (!session || post?.ride.id !== session.id) return;
    if (passed.reachedGroupIds(session).length > 0) endRounds(session);
    else keepSession(stopBroadcastSession(session));
  }

  /** A taker deletes his "ok". */
  function followRecall(recall: ZaloUndoEvent) {
    const {threadId, msgId, isSelf} = recall;
    if (isSelf) return posting.whenSettled(() => followOwnRecall(recall));
    const taker = getState().takers.find(({claimer}) => claimer.groupId === threadId && claimer.msgId === msgId);
    if (!taker) return;
    if (!taker.given) noteReturned(taker); // A taker who has the number may only have tidied up.
    if (!taker.isAsking) callDriver(taker, ['đã thu hồi tin nhận cuốc của bạn', 'bạn hỏi lại']);
  }

  const waits = ({takers}: Takers, id: string) => takers.some(one => !one.given && one.claimer.senderId === id);
  life.add(state.subscribe((now, before) => rides.endCalls(id => waits(now, id) || !waits(before, id))));
  const hear = (own: Own) => posting.whenSettled(() => followOwn(own));
  const isFirst = createIsFirst(); // The history brings again what he has given, and has got back since.
  const hearMessage = (message: ZaloRealtimeMessage) =>
    message.isSelf && isFirst(message) && hear({...message, ids: [message.msgId, message.cliMsgId]});
  life.add(zalo.on('message', hearMessage));
  const isSince = ({timestampMs}: ZaloRealtimeMessage) =>
    zalo.phoneTimeOf(timestampMs) >= (getState().activeSession?.startedAtMs ?? Infinity);
  life.add(zalo.on('history', page => page.filter(isSince).forEach(hearMessage)));
  life.add(
    zalo.on('reaction', ({threadId = '', threadType, isSelf, isRemoved, targetMsgId = '', targetCliMsgId = ''}) => {
      const quote = {globalMsgId: targetMsgId, cliMsgId: targetCliMsgId};
      if (isSelf && !isRemoved) hear({threadId, threadType, ids: [], text: '', quote});
    }),
  );
  life.add(zalo.on('recalled', followRecall));
}

import {
  type BroadcastSession,
  hasSeveralCustomers,
  listCustomerPhones,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
import {closeNumberGaps, extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {isPoster} from '../../pipeline/ride-posts';
import {isCancelled, isClosed} from '../../pipeline/ride-state';
import {isMine, type RideRecord} from '../../store/ride-record';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {watch} from '../base/watch';
import type {ZaloEvents} from '../zalo';
import {type BroadcastTools, listPrivateWords} from './broadcast-tools';
import {offersSame, writeForTaker} from './customers';
import type {RideDraft} from './ride-draft';
import {judgeOwnWords, mayEndRide} from './ride-words';
import {isQuestion, mayAskFor, mayBeAbout, proposes, tellsNumber, tellsOwnNumber} from './taker-words';

type GoneTools = BroadcastTools & Pick<RideDraft, 'noteGiven'>;

const MAX_TOLD = 50;

/**
 * Ends a broadcast when its ride is gone: the driver has given it away by hand, takes it himself after all, or has lost
 * it. Nobody else may get its customer then.
 */
export function followRide(tools: GoneTools) {
  const {outside, life, saved, speech, zalo, chat, rides, state, posting, passed} = tools;
  const {keepSession, leaveToDriver, noteGiven} = tools;
  const {getState, setState} = state;

  /** The broadcast whose ride somebody can still take; undefined: there is none, or it was stopped. */
  function findOpen(): BroadcastSession | undefined {
    const {activeSession} = getState();
    return activeSession && activeSession.status !== 'stopped' ? activeSession : undefined;
  }

  function end(session: BroadcastSession, news: string) {
    keepSession(stopBroadcastSession(session));
    outside.toast(news, 'warning');
  }

  /** Hears what the driver writes himself, here or in the messenger. */
  function hearOwn(message: ZaloRealtimeMessage) {
    if (!message.isSelf) return;
    if (message.threadType === 'USER') followPrivate(message);
    else posting.whenSettled(() => followGroup(message));
  }

  function followPrivate({threadId: senderId, text, mediaKind}: ZaloRealtimeMessage) {
    const {activeSession, handedOffClaimerKeys, lateTakers, toldNumbers} = getState();
    const others = activeSession ? passed.listOthers(activeSession) : [];
    const written = extractVietnamesePhones(closeNumberGaps(text));
    const told = written.map(phone => ({phone, toId: senderId}));
    if (told.length > 0) setState({toldNumbers: [...toldNumbers, ...told].slice(-MAX_TOLD)});
    const tells = (phones: readonly string[]) => phones.some(phone => written.includes(phone));
    const tellsNumberOf = (ride: BroadcastSession) => tells(listCustomerPhones(ride));
    for (const {rides: taken, claimer} of lateTakers.filter(late => late.claimer.senderId === senderId)) {
      const served = taken.find(ride => ride.extractedPhones.length === 0 || tellsNumberOf(ride));
      const due = extractVietnamesePhones(writeForTaker(taken, claimer.text.split('\n'), [], () => false));
      if (served && (due.length === 0 || tells(due))) noteGiven(served, claimer);
    }
    if (!activeSession) return;
    const [given, ...alike] = others.filter(tellsNumberOf);
    if (given && !tellsNumberOf(activeSession)) {
      // One that he has in several rides is his own.
      if (alike.length === 0 && !hasSeveralCustomers(given) && !tellsOwnNumber(text)) passed.close(given);
      return;
    }
    const claimer = activeSession.claimers.find(one => one.senderId === senderId);
    const phones = listCustomerPhones(activeSession);
    const heard = listPrivateWords({chat, zalo}, senderId, activeSession.startedAtMs);
    const tellsCustomer =
      phones.length > 0
        ? tellsNumberOf(activeSession)
        : claimer !== undefined || (written.length > 0 && heard.length > 0);
    if (!tellsCustomer || (!claimer && tellsOwnNumber(text))) {
      const isUnread = mediaKind !== undefined && mediaKind !== 'sticker'; // As a picture of the customer's message.
      const isAsked = heard.some(words => mayAskFor(words, activeSession));
      if (isUnread || tellsCustomer || isAsked || mayBeAbout(text, activeSession)) doubtPrivately(senderId);
      return;
    }
    if (claimer) noteGiven(activeSession, claimer);
    else if (handedOffClaimerKeys.length === 0 && !hasSeveralCustomers(activeSession)) {
      // Else he has said yes in the group before.
      if (findOpen()) end(activeSession, 'Bạn đã giao cuốc này — đã dừng chuyển.');
      noteGiven(activeSession);
    }
  }

  /** The driver may have given somebody the ride, unless they have another one to speak of. */
  function doubtPrivately(senderId: string) {
    const session = findOpen();
    const isPosterOfHis = rides.activeAcceptedRides().some(card => isPoster({senderId, senderName: ''}, card));
    if (session?.claimers.length === 0 && !isPosterOfHis) leaveToDriver(session, senderId);
  }

  /** Of several rides that stand there he closes an earlier one: he quotes it, or names it. */
  function followOthers(message: ZaloRealtimeMessage, session: BroadcastSession) {
    for (const ride of passed.listOthers(session)) {
      const topic = passed.findTopic(ride.id, message);
      const isMeant = topic?.isToRide === (message.quote !== undefined);
      if (topic && isMeant && judgeOwnWords(message, topic, ride) === 'over') passed.close(ride);
    }
  }

  function followGroup(message: ZaloRealtimeMessage) {
    const {activeSession} = getState();
    if (activeSession && mayEndRide(message.text)) followOthers(message, activeSession);
    const session = findOpen();
    if (!session) return;
    const {text, threadId} = message;
    const topic = passed.findTopic(session.id, message);
    if (!topic) {
      const {broadcastText, claimers} = session;
      const isReached = passed.reachedGroupIds(session.id).includes(threadId);
      const isByApp = text === broadcastText && saved.getState().lastBroadcastGroupIds.includes(threadId); // It wasn't told.
      const isElsewhere = !isReached && !isByApp && claimers.length === 0;
      if (isElsewhere && (offersSame(text, broadcastText) || tellsNumber(text, session))) leaveToDriver(session);
      return;
    }
    const verdict = judgeOwnWords(message, topic, session);
    if (verdict === 'over') end(session, 'Đã dừng chuyển cuốc.');
    if (verdict === 'corrected') endRounds(session, 'Bạn đã sửa cuốc — không bắn lại tin cũ nữa.');
    if (verdict === 'doubtful') doubt(session);
    if (verdict === 'by hand') leaveToDriver(session, message.quote?.ownerId);
  }

  /** The ride seems to be gone. Whoever takes it now is told to the driver. */
  function doubt(session: BroadcastSession) {
    endRounds(session, 'Đã ngừng bắn lặp — ai nhận thì bạn tự giao nhé.');
    const {activeSession} = getState();
    if (activeSession?.claimers.length === 0) leaveToDriver(activeSession);
  }

  /** The ride goes out no more as it was, and can still be taken. */
  function endRounds(session: BroadcastSession, news: string) {
    if (session.status !== 'running') return;
    keepSession(stopBroadcastSession(session, 'max_rounds'));
    outside.toast(news, 'warning');
  }

  /** At the wheel a thumb below "em nhận" is the driver's answer. */
  function followReaction(reaction: ZaloEvents['reaction']) {
    const {isSelf, isRemoved, threadId = '', threadType, targetMsgId = '', targetCliMsgId = ''} = reaction;
    const session = findOpen();
    if (!session || !isSelf || isRemoved || session.claimers.length > 0) return;
    if (threadType === 'USER') {
      const liked = chat.findMessage({msgId: targetMsgId, cliMsgId: targetCliMsgId});
      if (liked && !liked.outgoing && mayAskFor(liked.text, session)) doubtPrivately(liked.threadId);
      return;
    }
    const quote = {globalMsgId: targetMsgId, cliMsgId: targetCliMsgId};
    const answer = {threadId, quote, msgId: '', text: '', mentions: [], timestampMs: Infinity};
    const {said} = passed.findTopic(session.id, answer) ?? {};
    if (said !== undefined && (proposes(said) || !isQuestion(said))) leaveToDriver(session);
  }

  /** The driver takes his newest post back, or the ride's taker his "ok": then somebody has to ask him. */
  function followRecall(recall: ZaloUndoEvent) {
    const {claimers = []} = getState().activeSession ?? {};
    const taker = claimers.find(({groupId, msgId}) => groupId === recall.threadId && msgId === recall.msgId);
    if (taker) {
      speech.say(`${taker.senderName} đã thu hồi tin nhận cuốc của bạn`);
      outside.toast(`${taker.senderName} đã thu hồi tin nhận cuốc — bạn hỏi lại nhé!`, 'warning');
    }
    const session = findOpen();
    if (session && recall.isSelf && passed.isLatest(session.id, recall)) doubt(session); // Perhaps in one group alone.
  }

  /** Hears what becomes of the card that the ride came from. */
  function followCard(now: readonly RideRecord[], before: readonly RideRecord[]) {
    const session = findOpen();
    const [ride, old] = [now, before].map(rides => rides.find(({id}) => id === session?.cardId));
    if (!session || !ride || !old || ride === old) return;
    if (isMine(ride.status) && !isMine(old.status)) {
      end(session, 'Bạn đã nhận cuốc này — đã dừng chuyển.');
      return;
    }
    const [loss, taker] = [describeLoss(ride), session.claimers[0]];
    // The taker may have said "ok" in the card's own group.
    if (!loss || loss === describeLoss(old) || (taker && loss === TAKEN)) return;
    end(session, `${loss} — ${taker ? `hãy báo cho ${taker.senderName}` : 'đã dừng chuyển'}.`);
  }

  life.add(zalo.on('message', hearOwn));
  life.add(
    zalo.on('history', page => {
      const {startedAtMs = Infinity} = getState().activeSession ?? {};
      for (const message of page) if (zalo.phoneTimeOf(message.timestampMs) >= startedAtMs) hearOwn(message);
    }),
  );
  life.add(zalo.on('recalled', followRecall));
  life.add(zalo.on('reaction', followReaction));
  life.add(watch(saved, ({rideHistory}) => rideHistory, followCard));
}

const TAKEN = 'Cuốc này đã có tài xế khác nhận';

/** Why the driver can pass the ride of a card on no more. */
export function describeLoss(ride: RideRecord): string | undefined {
  if (isCancelled(ride) || (ride.recalled && !isMine(ride.status))) return 'Cuốc này đã bị huỷ';
  return isClosed(ride) && !isMine(ride.status) ? TAKEN : undefined;
}

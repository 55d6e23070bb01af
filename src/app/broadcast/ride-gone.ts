import {parseTripSegment} from '../../core/text/parse-trip-segment';
import {readRides} from '../../core/text/read-offers';
import {foldWords} from '../../core/text/ride-text';
import {joinAccents, typedWord} from '../../core/text/words';
import {
  type BroadcastSession,
  hasSeveralCustomers,
  listCustomerPhones,
  stopBroadcastSession,
} from '../../model/broadcast/broadcast-session';
import {closeNumberGaps, extractVietnamesePhones} from '../../model/broadcast/phone-mask';
import {
  detectClosedPost,
  detectGroupCallOff,
  detectGroupCancelMessage,
  detectGroupClaimMessage,
  detectGroupConfirmMessage,
} from '../../pipeline/group-replies';
import {mayMeanHour, mayMeanRide} from '../../pipeline/named-ride';
import {isCancelled, isClosed} from '../../pipeline/ride-state';
import {isMine, type RideRecord} from '../../store/ride-record';
import type {ZaloRealtimeMessage, ZaloUndoEvent} from '../../zalo';
import {watch} from '../base/watch';
import type {ZaloEvents} from '../zalo';
import {type BroadcastTools, listPrivateWords} from './broadcast-tools';
import {correctsPost, tellsNewFare, tellsNewTerms} from './corrections';
import type {RideDraft} from './ride-draft';

type GoneTools = BroadcastTools & Pick<RideDraft, 'noteGiven'>;

/**
 * Ends a broadcast when its ride is gone: the driver has given it away by hand, takes it himself after all, or has lost
 * it. Nobody else may get its customer then.
 */
export function followRide({
  outside,
  life,
  saved,
  speech,
  zalo,
  chat,
  state,
  posting,
  keepSession,
  noteGiven,
}: GoneTools) {
  const {getState} = state;

  /** The broadcast whose ride somebody can still take; undefined: there is none, or it was stopped. */
  function findOpen(): BroadcastSession | undefined {
    const {activeSession} = getState();
    return activeSession && activeSession.status !== 'stopped' ? activeSession : undefined;
  }

  function end(session: BroadcastSession, news: string) {
    keepSession(stopBroadcastSession(session));
    outside.toast(news, 'warning');
  }

  /** The driver chooses or refuses somebody: from now on nobody gets a yes or the customer but by him. */
  function leaveToDriver(session: BroadcastSession) {
    state.setState({byHandId: session.id});
    keepSession({...session, autoAssign: false});
  }

  /** Hears what the driver writes himself, here or in the messenger. */
  function hearOwn(message: ZaloRealtimeMessage) {
    if (!message.isSelf) return;
    if (message.threadType === 'USER') followPrivate(message);
    else followGroup(message);
  }

  function followPrivate({threadId: senderId, text}: ZaloRealtimeMessage) {
    const {activeSession, handedOffClaimerKeys, lateTakers} = getState();
    const written = extractVietnamesePhones(closeNumberGaps(text));
    const tellsNumberOf = (ride: BroadcastSession) => listCustomerPhones(ride).some(phone => written.includes(phone));
    for (const {ride, claimer} of lateTakers) {
      const isServed = claimer.senderId === senderId && (ride.extractedPhones.length === 0 || tellsNumberOf(ride));
      if (isServed) noteGiven(ride, claimer);
    }
    if (!activeSession) return;
    const claimer = activeSession.claimers.find(one => one.senderId === senderId);
    const phones = listCustomerPhones(activeSession);
    const tellsCustomer =
      phones.length > 0
        ? tellsNumberOf(activeSession)
        : claimer !== undefined ||
          (written.length > 0 && listPrivateWords({chat, zalo}, senderId, activeSession.startedAtMs).length > 0);
    if (!tellsCustomer) return;
    if (claimer) noteGiven(activeSession, claimer);
    else if (handedOffClaimerKeys.length === 0 && !hasSeveralCustomers(activeSession)) {
      // Else he has said yes in the group before.
      if (findOpen()) end(activeSession, 'Bạn đã giao cuốc này — đã dừng chuyển.');
      noteGiven(activeSession);
    }
  }

  function followGroup(message: ZaloRealtimeMessage) {
    const session = findOpen();
    if (!session) return;
    const {text, quote} = message;
    const answered = posting.findAnswered(session.id, message);
    if (answered === undefined && !posting.isAboutRide(session.id, message)) return;
    const isGone = saysGone(text) || (quote !== undefined && answered === undefined && closesPost(text));
    if (hasSeveralCustomers(session)) {
      // "14h30 hết rồi nhé": the other rides of the list are still free.
      if (isGone && !/\d/.test(text)) end(session, 'Đã dừng chuyển cuốc.');
      return;
    }
    const isFree = session.claimers.length === 0;
    const isAnswer = answered !== undefined || quote !== undefined;
    const corrects = quote ? tellsNewTerms : correctsPost;
    if (isGone && !isAnswer && namesOtherRide(text, session)) return;
    const isKept = isFree && keepsRide(text, isAnswer) && !namesOtherRide(text, session);
    if (isGone || isKept || (isFree && isAnswer && saysGiven(text))) end(session, 'Đã dừng chuyển cuốc.');
    else if (answered === undefined && corrects(text, session.broadcastText)) endRounds(session);
    else if (isFree && (mayBeGone(message) || (answered !== undefined && !staysOffered(answered, text))))
      leaveToDriver(session);
  }

  /** The driver has corrected his post by hand: it goes out no more as it was, and can still be taken. */
  function endRounds(session: BroadcastSession) {
    if (session.status !== 'running') return;
    keepSession(stopBroadcastSession(session, 'max_rounds'));
    outside.toast('Bạn đã sửa cuốc — không bắn lại tin cũ nữa.', 'warning');
  }

  /** At the wheel a thumb below "em nhận" is the driver's answer. */
  function followReaction(reaction: ZaloEvents['reaction']) {
    const {isSelf, isRemoved, threadId = '', targetMsgId = '', targetCliMsgId = ''} = reaction;
    const session = findOpen();
    if (!session || !isSelf || isRemoved || session.claimers.length > 0) return;
    const quote = {globalMsgId: targetMsgId, cliMsgId: targetCliMsgId};
    const answer = {threadId, quote, text: '', mentions: [], timestampMs: Infinity};
    const answered = posting.findAnswered(session.id, answer);
    if (answered !== undefined && (proposes(answered) || !isQuestion(answered))) leaveToDriver(session);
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
    if (session && recall.isSelf && posting.isLatest(session.id, recall)) end(session, 'Đã dừng chuyển cuốc.');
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

/** "Cuốc 5h có xe rồi nhé": of several rides that the driver passes on in a row he tells which one he means. */
function namesOtherRide(text: string, {originalText}: BroadcastSession): boolean {
  const {departureMinute: named} = parseTripSegment(text);
  const [ride] = readRides(originalText);
  if (!ride) return false;
  const {departureMinute, originId, destId} = ride;
  if (named !== null && departureMinute !== null) return !mayMeanHour(named, ride);
  return originId !== null && destId !== null && !mayMeanRide(text, ride);
}

const saysGone = (text: string) =>
  detectGroupCancelMessage(text, true) || GONE.has(parseTripSegment(text).noiseReason ?? '');
const GONE: ReadonlySet<string> = new Set(['ALREADY_TAKEN', 'CANCELLED']);
/** Below his own post the driver has the words that all posters have there. */
const closesPost = (text: string) => detectClosedPost(text) || detectGroupCallOff(text);

/** Whether the driver gives the ride to somebody who has asked for it. */
const saysGiven = (text: string) => detectGroupConfirmMessage(text) || detectGroupClaimMessage(text);

/** "Cuốc này mình tự chạy nhé", "thôi để em đón": the driver has time for his customer after all. */
function keepsRide(text: string, isAnswer: boolean): boolean {
  const words = foldWords(text);
  return KEEPS.test(words) && (isAnswer || /\b(?:cuoc|keo|lich)\b/.test(words)) && !isQuestion(text);
}
const HIMSELF = '(?:minh|em|e|chi|c|anh|a|toi)';
const KEEPS = new RegExp(
  [
    String.raw`\b(?:${HIMSELF}|nen) tu (?:chay|di|don)\b`,
    String.raw`(?:^|\b(?:thoi|de|nen|nay) )${HIMSELF} (?:chay|di|don)(?: (?:luon|roi|nhe|vay|khach|cuoc)\b|$)`,
    String.raw`\brut lai\b`,
  ].join('|'),
);

/**
 * Whether the ride sounds gone. Drivers have no end of words for that, and joke in the same ones: these do not end the
 * broadcast.
 */
function mayBeGone({text, quote}: ZaloRealtimeMessage): boolean {
  const words = foldWords(joinAccents(text).replace(RIGHT, ' ')); // Without accents "đúng" is "dừng".
  return SOUNDS_GONE.test(words) && (quote !== undefined || RIDE_WORD.test(words)) && !isQuestion(text);
}
const SOUNDS_GONE = /\b(?:roi|r|nua|nx|huy|hoan|doi|dung|cancel|off|du|full|co (?:xe|lai|tai)|(?:tu|minh|em|e) chay)\b/;
const RIGHT = typedWord('đúng(?: rồi)?', 'giu');
const RIDE_WORD = /\b(?:khach|cuoc|lich|keo|chuyen|xe|lai|tai|chay|nhan|don)\b/;

/** Whether an "ok" that follows the driver's answer takes the ride: he has haggled, or told somebody more of it. */
const staysOffered = (answered: string, text: string) =>
  tellsNewFare(text, answered) || (isQuestion(answered) && !proposes(answered) && !REFUSAL.test(foldWords(text)));

/** "270 được không a", "xe 4 chỗ đi được không": he would take the ride so, and there is no end of words for a yes. */
const proposes = (text: string) => tellsNewFare(text, '') || ASKS_LEAVE.test(foldWords(text));
const ASKS_LEAVE = /\b(?:duoc|dc) (?:khong|ko|k|hong|chu|ha)\b/;
/** "Dạ không", "để chị hỏi khách đã" */
const REFUSAL = /^(?:[a-z]+ )?(?:khong|ko|k|hong|chua|thoi|doi|cho|de)\b/;

/** Whether somebody wants to know more of a ride. */
const isQuestion = (text: string) => text.includes('?') || QUESTION.test(foldWords(text));
const QUESTION =
  /\b(?:(?:gi|nao|may|bao nhieu|sao|chua|hay|ha|nhi)\b|(?:khong|ko|k|hong|dau)(?: (?:a|e|c|anh|chi|em|bac|ban|ong|ae))?$)/;

import {shallow} from 'zustand/vanilla/shallow';
import {readOffers} from '../../core/text/read-offers';
import type {DmAlert} from '../../model/rides/dm-alert';
import {isAwaited} from '../../ride/one-car';
import type {RideCard} from '../../ride/ride-card';
import {isPoster} from '../../ride/ride-posts';
import {isBlockedByAnyName} from '../../store/blocked-senders';
import type {LiveChatMessage} from '../../store/chat-message';
import {watch} from '../base/watch';
import type {Remove} from '../outside';
import type {ZaloEvents} from '../zalo';
import type {RideTools} from './ride-tools';

/** Only while the driver can see it: he may drive by the map, and it may have come late, or stood behind another one. */
const ALERT_MS = 5 * 60_000;
/** What is older the driver has read in the messenger, or it can wait: only of his rides he has to know it all. */
const OLD_MS = 30 * 60_000;

type Spoken = Pick<
  ZaloEvents['message'],
  'msgId' | 'threadId' | 'threadType' | 'senderId' | 'senderName' | 'isSelf' | 'text' | 'hasVoiceNote'
>;

type Sender = Pick<DmAlert, 'threadId' | 'senderName' | 'isTaker'>;

/**
 * Posters and customers write to a driver in private, and whoever has a ride from him gives it back there, where neither a
 * group nor the list of conversations shows it.
 */
export function createPrivateTalk(tools: RideTools) {
  const {outside, life, nav, saved, zalo, chat} = tools;
  const {state, cards, isToDrive} = tools.list;
  /** The latest of each person, the newest first. */
  let unseen: readonly DmAlert[] = [];

  function setUnseen(alerts: readonly DmAlert[]) {
    unseen = alerts;
    keepNotices();
    const [latest = null] = unseen;
    const recentDmAlert = (latest?.isTaker && unseen.findLast(({isTaker}) => isTaker)) || latest; // Who has waited longest.
    if (recentDmAlert === state.getState().recentDmAlert) return;
    stopWaiting?.();
    leftMs = ALERT_MS;
    state.setState({recentDmAlert});
    awaitSeen();
  }
  const drop = (isMeant: (alert: DmAlert) => boolean) => setUnseen(unseen.filter(alert => !isMeant(alert)));

  /** What a poster has written of a ride that the driver still has to drive comes back after a restart. */
  const isOfHisRide = ({threadId: senderId, senderName, isTaker}: Sender) =>
    !isTaker && cards().some(card => hasCustomer(card) && isPoster({senderId, senderName}, card));
  function keepNotices() {
    const unseenNotices = unseen.filter(isOfHisRide);
    if (!shallow(unseenNotices, saved.getState().unseenNotices)) saved.change(before => ({...before, unseenNotices}));
  }

  let isInFront = true;
  /** For so long the driver has still to see the latest one. */
  let leftMs = ALERT_MS;
  let stopWaiting: Remove | undefined;
  function awaitSeen() {
    stopWaiting?.();
    const {recentDmAlert} = state.getState();
    const isShown = isInFront && nav.state.getState().activeTab === 'canh-me';
    if (!recentDmAlert || recentDmAlert.isTaker || !isShown) return;
    if (mayWait(recentDmAlert)) return drop(mayWait);
    const sinceMs = Date.now();
    const stop = life.after(leftMs, () => drop(alert => alert === recentDmAlert));
    stopWaiting = () => {
      stop();
      stopWaiting = undefined;
      leftMs -= Math.max(0, Date.now() - sinceMs);
    };
  }
  const mayWait = ({timestampMs, isTaker}: DmAlert) =>
    !isTaker && Date.now() - timestampMs > OLD_MS && !cards().some(hasCustomer);

  const hasWrittenTo = (id: string, sinceMs = 0) => {
    const isSince = ({timestampMs}: LiveChatMessage) => zalo.phoneTimeOf(timestampMs) > sinceMs;
    return chat.state.getState().chatMessages.some(one => one.outgoing && one.threadId === id && isSince(one));
  };

  /** Dispatchers give the driver's number to his customers, who write to him first. */
  const hasCustomer = (card: RideCard) => isToDrive(card) && isAwaited(card, Date.now());

  const mayMatter = (message: Spoken, timestampMs: number) =>
    Date.now() - timestampMs > OLD_MS
      ? isOfHisRide(message)
      : hasWrittenTo(message.threadId) ||
        cards().some(card => hasCustomer(card) || isPoster(message, card)) ||
        offersRide(message.text);

  function isOpen(id: string): boolean {
    const {thread, isRoomOpen} = chat.view.getState();
    return isRoomOpen && thread?.threadId === id;
  }

  /**
   * Hears what the driver writes himself, too. The history may bring a message after newer ones. What somebody writes to the
   * driver in a group he reads as if it had come in private. True: it is news for him.
   */
  function followDirectMessage(said: Spoken, timestampMs: number, isCall = false): boolean {
    const isInGroup = said.threadType === 'GROUP';
    const message = isInGroup ? {...said, threadId: said.senderId} : said;
    const {msgId, threadId, senderId, senderName, isSelf, text, hasVoiceNote} = message;
    const isOfThread = (alert: DmAlert) => alert.threadId === threadId;
    const known = unseen.find(isOfThread);
    if (known && known.timestampMs > timestampMs) return false;
    if (isSelf) drop(isOfThread);
    const isRead = !isCall && ((!isInGroup && isOpen(threadId)) || hasWrittenTo(threadId, timestampMs));
    const isNews = isCall || isInGroup || mayMatter(message, timestampMs);
    const isBlocked = isBlockedByAnyName(saved.getState().blockedSenders, senderId, senderName);
    if (isSelf || isRead || !isNews || isBlocked) return false;
    const words = text.trim() || (hasVoiceNote ? 'Tin nhắn thoại' : 'Tin nhắn mới');
    const isTaker = isCall || known?.isTaker === true;
    const alert = {msgId, threadId, senderName, text: words, timestampMs, isTaker};
    setUnseen([alert, ...unseen.filter(one => !isOfThread(one))].sort((a, b) => b.timestampMs - a.timestampMs));
    return true;
  }

  return {
    start() {
      setUnseen(saved.getState().unseenNotices.filter(isOfHisRide));
      life.add(watch(nav.state, ({activeTab}) => activeTab, awaitSeen));
      life.add(
        outside.onRunState(runState => {
          isInFront = runState === 'active';
          awaitSeen();
        }),
      );
      life.add(chat.view.subscribe(() => drop(({threadId, isTaker}) => !isTaker && isOpen(threadId))));
      life.add(zalo.on('recalled', ({msgId}) => drop(alert => alert.msgId === msgId)));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && setUnseen([])));
    },
    followDirectMessage,
    /** Whoever wants a ride from the driver is shown until he writes to him, or needs no answer any more. */
    endCalls: (waits: (id: string) => boolean) => drop(({threadId}) => !waits(threadId)),
    handleOpenDmAlert(threadId: string) {
      const senderName = unseen.find(alert => alert.threadId === threadId)?.senderName;
      drop(alert => alert.threadId === threadId && !alert.isTaker);
      chat.openDirectChat(threadId, senderName);
    },
    handleDismissDmAlert: () => drop(alert => alert === state.getState().recentDmAlert),
  };
}

/** A dispatcher who knows the driver offers him a ride alone. What friends and the family write tells no fare. */
const offersRide = (text: string): boolean =>
  readOffers(text).some(
    ({originId, destId, priceVnd, departureMinute}) => originId && destId && priceVnd && departureMinute !== null,
  );

import type {DmAlert} from '../../model/rides/dm-alert';
import {leavesAtMs} from '../../pipeline/one-car';
import type {RideCard} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isCancelled} from '../../pipeline/ride-state';
import {isSenderBlocked} from '../../store/blocked-senders';
import type {Remove} from '../outside';
import type {ZaloEvents} from '../zalo';
import type {RideTools} from './ride-tools';

const ALERT_MS = 5 * 60_000;
/** So long after its pickup a customer no longer looks for the car. */
const DRIVEN_MS = 60 * 60_000;

/**
 * Posters and customers write to a driver in private, and whoever has a ride from him gives it back there, where neither a
 * group nor the list of conversations shows it.
 */
export function createPrivateAnswer({life, saved, zalo, chat, list: {state, cards, statusOf}}: RideTools) {
  const alert = () => state.getState().recentDmAlert;
  let stopWaiting: Remove = () => {};

  function setAlert(recentDmAlert: DmAlert | null) {
    stopWaiting();
    if (recentDmAlert !== alert()) state.setState({recentDmAlert});
    if (!recentDmAlert) return;
    stopWaiting = life.after(recentDmAlert.timestampMs + ALERT_MS - Date.now(), () => setAlert(null));
  }
  const dropAlert = (isMeant: (alert: DmAlert) => boolean) => {
    const shown = alert();
    if (shown && isMeant(shown)) setAlert(null);
  };

  const hasWrittenTo = (id: string) =>
    chat.state.getState().chatMessages.some(({threadId, outgoing}) => outgoing && threadId === id);

  /** Dispatchers give the driver's number to his customers, who write to him first. */
  const isAwaited = (card: RideCard) =>
    statusOf(card.id) === 'ACCEPTED' && !isCancelled(card) && (leavesAtMs(card) ?? Infinity) > Date.now() - DRIVEN_MS;

  function isOpen(id: string): boolean {
    const {thread, isRoomOpen} = chat.view.getState();
    return isRoomOpen && thread?.threadId === id;
  }

  return {
    start() {
      life.add(chat.view.subscribe(() => dropAlert(({threadId}) => isOpen(threadId))));
      life.add(zalo.on('recalled', ({msgId}) => dropAlert(shown => shown.msgId === msgId)));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && setAlert(null)));
    },
    /** Hears what the driver writes himself, too. The history may bring a message after newer ones. */
    followDirectMessage(message: ZaloEvents['message'], timestampMs: number) {
      const {msgId, threadId, senderId, senderName, isSelf, text, hasVoiceNote} = message;
      if (timestampMs < (alert()?.timestampMs ?? 0)) return;
      if (isSelf) dropAlert(shown => shown.threadId === threadId);
      else if (
        (hasWrittenTo(threadId) || cards().some(card => isAwaited(card) || isPoster({senderId, senderName}, card))) &&
        !isSenderBlocked(saved.getState().blockedSenders, senderId, senderName) &&
        !isOpen(threadId)
      )
        setAlert({
          msgId,
          threadId,
          senderName,
          text: text.trim() || (hasVoiceNote ? 'Tin nhắn thoại' : 'Tin nhắn mới'),
          timestampMs,
        });
    },
    handleOpenDmAlert(threadId: string) {
      const {senderName} = alert() ?? {};
      setAlert(null);
      chat.openDirectChat(threadId, senderName);
    },
    handleDismissDmAlert: () => setAlert(null),
  };
}

import type {DmAlert} from '../../model/rides/dm-alert';
import {isPoster} from '../../pipeline/ride-posts';
import {isSenderBlocked} from '../../store/blocked-senders';
import type {Remove} from '../outside';
import type {ZaloEvents} from '../zalo';
import type {RideTools} from './ride-tools';

const ALERT_MS = 5 * 60_000;

/**
 * Posters answer a driver in private, and whoever has a ride from him gives it back there, where neither a group nor the
 * list of conversations shows it.
 */
export function createPrivateAnswer({life, saved, zalo, chat, list: {state, cards}}: RideTools) {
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
        (hasWrittenTo(threadId) || cards().some(card => isPoster({senderId, senderName}, card))) &&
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

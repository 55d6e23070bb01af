import {attemptAsync} from '../../base/attempt';
import type {OpenThread} from '../../model/chat/conversation';
import {isMessengerId, type LiveChatMessage} from '../../store/chat-message';
import type {ZaloRealtimeMessage} from '../../zalo';
import {follow, watch} from '../base/watch';
import {type ChatTools, isInThread} from './chat-tools';

type Place = Pick<LiveChatMessage, 'msgId' | 'timestampMs'>;

export type History = ReturnType<typeof createHistory>;

/** The messenger tells what was written in pages, each of all groups or of all people: what stands before one message. */
export function createHistory({outside: {toast}, life, zalo, state, view}: Omit<ChatTools, 'messages' | 'composing'>) {
  const openThread = () => view.getState().thread;
  /** The newest message that others had written, as far as the app knew when the line came up. */
  let knownUntilMs = Infinity;
  /** A new line begins with a page of either kind. */
  const awaited = new Set<OpenThread['threadType']>();
  /** Where such a page began, if there may be something between it and what was known. */
  const gapEnds = new Map<OpenThread['threadType'], Place>();
  /** So far the driver has read back in the open conversation, though the last page may have held nothing of it. */
  let reached: Place | null = null;

  function followLine(connectionState: string) {
    if (connectionState !== 'CONNECTED') return;
    const newest = state.getState().chatMessages.find(({isSelfSent}) => !isSelfSent);
    knownUntilMs = newest?.timestampMs ?? Infinity;
    awaited.add('GROUP').add('USER');
  }

  /** Oldest first. */
  function followPage(page: readonly ZaloRealtimeMessage[]) {
    const oldest = page.find(({msgId}) => msgId);
    if (!oldest) return;
    const {threadType, timestampMs} = oldest;
    if (awaited.delete(threadType) && timestampMs > knownUntilMs) gapEnds.set(threadType, oldest);
    if (reached && threadType === openThread()?.threadType && timestampMs < reached.timestampMs) reached = oldest;
  }

  function findStart(thread: OpenThread): Place {
    const oldest = state
      .getState()
      .chatMessages.findLast(message => isInThread(message, thread) && isMessengerId(message.msgId));
    const gapEnd = gapEnds.get(thread.threadType);
    return (oldest && gapEnd && oldest.timestampMs > gapEnd.timestampMs ? oldest : (gapEnd ?? oldest)) ?? NOW;
  }

  return {
    start() {
      life.add(watch(zalo.state, ({telemetry}) => telemetry.connectionState, followLine));
      life.add(zalo.on('history', followPage));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && gapEnds.clear()));
      life.add(
        follow(
          [view],
          () => openThread()?.threadId,
          () => {
            reached = null;
          },
        ),
      );
    },
    /** Written while the line was down, or the app closed. */
    wasMissed: ({timestampMs}: Pick<ZaloRealtimeMessage, 'timestampMs'>) => timestampMs > knownUntilMs,

    /** They come as a page of the history, in a while. */
    async handleLoadOlderHistory(thread: OpenThread) {
      const client = zalo.signedInClient();
      if (!client) {
        toast('Hãy kết nối Zalo trước để tải thêm tin cũ.', 'warning');
        return;
      }
      reached ??= findStart(thread);
      const {msgId} = reached;
      state.setState({loadingOlderHistory: true});
      const answer = await attemptAsync(() => client.requestOlderHistory(thread.threadType, msgId || null), null);
      state.setState({loadingOlderHistory: false});
      if (answer?.ok) toast('Đang đồng bộ thêm tin cũ từ Zalo...');
      else if (answer?.skippedCooldown) toast('Vui lòng đợi vài giây trước khi tải tiếp.', 'warning');
      else if (answer) toast('Kết nối Zalo chưa sẵn sàng để tải thêm tin cũ.', 'warning');
      else toast('Chưa tải thêm được tin cũ lúc này.', 'error');
    },
  };
}

/** Before it stands the newest page. */
const NOW: Place = {msgId: '', timestampMs: Infinity};

import {attemptAsync} from '../../base/attempt';
import type {OpenThread} from '../../model/chat/conversation';
import {isMessengerId, type LiveChatMessage} from '../../store/chat-message';
import type {ZaloRealtimeMessage} from '../../zalo';
import {follow, watch} from '../base/watch';
import {type ChatTools, isInThread} from './chat-tools';

type Place = Pick<LiveChatMessage, 'msgId' | 'timestampMs'>;

export type History = ReturnType<typeof createHistory>;

/** The client asks for no page sooner. */
const PAUSE_MS = 4000;
/** The page may never come. */
const ANSWER_MS = 10_000;
/** One press reads so far back: some minutes of a busy evening stand in each page. */
const MAX_PAGES = 25;

/** The messenger tells what was written in pages, each of all groups or of all people: what stands before one message. */
export function createHistory({outside: {toast}, life, zalo, state, view}: Omit<ChatTools, 'messages' | 'composing'>) {
  const openThread = () => view.getState().thread;
  const messages = () => state.getState().chatMessages;
  /** The newest message that others had written, as far as the app knew when the line came up. */
  let knownUntilMs = Infinity;
  /** A new line begins with a page of either kind. */
  const awaited = new Set<OpenThread['threadType']>();
  /** Where the first page of a new line began, if there may be something between it and what was known. */
  const gapEnds = new Map<OpenThread['threadType'], Place>();
  /** What the last page tells from later than this was heard at its time, though it may not be kept any more. */
  let missedUntilMs = Infinity;

  /** So far the driver has read back in the open conversation. */
  let reached: Place | null = null;
  let pagesLeft = 0;
  let cancelWait = () => {};

  function followLine(connectionState: string) {
    if (connectionState !== 'CONNECTED') return;
    knownUntilMs = messages().find(({isSelfSent}) => !isSelfSent)?.timestampMs ?? Infinity;
    awaited.add('GROUP').add('USER');
  }

  /** Oldest first. */
  function followPage(page: readonly ZaloRealtimeMessage[]) {
    const oldest = page.find(({msgId}) => msgId);
    const isFirst = oldest !== undefined && awaited.delete(oldest.threadType);
    if (isFirst && oldest.timestampMs > knownUntilMs) gapEnds.set(oldest.threadType, oldest);
    const [newest = NOW] = messages();
    const isNewest = isFirst || page.some(({timestampMs}) => timestampMs > newest.timestampMs);
    missedUntilMs = isNewest ? Infinity : ((oldest && gapEnds.get(oldest.threadType)?.timestampMs) ?? 0);
    if (!isFirst) readOn(page, oldest);
  }

  /** Reads on until something of the open conversation has come: others may have written whole pages. */
  function readOn(page: readonly ZaloRealtimeMessage[], oldest: Place | undefined) {
    const thread = openThread();
    if (!thread || !reached || pagesLeft === 0 || page.some(({threadType}) => threadType !== thread.threadType)) return;
    const leadsBack = oldest && oldest.timestampMs < reached.timestampMs;
    if (leadsBack) reached = oldest;
    const known = new Set(messages().map(({msgId}) => msgId));
    const isNews = ({groupName = '', ...message}: ZaloRealtimeMessage) =>
      isInThread({...message, groupName}, thread) && !known.has(message.msgId);
    if (leadsBack && --pagesLeft > 0 && !page.some(isNews)) wait(PAUSE_MS, () => void askFurther(thread));
    else stopReading();
  }

  async function askFurther(thread: OpenThread) {
    const answer = await ask(thread);
    if (answer?.ok || pagesLeft === 0) return;
    if (answer?.skippedCooldown) wait(PAUSE_MS, () => void askFurther(thread));
    else stopReading();
  }

  async function ask(thread: OpenThread) {
    wait(ANSWER_MS, stopReading);
    const client = zalo.signedInClient();
    reached ??= findStart(thread);
    const {msgId} = reached;
    return client && attemptAsync(() => client.requestOlderHistory(thread.threadType, msgId || null), null);
  }

  function findStart(thread: OpenThread): Place {
    const oldest = messages().findLast(message => isInThread(message, thread) && isMessengerId(message.msgId));
    const gapEnd = gapEnds.get(thread.threadType);
    return (oldest && gapEnd && oldest.timestampMs > gapEnd.timestampMs ? oldest : (gapEnd ?? oldest)) ?? NOW;
  }

  function wait(ms: number, act: () => void) {
    cancelWait();
    cancelWait = life.after(ms, act);
  }

  function stopReading() {
    cancelWait();
    pagesLeft = 0;
    if (state.getState().loadingOlderHistory) state.setState({loadingOlderHistory: false});
  }

  /** Another conversation was opened, or none. */
  function leave() {
    reached = null;
    stopReading();
  }

  return {
    start() {
      life.add(watch(zalo.state, ({telemetry}) => telemetry.connectionState, followLine));
      life.add(zalo.on('history', followPage));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && gapEnds.clear()));
      life.add(follow([view], () => openThread()?.threadId, leave));
    },
    /** Whether a message of the last page was written while the line was down, or the app closed. */
    wasMissed: ({timestampMs}: Pick<ZaloRealtimeMessage, 'timestampMs'>) =>
      timestampMs > knownUntilMs && timestampMs < missedUntilMs,

    /** Goes on by itself until there are some. */
    async handleLoadOlderHistory(thread: OpenThread) {
      if (!zalo.signedInClient()) {
        toast('Hãy kết nối Zalo trước để tải thêm tin cũ.', 'warning');
        return;
      }
      pagesLeft = MAX_PAGES;
      state.setState({loadingOlderHistory: true});
      const answer = await ask(thread);
      if (answer?.ok) return;
      stopReading();
      if (answer?.skippedCooldown) toast('Vui lòng đợi vài giây trước khi tải tiếp.', 'warning');
      else if (answer) toast('Kết nối Zalo chưa sẵn sàng để tải thêm tin cũ.', 'warning');
      else toast('Chưa tải thêm được tin cũ lúc này.', 'error');
    },
  };
}

/** The place before which the newest page stands. */
const NOW: Place = {msgId: '', timestampMs: Infinity};

/*
 * Builds the conversation list out of the stores' current states and picks a conversation to stand
 * beside it. threads() reads the stores and hands their values to listThreads, together with the
 * open conversation if findPending says it still needs a row of its own. The last result is kept
 * in a shared variable, so that rows which did not change can be reused.
 */
import type {ChatThread, OpenThread} from '../../model/chat/conversation';
import type {LiveChatMessage} from '../../store/chat-message';
import {remembered} from '../base/remembered';
import {type ChatTools, isInThread, toOpenThread} from './chat-tools';
import type {Composer} from './composer';
import {buildChatThreads, keepUnchanged, type ThreadSources} from './threads';
import type {View} from './view';

/** The conversations as the driver sees them listed. */
export function createThreadList({
  saved,
  groups,
  state,
  view,
  chooseThread,
  composer,
}: ChatTools & {chooseThread: View['chooseThread']; composer: Composer}) {
  const openThread = () => view.getState().thread;

  // With nothing open the result is null. A direct chat is pending until one message belongs to
  // it; a group stops being pending also when its id turns up among the discovered groups. So
  // group 88 without messages is pending only while no discovered group has the id 88.
  const findPending = remembered(
    (chatMessages: readonly LiveChatMessage[], discovered: readonly {groupId?: string}[], thread: OpenThread | null) =>
      thread &&
      !chatMessages.some(message => isInThread(message, thread)) &&
      !(thread.threadType === 'GROUP' && discovered.some(({groupId}) => groupId === thread.threadId))
        ? thread
        : null,
  );
  const pendingThread = () =>
    findPending(state.getState().chatMessages, groups.state.getState().discoveredGroups, openThread());

  // The result of the last build, against which the next one is compared. buildChatThreads makes
  // new row objects at each call, so without this every row would look changed.
  let listed: readonly ChatThread[] = [];
  const listThreads = remembered(
    (
      chatMessages: ThreadSources['chatMessages'],
      discoveredGroups: ThreadSources['discoveredGroups'],
      groupRules: ThreadSources['groupRules'],
      selectedGroupIds: ThreadSources['selectedGroupIds'],
      unreadByThread: ThreadSources['unreadByThread'],
      pending: ThreadSources['pendingThread'],
    ) => {
      const sources = {chatMessages, discoveredGroups, groupRules, selectedGroupIds, unreadByThread};
      listed = keepUnchanged(buildChatThreads({...sources, pendingThread: pending}), listed);
      return listed;
    },
  );
  // Reads the stores at the moment of the call and subscribes to nothing: whoever needs a newer
  // list must call again. The arguments go by position, in the order of listThreads' parameters.
  function threads(): readonly ChatThread[] {
    const {chatMessages, unreadByThread} = state.getState();
    const {groupRules, selectedZaloGroupIds: ids} = saved.getState();
    const {discoveredGroups} = groups.state.getState();
    return listThreads(chatMessages, discoveredGroups, groupRules, ids, unreadByThread, pendingThread());
  }

  return {
    threads,
    /** The open conversation, while none of its messages is known. */
    pendingThread,
    /** What the list tells of the open conversation. */
    listedThread: () => threads().find(({threadId}) => threadId === openThread()?.threadId),
    /** Beside the list one conversation stands from the start: a text begun for a person must not wait in a group. */
    chooseFirstThread() {
      // The composer's addressee goes before the top row. With neither, nothing is chosen, and
      // chooseThread itself leaves a conversation alone that is open already.
      const [first] = threads();
      const thread = composer.findAddressee() ?? (first && toOpenThread(first));
      if (thread) chooseThread(thread);
    },
  };
}

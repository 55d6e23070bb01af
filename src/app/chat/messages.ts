import {pruneMap} from '../../base/newest-last';
import type {OpenThread} from '../../model/chat/conversation';
import {applyChatMessageReaction, removeChatMessageLocal} from '../../store/chat-edits';
import {boundChatMessageBuckets, mergeChatMessages, SHARED_ROOM} from '../../store/chat-merge';
import {isWeakDisplayName, type LiveChatMessage} from '../../store/chat-message';
import {isWeakThreadName} from '../base/names';
import {createSaver} from '../base/saver';
import {watch} from '../base/watch';
import type {ZaloEvents} from '../zalo';
import type {ChatTools} from './chat-tools';
import {measureOwnRoom} from './own-room';

export type Messages = ReturnType<typeof createMessages>;

/** A message as the channels hand it over: what one does not know is undefined. */
export type ChatCopy = Parameters<typeof mergeChatMessages>[1][number];

/** What tells a message. In a recall `senderId` is whoever takes the message back. */
export interface MessageIds {
  /** Given by the messenger, which lets only the author and the group's admins take a message back. */
  msgId?: string | undefined;
  /** Chosen by the sender: anybody may send one that another message bears. */
  cliMsgId?: string | undefined;
  senderId?: string | undefined;
}

export type OwnMessage = Pick<LiveChatMessage, 'threadId' | 'threadType' | 'groupName' | 'text'> &
  Omit<Partial<ChatCopy>, keyof MessageIds | 'threadId' | 'threadType' | 'groupName' | 'text'> & {
    /** The messenger's answer; without ids of its own the message gets one of the app's. */
    sent: Pick<MessageIds, 'msgId' | 'cliMsgId'>;
    /** Begins the id that the app makes up. */
    idPrefix?: `out_${string}` | `fwd_${string}`;
  };

/** The conversations, as they are kept and shown. */
export function createMessages({
  outside,
  saved,
  life,
  nav,
  groups,
  zalo,
  state,
}: Omit<ChatTools, 'messages' | 'view' | 'composing'>) {
  const {disk} = saved;
  const messages = () => state.getState().chatMessages;
  let openThread: OpenThread | null = null;
  const watching = () => ({groups, watchedCount: saved.getState().selectedZaloGroupIds.length});
  const ownRoom = () => measureOwnRoom({...watching(), unreadByThread: state.getState().unreadByThread, openThread});
  /** What was unread counts as read after a restart, and takes no more room than that. */
  const savedRoom = () => measureOwnRoom(watching());
  const saver = createSaver(1800, save, 10_000);

  /** What the messenger's tab shows. */
  let openView = {subView: 'QR', activeThreadId: 'ALL'};
  /** The driver sees only what he has searched for. */
  let isSearching = false;
  /** A recall may come before its message, and outlive it in the list. */
  const recalledMessageIds = new Set<string>();
  /** Off this phone. The messenger may not have heard of it, and bring them again. */
  const deletedMessageIds = new Set<string>();

  /**
   * The chats and the state are written together. After a kill the messenger brings as new what the chats lack: "khách delay
   * 1 tiếng" would move a ride twice, or not at all.
   */
  function save(): boolean {
    saved.flush();
    return disk.saveChatHistory(messages(), savedRoom());
  }

  const isDeleted = (message: MessageIds) => keysOf(message).some(key => deletedMessageIds.has(key));

  function mergeSyncedChatMessages(copies: readonly ChatCopy[]) {
    const wanted = copies.filter(copy => !isDeleted(copy));
    if (wanted.length > 0)
      state.setState({chatMessages: mergeChatMessages(messages(), wanted, ...SHARED_ROOM, ownRoom())});
  }

  /** The list stays the same object when no message is meant. */
  function patch(isMeant: (message: LiveChatMessage) => boolean, edit: (message: LiveChatMessage) => LiveChatMessage) {
    if (!messages().some(isMeant)) return;
    state.setState({chatMessages: messages().map(message => (isMeant(message) ? edit(message) : message))});
  }

  function markRecalled(recall: MessageIds) {
    for (const key of keysOf(recall)) recalledMessageIds.add(key);
    pruneMap(recalledMessageIds, 500);
    patch(
      message => isSameMessage(message, recall),
      message => ({...message, recalled: true}),
    );
  }

  function rename({kind, id, name}: ZaloEvents['named']) {
    patch(
      message => message.threadId === id && message.threadType === kind && isWeakThreadName(message.groupName, id),
      message => ({...message, groupName: name}),
    );
    patch(
      message => message.senderId === id && isWeakDisplayName(message.senderName, id),
      message => ({...message, senderName: name}),
    );
  }

  function react(reaction: Parameters<typeof applyChatMessageReaction>[1]) {
    state.setState({chatMessages: applyChatMessageReaction(messages(), reaction)});
  }

  /** Forgets what is unread in groups that the driver follows no more: he could not clear it. */
  function dropUnread() {
    const unread = [...state.getState().unreadByThread];
    const followed = unread.filter(([threadId]) =>
      groups.isFromWatchedGroup({
        threadId,
        threadType: 'GROUP',
        groupName: findThreadName(messages(), threadId) ?? threadId,
      }),
    );
    if (followed.length < unread.length) state.setState({unreadByThread: new Map(followed)});
  }

  function forget() {
    state.setState({chatMessages: [], unreadByThread: new Map()});
    recalledMessageIds.clear();
    deletedMessageIds.clear();
    saver.cancel();
    disk.clearChatHistory();
  }

  function isActivelyViewingZaloThread(threadId: string): boolean {
    const isChatOpen = nav.state.getState().activeTab === 'zalo' && openView.subView === 'CHAT';
    return isChatOpen && ['ALL', threadId].includes(openView.activeThreadId);
  }

  return {
    start() {
      for (const id of disk.loadDeletedMessageIds()) deletedMessageIds.add(id);
      // Not before: the first screen shows no chats.
      state.setState({chatMessages: disk.loadChatHistory(savedRoom()).filter(message => !isDeleted(message))});
      life.add(watch(state, ({chatMessages}) => chatMessages, saver.touch));
      life.add(watch(saved, ({selectedZaloGroupIds}) => selectedZaloGroupIds, dropUnread));
      life.add(saver.flush);
      life.add(saved.onWritten(saver.flush));
      life.add(zalo.on('recalled', markRecalled));
      life.add(zalo.on('named', rename));
      life.add(zalo.on('reaction', react));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && forget()));
    },
    /** Writes a waiting change at once. */
    flush: saver.flush,

    mergeSyncedChatMessages,
    appendLiveChatMessage: (message: ChatCopy) => mergeSyncedChatMessages([message]),
    /** Notes how far a voice note has been put into words. */
    patchLiveChatVoiceStt(msgId: string, sttStatus: 'pending' | 'done' | 'failed', transcript = '') {
      const words = (text: string) => transcript && {voiceTranscript: transcript, text: text || transcript};
      patch(
        message => message.msgId === msgId,
        message => ({...message, sttStatus, ...words(message.text)}),
      );
    },
    /** What the driver, or the app for him, has just sent: shown before the messenger tells of it. */
    addOwn({sent, idPrefix = 'out_', ...message}: OwnMessage) {
      const client = zalo.client();
      const sentAtMs = client?.getClockOffset().serverNowMs() ?? Date.now(); // All others tell the messenger's time.
      const own = {
        ...message,
        msgId: sent.msgId || `${idPrefix}${sentAtMs}`,
        cliMsgId: sent.cliMsgId || String(sentAtMs),
        senderId: client?.getLoginInfo()?.uid || 'self',
        senderName: 'Bạn',
        timestampMs: sentAtMs,
        outgoing: true,
        isSelfSent: true,
      };
      mergeSyncedChatMessages([own as ChatCopy]);
      return own;
    },
    /** For good: it does not come back with the history. */
    remove(message: LiveChatMessage) {
      for (const key of keysOf(message)) deletedMessageIds.add(key);
      pruneMap(deletedMessageIds, 500);
      disk.saveDeletedMessageIds(deletedMessageIds);
      const {msgId, cliMsgId, threadId, timestampMs} = message;
      const locator = msgId ? {msgId} : {cliMsgId}; // Others may bear the second one too.
      state.setState({chatMessages: removeChatMessageLocal(messages(), {...locator, threadId, timestampMs})});
    },
    react,
    /** The driver may read back in it: older messages than are kept otherwise have room until he leaves. */
    keepOpen(thread: OpenThread | null) {
      const isLeft = openThread !== null && thread?.threadId !== openThread.threadId;
      openThread = thread;
      if (isLeft) state.setState({chatMessages: boundChatMessageBuckets(messages(), ...SHARED_ROOM, ownRoom())});
    },
    /** The message as the list has it by now. */
    findMessage: (message: MessageIds): LiveChatMessage | undefined =>
      messages().find(known => isSameMessage(known, message)),

    markRecalled,
    isMessageRecalled: (message: MessageIds): boolean =>
      keysOf(message).some(key => recalledMessageIds.has(key)) ||
      messages().some(known => known.recalled && isSameMessage(known, message)),
    /** The group's name, or in a direct chat the other person's. */
    findExistingThreadName: (threadId: string): string | undefined => findThreadName(messages(), threadId),

    /** Says nothing where the driver sees for himself what has come of it: it would only take room from the messages. */
    sayUnlessSeen(threadId: string, text: string) {
      if (isSearching || !isActivelyViewingZaloThread(threadId)) outside.toast(text, 'success', 3500);
    },

    /** Of a conversation that the driver is reading nothing is unread, nor of one that he does not follow. */
    countUnread(message: Pick<LiveChatMessage, 'threadId' | 'threadType' | 'groupName'> & MessageIds) {
      const {threadId} = message;
      if (!groups.isFromWatchedGroup(message) || isActivelyViewingZaloThread(threadId) || isDeleted(message)) return;
      const {unreadByThread} = state.getState();
      state.setState({unreadByThread: new Map(unreadByThread).set(threadId, (unreadByThread.get(threadId) ?? 0) + 1)});
    },
    unreadTotal: () => [...state.getState().unreadByThread.values()].reduce((sum, count) => sum + count, 0),
    /** "ALL": of every thread. */
    handleMarkThreadRead(threadId: string) {
      const {unreadByThread} = state.getState();
      const unread = [...unreadByThread].filter(([id]) => threadId !== 'ALL' && id !== threadId);
      if (unread.length < unreadByThread.size) state.setState({unreadByThread: new Map(unread)});
    },
    onActiveChatViewChange(subView: string, activeThreadId: string) {
      openView = {subView, activeThreadId};
    },
    noteSearch(isNow: boolean) {
      isSearching = isNow;
    },
  };
}

/** Messages that share one are the same. */
const keysOf = ({msgId, cliMsgId, senderId = ''}: MessageIds): string[] => [
  ...(msgId ? [msgId] : []),
  ...(cliMsgId ? [`${senderId}|${cliMsgId}`] : []),
];

const isSameMessage = (one: MessageIds, other: MessageIds) => {
  const keys = keysOf(other);
  return keysOf(one).some(key => keys.includes(key));
};

function findThreadName(messages: readonly LiveChatMessage[], threadId: string): string | undefined {
  for (const message of messages) {
    if (message.threadId !== threadId) continue;
    const {groupName, senderName, threadType, isSelfSent, outgoing} = message;
    if (!isWeakThreadName(groupName, threadId)) return groupName;
    const isOther = threadType === 'USER' && !isSelfSent && !outgoing;
    if (isOther && !isWeakThreadName(senderName, threadId)) return senderName;
  }
  return undefined;
}

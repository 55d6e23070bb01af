import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {isSameGroup} from '../../core/same-group';
import {buildChatListItems, findQuoted} from '../../model/chat/chat-rows';
import type {ChatListItem, ChatMessageItem, OpenThread, RoomState} from '../../model/chat/conversation';
import {searchMessages} from '../../model/chat/message-texts';
import type {LiveChatMessage} from '../../store/chat-message';
import {remembered} from '../base/remembered';
import {follow, type Readable, watch} from '../base/watch';
import type {Actions} from './actions';
import {type ChatTools, isInThread} from './chat-tools';
import type {History} from './history';
import {OPEN_ROOM} from './own-room';
import {countUnreadIn} from './threads';
import type {View} from './view';

const AT_FIRST = 80;
const STEP = 60;

const BEGINNING: RoomState = {
  visibleMessageLimit: AT_FIRST,
  chatSearchOpen: false,
  chatSearchQuery: '',
  firstUnreadId: null,
};

export type Room = ReturnType<typeof createRoom>;

/** What of the open conversation is shown. */
export function createRoom(tools: ChatTools & {actions: Actions; history: History; openSheet: View['openSheet']}) {
  const {outside, life, groups, zalo, state, messages, view, actions, history, openSheet} = tools;
  const room = createStore<RoomState>(() => BEGINNING);
  const {getState, setState} = room;
  const openThread = () => view.getState().thread;
  const allMessages = () => state.getState().chatMessages;

  /** The same list until one of its own messages changes. */
  let ownMessages: readonly LiveChatMessage[] = [];
  const pickOwn = remembered((chatMessages: readonly LiveChatMessage[], thread: OpenThread | null) => {
    const own = thread ? chatMessages.filter(message => isInThread(message, thread)) : [];
    if (!shallow(own, ownMessages)) ownMessages = own;
    return ownMessages;
  });
  const search = remembered(searchMessages);
  /** Newest first. */
  function conversation(): readonly LiveChatMessage[] {
    const {chatSearchOpen, chatSearchQuery} = getState();
    return search(pickOwn(allMessages(), openThread()), chatSearchOpen ? chatSearchQuery : '');
  }

  const buildRows = remembered(
    (shown: readonly LiveChatMessage[], {visibleMessageLimit, chatSearchOpen, firstUnreadId}: RoomState) => {
      const unreadCount = chatSearchOpen ? 0 : shown.findIndex(message => keyOf(message) === firstUnreadId) + 1;
      const oldestFirst = shown.slice(0, visibleMessageLimit).reverse();
      const rows = buildChatListItems(oldestFirst, {unreadCount, threadId: openThread()?.threadId ?? ''});
      return {
        rows: rows.reverse() as readonly ChatListItem[],
        hiddenCount: Math.max(0, shown.length - visibleMessageLimit),
      };
    },
  );
  const shownRows = () => buildRows(conversation(), getState());

  /** Whatever opens a conversation, or another one: the same is done. */
  function enter(thread: OpenThread | null) {
    setState({...BEGINNING, firstUnreadId: thread && findFirstUnread(thread)});
    messages.keepOpen(thread);
    if (thread) markRead(thread);
  }

  /** What the driver wrote himself was never unread. */
  function findFirstUnread(thread: OpenThread): string | null {
    const unread = countUnreadIn(state.getState().unreadByThread, thread.threadId, thread.threadName);
    const received = allMessages().filter(message => !message.isSelfSent && isInThread(message, thread));
    const first = unread > 0 && received[Math.min(unread, received.length) - 1];
    return first ? keyOf(first) : null;
  }

  function markRead({threadId, threadName, threadType}: OpenThread) {
    messages.handleMarkThreadRead(threadId);
    if (threadType === 'USER') return;
    messages.handleMarkThreadRead(threadName);
    groups.markGroupRead(threadId);
  }

  /** The messenger's web page tells a group's name only: its messages count under that, also while they are read. */
  let readThreadId = '';
  function keepRead() {
    const thread = openThread();
    if (thread && thread.threadId === readThreadId) markRead(thread);
  }

  /** What comes while the driver reads back takes none of the oldest messages from him. */
  let isReadingBack = false;
  function keepOldest(now: readonly LiveChatMessage[], [newest]: readonly LiveChatMessage[]) {
    const added = isReadingBack && newest ? now.findIndex(message => isSame(message, newest)) : 0;
    const visibleMessageLimit = Math.min(OPEN_ROOM, getState().visibleMessageLimit + added);
    if (added > 0) setState({visibleMessageLimit});
  }

  const closeSearch = () => setState({chatSearchOpen: false, chatSearchQuery: ''});

  /** Asks the messenger for the pictures of stickers: nobody else knows where they are. */
  function lookUpStickers() {
    if (!zalo.state.getState().telemetry.wsConnected || !openThread()) return;
    for (const {sticker} of conversation().slice(0, getState().visibleMessageLimit)) {
      if (sticker && !sticker.url) actions.handleResolveStickerUrl(sticker.id);
    }
  }

  return {
    state: room as Readable<RoomState>,
    start() {
      life.add(follow([view], openThread, enter));
      life.add(follow([view], () => view.getState().isRoomOpen, closeSearch));
      life.add(follow([room], () => getState().chatSearchQuery.trim() !== '', messages.noteSearch));
      life.add(watch(state, ({unreadByThread}) => unreadByThread, keepRead));
      life.add(watch(state, ({chatMessages}) => pickOwn(chatMessages, openThread()), keepOldest));
      life.add(
        follow(
          [state, view, room, zalo.state],
          () => [conversation(), getState().visibleMessageLimit, zalo.state.getState().telemetry.wsConnected],
          lookUpStickers,
          shallow,
        ),
      );
    },
    /** Newest first, and how many older ones are there. */
    shownRows,
    /** The message as it is now: a sheet stays open while it changes. */
    findRow: (item: ChatMessageItem): ChatMessageItem =>
      shownRows().rows.find((row): row is ChatMessageItem => row.kind === 'message' && isSame(row.msg, item.msg)) ??
      item,

    /** How the driver treats the open group. */
    openGroupSettings() {
      const thread = openThread();
      if (thread?.threadType !== 'GROUP') return;
      const {threadId: groupId, threadName: groupName} = thread;
      const group = {groupId, groupName};
      openSheet({kind: 'groups', groups: [groups.knownGroups().find(one => isSameGroup(one, group)) ?? group]});
    },

    /** The driver sees the open conversation, until the function that this gives is called. */
    showRoom(threadId: string) {
      readThreadId = threadId;
      messages.onActiveChatViewChange('CHAT', threadId);
      keepRead();
      return () => {
        readThreadId = '';
        messages.onActiveChatViewChange('CHAT', '');
      };
    },
    /** The driver has scrolled up, until the function that this gives is called. */
    readBack() {
      isReadingBack = true;
      return () => {
        isReadingBack = false;
      };
    },
    /** The driver has answered: what stands above has been read. */
    dropUnreadLine(threadId: string) {
      if (openThread()?.threadId === threadId) setState({firstUnreadId: null});
    },

    setChatSearchOpen: (isOpen: boolean) => (isOpen ? setState({chatSearchOpen: true}) : closeSearch()),
    setChatSearchQuery: (chatSearchQuery: string) => setState({chatSearchQuery}),

    /** First those that the app has, then those of the messenger. */
    async handleLoadOlderMessages() {
      const thread = openThread();
      const {visibleMessageLimit} = getState();
      const {hiddenCount} = shownRows();
      if (!thread || state.getState().loadingOlderHistory) return;
      const canWiden = hiddenCount > 0 && visibleMessageLimit < OPEN_ROOM;
      if (visibleMessageLimit < OPEN_ROOM) {
        setState({visibleMessageLimit: Math.min(OPEN_ROOM, visibleMessageLimit + STEP)});
      }
      if (!canWiden || hiddenCount < STEP) await history.handleLoadOlderHistory(thread);
    },

    /** Has the quoted message among the rows. False: the app does not have it, and says so. */
    revealQuoted(quoting: LiveChatMessage): boolean {
      const shown = conversation().map(msg => ({msg}));
      const index = findQuoted(quoting, shown);
      if (index < 0) {
        outside.toast('Tin nhắn gốc ở lịch sử cũ hơn — bấm “Tải thêm tin cũ” để xem.', 'warning', 3000);
        return false;
      }
      const {visibleMessageLimit} = getState();
      if (index >= visibleMessageLimit) setState({visibleMessageLimit: Math.min(shown.length, index + 20)});
      return true;
    },
  };
}

const keyOf = ({msgId, cliMsgId}: LiveChatMessage) => msgId || cliMsgId;
const isSame = (one: LiveChatMessage, other: LiveChatMessage) => keyOf(one) === keyOf(other);

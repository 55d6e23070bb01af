import type {StoreApi} from 'zustand/vanilla';
import {isSameGroup} from '../../core/same-group';
import type {ChatMember} from '../../model/chat/composer-state';
import type {ChatThread, OpenThread} from '../../model/chat/conversation';
import type {LiveChatMessage} from '../../store/chat-message';
import type {Base} from '../base';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Speech} from '../speech';
import type {Traffic} from '../traffic';
import type {Zalo} from '../zalo';
import type {Composing} from './composing';
import type {Messages} from './messages';
import type {View} from './view';

export interface ChatDeps extends Base {
  nav: Nav;
  groups: Groups;
  speech: Speech;
  traffic: Traffic;
  zalo: Zalo;
}

/** What the parts of this feature work with. */
export interface ChatTools extends ChatDeps {
  state: StoreApi<ChatState>;
  messages: Messages;
  view: View['view'];
  composing: Composing;
}

export interface ChatState {
  /** Newest first. */
  chatMessages: LiveChatMessage[];
  unreadByThread: ReadonlyMap<string, number>;
  /** Those that were asked for last. */
  groupMembersByGroupId: ReadonlyMap<string, readonly ChatMember[]>;
  /** The message or the ride whose voice note is heard. */
  playingVoiceId: string | null;
  /** The message that is being taken back. */
  undoingMsgId: string | null;
  loadingOlderHistory: boolean;
}

export const INITIAL_CHAT_STATE: ChatState = {
  chatMessages: [],
  unreadByThread: new Map(),
  groupMembersByGroupId: new Map(),
  playingVoiceId: null,
  undoingMsgId: null,
  loadingOlderHistory: false,
};

/** The messenger's web page tells the names of groups, and not always their ids. */
export const isInThread = (
  {threadId, threadType, groupName}: Pick<LiveChatMessage, 'threadId' | 'threadType' | 'groupName'>,
  thread: OpenThread,
): boolean =>
  threadType === thread.threadType &&
  (threadId === thread.threadId ||
    (threadType === 'GROUP' &&
      isSameGroup({groupId: threadId, groupName}, {groupId: thread.threadId, groupName: thread.threadName})));

export const toOpenThread = ({threadId, groupName, threadType}: ChatThread): OpenThread => ({
  threadId,
  threadName: groupName,
  threadType,
});

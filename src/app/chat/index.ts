import {createStore} from 'zustand/vanilla';
import type {LiveChatMessage} from '../../store/chat-message';
import type {Base} from '../base';
import type {Readable} from '../base/watch';
import type {Groups} from '../groups';
import type {Nav} from '../nav';
import type {Speech} from '../speech';
import type {Zalo} from '../zalo';

/** The conversations, and everything that the driver does in them. */
export interface Chat {
  state: Readable<ChatState>;
  start(): void;
  /** Writes a waiting change at once. */
  flush(): void;
  stopVoiceNote(): void;

  appendLiveChatMessage(message: LiveChatMessage): void;
  mergeSyncedChatMessages(messages: readonly LiveChatMessage[]): void;
  /** Of a voice note that was put into words, or could not be. */
  patchLiveChatVoiceStt(msgId: string, sttStatus: 'pending' | 'done' | 'failed', transcript?: string): void;
  /** What the driver, or the app for him, has just sent: shown before the messenger tells of it. */
  addOwn(sent: OwnMessage): void;

  isMessageRecalled(msgId?: string, cliMsgId?: string): boolean;
  markRecalled(msgId?: string, cliMsgId?: string): void;
  findExistingThreadName(threadId: string): string | undefined;

  countUnread(threadId: string): void;
  isActivelyViewingZaloThread(threadId: string): boolean;
  /** "ALL": of every thread. */
  handleMarkThreadRead(threadId: string): void;

  openGroupThread(threadId: string, threadName?: string, draftText?: string): void;
  openDirectChat(senderId: string, senderName?: string, draftText?: string): void;
}

export interface ChatState {
  /** Newest first. */
  chatMessages: readonly LiveChatMessage[];
  unreadByThread: ReadonlyMap<string, number>;
}

export interface OwnMessage extends Pick<LiveChatMessage, 'threadId' | 'threadType' | 'groupName' | 'text'> {
  /** The messenger's answer; without ids of its own the message gets one of the app's. */
  sent: {msgId?: string | undefined; cliMsgId?: string | undefined};
  quotePreview?: string;
  /** Begins the id that the app makes up. */
  idPrefix?: `out_${string}` | 'fwd_';
  sentAtMs?: number;
}

export const createChat = ({saved}: Base & {nav: Nav; groups: Groups; speech: Speech; zalo: Zalo}): Chat => ({
  state: createStore<ChatState>(() => ({chatMessages: saved.disk.loadChatHistory(), unreadByThread: new Map()})),
  start() {},
  flush() {},
  stopVoiceNote() {},
  appendLiveChatMessage() {},
  mergeSyncedChatMessages() {},
  patchLiveChatVoiceStt() {},
  addOwn() {},
  isMessageRecalled: () => false,
  markRecalled() {},
  findExistingThreadName: () => undefined,
  countUnread() {},
  isActivelyViewingZaloThread: () => false,
  handleMarkThreadRead() {},
  openGroupThread() {},
  openDirectChat() {},
});

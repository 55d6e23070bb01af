import {isRecord, listOf, mend, or, rawText} from '../base/guards';
import {
  boundChatMessageBuckets,
  MAX_PERSISTED_CHAT_MESSAGES,
  MAX_PERSISTED_DM_MESSAGES,
  type OwnRoom,
} from './chat-merge';
import {type LiveChatMessage, sanitizeLiveChatMessage} from './chat-message';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';

/** The chats of the last days, apart from the state: they change all the time, and damage to them costs no settings. */
export class ChatHistory {
  private readonly backend: KeyValueBackend;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** Newest first. */
  load(ownRoom?: OwnRoom): LiveChatMessage[] {
    return bound(readMessages(readJson(this.backend.get(storageKeys.chatHistory))), ownRoom);
  }

  save(messages: readonly LiveChatMessage[], ownRoom?: OwnRoom): boolean {
    return this.backend.set(storageKeys.chatHistory, JSON.stringify(bound(messages, ownRoom)));
  }

  loadDeletedIds(): string[] {
    return readIds(readJson(this.backend.get(storageKeys.deletedMessages)));
  }

  saveDeletedIds(ids: Iterable<string>): boolean {
    return this.backend.set(storageKeys.deletedMessages, JSON.stringify([...ids]));
  }

  clear(): boolean {
    this.backend.remove(storageKeys.deletedMessages);
    return this.backend.remove(storageKeys.chatHistory);
  }
}

const bound = (messages: readonly LiveChatMessage[], ownRoom?: OwnRoom) =>
  boundChatMessageBuckets(messages, MAX_PERSISTED_CHAT_MESSAGES, MAX_PERSISTED_DM_MESSAGES, ownRoom);

const text = rawText();
const readIds = listOf(text);

/** A number or an object in place of a text is damage here, while a live channel may well bring it. */
const mendTexts = mend<Record<string, unknown>>({
  msgId: text,
  cliMsgId: text,
  threadId: text,
  groupName: text,
  senderId: text,
  senderName: or(text, 'Thành viên'),
  text,
  voiceTranscript: text,
  quotePreview: text,
  msgType: text,
  sttStatus: status => (status === 'pending' ? 'idle' : status), // nobody is writing it down any more
});

const readMessages = listOf(stored => {
  if (!isRecord(stored)) return undefined;
  const message = mendTexts(stored);
  if (!text(message.threadId)?.trim() || (message.msgId ?? message.cliMsgId) === undefined) return undefined;
  return sanitizeLiveChatMessage(message);
});

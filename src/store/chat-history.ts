import {isRecord, listOf, mend, or, rawText} from '../base/guards';
import {boundChatMessageBuckets, mergeChatMessages, type OwnRoom, SHARED_ROOM} from './chat-merge';
import {chatMessageDedupeKey, type LiveChatMessage, sanitizeLiveChatMessage} from './chat-message';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';

/** Who watches many groups has thousands of messages: they are all written only once so many have come or changed. */
const MAX_NEWS = 100;

/** The chats of the last days, apart from the state: they change all the time, and damage to them costs no settings. */
export class ChatHistory {
  private readonly backend: KeyValueBackend;
  /** The messages as they stand in the whole history. What has come or changed since is stored beside it. */
  private written: ReadonlySet<LiveChatMessage> = new Set();

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** Newest first. */
  load(ownRoom?: OwnRoom): LiveChatMessage[] {
    const news = readMessages(readJson(this.backend.get(storageKeys.chatNews)));
    const changed = new Set(news.map(chatMessageDedupeKey));
    const stored = readMessages(readJson(this.backend.get(storageKeys.chatHistory)));
    const others = stored.filter(message => !changed.has(chatMessageDedupeKey(message)));
    this.written = new Set(others);
    const asTheyCame = news.reverse();
    return mergeChatMessages(bound(others, ownRoom), asTheyCame, ...SHARED_ROOM, ownRoom);
  }

  save(messages: readonly LiveChatMessage[], ownRoom?: OwnRoom): boolean {
    const news = messages.filter(message => !this.written.has(message));
    if (news.length <= MAX_NEWS) return this.backend.set(storageKeys.chatNews, JSON.stringify(news));
    const isWritten = this.backend.set(storageKeys.chatHistory, JSON.stringify(bound(messages, ownRoom)));
    if (isWritten) {
      this.written = new Set(messages);
      this.backend.remove(storageKeys.chatNews);
    }
    return isWritten;
  }

  loadDeletedIds(): string[] {
    return readIds(readJson(this.backend.get(storageKeys.deletedMessages)));
  }

  saveDeletedIds(ids: Iterable<string>): boolean {
    return this.backend.set(storageKeys.deletedMessages, JSON.stringify([...ids]));
  }

  clear(): boolean {
    this.backend.remove(storageKeys.deletedMessages);
    return this.makeRoom();
  }

  /** What the driver has deleted stays so. */
  makeRoom(): boolean {
    this.written = new Set();
    this.backend.remove(storageKeys.chatNews);
    return this.backend.remove(storageKeys.chatHistory);
  }
}

const bound = (messages: readonly LiveChatMessage[], ownRoom?: OwnRoom) =>
  boundChatMessageBuckets(messages, ...SHARED_ROOM, ownRoom);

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

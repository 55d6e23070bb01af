import {isRecord, listOf, rawText} from '../base/guards';
import {boundChatMessageBuckets} from './chat-merge';
import {type LiveChatMessage, sanitizeLiveChatMessage} from './chat-message';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';

/** The chats of the last days, apart from the state: they change all the time, and damage to them costs no settings. */
export class ChatHistory {
  private readonly backend: KeyValueBackend;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** Newest first. */
  load(): LiveChatMessage[] {
    return boundChatMessageBuckets(readMessages(readJson(this.backend.get(storageKeys.chatHistory))));
  }

  save(messages: readonly LiveChatMessage[]): boolean {
    return this.backend.set(storageKeys.chatHistory, JSON.stringify(boundChatMessageBuckets(messages)));
  }

  clear(): boolean {
    return this.backend.remove(storageKeys.chatHistory);
  }
}

/** A number or an object in place of one of these is damage here, while a live channel may well bring it. */
const TEXTS = [
  'msgId',
  'cliMsgId',
  'threadId',
  'groupName',
  'senderId',
  'text',
  'voiceTranscript',
  'quotePreview',
  'msgType',
];
const readText = rawText();

const readMessages = listOf(stored => {
  if (!isRecord(stored)) return undefined;
  const texts = Object.fromEntries(TEXTS.map(name => [name, readText(stored[name])]));
  if (!texts.threadId?.trim() || (texts.msgId ?? texts.cliMsgId) === undefined) return undefined;
  return sanitizeLiveChatMessage({
    ...stored,
    ...texts,
    senderName: readText(stored.senderName) ?? 'Thành viên',
    sttStatus: stored.sttStatus === 'pending' ? 'idle' : stored.sttStatus, // nobody is writing it down any more
  });
});

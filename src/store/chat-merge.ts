import {isSameGroup} from '../core/same-group';
import {
  type ChatFileAttachment,
  type ChatSticker,
  type ChatVideo,
  chatMessageDedupeKey,
  isMessengerId,
  isWeakDisplayName,
  type LiveChatMessage,
  sanitizeLiveChatMessage,
} from './chat-message';

/** So many messages are kept of all groups together, and so many of all direct chats. */
export const MAX_PERSISTED_CHAT_MESSAGES = 300;
export const MAX_PERSISTED_DM_MESSAGES = 150;
export const SHARED_ROOM = [MAX_PERSISTED_CHAT_MESSAGES, MAX_PERSISTED_DM_MESSAGES] as const;

/** How many of the newest messages of its conversation stay, whatever is written in others. 0: the driver does not follow it. */
export type OwnRoom = (message: LiveChatMessage) => number;

/** A message as the channels hand it over: what one does not know is undefined. */
type ChatCopy = {[K in keyof LiveChatMessage]: LiveChatMessage[K] | undefined};

/** Adds messages to the chat list, newest first. Copies of one message complete each other. */
export function mergeChatMessages(
  stored: readonly LiveChatMessage[],
  incoming: readonly ChatCopy[],
  maxGroup = MAX_PERSISTED_CHAT_MESSAGES,
  maxDirect = MAX_PERSISTED_DM_MESSAGES,
  ownRoom?: OwnRoom,
): LiveChatMessage[] {
  const messages = [...stored];
  for (const copy of incoming) {
    const message = sanitizeLiveChatMessage(copy);
    if (!message) continue;
    const at = messages.findIndex(known => areCopies(known, message));
    const known = messages[at];
    if (known) messages[at] = mergeCopies(known, message);
    else messages.unshift(message); // Of equal times the newcomer is the newest.
  }
  return newest(messages, maxGroup, maxDirect, ownRoom);
}

/** Keeps the newest, and of messages with one key the last. */
export const boundChatMessageBuckets = (
  messages: readonly LiveChatMessage[],
  maxGroup = MAX_PERSISTED_CHAT_MESSAGES,
  maxDirect = MAX_PERSISTED_DM_MESSAGES,
  ownRoom?: OwnRoom,
): LiveChatMessage[] => {
  const byKey = new Map(messages.map(message => [chatMessageDedupeKey(message), message]));
  return newest([...byKey.values()], maxGroup, maxDirect, ownRoom);
};

/** Every new message is compared with the whole list: a key for each would take far longer. */
const areCopies = (one: LiveChatMessage, other: LiveChatMessage) =>
  one.msgId || other.msgId
    ? one.msgId === other.msgId ||
      (other.isSelfSent === true && isOwnEntryOf(one, other)) ||
      (one.text === other.text && isShownByPage(one, other))
    : chatMessageDedupeKey(one) === chatMessageDedupeKey(other);

/** The driver's message stands in the list before the messenger has told its id. Only the driver's own count: anybody may copy the other id. */
const isOwnEntryOf = (one: LiveChatMessage, other: LiveChatMessage) =>
  one.isSelfSent === true &&
  one.threadId === other.threadId &&
  !(isMessengerId(one.msgId) && isMessengerId(other.msgId)) &&
  ((one.cliMsgId !== '' && one.cliMsgId === other.cliMsgId) || isSentThroughPage(one, other));

/** The messenger's web page tells no id at all of what it sends. The driver may say the same twice. */
const isSentThroughPage = (entry: LiveChatMessage, {msgId, text, timestampMs}: LiveChatMessage) =>
  entry.msgId.startsWith('out_wv_') &&
  isMessengerId(msgId) &&
  entry.text === text &&
  Math.abs(entry.timestampMs - timestampMs) < 120_000;

/** While the line is down the web page shows what is written, without an id. The history then brings it again. */
const isShownByPage = (
  entry: LiveChatMessage,
  {msgId, threadId: groupId, groupName, senderName, timestampMs}: LiveChatMessage,
) =>
  entry.msgId.startsWith('zw_') &&
  isMessengerId(msgId) &&
  isSameGroup({groupId: entry.threadId, groupName: entry.groupName}, {groupId, groupName}) &&
  entry.senderName === senderName &&
  Math.abs(entry.timestampMs - timestampMs) < 120_000;

function mergeCopies(stored: LiveChatMessage, incoming: LiveChatMessage): LiveChatMessage {
  const {msgType, ttl, ...kept} = stored; // these two are the newer copy's or nobody's
  const video = mergeChatVideo(stored.video, incoming.video);
  const fileAttachment = mergeChatFileAttachment(stored.fileAttachment, incoming.fileAttachment);
  const sticker = mergeChatSticker(stored.sticker, incoming.sticker);
  return {
    ...kept,
    ...incoming,
    msgId: isMessengerId(incoming.msgId) ? incoming.msgId : stored.msgId,
    senderName: betterName([stored.senderName, stored.senderId], [incoming.senderName, incoming.senderId]),
    groupName: betterName([stored.groupName, stored.threadId], [incoming.groupName, incoming.threadId]),
    text: incoming.text || stored.text,
    timestampMs: Math.max(stored.timestampMs, incoming.timestampMs),
    ...(stored.sttStatus === 'done' && incoming.sttStatus === 'idle' && {sttStatus: 'done'}),
    ...(video && {video}),
    ...(fileAttachment && {fileAttachment}),
    ...(sticker && {sticker}),
  };
}

type NameAndId = [name: string, id: string];

const betterName = (stored: NameAndId, incoming: NameAndId) =>
  isWeakDisplayName(...incoming) && !isWeakDisplayName(...stored) ? stored[0] : incoming[0];

const orTheOnlyOne =
  <T>(merge: (stored: T, incoming: T) => T) =>
  (stored?: T, incoming?: T): T | undefined =>
    stored && incoming ? merge(stored, incoming) : (incoming ?? stored);

export const mergeChatVideo = orTheOnlyOne<ChatVideo>((stored, incoming) => ({
  ...stored,
  ...incoming,
  url: incoming.url || stored.url,
}));

export const mergeChatFileAttachment = orTheOnlyOne<ChatFileAttachment>((stored, incoming) => ({
  ...stored,
  ...incoming,
  url: incoming.url || stored.url,
  fileName: incoming.fileName || stored.fileName,
}));

/** The address of another sticker's picture is of no use. */
export const mergeChatSticker = orTheOnlyOne<ChatSticker>(({url, ...stored}, incoming) => ({
  ...stored,
  ...(url && stored.id === incoming.id && {url}),
  ...incoming,
}));

/** Direct chats, the groups that the driver follows and all others have room of their own: none pushes out another's. */
function newest(
  messages: LiveChatMessage[],
  maxGroup: number,
  maxDirect: number,
  ownRoom: OwnRoom = () => 0,
): LiveChatMessage[] {
  const rooms = {direct: maxDirect, followed: Math.max(1, maxGroup), others: Math.max(1, maxGroup)};
  const threads = {GROUP: new Map<string, ThreadRoom>(), USER: new Map<string, ThreadRoom>()};
  return messages
    .sort((a, b) => b.timestampMs - a.timestampMs || Number(isDirect(a)) - Number(isDirect(b)))
    .filter(message => {
      const known = threads[message.threadType];
      let thread = known.get(message.threadId);
      if (!thread) {
        const own = ownRoom(message);
        thread = {own, shared: isDirect(message) ? 'direct' : own > 0 ? 'followed' : 'others'};
        known.set(message.threadId, thread);
      }
      const [hasOwn, hasShared] = [thread.own-- > 0, rooms[thread.shared]-- > 0];
      return hasOwn || hasShared;
    });
}

interface ThreadRoom {
  own: number;
  shared: 'direct' | 'followed' | 'others';
}

const isDirect = (message: LiveChatMessage) => message.threadType === 'USER';

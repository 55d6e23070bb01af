/*
 * Edits a list of chat messages without changing the given objects: reactions, sticker addresses
 * and deletions. Reactions and deletions first bring the ids of the target and of each message
 * into one trimmed form, then compare thread and ids. An edit that lacks a usable target returns
 * the given array itself.
 */
import {countsOf, finite, rounded} from '../base/guards';
import {type LiveChatMessage, sanitizeOptionalUrl, sanitizeSelfReaction} from './chat-message';

export interface ChatReactionUpdate {
  targetMsgId?: string;
  targetCliMsgId?: string;
  threadId?: string;
  emoji?: string;
  /** The reaction is taken away. */
  isRemoved: boolean;
  /** The reaction is the driver's own. */
  isSelf: boolean;
}

export function applyChatMessageReaction(messages: LiveChatMessage[], update: ChatReactionUpdate): LiveChatMessage[] {
  const target = idsOf({msgId: update.targetMsgId, cliMsgId: update.targetCliMsgId, threadId: update.threadId});
  const emoji = sanitizeSelfReaction(update.emoji) ?? '';
  // A removal may come without an emoji, since react can fall back on the driver's own; an
  // addition may not.
  if (!hasId(target) || !(emoji || update.isRemoved)) return messages;
  return messages.map(message => {
    const ids = idsOf(message);
    return inOneThread(ids, target) && shareId(ids, target) ? react(message, emoji, update) : message;
  });
}

/**
 * selfReaction has three states: undefined is not known, null is taken away, and a text is the
 * reaction in force. The counts are kept in step with it, so that a repeated update of the
 * driver's own is not counted twice.
 */
function react(message: LiveChatMessage, emoji: string, {isRemoved, isSelf}: ChatReactionUpdate): LiveChatMessage {
  const {reactions, selfReaction, ...rest} = message;
  const counts = new Map(Object.entries(readCounts(reactions)));
  const add = (to: string, n: number) => {
    const count = (counts.get(to) ?? 0) + n;
    if (count > 0) counts.set(to, count);
    else counts.delete(to);
  };
  let own = selfReaction;

  if (isRemoved) {
    const removed = emoji || (isSelf && own);
    // After null the driver's own reaction has already been subtracted.
    if (removed && !(isSelf && own === null)) add(removed, -1);
    // A late removal of 👍 must not clear a newer ❤️: the count of 👍 falls, but own stays ❤️.
    if (isSelf && (!emoji || own === undefined || own === emoji)) own = null;
  } else if (!isSelf) {
    add(emoji, 1);
  } else if (own !== emoji) {
    // A driver has one reaction, so a new one replaces the old: from ❤️ 1 and 👍 1 with own ❤️,
    // choosing 👍 leaves 👍 2.
    if (own) add(own, -1);
    add(emoji, 1);
    own = emoji;
  } else if (!counts.has(emoji)) {
    // The reaction was known as his own but missing from the counts.
    add(emoji, 1);
  }

  return {
    ...rest,
    ...(counts.size > 0 && {reactions: Object.fromEntries(counts)}),
    ...(own !== undefined && {selfReaction: own}),
  };
}

const readCounts = countsOf(Infinity, 32);

/** Shows the picture of a sticker, once its address was looked up. */
export function patchChatStickerUrl(
  messages: LiveChatMessage[],
  stickerId: number,
  address: string,
): LiveChatMessage[] {
  const [id, url] = [rounded(stickerId), sanitizeOptionalUrl(address)];
  if (id === undefined || !url) return messages;
  return messages.map(message =>
    message.sticker?.id === id && message.sticker.url !== url
      ? {...message, sticker: {...message.sticker, url}}
      : message,
  );
}

export type ChatMessageLocator = Partial<Pick<LiveChatMessage, 'msgId' | 'cliMsgId' | 'threadId' | 'timestampMs'>>;

/** Takes a message off this phone. Its time finds it only where the ids cannot. */
export function removeChatMessageLocal(messages: LiveChatMessage[], locator: ChatMessageLocator): LiveChatMessage[] {
  const target = idsOf(locator);
  if (!hasId(target) && finite(locator.timestampMs) === undefined) return messages;
  return messages.filter(message => {
    const ids = idsOf(message);
    // Two messages that both have ids and share none are different, even at the same millisecond.
    const sameTime = message.timestampMs === locator.timestampMs && !(hasId(ids) && hasId(target));
    return !(inOneThread(ids, target) && (shareId(ids, target) || sameTime));
  });
}

interface Ids {
  msgId: string;
  cliMsgId: string;
  threadId: string;
}

const idsOf = ({msgId, cliMsgId, threadId}: {[K in keyof Ids]?: string | undefined}): Ids => ({
  msgId: msgId?.trim() ?? '',
  cliMsgId: cliMsgId?.trim() ?? '',
  threadId: threadId?.trim() ?? '',
});

const hasId = (ids: Ids) => Boolean(ids.msgId || ids.cliMsgId);

/**
 * Each id is compared only with its own kind, and an empty one matches nothing.
 */
const shareId = (a: Ids, b: Ids) =>
  Boolean((a.msgId && a.msgId === b.msgId) || (a.cliMsgId && a.cliMsgId === b.cliMsgId));

/** A thread that is not known may be any. */
const inOneThread = (a: Ids, b: Ids) => !a.threadId || !b.threadId || a.threadId === b.threadId;

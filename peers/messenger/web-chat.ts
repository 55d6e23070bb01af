/*
 * Feeds a browser page with the driver's chats as JSON. The page first gets the groups, the names
 * and the latest messages, then each message that is new or changed. Messages pass through the
 * app's own parser, so the page shows what the app would make of them.
 */
import type {WebSocket} from 'ws';
import {isRealtimeMessage, parseRawRealtimeMessage} from '../../src/zalo/messages/incoming-message';
import {mapZaloReactionToEmoji} from '../../src/zalo/messages/reactions';
import {type Chats, DRIVER, type Message} from './chats';
import {rawMessage, stickerLink} from './contents';

const SHOWN_AT_FIRST = 500;

/** Keeps the page of the web chat up to date with all that the driver may read. */
export function showChats(page: WebSocket, chats: Chats): void {
  const send = (messages: Message[], chatsAnew = {}) => {
    // Filtered after the cut, so the first load may hold fewer than 500 messages.
    const readable = messages.filter(message => chats.canRead(message, DRIVER.id));
    page.send(JSON.stringify({...chatsAnew, messages: readable.flatMap(message => describe(message, chats))}));
  };
  const sendAll = () => {
    const groups = chats.groupsOf(DRIVER.id).map(group => ({...group, members: [...group.members]}));
    const people = Object.fromEntries(Array.from(chats.accounts.values(), ({id, name}) => [id, name]));
    send(chats.messages.slice(-SHOWN_AT_FIRST), {driver: DRIVER.id, groups, people});
  };
  // What `listen` returns becomes the handler of the page's close.
  page.on(
    'close',
    chats.listen(news => {
      if (news.kind === 'anew') sendAll();
      else if (news.kind !== 'uploaded') send([news.message.recalls ?? news.message]);
    }),
  );
  sendAll();
}

/** A message as the app would read it. */
function describe(message: Message, chats: Chats) {
  const {thread: threadType, sentAtMs: receivedAtMs, isRecalled} = message;
  const context = {threadType, ownUid: DRIVER.id, receivedAtMs, decodeLatencyMs: 0};
  const event = parseRawRealtimeMessage(rawMessage(message, DRIVER.id, chats), context);
  // What the app does not take for a message yields an empty list, which `flatMap` drops.
  if (!isRealtimeMessage(event)) return [];
  const {msgId, threadId, senderId, senderName, text, timestampMs, photoUrl, voiceUrl, sticker, quote} = event;
  return [
    {
      msgId,
      threadId,
      senderId,
      senderName,
      text: isRecalled ? '' : text,
      timestampMs,
      photoUrl: sticker ? stickerLink(sticker.id, chats) : photoUrl,
      isSticker: Boolean(sticker),
      voiceUrl,
      quote: quote && {name: quote.fromD, text: quote.msg},
      isRecalled,
      reactions: Array.from(message.reactions.values(), ({icon, type}) => mapZaloReactionToEmoji(icon, type)),
    },
  ];
}

import type {RideCard, ZaloQuoteRef} from '../../ride/ride-card';
import {isMessengerId, type LiveChatMessage} from '../../store/chat-message';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {quotable} from '../base/quotable';
import {rideIdOf} from './card';

type QuotedMessage = Parameters<typeof buildQuoteTargetFromMessage>[0] &
  Pick<ZaloRealtimeMessage, 'threadId' | 'threadType'>;

/** What an answer to the message quotes. */
export function toQuoteRef(message: QuotedMessage): ZaloQuoteRef {
  const {threadId, threadType} = message;
  const {uidFrom: senderId, ts: timestampMs, content: rawContent, ...target} = buildQuoteTargetFromMessage(message);
  return {senderId, threadId, threadType, timestampMs, rawContent, ...target};
}

/**
 * Finds the first post of a card that still stands: an answer quotes it. What the web page has shown cannot be quoted: its
 * ids are made up.
 */
export function quoteRefFinder(chat: readonly LiveChatMessage[]) {
  const messages = chat.filter(({msgId, recalled}) => isMessengerId(msgId) && !recalled);
  const standing = new Map(messages.map(message => [rideIdOf(message.threadId, message.msgId), message]));
  return ({posts = []}: RideCard): ZaloQuoteRef | undefined => {
    const post = posts.flatMap(({id, isGone}) => (isGone ? [] : (standing.get(id) ?? [])))[0];
    return post && toQuoteRef(quotable(post));
  };
}

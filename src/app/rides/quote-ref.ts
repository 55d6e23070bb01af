import {nameKey} from '../../base/name-key';
import {foldWords} from '../../core/text/ride-text';
import {groupNamesOf, type RideCard, type ZaloQuoteRef} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isClosed, lastSeenAtMs} from '../../pipeline/ride-state';
import type {LiveChatMessage} from '../../store/chat-message';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {quotable} from '../base/quotable';
import {postIdsOf, rideIdOf} from './card';

/** So far the phone's clock is off, where it alone tells when a ride was posted. */
const MINUTE_MS = 60_000;

type QuotedMessage = Parameters<typeof buildQuoteTargetFromMessage>[0] &
  Pick<ZaloRealtimeMessage, 'threadId' | 'threadType'>;

/** What an answer to the message quotes. */
export function toQuoteRef(message: QuotedMessage): ZaloQuoteRef {
  const {threadId, threadType} = message;
  const {uidFrom: senderId, ts: timestampMs, content: rawContent, ...target} = buildQuoteTargetFromMessage(message);
  return {senderId, threadId, threadType, timestampMs, rawContent, ...target};
}

/**
 * Finds the offers of these cards in the chat, the newest first: the latest post of the same words, not older than the one
 * that the card knows. A post that has a card of its own belongs to that one.
 */
export function quoteRefFinder(messages: readonly LiveChatMessage[], cards: readonly RideCard[], allCards = cards) {
  const cardIds = new Set(allCards.map(({id}) => id));
  const posts = new Map(messages.map(message => [rideIdOf(message.threadId, message.msgId), message]));
  const findKnown = ({id, zaloQuoteRef, quotedPostId = id}: RideCard) =>
    posts.get(postIdsOf(zaloQuoteRef)[0] ?? quotedPostId);
  const knownAtMs = (card: RideCard) => findKnown(card)?.timestampMs ?? lastSeenAtMs(card) - MINUTE_MS;

  const sinceMs = Math.min(...cards.map(knownAtMs)); // To compare the words of a whole evening takes long.
  const offers = new Map<string, LiveChatMessage[]>();
  for (const message of messages) {
    const {msgId, threadId, groupName, text, timestampMs, recalled, outgoing} = message;
    if (!msgId || recalled || outgoing || timestampMs < sinceMs || cardIds.has(rideIdOf(threadId, msgId))) continue;
    for (const key of keysOf({groupId: threadId, groupName, text})) {
      const others = offers.get(key);
      if (others) others.push(message);
      else offers.set(key, [message]);
    }
  }
  return (card: RideCard): ZaloQuoteRef | undefined => {
    const [known, atMs] = [findKnown(card), knownAtMs(card)];
    const groups = isClosed(card) ? [] : groupNamesOf(card); // The next posts offer another ride.
    const keys = groups.flatMap(groupName => keysOf({...card.message, groupName}));
    const later = keys
      .flatMap(key => offers.get(key) ?? [])
      .find(post => post.timestampMs >= atMs && isPoster(post, card));
    const latest = later ?? (known?.recalled ? undefined : known);
    return latest && toQuoteRef(quotable(latest));
  };
}

function keysOf({groupId, groupName, text}: Pick<RideCard['message'], 'groupId' | 'groupName' | 'text'>): string[] {
  const words = foldWords(text);
  return words ? [`${groupId}|${words}`, `${nameKey(groupName)}|${words}`] : [];
}

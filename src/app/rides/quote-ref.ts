import {isSameGroup} from '../../core/same-group';
import {foldWords} from '../../core/text/ride-text';
import {DEFAULT_REPOST_DEDUP_MS} from '../../pipeline/card-reconciliation';
import {groupsOf, type RideCard, type ZaloQuoteRef} from '../../pipeline/ride-card';
import {isPoster} from '../../pipeline/ride-posts';
import {isClosed, lastSeenAtMs} from '../../pipeline/ride-state';
import {isMessengerId, type LiveChatMessage} from '../../store/chat-message';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {quotable} from '../base/quotable';
import {answerIdsOf, postIdsOf, postsOf, rideIdOf} from './card';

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
 * Finds the latest post of each of these cards in the chat, the newest first: one that the card has noted, or one of the
 * same words that is not older than those. A post that has a card of its own belongs to that one. What the web page has
 * shown cannot be quoted: the messenger does not know its ids.
 */
export function quoteRefFinder(chat: readonly LiveChatMessage[], cards: readonly RideCard[], allCards = cards) {
  const messages = chat.filter(({msgId}) => isMessengerId(msgId));
  const cardIds = new Set(allCards.flatMap(card => [card.id, ...postsOf(card).map(({id}) => id)]));
  const posts = new Map(messages.map(message => [rideIdOf(message.threadId, message.msgId), message]));
  const findKnown = ({id, zaloQuoteRef, quotedPostId = id}: RideCard) =>
    posts.get(postIdsOf(zaloQuoteRef)[0] ?? quotedPostId);
  const knownAtMs = (card: RideCard) => findKnown(card)?.timestampMs ?? lastSeenAtMs(card) - MINUTE_MS;

  const sinceMs = Math.min(...cards.map(knownAtMs)); // To compare the words of a whole evening takes long.
  const offers = new Map<string, LiveChatMessage[]>();
  for (const message of messages) {
    const {msgId, threadId, text, timestampMs, recalled, outgoing} = message;
    if (recalled || outgoing || timestampMs < sinceMs || cardIds.has(rideIdOf(threadId, msgId))) continue;
    const words = foldWords(text);
    const others = offers.get(words);
    if (others) others.push(message);
    else if (words) offers.set(words, [message]);
  }
  /** Ten minutes after the driver has taken a ride the same words offer the next one. */
  const isNext = (card: RideCard, {timestampMs}: LiveChatMessage) => {
    const [answerId = ''] = answerIdsOf(card);
    const takenAtMs = posts.get(answerId)?.timestampMs ?? card.sentAcceptAtMs ?? Infinity;
    return timestampMs - takenAtMs > DEFAULT_REPOST_DEDUP_MS;
  };
  return (card: RideCard): ZaloQuoteRef | undefined => {
    const [known, atMs] = [findKnown(card), knownAtMs(card)];
    const isOver = isClosed(card); // The next posts offer another ride.
    const groups = isOver ? [] : groupsOf(card);
    const sameWords = offers.get(foldWords(card.message.text)) ?? [];
    const later = groups
      .flatMap(group => sameWords.filter(({threadId, groupName}) => isSameGroup(group, {groupId: threadId, groupName})))
      .find(post => post.timestampMs >= atMs && !isNext(card, post) && isPoster(post, card));
    // Others may tell other terms: they stand in only where the one that the card quotes is gone.
    const noted = isOver ? [] : postsOf(card).flatMap(({id, isGone}) => (isGone ? [] : posts.get(id)));
    const latest = [later, known, ...noted].find(post => post && !post.recalled);
    return latest && toQuoteRef(quotable(latest));
  };
}

import {nameKey} from '../../base/name-key';
import {foldWords} from '../../core/text/ride-text';
import {groupNamesOf, type RideCard, type ZaloQuoteRef} from '../../pipeline/ride-card';
import type {LiveChatMessage} from '../../store/chat-message';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../zalo';
import {quotable} from '../base/quotable';
import {rideIdOf} from './card';

/** The clocks of a phone and of the messenger are so far apart at most. */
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
 * Finds the offers of these cards in the chat, the newest first: the latest post of the same words, else the card's own,
 * which counts whatever the phone's clock says until the ride is posted again.
 */
export function quoteRefFinder(messages: readonly LiveChatMessage[], cards: readonly RideCard[]) {
  const sinceMs = Math.min(...cards.map(latestPostSinceMs)); // To compare the words of a whole evening takes long.
  const offers = new Map<string, LiveChatMessage>();
  for (const message of messages) {
    const {msgId, threadId, groupName, text, timestampMs, recalled, outgoing} = message;
    if (!msgId || recalled || outgoing) continue;
    const words = timestampMs > sinceMs ? keysOf({groupId: threadId, groupName, text}) : [];
    for (const key of [rideIdOf(threadId, msgId), ...words]) {
      if (!offers.has(key)) offers.set(key, message);
    }
  }
  return (card: RideCard): ZaloQuoteRef | undefined => {
    const {id, message, lastBumpedAtMs} = card;
    const isLatest = (offer?: LiveChatMessage) => offer && offer.timestampMs > latestPostSinceMs(card);
    const own = offers.get(id);
    const keys = groupNamesOf(card).flatMap(groupName => keysOf({...message, groupName}));
    const latest = [...keys.map(key => offers.get(key)), own].find(isLatest);
    const offer = latest ?? (lastBumpedAtMs ? undefined : own);
    return offer && toQuoteRef(quotable(offer));
  };
}

const latestPostSinceMs = ({message, lastBumpedAtMs}: RideCard) => (lastBumpedAtMs ?? message.sentAtMs) - MINUTE_MS;

function keysOf({groupId, groupName, text}: Pick<RideCard['message'], 'groupId' | 'groupName' | 'text'>): string[] {
  const words = foldWords(text);
  return words ? [`${groupId}|${words}`, `${nameKey(groupName)}|${words}`] : [];
}

import {isOffer} from '../../core/text/is-offer';
import {detectGroupClaimMessage} from '../../pipeline/group-replies';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {Chat} from '../chat';

/** The time is the messenger's. */
type Written = Pick<LiveChatMessage, 'msgId' | 'senderId' | 'text' | 'timestampMs' | 'outgoing' | 'quoteMsgId'>;

const KEPT_PER_GROUP = 200;

/** Whoever says "ok" to an answer does so within minutes. */
const TALK_MS = 5 * 60_000;

/** An "ok" that comes sooner after a post was written for the offer above it. */
const READING_MS = 3000;

/** What is said in the groups about other rides. The chat list forgets it within minutes. */
export function createGroupTalk(chat: Chat) {
  const heard = new Map<string, Written[]>();

  /** Also what was written before the app ran. */
  function listen(groupId: string): Written[] {
    const known = chat.state.getState().chatMessages.filter(({threadId}) => threadId === groupId);
    return [...known, ...(heard.get(groupId) ?? [])];
  }

  return {
    hear({msgId, threadId, threadType, senderId, timestampMs, isSelf, quote}: ZaloRealtimeMessage, text: string) {
      if (threadType !== 'GROUP') return;
      const written = heard.get(threadId) ?? [];
      const quoted = quote && {quoteMsgId: quote.globalMsgId};
      written.push({msgId, senderId, text, timestampMs, outgoing: isSelf, ...quoted});
      if (written.length > KEPT_PER_GROUP) written.shift();
      heard.set(threadId, written);
    },
    forget: () => heard.clear(),

    /**
     * Whether a bare "ok" may mean another ride than the one of these posts: a newer one; or one that its writer offers
     * or has claimed himself, when somebody may just have answered him. He has to quote the post.
     */
    mayMeanOther(
      {threadId, senderId, timestampMs}: ZaloRealtimeMessage,
      postedAtMs: number,
      postIds: ReadonlySet<string>,
      ride: string,
    ): boolean {
      /** Of some posts the messenger never gave the id. */
      const isPost = ({msgId, outgoing, text}: Written) => postIds.has(msgId) || (outgoing && text === ride);
      const before = listen(threadId).filter(one => one.timestampMs < timestampMs && !isPost(one));
      const talkSinceMs = timestampMs - TALK_MS;
      const readAtMs = postedAtMs + READING_MS;
      const newerThanMs = timestampMs < readAtMs ? talkSinceMs : postedAtMs;
      if (before.some(one => one.timestampMs > newerThanMs && isOffer(one.text))) return true;

      const offers = (id: string) => before.some(one => one.senderId === id && isOffer(one.text));
      const others = before.filter(
        one => one.senderId !== senderId && one.timestampMs > Math.min(postedAtMs, talkSinceMs),
      );
      if (offers(senderId)) return others.length > 0;

      const isClaimOfOther = ({quoteMsgId, timestampMs: atMs, text}: Written) =>
        (quoteMsgId ? !postIds.has(quoteMsgId) : atMs < readAtMs) && detectGroupClaimMessage(text);
      const claims = before.filter(
        one => one.senderId === senderId && one.timestampMs > talkSinceMs && isClaimOfOther(one),
      );
      const claimedAtMs = Math.min(...claims.map(claim => claim.timestampMs));
      return others.some(one => one.timestampMs > claimedAtMs && offers(one.senderId));
    },
  };
}

import {pruneMap} from '../../base/newest-last';
import {isExactBroadcastOkReply} from '../../model/broadcast/broadcast-session';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {BroadcastDeps} from './broadcast-tools';

const KEPT_PER_GROUP = 200;

/** Whoever says "ok" to an answer does so within minutes. */
const TALK_MS = 5 * 60_000;

/** An "ok" that comes sooner after a post was written for what stands above it. */
const READING_MS = 3000;

/** A ride in a group. All times are the messenger's. */
export interface Post {
  atMs: number;
  /** Of all its posts there. */
  ids: ReadonlySet<string>;
  text: string;
}

type Written = ReturnType<typeof note>;

/** What is said in the groups, whoever says it. The chat list forgets it within minutes. */
export function createGroupTalk({life, zalo}: Pick<BroadcastDeps, 'life' | 'zalo'>) {
  const heard = new Map<string, Map<string, Written>>();

  function hear(message: ZaloRealtimeMessage) {
    const {threadId, threadType, msgId, cliMsgId} = message;
    if (threadType !== 'GROUP') return;
    const written = heard.get(threadId) ?? new Map<string, Written>();
    heard.set(threadId, written.set(msgId || cliMsgId, note(message)));
    pruneMap(written, KEPT_PER_GROUP);
  }

  return {
    startListening() {
      life.add(zalo.on('message', hear));
      life.add(zalo.on('history', page => page.forEach(hear)));
    },
    forget: () => heard.clear(),

    /**
     * Whether a bare "ok" may mean something else than the post: what others have said to the group or to its writer since,
     * or a talk that he is in. That shows in who speaks after whom, whatever the words. He has to quote the post.
     */
    mayMeanOther({threadId, senderId, timestampMs}: ZaloRealtimeMessage, post: Post): boolean {
      const before = [...(heard.get(threadId)?.values() ?? [])]
        .filter(one => one.timestampMs < timestampMs)
        .sort((a, b) => a.timestampMs - b.timestampMs);
      const answers = findAnswers(post, before);
      const talkSinceMs = timestampMs - TALK_MS;
      const newsSinceMs = timestampMs < post.atMs + READING_MS ? talkSinceMs : post.atMs;
      /** When he last spoke himself, and whether those are still the last words. */
      let [spokeAtMs, isLast] = [-Infinity, false];
      for (const one of before) {
        const {speakerId, quote, mentionedIds, text, timestampMs: atMs} = one;
        if (speakerId === senderId) [spokeAtMs, isLast] = [atMs, true];
        if (speakerId === senderId || answers.has(one)) continue;

        const isTalk = atMs > talkSinceMs;
        const isNews = atMs >= newsSinceMs;
        const isToHim = quote?.ownerId === senderId || mentionedIds.includes(senderId);
        if (isToHim && (isTalk || isNews)) return true;
        if (quote && quote.ownerId !== speakerId) continue; // To a third person.
        if (isNews && !isExactBroadcastOkReply(text)) return true;
        if (isTalk && (isLast || spokeAtMs > talkSinceMs)) return true;
        isLast = false;
      }
      return false;
    },
  };
}

const note = ({msgId, cliMsgId, senderId, isSelf, text, timestampMs, quote, mentions}: ZaloRealtimeMessage) => ({
  ids: [msgId, cliMsgId].filter(Boolean),
  speakerId: senderId,
  isSelf,
  text,
  timestampMs,
  quote: quote && {ids: [quote.globalMsgId, quote.cliMsgId], ownerId: quote.ownerId},
  mentionedIds: mentions.map(({uid}) => uid),
});

/** The posts themselves, and all that quotes them or another answer. */
function findAnswers(post: Post, messages: readonly Written[]): ReadonlySet<Written> {
  const known = new Set(post.ids);
  const answers = messages.filter(({ids, isSelf, text, quote}) => {
    const isPost = isSelf && text === post.text; // Of some the messenger never gave the id.
    const isAnswer = isPost || [...ids, ...(quote?.ids ?? [])].some(id => known.has(id));
    if (isAnswer) for (const id of ids) known.add(id);
    return isAnswer;
  });
  return new Set(answers);
}

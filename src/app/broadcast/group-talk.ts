import {pruneMap} from '../../base/newest-last';
import {isExactBroadcastOkReply} from '../../model/broadcast/broadcast-session';
import type {ZaloRealtimeMessage} from '../../zalo';
import type {BroadcastDeps} from './broadcast-tools';

const KEPT_PER_GROUP = 200;

/** Whoever says "ok" to an answer does so within minutes. */
const TALK_MS = 5 * 60_000;

/** An "ok" that comes sooner after a post was written for what stands above it. */
const READING_MS = 3000;

/** As a group has it. */
interface Ride {
  /** Of all its posts there. */
  ids: ReadonlySet<string>;
  text: string;
}

/** The time is the messenger's. */
interface Post extends Ride {
  atMs: number;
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

  /** Oldest first. */
  const listen = (groupId: string) =>
    [...(heard.get(groupId)?.values() ?? [])].sort((a, b) => a.timestampMs - b.timestampMs);

  return {
    startListening() {
      life.add(zalo.on('message', hear));
      life.add(zalo.on('history', page => page.forEach(hear)));
    },
    forget: () => heard.clear(),

    /** The message quotes the post, or an answer to it. */
    isAbout: ({threadId, msgId}: ZaloRealtimeMessage, post: Ride) =>
      [...findAnswers(post, listen(threadId))].some(({ids}) => ids.includes(msgId)),

    /**
     * Whether a bare "ok" may mean something else than the post: what others have said to the group or to its writer since,
     * or a talk that he is in. That shows in who speaks after whom, whatever the words. He has to quote the post.
     */
    mayMeanOther({threadId, senderId, timestampMs}: ZaloRealtimeMessage, post: Post): boolean {
      const before = listen(threadId).filter(one => one.timestampMs < timestampMs);
      const answers = findAnswers(post, before);
      const talkSinceMs = timestampMs - TALK_MS;
      const newsSinceMs = timestampMs < post.atMs + READING_MS ? talkSinceMs : post.atMs;
      /** When he last spoke himself, and whether those are still the last words. */
      let [spokeAtMs, isLast] = [-Infinity, false];
      for (const one of before) {
        const {speakerId, isSelf, text, timestampMs: atMs} = one;
        const isTalk = atMs > talkSinceMs;
        const isNews = atMs >= newsSinceMs;
        const listener = findListener(one, senderId);
        if (speakerId === senderId) {
          [spokeAtMs, isLast] = [atMs, true];
        } else if (answers.has(one)) {
          if (isSelf && isNews && listener === 'another') return true; // The driver may have given him the ride.
        } else if (listener === 'he') {
          if (isNews || isTalk) return true;
        } else if (listener === 'all') {
          if (isNews && !isExactBroadcastOkReply(text)) return true;
          if (isTalk && (isLast || spokeAtMs > talkSinceMs)) return true;
          isLast = false;
        }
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

/** Whoever quotes himself speaks to all. */
function findListener({speakerId, quote, mentionedIds}: Written, hisId: string): 'he' | 'another' | 'all' {
  if (quote?.ownerId === hisId || mentionedIds.includes(hisId)) return 'he';
  return quote && quote.ownerId !== speakerId ? 'another' : 'all';
}

/** The posts themselves, and all that quotes them or another answer. */
function findAnswers(post: Ride, messages: readonly Written[]): ReadonlySet<Written> {
  const known = new Set(post.ids);
  const answers = messages.filter(({ids, isSelf, text, quote}) => {
    const isPost = isSelf && text === post.text; // Of some the messenger never gave the id.
    const isAnswer = isPost || [...ids, ...(quote?.ids ?? [])].some(id => known.has(id));
    if (isAnswer) for (const id of ids) known.add(id);
    return isAnswer;
  });
  return new Set(answers);
}

import {pruneMap} from '../../base/newest-last';
import {readOffers} from '../../core/text/read-offers';
import type {TripSegment} from '../../core/text/trip-segment';
import {MAX_BROADCAST_CLAIM_WINDOW_MS} from '../../model/broadcast/broadcast-session';
import type {ZaloRealtimeMessage} from '../../zalo';
import {watch} from '../base/watch';
import type {ZaloState} from '../zalo';
import type {BroadcastDeps} from './broadcast-tools';
import {correctsPost, saysFree} from './corrections';
import {haveSame} from './customers';

/** Whoever says "ok" to an answer does so within minutes. */
const TALK_MS = 5 * 60_000;

/** A ride can be taken for so long, and what was said just before it went out counts too. */
const KEPT_MS = MAX_BROADCAST_CLAIM_WINDOW_MS + TALK_MS;
const MAX_PER_GROUP = 1000;

/** Nobody has read a post sooner: an "ok" may have been written for what stands above it. */
const READING_MS = 4000;
/** What was said to all is answered by then. */
export const ANSWER_MS = 2 * 60_000;

/** A ride as a group has it. */
export interface Ride {
  /** The ids of all its posts there. */
  ids: ReadonlySet<string>;
  /** Those of the driver's other rides too. */
  allIds: ReadonlySet<string>;
  text: string;
  offers: readonly TripSegment[];
}

const NO_GAP = {fromMs: Infinity, untilMs: -Infinity};

type Written = ReturnType<typeof note>;

/** Who says something, where and when. */
export type Speech = Pick<ZaloRealtimeMessage, 'threadId' | 'senderId' | 'timestampMs'>;

type Quoted = Pick<NonNullable<ZaloRealtimeMessage['quote']>, 'globalMsgId' | 'cliMsgId'>;

/** The driver's words to somebody, or the reaction that stands for them. */
export type Answer = Pick<ZaloRealtimeMessage, 'threadId' | 'mentions' | 'timestampMs'> & {quote?: Quoted | undefined};

/** What is said in the groups, whoever says it. The chat list forgets it within minutes. */
export function createGroupTalk({life, zalo}: Pick<BroadcastDeps, 'life' | 'zalo'>) {
  const heard = new Map<string, Map<string, Written>>();

  function hear(message: ZaloRealtimeMessage) {
    const {threadId, threadType, msgId, cliMsgId, timestampMs} = message;
    if (threadType !== 'GROUP') return;
    const written = heard.get(threadId) ?? new Map<string, Written>();
    heard.set(threadId, written.set(msgId || cliMsgId, note(message)));
    pruneMap(written, MAX_PER_GROUP);
    for (const [id, one] of written) {
      if (one.timestampMs >= timestampMs - KEPT_MS) break;
      written.delete(id);
    }
    heardUntilMs = Math.max(heardUntilMs ?? 0, timestampMs);
  }

  /** What was said in the group, the oldest first. */
  const listen = (groupId: string) =>
    [...(heard.get(groupId)?.values() ?? [])].sort((a, b) => a.timestampMs - b.timestampMs);

  /** Something between these times may be missing. After a while without a line the history comes in pages, newest first. */
  let gap = NO_GAP;
  let heardUntilMs: number | undefined;

  function loseTouch() {
    if (heardUntilMs === undefined) heardUntilMs = zalo.client()?.getClockOffset().serverNowMs();
    else gap = {fromMs: Math.min(gap.fromMs, heardUntilMs), untilMs: Infinity};
  }

  function hearPage(page: readonly ZaloRealtimeMessage[]) {
    const [oldest] = page;
    if (oldest?.threadType !== 'GROUP') return;
    if (oldest.timestampMs > (heardUntilMs ?? Infinity)) loseTouch(); // The line was there, and brought nothing.
    const untilMs = Math.min(gap.untilMs, oldest.timestampMs);
    gap = untilMs > gap.fromMs ? {...gap, untilMs} : NO_GAP;
    page.forEach(hear);
  }

  return {
    startListening() {
      life.add(zalo.on('message', hear));
      life.add(zalo.on('history', hearPage));
      const isConnected = ({telemetry}: ZaloState) => telemetry.connectionState === 'CONNECTED';
      life.add(watch(zalo.state, isConnected, isBack => isBack && loseTouch()));
    },
    forgetTalk() {
      heard.clear();
      [gap, heardUntilMs] = [NO_GAP, undefined];
    },

    /** Whether the message quotes the post, or an answer to it. */
    isAbout: ({threadId, msgId}: Pick<ZaloRealtimeMessage, 'threadId' | 'msgId'>, post: Ride) =>
      [...findAnswers(post, listen(threadId))].some(({ids}) => ids.includes(msgId)),

    /** Whether the driver has written the quoted words himself, and of the post: the ride again, or more about it. */
    isOwnWordAbout: (threadId: string, quote: Quoted, post: Ride) =>
      [...findAnswers(post, listen(threadId))].some(one => one.isSelf && isQuoted(one, quote)),

    /**
     * The words of somebody else to which the driver answers: those that he quotes, of whom he names, or the last ones,
     * unless they were for another. `isToRide`: they were about the post.
     */
    findAnswered({threadId, quote, mentions, timestampMs}: Answer, post: Ride) {
      const all = listen(threadId);
      const answers = findAnswers(post, all);
      const others = all.filter(one => !one.isSelf && one.timestampMs < timestampMs);
      const isNamed = ({speakerId}: Written) => mentions.length === 0 || mentions.some(({uid}) => uid === speakerId);
      const mayBeToHim = (one: Written) => !one.quote || answers.has(one);
      const answered = quote
        ? others.find(one => isQuoted(one, quote))
        : others.findLast(one => one.timestampMs >= timestampMs - ANSWER_MS && isNamed(one) && mayBeToHim(one));
      return answered && {...answered, isToRide: answers.has(answered)};
    },

    /**
     * Whether a bare "ok" may mean something else than the post, which went out then: what others have said to the group or
     * to its writer since, or a talk that he is in. That shows in who speaks after whom, whatever the words but those that
     * are passed over. He has to quote the post.
     */
    mayMeanOther(
      {threadId, senderId, timestampMs}: Speech,
      postedAtMs: number,
      post: Ride,
      isPassedOver: (text: string) => boolean,
    ): boolean {
      const before = listen(threadId).filter(one => one.timestampMs < timestampMs);
      const answers = findAnswers(post, before);
      const talkSinceMs = timestampMs - TALK_MS;
      const newsSinceMs = timestampMs < postedAtMs + READING_MS ? timestampMs - ANSWER_MS : postedAtMs;
      if (gap.untilMs > Math.min(talkSinceMs, newsSinceMs) && gap.fromMs < timestampMs) return true;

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
          if (isNews && !isPassedOver(text)) return true;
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
  offers: isSelf ? readOffers(text) : [], // Once: each answer is held against them.
  timestampMs,
  quote: quote && {ids: [quote.globalMsgId, quote.cliMsgId], ownerId: quote.ownerId},
  mentionedIds: mentions.map(({uid}) => uid),
});

const isQuoted = ({ids}: Written, {globalMsgId, cliMsgId}: Quoted) =>
  ids.includes(globalMsgId) || ids.includes(cliMsgId);

/** To whom somebody speaks: whoever quotes himself, to all. */
function findListener({speakerId, quote, mentionedIds}: Written, hisId: string): 'he' | 'another' | 'all' {
  if (quote?.ownerId === hisId || mentionedIds.includes(hisId)) return 'he';
  return quote && quote.ownerId !== speakerId ? 'another' : 'all';
}

/** The posts themselves, what the driver adds to them, and all that quotes these or another answer. */
function findAnswers(post: Ride, messages: readonly Written[]): ReadonlySet<Written> {
  const known = new Set(post.ids);
  /** Whether the driver has told the group nothing else since. */
  let isLastWord = false;
  const answers = messages.filter(({ids, isSelf, text, quote, offers}) => {
    const isOther = ids.some(id => post.allIds.has(id) && !post.ids.has(id));
    const isPost = isSelf && !quote && !isOther && (text === post.text || haveSame(offers, post.offers)); // Of some the messenger never gave the id.
    const isCorrection = isSelf && !quote && isLastWord && (correctsPost(text, post.text) || saysFree(text));
    const isAnswer = isPost || isCorrection || [...ids, ...(quote?.ids ?? [])].some(id => known.has(id));
    if (isAnswer) for (const id of ids) known.add(id);
    if (isSelf && !quote) isLastWord = isAnswer;
    return isAnswer;
  });
  return new Set(answers);
}

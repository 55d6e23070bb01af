import {pruneMap} from '../../base/newest-last';
import {MAX_BROADCAST_CLAIM_WINDOW_MS} from '../../model/broadcast/broadcast-session';
import type {ZaloRealtimeMessage} from '../../zalo';
import {watch} from '../base/watch';
import type {ZaloState} from '../zalo';
import type {BroadcastDeps} from './broadcast-tools';

/** Whoever says "ok" to an answer does so within minutes. */
const TALK_MS = 5 * 60_000;

/** A ride can be taken for so long, and what was said just before it went out counts too. */
const KEPT_MS = MAX_BROADCAST_CLAIM_WINDOW_MS + TALK_MS;
const MAX_PER_GROUP = 1000;

/** Hardly anybody has read a post sooner: an "ok" may have been written for what stands above it. */
const READING_MS = 10_000;
/** What was said to all is answered by then. */
export const ANSWER_MS = 2 * 60_000;

const NO_GAP = {fromMs: Infinity, untilMs: -Infinity};

export type Said = ReturnType<typeof note>;

/** Who says something, where and when. */
type Speech = Pick<ZaloRealtimeMessage, 'threadId' | 'senderId' | 'timestampMs'>;

export type Quoted = Pick<NonNullable<ZaloRealtimeMessage['quote']>, 'globalMsgId' | 'cliMsgId'>;

/** What is said in the groups, whoever says it. The chat list forgets it within minutes. */
export function createGroupTalk({life, zalo}: Pick<BroadcastDeps, 'life' | 'zalo'>) {
  const heard = new Map<string, Map<string, Said>>();

  function hear(message: ZaloRealtimeMessage) {
    const {threadId, threadType, msgId, cliMsgId, timestampMs} = message;
    if (threadType !== 'GROUP') return;
    const said = heard.get(threadId) ?? new Map<string, Said>();
    heard.set(threadId, said.set(msgId || cliMsgId, note(message)));
    pruneMap(said, MAX_PER_GROUP);
    for (const [id, one] of said) {
      if (one.timestampMs >= timestampMs - KEPT_MS) break;
      said.delete(id);
    }
    heardUntilMs = Math.max(heardUntilMs ?? 0, timestampMs);
  }

  const listen = (groupId: string) => [...(heard.get(groupId)?.values() ?? [])];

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

    listSince: (groupId: string, sinceMs: number) => listen(groupId).filter(one => one.timestampMs >= sinceMs),
    /** What somebody has just said there, and the driver to him. */
    listWithDriver: ({threadId, senderId, timestampMs}: Speech) =>
      listen(threadId)
        .filter(({timestampMs: atMs}) => atMs > timestampMs - TALK_MS && atMs < timestampMs)
        .filter(({isSelf, speakerId, toIds}) => (isSelf ? toIds.includes(senderId) : speakerId === senderId)),
    find: (groupId: string, {globalMsgId, cliMsgId}: Quoted) =>
      listen(groupId).find(({ids}) => ids.includes(globalMsgId) || ids.includes(cliMsgId)),

    /**
     * What a bare "ok" below a post means. That shows in who speaks to whom: it is for the post where nobody has told the
     * group anything else since, and its writer was in no talk there. "unsure": nobody may have read the post by then.
     */
    readBareOk(
      {threadId, senderId, timestampMs}: Speech,
      postedAtMs: number,
      takes: (text: string) => boolean,
    ): 'post' | 'unsure' | 'other' {
      const talkSinceMs = Math.min(postedAtMs, timestampMs - TALK_MS);
      if (gap.untilMs > talkSinceMs && gap.fromMs < timestampMs) return 'other';
      const before = listen(threadId).filter(one => one.timestampMs < timestampMs);
      const isTalk = ({speakerId, toIds, timestampMs: atMs}: Said) =>
        atMs > talkSinceMs && (speakerId === senderId || toIds.includes(senderId));
      const isNews = ({isSelf, toIds, text, timestampMs: atMs}: Said) =>
        atMs >= postedAtMs && !isSelf && toIds.length === 0 && !takes(text);
      const isFresh = ({timestampMs: atMs}: Said) => atMs > timestampMs - ANSWER_MS;
      /** He has taken an earlier ride, and comes for the next one. */
      const isOver = (one: Said) => (one.isSelf || takes(one.text)) && one.timestampMs < postedAtMs && !isFresh(one);
      const talk = before.filter(isTalk);
      if (before.some(isNews) || !talk.every(isOver)) return 'other';
      const isEarly = timestampMs < postedAtMs + READING_MS && before.some(one => !one.isSelf && isFresh(one));
      return isEarly || talk.length > 0 ? 'unsure' : 'post';
    },
  };
}

const note = ({msgId, cliMsgId, senderId, isSelf, text, timestampMs, quote, mentions}: ZaloRealtimeMessage) => ({
  ids: [msgId, cliMsgId].filter(Boolean),
  speakerId: senderId,
  isSelf,
  text,
  timestampMs,
  quote,
  /** None: he speaks to all, as who quotes himself does. */
  toIds: [quote?.ownerId, ...mentions.map(({uid, type}) => (type === TO_ALL ? senderId : uid))].filter(
    id => id !== undefined && id !== senderId,
  ),
});
const TO_ALL = 1;

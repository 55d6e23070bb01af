import {MAX_BROADCAST_CLAIM_WINDOW_MS} from '../../model/broadcast/broadcast-session';
import type {ZaloRealtimeMessage} from '../../zalo';
import {watch} from '../base/watch';
import type {ZaloState} from '../zalo';
import type {BroadcastTools} from './broadcast-tools';

/** A ride can be taken for so long, and what was said just before it went out counts too. */
const KEPT_MS = MAX_BROADCAST_CLAIM_WINDOW_MS + 5 * 60_000;
const MAX_PER_GROUP = 1000;

export type GroupTalk = ReturnType<typeof createGroupTalk>;
export type Said = ReturnType<typeof note>;

export type Quoted = Pick<NonNullable<ZaloRealtimeMessage['quote']>, 'globalMsgId' | 'cliMsgId'>;

/** What is said in the groups, whoever says it, and to whom. The chat list forgets it within minutes. */
export function createGroupTalk({life, zalo, passed}: Pick<BroadcastTools, 'life' | 'zalo' | 'passed'>) {
  const heard = new Map<string, readonly Said[]>();
  const listen = (groupId: string) => heard.get(groupId) ?? [];

  function hear(message: ZaloRealtimeMessage) {
    const {threadId, threadType, timestampMs} = message;
    if (threadType !== 'GROUP') return;
    const recent = listen(threadId).filter(one => one.timestampMs >= timestampMs - KEPT_MS);
    heard.set(threadId, [...recent, note(message)].slice(-MAX_PER_GROUP));
    if (message.isSelf) passed.hearOwn(threadId, note(message));
  }

  /** By the messenger's clock. What was said until then may come late, or never. */
  let lostUntilMs = 0;
  const loseTouch = () => {
    lostUntilMs = zalo.client()?.getClockOffset().serverNowMs() ?? Date.now();
  };

  return {
    startListening() {
      life.add(zalo.on('message', hear));
      life.add(zalo.on('history', loseTouch));
      life.add(zalo.on('history', page => page.forEach(hear)));
      const isConnected = ({telemetry}: ZaloState) => telemetry.connectionState === 'CONNECTED';
      life.add(watch(zalo.state, isConnected, isBack => isBack && loseTouch()));
    },

    find: (groupId: string, {globalMsgId, cliMsgId}: Quoted) =>
      listen(groupId).find(({ids}) => ids.includes(globalMsgId) || ids.includes(cliMsgId)),
    listBetween: (groupId: string, sinceMs: number, untilMs: number) =>
      listen(groupId).filter(({timestampMs}) => timestampMs >= sinceMs && timestampMs < untilMs),
    mayLackWords: (sinceMs: number) => lostUntilMs > sinceMs,
  };
}

const note = ({msgId, cliMsgId, senderId, isSelf, text, timestampMs, quote, mentions}: ZaloRealtimeMessage) => ({
  ids: [msgId, cliMsgId].filter(Boolean),
  speakerId: senderId,
  isSelf,
  text,
  timestampMs,
  /** None: the message is for all, as one is that quotes its own writer. */
  toIds: [quote?.ownerId, ...mentions.map(({uid, type}) => (type === TO_ALL ? senderId : uid))].filter(
    id => id !== undefined && id !== senderId,
  ),
});
const TO_ALL = 1;

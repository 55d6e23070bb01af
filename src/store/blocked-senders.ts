import {finite, listOf, map, record, text} from '../base/guards';
import {nameKey} from '../base/name-key';
import {remember} from '../base/remember';
import {isMessengerId} from './chat-message';

const readFields = record(
  {
    /** The messenger's id, or a name that the driver typed. */
    blockedZaloId: text(),
    displayName: text(),
    reason: text(),
    createdAtMs: finite,
  },
  'blockedZaloId',
);

/** A sender without a name is shown by his id, one without a time was blocked now. */
export const readBlockedSenders = (stored: unknown, now = Date.now()) =>
  listOf(
    map(readFields, sender => ({displayName: sender.blockedZaloId, createdAtMs: now, ...sender})),
    {key: sender => nameKey(sender.blockedZaloId)},
  )(stored);

/** A poster whose rides the driver does not want. */
export type BlockedSender = ReturnType<typeof readBlockedSenders>[number];

/** Of some blocked posters only an id is stored, or a name in its place. */
export const addBlockedIds = (senders: readonly BlockedSender[], ids: readonly string[], now?: number) =>
  readBlockedSenders([...senders, ...ids.map(blockedZaloId => ({blockedZaloId}))], now);

export function upsertBlockedSender(
  senders: BlockedSender[],
  sender: Omit<BlockedSender, 'createdAtMs'> & {createdAtMs?: number},
): BlockedSender[] {
  const [blocked] = readBlockedSenders([sender]);
  if (!blocked) return senders;
  const id = nameKey(blocked.blockedZaloId);
  const old = senders.find(one => nameKey(one.blockedZaloId) === id);
  return old ? senders.map(one => (one === old ? blocked : one)) : [blocked, ...senders];
}

export function removeBlockedSender(senders: BlockedSender[], blockedZaloId: string): BlockedSender[] {
  const id = nameKey(blockedZaloId);
  return id ? senders.filter(sender => nameKey(sender.blockedZaloId) !== id) : senders;
}

/** A poster with an id of the messenger is not blocked for bearing the name of a blocked one. */
export function isSenderBlocked(senders: readonly BlockedSender[], senderId?: string, senderName?: string): boolean {
  const {ids, names} = indexSenders(senders);
  const [id, name] = [nameKey(senderId), nameKey(senderName)];
  return ids.has(id) || ids.has(name) || (isMadeUpSenderId(id) && names.has(name));
}

/** Of some who were blocked only the name is known yet: here it counts for everybody who bears it. */
export const isBlockedByAnyName = (senders: readonly BlockedSender[], senderId: string, senderName: string): boolean =>
  isSenderBlocked(senders, senderId, senderName) || indexSenders(senders).onlyNames.has(nameKey(senderName));

/** Each message asks, and a driver may have blocked thousands. */
const indexSenders = remember(
  new WeakMap<readonly BlockedSender[], Record<'ids' | 'names' | 'onlyNames', ReadonlySet<string>>>(),
  senders => ({
    ids: keysOf(senders.map(({blockedZaloId}) => blockedZaloId)),
    names: keysOf(senders.map(({displayName}) => displayName)),
    onlyNames: keysOf(senders.flatMap(one => (isMadeUpSenderId(one.blockedZaloId) ? one.displayName : []))),
  }),
);

const keysOf = (names: readonly string[]) => new Set(names.map(nameKey).filter(key => key !== ''));

/** Some channels know no id of a poster; the app then makes one up from the name. */
export const isMadeUpSenderId = (id: string) => MADE_UP.test(id.trim());

/** The messenger knows whom the id means. */
export const canWriteTo = (userId: string): boolean => !isMadeUpSenderId(userId) && isMessengerId(userId);

const MADE_UP = /^(?:$|(?:zw|nls|persisted|zalo_sender|sim)_)/i;

/*
 * Turns a conversation's messages into display items, joining neighbouring photos of one sender
 * into a single album. One pass finds each run of photos, comparing every photo with the one
 * before it, and the run is then built into an item or taken from a cache keyed by its first
 * photo. The cache compares messages by reference, so a changed message has to arrive as a new
 * object to be seen.
 */
import {countsOf} from '../../base/guards';
import {withoutUndefined} from '../../base/without-undefined';
import {mediumOf} from '../../store/chat-medium';
import type {LiveChatMessage} from '../../store/chat-message';
import type {AlbumPhotoEntry, ChatMessageItem} from './conversation';
import {readCaption} from './message-texts';

/** A message, or the photos that somebody sent together. */
export interface AlbumChatItem extends Pick<ChatMessageItem, 'msg' | 'albumPhotos'> {
  /**
   * Counts the messages behind the item, so that a position in the message list can still be
   * worked out from the items.
   */
  mergedCount: number;
}

/** Between two photos of an album that no id joins. */
const ALBUM_MERGE_WINDOW_MS = 6000;

/** What stays as it was gives the same objects again, so that its row is not drawn anew. */
export function groupAlbumChatItems(messages: readonly LiveChatMessage[]): AlbumChatItem[] {
  const items: AlbumChatItem[] = [];
  for (let from = 0, to = 0; from < messages.length; from = to) {
    const first = messages[from] as LiveChatMessage;
    // Moves at least one message on, so the outer loop ends even where nothing merges.
    to = from + 1;
    if (!isAlbumPhotoMessage(first)) {
      items.push({msg: first, albumPhotos: NO_PHOTOS, mergedCount: 1});
      continue;
    }
    // Each photo is measured against its neighbour, not the first: photos at 0, 5 and 10 seconds
    // form one album although the ends are 10 seconds apart. On a break, "to" stays at the message
    // that begins the next item.
    for (let [last, next] = [first, messages[to]]; next; [last, next] = [next, messages[++to]]) {
      if (!isAlbumPhotoMessage(next) || !canMergeAlbumPhotos(last, next)) break;
    }
    items.push(makeAlbum(first, messages.slice(from, to)));
  }
  return items;
}

/**
 * Shared, so that a comparison by reference finds the same empty list each time.
 */
const NO_PHOTOS: readonly AlbumPhotoEntry[] = [];

/** By the first photo: the album that it last began. */
const madeAlbums = new WeakMap<LiveChatMessage, {photos: readonly LiveChatMessage[]; item: AlbumChatItem}>();

function makeAlbum(first: LiveChatMessage, photos: readonly LiveChatMessage[]): AlbumChatItem {
  const made = madeAlbums.get(first);
  // A longer, shorter or partly replaced run is built again and overwrites the entry.
  if (made?.photos.length === photos.length && made.photos.every((photo, at) => photo === photos[at])) return made.item;
  const albumPhotos = photos.map(toAlbumPhotoEntry);
  // Messages given newest first still yield photos oldest first. The array is fresh from map, so
  // reversing it leaves the caller's order alone.
  if (first.timestampMs > (photos.at(-1)?.timestampMs ?? 0)) albumPhotos.reverse();
  const item = {msg: photos.length > 1 ? mergePhotos(first, photos) : first, albumPhotos, mergedCount: photos.length};
  madeAlbums.set(first, {photos, item});
  return item;
}

export function isAlbumPhotoMessage(message: LiveChatMessage): boolean {
  // A recalled photo counts as an ordinary message and so also splits the album around it.
  const {recalled, msgType, mediaKind} = message;
  return (
    !recalled && (!msgType || msgType === 'chat.photo' || mediaKind === 'photo') && mediumOf(message).kind === 'photo'
  );
}

export function toAlbumPhotoEntry(message: LiveChatMessage): AlbumPhotoEntry {
  const {photoUrl, photoThumbUrl, msgId} = message;
  return withoutUndefined({
    url: photoUrl ?? photoThumbUrl ?? '',
    thumbUrl: photoThumbUrl ?? photoUrl,
    caption: readCaption(message),
    msgId: msgId || undefined,
  });
}

/** Two neighbours. */
export function canMergeAlbumPhotos(previous: LiveChatMessage, next: LiveChatMessage): boolean {
  // If just one side has an id, the senders differ; names decide only when neither has one.
  const isSameSender =
    previous.senderId || next.senderId
      ? previous.senderId === next.senderId
      : previous.senderName.trim() === next.senderName.trim();
  // The negations make a missing outgoing equal to false.
  if (!isSameSender || previous.threadId !== next.threadId || !previous.outgoing !== !next.outgoing) return false;
  // Two group ids settle it whatever the time: the same id joins photos a minute apart, different
  // ids part those one second apart. If either is missing, the time window decides.
  if (previous.photoGroupId && next.photoGroupId) return previous.photoGroupId === next.photoGroupId;
  return Math.abs(previous.timestampMs - next.timestampMs) <= ALBUM_MERGE_WINDOW_MS;
}

function mergePhotos(first: LiveChatMessage, photos: readonly LiveChatMessage[]): LiveChatMessage {
  // Counts add up per emoji: 👍 1 on one photo and 👍 2 on another show as 3.
  const counts = new Map<string, number>();
  for (const {reactions} of photos) {
    for (const [emoji, count] of Object.entries(readCounts(reactions))) {
      counts.set(emoji, (counts.get(emoji) ?? 0) + count);
    }
  }
  const selfReaction = photos.find(photo => photo.selfReaction)?.selfReaction;
  const quotePreview = photos.find(photo => photo.quotePreview?.trim())?.quotePreview;
  // The row keeps the first photo's id and time. A false or empty value spreads nothing, so no
  // blank fields are added. The messages themselves are not changed.
  return {
    ...first,
    ...(counts.size > 0 && {reactions: Object.fromEntries(counts)}),
    ...(selfReaction && {selfReaction}),
    ...(quotePreview && {quotePreview}),
    ...(photos.some(({isMention}) => isMention) && {isMention: true}),
  };
}

const readCounts = countsOf(Infinity, 32);

import type {AlbumPhotoEntry, ChatMessageItem} from './conversation';
import type {ChatGroup} from './group-settings';

/** Kinds of the messenger's sheets that belong to a conversation. */
export type ConversationSheet =
  /** As it was pressed; `chat.findRow` tells how it is now. */
  | {kind: 'message'; item: ChatMessageItem}
  | {kind: 'photo'; photos: readonly AlbumPhotoEntry[]; index: number}
  /** What can be done with the open conversation. */
  | {kind: 'room'};

/** One is open at a time. */
export type ChatSheet =
  | ConversationSheet
  | {kind: 'options'}
  | {kind: 'blocked'}
  /** How the driver treats these groups. */
  | {kind: 'groups'; groups: readonly ChatGroup[]}
  /** How the app answers in them. It leads back to the one before. */
  | {kind: 'templates'; groups: readonly ChatGroup[]};

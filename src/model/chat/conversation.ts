import type {LiveChatMessage} from '../../store/chat-message';

/** A conversation as the list shows it. */
export interface ChatThread {
  /** The group's id, or its name where nobody has told the id. */
  threadId: string;
  groupName: string;
  threadType: 'GROUP' | 'USER';
  /** 0 without a message. */
  lastTs: number;
  lastPreview: string;
  avatarUrl?: string;
  isPinned: boolean;
  isVip: boolean;
  unreadCount: number;
}

/** The conversation that is open, whether or not it is listed. */
export interface OpenThread {
  threadId: string;
  threadName: string;
  threadType: 'GROUP' | 'USER';
}

/** A row of the room. */
export type ChatListItem = {kind: 'date'; id: string; label: string} | {kind: 'unread'; id: string} | ChatMessageItem;

export interface ChatMessageItem {
  kind: 'message';
  /** An album has that of its first photo: another one once older photos have come. */
  id: string;
  /** In an album the first photo's message, with the reactions to all of them. */
  msg: LiveChatMessage;
  /** Empty unless the message is a photo; two or more are an album, the oldest first. */
  albumPhotos: readonly AlbumPhotoEntry[];
}

export interface AlbumPhotoEntry {
  url: string;
  thumbUrl?: string;
  caption?: string;
  msgId?: string;
}

/** What of the open conversation is shown. */
export interface RoomState {
  /** So many of the newest messages. */
  visibleMessageLimit: number;
  chatSearchOpen: boolean;
  chatSearchQuery: string;
  /** The first one when the conversation was opened. */
  firstUnreadId: string | null;
}

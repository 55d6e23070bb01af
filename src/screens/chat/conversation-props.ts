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
  /** Of an album the first photo's, with what all of them were given. */
  msg: LiveChatMessage;
  /** Empty unless the message is a photo; two or more are an album. */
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
  /** As it was when the conversation was opened. */
  firstUnreadId: string | null;
}

export interface ChatMention {
  uid: string;
  displayName: string;
}

/** A member of the open group. */
export interface ChatMember extends ChatMention {
  avatar?: string;
}

/** A photo that waits to be sent. */
export interface PendingPhoto {
  base64: string;
  mimeType?: string;
  byteLength?: number;
  width?: number;
  height?: number;
  fileName?: string;
}

export interface RecordedVoice {
  base64: string;
  mimeType?: string;
  fileName?: string;
  durationMs?: number;
}

/** What the driver is about to say. */
export interface ComposerState {
  composerText: string;
  pickedMentions: readonly ChatMention[];
  /** The group they were picked in. */
  mentionsThreadId: string;
  quoteTarget: LiveChatMessage | null;
  tagQuotedSender: boolean;
  attachMenuOpen: boolean;
  pendingPhoto: PendingPhoto | null;
  voice: {mode: 'idle' | 'voice_message' | 'stt'; startedAtMs: number};
  /** By conversation: each waits for a second try, the last one first. */
  unsentVoice: ReadonlyMap<string, readonly RecordedVoice[]>;
  /** What is on its way. */
  busy: ReadonlySet<ComposerTask>;
}

export type ComposerTask = 'text' | 'photo' | 'picking' | 'location' | 'voice' | 'dictation';

/** Kinds of the messenger's sheets that belong to a conversation. */
export type ConversationSheet =
  /** As it was pressed; `chat.findRow` tells how it is now. */
  | {kind: 'message'; item: ChatMessageItem}
  | {kind: 'photo'; photos: readonly AlbumPhotoEntry[]; index: number}
  /** What can be done with the open conversation. */
  | {kind: 'room'};

export interface ConversationListProps {
  threads: readonly ChatThread[];
  /** The one that is open. */
  activeThreadId: string | null;
  knownGroupCount: number;
  watchedGroupCount: number;
  isSyncingMessages: boolean;
  handlers: ConversationHandlers;
}

export interface ChatRoomProps extends Pick<RoomState, 'chatSearchOpen' | 'chatSearchQuery'> {
  /** Null: none is chosen yet. */
  thread: OpenThread | null;
  /** What the list tells of it: picture, star and the name that the group has by now. */
  listed: ChatThread | undefined;
  /** It was opened by a request, and nothing of it is known yet. */
  isNew: boolean;
  /** Newest first. */
  rows: readonly ChatListItem[];
  /** Older messages of the conversation that the app has. */
  hiddenCount: number;
  isLoadingOlder: boolean;
  isSyncingMessages: boolean;
  /** The message whose voice note is heard. */
  playingVoiceId: string | null;
  handlers: ConversationHandlers;
}

export interface QuickReaction {
  emoji: string;
  labelVi: string;
}

export interface ComposerProps extends ComposerState {
  thread: OpenThread | null;
  /** Who may be mentioned now: he has begun a name. */
  mentionSuggestions: readonly ChatMember[];
  handlers: ConversationHandlers;
}

/** What the conversations ask of the app. The same object from one drawing to the next. */
export interface ConversationHandlers {
  openThread(thread: OpenThread): void;
  /** Beside the list stands the first conversation until the driver chooses one. */
  chooseFirstThread(): void;
  leaveRoom(): void;
  openGroups(): void;
  openSheet(sheet: ConversationSheet | {kind: 'options'}): void;
  closeSheet(): void;
  /** How the driver treats the open group. */
  openGroupSettings(): void;
  /** Ends the newest thing that is open in the room: a recording, a photo, the search, the strip, the quote. False: none is. */
  closeNewest(): boolean;
  /** The driver sees this conversation, until the function that this gives is called. */
  showRoom(threadId: string): () => void;
  /** He has scrolled up in it, until the function that this gives is called. */
  readBack(): () => void;

  syncMessagesNow(): void;
  onRefreshConnection(): void;
  handleLoadOlderMessages(): void;
  setChatSearchOpen(isOpen: boolean): void;
  setChatSearchQuery(query: string): void;
  /** Has the quoted message among the rows. False: the app does not have it, and says so. */
  revealQuoted(message: LiveChatMessage): boolean;

  /** Takes the reaction away where the driver has given the same one. Of an album the photo that bears it is meant. */
  onReactToMessage(item: ChatMessageItem, emoji: string): void;
  onPlayVoiceMessage(message: LiveChatMessage): void;
  onStopVoiceNote(): void;
  onTranscribeVoiceNote(msgId: string, voiceUrl: string): void;
  onOpenLocationMaps(lat: number, lng: number): void;
  onCallPhone(phone: string): void;
  onOpenZaloChat(phone: string): void;
  /** `kind` names it for the driver: "video", "tệp". */
  openLinkSafely(link: string | undefined, kind: string): void;
  onCopyMessageText(text: string): void;
  onDeleteMessage(message: LiveChatMessage): void;
  onUndoMessage(message: LiveChatMessage): void;
  onAddBlockedSender(senderId: string, senderName: string): void;
  onOpenSmartBroadcast(text: string): void;
  onCreateFilterFromMessage(text: string): void;

  handleChatInputChange(text: string): void;
  pickMention(member: ChatMention): void;
  handleInsertAtSign(): void;
  /** Null takes the quote away. */
  setQuoteTarget(message: LiveChatMessage | null): void;
  toggleTagQuotedSender(): void;
  setAttachMenuOpen(isOpen: boolean): void;
  /** The photo, or else the text. */
  handleSendChat(): void;
  handlePickPhoto(): void;
  dropPhoto(): void;
  handleSendCurrentLocation(): void;
  handleStartVoiceMessage(): void;
  /** Also a recording that could not be sent before. */
  handleStopAndSendVoice(): void;
  /** Ends a recording or a dictation; drops what could not be sent. */
  handleCancelVoiceCapture(): void;
  handleToggleDictation(): void;
}

import type {ChatMember, ChatMention, ComposerState} from '../../model/chat/composer-state';
import type {ChatListItem, ChatMessageItem, ChatThread, OpenThread, RoomState} from '../../model/chat/conversation';
import type {ConversationSheet} from '../../model/chat/sheets';
import type {LiveChatMessage} from '../../store/chat-message';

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
  /** The conversation was opened by a request, and nothing of it is known yet. */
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
  /** The driver has scrolled up in the conversation, until the function that this gives is called. */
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

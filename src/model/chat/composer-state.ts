import type {LiveChatMessage} from '../../store/chat-message';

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

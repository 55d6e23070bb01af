/** The channel that a message came through. */
export type RideSourceKind = 'clean-android-nls' | 'zalo-web' | 'internal-dispatch';

/** One chat message, whichever channel brought it. Never changed after it was handed over. */
export interface RideSourceMessage {
  /** Unique over all channels. */
  id: string;
  /** A second message with this key is a repeat. The phone finds the notification to answer by it. */
  dedupeKey: string;
  sourceKind: RideSourceKind;
  /** The messenger's thread id (digits), else one that the channel made up. */
  groupId: string;
  groupName: string;
  senderId: string;
  senderName: string;
  /** As posted; of a voice note its transcript. */
  text: string;
  receivedAtMs: number;
  sentAtMs: number;
  canDirectReply?: boolean;
  isMention?: boolean;
  hasVoiceAudio?: boolean;
  voiceAudioUrl?: string;
  voiceDurationMs?: number;
  photoUrl?: string;
  photoThumbUrl?: string;
  /** The messenger's own id of the message, where it is known: the answer quotes it. */
  quoteMsgId?: string;
  /** Other ids under which the group is known. */
  canonicalGroupIds?: readonly string[];
}

/** Where messages come from and answers go. None of its operations throws. */
export interface RideSource {
  readonly id: string;
  readonly kind: RideSourceKind;
  readonly capabilities: RideSourceCapabilities;
  start(): Promise<void>;
  stop(): Promise<void>;
  getStatus(): RideSourceStatus;
  /** Gives the handler's remover. */
  onMessage(handler: (message: RideSourceMessage) => void): () => void;
  listGroups(): Promise<RideSourceGroup[]>;
  sendReply(command: ReplyCommand): Promise<ReplyResult>;
}

export interface RideSourceCapabilities {
  canReceiveText: boolean;
  canReceiveVoiceAudio: boolean;
  canDirectReply: boolean;
  canQuoteReply: boolean;
  supportsIos: boolean;
}

export interface RideSourceStatus {
  kind: RideSourceKind;
  state: string;
  enabled: boolean;
  lastEventAtMs: number | null;
  reconnectCount: number;
  /** For the driver. */
  errorMessage?: string;
}

export interface RideSourceGroup {
  groupId: string;
  groupName: string;
  enabled: boolean;
  sourceKind: RideSourceKind;
}

export interface ReplyCommand {
  messageId: string;
  dedupeKey: string;
  groupId: string;
  replyText: string;
  quoteMsgId?: string;
}

export interface ReplyResult {
  outcome: ReplyOutcome;
  latencyMs: number;
  /** The channel's own word on the result. */
  detail?: string;
}

export type ReplyOutcome =
  | 'DIRECT_REPLY_SENT'
  | 'QUOTE_REPLY_SENT'
  /** Nothing was posted: the driver pastes the text himself. */
  | 'FALLBACK_OPENED_CHAT_AND_COPIED'
  | 'FAILED';

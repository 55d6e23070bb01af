import type {BroadcastDraft, BroadcastPreset} from '../../store/broadcast-records';
import type {BroadcastClaimer, BroadcastSession} from './broadcast-session';

/** A group that a ride can be passed on to. */
export interface BroadcastTargetGroup {
  groupId: string;
  groupName: string;
  isVip: boolean;
  memberCount?: number | undefined;
}

/** What goes out is what stands in the composer. */
export interface BroadcastRequest {
  targetGroupIds: readonly string[];
  maskPhone: boolean;
}

export interface RepeatBroadcastRequest extends BroadcastRequest {
  repeatIntervalSec: number;
  maxRounds: number;
}

export interface BroadcastResult {
  /** At least one group has the ride. */
  ok: boolean;
  /** For the driver. */
  error?: string | undefined;
}

/** The ride's text, or what only its taker reads. */
export type DictationTarget = 'ride' | 'handoff';

export interface DictationView {
  target: DictationTarget;
  phase: 'listening' | 'transcribing';
  startedAtMs: number;
}

/** A text, or what becomes of the one that stands there. */
export type TextChange = string | ((text: string) => string);

export interface BroadcastProps {
  zaloConnected: boolean;
  zaloReconnecting: boolean;
  isDeviceOnline: boolean;

  draftText: string;
  handoffContent: string;
  autoAssign: boolean;
  dictation: DictationView | null;

  groups: readonly BroadcastTargetGroup[];
  selectedGroupIds: readonly string[];
  /** Of the last broadcast. */
  lastBroadcastGroupIds: readonly string[];
  presets: readonly BroadcastPreset[];
  drafts: readonly BroadcastDraft[];

  /** A total of 0: nobody counts. */
  sending: {sent: number; total: number} | null;
  activeSession: BroadcastSession | null;
  handedOffClaimerKeys: readonly string[];

  handlers: BroadcastHandlers;
}

export interface BroadcastHandlers {
  changeDraftText(next: TextChange): void;
  changeHandoffContent(next: TextChange): void;
  /** Another ride than the one that stands in the composer. */
  replaceRide(text: string): void;
  changeAutoAssign(autoAssign: boolean): void;
  changeSelectedGroupIds(change: (groupIds: readonly string[]) => readonly string[]): void;
  readClipboard(): string;
  /** Begins, or ends with words. */
  toggleDictation(target: DictationTarget): void;
  cancelDictation(): void;

  onSavePresets(presets: readonly BroadcastPreset[]): void;
  onSaveDrafts(drafts: readonly BroadcastDraft[]): void;

  onSendToGroups(request: BroadcastRequest): Promise<BroadcastResult>;
  onStartRepeatSession(request: RepeatBroadcastRequest): Promise<BroadcastResult>;
  onStopRepeatSession(): void;
  onDismissSession(): void;
  handoffToClaimer(claimer: BroadcastClaimer): void;

  onOpenZaloTab(): void;
  onOpenZaloGroups(): void;
}

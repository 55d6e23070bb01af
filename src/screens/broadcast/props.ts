import type {BroadcastRequest, BroadcastResult, RepeatBroadcastRequest} from '../../model/broadcast/broadcast-request';
import type {BroadcastSession, Taker} from '../../model/broadcast/broadcast-session';
import type {DictationTarget, DictationView, TextChange} from '../../model/broadcast/draft-text';
import type {BroadcastDraft, BroadcastPreset} from '../../store/broadcast-records';

/** A group that a ride can be passed on to. */
export interface BroadcastTargetGroup {
  groupId: string;
  groupName: string;
  isVip: boolean;
  memberCount?: number | undefined;
}

export interface BroadcastProps {
  zaloConnected: boolean;
  zaloReconnecting: boolean;
  isDeviceOnline: boolean;

  draftText: string;
  handoffContent: string;
  autoAssign: boolean;
  dictation: DictationView | null;

  groups: readonly BroadcastTargetGroup[];
  /** Those from which he wants rides himself. */
  watchedGroups: readonly {groupId?: string}[];
  selectedGroupIds: readonly string[];
  /** Of the last broadcast. */
  lastBroadcastGroupIds: readonly string[];
  presets: readonly BroadcastPreset[];
  drafts: readonly BroadcastDraft[];

  /** A total of 0: nobody counts. */
  sending: {sent: number; total: number} | null;
  activeSession: BroadcastSession | null;
  takers: readonly Taker[];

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
  handoffToClaimer(taker: Taker): void;

  onOpenZaloTab(): void;
  onOpenZaloGroups(): void;
}

import type {ComponentType, ReactElement, ReactNode} from 'react';
import type {ViewProps} from 'react-native';
import type {ChatGroup} from '../../model/chat/group-settings';
import type {ReplyMethod} from '../../model/chat/reply-methods';
import type {ChatSheet} from '../../model/chat/sheets';
import type {BlockedSender} from '../../store/blocked-senders';
import type {GroupRule} from '../../store/group-rules';
import type {CustomReplyTemplate} from '../../store/reply-templates';

export interface MessengerProps extends LoginProps, GroupsProps {
  /** The driver has switched the connection on. */
  isEnabled: boolean;
  hasLinkedSession: boolean;
  isReconnecting: boolean;
  isSyncingMessages: boolean;

  subView: 'CHAT' | 'GROUPS';
  isRoomOpen: boolean;
  isKeyboardOpen: boolean;
  sheet: ChatSheet | null;
  /** The list of conversations and the open one. They pick their own state: a message draws nothing else anew. */
  conversations: ReactElement;

  blockedSenders: readonly BlockedSender[];
  handlers: MessengerHandlers;
}

export interface LoginProps {
  connectionState: string;
  /** Of the messenger's web page. */
  stage: string;
  /** For the driver. */
  lastError: string | undefined;

  /** The code as an image; empty while there is none. */
  qrImage: string;
  qrPhase: 'waiting' | 'shown' | 'confirming';
  isQrExpired: boolean;
  isQrScanned: boolean;
  /** Who has scanned it. */
  qrName: string;
  /** Where the code comes from. */
  qrSource: 'fast' | 'page';
  hasQrTimedOut: boolean;
  isQrRetrying: boolean;
  isLoginSlow: boolean;

  /** The messenger's web page; null on a phone that cannot show it. */
  WebPage: ComponentType<ViewProps> | null;
  isWebPageShown: boolean;
}

export interface GroupsProps {
  knownGroups: readonly ChatGroup[];
  watchedGroups: readonly ChatGroup[];
  /** More than those while the messenger has not told all of them. */
  watchedGroupCount: number;
  /** Ids and names of the watched groups. */
  selectedGroupIds: readonly string[];
  groupRules: readonly GroupRule[];
  isLoadingGroups: boolean;
  defaultReplyText: string;
  defaultReplyTemplateId: string;
  customReplyTemplates: readonly CustomReplyTemplate[];
}

export interface MessengerHandlers {
  /** The driver looks at the code, until the function that this gives is called. */
  openQrPanel(): () => void;
  retryQr(): void;
  onToggleEnabled(): void;
  onLogout(): void;
  onRefreshConnection(): void;
  showWebPage(isShown: boolean): void;

  openGroups(): void;
  openInbox(): void;
  openGroupThread(group: ChatGroup): void;
  openSheet(sheet: ChatSheet): void;
  closeSheet(): void;

  onScanGroups(): void;
  /** When somebody last wrote in each group, by id and by name in small letters. */
  lastMessageTimes(): ReadonlyMap<string, number>;
  /** The unread messages of a group. It draws itself anew, and nothing else. */
  drawUnread(groupId: string): ReactNode;
  onToggleWatchedGroup(group: ChatGroup): void;
  watchGroups(groups: readonly ChatGroup[]): void;
  unwatchAll(listed?: readonly ChatGroup[]): void;
  /** True once the driver has confirmed it. */
  unwatchGroups(groups: readonly ChatGroup[]): Promise<boolean>;

  setNotifications(groups: readonly ChatGroup[], isOn: boolean): void;
  setVip(groups: readonly ChatGroup[], isOn: boolean): void;
  setPinned(groups: readonly ChatGroup[], isOn: boolean): void;
  setReplyMethod(groups: readonly ChatGroup[], method: ReplyMethod): void;
  onChooseTemplate(groups: readonly ChatGroup[]): void;
  /** Null: as in all groups that have no choice of their own. */
  setReplyTemplate(groups: readonly ChatGroup[], templateId: string | null): void;
  onSaveCustomReplyTemplates(templates: readonly CustomReplyTemplate[]): void;

  onRemoveBlockedSender(blockedZaloId: string): void;
}

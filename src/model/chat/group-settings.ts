import type {ReplyMethod} from './reply-methods';

export interface ChatGroup {
  /** Not known of every group. */
  groupId?: string;
  groupName: string;
  avatarUrl?: string;
}

/** How the driver treats a group, or several at once. */
export interface GroupSettings {
  isHeard: boolean;
  isVip: boolean;
  isPinned: boolean;
  /** These two are the first group's. */
  replyMethod: ReplyMethod;
  replyTemplateId: string | null;
}

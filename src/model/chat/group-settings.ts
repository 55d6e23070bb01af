import {findRuleOf, type GroupRule} from '../../store/group-rules';
import type {ReplyMethod} from './reply-methods';

export interface ChatGroup {
  /** Not known of every group. */
  groupId?: string;
  groupName: string;
  avatarUrl?: string;
}

interface GroupSettings {
  isHeard: boolean;
  isVip: boolean;
  isPinned: boolean;
  /** Of several groups the answer is the first one's. */
  replyMethod: ReplyMethod;
  replyTemplateId: string | null;
}

/** How the driver treats a group, or several at once. */
export function readGroupSettings(groups: readonly ChatGroup[], rules: readonly GroupRule[]): GroupSettings {
  const found = groups.map(group => findRuleOf(rules, group));
  return {
    isHeard: found.every(rule => rule?.mode !== 'MUTED'),
    isVip: found.every(rule => rule?.mode === 'VIP'),
    isPinned: found.every(rule => rule?.pinned === true),
    replyMethod: found[0]?.replyMethod ?? 'instant',
    replyTemplateId: found[0]?.replyTemplateId ?? null,
  };
}

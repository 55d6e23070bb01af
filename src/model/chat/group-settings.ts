import {findRuleOf, type GroupRule} from '../../store/group-rules';

export interface ChatGroup {
  /** Not known of every group. */
  groupId?: string;
  groupName: string;
  avatarUrl?: string;
}

/** How the driver treats a group, or several at once. */
export function readGroupSettings(groups: readonly ChatGroup[], rules: readonly GroupRule[]) {
  const found = groups.map(group => findRuleOf(rules, group));
  return {
    isHeard: found.every(rule => rule?.mode !== 'MUTED'),
    isVip: found.every(rule => rule?.mode === 'VIP'),
    isPinned: found.every(rule => rule?.pinned === true),
    // Of several groups the answer is the first one's.
    replyMethod: found[0]?.replyMethod ?? 'instant',
    replyTemplateId: found[0]?.replyTemplateId ?? null,
  };
}

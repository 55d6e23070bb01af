import type {GroupSettings} from '../../model/chat/group-settings';
import type {ReplyMethod} from '../../model/chat/reply-methods';
import type {GroupRule, GroupRulePatch} from '../../store/group-rules';
import {findRuleOf, type Group} from './known-groups';

export function readGroupSettings(groups: readonly Group[], rules: readonly GroupRule[]): GroupSettings {
  const found = groups.map(group => findRuleOf(rules, group));
  return {
    isHeard: found.every(rule => rule?.mode !== 'MUTED'),
    isVip: found.every(rule => rule?.mode === 'VIP'),
    isPinned: found.every(rule => rule?.pinned === true),
    replyMethod: found[0]?.replyMethod ?? 'instant',
    replyTemplateId: found[0]?.replyTemplateId ?? null,
  };
}

interface SettingsDeps {
  rules: () => readonly GroupRule[];
  updateOne(groupName: string, patch: GroupRulePatch, groupId?: string): void;
  updateMany(groups: readonly Group[], patch: GroupRulePatch): void;
}

/** The switches of the settings, each for one group or for several at once. What they did they show themselves. */
export function createGroupSettings({rules, updateOne, updateMany}: SettingsDeps) {
  function apply(groups: readonly Group[], patch: GroupRulePatch) {
    const [first, ...others] = groups;
    if (!first) return;
    if (others.length === 0) updateOne(first.groupName, patch, first.groupId);
    else updateMany(groups, patch);
  }

  return {
    setNotifications(groups: readonly Group[], isOn: boolean) {
      const muted = groups.filter(group => findRuleOf(rules(), group)?.mode === 'MUTED');
      if (isOn) apply(muted, {mode: 'NORMAL'});
      else apply(groups, {mode: 'MUTED'});
    },
    setVip: (groups: readonly Group[], isOn: boolean) => apply(groups, {mode: isOn ? 'VIP' : 'NORMAL'}),
    /** One group at a time the driver pins three at most, and is told so. */
    setPinned: (groups: readonly Group[], pinned: boolean) => apply(groups, {pinned}),
    setReplyTemplate: (groups: readonly Group[], replyTemplateId: string | null) => apply(groups, {replyTemplateId}),
    setReplyMethod: (groups: readonly Group[], replyMethod: ReplyMethod) =>
      apply(groups, {replyMethod, ...(replyMethod === 'delayed' && {replyDelaySec: 60})}),
  };
}

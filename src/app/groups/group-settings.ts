/*
 * Turns a driver's choice for a list of groups into a rule patch and a toast. Most setters build
 * the patch, hand it to `apply`, which picks between `updateOne` and `updateMany`, and then word
 * the toast; pinning leaves the words to the callback. Nothing is stored here: rules are read
 * through `rules()` at the moment of the call.
 */
import {REPLY_METHODS, type ReplyMethod} from '../../model/chat/reply-methods';
import {findRuleOf, type GroupRule, type GroupRulePatch} from '../../store/group-rules';
import type {Outside} from '../outside';
import type {Group} from './known-groups';

interface SettingsDeps {
  toast: Outside['toast'];
  rules: () => readonly GroupRule[];
  updateOne(groupName: string, patch: GroupRulePatch, groupId?: string): void;
  updateMany(groups: readonly Group[], patch: GroupRulePatch): void;
}

/** The switches of the settings, each for one group or for several at once. */
export function createGroupSettings({toast, rules, updateOne, updateMany}: SettingsDeps) {
  // One group takes the path of `updateOne`, which may refuse the patch or toast by itself;
  // several are written by one `updateMany` call.
  function apply(groups: readonly Group[], patch: GroupRulePatch) {
    const [first, ...others] = groups;
    if (!first) return;
    if (others.length === 0) updateOne(first.groupName, patch, first.groupId);
    else updateMany(groups, patch);
  }

  /** With its name, or their number. */
  const name = (groups: readonly Group[]) =>
    groups.length === 1 ? `nhóm “${groups[0]?.groupName}”` : `${groups.length} nhóm`;

  return {
    setNotifications(groups: readonly Group[], isOn: boolean) {
      if (!isOn) {
        apply(groups, {mode: 'MUTED'});
        toast(`Đã tắt thông báo cho ${name(groups)}.`, 'warning');
        return;
      }
      // Only muted groups go back to NORMAL, so a VIP among them keeps its mode. For one MUTED,
      // one VIP and one NORMAL group the toast counts 1.
      const muted = groups.filter(group => findRuleOf(rules(), group)?.mode === 'MUTED');
      apply(muted, {mode: 'NORMAL'});
      const told = groups.length === 1 ? name(groups) : `${muted.length} nhóm (giữ nguyên nhóm VIP)`;
      toast(`✓ Đã bật thông báo cho ${told}.`, 'success');
    },
    setVip(groups: readonly Group[], isOn: boolean) {
      apply(groups, {mode: isOn ? 'VIP' : 'NORMAL'});
      const called = groups.length === 1 ? `“${groups[0]?.groupName}”` : name(groups);
      if (isOn) toast(`✓ Đã đặt ${called} làm nhóm VIP.`, 'success');
      else toast(`Đã tắt ưu tiên VIP cho ${name(groups)}.`, 'warning');
    },
    /** One group at a time the driver pins three at most, and is told so. */
    setPinned: (groups: readonly Group[], pinned: boolean) => apply(groups, {pinned}),
    setReplyTemplate(groups: readonly Group[], replyTemplateId: string | null) {
      apply(groups, {replyTemplateId});
      toast(
        replyTemplateId ? '✓ Đã áp dụng mẫu trả lời riêng cho nhóm.' : '✓ Đã chuyển về mẫu trả lời mặc định chung.',
        'success',
        3000,
      );
    },
    setReplyMethod(groups: readonly Group[], replyMethod: ReplyMethod) {
      // Spreading `false` adds nothing: only 'delayed' brings a delay of 60 seconds, and other
      // methods leave `replyDelaySec` out of the patch.
      apply(groups, {replyMethod, ...(replyMethod === 'delayed' && {replyDelaySec: 60})});
      const label = REPLY_METHODS.find(({key}) => key === replyMethod)?.label;
      toast(`✓ Đã đặt phương thức trả lời: ${label}.`, 'success', 2600);
    },
  };
}

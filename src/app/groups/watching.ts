import {groupNameWords, isSameGroup} from '../../core/same-group';
import {isGroupListed} from '../../store/group-lists';
import {normalizeSelectedZaloGroupIds} from '../../store/text-lists';
import {confirmLoss} from '../../ui/confirm-loss';
import type {Base} from '../base';
import type {Group} from './known-groups';

/** Which groups the driver hears: his list names each by its id, or by its name where that is all there is. */
export function createWatching(
  {outside: {ask, toast}, saved}: Base,
  watchedGroups: () => readonly Group[],
  unmute: (group: Group) => void,
) {
  const change = (next: (watched: readonly string[]) => readonly string[]) =>
    saved.change(before => {
      const selectedZaloGroupIds = normalizeSelectedZaloGroupIds(next(before.selectedZaloGroupIds));
      return {...before, selectedZaloGroupIds};
    });

  const without = (watched: readonly string[], groups: readonly Group[]) => {
    const gone = new Set(groups.flatMap(namesOf).map(groupNameWords));
    const left = watched.filter(name => !gone.has(groupNameWords(name)));
    if (left.length === watched.length) return watched;
    // A name in the list goes for all groups that bear it: the others stay.
    const others = watchedGroups().filter(
      group => !isGroupListed(left, namesOf(group)) && !groups.some(one => isSameGroup(one, group)),
    );
    return [...left, ...others.flatMap(group => namesOf(group).slice(0, 1))];
  };

  return {
    /** Whoever chooses a group that he has muted wants its rides again. */
    toggleWatchedGroup(groupId: string, groupName = '') {
      const group = {groupId, groupName};
      const watched = saved.getState().selectedZaloGroupIds;
      const others = without(watched, [group]);
      const isChosen = others === watched;
      change(() => (isChosen ? [...others, ...namesOf(group).slice(0, 1)] : others));
      if (isChosen) unmute(group);
    },

    watchGroups(groups: readonly Group[]) {
      change(watched => [...watched, ...groups.flatMap(group => namesOf(group).slice(0, 1))]);
      toast(`✓ Đã chọn ${groups.length} nhóm để theo dõi.`, 'success');
    },

    /** Asks first. How the driver treats the groups is kept for the day he watches them again. */
    async unwatchGroups(groups: readonly Group[]): Promise<boolean> {
      const [first, ...others] = groups;
      if (!first) return false;
      const one = others.length === 0;
      const [many, name] = [`${groups.length} nhóm`, `nhóm “${first.groupName}”`];
      const isSure = await confirmLoss(ask, {
        title: 'Bỏ chọn nhóm?',
        message: one
          ? `Bỏ chọn ${name}? Nhóm sẽ ẩn khỏi Hộp thư và tạm ngừng canh cuốc.`
          : `Bỏ chọn ${many} đã chọn? Các nhóm này sẽ ẩn khỏi Hộp thư và tạm ngừng canh cuốc.`,
        lose: one ? 'Bỏ chọn nhóm' : `Bỏ chọn ${many}`,
      });
      if (!isSure) return false;
      change(watched => without(watched, groups));
      toast(one ? `Đã bỏ chọn ${name}.` : `Đã bỏ chọn ${many} khỏi danh sách hiển thị.`, 'warning', 3000);
      return true;
    },

    /** Without a list every group, and whatever else stands among the watched ones. */
    async unwatchAll(listed?: readonly Group[]) {
      const groups = listed ?? watchedGroups();
      if (groups.length === 0) return;
      const isSure = await confirmLoss(ask, {
        title: 'Bỏ chọn tất cả nhóm?',
        message: `Bạn sẽ bỏ chọn ${groups.length} nhóm khỏi Hộp thư và tạm ngừng nhận tin cuốc từ các nhóm này.`,
        lose: 'Bỏ chọn hết',
      });
      if (!isSure) return;
      change(watched => (listed ? without(watched, listed) : []));
      toast(`Đã bỏ chọn ${groups.length} nhóm.`, 'warning');
    },
  };
}

const namesOf = ({groupId = '', groupName}: Group) => [groupId, groupName].map(name => name.trim()).filter(Boolean);

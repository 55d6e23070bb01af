/*
 * Works out which groups are listed, in which order, and what stands under each name.
 * `createSteadyRows` wraps `listGroupRows` and remembers its last answer, so facts are read only
 * when a real listing is due. `indexLastMessages` builds a map of times in the shape that the
 * ordering looks up, by id and by name key.
 */
import {nameKey} from '../../base/name-key';
import {foldSearchText} from '../../core/text/ride-text';
import type {ChatGroup} from '../../model/chat/group-settings';
import {describeReplyTemplateLabel} from '../../ride/smart-reply';
import type {LiveChatMessage} from '../../store/chat-message';
import {isGroupListed} from '../../store/group-lists';
import type {GroupRule} from '../../store/group-rules';
import type {GroupsProps} from './props';

export type GroupFilter = 'ALL' | 'WATCHED' | 'UNWATCHED' | 'VIP';

export interface GroupSearch {
  groupSearch: string;
  groupFilter: GroupFilter;
}

/** What decides which groups are listed, and in which order. */
interface GroupFacts {
  isWatched(group: ChatGroup): boolean;
  findRule(group: ChatGroup): GroupRule | null;
  lastMessageTimes: ReadonlyMap<string, number>;
}

/** Watched groups first, then pinned and VIP ones, then those where somebody wrote last. */
export function listGroupRows<G extends ChatGroup>(
  groups: readonly G[],
  {groupSearch, groupFilter}: GroupSearch,
  facts: GroupFacts,
): G[] {
  const wanted = foldSearchText(groupSearch);
  const rows = groups
    .filter(({groupName}) => wanted === '' || foldSearchText(groupName).includes(wanted))
    .map((group, place) => {
      const rule = facts.findRule(group);
      const isOn = facts.isWatched(group);
      const isVip = rule?.mode === 'VIP';
      const times = facts.lastMessageTimes;
      // The id is tried before the name, and a group without a time counts as 0.
      const lastMs = times.get(group.groupId ?? '') ?? times.get(nameKey(group.groupName)) ?? 0;
      // Ranks run from the weightiest to the least, with true as 1 and false as 0. A group that is
      // watched, pinned and third in the list gets [1, 1, 0, 0, -2], and a watched VIP group
      // behind it [1, 0, 1, 0, -3]; they first differ at the pin, so the pinned one goes first.
      // The negated place lets earlier groups win a tie.
      return {group, isOn, isVip, ranks: [isOn, rule?.pinned === true, isVip, lastMs, -place].map(Number)};
    })
    .filter(({isOn, isVip}) => FILTERS[groupFilter](isOn, isVip));
  rows.sort((one, other) => {
    const at = one.ranks.findIndex((rank, index) => rank !== other.ranks[index]);
    return (other.ranks[at] ?? 0) - (one.ranks[at] ?? 0);
  });
  return rows.map(({group}) => group);
}

/**
 * VIP ignores the tick, so it also lists VIP groups that are not watched.
 */
const FILTERS: Record<GroupFilter, (isOn: boolean, isVip: boolean) => boolean> = {
  ALL: () => true,
  WATCHED: isOn => isOn,
  UNWATCHED: isOn => !isOn,
  VIP: (_, isVip) => isVip,
};

/**
 * An empty id falls back to the name just as a missing one does.
 */
export const keyOfGroup = ({groupId, groupName}: ChatGroup) => groupId || groupName;

/**
 * Rows that stay where they are while the driver ticks them, whatever he changes and whoever writes: they are listed
 * anew only when he searches, or when groups come or go.
 */
export function createSteadyRows() {
  let last: {groups: readonly ChatGroup[]; search: GroupSearch; rows: readonly ChatGroup[]} | undefined;

  return (groups: readonly ChatGroup[], search: GroupSearch, readFacts: () => GroupFacts): readonly ChatGroup[] => {
    const isSameSearch =
      last?.search.groupSearch === search.groupSearch && last.search.groupFilter === search.groupFilter;
    // The same array comes back, not an equal copy, and no facts are read.
    if (last && isSameSearch && last.groups === groups) return last.rows;
    const known = new Map(groups.map(group => [keyOfGroup(group), group]));
    const isSteady =
      isSameSearch && last?.groups.length === known.size && last.groups.every(group => known.has(keyOfGroup(group)));
    // Steady rows keep their old order but take the new objects, so a renamed group shows its new
    // name in its old place. A group unticked under WATCHED therefore stays until the next fresh
    // listing.
    const rows =
      last && isSteady
        ? last.rows.flatMap(group => known.get(keyOfGroup(group)) ?? [])
        : listGroupRows([...known.values()], search, readFacts());
    last = {groups, search, rows};
    return rows;
  };
}

/** When somebody last wrote in each group, by its id and by its name in small letters. */
export function indexLastMessages(messages: readonly LiveChatMessage[]): ReadonlyMap<string, number> {
  const times = new Map<string, number>();
  for (const {threadId, groupName, timestampMs} of messages) {
    for (const key of [threadId, nameKey(groupName)]) {
      // The latest time wins in whatever order messages come: 200 and then 100 leaves 200.
      if (timestampMs > (times.get(key) ?? 0)) times.set(key, timestampMs);
    }
  }
  return times;
}

export const isGroupWatched = (selectedGroupIds: readonly string[], {groupId = '', groupName}: ChatGroup) =>
  isGroupListed(selectedGroupIds, [groupId, groupName]);

type Templates = Pick<GroupsProps, 'customReplyTemplates' | 'defaultReplyText' | 'defaultReplyTemplateId'>;

/** The line under a group's name. */
export function describeGroupStatus(isOn: boolean, rule: GroupRule | null, templates: Templates): string {
  // The first case that holds decides, so a pinned VIP group without a template reads as pinned.
  if (!isOn) return 'Chưa chọn hiển thị';
  if (rule?.mode === 'MUTED') return 'Đã chọn · Tắt thông báo';
  if (rule?.replyTemplateId) return `Đang theo dõi · ${describeTemplate(rule.replyTemplateId, templates)}`;
  if (rule?.pinned) return 'Đã ghim · Đang theo dõi';
  return rule?.mode === 'VIP' ? 'Ưu tiên VIP · Đang theo dõi' : 'Đang hiển thị & theo dõi';
}

export const describeTemplate = (templateId: string | null, templates: Templates): string =>
  describeReplyTemplateLabel(
    templateId,
    templates.customReplyTemplates,
    templates.defaultReplyText,
    'group',
    templates.defaultReplyTemplateId,
  );

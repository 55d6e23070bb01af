/*
 * Joins what is known about messenger groups from several sources and derives lists and lookup
 * tables from it. Merging yields one list of groups, which the other functions read together with
 * the driver's rules to build choices, counts, id and avatar indexes and broadcast targets. An id
 * identifies a group best; a folded name stands in where no id is known. The functions keep no
 * state and leave their inputs unchanged.
 */
import {compareNames} from '../../base/compare-names';
import {nameKey} from '../../base/name-key';
import {normalizeGroupName} from '../../core/filters/offer-fingerprint';
import {type GroupKey, groupNameWords, isSameGroup} from '../../core/same-group';
import {isGroupNamedIn} from '../../store/group-lists';
import {findOwnRule, findRuleOf, type GroupRule} from '../../store/group-rules';
import type {DiscoveredGroup} from '../../zalo/phone/native-bridge';

export type {DiscoveredGroup};

/** Adds what was found out about the groups. The messenger's web page knows some of them by name only. */
export function mergeDiscoveredGroups(
  known: readonly DiscoveredGroup[],
  found: readonly DiscoveredGroup[],
): DiscoveredGroup[] {
  // Insertion order becomes the order of the result, and setting an existing key again keeps its
  // place.
  const groups = new Map(known.map(group => [keyOf(group), group]));
  for (const group of found) {
    const nameOnly = keyOf({groupName: group.groupName});
    // With an id, only an entry stored by name alone may be taken over, so two groups of the same
    // name with different ids stay apart. Without an id, any entry that counts as the same group
    // will do, and its id is kept.
    const before =
      groups.get(keyOf(group)) ??
      (group.groupId ? groups.get(nameOnly) : [...groups.values()].find(other => isSameGroup(other, group)));
    const merged = mergeGroup(group, before);
    // Removes the entry stored by name once the id is known; otherwise the group would be listed
    // twice.
    if (merged.groupId) groups.delete(nameOnly);
    groups.set(keyOf(merged), merged);
  }
  return [...groups.values()];
}

/**
 * The prefixes keep a group named '2' from colliding with the group whose id is 2.
 */
const keyOf = ({groupId, groupName}: DiscoveredGroup) =>
  groupId ? `id:${groupId}` : `name:${groupNameWords(groupName)}`;

/**
 * New values win, but an empty name, preview or avatar does not erase an old one. A memberCount of
 * 0 does replace the old number, since the default applies to undefined only. Once unread is true,
 * merging cannot clear it.
 */
function mergeGroup(group: DiscoveredGroup, before?: DiscoveredGroup): DiscoveredGroup {
  const {groupId = before?.groupId, memberCount = before?.memberCount} = group;
  const avatarUrl = group.avatarUrl || before?.avatarUrl;
  return {
    ...(groupId && {groupId}),
    groupName: group.groupName || before?.groupName || groupId || '',
    preview: group.preview || before?.preview || '',
    unread: Boolean(group.unread || before?.unread),
    ...(memberCount !== undefined && {memberCount}),
    ...(avatarUrl && {avatarUrl}),
  };
}

export interface GroupOption {
  /**
   * The group's name where it has no id, so such a group can still be chosen.
   */
  id: string;
  name: string;
}

/** The groups that the driver can choose, by name. */
export function listGroupOptions(known: readonly DiscoveredGroup[]): GroupOption[] {
  const options = new Map<string, GroupOption>();
  for (const {groupId, groupName} of known) {
    const [id, name] = [(groupId || groupName).trim(), (groupName || groupId || '').trim()];
    // The first entry for an id wins; one with neither id nor name is left out.
    if (id && name && !options.has(id)) options.set(id, {id, name});
  }
  return [...options.values()].sort((one, other) => compareNames(one.name, other.name));
}

/** How many groups bring no rides. */
export const countSilenced = (
  groups: readonly DiscoveredGroup[],
  rules: readonly GroupRule[],
  blockedNames: readonly string[],
): number =>
  groups.filter(
    group => findRuleOf(rules, group)?.mode === 'MUTED' || isGroupNamedIn(blockedNames, {groupId: '', ...group}),
  ).length;

/** The ids under which a group is known, by its folded name: in doubt a watched group is heard. */
export function indexGroupIds(
  rules: readonly GroupRule[],
  discovered: readonly DiscoveredGroup[],
  remembered: readonly GroupKey[],
): ReadonlyMap<string, readonly string[]> {
  const ids = new Map<string, string[]>();
  for (const {groupId, groupName} of [...rules, ...discovered, ...remembered]) {
    const [id, name] = [groupId?.trim(), normalizeGroupName(groupName)];
    // Groups that share a folded name collect all their ids: two called 'Xe ghép' with ids 2001
    // and 2002 give both under one key. For a new name the Set starts empty, and it drops ids that
    // several sources repeat.
    if (id && name) ids.set(name, [...new Set(ids.get(name)).add(id)]);
  }
  return ids;
}

interface GroupAvatars {
  byId: ReadonlyMap<string, string>;
  /** The names in small letters. */
  byName: ReadonlyMap<string, string>;
}

/**
 * Builds both tables in one pass, and the first usable picture wins. Names need not be unique, so
 * a lookup by name may give the picture of another group with that name; the id is the surer key.
 */
export function indexGroupAvatars(discovered: readonly DiscoveredGroup[]): GroupAvatars {
  const [byId, byName] = [new Map<string, string>(), new Map<string, string>()];
  for (const {groupId, groupName, avatarUrl = ''} of discovered) {
    const address = avatarUrl.trim();
    // Skips a missing picture and any address that does not begin with http: or https:.
    if (!/^https?:/i.test(address)) continue;
    const [id, name] = [groupId?.trim(), nameKey(groupName)];
    if (id && !byId.has(id)) byId.set(id, address);
    if (name && !byName.has(name)) byName.set(name, address);
  }
  return {byId, byName};
}

interface BroadcastTarget {
  groupId: string;
  groupName: string;
  isVip: boolean;
  memberCount?: number;
}

/** Where the driver may pass a ride on: VIP groups first, muted ones never. */
export function buildBroadcastGroupList(
  discovered: readonly DiscoveredGroup[],
  rules: readonly GroupRule[],
): BroadcastTarget[] {
  const targets = new Map<string, BroadcastTarget>();
  const latestFirst = [...rules].reverse(); // Of two for one group the last holds.
  // Discovered groups come first, so their name and member count are used; rules then add groups
  // that were not discovered.
  for (const group of [...discovered, ...rules]) {
    const id = group.groupId?.trim();
    // A group without an id cannot become a target, and a repeated id is ignored.
    if (!id || targets.has(id)) continue;
    const rule = findOwnRule(latestFirst, group);
    if (rule?.mode === 'MUTED') continue;
    targets.set(id, {
      groupId: id,
      groupName: group.groupName || id,
      isVip: rule?.mode === 'VIP',
      ...('memberCount' in group && {memberCount: group.memberCount}),
    });
  }
  // Subtracting the flags gives a negative number when only the first is VIP; equal flags give 0,
  // and the names decide.
  return [...targets.values()].sort(
    (one, other) => Number(other.isVip) - Number(one.isVip) || compareNames(one.groupName, other.groupName),
  );
}

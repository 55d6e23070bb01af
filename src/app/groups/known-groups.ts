import {groupNameWords} from '../../core/same-group';
import type {GroupRule} from '../../store/group-rules';
import type {DiscoveredGroup} from './discovered-groups';

/** All that a rule is found by. */
export type Group = Pick<DiscoveredGroup, 'groupId' | 'groupName'>;

/** Every group of the account, and those that only a rule still tells of. */
export function listKnownGroups(
  discovered: readonly DiscoveredGroup[],
  rules: readonly GroupRule[],
): readonly DiscoveredGroup[] {
  const known = new Set(discovered.flatMap(keysOf));
  const groups = [...discovered];
  for (const rule of rules) {
    const keys = keysOf(rule);
    if (keys.some(key => known.has(key))) continue;
    for (const key of keys) known.add(key);
    const {groupId, groupName} = rule;
    groups.push({...(groupId && {groupId}), groupName, preview: '', unread: false});
  }
  return groups;
}

const keysOf = ({groupId, groupName}: Group): string[] => {
  const [id, name] = [groupId?.trim(), groupNameWords(groupName)];
  return [...(id ? [`id:${id}`] : []), ...(name ? [`name:${name}`] : [])];
};

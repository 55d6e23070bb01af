import {pruneMap} from '../base/newest-last';
import {remember} from '../base/remember';
import type {RideSourceMessage} from '../core/ride-source';
import {groupNameWords} from '../core/same-group';
import {matchesGroupKeyword} from './group-rules';

type Group = Pick<RideSourceMessage, 'groupId' | 'groupName'>;

export const isGroupNamedIn = (keywords: readonly string[] | undefined, group: Group): boolean =>
  keywords !== undefined && isNamedIn(keywords, group);

const isNamedIn = keptByGroup((keywords: readonly string[], {groupName}) =>
  keywords.some(keyword => matchesGroupKeyword(groupName, keyword)),
);

/** The driver's lists of groups hold ids and names; a group may have several of both. */
export const isGroupListed = (groups: readonly string[], idsAndNames: readonly string[]): boolean =>
  idsAndNames.some(name => keysOf(groups).has(groupNameWords(name)));

const keysOf = remember(
  new WeakMap<readonly string[], ReadonlySet<string>>(),
  names => new Set(names.map(groupNameWords).filter(key => key !== '')),
);

/** Every message asks the same lists about a few groups, and to look through a list takes longer than all the rest. */
export function keptByGroup<L extends object, T>(ask: (list: L, group: Group) => T) {
  const answersOf = remember(new WeakMap<L, Map<string, {answer: T}>>(), () => new Map());
  return (list: L, {groupId, groupName}: Group): T => {
    const answers = answersOf(list);
    const find = remember(answers, () => ({answer: ask(list, {groupId, groupName})}));
    const {answer} = find(`${groupId.length} ${groupId}${groupName}`);
    pruneMap(answers, MAX_GROUPS);
    return answer;
  };
}

const MAX_GROUPS = 1000;

import {nameKey} from '../base/name-key';
import {pruneMap} from '../base/newest-last';
import {remember} from '../base/remember';
import {foldWords} from './text/ride-text';

/** A chat group as somebody tells of it. Where its id is not known, its name or '' may stand for it. */
export interface GroupKey {
  groupId?: string;
  groupName: string;
}

/**
 * Is it this group? Each channel writes the name in its own way, the messenger's web page without doubled blanks and
 * notifications without pictures: only its words count.
 */
export const isSameGroup = (one: GroupKey, other: GroupKey): boolean => isOneGroup(one, other, groupNameWords);

/**
 * Does the driver's word mean it, the name in his settings of a group? He reads what he has written: case and outer blanks
 * do not count, accents do.
 */
export const isMeant = (word: GroupKey, group: GroupKey): boolean => isOneGroup(word, group, nameKey);

/** Many share a name: it counts only where one of the two does not know the messenger's id. */
function isOneGroup(one: GroupKey, other: GroupKey, fold: (name: string) => string): boolean {
  const [id, otherId] = [one.groupId?.trim() ?? '', other.groupId?.trim() ?? ''];
  if (id && id === otherId) return true;
  const name = fold(one.groupName);
  return name !== '' && name === fold(other.groupName) && !areTwoGroups(id, otherId);
}

/** The messenger tells them apart. */
export const areTwoGroups = (id: string, otherId: string): boolean =>
  id !== otherId && isNumericGroupId(id) && isNumericGroupId(otherId);

/** The messenger's own ids are; channels that do not know them make others up. */
export const isNumericGroupId = (id: string): boolean => /^\d{4,}$/.test(id.trim());

const names = new Map<string, string>();

/** Whole evenings of messages are compared, out of a few groups. Some names are nothing but pictures. */
export const groupNameWords = remember(names, name => {
  pruneMap(names, 999);
  return foldWords(name) || nameKey(name);
});

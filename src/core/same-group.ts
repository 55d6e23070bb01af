import {nameKey} from '../base/name-key';
import {pruneMap} from '../base/newest-last';
import {remember} from '../base/remember';

/** A chat group as somebody tells of it. Where its id is not known, its name or '' may stand for it. */
export interface GroupKey {
  groupId?: string;
  groupName: string;
}

/**
 * Is it this group? Many share a name: it counts only where one of the two does not know the messenger's id. The messenger,
 * its web page and the notifications write it each in their own way, with or without doubled blanks and pictures: only
 * its words count.
 */
export function isSameGroup(one: GroupKey, other: GroupKey): boolean {
  const [id, otherId] = [one.groupId?.trim() ?? '', other.groupId?.trim() ?? ''];
  if (id && id === otherId) return true;
  const name = groupNameWords(one.groupName);
  return name !== '' && name === groupNameWords(other.groupName) && !areTwoGroups(id, otherId);
}

/** The messenger tells them apart. */
export const areTwoGroups = (id: string, otherId: string): boolean =>
  id !== otherId && isNumericGroupId(id) && isNumericGroupId(otherId);

/** The messenger's own ids are; channels that do not know them make others up. */
export const isNumericGroupId = (id: string): boolean => /^\d{4,}$/.test(id.trim());

const names = new Map<string, string>();

/** Accents stay: they tell names apart. Some names are nothing but pictures. */
export const groupNameWords = remember(names, name => {
  pruneMap(names, 1999); // Whole evenings of messages are compared, out of a few groups.
  const words = nameKey(name.normalize('NFC')).replace(/[^\p{L}\p{N}]+/gu, ' ');
  return words.trim() || nameKey(name);
});

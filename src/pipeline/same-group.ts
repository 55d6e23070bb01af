import {nameKey} from '../base/name-key';
import type {RideSourceMessage} from '../core/ride-source';

export type GroupKey = Pick<RideSourceMessage, 'groupId' | 'groupName'>;

/** Is it this group? Many share a name: it counts only where a channel does not know the messenger's id. */
export function isSameGroup(one: GroupKey, other: GroupKey): boolean {
  const [id, otherId] = [one.groupId.trim(), other.groupId.trim()];
  if (id && id === otherId) return true;
  const name = nameKey(one.groupName);
  return !areTwoGroups(id, otherId) && name !== '' && name === nameKey(other.groupName);
}

/** The messenger tells them apart. */
export const areTwoGroups = (id: string, otherId: string): boolean =>
  id !== otherId && isNumericGroupId(id) && isNumericGroupId(otherId);

/** The messenger's own ids are; channels that do not know them make others up. */
export const isNumericGroupId = (id: string): boolean => /^\d{4,}$/.test(id.trim());

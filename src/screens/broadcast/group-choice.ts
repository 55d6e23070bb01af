import {MAX_BROADCAST_ROUNDS, MIN_BROADCAST_REPEAT_SEC} from '../../model/broadcast/broadcast-session';
import type {BroadcastPreset} from '../../store/broadcast-records';
import type {BroadcastTargetGroup} from './props';

type Groups = readonly BroadcastTargetGroup[];
type Ids = readonly string[];

/** Of the chosen ones those that a ride can go to now, each once. */
export function listedIds(ids: Ids, groups: Groups): string[] {
  const known = new Set(groups.map(({groupId}) => groupId));
  return [...new Set(ids)].filter(id => known.has(id));
}

export function findGroups(groups: Groups, search: string): Groups {
  const words = search.trim().toLowerCase();
  return words ? groups.filter(({groupName}) => groupName.toLowerCase().includes(words)) : groups;
}

export const areAllChosen = (chosen: Ids, shown: Groups): boolean =>
  shown.length > 0 && shown.every(({groupId}) => chosen.includes(groupId));

/** All that are shown, or none of them. The others stay as they are. */
export function toggleShown(chosen: Ids, shown: Groups): Ids {
  const ids = shown.map(({groupId}) => groupId);
  return areAllChosen(chosen, shown) ? chosen.filter(id => !ids.includes(id)) : [...new Set([...chosen, ...ids])];
}

const MIN_REPEAT_ROUNDS = 2;

/** How often the ride goes out, as far as this screen offers it. */
export const readSchedule = ({
  repeatIntervalSec,
  maxRounds,
}: Pick<BroadcastPreset, 'repeatIntervalSec' | 'maxRounds'>) => ({
  repeatIntervalSec: Math.max(MIN_BROADCAST_REPEAT_SEC, repeatIntervalSec),
  maxRounds: Math.min(MAX_BROADCAST_ROUNDS, Math.max(MIN_REPEAT_ROUNDS, maxRounds)),
});

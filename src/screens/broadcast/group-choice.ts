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

/** Those that the driver watches for rides: his family's group is none. All, where he watches none of them. */
export function pickRideGroups(shown: Groups, watched: readonly {groupId?: string}[]): Groups {
  const ids = new Set(watched.map(({groupId}) => groupId));
  const found = shown.filter(({groupId}) => ids.has(groupId));
  return found.length > 0 ? found : shown;
}

/** All that are meant, or none of those shown. The others stay as they are. */
export function toggleShown(chosen: Ids, shown: Groups, meant = shown): Ids {
  const ids = (groups: Groups) => groups.map(({groupId}) => groupId);
  return areAllChosen(chosen, meant)
    ? chosen.filter(id => !ids(shown).includes(id))
    : [...new Set([...chosen, ...ids(meant)])];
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

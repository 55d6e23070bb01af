import {pruneMap} from '../../base/newest-last';
import {createWaits} from '../../base/waits';

export type Waiting = ReturnType<typeof createWaiting>;

type Id = string | undefined;

const MAX_TAKEN_IDS = 500;

/** The automatic answers that still wait, and what they must not answer any more. */
export function createWaiting() {
  const waits = createWaits();
  /** The messenger's ids of the offers that another driver has. */
  const takenMessageIds = new Set<string>();
  const abortPendingAutoAcceptForIds = (...ids: Id[]) => waits.callOff(...ids.filter(id => id !== undefined));

  return {
    /** False when any of the ids called it off. */
    wait: (ids: readonly Id[], ms: number) => waits.wait([...ids.filter(id => id !== undefined)], ms),
    abortPendingAutoAcceptForIds,
    abortAllPendingAutoAccepts: waits.callOffAll,

    recordTakenMessageId(id: Id) {
      const taken = id?.trim();
      if (!taken) return;
      takenMessageIds.add(taken);
      pruneMap(takenMessageIds, MAX_TAKEN_IDS);
      abortPendingAutoAcceptForIds(taken);
    },
    isTaken: (...ids: Id[]) => ids.some(id => id !== undefined && takenMessageIds.has(id.trim())),
    forgetTaken: () => takenMessageIds.clear(),
  };
}

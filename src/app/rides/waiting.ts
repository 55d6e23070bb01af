import {pruneMap} from '../../base/newest-last';
import {createWaits} from '../../base/waits';

export type Waiting = ReturnType<typeof createWaiting>;

const MAX_TAKEN_IDS = 500;

/** The automatic answers that still wait, and what they must not answer any more. */
export function createWaiting() {
  const waits = createWaits();
  /** The posts of the offers that another driver has. */
  const takenMessageIds = new Set<string>();
  const abortPendingAutoAcceptForIds = waits.callOff;

  return {
    /** False when any of the ids called it off. */
    wait: waits.wait,
    abortPendingAutoAcceptForIds,
    abortAllPendingAutoAccepts: waits.callOffAll,

    recordTakenMessageId(...ids: string[]) {
      for (const id of ids) takenMessageIds.add(id);
      pruneMap(takenMessageIds, MAX_TAKEN_IDS);
      abortPendingAutoAcceptForIds(...ids);
    },
    /** The offer stands again. */
    forgetTakenMessageId(...ids: string[]) {
      for (const id of ids) takenMessageIds.delete(id);
    },
    isTaken: (ids: readonly string[]) => ids.some(id => takenMessageIds.has(id)),
  };
}

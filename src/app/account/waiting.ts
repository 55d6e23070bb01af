import type {Saved} from '../base/saved';
import {createSaver} from '../base/saver';

export type Waiting = ReturnType<typeof createWaiting>;

const UPLOAD_MS = 15_000;
/** No change waits longer where they don't end, as on an evening full of rides. */
const LATEST_UPLOAD_MS = 5 * 60_000;

/** What the account does not know yet waits for a quiet moment. The phone remembers that over a restart. */
export function createWaiting(saved: Saved, upload: () => void) {
  const {touch, flush, cancel} = createSaver(UPLOAD_MS, upload, LATEST_UPLOAD_MS);
  const setDue = (isBackupDue: boolean) =>
    saved.change(state => (state.isBackupDue === isBackupDue ? state : {...state, isBackupDue}));
  return {
    touch() {
      setDue(true);
      touch();
    },
    flush,
    /** The account is to stay as it is. */
    forget() {
      setDue(false);
      cancel();
    },
    /** Nothing is uploaded until the next start or login. */
    cancel,
  };
}

import {toDriverFriendlyErrorVi} from '../../base/error-texts';
import type {AppState} from '../../store/app-state';
import {importConfigJson} from '../../store/backup-import';
import type {Backup} from '../../store/backup-restore';
import type {AccountTools} from './account-tools';

/** A backup that is damaged or of another kind: it will be no better in a minute. */
export class UnreadableBackup extends Error {}
export const UNREADABLE = 'Bản sao lưu trên tài khoản không đọc được trên máy này.';

export type Restoring = ReturnType<typeof createRestoring>;

/** Brings into the app what comes from the account, which knows it already. */
export function createRestoring({saved, nav, filters, rides}: AccountTools) {
  let isRunning = false;

  /** What changes meanwhile is not the driver's doing. */
  function adopt(change: () => void) {
    isRunning = true;
    try {
      change();
    } finally {
      isRunning = false;
    }
  }

  function put(restored: AppState) {
    adopt(() => saved.change(() => restored));
    rides.rebuildCards();
  }

  return {
    adopt,
    put,
    isAdopting: () => isRunning,
    /** Fails before it has changed anything. */
    restore(settings: unknown, merge: (state: AppState, backup: Backup) => AppState): Backup {
      const before = saved.getState();
      const {backup, restored} = read(() => {
        const backup = importConfigJson(JSON.stringify(settings));
        return {backup, restored: merge(before, backup)};
      });
      put(restored);
      filters.acceptForDriver();
      if (backup.filters.length > 0) nav.hideOnboarding();
      return backup;
    },
  };
}

function read<T>(act: () => T): T {
  try {
    return act();
  } catch (error) {
    throw new UnreadableBackup(
      toDriverFriendlyErrorVi(error, 'Mã sao lưu không đúng định dạng, vui lòng kiểm tra lại.'),
    );
  }
}

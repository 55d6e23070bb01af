import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {errorMessage} from '../../base/attempt';
import {createSaver} from '../base/saver';
import {follow, type Readable, watch} from '../base/watch';
import type {AccountDeps, AccountState, AccountTools} from './account-tools';
import {createAgreement} from './agreement';
import {pickWatched} from './backed-up';
import {createBackup} from './backup';
import {createNotices} from './notices';
import {createRestoring} from './restoring';
import {createSession} from './session';

export type {Announcement} from './notices';

export type Account = ReturnType<typeof createAccount>;

const UPLOAD_MS = 15_000;
/** Where the changes don't end, as on an evening full of rides. */
const LATEST_UPLOAD_MS = 5 * 60_000;

/** The driver's account on the app's own server: with it his filters, rides and settings outlive his phone. */
export function createAccount(deps: AccountDeps) {
  const {outside, saved, life, online, server} = deps;
  const state = createStore<AccountState>(() => ({maintenanceNotice: null, announcement: null}));
  const login = () => (server.token() ? `${server.baseUrl()} ${server.token()}` : '');
  const tools: AccountTools = {...deps, state, login};

  const saver = createSaver(UPLOAD_MS, () => uploadSilently(), LATEST_UPLOAD_MS);
  const restoring = createRestoring(tools);
  const agreement = createAgreement(tools, restoring, saver.touch);
  const {uploadSilently, tryAgain, ...backup} = createBackup(tools, restoring, agreement, saver);
  const {startNotices, refreshNotices, ...notices} = createNotices(tools);

  function begin(current: string) {
    saver.cancel();
    if (!current) return;
    agreement.agree().catch(error => {
      const isRestoreDue = saved.getState().accountRead !== 'all';
      if (isRestoreDue && login() === current && !life.over) outside.toast(errorMessage(error), 'error');
    });
  }

  return {
    state: state as Readable<AccountState>,
    start() {
      startNotices();
      life.add(follow([saved], login, begin));
      life.add(watch(saved, pickWatched, () => login() && !restoring.isAdopting() && saver.touch(), shallow));
      life.add(online.onReturn(tryAgain));
      life.add(saver.cancel);
    },
    /** The app is back in the driver's hand. */
    refresh() {
      refreshNotices();
      tryAgain();
    },
    ...createSession(tools),
    ...backup,
    ...notices,
  };
}

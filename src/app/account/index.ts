import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {errorMessage} from '../../base/attempt';
import {follow, type Readable, watch} from '../base/watch';
import type {AccountDeps, AccountState, AccountTools} from './account-tools';
import {createAgreement} from './agreement';
import {pickWatched} from './backed-up';
import {createBackup} from './backup';
import {createHandover} from './handover';
import {createNotices} from './notices';
import {createRestoring} from './restoring';
import {createSession} from './session';
import {createWaiting} from './waiting';
import {createWhoLinked} from './who-linked';

const CONFIRM_MS = 5 * 60_000;

/** The driver's account on the app's own server: with it his filters, rides and settings outlive his phone. */
export function createAccount(deps: AccountDeps) {
  const {outside, saved, life, online, server, zalo} = deps;
  const state = createStore<AccountState>(() => ({maintenanceNotice: null, announcement: null}));
  const login = () => (server.token() ? `${server.baseUrl()} ${server.token()}` : '');
  const tools: AccountTools = {...deps, state, login};

  const waiting = createWaiting(saved, () => uploadSilently());
  const restoring = createRestoring(tools);
  const handOver = createHandover(tools, restoring);
  const agreement = createAgreement(tools, restoring, handOver, waiting);
  const {uploadSilently, uploadLast, tryAgain, ...backup} = createBackup(
    tools,
    restoring,
    handOver,
    agreement,
    waiting,
  );
  const {startNotices, refreshNotices, ...notices} = createNotices(tools);
  const session = createSession(tools, uploadLast);
  const askWhoLinked = createWhoLinked(tools, session.onLogout);

  function begin(current: string) {
    waiting.cancel();
    if (!current) return;
    agreement.agree().then(
      () => {
        // A new account: the driver has just read that his data is on it.
        if (saved.getState().lastCloudBackupAtMs === null) waiting.flush();
      },
      error => {
        const isRestoreDue = saved.getState().accountRead !== 'all';
        if (isRestoreDue && login() === current && !life.over) outside.toast(errorMessage(error), 'error');
      },
    );
  }

  return {
    state: state as Readable<AccountState>,
    start() {
      startNotices();
      life.add(follow([saved], login, begin));
      life.add(watch(saved, pickWatched, () => login() && !restoring.isAdopting() && waiting.touch(), shallow));
      life.add(online.onReturn(tryAgain));
      life.add(waiting.cancel);
      life.add(
        watch(
          saved,
          ({acceptsAs}) => acceptsAs,
          (now, before) => now && before && void askWhoLinked(before),
        ),
      );
      // The driver may have gone on with another phone: then this one is not to answer in his name.
      life.every(CONFIRM_MS, () => void agreement.confirm());
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && void agreement.confirm()));
    },
    /** The app is back in the driver's hand. */
    refresh() {
      refreshNotices();
      tryAgain();
    },
    ...session,
    ...backup,
    ...notices,
  };
}

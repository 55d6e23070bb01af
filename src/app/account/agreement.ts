import {ERROR_TEXTS} from '../../base/error-texts';
import {nameKey} from '../../base/name-key';
import type {CloudBlockedSender} from '../../server/cloud-records';
import {findOtherDriver, signOut} from '../../store/account-change';
import {type Backup, holdsMore, keepOwn, restoreBackup} from '../../store/backup-restore';
import {type AccountTools, SIGNED_OUT} from './account-tools';
import {isOutdated, madeAtMs} from './backed-up';
import type {Handover} from './handover';
import {type Restoring, UNREADABLE, UnreadableBackup} from './restoring';
import type {Waiting} from './waiting';

export type Agreement = ReturnType<typeof createAgreement>;

const LOGIN_CHANGED = 'Đã dừng vì phiên đăng nhập vừa thay đổi.';

/**
 * A phone uploads nothing until it has read what the account holds. One comparison serves a login; one that failed is
 * made again by the next upload.
 */
export function createAgreement(
  {outside, saved, life, server, groups, login}: AccountTools,
  {restore, adopt}: Restoring,
  handOver: Handover,
  waiting: Waiting,
) {
  let agreement: {login: string; done: Promise<void>} | undefined;
  /** The backup that was read last; null: there was none. Undefined when the app has started since. */
  let found: Backup | null | undefined;

  /** Read once, a backup is not laid over the driver's next changes. */
  function noteRead(backup: Backup | null) {
    found = backup;
    saved.change(state => ({
      ...state,
      accountRead: state.accountRead === 'all' ? 'all' : 'backup',
      lastAccount: null,
      lastCloudBackupAtMs: backup && (madeAtMs(backup) || Date.now()),
    }));
  }

  const doubt = () => {
    agreement = undefined;
  };

  function agree(): Promise<void> {
    const current = login();
    if (!current) return Promise.reject(new Error(SIGNED_OUT));
    if (agreement?.login === current) return agreement.done;
    const own = {login: current, done: compare(current)};
    agreement = own;
    own.done.catch(error => {
      // What cannot be read today cannot be read in 15 seconds.
      if (agreement === own && !(error instanceof UnreadableBackup)) agreement = undefined;
    });
    return own.done;
  }

  function mustBeCurrent(current: string) {
    if (life.over || login() !== current) throw new Error(LOGIN_CHANGED);
  }

  async function confirmLogin(current: string) {
    mustBeCurrent(current);
    const session = await server.cloudClient().checkSession(server.token() ?? '');
    mustBeCurrent(current);
    if (session.revoked) throw endSession();
    if (!session.reachable) throw new Error(ERROR_TEXTS.offline);
  }

  async function compare(current: string) {
    await confirmLogin(current);
    const [client, token] = [server.cloudClient(), server.token() ?? ''];
    const read = () => saved.getState().accountRead;
    const [rules, senders, backup] = await Promise.allSettled([
      client.fetchGroupSettings(token),
      client.fetchBlockedSenders(token),
      read() === 'nothing' ? client.downloadSettings(token) : undefined,
    ]);
    mustBeCurrent(current);
    if (findOtherDriver(saved.getState())) {
      await handOver(Boolean(resultOf(backup)?.settings)); // Until then nothing of this driver's goes beside the last one's things.
      mustBeCurrent(current);
    }

    const failures = [
      () => {
        const answer = resultOf(backup);
        if (answer && read() === 'nothing') noteRead(welcome(answer.settings));
        if (read() === 'unreadable') throw new UnreadableBackup(UNREADABLE);
      },
      () => adopt(() => groups.mergeRules(resultOf(rules))),
      () => {
        if (read() !== 'all') adopt(() => groups.addBlockedSenders(resultOf(senders)));
        else forgetUnblocked(resultOf(senders));
      },
    ].flatMap(failureOf);
    // What may go better next time goes first: until then nothing takes the place of what the account holds.
    if (failures.length > 0) throw failures.find(failure => !(failure instanceof UnreadableBackup)) ?? failures[0];

    // Only now: a second try would take the phone for one that knows the account's blocked senders.
    const isNew = read() !== 'all';
    if (isNew) saved.change(state => ({...state, accountRead: 'all'}));
    const state = saved.getState();
    if (isNew ? !found || holdsMore(state, found) : state.isBackupDue) waiting.touch();
    else if (isNew) saved.change(now => ({...now, ridesSavedAtMs: Date.now()}));
  }

  function endSession(): Error {
    const text = 'Tài khoản vừa đăng nhập trên thiết bị khác — phiên này đã đăng xuất.';
    saved.change(signOut);
    outside.toast(text, 'warning');
    return new Error(text);
  }

  function welcome(settings: unknown): Backup | null {
    if (!settings) return null;
    const {lastCloudBackupAtMs} = saved.getState();
    /** No other phone has sent anything since: what the driver has changed on this one while he was signed out is newer. */
    const isKnown = (found: Backup) => madeAtMs(found) === lastCloudBackupAtMs;
    const backup = restore(settings, (before, found) =>
      isKnown(found) ? before : keepOwn(before, restoreBackup(before, found)),
    );
    if (isKnown(backup)) {
      saved.change(state => ({...state, accountRead: 'all', isBackupDue: isOutdated(backup, state)}));
    } else outside.toast('✓ Đã khôi phục bản sao lưu từ tài khoản về máy.', 'success');
    return backup;
  }

  /** The server may not have heard of it when the driver gave them another chance. */
  function forgetUnblocked(senders: readonly CloudBlockedSender[]) {
    const blocked = new Set(saved.getState().blockedSenders.map(({blockedZaloId}) => nameKey(blockedZaloId)));
    for (const {blockedZaloId} of senders) {
      if (blocked.has(nameKey(blockedZaloId))) continue;
      server
        .cloudClient()
        .unblockSenderOnCloud(server.token() ?? '', blockedZaloId)
        .catch(() => {}); // The next start tries again.
    }
  }

  return {
    agree,
    /** Another phone may have taken the driver's login over since. */
    async confirm() {
      const current = login();
      if (current) await confirmLogin(current).catch(() => {});
    },
    /** The next upload asks first whether the login still counts. */
    doubt,
    /** After a failure: where the login has ended, the driver is led to the next one at once. */
    checkLogin(current: string) {
      doubt();
      confirmLogin(current).catch(() => {});
    },
    noteRead,
  };
}

function resultOf<T>(result: PromiseSettledResult<T>): T {
  if (result.status === 'rejected') throw result.reason;
  return result.value;
}

function failureOf(act: () => void): unknown[] {
  try {
    act();
    return [];
  } catch (error) {
    return [error];
  }
}

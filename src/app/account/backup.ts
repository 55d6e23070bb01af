import {shallow} from 'zustand/vanilla/shallow';
import {exportConfigJson} from '../../store/backup-export';
import {restoreBackup} from '../../store/backup-restore';
import {confirmLoss} from '../../ui/confirm-loss';
import {type AccountTools, SIGNED_OUT} from './account-tools';
import type {Agreement} from './agreement';
import {madeAtMs, pickBackup, pickWatched} from './backed-up';
import type {Handover} from './handover';
import {type Restoring, UNREADABLE, UnreadableBackup} from './restoring';
import {createTurns} from './turns';
import type {Waiting} from './waiting';

/** The driver's backup on its way to his account and back. */
export function createBackup(
  {outside, saved, life, server, login}: AccountTools,
  {restore}: Restoring,
  handOver: Handover,
  {agree, doubt, checkLogin, noteRead}: Agreement,
  waiting: Waiting,
) {
  const inTurn = createTurns(); // Of two uploads the newer one must arrive last.
  let restores = 0;

  const buildBackupJsonString = () => exportConfigJson(pickBackup(saved.getState()));

  const send = (current: string) =>
    inTurn(async () => {
      if (life.over || login() !== current) throw new Error('Đã huỷ sao lưu vì phiên đăng nhập vừa thay đổi.');
      const [sent, backup] = [pickWatched(saved.getState()), JSON.parse(buildBackupJsonString())];
      try {
        await server.cloudClient().uploadSettings(server.token() ?? '', backup);
      } catch (error) {
        checkLogin(current);
        throw error;
      }
      if (login() !== current) return;
      saved.change(state => ({
        ...state,
        lastCloudBackupAtMs: madeAtMs(backup),
        ridesSavedAtMs: madeAtMs(backup),
        accountRead: 'all',
        isBackupDue: !shallow(sent, pickWatched(state)),
      }));
    });

  async function upload() {
    const current = login();
    await agree();
    await send(current);
  }

  async function replaceUnreadable(current: string, error: UnreadableBackup) {
    const isSure = await confirmLoss(outside.ask, {
      title: 'Thay bản sao lưu cũ?',
      message: `${UNREADABLE} Sao lưu ngay sẽ thay nó bằng dữ liệu của máy này.`,
      lose: 'Sao lưu ngay',
    });
    if (!isSure) throw error;
    await send(current);
    doubt();
  }

  return {
    buildBackupJsonString,
    /** Backs up after the driver's changes. He hears of it only where his login has ended. */
    uploadSilently: () => void upload().catch(() => {}),
    /** Makes good what went wrong while the phone had no network. */
    tryAgain: () =>
      void agree().then(
        () => saved.getState().isBackupDue && waiting.touch(),
        () => {},
      ),
    /** Before the driver signs out: afterwards the phone may not. */
    async uploadLast() {
      const {isBackupDue, accountRead, cloudSession} = saved.getState();
      if (!isBackupDue) return;
      const [client, token, backup] = [server.cloudClient(), server.token() ?? '', JSON.parse(buildBackupJsonString())];
      const backedUpAtMs = madeAtMs(backup);
      const isRead = accountRead === 'all'; // Else the account may hold what this phone lacks.
      await inTurn(() => (isRead ? client.uploadSettings(token, backup) : Promise.reject())).then(
        () =>
          saved.change(state => {
            const {lastAccount} = state;
            const isSame = lastAccount?.id === cloudSession?.user.id;
            if (!lastAccount || !isSame) return state;
            return {...state, lastCloudBackupAtMs: backedUpAtMs, lastAccount: {...lastAccount, backedUpAtMs}};
          }),
        () => outside.toast('Đã đăng xuất, nhưng thay đổi mới nhất chưa được sao lưu.', 'warning'),
      );
    },
    /** Says what it did, or fails with a text for the driver. */
    async handleUploadCloudSettings(): Promise<string> {
      const current = login();
      await upload().catch(error => {
        if (error instanceof UnreadableBackup) return replaceUnreadable(current, error);
        throw error;
      });
      return '✓ Đã sao lưu toàn bộ tuyến và cài đặt lên tài khoản!';
    },
    async handleDownloadCloudSettings(): Promise<string> {
      const [current, own] = [login(), ++restores];
      if (!current) throw new Error(SIGNED_OUT);
      waiting.forget(); // What the driver regrets must not take the backup's place.
      const {settings} = await server
        .cloudClient()
        .downloadSettings(server.token() ?? '')
        .catch(error => {
          checkLogin(current);
          throw error;
        });
      await handOver(Boolean(settings));
      if (life.over || own !== restores || login() !== current) {
        return 'Đã huỷ khôi phục vì phiên đăng nhập vừa thay đổi.';
      }
      try {
        const backup = settings ? restore(settings, restoreBackup) : null;
        noteRead(backup);
        waiting.touch(); // The phone may hold more, or an upload on its way may have replaced what was restored.
        return backup
          ? `✓ Đã khôi phục ${backup.filters.length} tuyến và cài đặt thành công!`
          : 'Chưa có bản sao lưu nào trên tài khoản của bạn.';
      } catch (error) {
        saved.change(state => ({...state, accountRead: 'unreadable'}));
        throw error;
      } finally {
        doubt();
      }
    },
  };
}

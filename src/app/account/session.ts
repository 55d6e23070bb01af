import {ERROR_TEXTS} from '../../base/error-texts';
import type {CloudClient, CloudSession} from '../../server/cloud-client';
import {sanitizePersistedCloudSession} from '../../store/cloud-session';
import type {AccountTools} from './account-tools';
import {createTurns} from './turns';

/** The driver's way into his account and out. Whoever signs in fails with a text for him. */
export function createSession({outside: {toast}, saved, server}: AccountTools) {
  const inTurn = createTurns(); // The server knows only the newest login.

  const signIn = (ask: (client: CloudClient, deviceId: string) => Promise<CloudSession>, told: string) =>
    inTurn(async () => {
      const {deviceId} = saved.getState();
      const cloudSession = sanitizePersistedCloudSession(await ask(server.cloudClient(), deviceId));
      if (saved.getState().deviceId !== deviceId) return; // The phone was emptied meanwhile.
      if (!cloudSession) throw new Error(ERROR_TEXTS.unknown);
      saved.change(state => ({...state, cloudSession, lastCloudBackupAtMs: null}));
      toast(told, 'success');
    });

  return {
    onRegister: (phone: string, password: string, displayName: string) =>
      signIn(
        (client, deviceId) => client.register({phone, password, displayName, deviceId}),
        '✓ Đã tạo tài khoản & đồng bộ dữ liệu.',
      ),
    onLogin: (phone: string, password: string) =>
      signIn(
        (client, deviceId) => client.login({phone, password, deviceId}),
        '✓ Đã đăng nhập tài khoản — đang kiểm tra bản sao lưu...',
      ),
    onLogout() {
      saved.change(state => ({...state, cloudSession: null}));
      toast('Đã đăng xuất tài khoản Pelmor.', 'warning');
    },
  };
}

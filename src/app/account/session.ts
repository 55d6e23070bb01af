import {attemptAsync} from '../../base/attempt';
import {ERROR_TEXTS} from '../../base/error-texts';
import type {CloudClient, CloudSession} from '../../server/cloud-client';
import {signIn, signOut} from '../../store/account-change';
import {sanitizePersistedCloudSession} from '../../store/cloud-session';
import {type AccountTools, HAS_SIGNED_OUT} from './account-tools';
import {createTurns} from './turns';

/** The driver's way into his account and out. Whoever signs in fails with a text for him. */
export function createSession({outside: {toast}, saved, server}: AccountTools, uploadLast: () => Promise<void>) {
  const inTurn = createTurns(); // The server knows only the newest login.

  /** The phone was emptied while its driver was signing in. */
  const isEmptied = (deviceId: string) => saved.getState().deviceId !== deviceId;

  function enter(ask: (client: CloudClient, deviceId: string) => Promise<CloudSession>, told: string) {
    const {deviceId} = saved.getState();
    return inTurn(async () => {
      const cloudSession = sanitizePersistedCloudSession(await ask(server.cloudClient(), deviceId));
      if (isEmptied(deviceId)) return;
      if (!cloudSession) throw new Error(ERROR_TEXTS.unknown);
      saved.change(state => signIn(state, cloudSession));
      toast(told, 'success');
    });
  }

  return {
    onRegister: (phone: string, password: string, displayName: string) =>
      enter(async (client, deviceId) => {
        const session = await client.register({phone, password, displayName, deviceId});
        // Nobody knows of this account: the server is to forget the driver, too.
        if (isEmptied(deviceId)) await attemptAsync(() => client.deleteAccount(session.token), false);
        return session;
      }, '✓ Đã tạo tài khoản & đồng bộ dữ liệu.'),
    onLogin: (phone: string, password: string) =>
      enter(
        (client, deviceId) => client.login({phone, password, deviceId}),
        '✓ Đã đăng nhập tài khoản — đang kiểm tra bản sao lưu...',
      ),
    onLogout() {
      const sent = uploadLast();
      void inTurn(() => sent); // Whoever signs in next finds the account up to date, and these rides saved.
      saved.change(signOut);
      toast(HAS_SIGNED_OUT, 'warning');
    },
  };
}

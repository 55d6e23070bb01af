import {formatZaloErrorVi} from '../../base/error-texts';
import type {Connection} from './connection';
import type {Login} from './login';
import type {createQrPanel} from './qr-panel';
import type {createStatus} from './status';
import type {ZaloDeps} from './zalo-state';

interface RefreshDeps extends ZaloDeps {
  connection: Connection;
  login: Login;
  qrPanel: ReturnType<typeof createQrPanel>;
  status: ReturnType<typeof createStatus>['status'];
}

/** What the driver does when he misses messages. */
export function createRefresh({outside: {toast}, state, connection, login, qrPanel, status}: RefreshDeps) {
  async function syncMessagesNow() {
    if (state.getState().isSyncingMessages) return;
    state.setState({isSyncingMessages: true});
    try {
      const told = (await connection.onSyncRecentMessages()).trim();
      toast(told, told.startsWith('✓') ? 'success' : 'warning', 3500);
    } catch (error) {
      toast(formatZaloErrorVi(error) ?? 'Không tải lại được tin nhắn lúc này.', 'error', 3500);
    } finally {
      state.setState({isSyncingMessages: false});
    }
  }

  return {
    syncMessagesNow,
    /** Gets a new code, the newest messages or the login page, whichever the connection needs. */
    onRefreshConnection() {
      if (qrPanel.renewFastCode()) {
        toast('Đang lấy mã QR mới...', 'warning', 2200);
      } else if (status.getState().hasLinkedSession) {
        login.onExtractSession();
        void syncMessagesNow();
      } else {
        login.onReload();
        login.onExtractSession();
        toast('Đang làm mới kết nối Zalo...', 'warning', 2500);
      }
    },
  };
}

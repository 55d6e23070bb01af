/*
 * Lists what can be done with the Zalo connection as a whole: switching it, reloading messages,
 * opening the full web page, managing blocked senders and logging out. `OptionsSheet` shows the
 * rows that fit the present state under a short status. A press goes through `closing`, which
 * shuts the sheet before the action starts. Switching off and logging out then wait for a
 * confirmation before they call their handler.
 */
import {StyleSheet, View} from 'react-native';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {withHaptic} from '../../ui/haptics';
import {ChatIcon, ExternalLinkIcon, LogOutIcon, RefreshIcon, UserIcon} from '../../ui/icons';
import {ListRow, SwitchRow} from '../../ui/list-row';
import {Sheet} from '../../ui/sheet';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {describeConnection, StatusDot} from './connection-status';
import type {MessengerProps} from './props';

/** What the driver can do with his login, whatever state it is in. */
export function OptionsSheet(props: MessengerProps) {
  const {isEnabled, hasLinkedSession, isSyncingMessages, WebPage, blockedSenders, handlers} = props;
  const {watchedGroupCount, knownGroups, lastError} = props;
  const ask = useAsk();
  // Derived from the same props as the rows, so the dot and label can't lag behind them.
  const status = describeConnection(props);

  /** The sheet is gone before anything else opens. */
  const closing = (act: () => void) =>
    withHaptic(() => {
      // The order matters most for the blocked senders: their row opens another sheet, and closing
      // afterwards would take that one away again.
      handlers.closeSheet();
      act();
    });
  // Asked only on the way off; switching on calls the handler directly. The switch draws
  // `isEnabled` and not the value it is handed, so after a no it still stands at on.
  async function switchOff() {
    const isSure = await confirmLoss(ask, {
      title: 'Tắt kết nối Zalo Trực tiếp?',
      message: 'Khi tắt, Pelmor sẽ ngừng nhận tin nhắn nhóm và ngừng canh cuốc từ Zalo cho đến khi bạn bật lại.',
      lose: 'Tắt kết nối',
    });
    // The handler flips the state and takes no target value, so it must be called once and only
    // from the enabled state.
    if (isSure) handlers.onToggleEnabled();
  }
  // Runs after the sheet has closed, and its row is there only while the connection is enabled.
  async function logOut() {
    const isSure = await confirmLoss(ask, {
      title: 'Đăng xuất tài khoản Zalo?',
      message: 'Bạn sẽ cần quét lại mã QR để kết nối lại Zalo trực tiếp.',
      lose: 'Đăng xuất',
    });
    if (isSure) handlers.onLogout();
  }

  // The total is never shown below the watched count: with 5 watched and 3 known so far it reads 5
  // / 5, not 5 / 3. The web page's row needs an enabled connection, a linked session and a
  // `WebPage` to draw, while the switch and the blocked senders are there in every state.
  return (
    <Sheet title="Tuỳ chọn Zalo" closeLabel="Đóng tuỳ chọn Zalo" onClose={handlers.closeSheet}>
      <View style={styles.status}>
        <View style={styles.state}>
          <StatusDot tone={status.tone} />
          <Txt kind="label" lines={1} style={styles.label}>
            {status.label}
          </Txt>
        </View>
        <Txt kind="note" tone="soft" lines={2}>
          Đang theo dõi {watchedGroupCount} / {Math.max(watchedGroupCount, knownGroups.length)} nhóm Zalo
          {lastError && ` • ${lastError}`}
        </Txt>
      </View>
      <SwitchRow
        icon={ChatIcon}
        title="Zalo Trực tiếp"
        line="Nhận tin nhóm và trả lời tự động ngay trong ứng dụng"
        accessibilityLabel="Bật hoặc tắt Zalo Trực tiếp"
        value={isEnabled}
        onValueChange={closing(isEnabled ? () => void switchOff() : handlers.onToggleEnabled)}
      />
      {isEnabled && (
        <ListRow
          icon={RefreshIcon}
          title={isSyncingMessages ? 'Đang tải lại tin nhắn...' : 'Tải lại tin nhắn'}
          line="Làm mới kết nối và tải ngay tin nhắn mới trong nhóm Zalo"
          disabled={isSyncingMessages}
          onPress={closing(handlers.onRefreshConnection)}
        />
      )}
      {isEnabled && hasLinkedSession && WebPage && (
        <ListRow
          icon={ExternalLinkIcon}
          title="Mở giao diện Zalo đầy đủ"
          line="Xem trang Zalo gốc khi cần thao tác nâng cao"
          onPress={closing(() => handlers.showWebPage(true))}
        />
      )}
      <ListRow
        icon={UserIcon}
        title={`Người bị chặn (${blockedSenders.length})`}
        line="Quản lý các tài khoản đã chặn gửi tin rác"
        onPress={closing(() => handlers.openSheet({kind: 'blocked'}))}
      />
      {isEnabled && (
        <View style={styles.apart}>
          <ListRow
            icon={LogOutIcon}
            tone="bad"
            title="Đăng xuất Zalo"
            line="Ngắt liên kết tài khoản Zalo khỏi điện thoại này"
            onPress={closing(() => void logOut())}
          />
        </View>
      )}
    </Sheet>
  );
}

/**
 * No colours of the theme are used here, so a plain style sheet made once is enough.
 */
const styles = StyleSheet.create({
  status: {gap: 2, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.sm},
  state: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  label: {flex: 1},
  apart: {marginTop: SPACE.sm},
});

/*
 * Shows the account sheet: the login form with its submit button in the footer while there is no
 * session, and the view for backup, restore and logout once there is one. The form's state is held
 * above that switch, so it lasts through login and logout for as long as the sheet is mounted.
 * Upload and download both run through useSync, which turns a handler's promise into a busy mark,
 * a toast and a text in the sheet. Restore and logout ask the driver first, while upload starts at
 * once.
 */
import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import type {AppState} from '../../store/app-state';
import {Avatar} from '../../ui/avatar';
import {Button} from '../../ui/button';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticSuccess} from '../../ui/haptics';
import {LogOutIcon, RefreshIcon} from '../../ui/icons';
import {Notice} from '../../ui/notice';
import {Sheet} from '../../ui/sheet';
import {SPACE, useTheme} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {useTransientMessage} from '../../ui/transient-message';
import {Txt} from '../../ui/txt';
import {useBusy} from '../../ui/use-busy';
import {AccountFormFields, SubmitButton, useAccountForm} from './account-form';
import {formatAccountErrorVi, formatBackupTime, sanitizeSyncMessageVi} from './account-texts';

export interface AccountProps {
  /**
   * Decides alone between the form and the signed-in view.
   */
  session: AppState['cloudSession'];
  /**
   * Epoch milliseconds. Null or zero reads as "no backup" once isBackupRead is true.
   */
  lastBackupAtMs: number | null;
  /** Whether the account has told of its backup: else nobody knows whether there is one. */
  isBackupRead: boolean;
  handlers: AccountHandlers;
}

/** Each promise is kept when the app has stored what it did, or fails with a text for the driver. */
export interface AccountHandlers {
  onRegister(phone: string, password: string, displayName: string): Promise<void>;
  onLogin(phone: string, password: string): Promise<void>;
  /**
   * Returns nothing, so the card neither waits for it nor reports a failure.
   */
  onLogout(): void;
  /** Say what they did. */
  onUploadCloud(): Promise<string>;
  onDownloadCloud(): Promise<string>;
}

/** The driver's account in its sheet: the way in, and his backup. */
export function CloudAccountCard({onClose, ...props}: AccountProps & {onClose: () => void}) {
  const {session, handlers} = props;
  // Called with or without a session, so the phone number typed for a login is still in the form
  // after a logout in the same open sheet. SignedIn below is keyed by the token instead: another
  // session mounts it anew, without the busy mark, error or message of the one before.
  const form = useAccountForm(handlers);
  return (
    <Sheet
      title="Tài khoản & Sao lưu"
      onClose={onClose}
      closeLabel="Đóng tài khoản và sao lưu"
      maxWidth={680}
      footer={!session && <SubmitButton form={form} />}
    >
      {session ? (
        <SignedIn key={session.token} {...props} session={session} onLeave={form.forgetPassword} />
      ) : (
        <AccountFormFields form={form} />
      )}
    </Sheet>
  );
}

/**
 * Narrows the session to a present one, so the view can read user without a check. The card
 * renders it only inside the branch where session is truthy.
 */
interface SignedInProps extends AccountProps {
  session: NonNullable<AccountProps['session']>;
  /**
   * Runs on a confirmed logout, ahead of handlers.onLogout.
   */
  onLeave: () => void;
}

function SignedIn({session: {user}, lastBackupAtMs, isBackupRead, handlers, onLeave}: SignedInProps) {
  const {colors} = useTheme();
  const ask = useAsk();
  const {busy, error, message, runSync} = useSync();
  // Undefined has two meanings here, which the view tells apart by isBackupRead: the account has
  // not been read, or it was read and gave no usable time. The clock is taken at render, so "hôm
  // nay" turns into "hôm qua" only when the view renders again.
  const backupTime = isBackupRead ? formatBackupTime(lastBackupAtMs, Date.now()) : undefined;

  // An unknown backup time does not block the restore; the question then speaks of the latest
  // backup instead of naming its time.
  async function handleConfirmRestore() {
    const isSure = await confirmLoss(ask, {
      title: 'Khôi phục bản sao lưu?',
      message: `Khôi phục sẽ ghi đè toàn bộ bộ lọc tuyến, cài đặt và lịch sử hiện tại trên máy bằng bản sao lưu từ tài khoản (${backupTime ?? 'bản sao lưu gần nhất'}). Bạn chắc chắn chứ?`,
      lose: 'Khôi phục ngay',
    });
    // The busy mark starts only after the answer, so a declined question leaves error and message
    // as they were.
    if (isSure) await runSync('download', handlers.onDownloadCloud);
  }

  async function handleConfirmLogout() {
    const isSure = await confirmLoss(ask, {
      title: 'Đăng xuất tài khoản Pelmor?',
      message: 'Bạn vẫn giữ nguyên dữ liệu tuyến và lịch sử trên máy này. Bạn chắc chắn muốn đăng xuất?',
      lose: 'Đăng xuất',
    });
    if (!isSure) return;
    // Empties the password and the form's error before the session goes, because the same sheet
    // shows that form again as soon as session is null.
    onLeave();
    handlers.onLogout();
  }

  return (
    <View style={styles.content}>
      <View style={styles.row}>
        <Avatar name={user.displayName} size={52} whenEmpty="QV" />
        <View style={styles.share}>
          <Txt kind="title" lines={1}>
            {user.displayName}
          </Txt>
          <Txt kind="note" tone="soft" lines={1}>
            {user.phone} · Tự động sao lưu
          </Txt>
        </View>
      </View>
      <View style={styles.row}>
        <RefreshIcon size={18} color={backupTime ? colors.emerald : colors.textMuted} />
        <Txt kind="note" lines={1} style={styles.share}>
          {backupTime ? `Sao lưu gần nhất: ${backupTime}` : isBackupRead ? NO_BACKUP : UNREAD_BACKUP}
        </Txt>
      </View>
      <View style={styles.row}>
        <Button
          look="primary"
          label={busy === 'upload' ? 'Đang sao lưu...' : 'Sao lưu ngay'}
          aria-label="Sao lưu ngay lên tài khoản"
          busy={busy === 'upload'}
          disabled={busy !== null}
          onPress={() => void runSync('upload', handlers.onUploadCloud)}
          style={styles.share}
        />
        <Button
          label={busy === 'download' ? 'Đang khôi phục...' : 'Khôi phục'}
          aria-label="Khôi phục bản sao lưu từ tài khoản"
          busy={busy === 'download'}
          disabled={busy !== null}
          onPress={() => void handleConfirmRestore()}
          style={styles.share}
        />
      </View>
      {!!error && <Notice tone="bad" role="alert" text={error} />}
      {!error && message && (
        <Notice tone="good" text={message.replace(/^✓\s*/, '') /* The strip has one of its own. */} />
      )}
      <Button
        look="plain"
        tone="soft"
        icon={LogOutIcon}
        label="Đăng xuất"
        aria-label="Đăng xuất tài khoản Pelmor"
        disabled={busy !== null}
        onPress={() => void handleConfirmLogout()}
        style={styles.leave}
      />
    </View>
  );
}

/**
 * Two texts, so that an account which could not be read is not reported as one without a backup.
 */
const NO_BACKUP = 'Chưa có bản sao lưu nào';
const UNREAD_BACKUP = 'Chưa đọc được bản sao lưu trên tài khoản';

/** One action at a time. Who has closed the sheet meanwhile still hears how it ended. */
function useSync() {
  const {showToast} = useOverlayToast();
  const {message, showMessage, clearMessage} = useTransientMessage(4500);
  // Holds the name of the running action and not just a flag: the pressed button can show its own
  // progress label while upload, restore and logout are all disabled.
  const [busy, run] = useBusy<'upload' | 'download'>();
  const [error, setError] = useState<string | null>(null);

  // A failure of act is caught inside and told to the driver, which is why the buttons can drop
  // the returned promise with void.
  const runSync = (kind: 'upload' | 'download', act: () => Promise<string>) =>
    run(kind, async () => {
      // The last outcome goes before the new run starts. The view shows message only without an
      // error, so a leftover error would hide the next success.
      setError(null);
      clearMessage();
      try {
        // Reworded once, before use, so that the toast and the strip in the sheet say the same.
        const text = sanitizeSyncMessageVi(await act());
        showToast(text, 'success');
        hapticSuccess();
        showMessage(text);
      } catch (failure) {
        const text = formatAccountErrorVi(failure);
        // Stays in the sheet until the next run clears it.
        setError(text);
        showToast(text, 'error');
      }
    });
  return {busy, error, message, runSync};
}

const styles = StyleSheet.create({
  content: {gap: SPACE.lg, paddingTop: SPACE.sm, paddingHorizontal: SPACE.lg},
  row: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  share: {flex: 1},
  leave: {alignSelf: 'center', marginVertical: 0},
});

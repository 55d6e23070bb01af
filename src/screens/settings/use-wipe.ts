/*
 * Builds the press handler that empties the device: a busy guard comes first, then the question,
 * then the deletion by the caller's handler, and last either the caller's callback or an error
 * toast. Whatever comes after the deletion depends on the screen still being shown.
 */
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {useOverlayToast} from '../../ui/toast';
import {useBusy} from '../../ui/use-busy';
import {useIsShown} from '../../ui/use-is-shown';
import type {SettingsProps} from './props';

/** Asks before it empties the phone, and does it once at a time. */
export function useWipe({isSignedIn, handlers: {onDeleteDeviceData}}: SettingsProps, onDone: () => void) {
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const [, run] = useBusy<'wipe'>();
  const isShown = useIsShown();

  async function handleConfirmDeleteDeviceData() {
    const isSure = await confirmLoss(ask, {
      title: 'Xoá dữ liệu thiết bị?',
      message: isSignedIn ? `${ON_PHONE} ${ON_SERVER}` : ON_PHONE,
      lose: 'Xoá sạch dữ liệu',
    });
    if (!isSure) return;
    try {
      // The deletion may outlast the screen, so the ref is read after the wait: on success and
      // failure alike, a driver who has left gets neither callback nor toast.
      await onDeleteDeviceData();
      if (isShown.current) onDone();
    } catch {
      if (isShown.current) showToast('Không thể xoá dữ liệu lúc này, vui lòng thử lại.', 'error');
    }
  }
  return () => void run('wipe', handleConfirmDeleteDeviceData);
}

const ON_PHONE =
  'Toàn bộ tuyến đã lưu, lịch sử cuốc, tin nhắn nhóm và phiên đăng nhập Zalo trên máy này sẽ bị xoá sạch.';
const ON_SERVER = 'Tài khoản Pelmor và bản sao lưu cũng bị xoá; muốn giữ lại, hãy đăng xuất trước.';

import {useRef} from 'react';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {useOverlayToast} from '../../ui/toast';
import {useIsShown} from '../../ui/use-is-shown';
import type {SettingsProps} from './props';

/** Asks before it empties the phone, and does it once at a time. */
export function useWipe({isSignedIn, handlers: {onDeleteDeviceData}}: SettingsProps, onDone: () => void) {
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const isRunning = useRef(false);
  const isShown = useIsShown();

  return async function handleConfirmDeleteDeviceData() {
    if (isRunning.current) return;
    const isSure = await confirmLoss(ask, {
      title: 'Xoá dữ liệu thiết bị?',
      message: isSignedIn ? `${ON_PHONE} ${ON_SERVER}` : ON_PHONE,
      lose: 'Xoá sạch dữ liệu',
    });
    if (!isSure || isRunning.current) return;
    isRunning.current = true;
    try {
      await onDeleteDeviceData();
      if (isShown.current) onDone();
    } catch {
      if (isShown.current) showToast('Không thể xoá dữ liệu lúc này, vui lòng thử lại.', 'error');
    } finally {
      isRunning.current = false;
    }
  };
}

const ON_PHONE =
  'Toàn bộ tuyến đã lưu, lịch sử cuốc, tin nhắn nhóm và phiên đăng nhập Zalo trên máy này sẽ bị xoá sạch.';
const ON_SERVER = 'Tài khoản Pelmor và bản sao lưu cũng bị xoá; muốn giữ lại, hãy đăng xuất trước.';

import {useEffect, useRef} from 'react';
import {useAsk} from '../../ui/dialog';
import {useOverlayToast} from '../../ui/toast';

/** Asks before it empties the phone, and does it once at a time. */
export function useWipe(onDeleteDeviceData: (() => Promise<void>) | undefined, onDone: () => void) {
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const isRunning = useRef(false);
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  return async function handleConfirmDeleteDeviceData() {
    if (!onDeleteDeviceData || isRunning.current) return;
    const chosen = await ask({
      title: 'Xoá dữ liệu thiết bị?',
      message: 'Toàn bộ tuyến đã lưu, lịch sử cuốc, tin nhắn nhóm và phiên đăng nhập Zalo trên máy này sẽ bị xoá sạch.',
      buttons: [{label: 'Huỷ'}, {label: 'Xoá sạch dữ liệu', look: 'danger'}],
    });
    if (chosen !== 1 || isRunning.current) return;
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

import {requestAndroidPermissionWithRationale} from '../base/permission';
import type {Nav} from '../nav';
import type {Outside} from '../outside';

const PERMISSION = 'android.permission.POST_NOTIFICATIONS';

/** Whether Android shows the app's notifications: without one it soon ends an app that watches in the background. */
export function createNotificationPermission(outside: Outside, nav: Nav, tell: (isGranted: boolean) => void) {
  const {permission, toast} = outside;
  /** Before Android 13 every app may show them. */
  const isAndroid13OrLater = outside.androidVersion >= 33;

  return {
    async refreshPostNotificationsStatus(): Promise<boolean> {
      try {
        const isGranted = !isAndroid13OrLater || (await permission.check(PERMISSION));
        tell(isGranted);
        return isGranted;
      } catch {
        return true;
      }
    },

    async handleRequestPostNotifications(): Promise<boolean> {
      if (!isAndroid13OrLater) {
        tell(true);
        return true;
      }
      const outcome = await requestAndroidPermissionWithRationale(outside, {permission: PERMISSION, ...TEXTS});
      tell(outcome === 'GRANTED');
      if (nav.state.getState().onboardingVisible) return outcome === 'GRANTED'; // It tells the driver itself.
      if (outcome === 'GRANTED') toast('✓ Đã bật quyền hiển thị thông báo canh cuốc.', 'success');
      if (outcome === 'DENIED') {
        toast('Chưa cấp quyền thông báo — bạn có thể bật lại trong Cài đặt ứng dụng.', 'warning');
      }
      return outcome === 'GRANTED';
    },
  };
}

const TEXTS = {
  rationaleTitle: 'Bật thông báo canh cuốc',
  rationaleMessage:
    'Pelmor cần quyền Thông báo để giữ máy canh cuốc ổn định và đọc loa tiếng Việt ngay cả khi bạn tắt màn hình. Bấm Tiếp tục rồi chọn Cho phép ở màn hình sau.',
  deniedTitle: 'Quyền Thông báo đang bị tắt',
  deniedMessage:
    'Bạn đã từ chối quyền Thông báo trước đó nên máy không hiện hộp thoại hỏi lại. Hãy mở Cài đặt ứng dụng → Thông báo để bật lại cho Pelmor.',
};

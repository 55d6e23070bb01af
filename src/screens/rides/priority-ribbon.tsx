/*
 * Chooses at most one notice from the state of the app and draws it. The choice is a chain of
 * early returns, so the order of the checks is the order of importance: a private message beats
 * everything, and a missing Vietnamese voice comes last. Each notice carries the handlers that
 * answer it, and nothing is remembered here, so a notice goes away only when the props change.
 */
import {isPauseActive} from '../../store/driver-settings';
import {Notice, type NoticeProps} from '../../ui/notice';
import {PauseCountdownText} from './pause-countdown-text';
import type {RidesProps} from './props';

type PriorityRibbonProps = Pick<
  RidesProps,
  | 'recentDmAlert'
  | 'postNotificationsGranted'
  | 'isDeviceOnline'
  | 'isMonitoring'
  | 'zaloDirectConnected'
  | 'zaloDirectReconnecting'
  | 'zaloLoginEnd'
  | 'activeGroupCount'
  | 'pauseUntilMs'
  | 'nowTickMs'
  | 'quietHoursActive'
  | 'focusFullscreen'
  | 'returnTripSuggestion'
  | 'ttsVietnameseAvailable'
  | 'handlers'
>;

/** The one thing that the driver should know now. */
export function PriorityRibbon(props: PriorityRibbonProps) {
  const notice = chooseNotice(props);
  return notice && <Notice {...notice} />;
}

function chooseNotice(props: PriorityRibbonProps): NoticeProps | null {
  const {handlers, recentDmAlert: alert, pauseUntilMs, returnTripSuggestion} = props;
  // Offline or while reconnecting this is false, so the driver is not asked to link anew when
  // waiting may be enough.
  const isUnlinked = props.isDeviceOnline && !props.zaloDirectConnected && !props.zaloDirectReconnecting;
  if (alert) {
    return {
      title: `${alert.senderName}: `,
      text: alert.text,
      actions: [
        {
          label: 'Trả lời',
          'aria-label': `Trả lời tin riêng từ ${alert.senderName}`,
          onPress: () => handlers.onOpenDmAlert(alert.threadId),
        },
      ],
      onClose: handlers.onDismissDmAlert,
      closeLabel: 'Đóng thông báo tin riêng',
    };
  }
  const link = [{label: 'Nối ngay', onPress: handlers.onOpenZaloConnect}];
  // Being unlinked is checked twice. With active groups it is a warning and comes before the
  // notification permission; with none it is a plain hint and comes after it.
  if (isUnlinked && props.activeGroupCount > 0) {
    // The driver has had rides from his groups, and now hears nothing.
    return {tone: 'warning', title: NOT_LINKED, text: props.zaloLoginEnd, actions: link};
  }
  if (!props.postNotificationsGranted) {
    return {
      text: 'Chưa cho phép ứng dụng bật thông báo',
      actions: [{label: 'Bật', onPress: handlers.onRequestPostNotifications}],
    };
  }
  if (isUnlinked) return {text: NOT_LINKED, actions: link};
  // In full screen this is passed over and the checks below go on, so a pause can still be shown
  // while the link is being restored.
  if (props.zaloDirectReconnecting && props.isMonitoring && !props.focusFullscreen) {
    return {tone: 'warning', text: 'Mất kết nối Zalo — đang thử kết nối lại...'};
  }
  // Null means no pause and has to be ruled out first. Whether the pause still runs is judged by
  // the shared tick, while the countdown inside the notice keeps its own clock.
  if (pauseUntilMs !== null && isPauseActive(pauseUntilMs, props.nowTickMs)) {
    return {
      text: <PauseCountdownText pausedUntilMs={pauseUntilMs} prefix="Tạm nghỉ · " />,
      actions: [{label: 'Bật lại', onPress: () => handlers.onSetPauseMinutes(null)}],
    };
  }
  if (props.quietHoursActive) {
    return {
      tone: 'quiet',
      text: 'Giờ nghỉ đêm · Đã tạm im loa',
      actions: [{label: 'Tắt', onPress: handlers.onDisableQuietHours}],
    };
  }
  // Everything below is a suggestion that can wait, so the full screen is spared it. A new notice
  // that must be seen there belongs above this line.
  if (props.focusFullscreen) return null;
  if (returnTripSuggestion) {
    return {
      tone: 'good',
      text: `${returnTripSuggestion.label}?`,
      actions: [{label: 'Bật', onPress: handlers.onAcceptReturnTrip}],
      onClose: handlers.onDismissReturnTrip,
      closeLabel: 'Đóng gợi ý chiều về',
    };
  }
  return props.ttsVietnameseAvailable
    ? null
    : {text: 'Chưa có giọng đọc tiếng Việt', actions: [{label: 'Cài đặt', onPress: handlers.onOpenTtsSettings}]};
}

const NOT_LINKED = 'Chưa liên kết Zalo QR';

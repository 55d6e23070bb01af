/*
 * Draws the head of the rides screen: a dot and a line of text for the state of the watch, and on
 * the right the history, the speaker and the switch for watching. The state is worked out anew
 * from the props on each render and nothing is stored here. If it comes without a label, a running
 * countdown takes the place of the text. Presses go straight to the handlers, and the new state
 * returns through the props.
 */
import {View} from 'react-native';
import {isPauseActive} from '../../store/driver-settings';
import {AppSwitch} from '../../ui/app-switch';
import {IconButton} from '../../ui/button';
import {capCount} from '../../ui/count';
import {withHaptic} from '../../ui/haptics';
import {HistoryIcon, SpeakerIcon, VolumeOffIcon} from '../../ui/icons';
import {TabScreenHeader} from '../../ui/tab-screen-header';
import {RADIUS, type ThemeColors, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {PauseCountdownText} from './pause-countdown-text';
import type {RidesProps} from './props';

/**
 * Just the props that are read here, so a test can render the header without building those of the
 * whole screen. What a new feature reads must be added to this list.
 */
type StatusHeaderProps = Pick<
  RidesProps,
  | 'isMonitoring'
  | 'isDeviceOnline'
  | 'zaloDirectConnected'
  | 'zaloDirectReconnecting'
  | 'pauseUntilMs'
  | 'nowTickMs'
  | 'ttsEnabled'
  | 'dailyStats'
  | 'handlers'
>;

/** Whether rides are being watched, and if not, why. */
export function StatusHeader(props: StatusHeaderProps) {
  const {isMonitoring, pauseUntilMs, ttsEnabled, handlers} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  // The colour is a key of the theme and not a value, so the dot follows the light or dark theme.
  const {color, label} = describeStatus(props);
  // During a pause a fixed sentence stands in for the countdown as the accessible name. The
  // speaker's icon shows how things are now, while its label says what a press will do, so the two
  // look opposite.
  return (
    <TabScreenHeader
      title="Pelmor"
      subtitle={
        <View
          accessible
          role="status"
          aria-live={label ? 'polite' : 'off'} // A clock would never be silent.
          aria-label={label ?? 'Đang tạm nghỉ canh cuốc'}
          style={styles.status}
        >
          <View style={[styles.dot, {backgroundColor: colors[color]}]} />
          <Txt kind="note" tone="soft" lines={1} style={styles.label}>
            {label ?? <PauseCountdownText pausedUntilMs={pauseUntilMs ?? 0} />}
          </Txt>
        </View>
      }
      right={
        <>
          <HistoryButton {...props} />
          <IconButton
            icon={ttsEnabled ? SpeakerIcon : VolumeOffIcon}
            tone={ttsEnabled ? 'plain' : 'quiet'}
            label={ttsEnabled ? 'Tắt loa đọc cuốc' : 'Bật loa đọc cuốc'}
            onPress={withHaptic(handlers.onToggleTts)}
          />
          <AppSwitch
            tone="success"
            accessibilityLabel={isMonitoring ? 'Tắt canh cuốc' : 'Bật canh cuốc'}
            value={isMonitoring}
            onValueChange={handlers.onToggleMonitoring}
          />
        </>
      }
    />
  );
}

/** Without a label the time that is left of the pause is shown. */
function describeStatus(props: StatusHeaderProps): {color: keyof ThemeColors; label?: string} {
  // The order is the priority, and the first match wins. Switched off, offline and paused at once
  // is told as switched off, since nothing else matters until the driver turns watching on.
  if (!props.isMonitoring) return {color: 'textMuted', label: 'Tạm dừng'};
  if (!props.isDeviceOnline) return {color: 'amber', label: 'Mất mạng'};
  // Stands before the connection checks, so a pause shows its countdown even while Zalo is not
  // connected.
  if (isPauseActive(props.pauseUntilMs, props.nowTickMs)) return {color: 'gold'};
  // Connected is asked first, so a reconnecting flag that is still set does not hide a working
  // connection.
  if (props.zaloDirectConnected) return {color: 'emerald', label: 'Đang canh'};
  if (props.zaloDirectReconnecting) return {color: 'amber', label: 'Mất nối Zalo'};
  return {color: 'textMuted', label: 'Chưa nối Zalo'};
}

function HistoryButton({dailyStats: {acceptedToday}, handlers: {onOpenHistory}}: StatusHeaderProps) {
  const open = withHaptic(onOpenHistory);
  // With no ride accepted today the button stays plain, without a zero on it. Otherwise the badge
  // gets the capped count, while the spoken label gives the full number.
  if (acceptedToday === 0) return <IconButton icon={HistoryIcon} label="Mở lịch sử cuốc" onPress={open} />;
  return (
    <IconButton
      icon={HistoryIcon}
      tone="accent"
      count={capCount(acceptedToday)}
      label={`Lịch sử cuốc, hôm nay ${acceptedToday} cuốc`}
      onPress={open}
    />
  );
}

/**
 * The label may shrink, so a long text is cut to its one line and does not push the dot aside.
 */
const useStyles = themed(() => ({
  status: {flexDirection: 'row', alignItems: 'center', gap: 6},
  dot: {width: 7, height: 7, borderRadius: RADIUS.pill},
  label: {flexShrink: 1},
}));

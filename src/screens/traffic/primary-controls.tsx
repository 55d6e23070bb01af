/*
 * A row with one large button to start or stop GPS and small round ones for voice, reports and
 * details. Nothing is remembered here: each button draws what the props say and calls a handler,
 * so start turns into stop only when gpsRunning comes back true. Only a refused permission is told
 * in words.
 */
import {StyleSheet, View} from 'react-native';
import {Button, IconButton} from '../../ui/button';
import {hapticMedium, withHaptic} from '../../ui/haptics';
import {
  AlertTriangleIcon,
  ChevronDownIcon,
  MoreDotsIcon,
  NavigateIcon,
  StopSquareIcon,
  VolumeIcon,
  VolumeOffIcon,
} from '../../ui/icons';
import {SPACE} from '../../ui/theme';
import {useBusy} from '../../ui/use-busy';
import type {DrivingMapProps, FeedbackTone} from './props';

interface PrimaryControlsProps extends DrivingMapProps {
  /**
   * Chooses the smaller round buttons.
   */
  isNarrow: boolean;
  /** Undefined where the details are always there. */
  expanded: boolean | undefined;
  /**
   * Called only where the details can be folded, as the button is missing while expanded is
   * undefined.
   */
  onToggleDetails: () => void;
  onOpenReport: () => void;
  onTold: (text: string, tone: FeedbackTone) => void;
}

/** What a driver needs on the way, under his thumb. */
export function PrimaryControls(props: PrimaryControlsProps) {
  const {isNarrow, gpsRunning, voiceWarningsEnabled, expanded, onToggleDetails, onOpenReport, onTold, handlers} = props;
  // The large button takes the width that remains: three round ones need 156 at 52 each, but 138
  // at 46, which gives it 18 more.
  const round = isNarrow ? styles.smallRound : styles.round;
  const [, run] = useBusy<'ask'>();

  // The tap is felt before the wait for the permission. True needs no notice, since the row itself
  // changes with gpsRunning.
  async function handleRequestLocationAndStart() {
    hapticMedium();
    const isAllowed = await handlers.onRequestLocationAndStart();
    if (!isAllowed) onTold('Vui lòng cấp quyền vị trí để bật dẫn đường & cảnh báo tốc độ.', 'bad');
  }

  return (
    <View style={styles.row}>
      {gpsRunning ? (
        <Button
          big
          haptic={false}
          icon={StopSquareIcon}
          label="Dừng định vị"
          onPress={() => {
            // The button's own haptic is switched off, so this stronger one is not doubled.
            hapticMedium();
            handlers.onStopGps();
          }}
          style={styles.gps}
        />
      ) : (
        <Button
          big
          haptic={false}
          look="primary"
          icon={NavigateIcon}
          label="Bật định vị"
          onPress={() => void run('ask', handleRequestLocationAndStart)}
          style={styles.gps}
        />
      )}
      <IconButton
        icon={voiceWarningsEnabled ? VolumeIcon : VolumeOffIcon}
        tone={voiceWarningsEnabled ? 'accent' : 'quiet'}
        label={voiceWarningsEnabled ? 'Tắt loa cảnh báo' : 'Bật loa cảnh báo'}
        aria-selected={voiceWarningsEnabled}
        onPress={withHaptic(handlers.onToggleVoiceWarnings)}
        style={round}
      />
      <IconButton
        icon={AlertTriangleIcon}
        tone="accent"
        label="Báo điểm cảnh báo"
        onPress={withHaptic(onOpenReport)}
        style={round}
      />
      {expanded !== undefined && (
        <IconButton
          icon={expanded ? ChevronDownIcon : MoreDotsIcon}
          label={expanded ? 'Thu gọn chi tiết' : 'Mở chi tiết bản đồ'}
          aria-expanded={expanded}
          onPress={withHaptic(onToggleDetails)}
          style={round}
        />
      )}
    </View>
  );
}

/**
 * Only gps is flexible; the round buttons keep their size.
 */
const styles = StyleSheet.create({
  row: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  gps: {flex: 1},
  round: {width: 52, height: 52},
  smallRound: {width: 46, height: 46},
});

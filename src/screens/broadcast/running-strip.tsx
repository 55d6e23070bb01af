import {View} from 'react-native';
import type {BroadcastSession} from '../../model/broadcast/broadcast-session';
import {withHaptic} from '../../ui/haptics';
import {Pressable} from '../../ui/pressable';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {Countdown} from './countdown';

interface RunningStripProps {
  session: BroadcastSession;
  onPress: () => void;
}

/** While the driver writes the next ride, the last one is still on its way. */
export function RunningStrip({session: {roundsSent, maxRounds, nextSendAtMs}, onPress}: RunningStripProps) {
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      onPress={withHaptic(onPress)}
      style={({pressed}) => [styles.strip, pressed && styles.pressed]}
    >
      <View aria-hidden style={styles.live} />
      <Txt kind="tag" tone="good" lines={2} style={styles.text}>
        Đang bắn lặp lượt {roundsSent}/{maxRounds}
        {nextSendAtMs !== null && (
          <>
            {' · sau '}
            <Countdown key={nextSendAtMs} nextSendAtMs={nextSendAtMs} />s
          </>
        )}{' '}
        — Chạm xem Đang chuyển
      </Txt>
    </Pressable>
  );
}

const useStyles = themed(colors => ({
  strip: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    marginBottom: SPACE.lg,
    paddingVertical: 4,
    paddingHorizontal: SPACE.lg,
    borderWidth: 1,
    borderColor: colors.emeraldBorder,
    borderRadius: RADIUS.md,
    backgroundColor: colors.emeraldSoft,
  },
  pressed: {opacity: 0.8},
  live: {width: 10, height: 10, borderRadius: RADIUS.pill, backgroundColor: colors.emerald},
  text: {flex: 1},
}));

/*
 * Draws an on/off switch that holds no state of its own: a press reports the opposite of the value
 * it was given, and the thumb moves only when the caller passes the new value back. The theme
 * supplies the colours, and the track takes its coloured ground only while the value is true.
 */
import {type StyleProp, View, type ViewStyle} from 'react-native';
import {hapticLight} from './haptics';
import {Pressable} from './pressable';
import {RADIUS, themed, useTheme} from './theme';

export interface AppSwitchProps {
  value: boolean;
  onValueChange: (value: boolean) => void;
  disabled?: boolean;
  haptic?: boolean;
  tone?: 'gold' | 'success';
  /** The track's colour when on, in place of the tone's. */
  activeColor?: string;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
}

/** Shows the value until the caller changes it. */
export function AppSwitch({
  value,
  onValueChange,
  disabled = false,
  haptic = true,
  tone = 'gold',
  activeColor,
  accessibilityLabel,
  style,
}: AppSwitchProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  // The caller's own colour wins over the tone.
  const on = {backgroundColor: activeColor ?? (tone === 'success' ? colors.emerald : colors.gold)};
  return (
    <Pressable
      role="switch"
      aria-checked={value}
      aria-label={accessibilityLabel}
      disabled={disabled}
      onPress={() => {
        // The vibration comes before the change is reported, so a slow handler does not delay it.
        if (haptic) hapticLight();
        onValueChange(!value);
      }}
      style={({pressed}) => [styles.area, {opacity: disabled ? 0.45 : pressed ? 0.86 : 1}, style]}
    >
      <View style={[styles.track, value && styles.trackOn, value && on]}>
        <View style={[styles.thumb, value && styles.thumbOn]} />
      </View>
    </Pressable>
  );
}

/**
 * The thumb of 24 and the padding of 3 on both sides fill the track's height of 30; aligning to
 * the end moves the thumb across.
 */
const useStyles = themed((colors, isLight) => ({
  area: {minWidth: 52, minHeight: 44, alignItems: 'flex-end', justifyContent: 'center'},
  // The two greys stand out against every ground of their theme, also in the sun.
  track: {
    width: 50,
    height: 30,
    padding: 3,
    borderRadius: RADIUS.pill,
    backgroundColor: isLight ? '#857F75' : '#757068',
  },
  trackOn: {alignItems: 'flex-end'},
  thumb: {width: 24, height: 24, borderRadius: RADIUS.pill, backgroundColor: colors.white},
  thumbOn: {backgroundColor: colors.primaryCtaText},
}));

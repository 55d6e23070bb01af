import {Pressable, type PressableProps, type StyleProp, View, type ViewStyle} from 'react-native';
import {CheckCircleIcon} from './icons';
import {RADIUS, themed, useTheme} from './theme';
import {Txt} from './txt';

interface ChipProps extends Omit<PressableProps, 'children' | 'disabled' | 'style'> {
  label: string;
  chosen?: boolean;
  /** One of several, any of several, or an action. */
  kind?: 'one' | 'many' | 'action';
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A choice in a word or two. The mark keeps its room, so that no neighbour moves under the thumb. */
export function Chip({label, chosen = false, kind = 'one', disabled = false, style, ...rest}: ChipProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const choice = kind !== 'action';
  return (
    <Pressable
      {...rest}
      role={ROLES[kind]}
      {...(choice && {'aria-checked': chosen})}
      disabled={disabled}
      style={({pressed}) => [
        styles.chip,
        chosen && styles.chosen,
        disabled && styles.disabled,
        style,
        pressed && styles.pressed,
      ]}
    >
      {choice && (
        <View style={[styles.mark, chosen && styles.marked]}>
          {chosen && <CheckCircleIcon size={20} color={colors.gold} filled />}
        </View>
      )}
      <Txt kind="tag" tone={disabled ? 'soft' : chosen ? 'accent' : 'plain'} lines={1} style={styles.label}>
        {label}
      </Txt>
    </Pressable>
  );
}

const ROLES = {one: 'radio', many: 'checkbox', action: 'button'} as const;

const useStyles = themed(colors => ({
  chip: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surface,
  },
  chosen: {borderColor: colors.gold, backgroundColor: colors.goldSoft},
  pressed: {backgroundColor: colors.surfacePressed},
  disabled: {borderColor: 'transparent', backgroundColor: colors.surfaceMuted},
  label: {flexShrink: 1},
  mark: {width: 20, height: 20, borderWidth: 1.5, borderColor: colors.textMuted, borderRadius: RADIUS.pill},
  marked: {borderWidth: 0},
}));

import type {ComponentType} from 'react';
import {ActivityIndicator, type StyleProp, type ViewStyle} from 'react-native';
import {hapticLight} from './haptics';
import type {IconProps} from './icons';
import {Pressable, type PressableProps} from './pressable';
import {ink, RADIUS, SPACE, type Tone, themed, useTheme} from './theme';
import {Txt} from './txt';

interface ControlProps extends Omit<PressableProps, 'children' | 'disabled' | 'style'> {
  label: string;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

interface ButtonProps extends ControlProps {
  icon?: ComponentType<IconProps> | undefined;
  /** Primary is the one thing that the driver most likely wants now; done keeps its green when there is nothing left to press. */
  look?: ButtonLook;
  /** Turns a wheel and takes no further tap. */
  busy?: boolean;
  big?: boolean;
  /** For a bubble or a strip. */
  small?: boolean;
  /** Of a plain button's words. */
  tone?: Tone;
  /** False for a handler that vibrates itself. */
  haptic?: boolean;
}

export type ButtonLook = keyof typeof TONES;

/** Answers a tap with a light vibration, so that its handler need not. */
export function Button({
  label,
  icon: Icon,
  look = 'neutral',
  busy = false,
  big = false,
  small = look === 'plain',
  tone: ownTone,
  haptic = true,
  disabled = false,
  onPress,
  style,
  ...rest
}: ButtonProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const isGrey = disabled && look !== 'done';
  const tone = isGrey ? 'soft' : (ownTone ?? TONES[look]);
  const iconSize = small ? 18 : 20;
  return (
    <Pressable
      aria-label={label}
      {...rest}
      role="button"
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={event => {
        if (haptic) hapticLight();
        onPress?.(event);
      }}
      style={({pressed}) => [
        styles.button,
        big && styles.big,
        small && styles.small,
        isGrey && look !== 'plain' ? styles.disabled : styles[look],
        style,
        pressed && styles[`${look}Pressed`],
      ]}
    >
      {busy && <ActivityIndicator aria-hidden size={iconSize} color={ink(tone, colors)} />}
      {Icon && !busy && <Icon size={iconSize} color={ink(tone, colors)} />}
      <Txt
        kind={small ? 'tag' : 'label'}
        tone={tone}
        lines={label.length > SHORT ? 2 : 1}
        adjustsFontSizeToFit
        minimumFontScale={0.86}
        style={styles.label}
      >
        {label}
      </Txt>
    </Pressable>
  );
}

interface IconButtonProps extends ControlProps {
  icon: ComponentType<IconProps>;
  tone?: Tone;
  /** Beside the icon. */
  count?: string | undefined;
  /** Without a ground, for a bar that has no room for one. */
  bare?: boolean;
  look?: 'neutral' | 'primary';
  /** Turns a wheel and takes no further tap. */
  busy?: boolean;
}

/** Its label is only read aloud. */
export function IconButton({
  icon: Icon,
  label,
  look = 'neutral',
  tone = look === 'primary' ? 'onSolid' : 'plain',
  count,
  bare = false,
  busy = false,
  disabled = false,
  style,
  ...rest
}: IconButtonProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const size = look === 'primary' ? 22 : 20;
  const color = ink(disabled ? 'quiet' : tone, colors);
  return (
    <Pressable
      {...rest}
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={disabled || busy}
      style={({pressed}) => [
        styles.round,
        count && styles.pill,
        bare && styles.bare,
        look === 'primary' && styles.main,
        look === 'primary' && !disabled && styles.primary,
        style,
        pressed && styles[`${look}Pressed`],
      ]}
    >
      {busy ? <ActivityIndicator aria-hidden size={size} color={color} /> : <Icon size={size} color={color} />}
      {count && (
        <Txt kind="tag" tone={tone} lines={1}>
          {count}
        </Txt>
      )}
    </Pressable>
  );
}

/** A label that is no longer shrinks before it would need a second line. */
const SHORT = 20;

const TONES = {
  primary: 'onSolid',
  neutral: 'plain',
  accent: 'accent',
  good: 'good',
  done: 'good',
  danger: 'bad',
  plain: 'plain',
} as const;

const useStyles = themed(colors => ({
  button: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.sm,
    paddingHorizontal: SPACE.md,
    paddingVertical: SPACE.xs,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: RADIUS.md,
  },
  big: {minHeight: 52},
  small: {minHeight: 44},
  label: {flexShrink: 1, textAlign: 'center'},
  round: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surfaceElevated,
  },
  pill: {width: 'auto', flexDirection: 'row', gap: 6, paddingHorizontal: SPACE.md},
  bare: {backgroundColor: 'transparent'},
  main: {width: 48, height: 48},
  primary: {backgroundColor: colors.primaryCta},
  primaryPressed: {backgroundColor: colors.primaryCtaPressed},
  neutral: {backgroundColor: colors.surfaceElevated, borderColor: colors.borderStrong},
  neutralPressed: {backgroundColor: colors.surfacePressed},
  accent: {backgroundColor: colors.goldSoft, borderColor: colors.goldBorder},
  accentPressed: {opacity: 0.8},
  good: {backgroundColor: colors.emeraldSoft, borderColor: colors.emeraldBorder},
  goodPressed: {opacity: 0.8},
  done: {backgroundColor: colors.emeraldSoft, borderColor: colors.emeraldBorder},
  donePressed: {opacity: 0.8},
  danger: {backgroundColor: colors.roseSoft, borderColor: colors.roseBorder},
  dangerPressed: {opacity: 0.8},
  // As high as a thumb needs, in a line that is as high as its words.
  plain: {minWidth: 44, marginVertical: -6, paddingHorizontal: SPACE.xs},
  plainPressed: {opacity: 0.6},
  disabled: {backgroundColor: colors.surfaceMuted},
}));

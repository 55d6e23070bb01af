import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {AppSwitch, type AppSwitchProps} from './app-switch';
import {CheckCircleIcon} from './icons';
import {Lead, type LeadIcon} from './lead';
import {Pressable, type PressableProps} from './pressable';
import {SPACE, type Tone, themed, useTheme} from './theme';
import {Txt} from './txt';

interface RowProps {
  icon?: LeadIcon | undefined;
  title: string;
  /** May hold other texts in its own. */
  line?: ReactNode;
}

interface Tones {
  /** Of icon and title: what destroys, or what the driver most likely wants. */
  tone?: 'bad' | 'accent' | undefined;
  lineTone?: Tone | undefined;
}

interface ListRowProps extends RowProps, Tones, Omit<PressableProps, 'children' | 'disabled' | 'style'> {
  /** A value or a mark; a control of its own stands beside the row, not in it. */
  right?: ReactNode;
  /** Of a row that is one of several to choose from. The mark keeps its room, so that no text wraps anew under the thumb. */
  chosen?: boolean;
  disabled?: boolean;
}

/** A row of settings, of a menu or of a list of groups. Without `onPress` it only tells. */
export function ListRow({
  icon,
  title,
  line,
  tone,
  lineTone,
  right,
  chosen,
  disabled = false,
  onPress,
  ...rest
}: ListRowProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const content = (
    <>
      <Words icon={icon} title={title} line={line} tone={tone} lineTone={lineTone} disabled={disabled} />
      {right}
      {chosen !== undefined && (
        <View style={styles.mark}>{chosen && <CheckCircleIcon size={22} color={colors.gold} filled />}</View>
      )}
    </>
  );
  if (!onPress) return <View style={styles.row}>{content}</View>;
  return (
    <Pressable
      {...rest}
      role={chosen === undefined ? 'button' : 'radio'}
      aria-checked={chosen}
      disabled={disabled}
      onPress={onPress}
      style={({pressed}) => [styles.row, chosen && styles.chosen, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  );
}

/** The whole row is the switch, so that a thumb finds it without a look. */
export function SwitchRow({icon, title, line, ...control}: RowProps & Omit<AppSwitchProps, 'style'>) {
  const styles = useStyles();
  return (
    <View style={styles.row}>
      <Words icon={icon} title={title} line={line} />
      <View style={styles.track} />
      <AppSwitch accessibilityLabel={title} {...control} style={styles.whole} />
    </View>
  );
}

function Words({
  icon,
  title,
  line,
  tone,
  lineTone = 'soft',
  disabled = false,
}: RowProps & Tones & {disabled?: boolean}) {
  const styles = useStyles();
  return (
    <>
      {icon && <Lead icon={icon} tone={disabled ? undefined : tone} />}
      <View style={styles.texts}>
        <Txt kind="label" tone={disabled ? 'quiet' : (tone ?? 'plain')} lines={2}>
          {title}
        </Txt>
        {line !== undefined && (
          <Txt kind="note" tone={disabled ? 'quiet' : lineTone} lines={3}>
            {line}
          </Txt>
        )}
      </View>
    </>
  );
}

const useStyles = themed(colors => ({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.md,
    paddingVertical: 10,
    paddingHorizontal: SPACE.lg,
  },
  chosen: {backgroundColor: colors.goldSoft},
  mark: {width: 22},
  pressed: {backgroundColor: colors.surfacePressed},
  texts: {flex: 1, gap: 1},
  track: {width: 50},
  whole: {...StyleSheet.absoluteFill, paddingRight: SPACE.lg},
}));

import type {ReactNode} from 'react';
import {useWindowDimensions, View} from 'react-native';
import {Button, IconButton} from './button';
import {AlertTriangleIcon, CheckCircleIcon, CloseIcon, InfoCircleIcon} from './icons';
import {RADIUS, SPACE, type Tone, themed, useTheme} from './theme';
import {MAX_FONT_SCALE, Txt} from './txt';

export interface NoticeProps {
  tone?: keyof typeof LOOKS;
  /** An alert is read aloud at once, a status when the phone has nothing else to say. */
  role?: 'status' | 'alert';
  /** On a line above the text. */
  title?: string | undefined;
  /** Only a plain text is read aloud when it changes: a clock would never be silent. */
  text: ReactNode;
  actions?: {label: string; 'aria-label'?: string; onPress: () => void}[];
  onClose?: () => void;
  closeLabel?: string;
}

/** A strip at the top of a screen that stays until its reason is gone or the driver closes it. */
export function Notice({
  tone = 'accent',
  role = 'status',
  title,
  text,
  actions = [],
  onClose,
  closeLabel = 'Đóng thông báo',
}: NoticeProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const {hue, Icon} = LOOKS[tone];
  const letterWidth = LETTER_WIDTH * Math.min(useWindowDimensions().fontScale, MAX_FONT_SCALE);
  const letters = actions.length > 0 && typeof text === 'string' ? text.length : 0;
  const flexBasis = ICON_WIDTH + Math.max(MIN_WIDTH, (letters * letterWidth) / LINES_BESIDE);
  return (
    <View style={[styles.strip, {backgroundColor: colors[`${hue}Soft`], borderColor: colors[`${hue}Border`]}]}>
      <View style={[styles.words, {flexBasis}]}>
        <Icon size={20} color={colors[hue]} />
        <View role={role} aria-live={typeof text === 'string' ? LIVE[role] : 'off'} style={styles.text}>
          {!!title && (
            <Txt kind="tag" tone={INKS.get(tone) ?? 'plain'} lines={1}>
              {title}
            </Txt>
          )}
          {!!text && (
            <Txt kind="note" lines={LINES_BESIDE + 1}>
              {text}
            </Txt>
          )}
        </View>
      </View>
      <View style={styles.buttons}>
        {actions.map(action => (
          <Button key={action.label} {...action} style={styles.action} />
        ))}
        {onClose && <IconButton icon={CloseIcon} label={closeLabel} onPress={onClose} style={styles.close} />}
      </View>
    </View>
  );
}

/** A text that needs more, by its letters, gets the whole width, and its buttons stand below. */
const LINES_BESIDE = 3;
const LETTER_WIDTH = 7.2;
const MIN_WIDTH = 112;
const ICON_WIDTH = 36;

const LIVE = {status: 'polite', alert: 'assertive'} as const;

/** For titles that must not be missed. */
const INKS = new Map<NoticeProps['tone'], Tone>([
  ['warning', 'warning'],
  ['bad', 'bad'],
]);

const LOOKS = {
  quiet: {hue: 'sky', Icon: InfoCircleIcon},
  accent: {hue: 'gold', Icon: InfoCircleIcon},
  good: {hue: 'emerald', Icon: CheckCircleIcon},
  warning: {hue: 'amber', Icon: AlertTriangleIcon},
  bad: {hue: 'rose', Icon: AlertTriangleIcon},
} as const;

const useStyles = themed((colors, isLight) => ({
  strip: {
    minHeight: 52,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    justifyContent: 'flex-end',
    rowGap: SPACE.sm,
    padding: 5,
    paddingLeft: SPACE.md,
    borderWidth: 1,
    borderRadius: RADIUS.md,
  },
  words: {flexGrow: 1, flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  text: {flex: 1, paddingVertical: 2, paddingRight: SPACE.sm},
  buttons: {flexDirection: 'row', gap: SPACE.sm},
  action: {
    minHeight: 44,
    paddingHorizontal: SPACE.lg,
    borderColor: 'transparent',
    backgroundColor: isLight ? colors.surface : colors.surfaceMuted,
  },
  close: {backgroundColor: 'transparent'},
}));

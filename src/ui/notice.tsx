import {type ReactNode, useState} from 'react';
import {useWindowDimensions, View} from 'react-native';
import {Button, IconButton} from './button';
import {AlertTriangleIcon, CheckCircleIcon, CloseIcon, InfoCircleIcon} from './icons';
import {RADIUS, SPACE, type Tone, themed, useTheme} from './theme';
import {Txt} from './txt';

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
  const {width, fontScale} = useWindowDimensions();
  const place = `${width} ${fontScale} ${text}`;
  const [crampedAt, setCrampedAt] = useState('');
  const isCramped = crampedAt === place;
  const isBeside = actions.length > 0 && !isCramped;
  return (
    <View style={[styles.strip, {backgroundColor: colors[`${hue}Soft`], borderColor: colors[`${hue}Border`]}]}>
      <Icon size={20} color={colors[hue]} />
      <View
        role={role}
        aria-live={typeof text === 'string' ? LIVE[role] : 'off'}
        style={[styles.text, isCramped && styles.wide]}
      >
        {!!title && (
          <Txt kind="tag" tone={INKS.get(tone) ?? 'plain'} lines={1}>
            {title}
          </Txt>
        )}
        {!!text && (
          <Txt
            kind="note"
            lines={isBeside ? MAX_LINES + 1 : MAX_LINES}
            onTextLayout={({nativeEvent}) => isBeside && nativeEvent.lines.length > MAX_LINES && setCrampedAt(place)}
          >
            {text}
          </Txt>
        )}
      </View>
      {actions.map(action => (
        <Button key={action.label} {...action} style={styles.action} />
      ))}
      {onClose && <IconButton icon={CloseIcon} label={closeLabel} onPress={onClose} style={styles.close} />}
    </View>
  );
}

/** A text that needs more beside its buttons gets the whole width, and they stand below. */
const MAX_LINES = 3;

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
    gap: SPACE.sm,
    padding: 5,
    paddingLeft: SPACE.md,
    borderWidth: 1,
    borderRadius: RADIUS.md,
  },
  text: {flex: 1, minWidth: 120, paddingVertical: 2},
  wide: {minWidth: '80%'}, // Which leaves the buttons the next line.
  action: {
    minHeight: 44,
    paddingHorizontal: SPACE.lg,
    borderColor: 'transparent',
    backgroundColor: isLight ? colors.surface : colors.surfaceMuted,
  },
  close: {marginLeft: 'auto', backgroundColor: 'transparent'}, // At the edge also below a long text.
}));

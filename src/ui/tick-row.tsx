import type {ReactNode} from 'react';
import {View} from 'react-native';
import {Lead, type LeadIcon} from './lead';
import {Pressable, type PressableProps} from './pressable';
import {SPACE, type Tone, themed} from './theme';
import {TickMark} from './tick-mark';
import {Txt} from './txt';

interface TickRowProps extends Omit<PressableProps, 'children' | 'style'> {
  ticked: boolean;
  icon?: LeadIcon | undefined;
  title: string;
  line?: string | undefined;
  lineTone?: Tone | undefined;
  /** Behind the title, such as a star. */
  mark?: ReactNode;
  /** Ends the line below, so that figures stand in a column. */
  count?: ReactNode;
  /** Stands beside what ticks, at the right edge. */
  control?: ReactNode;
}

/** One of many to pick. A tick changes mark and colour alone: a row that grew would move the next one under the thumb. */
export function TickRow({ticked, icon, title, line, lineTone = 'soft', mark, count, control, ...rest}: TickRowProps) {
  const styles = useStyles();
  // There may be hundreds of rows: where nothing stands beside a text, it needs no view around it.
  const hasMark = Boolean(mark);
  const hasCount = Boolean(count);
  const name = (
    <Txt kind="label" tone={ticked ? 'plain' : 'soft'} lines={2} style={hasMark && styles.title}>
      {title}
    </Txt>
  );
  const note = (
    <Txt kind="note" tone={lineTone} lines={1} style={hasCount && styles.note}>
      {line}
    </Txt>
  );
  return (
    <View style={styles.row}>
      <Pressable
        {...rest}
        role="checkbox"
        aria-checked={ticked}
        style={({pressed}) => [styles.target, !control && styles.alone, pressed && styles.pressed]}
      >
        <TickMark ticked={ticked} size={26} />
        {icon && <Lead icon={icon} />}
        <View style={styles.texts}>
          {hasMark ? (
            <View style={styles.head}>
              {name}
              <View style={styles.mark}>{mark}</View>
            </View>
          ) : (
            name
          )}
          {hasCount ? (
            <View style={styles.line}>
              {note}
              {count}
            </View>
          ) : (
            line !== undefined && note
          )}
        </View>
      </Pressable>
      {control}
    </View>
  );
}

const useStyles = themed(colors => ({
  row: {flexDirection: 'row', alignItems: 'center', paddingRight: 2},
  target: {
    flex: 1,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: SPACE.sm,
    paddingLeft: SPACE.md,
    paddingRight: 10,
  },
  alone: {paddingRight: SPACE.lg},
  pressed: {backgroundColor: colors.surfacePressed},
  texts: {flex: 1},
  head: {flexDirection: 'row', gap: SPACE.sm},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  title: {flexShrink: 1},
  mark: {height: 22, justifyContent: 'center'}, // Beside the first of two lines.
  note: {flex: 1},
}));

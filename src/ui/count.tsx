import {View} from 'react-native';
import {RADIUS, themed} from './theme';
import {Txt} from './txt';

interface CountProps {
  value: string | number;
  /** Beside what is not chosen. */
  quiet?: boolean;
}

/** How many there are: unread messages, waiting rides. */
export function Count({value, quiet = false}: CountProps) {
  const styles = useStyles();
  return (
    <View style={[styles.pill, quiet && styles.quiet]}>
      <Txt kind="tag" tone={quiet ? 'soft' : 'accent'} lines={1} style={styles.figure}>
        {value}
      </Txt>
    </View>
  );
}

/** For what has little room. */
export const capCount = (count: number): string => (count > 99 ? '99+' : String(count));

const useStyles = themed(colors => ({
  pill: {
    minWidth: 24,
    alignItems: 'center',
    paddingHorizontal: 7,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  quiet: {backgroundColor: colors.surfaceMuted},
  figure: {fontVariant: ['tabular-nums']},
}));

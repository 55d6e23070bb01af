import type {ReactNode} from 'react';
import {View} from 'react-native';
import {useIsLandscapeWide} from './layout';
import {RADIUS, SPACE, themed} from './theme';

interface WayEndsProps {
  /** The fields of each end; the first begins with its label. */
  from: ReactNode;
  to: ReactNode;
}

/** Where a way begins and where it ends, drawn as on a map. In the car's holder the ends stand side by side. */
export function WayEnds({from, to}: WayEndsProps) {
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  return (
    <View style={isWide && styles.beside}>
      <View style={[styles.end, isWide && styles.share]}>
        <View style={styles.rail}>
          <View style={styles.ring} />
          {!isWide && <View style={styles.line} />}
        </View>
        <View style={[styles.fields, !isWide && styles.apart]}>{from}</View>
      </View>
      <View style={[styles.end, isWide && styles.share]}>
        <View style={styles.rail}>
          <View style={styles.square} />
        </View>
        <View style={styles.fields}>{to}</View>
      </View>
    </View>
  );
}

const useStyles = themed(colors => ({
  beside: {flexDirection: 'row', gap: SPACE.lg},
  share: {flex: 1},
  end: {flexDirection: 'row', gap: SPACE.md},
  rail: {width: 16, alignItems: 'center', gap: 4, paddingTop: 4},
  ring: {width: 14, height: 14, borderWidth: 4, borderColor: colors.gold, borderRadius: RADIUS.pill},
  line: {flex: 1, width: 2, backgroundColor: colors.goldBorder},
  square: {width: 14, height: 14, borderRadius: 4, backgroundColor: colors.gold},
  fields: {flex: 1, gap: SPACE.sm},
  apart: {paddingBottom: SPACE.lg},
}));

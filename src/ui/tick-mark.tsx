import {View} from 'react-native';
import {CheckCircleIcon} from './icons';
import {RADIUS, themed, useTheme} from './theme';

/** A ring that fills when it is ticked. It keeps its room, so that no neighbour moves under the thumb. */
export function TickMark({ticked, size}: {ticked: boolean; size: 20 | 26}) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={[styles.mark, styles[size], ticked && styles.ticked]}>
      {ticked && <CheckCircleIcon size={size} color={colors.gold} filled />}
    </View>
  );
}

const useStyles = themed(colors => ({
  mark: {borderWidth: 1.5, borderColor: colors.textMuted, borderRadius: RADIUS.pill},
  20: {width: 20, height: 20},
  26: {width: 26, height: 26},
  ticked: {borderWidth: 0},
}));

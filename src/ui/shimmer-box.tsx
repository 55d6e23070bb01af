/*
 * Draws a muted box whose opacity swings between 0.4 and 0.85 for as long as it is mounted.
 */
import {useEffect, useState} from 'react';
import {Animated, Easing, type StyleProp, type ViewStyle} from 'react-native';
import {RADIUS, themed} from './theme';

/** Stands where something is being loaded, in its size, and pulses quietly. */
export function ShimmerBox({style}: {style?: StyleProp<ViewStyle>}) {
  const styles = useStyles();
  // The lazy initial state makes one animated value for the component's whole life, so a redraw
  // neither replaces it nor starts the pulse again.
  const [opacity] = useState(() => new Animated.Value(0.4));
  useEffect(() => {
    const fade = (toValue: number) =>
      Animated.timing(opacity, {toValue, duration: 650, easing: Easing.inOut(Easing.ease), useNativeDriver: true});
    const pulse = Animated.loop(Animated.sequence([fade(0.85), fade(0.4)]));
    pulse.start();
    return () => pulse.stop();
  }, [opacity]);
  return <Animated.View aria-hidden style={[styles.box, style, {opacity}]} />;
}

const useStyles = themed(colors => ({
  box: {borderRadius: RADIUS.sm, backgroundColor: colors.surfaceMuted},
}));

import {type ReactNode, useLayoutEffect, useRef, useState} from 'react';
import {Animated, PanResponder, type StyleProp, type ViewStyle} from 'react-native';

interface Swipe {
  enabled: boolean;
  onSwipeReply: () => void;
}

interface SwipeableChatBubbleProps extends Swipe {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A swipe to the right answers what stands in it. */
export function SwipeableChatBubble({enabled, onSwipeReply, style, children}: SwipeableChatBubbleProps) {
  const latest = useRef<Swipe>({enabled, onSwipeReply});
  useLayoutEffect(() => {
    latest.current = {enabled, onSwipeReply};
  });
  const [{offset, panHandlers}] = useState(() => createSwipe(() => latest.current));
  return (
    <Animated.View {...panHandlers} style={[style, {transform: [{translateX: offset}]}]}>
      {children}
    </Animated.View>
  );
}

/** Made once for each bubble: it asks for the newest props whenever the finger moves. */
function createSwipe(latest: () => Swipe) {
  const offset = new Animated.Value(0);
  const springBack = () =>
    Animated.spring(offset, {toValue: 0, speed: 28, bounciness: 4, useNativeDriver: true}).start();
  const {panHandlers} = PanResponder.create({
    onMoveShouldSetPanResponder: (_, {dx, dy}) => latest().enabled && dx > 14 && isSideways(dx, dy),
    onPanResponderMove: (_, {dx}) => offset.setValue(Math.min(56, Math.max(0, 0.45 * dx))),
    onPanResponderRelease(_, {dx, dy}) {
      springBack();
      const {enabled, onSwipeReply} = latest();
      if (enabled && dx > 75 && isSideways(dx, dy)) onSwipeReply();
    },
    onPanResponderTerminate: springBack,
  });
  return {offset, panHandlers};
}

const isSideways = (dx: number, dy: number) => Math.abs(dx) > 2 * Math.abs(dy);

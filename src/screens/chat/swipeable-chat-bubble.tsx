import type {ReactNode} from 'react';
import {Animated, type StyleProp, type ViewStyle} from 'react-native';
import {useSwipe} from '../../ui/use-swipe';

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
  const {offset, panHandlers} = useSwipe({enabled, onSwipeReply}, createSwipe);
  return (
    <Animated.View {...panHandlers} style={[style, {transform: [{translateX: offset}]}]}>
      {children}
    </Animated.View>
  );
}

function createSwipe(latest: () => Swipe) {
  const offset = new Animated.Value(0);
  return {
    offset,
    starts: (dx: number) => latest().enabled && dx > 14,
    moves: (dx: number) => offset.setValue(Math.min(56, Math.max(0, 0.45 * dx))),
    ends(dx: number) {
      Animated.spring(offset, {toValue: 0, speed: 28, bounciness: 4, useNativeDriver: true}).start();
      const {enabled, onSwipeReply} = latest();
      if (enabled && dx > 75) onSwipeReply();
    },
  };
}

/*
 * Wraps a card so that it can be dragged sideways: far enough to the left dismisses it, far enough
 * to the right accepts it. One animated offset drives everything, moving the front and fading in
 * the label behind it. createSwipe holds the thresholds and the animations, and useSwipe connects
 * them to the touch. The callbacks are read at the moment they are needed, so a render during a
 * drag does not leave old ones in use.
 */
import type {ReactNode} from 'react';
import {Animated, Dimensions, type StyleProp, StyleSheet, type ViewStyle} from 'react-native';
import {Card} from '../../ui/card';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useSwipe} from '../../ui/use-swipe';

interface Swipes {
  enabled: boolean;
  onDismiss: () => void;
  /** Without it the card does not move to the right. */
  onAccept?: (() => void) | undefined;
}

interface SwipeDismissibleCardProps extends Swipes {
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** To the left the card goes away, to the right it accepts. What a swipe would do shows behind it. */
export function SwipeDismissibleCard({enabled, onDismiss, onAccept, style, children}: SwipeDismissibleCardProps) {
  const styles = useStyles();
  const {offset, panHandlers} = useSwipe({enabled, onDismiss, onAccept}, createSwipe);
  // Opacity follows the offset: at -24 the dismiss label is at 0.35, at -67 about 0.68, from -110
  // on at 1. Clamping keeps it at 0 on the other side, so the two labels never show together. The
  // input range must ascend, which is why the left one begins with -110.
  const appearing = (inputRange: number[], outputRange: number[]) => ({
    opacity: offset.interpolate({inputRange, outputRange, extrapolate: 'clamp'}),
  });
  return (
    <Card style={style}>
      {enabled && (
        <Animated.View aria-hidden style={[styles.behind, styles.dismiss, appearing([-110, -24, 0], [1, 0.35, 0])]}>
          <Txt kind="tag" tone="bad">
            ← Bỏ qua
          </Txt>
        </Animated.View>
      )}
      {enabled && onAccept && (
        <Animated.View aria-hidden style={[styles.behind, styles.accept, appearing([0, 24, 95], [0, 0.35, 1])]}>
          <Txt kind="tag" tone="accent">
            Nhận chuyến →
          </Txt>
        </Animated.View>
      )}
      <Animated.View {...panHandlers} style={[styles.front, {transform: [{translateX: offset}]}]}>
        {children}
      </Animated.View>
    </Card>
  );
}

function createSwipe(latest: () => Swipes) {
  const offset = new Animated.Value(0);

  // Goes at least 420 to the left, or the window's width if that is more, so the card is wholly
  // out of sight before it is reported as dismissed.
  function slideOut() {
    const toValue = -Math.max(420, Dimensions.get('window').width);
    // finished is false if something stops the animation, such as a new value set on the offset;
    // the ride is then not dismissed.
    Animated.timing(offset, {toValue, duration: 150, useNativeDriver: true}).start(({finished}) => {
      if (!finished) return;
      latest().onDismiss();
      requestAnimationFrame(() => offset.setValue(0)); // For a card that stays. One that goes shall not show again.
    });
  }

  return {
    offset,
    // A drag of 14 or less in either direction is not yet a swipe. To the right it starts only if
    // there is something to accept.
    starts: (dx: number) => latest().enabled && (dx < -14 || (dx > 14 && latest().onAccept !== undefined)),
    // The card stops at 120 to the right, though the finger may go on; to the left it follows
    // without limit.
    moves: (dx: number) => offset.setValue(dx < 0 ? dx : latest().onAccept ? Math.min(dx, 120) : 0),
    // Judged by the finger's way and not by the card's. At -91 it slides out, at -90 it springs
    // back; at 86 it springs back and accepts, since an accepted card is not taken away here.
    // enabled is asked again because it may have changed during the drag.
    ends(dx: number) {
      const {enabled, onAccept} = latest();
      if (enabled && dx < -90) return slideOut();
      Animated.spring(offset, {toValue: 0, bounciness: 5, useNativeDriver: true}).start();
      if (enabled && dx > 85) onAccept?.();
    },
  };
}

/**
 * The front needs its own background, or the labels would show through the card while it is being
 * dragged.
 */
const useStyles = themed(colors => ({
  behind: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    paddingHorizontal: SPACE.md,
    pointerEvents: 'none',
  },
  dismiss: {alignItems: 'flex-end', backgroundColor: colors.roseSoft},
  accept: {alignItems: 'flex-start', backgroundColor: colors.goldSoft},
  front: {backgroundColor: colors.surface},
}));

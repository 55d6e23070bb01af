import {type Ref, useMemo, useState} from 'react';
import {Animated, type ScrollView, type ScrollViewProps, type StyleProp, View, type ViewStyle} from 'react-native';
import {themed, useTheme} from './theme';

interface VisibleScrollViewProps extends ScrollViewProps {
  ref?: Ref<ScrollView>;
  /** Stands in a sheet that is as high as its content. */
  inSheet?: boolean;
  /** Shows the platform's own indicator instead. */
  hideCustomScrollbar?: boolean;
  /** Set by a list that begins at the bottom. */
  inverted?: boolean | null;
  containerStyle?: StyleProp<ViewStyle>;
}

/**
 * A scroll view that always shows how much there is. Scrolling moves the thumb alone and redraws nothing.
 * A tap reaches what it meant while the keyboard is open, instead of only closing the keyboard.
 */
export function VisibleScrollView({
  inSheet = false,
  hideCustomScrollbar = false,
  inverted,
  containerStyle,
  style,
  horizontal,
  onLayout,
  onContentSizeChange,
  onScroll,
  scrollEventThrottle = 16,
  keyboardShouldPersistTaps = 'handled',
  ...rest
}: VisibleScrollViewProps) {
  const {isLight} = useTheme();
  const styles = useStyles();
  const [viewport, setViewport] = useState(0);
  const [content, setContent] = useState(0);
  const [offset] = useState(() => new Animated.Value(0));
  const follow = useMemo(
    () =>
      Animated.event([{nativeEvent: {contentOffset: {y: offset}}}], {
        useNativeDriver: true,
        ...(onScroll && {listener: onScroll}),
      }),
    [offset, onScroll],
  );
  const ownBar = !horizontal && !hideCustomScrollbar;
  const bar = ownBar ? measureBar(viewport, content) : undefined;
  const grows = inSheet ? styles.inSheet : styles.fills;
  return (
    <View style={[grows, containerStyle]}>
      <Animated.ScrollView
        {...rest}
        horizontal={horizontal}
        onLayout={event => {
          const {height} = event.nativeEvent.layout;
          if (height > 0 && Math.abs(height - viewport) > 1) setViewport(height);
          onLayout?.(event);
        }}
        onContentSizeChange={(width, height) => {
          if (Math.abs(height - content) > 1) setContent(height);
          onContentSizeChange?.(width, height);
        }}
        onScroll={follow}
        scrollEventThrottle={scrollEventThrottle}
        keyboardShouldPersistTaps={keyboardShouldPersistTaps}
        showsVerticalScrollIndicator={!ownBar}
        persistentScrollbar={!ownBar}
        indicatorStyle={isLight ? 'black' : 'white'}
        style={[grows, style]}
      />
      {bar && (
        <View style={styles.track}>
          <Animated.View
            style={[
              styles.thumb,
              {
                height: bar.thumb,
                transform: [
                  {
                    translateY: offset.interpolate({
                      inputRange: [0, bar.range],
                      outputRange: inverted ? [bar.travel, 0] : [0, bar.travel],
                      extrapolate: 'clamp',
                    }),
                  },
                ],
              },
            ]}
          />
        </View>
      )}
    </View>
  );
}

/** The thumb's height, and how far it travels while the content scrolls through its range. */
function measureBar(viewport: number, content: number) {
  if (viewport <= 40 || content <= viewport + 6) return undefined;
  const track = Math.max(40, viewport - 16);
  const thumb = Math.max(34, Math.round((track * viewport) / content));
  return {thumb, travel: track - thumb, range: content - viewport};
}

const useStyles = themed((colors, isLight) => ({
  fills: {flex: 1, minHeight: 0},
  inSheet: {flexGrow: 0, flexShrink: 1, minHeight: 0},
  track: {
    position: 'absolute',
    top: 8,
    bottom: 8,
    right: 3,
    width: 4.5,
    borderRadius: 3,
    backgroundColor: isLight ? 'rgba(140, 104, 35, 0.14)' : 'rgba(212, 175, 106, 0.16)',
    pointerEvents: 'none',
  },
  thumb: {borderRadius: 3, backgroundColor: colors.gold, opacity: isLight ? 0.78 : 0.82},
}));

/*
 * Draws a row of options as tabs in a track and raises the one whose key equals `value`. It holds
 * no selection itself: a tap reports the key through `onChange`, and the raised part moves once
 * the caller passes the new value. The styles of track and parts are exported, so other controls
 * can look the same.
 */
import {type StyleProp, View, type ViewStyle} from 'react-native';
import {Count} from './count';
import {Pressable} from './pressable';
import {RADIUS, themed} from './theme';
import {Txt} from './txt';

export interface SegmentedOption<K extends string = string> {
  /**
   * Must be unique among the options, as it also serves as the React key.
   */
  key: K;
  label: string;
  /**
   * Null keeps the equal widths of a control with counts but draws none; undefined says that this
   * option has no count.
   */
  badge?: string | number | null;
  /**
   * Read aloud instead of `label`. The count is then left out of `aria-valuetext`, so this text
   * has to name it where it matters.
   */
  accessibilityLabel?: string;
}

interface SegmentedControlProps<K extends string> {
  options: readonly SegmentedOption<K>[];
  value: K;
  /**
   * Not called for a tap on the segment that is already selected.
   */
  onChange: (key: K) => void;
  style?: StyleProp<ViewStyle>;
}

/**
 * A row of segments, one of them selected. Each is as wide as its words ask for; with counts all are equally wide,
 * so that none moves when a count changes. It gives no vibration itself.
 */
export function SegmentedControl<K extends string>({options, value, onChange, style}: SegmentedControlProps<K>) {
  const styles = useTrackStyles();
  // One option with a badge, even a null one, is enough: all segments then start from a basis of 0
  // and grow alike, so a count that arrives later moves none of them.
  const hasCounts = options.some(({badge}) => badge !== undefined);
  return (
    <View role="tablist" style={[styles.track, style]}>
      {options.map(({key, label, badge, accessibilityLabel}) => {
        const selected = key === value;
        // Null, undefined and blank text become '' and draw no count, while the number 0 becomes
        // '0' and is drawn.
        const count = String(badge ?? '').trim();
        return (
          <Pressable
            key={key}
            role="tab"
            aria-selected={selected}
            aria-label={accessibilityLabel ?? label}
            aria-valuetext={accessibilityLabel ? undefined : count || undefined}
            onPress={() => !selected && onChange(key)}
            style={({pressed}) => [
              styles.part,
              hasCounts && styles.equal,
              selected ? styles.raised : pressed && styles.pressed,
            ]}
          >
            <Txt
              kind={options.length < 3 ? 'label' : 'tag'}
              tone={selected ? 'plain' : 'quiet'}
              lines={2}
              adjustsFontSizeToFit
              minimumFontScale={0.82}
              style={styles.label}
            >
              {label}
            </Txt>
            {count !== '' && <Count value={count} quiet={!selected} />}
          </Pressable>
        );
      })}
    </View>
  );
}

/** The track in which one part is raised. */
export const useTrackStyles = themed((colors, isLight) => ({
  track: {
    flexDirection: 'row',
    gap: 3,
    padding: 3,
    borderRadius: RADIUS.md + 3,
    backgroundColor: colors.surfaceElevated,
  },
  part: {
    flexGrow: 1,
    flexShrink: 1,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: 2,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: RADIUS.md,
  },
  equal: {flexBasis: 0},
  raised: isLight
    ? {backgroundColor: colors.surface, boxShadow: '0 1px 3px rgba(22, 21, 19, 0.14)'}
    : {backgroundColor: colors.surfaceMuted, borderColor: colors.borderStrong},
  pressed: {backgroundColor: colors.surfacePressed},
  label: {flexShrink: 1, textAlign: 'center'},
}));

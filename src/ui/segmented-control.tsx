import {Pressable, type StyleProp, View, type ViewStyle} from 'react-native';
import {RADIUS, themed} from './theme';
import {Txt} from './txt';

export interface SegmentedOption<K extends string = string> {
  key: K;
  label: string;
  badge?: string | number | null;
  accessibilityLabel?: string;
}

interface SegmentedControlProps<K extends string> {
  options: readonly SegmentedOption<K>[];
  value: K;
  onChange: (key: K) => void;
  style?: StyleProp<ViewStyle>;
}

/** A row of equal segments, one of them selected. It gives no vibration itself. */
export function SegmentedControl<K extends string>({options, value, onChange, style}: SegmentedControlProps<K>) {
  const styles = useStyles();
  return (
    <View role="tablist" style={[styles.track, style]}>
      {options.map(({key, label, badge, accessibilityLabel}) => {
        const selected = key === value;
        const count = String(badge ?? '').trim();
        return (
          <Pressable
            key={key}
            role="tab"
            aria-selected={selected}
            aria-label={accessibilityLabel ?? label}
            onPress={() => !selected && onChange(key)}
            style={({pressed}) => [styles.segment, selected ? styles.selected : pressed && styles.pressed]}
          >
            <Txt
              kind={options.length < 3 ? 'label' : 'tag'}
              tone={selected ? 'plain' : 'quiet'}
              lines={1}
              style={styles.label}
            >
              {label}
            </Txt>
            {count !== '' && (
              <View style={[styles.badge, selected && styles.badgeSelected]}>
                <Txt kind="tag" tone={selected ? 'accent' : 'soft'} lines={1} style={styles.count}>
                  {count}
                </Txt>
              </View>
            )}
          </Pressable>
        );
      })}
    </View>
  );
}

const useStyles = themed((colors, isLight) => ({
  track: {
    flexDirection: 'row',
    gap: 3,
    padding: 3,
    borderRadius: RADIUS.md + 3,
    backgroundColor: colors.surfaceElevated,
  },
  segment: {
    flex: 1,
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
  selected: isLight
    ? {backgroundColor: colors.surface, boxShadow: '0 1px 3px rgba(22, 21, 19, 0.14)'}
    : {backgroundColor: colors.surfaceMuted, borderColor: colors.borderStrong},
  pressed: {backgroundColor: colors.surfacePressed},
  label: {flexShrink: 1},
  badge: {
    minWidth: 24,
    alignItems: 'center',
    paddingHorizontal: 7,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surfaceMuted,
  },
  badgeSelected: {backgroundColor: colors.goldSoft},
  count: {fontVariant: ['tabular-nums']},
}));

import {type StyleProp, View, type ViewStyle} from 'react-native';
import {hapticLight} from './haptics';
import {Pressable} from './pressable';
import {useTrackStyles} from './segmented-control';
import {SPACE, themed} from './theme';
import {Txt} from './txt';

interface ChoiceRowProps<K extends string | number> {
  label: string;
  options: readonly {key: K; label: string; accessibilityLabel?: string}[];
  /** Null where several things are set at once and differ. */
  value: K | null;
  /** Also told of a press on the chosen one. */
  onChange: (key: K) => void;
  /** What the choice means. */
  line?: string | undefined;
  /** Among text fields: the label looks like theirs. */
  small?: boolean;
  /** The label is only read aloud. */
  hidesLabel?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** One of a few short values, as a row of a card or a sheet. Answers a tap with a light vibration. */
export function ChoiceRow<K extends string | number>({
  label,
  options,
  value,
  onChange,
  line,
  small = false,
  hidesLabel = false,
  style,
}: ChoiceRowProps<K>) {
  const track = useTrackStyles();
  const styles = useStyles();
  return (
    <View style={[styles.row, style]}>
      {!hidesLabel && (
        <Txt kind={small ? 'tag' : 'label'} tone={small ? 'soft' : 'plain'} aria-hidden>
          {label}
        </Txt>
      )}
      <View role="radiogroup" aria-label={label} style={track.track}>
        {options.map(option => {
          const chosen = option.key === value;
          return (
            <Pressable
              key={option.key}
              role="radio"
              aria-checked={chosen}
              aria-label={option.accessibilityLabel ?? option.label}
              onPress={() => {
                hapticLight();
                onChange(option.key);
              }}
              style={({pressed}) => [
                track.part,
                chosen && track.raised,
                chosen && styles.chosen,
                pressed && track.pressed,
              ]}
            >
              <Txt
                kind="tag"
                tone={chosen ? 'accent' : 'quiet'}
                lines={1}
                adjustsFontSizeToFit
                minimumFontScale={0.82}
                style={track.label}
              >
                {option.label}
              </Txt>
            </Pressable>
          );
        })}
      </View>
      {line !== undefined && (
        <Txt kind="note" tone="soft">
          {line}
        </Txt>
      )}
    </View>
  );
}

const useStyles = themed(colors => ({
  row: {gap: 6, paddingVertical: 10, paddingHorizontal: SPACE.lg},
  chosen: {borderColor: colors.goldBorder},
}));

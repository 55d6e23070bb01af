/*
 * Draws a text input with what surrounds it: a label line above, and inside the box an icon, a
 * button that clears it and an action. The text itself lives with the caller, who passes `value`
 * and hears of changes through the input props in `rest`. Only the focus is kept here, to colour
 * the border. The one label is shown above the box or, in a search field, as its placeholder, and
 * it names the input for a screen reader either way.
 */
import {type ComponentProps, type ComponentType, type ReactElement, type Ref, useState} from 'react';
import {TextInput, type TextInputProps, View} from 'react-native';
import {Button, IconButton} from './button';
import {CloseIcon, type IconProps} from './icons';
import {RADIUS, SPACE, themed, useTheme} from './theme';
import {MAX_FONT_SCALE, Txt, textStyle} from './txt';

/**
 * `style` is left out because the input sets its own after these props are spread, which would
 * override one passed in.
 */
interface TextFieldProps extends Omit<TextInputProps, 'style'> {
  ref?: Ref<TextInput>;
  label: string;
  value: string;
  /** Marks a search field: its label stands inside, where the text will be. */
  icon?: ComponentType<IconProps>;
  /** The label is only read aloud. */
  hidesLabel?: boolean;
  /** At the right end of the label's line: what a typed amount means, or a control for the whole field. */
  aside?: string | ReactElement | undefined;
  /** Stands inside, at the right: words, or an icon whose label is only read aloud. */
  action?: FieldAction | undefined;
  /** Without label and border, for a card that is the field. */
  bare?: boolean;
  /**
   * The button for this shows only while `value` is not empty. Nothing is emptied here: the caller
   * has to pass the new value.
   */
  onClear?: () => void;
  clearLabel?: string;
}

interface FieldAction extends Pick<ComponentProps<typeof Button>, 'label' | 'icon' | 'onPress' | 'aria-label'> {
  iconOnly?: boolean;
}

/**
 * The order of these parameters matters, since a default can read only what stands before it:
 * `hidesLabel` needs `bare` and `Icon`, and `placeholder` needs `Icon` and `label`. A field with
 * an icon thus hides its label line and shows the label as placeholder, unless the caller says
 * otherwise. As `aside` belongs to the label line, it is drawn only where that line is.
 */
export function TextField({
  label,
  value,
  icon: Icon,
  bare = false,
  hidesLabel = bare || Icon !== undefined,
  aside,
  action,
  onClear,
  clearLabel = 'Xoá nội dung',
  placeholder = Icon && label,
  multiline = false,
  onFocus,
  onBlur,
  ...rest
}: TextFieldProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const [focused, setFocused] = useState(false);
  return (
    <View style={styles.field}>
      {!hidesLabel && (
        <View style={styles.head}>
          <Txt kind="tag" tone="soft" aria-hidden style={styles.label}>
            {label}
          </Txt>
          {aside && (
            <View style={styles.aside}>
              {typeof aside === 'string' ? <Amount text={aside} /> : <View style={styles.toEdge}>{aside}</View>}
            </View>
          )}
        </View>
      )}
      <View style={[styles.box, multiline && styles.tall, bare ? styles.bare : focused && styles.focused]}>
        {Icon && <Icon size={20} color={colors.textMuted} />}
        <TextInput
          maxFontSizeMultiplier={MAX_FONT_SCALE}
          {...rest}
          aria-label={label}
          value={value}
          multiline={multiline}
          placeholder={placeholder}
          placeholderTextColor={colors.textMuted}
          selectionColor={colors.gold}
          onFocus={event => {
            // The two focus handlers are taken out of `rest`, so that the field can note the focus
            // and still call the caller's own.
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={event => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={[
            textStyle(bare && multiline ? 'cardText' : 'body'),
            styles.input,
            multiline && (bare ? styles.threeLines : styles.multiline),
          ]}
        />
        {onClear && value !== '' && (
          <IconButton icon={CloseIcon} label={clearLabel} tone="quiet" onPress={onClear} style={styles.clear} />
        )}
        {action && <Action {...action} />}
      </View>
    </View>
  );
}

const Amount = ({text}: {text: string}) => (
  <Txt kind="figure" tone="fare" lines={1}>
    {text}
  </Txt>
);

function Action({iconOnly = false, icon, ...action}: FieldAction) {
  const styles = useStyles();
  // `iconOnly` counts only together with an icon. Without one, the button with words is drawn.
  if (iconOnly && icon) return <IconButton {...action} bare icon={icon} tone="quiet" />;
  return <Button look="plain" tone="accent" {...action} icon={icon} style={styles.action} />;
}

/**
 * Where several of these meet in one array, the later one wins: a bare multiline input starts with
 * a height of 44 and a vertical padding of 10, and `threeLines` turns them into 74 and 0.
 */
const useStyles = themed(colors => ({
  field: {gap: 6},
  head: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  label: {flex: 1},
  // Whatever comes and goes beside the label, the field keeps its place.
  aside: {height: 20, justifyContent: 'center'},
  box: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingLeft: SPACE.md,
    borderWidth: 1.5,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.md,
    backgroundColor: colors.surface,
  },
  bare: {paddingLeft: 0, borderWidth: 0, backgroundColor: 'transparent'},
  toEdge: {marginRight: -SPACE.xs},
  tall: {alignItems: 'flex-start'},
  focused: {borderColor: colors.gold},
  input: {flex: 1, minWidth: 0, minHeight: 44, paddingVertical: 10, paddingRight: SPACE.md, color: colors.textPrimary},
  multiline: {minHeight: 96, textAlignVertical: 'top'},
  threeLines: {minHeight: 74, paddingVertical: 0, textAlignVertical: 'top'},
  action: {marginRight: SPACE.sm},
  clear: {backgroundColor: 'transparent'},
}));

import {type ComponentType, type Ref, useState} from 'react';
import {TextInput, type TextInputProps, View} from 'react-native';
import {IconButton} from './button';
import {AlertTriangleIcon, CloseIcon, type IconProps} from './icons';
import {RADIUS, SPACE, themed, useTheme} from './theme';
import {MAX_FONT_SCALE, Txt, textStyle} from './txt';

interface TextFieldProps extends Omit<TextInputProps, 'style'> {
  ref?: Ref<TextInput>;
  label: string;
  value: string;
  /** Marks a search field: its label stands inside, where the text will be. */
  icon?: ComponentType<IconProps>;
  onClear?: () => void;
  clearLabel?: string;
  error?: string | undefined;
}

export function TextField({
  label,
  value,
  icon: Icon,
  onClear,
  clearLabel = 'Xoá nội dung',
  error,
  placeholder = Icon && label,
  multiline = false,
  editable = true,
  onFocus,
  onBlur,
  ...rest
}: TextFieldProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const [focused, setFocused] = useState(false);
  return (
    <View style={styles.field}>
      {!Icon && (
        <Txt kind="tag" tone="soft" aria-hidden>
          {label}
        </Txt>
      )}
      <View
        style={[
          styles.box,
          multiline && styles.tall,
          focused && styles.focused,
          error && styles.wrong,
          !editable && styles.disabled,
        ]}
      >
        {Icon && <Icon size={20} color={colors.textMuted} />}
        <TextInput
          maxFontSizeMultiplier={MAX_FONT_SCALE}
          {...rest}
          aria-label={label}
          value={value}
          multiline={multiline}
          editable={editable}
          placeholder={placeholder}
          placeholderTextColor={colors.textMuted}
          selectionColor={colors.gold}
          onFocus={event => {
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={event => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={[textStyle('body'), styles.input, multiline && styles.multiline]}
        />
        {onClear && editable && value !== '' && (
          <IconButton icon={CloseIcon} label={clearLabel} tone="quiet" onPress={onClear} style={styles.clear} />
        )}
      </View>
      {error && (
        <View aria-live="polite" style={styles.error}>
          <AlertTriangleIcon size={18} color={colors.rose} />
          <Txt kind="note" tone="bad" style={styles.errorText}>
            {error}
          </Txt>
        </View>
      )}
    </View>
  );
}

const useStyles = themed(colors => ({
  field: {gap: 6},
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
  tall: {alignItems: 'flex-start'},
  focused: {borderColor: colors.gold},
  wrong: {borderColor: colors.rose},
  disabled: {borderColor: 'transparent', backgroundColor: colors.surfaceMuted},
  input: {flex: 1, minHeight: 44, paddingVertical: 10, paddingRight: SPACE.md, color: colors.textPrimary},
  multiline: {minHeight: 96, textAlignVertical: 'top'},
  clear: {backgroundColor: 'transparent'},
  error: {flexDirection: 'row', gap: 6},
  errorText: {flex: 1},
}));

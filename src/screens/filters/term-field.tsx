/*
 * Draws the field in which terms are typed one by one, and the row of chips for those already
 * taken. Neither part keeps state: text and terms come in as props and each tap or keystroke goes
 * out through a callback, so it is the caller who empties the field after an add.
 */
import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {Chip} from '../../ui/chip';
import {TextField} from '../../ui/text-field';
import {SPACE} from '../../ui/theme';

interface TermFieldProps
  extends Pick<Parameters<typeof TextField>[0], 'label' | 'hidesLabel' | 'aside' | 'autoFocus' | 'onFocus'> {
  placeholder: string;
  typed: string;
  onType: (text: string) => void;
  /** What is read aloud of the button that adds what was typed. */
  addLabel: string;
  /**
   * Also called by the done key of the keyboard, even while the text is blank and the button is
   * hidden.
   */
  onAdd: () => void;
}

/** Takes one place or word after the other: the keyboard stays up. */
export const TermField = ({typed, onType, addLabel, onAdd, ...field}: TermFieldProps) => (
  <TextField
    {...field}
    value={typed}
    onChangeText={onType}
    returnKeyType="done"
    submitBehavior="submit"
    onSubmitEditing={onAdd}
    action={typed.trim() ? {label: '+ Thêm', 'aria-label': addLabel, onPress: onAdd} : undefined}
  />
);

interface TermChipsProps {
  /**
   * Each term is the key of its chip, so none may stand here twice.
   */
  terms: readonly string[];
  removeLabel: (term: string) => string;
  onRemove: (term: string) => void;
  /** Places stand out against words. */
  chosen?: boolean;
  /** Ends their row. */
  children?: ReactNode;
}

export function TermChips({terms, removeLabel, onRemove, chosen = false, children}: TermChipsProps) {
  // Children alone still get their row; with neither, not even an empty one is drawn.
  if (terms.length === 0 && !children) return null;
  return (
    <View style={styles.chips}>
      {terms.map(term => (
        <Chip
          key={term}
          kind="action"
          chosen={chosen}
          label={`${term} ×`}
          aria-label={removeLabel(term)}
          onPress={() => onRemove(term)}
        />
      ))}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  chips: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.sm},
});

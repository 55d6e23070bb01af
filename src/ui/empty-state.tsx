/*
 * Fills the place of an empty list with a title and, where given, an icon, a line of text and a
 * button for each action.
 */
import type {ComponentType} from 'react';
import {StyleSheet, View} from 'react-native';
import {Button, type ButtonLook} from './button';
import type {IconProps} from './icons';
import {SPACE, useTheme} from './theme';
import {Txt} from './txt';

interface EmptyStateProps {
  icon?: ComponentType<IconProps>;
  title: string;
  /**
   * An empty string counts as no line.
   */
  line?: string;
  /**
   * The label is also the React key, so it must differ between actions. A look given here replaces
   * the accent one, but the style is fixed.
   */
  actions?: {label: string; 'aria-label'?: string; look?: ButtonLook; onPress: () => void}[];
}

/** In place of a list that has nothing to show. */
export function EmptyState({icon: Icon, title, line, actions = []}: EmptyStateProps) {
  const {colors} = useTheme();
  return (
    <View style={styles.place}>
      {Icon && <Icon size={36} color={colors.textMuted} />}
      <Txt kind="label" style={styles.text}>
        {title}
      </Txt>
      {!!line && (
        <Txt kind="body" tone="soft" style={styles.text}>
          {line}
        </Txt>
      )}
      {actions.map(action => (
        <Button key={action.label} look="accent" {...action} style={styles.action} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  place: {flexGrow: 1, minHeight: 240, alignItems: 'center', justifyContent: 'center', gap: 6, padding: SPACE.xl},
  text: {maxWidth: 360, textAlign: 'center'},
  action: {marginTop: SPACE.md, paddingHorizontal: SPACE.lg},
});

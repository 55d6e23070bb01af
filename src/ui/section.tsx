import type {ComponentProps, ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {Button} from './button';
import {SPACE} from './theme';
import {Txt} from './txt';

interface SectionProps {
  label: string;
  /** In words, at the right edge. */
  action?: ComponentProps<typeof Button> | undefined;
  /** A card, or whatever else belongs together. */
  children: ReactNode;
}

/** A part of a long sheet or screen under a quiet label. It keeps its distance from the next one. */
export const Section = ({label, action, children}: SectionProps) => (
  <View style={styles.section}>
    <View style={styles.head}>
      <Txt kind="tag" tone="soft" role="heading" style={styles.label}>
        {label}
      </Txt>
      {action && (
        <View style={styles.action}>
          <Button look="plain" tone="accent" {...action} />
        </View>
      )}
    </View>
    {children}
  </View>
);

const styles = StyleSheet.create({
  section: {gap: SPACE.sm, marginBottom: SPACE.xl},
  head: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md, paddingLeft: SPACE.xs},
  label: {flex: 1, textTransform: 'uppercase'},
  // The line stays as high as the label.
  action: {height: 20, justifyContent: 'center', marginRight: -SPACE.xs},
});

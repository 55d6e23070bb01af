import {StyleSheet, View} from 'react-native';
import {Button} from './button';
import {SPACE} from './theme';
import {Txt} from './txt';

interface EmptyStateProps {
  title: string;
  line?: string;
  action?: {label: string; onPress: () => void};
}

/** In place of a list that has nothing to show. */
export function EmptyState({title, line, action}: EmptyStateProps) {
  return (
    <View style={styles.place}>
      <Txt kind="label" style={styles.text}>
        {title}
      </Txt>
      {line && (
        <Txt kind="body" tone="soft" style={styles.text}>
          {line}
        </Txt>
      )}
      {action && <Button look="accent" {...action} style={styles.action} />}
    </View>
  );
}

const styles = StyleSheet.create({
  place: {minHeight: 240, alignItems: 'center', justifyContent: 'center', gap: 6, padding: SPACE.xl},
  text: {maxWidth: 360, textAlign: 'center'},
  action: {marginTop: SPACE.md, paddingHorizontal: SPACE.lg},
});

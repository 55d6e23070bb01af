import {StyleSheet, View} from 'react-native';
import {SPACE} from './theme';

/**
 * For the `ItemSeparatorComponent` of a long list. With a `gap` in its style a list that comes to rest with its edge in
 * one loses count of its rows, and draws them all.
 */
export const RowGap = () => <View style={styles.gap} />;

const styles = StyleSheet.create({gap: {height: SPACE.md}});

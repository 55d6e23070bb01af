import {StyleSheet, Text, View} from 'react-native';
import {SPACE, useTheme} from '../../ui/theme';
import type {App} from '../compose';

export interface AppShellProps {
  app: App;
}

export function AppShell(_: AppShellProps) {
  const {colors} = useTheme();
  return (
    <View style={[styles.screen, {backgroundColor: colors.bg}]}>
      <Text role="heading" style={[styles.name, {color: colors.gold}]}>
        Pelmor
      </Text>
      <Text style={[styles.slogan, {color: colors.textSecondary}]}>Luôn đồng hành cùng tài xế trên mọi hành trình</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: {flex: 1, alignItems: 'center', justifyContent: 'center', padding: SPACE.xl, gap: SPACE.sm},
  name: {fontSize: 32, fontWeight: '700'},
  slogan: {fontSize: 16, lineHeight: 23, textAlign: 'center'},
});

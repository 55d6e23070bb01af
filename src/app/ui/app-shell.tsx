import type {Dispatch, SetStateAction} from 'react';
import {StyleSheet, Text, View} from 'react-native';
import type {RideListenerAdapter} from '../../device/ride-listener';
import type {AppState} from '../../store/app-state';
import type {AppStateStore} from '../../store/app-state-store';
import {SPACE, useTheme} from '../../ui/theme';

export interface AppShellProps {
  nativeAdapter: RideListenerAdapter;
  stateStore: AppStateStore;
  persisted: AppState;
  setPersisted: Dispatch<SetStateAction<AppState>>;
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

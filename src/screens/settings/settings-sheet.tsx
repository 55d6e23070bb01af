import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {Sheet} from '../../ui/sheet';
import {SPACE} from '../../ui/theme';

interface SettingsSheetFrameProps {
  title: string;
  closeLabel: string;
  onClose: () => void;
  /** Sections of cards. */
  children: ReactNode;
}

/** The frame that the sheets of the settings share. */
export const SettingsSheet = ({children, ...sheet}: SettingsSheetFrameProps) => (
  <Sheet ground="page" {...sheet}>
    <View style={styles.content}>{children}</View>
  </Sheet>
);

const styles = StyleSheet.create({content: {paddingTop: SPACE.xs, paddingHorizontal: SPACE.lg}});

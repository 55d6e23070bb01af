import type {ReactNode} from 'react';
import {View, type ViewStyle} from 'react-native';
import {DialogProvider} from '../src/ui/dialog';
import {useSafeInsets} from '../src/ui/insets';
import {ThemeProvider, useTheme} from '../src/ui/theme';
import {OverlayToastBanner, OverlayToastProvider} from '../src/ui/toast';
import {scene} from './scene';

/** What the app draws its screens in. `theme=light` or `theme=dark` in the address holds the theme. */
export function SamplePage({children}: {children: ReactNode}) {
  const theme = scene().get('theme');
  return (
    <ThemeProvider themeMode={theme === 'light' || theme === 'dark' ? theme : 'auto'}>
      <OverlayToastProvider>
        <DialogProvider>{children}</DialogProvider>
      </OverlayToastProvider>
    </ThemeProvider>
  );
}

/** A whole screen, clear of the phone's edges. */
export function SampleScreen({style, children}: {style?: ViewStyle; children: ReactNode}) {
  const {colors} = useTheme();
  const {top, bottom, left, right} = useSafeInsets();
  const insets = {paddingTop: top, paddingBottom: bottom, paddingLeft: left, paddingRight: right};
  return (
    <View style={[{flex: 1, backgroundColor: colors.bg}, insets, style]}>
      {children}
      <OverlayToastBanner />
    </View>
  );
}

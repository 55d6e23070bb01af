import {type ReactNode, useEffect, useReducer} from 'react';
import {View, type ViewStyle} from 'react-native';
import {DialogProvider} from '../../src/ui/dialog';
import {useSafeInsets} from '../../src/ui/insets';
import {ThemeProvider, useTheme} from '../../src/ui/theme';
import {OverlayToastBanner, OverlayToastProvider} from '../../src/ui/toast';
import {onSceneChange, scene} from '../scene';

/**
 * What the app draws its screens in. `theme=light` or `theme=dark` in the address holds the theme.
 * When the scene changes, the theme does at once, and another `show` begins the sample anew.
 */
export function SamplePage({children}: {children: ReactNode}) {
  const [, redraw] = useReducer(count => count + 1, 0);
  useEffect(() => onSceneChange(redraw), []);
  const theme = scene().get('theme');
  return (
    <ThemeProvider themeMode={theme === 'light' || theme === 'dark' ? theme : 'auto'}>
      <OverlayToastProvider key={scene().get('show')}>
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

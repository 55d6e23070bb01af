import type {ReactNode} from 'react';
import {DialogProvider} from '../src/ui/dialog';
import {ThemeProvider} from '../src/ui/theme';
import {OverlayToastProvider} from '../src/ui/toast';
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

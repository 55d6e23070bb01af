import {useEffect, useState} from 'react';
import {useStore} from 'zustand';
import {createDialogs, DialogProvider} from '../../ui/dialog';
import {ThemeProvider} from '../../ui/theme';
import {createToasts, OverlayToastProvider} from '../../ui/toast';
import {createApp, startApp} from '../compose';
import {createPhone} from '../phone';
import {AppShell} from './app-shell';
import {RestartAfterCrash} from './restart-after-crash';

export function App() {
  return (
    <RestartAfterCrash>
      <Root />
    </RestartAfterCrash>
  );
}

/** Android may end this activity and begin another in the same process: each has an app of its own. */
function Root() {
  const [{app, toasts, dialogs}] = useState(make);
  useEffect(() => startApp(app), [app]);
  const themeMode = useStore(app.saved, ({uiSettings}) => uiSettings.themeMode);
  return (
    <ThemeProvider themeMode={themeMode}>
      <OverlayToastProvider toasts={toasts}>
        <DialogProvider dialogs={dialogs}>
          <AppShell app={app} />
        </DialogProvider>
      </OverlayToastProvider>
    </ThemeProvider>
  );
}

function make() {
  const [toasts, dialogs] = [createToasts(), createDialogs()];
  return {app: createApp(createPhone(toasts, dialogs)), toasts, dialogs};
}

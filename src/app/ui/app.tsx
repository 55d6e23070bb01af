import {useEffect, useState} from 'react';
import {useStore} from 'zustand';
import {createDialogs, DialogProvider} from '../../ui/dialog';
import {ThemeProvider} from '../../ui/theme';
import {createToasts, OverlayToastProvider} from '../../ui/toast';
import {createApp, type App as RunningApp, startApp} from '../compose';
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
  const [{toasts, dialogs}] = useState(() => ({toasts: createToasts(), dialogs: createDialogs()}));
  const [{app, run}, setCurrent] = useState(() => ({app: make(), run: 0}));
  useEffect(() => startApp(app), [app]);
  const themeMode = useStore(app.saved, ({uiSettings}) => uiSettings.themeMode);
  return (
    <ThemeProvider themeMode={themeMode}>
      <OverlayToastProvider toasts={toasts}>
        <DialogProvider dialogs={dialogs}>
          <AppShell key={run} app={app} />
        </DialogProvider>
      </OverlayToastProvider>
    </ThemeProvider>
  );

  function make(): RunningApp {
    const made = createApp(createPhone(toasts, dialogs, restart));
    return made;

    /** The driver stays where he is, and reads what has become of his data. */
    function restart() {
      const next = make();
      next.nav.openTab(made.nav.state.getState().activeTab);
      next.nav.hideOnboarding();
      setCurrent(current => ({app: next, run: current.run + 1}));
    }
  }
}

import {useState} from 'react';
import {createRideListenerAdapter} from '../../device/ride-listener';
import {AppStateStore} from '../../store/app-state-store';
import {ThemeProvider} from '../../ui/theme';
import {createPhoneStorage} from '../base/phone-storage';
import {AppShell} from './app-shell';
import {RestartAfterCrash} from './restart-after-crash';

export function App() {
  return (
    <RestartAfterCrash>
      <Root />
    </RestartAfterCrash>
  );
}

/** Owns the saved state: everything below reads it from here and changes it through the one setter. */
function Root() {
  const [nativeAdapter] = useState(createRideListenerAdapter);
  const [stateStore] = useState(() => new AppStateStore(createPhoneStorage(nativeAdapter)));
  const [persisted, setPersisted] = useState(() => stateStore.load());
  return (
    <ThemeProvider themeMode={persisted.uiSettings.themeMode}>
      <AppShell {...{nativeAdapter, stateStore, persisted, setPersisted}} />
    </ThemeProvider>
  );
}

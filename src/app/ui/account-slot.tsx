/*
 * Connects the account card to the app: saved state flows in through pickAccount, and the driver's
 * actions go out through handlers that call the account part.
 */
import {useState} from 'react';
import type {AccountHandlers} from '../../screens/settings/account-card';
import {AccountHubWrapper} from '../../screens/settings/account-hub';
import type {App} from '../compose';
import {useApp} from './use-app';

/** The driver's account, at the head of the settings. */
export function AccountSlot({app}: {app: App}) {
  // Made once, at the first render, so the card gets the same handlers each time; another app
  // passed in later would not change them.
  const [handlers] = useState(() => createHandlers(app));
  return <AccountHubWrapper {...useApp(app, pickAccount)} handlers={handlers} />;
}

function pickAccount({saved}: App) {
  const {cloudSession: session, lastCloudBackupAtMs: lastBackupAtMs, accountRead} = saved.getState();
  return {session, lastBackupAtMs, isBackupRead: accountRead === 'backup' || accountRead === 'all'};
}

const createHandlers = ({account}: App): AccountHandlers => ({
  onRegister: account.onRegister,
  onLogin: account.onLogin,
  onLogout: account.onLogout,
  onUploadCloud: account.handleUploadCloudSettings,
  onDownloadCloud: account.handleDownloadCloudSettings,
});

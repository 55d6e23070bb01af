/*
 * Shows the settings from what the stores hold and sends each change to the feature that owns it.
 * The screen keeps no path back of its own: a handler changes a store, useApp picks again, and the
 * new value comes down as a prop. The account is a component of its own in a slot.
 */
import {useState} from 'react';
import type {SettingsHandlers, SettingsProps} from '../../screens/settings/props';
import {OemBatteryOnboardingScreen} from '../../screens/settings/settings-screen';
import type {App} from '../compose';
import {wipe} from '../wipe';
import {AccountSlot} from './account-slot';
import {useApp} from './use-app';

const APP_VERSION = '6.0.0';

export function SettingsTab({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return (
    <OemBatteryOnboardingScreen
      {...useApp(app, pickSettings)}
      profileSlot={<AccountSlot app={app} />}
      appVersion={APP_VERSION}
      handlers={handlers}
    />
  );
}

/**
 * Reads nothing that moves with the clock or the car, which keeps the settings still while the
 * driver is on the road. A field that changes with time or place would redraw the whole screen at
 * each step.
 */
function pickSettings({saved, rides, zalo, monitoring}: App): Omit<SettingsProps, 'appVersion' | 'handlers'> {
  // Of the session only its presence is passed on, as isSignedIn, so a session that is replaced by
  // another one redraws nothing.
  const {uiSettings, audioSettings, driverProfile, customReplyTemplates, cloudSession} = saved.getState();
  const {monitoringSnapshot, postNotificationsGranted} = monitoring.state.getState();
  // Two fields are taken out of the status instead of the object itself; other changes in it then
  // leave the screen alone.
  const {batteryOptimizationIgnored, oemFamily} = monitoringSnapshot.status;
  return {
    isSignedIn: cloudSession !== null,
    uiSettings,
    audioSettings,
    driverProfile,
    customReplyTemplates,
    todayRideCount: rides.todayStats().acceptedCount,
    zaloConnected: zalo.status.getState().zaloDirectConnected,
    fgsRunning: monitoringSnapshot.fgsRunning,
    postNotificationsGranted,
    batteryIgnored: batteryOptimizationIgnored,
    oemFamily,
  };
}

/**
 * Takes the app whole, unlike a plain list of features, because wipe needs it whole.
 */
function createHandlers(app: App): SettingsHandlers {
  const {settings, speech, clock, monitoring, nav} = app;
  return {
    onUpdateUiSettings: settings.updateUiSettings,
    onUpdateAudioSettings: speech.updateAudioSettings,
    onUpdateDriverProfile: settings.handleUpdateDriverProfile,
    onChangeThemeMode: settings.handleChangeThemeMode,
    onOpenHistory: nav.openHistory,

    onChangeChimeMode: speech.handleChangeChimeMode,
    onPreviewChime: speech.previewChime,
    onTestTts: speech.handleTestSpeak,
    onSubscribeTtsFinished: speech.subscribeTtsFinished,
    onChangeQuietHours: clock.handleChangeQuietHours,

    onUpdateDefaultReplyText: settings.handleUpdateDefaultReplyText,
    onUpdateDefaultReplyTemplateId: settings.handleUpdateDefaultReplyTemplateId,
    onSaveCustomReplyTemplates: settings.saveCustomReplyTemplates,
    onToggleReplyWithMention: settings.handleToggleReplyWithMention,
    onChangeAutoAcceptDelayMs: settings.handleChangeAutoAcceptDelayMs,

    // The promise is dropped and no argument is passed on, whatever the screen calls it with.
    onRequestPostNotifications: () => void monitoring.handleRequestPostNotifications(),
    onOpenBatterySettings: monitoring.handleOpenBatterySettings,
    onOpenOemAutoStart: monitoring.handleOpenOemAutoStart,
    onOpenZaloTab: nav.openZaloTab,
    onRequestRebindListener: monitoring.onRequestRebindListener,
    onChangePowerSaverMode: settings.changePowerSaverMode,

    onToggleExcludeParcel: settings.onToggleExcludeParcel,
    onToggleSwapCardActionButtons: settings.handleToggleSwapCardActionButtons,
    onToggleAutoLockBookedSlot: settings.handleToggleAutoLockBookedSlot,
    onChangeAudioOutputRoute: speech.changeAudioOutputRoute,
    onRestartOnboarding: nav.restartOnboarding,
    // Here the promise is returned. It settles only after the server has answered about the
    // account, which is later than the emptying of the phone and the call to restart.
    onDeleteDeviceData: () => wipe(app),
  };
}

/*
 * Links the wizard of the first steps to the stores. Each choice is saved when it is made, not
 * gathered until the end, and comes back through useApp as a prop. Finishing therefore only has to
 * set a flag and close the wizard.
 */
import {useState} from 'react';
import type {SetupHandlers, SetupProps} from '../../screens/setup/props';
import {OnboardingWizardModal} from '../../screens/setup/setup-wizard';
import type {App} from '../compose';
import {useApp} from './use-app';

/** The first steps with the app, over whatever tab is open. */
export function Setup({app}: {app: App}) {
  const [handlers] = useState(() => createHandlers(app));
  return <OnboardingWizardModal {...useApp(app, pickSetup)} handlers={handlers} />;
}

/**
 * Permissions are read from the monitoring store, so a step notices when one is granted while the
 * wizard is open.
 */
function pickSetup({saved, monitoring}: App): Omit<SetupProps, 'handlers'> {
  const {driverProfile, uiSettings} = saved.getState();
  const {monitoringSnapshot, postNotificationsGranted} = monitoring.state.getState();
  const {batteryOptimizationIgnored, oemFamily} = monitoringSnapshot.status;
  return {
    vehicleSeats: driverProfile.vehicleSeats,
    themeMode: uiSettings.themeMode,
    oemFamily,
    batteryIgnored: batteryOptimizationIgnored,
    postNotificationsGranted,
  };
}

const createHandlers = ({settings, monitoring, nav}: App): SetupHandlers => ({
  // Wraps the bare number in an object, as only this one field of the profile is to change.
  onSaveVehicleProfile: vehicleSeats => settings.handleUpdateDriverProfile({vehicleSeats}),
  onChangeThemeMode: settings.handleChangeThemeMode,
  onOpenBatterySetup: monitoring.handleOpenBatterySettings,
  onOpenOemAutoStart: monitoring.handleOpenOemAutoStart,
  onRequestPostNotifications: monitoring.handleRequestPostNotifications,
  onLeave: nav.leaveFromModal,
  // Of these handlers only this one marks the first steps as completed; onLeave goes to nav
  // without touching the profile.
  onComplete() {
    settings.handleUpdateDriverProfile({onboardingCompleted: true});
    nav.closeOnboarding();
  },
});

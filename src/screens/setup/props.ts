import type {UiSettings} from '../../store/display-settings';
import type {DriverProfile} from '../../store/driver-settings';

export interface SetupProps {
  /** As stored. */
  vehicleSeats: DriverProfile['vehicleSeats'];
  themeMode: UiSettings['themeMode'];
  /** Of the phone's maker. */
  oemFamily: string;
  /** Android does not end the app to save battery. */
  batteryIgnored: boolean;
  postNotificationsGranted: boolean;
  handlers: SetupHandlers;
}

export interface SetupHandlers {
  onSaveVehicleProfile(vehicleSeats: DriverProfile['vehicleSeats']): void;
  onChangeThemeMode(themeMode: UiSettings['themeMode']): void;
  onOpenBatterySetup(): void;
  onOpenOemAutoStart(): void;
  /** True once they may be shown. */
  onRequestPostNotifications(): Promise<boolean>;
  /** The driver goes back from the first step. */
  onLeave(): void;
  /** Shows the rides, and this no more. */
  onComplete(): void;
}

import type {ReactElement} from 'react';
import type {AudioSettings, UiSettings} from '../../store/display-settings';
import type {DriverProfile, QuietHours} from '../../store/driver-settings';
import type {CustomReplyTemplate} from '../../store/reply-templates';

export interface SettingsProps {
  /** The driver's account. It picks its own state. */
  profileSlot?: ReactElement;
  /** To the account, which goes with the phone's data. */
  isSignedIn: boolean;
  uiSettings: UiSettings;
  audioSettings: AudioSettings;
  driverProfile: DriverProfile;
  customReplyTemplates: readonly CustomReplyTemplate[];
  todayRideCount: number;
  appVersion: string;

  zaloConnected: boolean;
  /** The service that keeps the app listening in the driver's pocket. */
  fgsRunning: boolean;
  postNotificationsGranted: boolean;
  /** Android does not end the app to save battery. */
  batteryIgnored: boolean;
  /** Of the phone's maker. */
  oemFamily: string;

  /** The same object from one drawing to the next. */
  handlers: SettingsHandlers;
}

/** Each stores what it is given at once. A patch is laid over the newest settings. */
export interface SettingsHandlers {
  onUpdateUiSettings(patch: Partial<UiSettings>): void;
  onUpdateAudioSettings(patch: Partial<AudioSettings>): void;
  onUpdateDriverProfile(patch: Partial<DriverProfile>): void;
  onChangeThemeMode(themeMode: UiSettings['themeMode']): void;
  onOpenHistory(): void;

  onChangeChimeMode(chimeMode: AudioSettings['chimeMode']): void;
  onPreviewChime(isUrgent: boolean): void;
  /** False: nothing will be heard. */
  onTestTts(): boolean;
  /** Tells when anything was spoken to its end. Gives the listener's remover. */
  onSubscribeTtsFinished(act: () => void): () => void;
  onChangeQuietHours(quietHours: QuietHours): void;

  onUpdateDefaultReplyText(text: string): void;
  onUpdateDefaultReplyTemplateId(templateId: string): void;
  onSaveCustomReplyTemplates(templates: readonly CustomReplyTemplate[]): void;
  onToggleReplyWithMention(isOn: boolean): void;
  onChangeAutoAcceptDelayMs(delayMs: number): void;

  onRequestPostNotifications(): void;
  onOpenBatterySettings(): void;
  onOpenOemAutoStart(): void;
  onOpenZaloTab(): void;
  onRequestRebindListener(): void;
  onChangePowerSaverMode(isOn: boolean): void;

  onToggleExcludeParcel(isOn: boolean): void;
  onToggleSwapCardActionButtons(isOn: boolean): void;
  onToggleAutoLockBookedSlot(isOn: boolean): void;
  onChangeAudioOutputRoute(route: UiSettings['audioOutputRoute']): void;
  onRestartOnboarding(): void;
  /** Empties the phone of all that the app knows. */
  onDeleteDeviceData(): Promise<void>;
}

/** What the sheets of the settings get. */
export interface SettingsSheetProps extends SettingsProps {
  onClose: () => void;
}

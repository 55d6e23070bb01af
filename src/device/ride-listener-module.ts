import type {NativeEvents} from '../base/native-module';

export const RIDE_LISTENER = 'QuillbernRideListener';

/**
 * What the phone's module does for the app: it reads the messenger's notifications and answers them, keeps the app
 * running behind other apps, keeps its texts, and opens what belongs to other apps.
 *
 * Every answer is there in the same step. The app needs `getStatus`, `openBatterySettings`, `startForegroundService`,
 * `stopForegroundService` and `sendReply`, and does without any other.
 */
export interface RideListenerModule extends NativeEvents<keyof RideListenerEvents> {
  getStatus(): RideListenerStatus;
  openBatterySettings(): boolean;
  /** The phone maker's own list of the apps that may start by themselves. */
  openOemAutoStartSettings(): boolean;

  /**
   * The service whose notification tells the driver that his groups are watched. False: it was not started.
   *
   * Behind other apps React Native runs timers only during a headless task, and the phone may sleep. So while the
   * service runs, it holds a wake lock, and the task "Watch" is active: allowed in front, without a timeout. An app that
   * Android has ended calls again when it is back, and its task has to start anew.
   *
   * Its type is "specialUse", and "location" as well while GPS runs: a service for "dataSync" or "mediaProcessing" is
   * ended by Android after six hours, in the middle of a shift.
   */
  startForegroundService(): boolean;
  stopForegroundService(): boolean;
  /** The service declares its type again: Android wants to know when it uses the position too. */
  refreshForegroundServiceType(): boolean;
  /** The figures in the service's notification. */
  updateNotificationStats(activeRouteCount: number, acceptedToday: number, zaloConnected: boolean): boolean;
  /** Asks Android to bind the notification listener once more. */
  requestRebindListener(): boolean;

  /**
   * Answers the notification with this key. "DIRECT_REPLY_SENT": the text was posted.
   * "FALLBACK_OPENED_CHAT_AND_COPIED": the driver has to paste it. Else "FAILED:" and the reason.
   */
  sendReply(dedupeKey: string, text: string): string;

  /**
   * The app's stored texts, kept as they are: through restarts, encrypted with a key of the Android Keystore, and left
   * out of the system's backups. They hold tokens, cookies and phone numbers.
   */
  kvGet(key: string): string | null;
  /** True once the text will outlive a crash. */
  kvSet(key: string, value: string): boolean;
  kvRemove(key: string): boolean;

  copyToClipboard(label: string, text: string): boolean;
  readFromClipboard(): string | null;
  openMapsSearch(query: string): boolean;
  /** Without an origin the way begins at the car. */
  openMapsNavigation(destinationQuery: string, originQuery: string | null): boolean;
}

export interface RideListenerEvents {
  /** One for each chat message. */
  onRideNotification: RideNotificationEvent;
  onStatusChanged: RideListenerStatus;
}

export interface RideListenerStatus {
  /** To read the notifications of other apps. */
  permissionGranted: boolean;
  /** Android has bound the notification listener. */
  listenerConnected: boolean;
  foregroundServiceRunning: boolean;
  batteryOptimizationIgnored: boolean;
  /** Whose battery settings the driver has to deal with. */
  oemFamily: 'honor' | 'xiaomi' | 'samsung' | 'oppo' | 'vivo' | 'generic';
  /** Notifications that were lost. */
  droppedEvents: number;
}

export interface RideNotificationEvent {
  /** The app that posted the notification. */
  packageName: string;
  /** Begins with "nls_" where the messenger's own id cannot be seen. */
  groupId: string;
  /** May be empty. */
  groupName: string;
  senderName: string;
  text: string;
  receivedAtMs: number;
  postTimeMs: number;
  canDirectReply: boolean;
  /** Of this one message, for as long as its notification can be answered. */
  dedupeKey: string;
}

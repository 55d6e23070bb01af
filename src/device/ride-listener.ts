import {findNativeModule, listen} from '../base/native-module';
import {
  RIDE_LISTENER,
  type RideListenerModule,
  type RideListenerStatus,
  type RideNotificationEvent,
} from './ride-listener-module';

export type RideListenerAdapter = ReturnType<typeof createRideListenerAdapter>;

/** The phone's ride listener. Without the module every operation still answers; nothing is heard or stored then. */
export function createRideListenerAdapter(
  native: Partial<RideListenerModule> | null = findNativeModule<RideListenerModule>(RIDE_LISTENER),
) {
  return {
    getStatus: (): RideListenerStatus => native?.getStatus?.() ?? NO_STATUS,
    openBatterySettings: () => native?.openBatterySettings?.() ?? false,
    openOemAutoStartSettings: () => native?.openOemAutoStartSettings?.() ?? false,

    startForegroundService: () => native?.startForegroundService?.() ?? false,
    stopForegroundService: () => native?.stopForegroundService?.() ?? false,
    refreshForegroundServiceType: () => native?.refreshForegroundServiceType?.() ?? false,
    updateNotificationStats: (activeRouteCount: number, acceptedToday: number, zaloConnected: boolean) =>
      native?.updateNotificationStats?.(activeRouteCount, acceptedToday, zaloConnected) ?? false,
    requestRebindListener: () => native?.requestRebindListener?.() ?? false,

    sendReply: (dedupeKey: string, text: string) => native?.sendReply?.(dedupeKey, text) ?? 'FAILED:native_unavailable',

    kvGet: (key: string) => native?.kvGet?.(key) ?? null,
    kvSet: (key: string, value: string) => native?.kvSet?.(key, value) ?? false,
    kvRemove: (key: string) => native?.kvRemove?.(key) ?? false,

    copyToClipboard: (label: string, text: string) => native?.copyToClipboard?.(label, text) ?? false,
    readFromClipboard: () => native?.readFromClipboard?.() ?? null,
    openMapsSearch: (query: string) => native?.openMapsSearch?.(query) ?? false,
    openMapsNavigation: (destinationQuery: string, originQuery: string | null) =>
      (native?.openMapsNavigation
        ? native.openMapsNavigation(destinationQuery, originQuery)
        : native?.openMapsSearch?.(destinationQuery)) ?? false,

    // Each of these gives the listener's remover.
    addListener: (handler: (event: RideNotificationEvent) => void) => listen(native, 'onRideNotification', handler),
    addStatusListener: (handler: (status: RideListenerStatus) => void) => listen(native, 'onStatusChanged', handler),
  };
}

const NO_STATUS: RideListenerStatus = Object.freeze({
  permissionGranted: false,
  listenerConnected: false,
  foregroundServiceRunning: false,
  batteryOptimizationIgnored: false,
  oemFamily: 'generic',
  droppedEvents: 0,
});

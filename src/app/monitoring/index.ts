import {createStore} from 'zustand/vanilla';
import {type MonitoringSnapshot, MonitoringStatusController} from '../../device/monitoring-status';
import type {Base} from '../base';
import type {Readable} from '../base/watch';
import type {Filters} from '../filters';
import type {Nav} from '../nav';
import type {Rides} from '../rides';
import type {Zalo} from '../zalo';

export type Monitoring = ReturnType<typeof createMonitoring>;

interface MonitoringState {
  monitoringSnapshot: MonitoringSnapshot;
  postNotificationsGranted: boolean;
  /** Of the rides that come from the app's own server. */
  dispatchState: 'Đang tắt' | 'Đang nối' | 'Đã nối' | 'Mất nối';
}

interface MonitoringDeps extends Base {
  nav: Nav;
  zalo: Zalo;
  filters: Filters;
  rides: Rides;
}

/** Keeps the app watching in the background. */
export function createMonitoring({outside, rides}: MonitoringDeps) {
  const controller = new MonitoringStatusController(outside.rideListener, rides.pipeline);
  const state = createStore<MonitoringState>(() => ({
    monitoringSnapshot: controller.getSnapshot(),
    postNotificationsGranted: true,
    dispatchState: 'Đang tắt',
  }));

  return {
    state: state as Readable<MonitoringState>,
    start() {},
    stop() {},
    refresh: () => void controller.refresh(),
    async refreshPostNotificationsStatus(): Promise<boolean> {
      return true;
    },
    async handleRequestPostNotifications(): Promise<boolean> {
      return true;
    },
    onToggleMonitoring() {},
    onRequestRebindListener() {},
    handleOpenBatterySettings: () => void outside.rideListener.openBatterySettings(),
    handleOpenOemAutoStart: () => void outside.rideListener.openOemAutoStartSettings(),
  };
}

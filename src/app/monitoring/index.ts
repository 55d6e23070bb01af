import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {attemptAsync} from '../../base/attempt';
import {type MonitoringSnapshot, MonitoringStatusController} from '../../device/monitoring-status';
import type {Base} from '../base';
import {follow, type Readable} from '../base/watch';
import type {Clock} from '../clock';
import type {Filters} from '../filters';
import type {Nav} from '../nav';
import type {Rides} from '../rides';
import type {Traffic} from '../traffic';
import type {Zalo} from '../zalo';
import {type DispatchState, startDispatch} from './dispatch';
import {createNotificationPermission} from './notification-permission';

interface MonitoringState {
  monitoringSnapshot: MonitoringSnapshot;
  postNotificationsGranted: boolean;
  dispatchState: DispatchState;
}

interface MonitoringDeps extends Base {
  nav: Nav;
  clock: Clock;
  traffic: Traffic;
  zalo: Zalo;
  filters: Filters;
  rides: Rides;
}

/** Keeps the app watching in the background. */
export function createMonitoring({outside, saved, life, nav, clock, traffic, zalo, filters, rides}: MonitoringDeps) {
  const {nativeAdapter, toast} = outside;
  const {pipeline} = rides;
  const controller = new MonitoringStatusController(nativeAdapter, pipeline);
  const state = createStore<MonitoringState>(() => ({
    monitoringSnapshot: controller.getSnapshot(),
    postNotificationsGranted: true,
    dispatchState: 'Đang tắt',
  }));
  const isMonitoring = () => state.getState().monitoringSnapshot.isMonitoring;
  const notifications = createNotificationPermission(outside, nav, postNotificationsGranted =>
    state.setState({postNotificationsGranted}),
  );

  /** The driver has switched the watch off. Until the next login a new connection does not start it again. */
  let monitoringStoppedByUser = false;
  function setStoppedByUser(isStopped: boolean) {
    monitoringStoppedByUser = isStopped;
    clock.setOffDuty(isStopped && !isMonitoring());
  }
  let stopDispatch = () => {};

  function followDispatch([isOn, serverUrl]: readonly [boolean, string]) {
    stopDispatch();
    stopDispatch = () => {};
    if (!isOn) return;
    stopDispatch = startDispatch(
      life,
      serverUrl,
      message => void pipeline.handleMessage(message).catch(ignore),
      dispatchState => state.setState({dispatchState}),
    );
  }

  /** What the notification of the running service says. */
  function readFigures(): Figures | null {
    if (!isMonitoring()) return null;
    const {acceptedToday} = rides.dailyStats();
    const {zaloDirectConnected} = zalo.status.getState();
    // A notification that was not shown is sent again once it may be.
    const {postNotificationsGranted} = state.getState();
    return [filters.activeFilters().length, acceptedToday, zaloDirectConnected, postNotificationsGranted];
  }

  function mustStayAwake(): boolean {
    const {audioSettings, uiSettings} = saved.getState();
    const isDriving = traffic.state.getState().status.gpsRunning || nav.state.getState().activeTab === 'map';
    return (isMonitoring() || isDriving) && audioSettings.keepAwakeEnabled && !uiSettings.powerSaverMode;
  }

  return {
    state: state as Readable<MonitoringState>,
    start() {
      life.add(controller.subscribe(monitoringSnapshot => state.setState({monitoringSnapshot})));
      if (isMonitoring()) void pipeline.start().catch(ignore); // Android has ended the app, but not its service.
      // Whatever has started the watch, it no longer stands still by the driver's will.
      life.add(follow([state], isMonitoring, isRunning => setStoppedByUser(monitoringStoppedByUser && !isRunning)));
      const forgive = () => setStoppedByUser(false);
      life.add(zalo.on('newLogin', forgive));
      life.add(zalo.on('dropped', kind => kind === 'logged-out' && forgive()));
      life.add(zalo.on('connected', () => monitoringStoppedByUser || void controller.ensureStarted()));

      const dispatch = () => {
        const {enabled, serverUrl} = saved.getState().dispatchSettings;
        return [isMonitoring() && enabled, serverUrl] as const;
      };
      life.add(follow([state, saved], dispatch, followDispatch, shallow));
      const showFigures = (figures: Figures | null) => {
        if (figures) nativeAdapter.updateNotificationStats(figures[0], figures[1], figures[2]);
      };
      life.add(follow([state, saved, clock.state, zalo.status], readFigures, showFigures, shallow));
      life.add(follow([state, saved, nav.state, traffic.state], mustStayAwake, outside.keepAwake));
      life.add(() => outside.keepAwake(false));
      void notifications.refreshPostNotificationsStatus();
    },
    /** For good, when the app ends. */
    stop() {
      stopDispatch();
      void pipeline.stop().catch(ignore);
    },
    refresh: () => void controller.refresh(),
    ...notifications,

    async onToggleMonitoring() {
      setStoppedByUser(isMonitoring());
      if (!isMonitoring() && !state.getState().postNotificationsGranted) {
        void notifications.handleRequestPostNotifications();
      }
      const {turningOn, ok} = await controller.toggleWithResult();
      if (turningOn && !ok) {
        toast('Không bật được chế độ chạy nền — hãy kiểm tra quyền Thông báo và Pin.', 'error');
      }
    },
    /** For good, and not because the driver wants a rest. */
    async switchOff() {
      setStoppedByUser(false);
      if (isMonitoring()) await attemptAsync(() => controller.toggle(), undefined);
    },
    /** For a phone that no longer hears the messenger's notifications. */
    onRequestRebindListener() {
      nativeAdapter.requestRebindListener();
      if (!saved.getState().zaloDirectEnabled) return;
      void controller.ensureStarted();
      zalo.probeZaloConnection();
    },
    handleOpenBatterySettings: () => void nativeAdapter.openBatterySettings(),
    handleOpenOemAutoStart: () => void nativeAdapter.openOemAutoStartSettings(),
  };
}

type Figures = readonly [activeFilters: number, acceptedToday: number, isConnected: boolean, isShown: boolean];

const ignore = () => {};

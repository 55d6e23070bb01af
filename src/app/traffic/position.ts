import {shallow} from 'zustand/vanilla/shallow';
import {attempt} from '../../base/attempt';
import {msPassed} from '../../base/ms-passed';
import {type GeoPoint, haversineApproxKm, isValidGpsCoord} from '../../core/geo/geo-math';
import type {GpsFix} from '../../device/traffic-hud-module';
import {requestAndroidPermission, requestAndroidPermissionWithRationale} from '../base/permission';
import {remembered} from '../base/remembered';
import {follow} from '../base/watch';
import type {Remove} from '../outside';
import type {TrafficTools} from './traffic-tools';

export interface CarPosition extends GeoPoint {
  speedKmh: number;
  bearingDeg: number;
}

const SILENT_MS = 10_000;
/** A car that stands is asked less often, but before it would count as lost. */
const STANDING_MS = 45_000;
/** Fixes of a standing car differ by this much. */
const STANDING_M = 50;
/** Android likes to tell where the phone was last. */
const OLD_MS = 10_000;
/** Through a tunnel the car is still about where it was. */
const LOST_MS = 60_000;

const LOCATION = 'android.permission.ACCESS_FINE_LOCATION';

export type Position = ReturnType<typeof createPosition>;

/** GPS, and the way into the driver's maps app. */
export function createPosition({outside, saved, life, nav, state}: TrafficTools) {
  const {hudAdapter, nativeAdapter, toast, ask} = outside;
  const status = () => state.getState().status;
  /** Android delivers fixes that were under way when GPS was stopped. */
  let isStopped = false;
  /** When the last fresh fix came in; 0 until there is one since GPS was started. */
  let heardAtMs = 0;
  /** The phone knows no place, not even when asked. */
  let isSilent = false;
  let stopWaiting: Remove = () => {};
  let tellCar: (car: CarPosition) => void = () => {};
  /** Nobody else has asked for GPS: it ends with the road, or the phone is empty by the evening. */
  let isOnlyForRoad = false;

  function refreshStatus() {
    const told = attempt(hudAdapter.getStatus, status());
    const now = isSilent ? {...told, gpsStale: true} : told;
    if (!shallow(now, status())) state.setState({status: now});
  }

  const locate = remembered(
    (isReal: boolean, lat: number, lng: number, speedKmh: number, bearingDeg: number): CarPosition | null =>
      isReal && isValidGpsCoord(lat, lng) ? {lat, lng, speedKmh, bearingDeg} : null,
  );
  /** Where the car is, by its last real fix; null until there is one. The same object until the car moves. */
  function carPosition() {
    const {hasRealFix, lastLat, lastLng, lastSpeedKmh, lastBearingDeg} = status();
    return locate(hasRealFix, lastLat, lastLng, lastSpeedKmh, lastBearingDeg);
  }

  function expectFix(withinMs = SILENT_MS) {
    stopWaiting();
    stopWaiting = life.after(withinMs, () => void askForFix());
  }

  /** A phone may be silent because the car stands, or because its location is switched off. Some don't even answer. */
  async function askForFix() {
    if (!status().gpsRunning) return;
    const [askedAtMs, before] = [heardAtMs, carPosition()];
    stopWaiting = life.after(SILENT_MS, missFix);
    const found = await hudAdapter.getCurrentLocationOnce();
    if (life.over || heardAtMs !== askedAtMs) return;
    const isNow =
      found.ok && isValidGpsCoord(found.lat, found.lng) && Date.now() - (found.timestampMs ?? Date.now()) <= OLD_MS;
    if (!isNow) return missFix();
    const {lastBearingDeg: bearingDeg, ...last} = status();
    hearFix({...last, bearingDeg, speedKmh: 0, ...found, gpsStale: false});
    if (before && 1000 * haversineApproxKm(before, found) < STANDING_M) expectFix(STANDING_MS);
  }

  function missFix() {
    isSilent = true;
    refreshStatus();
    expectFix();
  }

  /** A stale fix says that there is no signal: the car stays where it was. */
  function hearFix(fix: GpsFix) {
    const {lat, lng, speedKmh, bearingDeg, tripDistanceM, maxSpeedKmh, tripStartMs} = fix;
    const gpsStale = Boolean(fix.gpsStale);
    if (isStopped || !(gpsStale || isValidGpsCoord(lat, lng))) return;
    isSilent = false;
    expectFix();
    if (!gpsStale) heardAtMs = Date.now();
    state.setState(({status}) => ({
      status: {
        ...status,
        ...(!gpsStale && {hasRealFix: true, locationServiceEnabled: true, lastLat: lat, lastLng: lng}),
        gpsRunning: true,
        gpsStale,
        lastSpeedKmh: speedKmh,
        lastBearingDeg: bearingDeg,
        tripDistanceM,
        maxSpeedKmh,
        tripStartMs,
      },
    }));
    const car = carPosition();
    if (!gpsStale && car) tellCar(car);
  }

  const showVisible = (hudVisible: boolean) => state.setState(({status}) => ({status: {...status, hudVisible}}));

  /** False when the phone does not follow the car. */
  function startGps({isForRoad = false} = {}): boolean {
    const isMapOpen = nav.state.getState().activeTab === 'map';
    isOnlyForRoad = isForRoad && !isMapOpen && (isOnlyForRoad || !status().gpsRunning);
    hudAdapter.setPowerSaverMode(saved.getState().uiSettings.powerSaverMode);
    isStopped = false;
    if (!status().gpsRunning) {
      heardAtMs = 0;
      isSilent = false;
      expectFix();
    }
    const isStarted = attempt(hudAdapter.startGps, false);
    if (isStarted) attempt(tellService, false);
    refreshStatus();
    return isStarted;
  }

  /** In the background Android lets the app follow the car only when its service has said so. */
  const tellService = () =>
    nativeAdapter.getStatus().foregroundServiceRunning && nativeAdapter.refreshForegroundServiceType();

  function stopGps() {
    stopWaiting();
    attempt(hudAdapter.stopGps, false);
    refreshStatus();
    isStopped = !status().gpsRunning;
  }

  const openLocationSettings = () => void hudAdapter.openLocationSettings();

  /** False, and a way to the phone's settings, where location is switched off. */
  function isLocationOn(message: string): boolean {
    if (status().locationServiceEnabled) return true;
    const buttons = [{label: 'Để sau'}, {label: 'Bật định vị'}];
    void ask({title: 'Chưa bật định vị (GPS)', message: `${message} ${TURN_ON}`, buttons}).then(chosen => {
      if (chosen === 1) openLocationSettings();
    });
    return false;
  }

  /** The driver who wants it sees the floating display over his maps. */
  function ensureAutoHudForNavigation() {
    if (!saved.getState().trafficSettings.autoHudOnNavigate) return;
    refreshStatus();
    if (!status().gpsRunning && status().locationPermissionGranted) startGps();
    if (!status().hudVisible && status().overlayPermissionGranted) attempt(hudAdapter.showHud, false);
    refreshStatus();
  }

  /** No event tells what the driver changes in the phone's settings. */
  const isWatched = () => Boolean(saved.getState().liveCorridor) || nav.state.getState().activeTab === 'routes';
  let stopPolling: Remove = () => {};
  function poll(isOn: boolean) {
    stopPolling();
    if (!isOn) return;
    refreshStatus();
    stopPolling = life.every(3500, refreshStatus);
  }

  return {
    /** Tells of each fresh fix. */
    start(tell: (car: CarPosition) => void) {
      tellCar = tell;
      const nothing = () => {};
      life.add(attempt(() => hudAdapter.addGpsListener(hearFix), nothing));
      life.add(attempt(() => hudAdapter.addHudVisibilityListener(showVisible), nothing));
      life.add(follow([saved, nav.state], isWatched, poll));
      expectFix(); // GPS may have gone on while the app was started anew.
    },
    refreshStatus,
    carPosition,
    /** Where the car is now, and not where it was when GPS ran last or the signal was lost. */
    followedCar: () => (status().gpsRunning && msPassed(heardAtMs, Date.now()) <= LOST_MS ? carPosition() : null),
    startGps,
    stopGps,
    isGpsOnlyForRoad: () => isOnlyForRoad && !status().hudVisible,
    /** The driver has seen where he is, and counts on it. */
    keepGps() {
      isOnlyForRoad = false;
    },
    openLocationSettings,

    /** Whether the phone may tell where the car is. */
    async handleRequestLocationAndStart(): Promise<boolean> {
      const isGranted = (await requestAndroidPermission(outside, LOCATION, DENIED_TEXTS)) === 'granted';
      if (!isGranted || life.over) return isGranted;
      refreshStatus();
      if (isLocationOn('Cảnh báo trên đường cần Định vị (GPS) trên điện thoại để hoạt động.')) startGps();
      return true;
    },

    /** True once the phone may follow the car on the driver's road, and has been told to. */
    async ensureSmartCorridorGps(): Promise<boolean> {
      refreshStatus();
      if (!status().locationPermissionGranted) {
        const outcome = await requestAndroidPermissionWithRationale(outside, {permission: LOCATION, ...CORRIDOR_TEXTS});
        refreshStatus();
        if (life.over || (outcome !== 'GRANTED' && !status().locationPermissionGranted)) return false;
      }
      if (!isLocationOn('Chế độ bộ lọc tuyến thông minh cần bật Định vị (GPS) trên điện thoại để hoạt động.'))
        return false;
      startGps({isForRoad: true});
      return true;
    },

    /** Shows the way to a place, from another one or from where the driver is. */
    openMaps(target: string, origin?: string) {
      const place = target.trim();
      if (!place) return;
      ensureAutoHudForNavigation();
      const isOpen = nativeAdapter.openMapsNavigation(place, origin ?? null) || nativeAdapter.openMapsSearch(place);
      if (!isOpen) toast('Không mở được ứng dụng Bản đồ trên máy.', 'error');
    },
  };
}

const TURN_ON = 'Hãy bật Vị trí trong Cài đặt rồi quay lại nhé.';

const DENIED_TEXTS = {
  deniedTitle: 'Quyền Vị trí đang bị tắt',
  deniedMessage:
    'Bạn đã từ chối quyền Vị trí trước đó. Hãy mở Cài đặt ứng dụng → Quyền → Vị trí để bật lại cho Pelmor.',
};

const CORRIDOR_TEXTS = {
  rationaleTitle: 'Cần quyền Vị trí cho Bộ lọc thông minh',
  rationaleMessage:
    'Bộ lọc tuyến thông minh (GPS) cần quyền truy cập Vị trí để biết xe đang ở đâu trên lộ trình, bắt cuốc phía trước và bỏ qua điểm đã đi qua.',
  deniedTitle: 'Quyền Vị trí đang bị tắt',
  deniedMessage:
    'Bạn đã từ chối quyền Vị trí trước đó. Hãy mở Cài đặt ứng dụng → Quyền → Vị trí → Cho phép để dùng bộ lọc tuyến thông minh.',
};

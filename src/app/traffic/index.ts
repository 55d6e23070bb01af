/*
 * Turns fixes of the car into zone evaluations, and those into warnings and the content of the
 * floating display. A fix goes from `position` to `hearCar`, which picks a server refresh or a
 * local evaluation; the result comes back through `hearEvaluation`. Position, zones and this code
 * share one store, while the driver's settings come from `saved`. The followers set up in `start`
 * derive the display's content from these stores. Until `start` has run, fixes do not reach
 * `hearCar`.
 */
import {createStore} from 'zustand/vanilla';
import {shallow} from 'zustand/vanilla/shallow';
import {attempt} from '../../base/attempt';
import {haversineApproxKm} from '../../core/geo/geo-math';
import type {NearbyRoadgraphZone, RoadgraphEvaluation} from '../../core/geo/nearby-zones';
import {findLeadZone, findSpeedLimit, listShownZones} from '../../core/traffic/lead-zone';
import {fromMapCategoryFilter, type MapCategoryFilter, toMapCategoryFilter} from '../../core/traffic/zone-kinds';
import {formatRoadgraphHudWarning, formatTrafficVoiceWarning} from '../../core/traffic/zone-warnings';
import {NO_STATUS} from '../../device/traffic-hud';
import {normalizeTrafficSettings, type TrafficSettings} from '../../store/driver-settings';
import {resolveThemeMode} from '../../ui/theme';
import {remembered} from '../base/remembered';
import {follow, type Readable} from '../base/watch';
import {type CarPosition, createPosition} from './position';
import type {TrafficDeps, TrafficState} from './traffic-tools';
import {createWarnings, listSpokenZones} from './warnings';
import {createZones} from './zones';

export type Traffic = ReturnType<typeof createTraffic>;

const EVALUATION_MS = 1500;
const SERVER_MS = 18_000;
/** Where the car stays about where it was, the server has little new to tell. */
const STAYING_SERVER_MS = 120_000;
/**
 * Metres from where `hearCar` last started a server refresh, not from the previous fix, so a slow
 * crawl adds up and ends the stay.
 */
const STAYING_M = 300;

/** Where the car is, and what lies ahead of it. */
export function createTraffic(deps: TrafficDeps) {
  const {outside, saved, life, nav, clock, speech} = deps;
  const {hudAdapter, toast} = outside;
  const state = createStore<TrafficState>(() => ({
    status: attempt(hudAdapter.getStatus, NO_STATUS),
    nearbyZones: [],
    roadLimitKmh: null,
    roadName: null,
    votes: new Map(),
    headingUp: true,
    is3D: true,
  }));
  const position = createPosition({...deps, state});
  const warnings = createWarnings(
    {say: speech.say, chime: () => outside.ttsAdapter.playAlertChime(true)},
    saved.getState,
  );
  // The display gets the zones in any case, but warnings need a car that is still followed: GPS
  // runs and a fresh fix came within the last minute. `speedLimitKmh` is a const assigned further
  // down, so this must not be called while `createTraffic` is still setting up.
  function hearEvaluation(evaluation: RoadgraphEvaluation, car: CarPosition) {
    hudAdapter.updateMapState(car.lat, car.lng, car.speedKmh, evaluation.zones, car.bearingDeg);
    if (position.followedCar()) warnings.hearEvaluation(evaluation, car.speedKmh, speedLimitKmh());
  }
  const zones = createZones({...deps, state}, position, hearEvaluation, warnings.markKnown);

  // Makes the first fix due for both kinds: now minus -Infinity is Infinity.
  let evaluatedAtMs = -Infinity;
  let refreshedAtMs = -Infinity;
  let refreshedFrom: CarPosition | undefined;
  // The exit check comes before the throttling and uses the zones already in the store, so it runs
  // even for fixes that start no evaluation.
  function hearCar(car: CarPosition) {
    warnings.evaluateZoneExitVoiceAlert(car.lat, car.lng, state.getState().nearbyZones);
    const now = Date.now();
    // Set back by an hour, the clock gives a difference of -3,600,000, which would hold
    // evaluations up for over an hour; the absolute value makes them due at once.
    const isDue = (lastMs: number, everyMs: number) => Math.abs(now - lastMs) >= everyMs; // The phone may set its clock back.
    // Falsy before the first refresh, so the short interval applies. At 0.25 km, 250 < 300 and the
    // server is due after 120 s; at 0.31 km, 18 s are enough.
    const isStaying = refreshedFrom && 1000 * haversineApproxKm(refreshedFrom, car) < STAYING_M;
    const isServerDue = isDue(refreshedAtMs, isStaying ? STAYING_SERVER_MS : SERVER_MS);
    if (!isServerDue && !isDue(evaluatedAtMs, EVALUATION_MS)) return;
    // Noted before the work starts, so a slow or failed refresh is not started again by the next
    // fix. A server refresh puts off the next local evaluation too.
    evaluatedAtMs = now;
    if (isServerDue) [refreshedAtMs, refreshedFrom] = [now, car];
    void (isServerDue ? zones.refreshNearbyTraffic : zones.evaluateLocalOfflineRoadgraph)(car);
  }

  const settings = () => saved.getState().trafficSettings;
  const isPowerSaver = () => saved.getState().uiSettings.powerSaverMode;

  // Takes its inputs as arguments, so that the last list can be handed out again while they stay
  // the same. Reading the stores in here would hide a change from that comparison.
  const listZones = remembered(
    (nearby: readonly NearbyRoadgraphZone[], categories: TrafficSettings['mapCategories'], hasSchools: boolean) =>
      listShownZones(nearby, toMapCategoryFilter(categories), hasSchools),
  );
  /** Those around the car that the driver wants to see. The same list until it changes. */
  const shownZones = () =>
    listZones(state.getState().nearbyZones, settings().mapCategories, settings().schoolZoneEnabled !== false);
  // The lead zone comes from the shown zones, so a kind that the driver filtered out has no say in
  // the limit.
  const speedLimitKmh = () =>
    findSpeedLimit(state.getState().roadLimitKmh, findLeadZone(shownZones()), settings().warningDistanceM);

  const stores = [state, saved];
  /** While nobody knows where the car is, the display does not call the road safe. */
  function describeRoad() {
    // `carPosition` alone is not enough: it keeps the last real fix after GPS stops or the signal
    // goes.
    const {gpsRunning, gpsStale} = state.getState().status;
    const isKnown = gpsRunning && !gpsStale && position.carPosition();
    const warning = isKnown ? formatRoadgraphHudWarning(findLeadZone(shownZones())) : 'Chưa có tín hiệu định vị';
    // An unknown limit goes out as 0. The pair is a new array on each call, so its follower has to
    // compare with `shallow`.
    return [speedLimitKmh() ?? 0, warning] as const;
  }

  function handleUpdateTrafficSettings(next: TrafficSettings) {
    saved.change(before => ({
      ...before,
      trafficSettings: {...before.trafficSettings, ...normalizeTrafficSettings(next)},
    }));
  }

  /** The display takes a moment to come and go. */
  let stopWaiting = () => {};
  // Toggled twice within 250 ms, the first wait is cancelled and the status is read once, after
  // the second.
  function recheckStatus() {
    stopWaiting();
    stopWaiting = life.after(250, position.refreshStatus);
  }

  function handleStopTrafficGps() {
    zones.dropEvaluations();
    warnings.leaveZone();
    position.stopGps();
  }

  return {
    state: state as Readable<TrafficState>,
    start() {
      position.start(hearCar);
      // Called without the adapter in front, so these functions must not depend on `this`.
      const {setOverspeedTolerance, setCategoryFilter, setPowerSaverMode, setCameraMode, setThemeLight} = hudAdapter;
      // The time is an input, so the clock is followed as well: the theme can turn over without a
      // changed setting.
      const isLight = () =>
        resolveThemeMode(saved.getState().uiSettings.themeMode, new Date(clock.state.getState().nowTickMs)) === 'light';
      life.add(follow([saved, clock.state], isLight, setThemeLight));
      life.add(follow([saved], () => settings().overspeedToleranceKmh, setOverspeedTolerance));
      life.add(
        follow(
          [saved],
          () => settings().mapCategories,
          ({camera, speed, toll, community}) => setCategoryFilter(camera, speed, toll, community),
          shallow,
        ),
      );
      life.add(follow([saved], isPowerSaver, setPowerSaverMode));
      // Power saving overrides the tilt here and leaves `is3D` in the store alone, so the tilt
      // returns when saving ends.
      const camera = () => [state.getState().headingUp, state.getState().is3D && !isPowerSaver()] as const;
      life.add(follow(stores, camera, ([headingUp, is3D]) => setCameraMode(headingUp, is3D), shallow));
      const showRoad = (road: readonly [number, string]) => attempt(() => hudAdapter.updateHudTraffic(...road), false);
      life.add(follow(stores, describeRoad, showRoad, shallow));
      life.add(follow([nav.state], () => nav.state.getState().activeTab === 'map', openMap));
    },
    carPosition: position.carPosition,
    followedCar: position.followedCar,
    refreshStatus: position.refreshStatus,
    ensureSmartCorridorGps: position.ensureSmartCorridorGps,
    openLocationSettings: position.openLocationSettings,
    openMaps: position.openMaps,
    shownZones,
    speedLimitKmh,

    startGps: position.startGps,
    /** Does nothing where GPS runs for the driver as well, or not at all. */
    stopGpsForRoad: () => position.isGpsOnlyForRoad() && handleStopTrafficGps(),
    handleRequestLocationAndStart: position.handleRequestLocationAndStart,
    handleStopTrafficGps,
    judgeRoad: zones.judgeRoad,
    handleReportCommunityAlert: zones.handleReportCommunityAlert,
    handleVoteTrafficZone: zones.handleVoteTrafficZone,

    // Showing the display also asks for the location and starts GPS; hiding it leaves GPS as it
    // is. With location switched off, `handleRequestLocationAndStart` asks its own question and
    // still resolves to true, so the toast is for a refused permission.
    async handleToggleFloatingHud() {
      const isWanted = !state.getState().status.hudVisible;
      const isDone = attempt(isWanted ? hudAdapter.showHud : hudAdapter.hideHud, false);
      // Comes before the await, so the new status does not wait for the driver's answer.
      recheckStatus();
      if (isWanted && isDone && !(await position.handleRequestLocationAndStart()) && !life.over)
        toast(NEEDS_LOCATION, 'error');
    },
    openOverlaySettings: () => void attempt(hudAdapter.openOverlayPermissionSettings, false),
    /** The car's own place, for whoever knows his way there. */
    openExternalMaps() {
      const car = position.carPosition();
      // The last real place will do here, even a stale one. For example, 21.0285 and 105.8542
      // become "21.02850,105.85420".
      if (car) position.openMaps(`${car.lat.toFixed(5)},${car.lng.toFixed(5)}`);
      else toast('Chưa có tín hiệu GPS hợp lệ để mở Google Maps.', 'warning');
    },

    isVoiceOn: warnings.isVoiceOn,
    toggleVoiceWarnings() {
      const trafficVoiceEnabled = !warnings.isVoiceOn();
      saved.change(before => ({...before, trafficVoiceEnabled}));
      // Asked again after the change: if the flag alone did not bring the voice back, speech as a
      // whole is toggled too. Switching the voice off leaves that alone.
      if (trafficVoiceEnabled && !warnings.isVoiceOn()) speech.onToggleTts();
    },
    handleUpdateTrafficSettings,
    changeCategoryFilter: (filter: MapCategoryFilter) =>
      handleUpdateTrafficSettings({...settings(), mapCategories: fromMapCategoryFilter(filter)}),
    handleToggleAutoHudOnNavigate(autoHudOnNavigate: boolean) {
      handleUpdateTrafficSettings({...settings(), autoHudOnNavigate});
      toast(
        autoHudOnNavigate
          ? '✓ Tự động bật bảng tốc độ nổi & GPS khi mở Google Maps dẫn đường.'
          : 'Đã tắt tự động bật bảng tốc độ nổi khi mở Google Maps.',
      );
    },
    /** What the next zone would sound like, or one that every driver knows. */
    testTrafficVoiceWarning() {
      if (!saved.getState().audioSettings.ttsEnabled) return toast(NOTHING_IS_SPOKEN, 'warning');
      const options = settings();
      const {nearbyZones, roadLimitKmh, status} = state.getState();
      const heard = listSpokenZones(nearbyZones, options);
      // Prefers a zone ahead, then the first of the others, then the sample, so an empty road can
      // be tried out too.
      const zone = heard.find(({isAhead}) => isAhead) ?? heard[0] ?? SAMPLE_ZONE;
      // Brought within the warning distance: the sample's 350 m stays 350 with a setting of 500,
      // but becomes 200 with one of 200.
      const ahead = {...zone, isAhead: true, distanceM: Math.min(zone.distanceM, options.warningDistanceM)};
      const text = formatTrafficVoiceWarning(ahead, status.lastSpeedKmh, roadLimitKmh, options);
      if (text) speech.say(text, {interrupt: true});
    },

    /** Saving power, the map stays flat. */
    setCameraMode: (headingUp: boolean, is3D: boolean) =>
      state.setState(before => ({headingUp, is3D: isPowerSaver() ? before.is3D : is3D})),
    recenterMap: () => void hudAdapter.recenterMap(),
    zoomMap: (step: 1 | -1) => void hudAdapter.zoomBy(step),
  };

  // `keepGps` makes `stopGpsForRoad` leave GPS running from now on. The status is read again
  // before `carPosition`, which is derived from it. With no zones yet, a refresh starts now; it
  // leaves `refreshedAtMs` untouched, so `hearCar` keeps its own rhythm.
  function openMap(isOpen: boolean) {
    if (!isOpen) return;
    position.keepGps();
    position.refreshStatus();
    const car = position.carPosition();
    if (car && state.getState().nearbyZones.length === 0) void zones.refreshNearbyTraffic(car);
  }
}

const NEEDS_LOCATION = 'Vui lòng cấp quyền vị trí để bảng nổi biết tốc độ và cảnh báo.';

const NOTHING_IS_SPOKEN = 'App đang tắt tiếng — bấm nút loa trên bản đồ để bật lại.';

const SAMPLE_ZONE = {
  kind: 'speed_camera',
  name: 'Camera cầu Nhật Tân',
  roadName: 'Võ Chí Công',
  speedLimitKmh: 80,
  distanceM: 350,
  isAhead: true,
};

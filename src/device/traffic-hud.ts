/*
 * Wraps the phone's module, which may be absent or lack operations, in an adapter whose operations
 * still answer. Calls go straight to the module; where `attempt` surrounds them, a failure or an
 * undefined answer turns into a fallback, and elsewhere a failure reaches the caller. Status,
 * fixes and positions are read through guards before the app sees them. Bearings from the GPS
 * listener are kept in the adapter and used for the map when the caller gives none. The functions
 * outside the adapter look the module up at each call.
 */
import {attempt, errorMessage} from '../base/attempt';
import {boolean, finite, flag, isRecord, or, rawText, record, settings, text, within} from '../base/guards';
import {findNativeModule, listen} from '../base/native-module';
import {normalizeSystemWindowInsets} from '../base/window-insets';
import type {RoadgraphZone} from '../core/geo/nearby-zones';
import {
  getOfflineDatabaseCountAsync,
  getOfflineZonesNearAsync,
  parseOfflineZonesJson,
  readZoneCount,
  registerOfflineRoadgraphProvider,
  saveLocalOfflineZoneAsync,
} from './offline-zones';
import {
  type GpsFix,
  type HudRideQueueEntry,
  TRAFFIC_HUD,
  type TrafficHudEvents,
  type TrafficHudModule,
  type TrafficHudStatus,
} from './traffic-hud-module';

// All that concerns the road, from one place.
export {getSystemWindowInsets} from '../base/window-insets';
export {computeHaversineMeters, computeOfflineNearbyZones} from '../core/geo/nearby-zones';
export {supportsTwoStageWarning, zoneKindLabel} from '../core/traffic/zone-kinds';
export {
  CLOSE_WARNING_DISTANCE_M,
  formatRoadgraphHudWarning,
  formatTrafficVoiceWarning,
  formatTrafficZoneExitTts,
  resolveTrafficWarningStage,
  shouldAnnounceTrafficZone,
} from '../core/traffic/zone-warnings';
export {
  getOfflineDatabaseCountAsync,
  getOfflineZonesNearAsync,
  mergeOfflineZones,
  saveLocalOfflineZoneAsync,
} from './offline-zones';

/**
 * Derived from the factory, so a new operation there is part of the type at once.
 */
export type TrafficHudAdapter = ReturnType<typeof createTrafficHudAdapter>;
/**
 * Each operation may be missing as well as the module itself, hence the `?.` on both sides of a
 * name below.
 */
type Native = Partial<TrafficHudModule> | null;

const findTrafficHud = (): Native => findNativeModule<TrafficHudModule>(TRAFFIC_HUD);
// Hands over the lookup and not its result, so zone queries without an adapter also find a module
// that appears later.
registerOfflineRoadgraphProvider(findTrafficHud);

/** Follows the car and draws the floating display. Without the module every operation still answers. */
export function createTrafficHudAdapter(native = findTrafficHud()) {
  // Shared by `addGpsListener`, which writes it, and `updateMapState`, which reads it. Each
  // adapter has its own, and it stays 0 until a listener on this adapter gets a fix with a finite
  // bearing.
  let lastBearingDeg = 0;
  // Takes the event first, so that its name settles the payload type of the handler. A failure to
  // listen reaches the caller.
  const on =
    <Name extends keyof TrafficHudEvents>(event: Name) =>
    (handler: (payload: TrafficHudEvents[Name]) => void) =>
      listen(native, event, handler);
  // The same for events the app can do without: if listening fails, the caller gets a remover that
  // does nothing.
  const onIfPossible: typeof on = event => handler =>
    attempt(
      () => on(event)(handler),
      () => {},
    );

  return {
    available: Boolean(native),
    getStatus(): TrafficHudStatus {
      const status = native?.getStatus?.();
      // The order matters: the guarded values come last and replace the raw ones, while other
      // fields pass unchanged. Without a status the answer is the shared, frozen `NO_STATUS`.
      return status ? {...status, ...readFlags(status), ...readTrip(status)} : NO_STATUS;
    },
    openOverlayPermissionSettings: () => native?.openOverlayPermissionSettings?.() ?? false,
    openLocationSettings: () => attempt(() => native?.openLocationSettings?.(), false),
    // Not knowing counts as online, so a silent module doesn't make the app think it is cut off.
    isInternetAvailable: () => attempt(() => boolean(native?.isInternetAvailable?.()), true),

    showHud: () => native?.showHud?.() ?? false,
    hideHud: () => native?.hideHud?.() ?? false,
    updateHudTraffic: (speedLimitKmh: number, warning: string) =>
      native?.updateHudTraffic?.(speedLimitKmh, warning) ?? false,
    updateHudRide: (rideId: string | null, summary: string | null) => native?.updateHudRide?.(rideId, summary) ?? false,
    updateHudRideQueue: (entries: readonly HudRideQueueEntry[]) => attempt(() => showQueue(native, entries), false),
    getSystemWindowInsets: () => attempt(() => normalizeSystemWindowInsets(native?.getSystemWindowInsets?.()), null),
    // The module gets a whole number of at least 0: 4.6 becomes 5, -3 becomes 0, and NaN, which
    // `finite` rejects, becomes 0 too.
    setOverspeedTolerance: (kmh: number) =>
      attempt(() => native?.setOverspeedTolerance?.(Math.max(0, Math.round(finite(kmh) ?? 0))), false),
    setThemeLight: (isLight: boolean) => attempt(() => native?.setThemeLight?.(isLight), false),
    setPowerSaverMode: (isOn: boolean) => attempt(() => Boolean(native?.setPowerSaverMode?.(isOn)), false),

    startGps: () => native?.startGps?.() ?? false,
    stopGps: () => native?.stopGps?.() ?? false,
    getCurrentLocationOnce: () => locate(native),
    resetTripOdometer: () => attempt(() => native?.resetTripOdometer?.(), false),

    /** Without a bearing the car looks where it drove last. */
    updateMapState(
      lat: number,
      lng: number,
      speedKmh: number,
      zones: readonly RoadgraphZone[],
      bearingDeg?: number,
    ): boolean {
      if (!native?.updateMapState) return false;
      // Written once, since both tries below send the same text.
      const zonesJson = JSON.stringify(zones);
      try {
        // The bearing given by the caller comes first, then the remembered one.
        return native.updateMapState(lat, lng, speedKmh, finite(bearingDeg) ?? lastBearingDeg, zonesJson);
      } catch {
        // A module whose map takes no bearing throws at five arguments, so the call is repeated
        // with four. If that fails as well, the answer is false.
        return attempt(() => native.updateMapState?.(lat, lng, speedKmh, zonesJson), false);
      }
    },
    setCameraMode: (headingUp: boolean, is3D: boolean) =>
      attempt(() => native?.setCameraMode?.(headingUp, is3D), false),
    recenterMap: () => attempt(() => native?.recenterMap?.(), false),
    zoomBy: (step: number) => attempt(() => native?.zoomBy?.(step), false),
    setCategoryFilter: (cameras: boolean, speedLimits: boolean, tolls: boolean, community: boolean) =>
      attempt(() => native?.setCategoryFilter?.(cameras, speedLimits, tolls, community), false),

    getOfflineDatabaseCount: () => attempt(() => readZoneCount(native?.getOfflineDatabaseCount?.()), 0),
    getOfflineDatabaseCountAsync: () => getOfflineDatabaseCountAsync(native),
    /** The radius is always in metres here. */
    getOfflineZonesNear: (lat: number, lng: number, radiusM = 15_000, limit = 120): RoadgraphZone[] =>
      [lat, lng].every(Number.isFinite)
        ? attempt(() => parseOfflineZonesJson(native?.getOfflineZonesNearJson?.(lat, lng, radiusM, limit)), [])
        : [],
    getOfflineZonesNearAsync: (lat: number, lng: number, radius?: number, limit?: number) =>
      getOfflineZonesNearAsync(lat, lng, radius, limit, native),
    saveLocalOfflineZone: (zone: RoadgraphZone) =>
      attempt(() => Boolean(native?.saveLocalOfflineZone?.(JSON.stringify(zone))), false),
    saveLocalOfflineZoneAsync: (zone: RoadgraphZone) => saveLocalOfflineZoneAsync(zone, native),

    // Each of these gives the listener's remover.
    addGpsListener: (handler: (fix: GpsFix) => void) =>
      on('onGpsUpdate')(fix => {
        // Must come before the handler, which may call `updateMapState` at once and then needs the
        // bearing of this fix. One that isn't finite leaves the old value.
        lastBearingDeg = finite(fix.bearingDeg) ?? lastBearingDeg;
        // Only the trip's figures are repaired; position and speed go on as they came.
        handler({...fix, ...readTrip(fix)});
      }),
    addHudAcceptListener: (handler: (rideId: string) => void) =>
      on('onHudAcceptRide')(({rideId}) => {
        // Without an id there is no offer to accept, so the handler isn't called.
        if (rideId) handler(rideId);
      }),
    addHudDismissListener: (handler: (rideId: string) => void) =>
      onIfPossible('onHudDismissRide')(({rideId}) => {
        // `readRideId` only decides here; the handler gets the id untouched, so " r1 " keeps its
        // spaces.
        if (readRideId(rideId)) handler(rideId);
      }),
    // The payload itself may be null. The id is handed on trimmed, and null means the app was
    // opened without an offer.
    addHudOpenAppListener: (handler: (rideId: string | null) => void) =>
      onIfPossible('onHudOpenApp')(touched => handler(readRideId(touched?.rideId) ?? null)),
    addHudVisibilityListener: (handler: (isVisible: boolean) => void) =>
      on('onHudVisibilityChanged')(({visible}) => handler(Boolean(visible))),
    addNetworkStatusListener: (handler: (isOnline: boolean) => void) =>
      onIfPossible('onNetworkStatusChanged')(({online}) => {
        // Anything but a boolean is ignored, so "yes" changes nothing.
        if (typeof online === 'boolean') handler(online);
      }),
  };
}

// For those who have no adapter: each call looks the module up anew.
export const updateHudRideQueue = (entries: readonly HudRideQueueEntry[]) =>
  createTrafficHudAdapter().updateHudRideQueue(entries);
/**
 * The listener belongs to the module found at this moment; it doesn't move to one that appears
 * later.
 */
export const onHudDismissRide = (handler: (rideId: string) => void) =>
  createTrafficHudAdapter().addHudDismissListener(handler);
export const onHudOpenApp = (handler: (rideId: string | null) => void) =>
  createTrafficHudAdapter().addHudOpenAppListener(handler);
export const getCurrentLocationOnce = () => locate(findTrafficHud());

/** No native map is offered to the screens. */
export const getDrivingMapNativeView = () => null;

/** What counts for a phone that tells nothing. */
export const NO_STATUS: TrafficHudStatus = Object.freeze({
  overlayPermissionGranted: false,
  locationPermissionGranted: false,
  locationServiceEnabled: false,
  internetAvailable: true,
  hudVisible: false,
  gpsRunning: false,
  lastLat: 21.0285,
  lastLng: 105.8542,
  lastSpeedKmh: 0,
  lastBearingDeg: 0,
  tripDistanceM: 0,
  maxSpeedKmh: 0,
  tripStartMs: 0,
  powerSaverMode: false,
  hasRealFix: false,
});

/**
 * Used when a status did come but leaves these fields out. Then location services count as on, the
 * opposite of `NO_STATUS`.
 */
const readFlags = settings({
  locationServiceEnabled: or(boolean, true),
  internetAvailable: or(boolean, true),
  powerSaverMode: flag,
});

/**
 * Gives the trimmed text, and nothing for an empty or missing one.
 */
const readRideId = text();

/**
 * A figure below 0 or not told counts as 0.
 */
const from0 = or(within(0), 0);
const readTrip = settings({tripDistanceM: from0, maxSpeedKmh: from0, tripStartMs: from0});

function showQueue(native: Native, entries: readonly HudRideQueueEntry[]): boolean {
  // The whole queue is preferred; the single offer is only for a module without this operation.
  if (native?.updateHudRideQueue) return Boolean(native.updateHudRideQueue(JSON.stringify(entries)));
  // For an empty list `first` is undefined, so both arguments become null and the display is
  // cleared.
  const [first] = entries;
  return Boolean(native?.updateHudRide?.(first?.rideId ?? null, first?.summary ?? null));
}

/**
 * `ok` tells the two apart, so a caller has to check it before reading `lat` or `lng`.
 */
export type CurrentLocationResult =
  | {ok: true; lat: number; lng: number; accuracyM?: number; speedKmh?: number; timestampMs?: number}
  | {ok: false; error: string};

/**
 * Puts every outcome into the result, so callers need no catch for a refused or failed position.
 */
async function locate(native: Native): Promise<CurrentLocationResult> {
  if (!native?.getCurrentLocationOnce) return {ok: false, error: 'NATIVE_UNAVAILABLE'};
  try {
    // The await has to stand inside the try, or a rejected promise would get past the catch.
    const answer: unknown = await native.getCurrentLocationOnce();
    const {ok, error} = isRecord(answer) ? answer : {};
    // An `ok` alone isn't enough: {ok: true, lat: 10.8} has no `lng`, gives no position and is
    // told as unavailable.
    const position = ok ? readPosition(answer) : undefined;
    // `||` and not `??`, so that an empty error text is replaced too.
    return position ? {ok: true, ...position} : {ok: false, error: rawText()(error) || UNAVAILABLE};
  } catch (error) {
    return {ok: false, error: errorMessage(error) || UNAVAILABLE};
  }
}

const UNAVAILABLE = 'LOCATION_UNAVAILABLE';

/**
 * `lat` and `lng` are required. The other fields are left out when they aren't finite: an
 * `accuracyM` of NaN disappears and the position stands.
 */
const readPosition = record(
  {lat: finite, lng: finite, accuracyM: finite, speedKmh: finite, timestampMs: finite},
  'lat',
  'lng',
);

import type {NativeEvents} from '../base/native-module';
import type {SystemWindowInsets} from '../base/window-insets';
import type {OfflineRoadgraphProvider} from './offline-zones';

export const TRAFFIC_HUD = 'QuillbernTrafficHud';

/**
 * What the phone's module does for the app: it follows the car, draws the floating display over other apps, keeps the
 * database of warning zones, and knows the window and the network.
 *
 * Every answer that is not a promise is there in the same step. The app does without any of the operations.
 */
export interface TrafficHudModule extends OfflineRoadgraphProvider, NativeEvents<keyof TrafficHudEvents> {
  /** Any of its fields may be missing. */
  getStatus(): TrafficHudStatus | null;
  openOverlayPermissionSettings(): boolean;
  openLocationSettings(): boolean;
  isInternetAvailable(): boolean;
  getSystemWindowInsets(): SystemWindowInsets | null;

  /**
   * From then on "onGpsUpdate" tells about every second where the car is, and without a signal where it was last. While
   * the car stands it need not: whoever hears nothing asks `getCurrentLocationOnce`.
   */
  startGps(): boolean;
  stopGps(): boolean;
  /**
   * Where the phone is now, never a place that it remembers. Errors: "LOCATION_PERMISSION_DENIED",
   * "LOCATION_UNAVAILABLE".
   */
  getCurrentLocationOnce(): Promise<{
    ok: boolean;
    lat?: number;
    lng?: number;
    accuracyM?: number;
    speedKmh?: number;
    /** When the phone was there, by its own clock and not that of the satellites: drivers set theirs ahead. */
    timestampMs?: number;
    error?: string;
  }>;
  /** The trip begins again: its distance, its highest speed and its start. */
  resetTripOdometer(): boolean;
  /** Spares the battery, at the cost of fewer fixes and a plainer map. */
  setPowerSaverMode(on: boolean): boolean;

  showHud(): boolean;
  hideHud(): boolean;
  /** A limit of 0 is not known. */
  updateHudTraffic(speedLimitKmh: number, warning: string): boolean;
  /** The offers in their order, as a JSON list of `HudRideQueueEntry`. */
  updateHudRideQueue(entriesJson: string): boolean;
  /** For a display that shows one offer at a time; null clears it. */
  updateHudRide(rideId: string | null, summary: string | null): boolean;
  /** How far above the limit the display still keeps calm. */
  setOverspeedTolerance(kmh: number): boolean;
  setThemeLight(isLight: boolean): boolean;

  /** The car, and the zones around it as a JSON list. The module may take no bearing. */
  updateMapState(
    lat: number,
    lng: number,
    speedKmh: number,
    ...rest: [bearingDeg: number, zonesJson: string] | [zonesJson: string]
  ): boolean;
  setCameraMode(headingUp: boolean, is3D: boolean): boolean;
  recenterMap(): boolean;
  zoomBy(step: number): boolean;
  /** The kinds of zones that are shown. */
  setCategoryFilter(cameras: boolean, speedLimits: boolean, tolls: boolean, community: boolean): boolean;
}

export interface TrafficHudEvents {
  onGpsUpdate: GpsFix;
  /** The buttons of an offer on the display. */
  onHudAcceptRide: {rideId: string};
  onHudDismissRide: {rideId: string};
  /** With the offer that was touched. */
  onHudOpenApp: {rideId?: string} | null;
  onHudVisibilityChanged: {visible: boolean};
  onNetworkStatusChanged: {online: boolean};
}

/** What the car has done since the odometer was reset. */
export interface Trip {
  tripDistanceM: number;
  maxSpeedKmh: number;
  tripStartMs: number;
}

export interface TrafficHudStatus extends Trip {
  overlayPermissionGranted: boolean;
  locationPermissionGranted: boolean;
  locationServiceEnabled: boolean;
  internetAvailable: boolean;
  hudVisible: boolean;
  gpsRunning: boolean;
  /** The middle of Hà Nội until there is a fix. */
  lastLat: number;
  lastLng: number;
  lastSpeedKmh: number;
  lastBearingDeg: number;
  powerSaverMode: boolean;
  /** The position is the car's own. */
  hasRealFix: boolean;
  /** No fresh fix comes in. */
  gpsStale?: boolean;
}

export interface GpsFix extends Trip {
  lat: number;
  lng: number;
  speedKmh: number;
  /** Where the car drives; while it stands, where it drove last. By this the app tells its road from those that cross. */
  bearingDeg: number;
  /** No fresh fix came in: the position is the last one known. */
  gpsStale?: boolean;
}

/** A ride offer on the floating display. */
export interface HudRideQueueEntry {
  /** Comes back when the offer is accepted or dismissed there. */
  rideId: string;
  summary: string;
  /** "08:30" */
  timeLabel?: string;
  priceLabel?: string;
  priceVnd?: number | null;
  /** No commission is asked. */
  isFreeFee: boolean;
  routeLabel: string;
  groupName: string;
  urgent: boolean;
  receivedAtMs: number;
}

import {haversineApproxKm} from '../src/core/geo/geo-math';
import type {GpsFix, TrafficHudModule, Trip} from '../src/device/traffic-hud-module';
import {startedAtMs} from './clock';
import {driveAlong, type Fix, findRoad, fixAt} from './drive';
import {show} from './panel-state';
import {isGranted} from './permissions';
import {onSceneChange, scene, sceneList} from './scene';

/** Told until there is a fix. */
const HOAN_KIEM: Fix = {lat: 21.0285, lng: 105.8542, speedKmh: 0, bearingDeg: 0};
/** The car does not make up for a whole night that the desk slept. */
const MAX_LATE_S = 3600;

/**
 * Follows the car, which set out when the phone was switched on, or had come as far by then as `km` in the address says;
 * without a drive, the browser's own position.
 */
export function createGps(tell: (fix: GpsFix) => void) {
  const road = findRoad(scene().get('drive'));
  const drive = road && driveAlong(road, Number(scene().get('km')) || 0);
  let watch: number | undefined;
  let isRunning = false;
  let browserFix: Fix | undefined;
  /** The last one that the app was told. */
  let last: Fix | undefined;
  let trip: Trip = {tripDistanceM: 0, maxSpeedKmh: 0, tripStartMs: 0};

  const isStale = () => sceneList('gps').includes('stale');
  /** In the phone's settings, for all apps. */
  let isSwitchedOff = false;
  const readSwitch = () => {
    isSwitchedOff = sceneList('gps').includes('off');
  };
  readSwitch();
  onSceneChange(readSwitch);

  function pass(second: number) {
    const fix = drive ? fixAt(drive, second) : browserFix;
    if (!fix) return;
    show({fix});
    if (!isRunning || isSwitchedOff || !isGranted('location')) return;
    if (!isStale()) {
      const drivenM = last ? 1000 * haversineApproxKm(last, fix) : 0;
      trip = {
        ...trip,
        tripDistanceM: trip.tripDistanceM + drivenM,
        maxSpeedKmh: Math.max(trip.maxSpeedKmh, fix.speedKmh),
      };
      last = fix;
    }
    tell({...(last ?? HOAN_KIEM), ...trip, gpsStale: isStale()});
  }

  // By the clock, as browsers hold timers back: every second of the road has its fix.
  let passed = 0;
  setInterval(() => {
    const second = Math.floor((Date.now() - startedAtMs) / 1000);
    passed = Math.max(passed, second - MAX_LATE_S);
    while (passed < second) pass(++passed);
  }, 1000);

  function run(wanted: boolean) {
    isRunning = wanted && isGranted('location');
    if (isRunning && !trip.tripStartMs) trip = newTrip();
    if (watch !== undefined) navigator.geolocation.clearWatch(watch);
    watch =
      isRunning && !drive
        ? navigator.geolocation.watchPosition(({coords}) => {
            browserFix = readFix(coords);
          })
        : undefined;
    show({isGpsRunning: isRunning});
    return isRunning === wanted;
  }

  return {
    start: () => run(true),
    stop: () => run(false),
    resetTrip() {
      trip = newTrip();
      return true;
    },
    switchOn() {
      isSwitchedOff = false;
    },
    getStatus() {
      const {lat, lng, speedKmh, bearingDeg} = last ?? HOAN_KIEM;
      return {
        locationServiceEnabled: !isSwitchedOff,
        gpsRunning: isRunning,
        lastLat: lat,
        lastLng: lng,
        lastSpeedKmh: speedKmh,
        lastBearingDeg: bearingDeg,
        hasRealFix: last !== undefined,
        gpsStale: isStale(),
        ...trip,
      };
    },

    async locateOnce(): ReturnType<TrafficHudModule['getCurrentLocationOnce']> {
      if (!isGranted('location')) return {ok: false, error: 'LOCATION_PERMISSION_DENIED'};
      if (isStale() || isSwitchedOff) return {ok: false, error: 'LOCATION_UNAVAILABLE'};
      const timestampMs = Date.now();
      if (drive) return {ok: true, ...fixAt(drive, (timestampMs - startedAtMs) / 1000), accuracyM: 5, timestampMs};
      return new Promise(resolve =>
        navigator.geolocation.getCurrentPosition(
          ({coords}) => resolve({ok: true, ...readFix(coords), accuracyM: coords.accuracy, timestampMs}),
          () => resolve({ok: false, error: 'LOCATION_UNAVAILABLE'}),
          {timeout: 10_000},
        ),
      );
    },
  };
}

const newTrip = (): Trip => ({tripDistanceM: 0, maxSpeedKmh: 0, tripStartMs: Date.now()});

const readFix = ({latitude, longitude, speed, heading}: GeolocationCoordinates): Fix => ({
  lat: latitude,
  lng: longitude,
  speedKmh: (speed ?? 0) * 3.6,
  bearingDeg: heading || 0,
});

/*
 * Gives the app its traffic module in the browser. The state of the HUD lives in one object, which
 * `changeHud` replaces and passes to the panel; presses on the panel return as `hud` events of the
 * window and are emitted to the app. GPS fixes and network changes take the same emitter. Zone
 * queries join the generated zones with those kept in local storage.
 */
import {makeZones} from '../peers/server/zones';
import {computeHaversineMeters, type RoadgraphZone} from '../src/core/geo/nearby-zones';
import {mergeOfflineZones, parseOfflineZonesJson} from '../src/device/offline-zones';
import type {TrafficHudEvents, TrafficHudModule} from '../src/device/traffic-hud-module';
import {createGps} from './gps';
import {createEmitter} from './native-modules';
import {isOnline, onNetworkChange} from './network';
import {type Hud, SILENT_PHONE, show, write} from './panel-state';
import {grant, isGranted} from './permissions';
import {scene} from './scene';

const {addListener, emit} = createEmitter<TrafficHudEvents>();
const gps = createGps(fix => emit('onGpsUpdate', fix));
onNetworkChange(online => emit('onNetworkStatusChanged', {online}));

let {hud} = SILENT_PHONE;
let powerSaverMode = false;

/**
 * Returns true so that the module's methods can hand its result on as their own answer.
 */
function changeHud(change: Partial<Hud>) {
  hud = {...hud, ...change};
  show({hud});
  return true;
}

function setHudVisible(visible: boolean) {
  // Compared before `changeHud` overwrites the old value: showing a HUD that is already up emits
  // nothing.
  if (visible !== hud.isVisible) emit('onHudVisibilityChanged', {visible});
  return changeHud({isVisible: visible});
}

addEventListener('hud', ({detail: {event, rideId}}) => {
  // Hiding has to change the state as well; the other events only pass through with their ride.
  if (event === 'hide') setHudVisible(false);
  else emit(event, {rideId});
});

/** From the phone's settings: an app hears of nothing else. */
const comeBack = () => void setTimeout(() => document.dispatchEvent(new Event('visibilitychange')));

const OWN_ZONES = 'phone.zones';
const readOwnZones = () => parseOfflineZonesJson(localStorage.getItem(OWN_ZONES));

/** Those of the local server, so that the car meets them on its way. */
let signposted: RoadgraphZone[] | undefined;
const readZones = () => {
  // Made once and kept, so later queries meet the same zones. The phone's own are read from
  // storage each time, so a newly saved one counts in the next query.
  signposted ??= makeZones(Date.now());
  return [...signposted, ...readOwnZones()];
};
if (scene().has('drive')) show({zones: readZones()});

/** No map of its own: the screens draw one. */
export const traffic: Partial<TrafficHudModule> = {
  addListener,

  getStatus: () => ({
    overlayPermissionGranted: isGranted('overlay'),
    locationPermissionGranted: isGranted('location'),
    internetAvailable: isOnline(),
    hudVisible: hud.isVisible,
    powerSaverMode,
    ...gps.getStatus(),
  }),
  // The permission is given first and the event follows in a later task, so an app that checks
  // again on `visibilitychange` finds it granted.
  openOverlayPermissionSettings() {
    grant('overlay');
    write('deeds', 'Mở cài đặt hiển thị trên ứng dụng khác: đã cho phép');
    comeBack();
    return true;
  },
  openLocationSettings() {
    gps.switchOn();
    write('deeds', 'Mở cài đặt vị trí: đã bật');
    comeBack();
    return true;
  },
  isInternetAvailable: isOnline,

  startGps: gps.start,
  stopGps: gps.stop,
  getCurrentLocationOnce: gps.locateOnce,
  resetTripOdometer: gps.resetTrip,
  setPowerSaverMode(on) {
    if (on === powerSaverMode) return true;
    powerSaverMode = on;
    write('deeds', on ? 'Bật tiết kiệm pin' : 'Tắt tiết kiệm pin');
    return true;
  },

  // Without the overlay permission this answers false and leaves the HUD as it was.
  showHud: () => isGranted('overlay') && setHudVisible(true),
  hideHud: () => setHudVisible(false),
  updateHudTraffic: (speedLimitKmh, warning) => changeHud({speedLimitKmh, warning}),
  updateHudRideQueue: entriesJson => changeHud({rides: JSON.parse(entriesJson)}),
  setOverspeedTolerance: toleranceKmh => changeHud({toleranceKmh}),
  setThemeLight: isLight => changeHud({isLight}),

  // Sorted before the cut, so that the limit keeps the nearest. With zones at 900, 100, 400 and
  // 300 m, a radius of 500 and a limit of 2, those at 100 and 300 m are returned.
  getOfflineZonesNearJson(lat, lng, radiusM, limit) {
    const near = readZones()
      .map(zone => ({zone, meters: computeHaversineMeters(lat, lng, zone.lat, zone.lng)}))
      .filter(({meters}) => meters <= radiusM)
      .sort((a, b) => a.meters - b.meters);
    return JSON.stringify(near.slice(0, limit).map(({zone}) => zone));
  },
  getOfflineDatabaseCount: () => readZones().length,
  saveLocalOfflineZone(zoneJson) {
    // The parser takes a list, hence the brackets. If it yields no zone, the answer is false and
    // nothing is added.
    const zone = parseOfflineZonesJson(`[${zoneJson}]`);
    localStorage.setItem(OWN_ZONES, JSON.stringify(mergeOfflineZones(readOwnZones(), zone)));
    return zone.length > 0;
  },
};

/*
 * Plays the native ride listener: notifications come in from a local peer over one line, go to the
 * app as events, and are answered over the same line. `isServiceRunning` and `figures` hold the
 * state of the service, which the panel shows as a notification. Storage, clipboard and maps use
 * what the browser offers, while the visits to system settings are only written to the panel.
 */
import {attempt, attemptAsync} from '../src/base/attempt';
import {oneOf, or} from '../src/base/guards';
import {MAPS_SEARCH_URL} from '../src/base/maps-link';
import type {
  RideListenerEvents,
  RideListenerModule,
  RideListenerStatus,
  RideNotificationEvent,
} from '../src/device/ride-listener-module';
import {createEmitter} from './native-modules';
import {show, write} from './panel-state';
import {keepLine} from './peer';
import {grant, isGranted} from './permissions';
import {onSceneChange, scene} from './scene';

const {addListener, emit} = createEmitter<RideListenerEvents>();

let isServiceRunning = scene().get('service') === 'running';
let figures = {activeRouteCount: 0, acceptedToday: 0, zaloConnected: false};

const getStatus = (): RideListenerStatus => ({
  permissionGranted: isGranted('listener'),
  listenerConnected: isGranted('listener'),
  foregroundServiceRunning: isServiceRunning,
  batteryOptimizationIgnored: isGranted('battery'),
  oemFamily: readMaker(scene().get('oem')),
  droppedEvents: 0,
});

const readMaker = or(oneOf('honor', 'xiaomi', 'samsung', 'oppo', 'vivo'), 'generic');

const tellStatus = () => emit('onStatusChanged', getStatus());
// The scene's `deny` decides about permissions, so a change of scene may change the status too.
onSceneChange(tellStatus);

const showService = () => show({service: isServiceRunning ? figures : null});
// Also once at the start, since the scene can begin with a running service.
showService();

function runService(isRunning: boolean) {
  // Set first, because both calls below read it.
  isServiceRunning = isRunning;
  showService();
  tellStatus();
  return true;
}

/** The notifications that can be answered. */
const shown = new Set<string>();

const messenger = keepLine('/peer/notifications', text => {
  // What arrives while the service is stopped or the permission is missing is dropped, not kept
  // for later. Its key is not noted either.
  if (!isServiceRunning || !isGranted('listener')) return;
  const notification: RideNotificationEvent = JSON.parse(text);
  // Noted before the event goes out, so that a listener that replies at once finds the key.
  shown.add(notification.dedupeKey);
  emit('onRideNotification', notification);
});

let clipboard: string | null = null;
// The browser hands out the clipboard only through a promise, but `readFromClipboard` must answer
// in the same step. So the text is fetched ahead, whenever the window gets the focus; a refused
// read leaves the former text.
addEventListener('focus', async () => {
  clipboard = await attemptAsync(() => navigator.clipboard.readText(), clipboard);
});

/** False when the browser keeps the tab from opening. */
function openMaps(url: URL): boolean {
  const tab = window.open(url); // With "noopener" it would never say whether it opened.
  // Cuts the new tab's way back to this window.
  if (tab) tab.opener = null;
  write('deeds', `Mở bản đồ: ${url.searchParams.get('destination') ?? url.searchParams.get('query')}`);
  return tab !== null;
}

export const rideListener: RideListenerModule = {
  addListener,
  getStatus,

  openBatterySettings() {
    grant('battery');
    write('deeds', 'Mở cài đặt pin: đã bỏ giới hạn pin');
    tellStatus();
    return true;
  },
  openOemAutoStartSettings() {
    write('deeds', 'Mở cài đặt tự khởi chạy của hãng');
    return true;
  },

  startForegroundService: () => runService(true),
  stopForegroundService: () => runService(false),
  refreshForegroundServiceType: () => true,
  updateNotificationStats(activeRouteCount, acceptedToday, zaloConnected) {
    // Kept even while the service is stopped, and shown once it starts.
    figures = {activeRouteCount, acceptedToday, zaloConnected};
    showService();
    return true;
  },
  requestRebindListener: () => true,

  sendReply(dedupeKey, text) {
    if (!shown.has(dedupeKey)) return 'FAILED:unknown_notification';
    // Success means that the reply was handed to an open socket, not that it has arrived. The key
    // stays in `shown`, so the same notification can be answered again.
    return messenger.send({dedupeKey, text}) ? 'DIRECT_REPLY_SENT' : 'FAILED:offline';
  },

  kvGet: key => localStorage.getItem(key),
  kvSet: (key, value) =>
    attempt(() => {
      localStorage.setItem(key, value); // Throws when it is full.
      return true;
    }, false),
  kvRemove(key) {
    localStorage.removeItem(key);
    return true;
  },

  copyToClipboard(_, text) {
    // `execCommand` answers in the same step and fires a `copy` event, in which this puts the
    // text. Without `preventDefault` the browser would copy the selection instead.
    const fill = (event: ClipboardEvent) => {
      event.clipboardData?.setData('text/plain', text);
      event.preventDefault();
    };
    addEventListener('copy', fill);
    const isCopied = document.execCommand('copy');
    removeEventListener('copy', fill);
    // Keeps the text read ahead in step, without waiting for the next focus.
    if (isCopied) clipboard = text;
    return isCopied;
  },
  readFromClipboard: () => clipboard,

  openMapsSearch: query => openMaps(new URL(MAPS_SEARCH_URL + encodeURIComponent(query))),
  openMapsNavigation(destination, origin) {
    // Goes one folder up from the search address and into `dir`, which also drops the query.
    const url = new URL('../dir/', MAPS_SEARCH_URL);
    // A missing or empty origin adds no parameter at all.
    url.search = String(new URLSearchParams({api: '1', destination, ...(origin && {origin})}));
    return openMaps(url);
  },
};

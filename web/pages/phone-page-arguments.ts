/*
 * Supplies sample arguments for the operations that the phone page lists, looked up by operation
 * name. Each entry is a function, run at the moment of the call, so it can pick up what earlier
 * operations and events left in the shared record of results. That record is filled by the phone
 * page under the same names, which makes the order of presses matter: a recording has to be
 * stopped before it can be played, and a socket opened before anything can be sent on it.
 */
import type {RideNotificationEvent} from '../../src/device/ride-listener-module';
import type {VoiceRecordingResult} from '../../src/device/speech-module';
import type {HudRideQueueEntry} from '../../src/device/traffic-hud-module';
import type {ZaloSessionCredentials} from '../../src/zalo/client/client-records';
import type {DiscoveredGroup, QrState} from '../../src/zalo/phone/native-bridge';
import {ZALO_WEB_ENDPOINTS} from '../../src/zalo/wire/endpoints';
import {PATH} from '../../src/zalo/wire/wire-names';

/** What each operation answered and each event brought last: some operations need what another one gave. */
export const seen: Record<string, unknown> & {
  addListener?: RideNotificationEvent;
  stopVoiceRecording?: VoiceRecordingResult;
  addGroupsListener?: DiscoveredGroup[];
  addQrStateListener?: QrState;
  getSavedSession?: ZaloSessionCredentials | null;
  wsConnect?: unknown;
} = {};

/** Those that are not listed are called without any. */
export const readArguments = (operation: string): unknown[] => ARGUMENTS[operation]?.() ?? [];

/**
 * Shared by the clipboard and the spoken sample.
 */
const ROUTE = 'Nội Bài về Cầu Giấy';
/**
 * One point serves the sample zone, the map position and the offline searches, so a search is
 * centred exactly on the zone that was saved.
 */
const [lat, lng] = [21.029, 105.854];

/**
 * The queue update sends the whole entry, while the single-ride update sends only its id and
 * summary, so both speak of the same ride.
 */
const RIDE: HudRideQueueEntry = {
  rideId: 'r1',
  summary: 'Nội Bài → Cầu Giấy • 350k',
  timeLabel: '08:30',
  priceLabel: '350k',
  priceVnd: 350_000,
  isFreeFee: false,
  routeLabel: 'Nội Bài → Cầu Giấy',
  groupName: 'Sân bay Nội Bài',
  urgent: false,
  receivedAtMs: Date.now(),
};
const ZONE = {id: 'own-1', kind: 'speed_camera', name: 'Camera', roadName: '', lat, lng, speedLimitKmh: 50};
/**
 * Read on each call, so playing and transcribing use the latest recording; before the first one
 * they get the fallback.
 */
const recorded = () => seen.stopVoiceRecording?.base64 ?? '';
/**
 * Takes the first group of the list heard last, so opening and replying go to a group the phone
 * itself reported.
 */
const groupName = () => seen.addGroupsListener?.[0]?.groupName ?? '';

/**
 * The returned array is spread into the call, so a parameter that is itself a list needs a second
 * pair of brackets, as in updateHudRideQueue. Keys must match the adapters' member names; an
 * operation with no entry here is called with no arguments.
 */
const ARGUMENTS: Record<string, () => unknown[]> = {
  updateNotificationStats: () => [3, 2, true],
  sendReply: () => [seen.addListener?.dedupeKey ?? '', 'Em nhận'],
  kvGet: () => ['phone.note'],
  kvSet: () => ['phone.note', 'Xin chào'],
  kvRemove: () => ['phone.note'],
  copyToClipboard: () => ['PelmorChat', ROUTE],
  openMapsSearch: () => ['Sân bay Nội Bài'],
  openMapsNavigation: () => ['Sân bay Nội Bài', 'Hồ Gươm'],

  speak: () => [`${ROUTE}, 350 nghìn, đón 8 giờ 30`, 1, 0, 0],
  setVoiceId: () => [1],
  setAudioOutputRoute: () => ['media'],
  playAlertChime: () => [true],
  playAudioBase64: () => [recorded(), 'audio/mp4', 1.5],
  transcribeAudioBase64: () => [recorded()],
  downloadSttModel: () => [''],

  updateHudTraffic: () => [50, 'Camera phạt nguội tốc độ, còn 400 m'],
  updateHudRide: () => [RIDE.rideId, RIDE.summary],
  updateHudRideQueue: () => [[RIDE]],
  setOverspeedTolerance: () => [5],
  setThemeLight: () => [true],
  setPowerSaverMode: () => [true],
  updateMapState: () => [lat, lng, 40, []],
  setCameraMode: () => [true, false],
  zoomBy: () => [1],
  setCategoryFilter: () => [true, true, true, true],
  getOfflineZonesNear: () => [lat, lng, 3000, 3],
  getOfflineZonesNearAsync: () => [lat, lng, 3, 3],
  saveLocalOfflineZone: () => [ZONE],
  saveLocalOfflineZoneAsync: () => [ZONE],

  saveQrImageToGallery: () => [seen.addQrStateListener?.dataUrl ?? ''],
  openGroup: () => [groupName()],
  sendReplyToGroup: () => [groupName(), 'Em nhận'],
  httpRequest: () => [{url: ZALO_WEB_ENDPOINTS.idBase + PATH.qrGenerate, method: 'POST'}],
  downloadAudioBase64: () => [`${ZALO_WEB_ENDPOINTS.wpaBase}/audio`, ''],
  // Uses the cookies of the session last read by getSavedSession, so that operation has to be run
  // first for the connection to carry them.
  wsConnect: () => [ZALO_WEB_ENDPOINTS.wsBase, {Cookie: seen.getSavedSession?.cookies ?? ''}, SILENT],
  // Whatever wsConnect returned is handed back as the socket's handle, here and in wsClose.
  wsSend: () => [seen.wsConnect, new Uint8Array(4)],
  wsClose: () => [seen.wsConnect, 1000, ''],

  signVpsApiRequestHeaders: () => ['GET', '/api/auth/me'],
  keepAwake: () => ['phone', true],
};

/** The page hears the module's own events. */
const SILENT = {onOpen() {}, onBinaryFrame() {}, onError() {}, onClose() {}};

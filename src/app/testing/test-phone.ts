/*
 * Plays the phone and the rest of the app's surroundings for tests. One `phone` object holds both
 * what the phone answers, which a test sets, and what the app has done, which a test reads.
 * `outside` puts the app's real adapters over played native modules whose functions read and
 * change that object when they are called. Where a change is also reported as an event, the field
 * is changed first, so a listener that asks back gets the new state. Storage and login live in a
 * separate memory, which a second phone can take over to play a restart.
 */
import type {RoadgraphZone} from '../../core/geo/nearby-zones';
import {mergeOfflineZones, parseOfflineZonesJson} from '../../device/offline-zones';
import {createRideListenerAdapter} from '../../device/ride-listener';
import type {RideListenerEvents, RideListenerStatus} from '../../device/ride-listener-module';
import {createTtsBoostAdapter} from '../../device/speech';
import type {VoiceRecordingResult, VoiceStatus} from '../../device/speech-module';
import {createTrafficHudAdapter, NO_STATUS} from '../../device/traffic-hud';
import type {GpsFix, HudRideQueueEntry, TrafficHudEvents, TrafficHudStatus} from '../../device/traffic-hud-module';
import {createMemoryKeyValueBackend, type KeyValueBackend} from '../../store/key-value';
import type {Question} from '../../ui/dialog';
import {inferToastTone, type ToastTone} from '../../ui/toast-tone';
import type {ZaloSessionCredentials} from '../../zalo';
import type {PickedImageResult, ZaloBridgeEvents} from '../../zalo/phone/native-bridge';
import {createZaloDirectBridgeAdapter} from '../../zalo/phone/web-bridge';
import {createEvents} from '../base/events';
import type {AndroidPermission, Outside, RunState} from '../outside';

/** What the phone remembers through a restart of the app. */
export interface TestMemory {
  storage: KeyValueBackend;
  /**
   * Set to null when the app clears its login, so an app started later with this memory has none
   * either.
   */
  session: ZaloSessionCredentials | null;
}

export const createTestMemory = (): TestMemory => ({
  storage: createMemoryKeyValueBackend(),
  session: {cookies: 'session=1', imei: 'phone-1', uid: 'driver'},
});

/** A phone that writes down what the app does with it. The app's own adapters stand between the two. */
export function createTestPhone(memory: TestMemory, zaloClient: Outside['zaloClient']) {
  const listener = playEvents<RideListenerEvents>();
  const page = playEvents<ZaloBridgeEvents>();
  const traffic = playEvents<TrafficHudEvents>();
  const voice = playEvents<Record<'onVoiceReplayStopped' | 'onTtsSpeakFinished', undefined>>();
  const system = createEvents<{runState: RunState; keyboard: boolean}>();
  // `back` asks them in the order in which they were added and stops at the first that returns
  // true; the rest are not called.
  const backListeners = new Set<() => boolean>();

  const phone = {
    toasts: [] as {text: string; tone: ToastTone; act?: (() => void) | undefined}[],
    toastTexts: () => phone.toasts.map(({text}) => text),
    spoken: [] as string[],
    /** True: the one for urgent rides. */
    chimes: [] as boolean[],
    vibrations: 0,
    copied: [] as string[],
    opened: [] as string[],
    /** What the app asked of the messenger's login, in order. */
    loginSteps: [] as string[],
    /** Sent by the messenger's web page. */
    pageReplies: [] as {groupName: string; text: string}[],
    hudQueue: [] as HudRideQueueEntry[],
    questions: [] as Question[],
    isAwake: false,
    hasExited: false,
    hasRestarted: false,
    /** In the notification of the running service: active filters, rides of today, connected. */
    figures: [] as [number, number, boolean][],
    modelAddresses: [] as string[],

    /** Whenever the app asked for navigation or a search. */
    maps: [] as {target: string; origin: string | null}[],

    // What the phone answers.
    online: true,
    status: {
      permissionGranted: true,
      listenerConnected: true,
      foregroundServiceRunning: false,
      batteryOptimizationIgnored: true,
      oemFamily: 'generic',
      droppedEvents: 0,
    } as RideListenerStatus,
    voice: {ready: true, languageStatus: 'OK', activeBackend: 'NONE', kokoroError: null} as VoiceStatus,
    /** Of GPS and the floating display. Whether the app may know the place, `granted` says. */
    hud: {...NO_STATUS, overlayPermissionGranted: true, locationServiceEnabled: true} as TrafficHudStatus,
    /** Those that it knows without a network. */
    zones: [] as RoadgraphZone[],
    /** What the floating display says of the road. */
    hudTraffic: [] as {speedLimitKmh: number; warning: string}[],
    route: '',
    /** What it hears in every recording; null: it cannot put speech into words. */
    understands: null as string | null,
    canDownload: true,
    /** What the driver picks and records. */
    photo: {ok: true, base64: 'UEhPVE8=', mimeType: 'image/jpeg', width: 800, height: 600} as PickedImageResult,
    recording: {ok: true, base64: 'Vk9JQ0U=', mimeType: 'audio/mp4', durationMs: 4000} as VoiceRecordingResult,
    isRecording: false,
    /** In order. */
    played: [] as string[],
    granted: new Set<AndroidPermission>(['android.permission.POST_NOTIFICATIONS']),
    answerRequest: 'granted' as 'granted' | 'denied' | 'never',
    /** The button that the driver presses next. */
    answerQuestion: (_: Question): number | null => 1,
    canPageReply: true,
    canLogInFast: true,
    canCopy: true,
    canOpen: true,

    /** The car moves on. The app hears of it while GPS runs. */
    drives(fix: Partial<GpsFix>) {
      const {lastLat: lat, lastLng: lng, lastSpeedKmh: speedKmh, lastBearingDeg: bearingDeg} = phone.hud;
      const {tripDistanceM, maxSpeedKmh, tripStartMs} = phone.hud;
      // What `fix` leaves out stays as it was: `drives({speedKmh: 40})` keeps the place. A fix
      // counts as fresh unless it says `gpsStale: true`.
      const now = {lat, lng, speedKmh, bearingDeg, tripDistanceM, maxSpeedKmh, tripStartMs, gpsStale: false, ...fix};
      // Without GPS the move is lost: neither the listeners nor `phone.hud` get it, so the next
      // fix starts from the old place.
      if (!phone.hud.gpsRunning) return;
      // The first fresh fix sets `hasRealFix`, and later stale ones do not take it back. The
      // trip's figures go to the listeners but are not kept here.
      phone.hud = {
        ...phone.hud,
        hasRealFix: phone.hud.hasRealFix || !now.gpsStale,
        gpsStale: now.gpsStale,
        lastLat: now.lat,
        lastLng: now.lng,
        lastSpeedKmh: now.speedKmh,
        lastBearingDeg: now.bearingDeg,
      };
      traffic.tell('onGpsUpdate', now);
    },
    notifies: (event: RideListenerEvents['onRideNotification']) => listener.tell('onRideNotification', event),
    pageTells: page.tell,
    hudTells: traffic.tell,
    runState: (state: RunState) => system.tell('runState', state),
    keyboard: (isShown: boolean) => system.tell('keyboard', isShown),
    /** False: the app is left. */
    back: () => [...backListeners].some(act => act()),
    /** A text was spoken to its end. */
    hasSpoken: () => voice.tell('onTtsSpeakFinished', undefined),
    // Setting `phone.online` directly changes only what the app gets when it asks; this also tells
    // it.
    network(online: boolean) {
      phone.online = online;
      traffic.tell('onNetworkStatusChanged', {online});
    },
  };

  // Neither an empty string nor null gives words, so both answer `ok: false`. They differ in
  // `getSttStatus`, where only null makes speech recognition unavailable.
  const hear = () => ({ok: Boolean(phone.understands), text: phone.understands ?? '', latencyMs: 30});

  // `answer` is a function so that it is asked at each step: a test can still change
  // `canLogInFast` after the start. The step is written down even when it fails.
  const loginStep = (name: string, answer: () => boolean) => () => {
    phone.loginSteps.push(name);
    return answer();
  };

  function runService(foregroundServiceRunning: boolean) {
    phone.status = {...phone.status, foregroundServiceRunning};
    listener.tell('onStatusChanged', phone.status);
    return true;
  }

  // Returns the new state, not whether the call worked: `startGps` passes it on as it is, while
  // `stopGps` has to turn it round to answer true.
  function setGps(gpsRunning: boolean) {
    phone.hud = {...phone.hud, gpsRunning};
    return gpsRunning;
  }
  function setHudVisible(hudVisible: boolean) {
    phone.hud = {...phone.hud, hudVisible};
    traffic.tell('onHudVisibilityChanged', {visible: hudVisible});
    return true;
  }

  const outside: Outside = {
    nativeAdapter: createRideListenerAdapter({
      addListener: listener.addListener,
      getStatus: () => phone.status,
      startForegroundService: () => runService(true),
      stopForegroundService: () => runService(false),
      kvGet: memory.storage.get,
      kvSet: memory.storage.set,
      kvRemove: memory.storage.remove,
      copyToClipboard(_, text) {
        if (phone.canCopy) phone.copied.push(text);
        return phone.canCopy;
      },
      // `push` returns the new length, which is at least 1, so the comparison writes the figures
      // down and answers true in one step.
      updateNotificationStats: (...figures) => phone.figures.push(figures) > 0,
      sendReply: () => 'DIRECT_REPLY_SENT',
      // With `canOpen` false the `&&` stops before `push`: the app gets false and `maps` stays as
      // it was.
      openMapsNavigation: (target, origin) => phone.canOpen && phone.maps.push({target, origin}) > 0,
    }),
    ttsAdapter: createTtsBoostAdapter({
      addListener: voice.addListener,
      getStatus: () => phone.voice,
      // Rate, loudness and queue mode are not kept, and no text ends by itself: a test calls
      // `hasSpoken` to say that one is done.
      speak: text => phone.spoken.push(text) > 0,
      playAlertChime: isVip => phone.chimes.push(isVip) > 0,
      setVoiceId: voiceId => {
        phone.voice = {...phone.voice, voiceId};
        return voiceId;
      },
      setAudioOutputRoute(route) {
        phone.route = route;
        return true;
      },
      getSttStatus: () => ({available: phone.understands !== null, ready: true, modelId: 'test'}),
      transcribeAudioBase64: async () => hear(),
      async stopAndTranscribeRecording() {
        phone.isRecording = false;
        return hear();
      },
      async downloadSttModel(address) {
        // Written down before the outcome, so failed tries are in the list too.
        phone.modelAddresses.push(address);
        return {ok: phone.canDownload};
      },
      startVoiceRecording() {
        phone.isRecording = true;
        return {ok: true};
      },
      // True from the start of a recording until it is stopped, transcribed or cancelled;
      // meanwhile news is held back.
      isRecordingVoice: () => phone.isRecording,
      async stopVoiceRecording() {
        phone.isRecording = false;
        return phone.recording;
      },
      cancelVoiceRecording() {
        phone.isRecording = false;
        return true;
      },
      async playAudioBase64(base64) {
        phone.played.push(base64);
        // Resolves at once: the 4000 ms are only stated, and no event tells that the sound has run
        // out.
        return {ok: true, durationMs: 4000};
      },
      stopAudio() {
        voice.tell('onVoiceReplayStopped', undefined);
        return true;
      },
    }),
    zaloBridge: createZaloDirectBridgeAdapter({
      addListener: page.addListener,
      httpRequest: () => Promise.reject(new Error('Only the test client speaks to the messenger')),
      wsConnect: () => false,
      downloadAudioBase64: async () => ({ok: false}),
      startFastQrLogin: loginStep('start', () => phone.canLogInFast),
      cancelFastQrLogin: loginStep('cancel', () => true),
      pickImageForUpload: async () => phone.photo,
      refreshQr: loginStep('refresh page', () => true),
      reloadChat: loginStep('reload page', () => true),
      getSavedSession: () => memory.session,
      clearSavedSession() {
        memory.session = null;
        return true;
      },
      sendReplyToGroup(groupName, text) {
        if (phone.canPageReply) phone.pageReplies.push({groupName, text});
        return phone.canPageReply;
      },
    }),
    hudAdapter: createTrafficHudAdapter({
      addListener: traffic.addListener,
      isInternetAvailable: () => phone.online,
      // `granted` comes last so that it overrules whatever `hud` holds, and the two cannot
      // disagree.
      getStatus: () => ({...phone.hud, locationPermissionGranted: phone.granted.has(LOCATION)}),
      async getCurrentLocationOnce() {
        const {locationServiceEnabled, gpsStale, lastLat: lat, lastLng: lng, lastSpeedKmh: speedKmh} = phone.hud;
        // The permission is checked first: with neither permission nor location service the error
        // is `LOCATION_PERMISSION_DENIED`. GPS need not be running.
        if (!phone.granted.has(LOCATION)) return {ok: false, error: 'LOCATION_PERMISSION_DENIED'};
        if (!locationServiceEnabled || gpsStale) return {ok: false, error: 'LOCATION_UNAVAILABLE'};
        return {ok: true, lat, lng, speedKmh};
      },
      // Without the permission this also switches off a GPS that was running, and answers false.
      startGps: () => setGps(phone.granted.has(LOCATION)),
      stopGps: () => !setGps(false),
      // Without the overlay permission nothing is shown, no event is sent and the answer is false.
      showHud: () => phone.hud.overlayPermissionGranted && setHudVisible(true),
      hideHud: () => setHudVisible(false),
      updateHudTraffic: (speedLimitKmh, warning) => phone.hudTraffic.push({speedLimitKmh, warning}) > 0,
      updateMapState: () => true,
      getOfflineZonesNearJsonAsync: async () => JSON.stringify(phone.zones),
      async saveLocalOfflineZoneAsync(zone) {
        // `zone` is the JSON of a single zone; the brackets make a list of it for the parser.
        phone.zones = mergeOfflineZones(phone.zones, parseOfflineZonesJson(`[${zone}]`));
        return true;
      },
      updateHudRideQueue(entries) {
        phone.hudQueue = JSON.parse(entries);
        return true;
      },
    }),
    zaloClient,

    // A missing tone is worked out from the text. `act` is kept, so a test can call it as if the
    // driver had used the toast.
    toast: (text, tone = inferToastTone(text), _ms, act) => void phone.toasts.push({text, tone, act}),
    async ask(question) {
      // Written down before the answer is chosen, so `answerQuestion` already finds it in
      // `questions`.
      phone.questions.push(question);
      return phone.answerQuestion(question);
    },
    androidVersion: 34,
    permission: {
      check: async name => phone.granted.has(name),
      async request(name) {
        // The answers 'denied' and 'never' leave `granted` untouched, so a permission held before
        // is still held.
        if (phone.answerRequest === 'granted') phone.granted.add(name);
        return phone.answerRequest;
      },
    },
    async open(link) {
      // The function is async, so the app meets a rejected promise, and `opened` stays unchanged.
      if (!phone.canOpen) throw new Error('Nothing opens it');
      phone.opened.push(link);
    },
    async openAppSettings() {
      phone.opened.push('app settings');
    },
    vibrate: () => void phone.vibrations++,
    keepAwake(on) {
      phone.isAwake = on;
    },
    onRunState: act => system.on('runState', act),
    onKeyboard: act => system.on('keyboard', act),
    onBack(act) {
      backListeners.add(act);
      return () => void backListeners.delete(act);
    },
    exitApp() {
      // Only noted: the app runs on until the test stops it.
      phone.hasExited = true;
    },
    restart() {
      phone.hasRestarted = true;
    },
  };
  // The same object, not a copy: a field that a test sets is the one that the functions in
  // `outside` read.
  return Object.assign(phone, {outside});
}

const LOCATION = 'android.permission.ACCESS_FINE_LOCATION';

/** The events of one native module. */
function playEvents<Events>() {
  const {on, tell} = createEvents<Events>();
  // The adapters expect an object with `remove`, while `on` returns the removing function itself;
  // this wraps the one in the other.
  const addListener = (event: keyof Events, act: (payload: never) => void) => ({
    remove: on(event, payload => act(payload as never)),
  });
  return {addListener, tell};
}

// Starts the phone's bundle as Android does, and goes through what a driver lives from: an offer is shown and read aloud,
// and another one is answered while he looks at his map.
import {readFileSync} from 'node:fs';
import {startPhone} from './bare-phone.mjs';

const state = {
  filters: [
    {id: 'toTown', name: 'Về phố', mode: 'visual', originIds: ['noi_bai'], destIds: ['cau_giay']},
    {
      id: 'toAirport',
      name: 'Ra sân bay',
      mode: 'visual',
      originIds: ['cau_giay'],
      destIds: ['noi_bai'],
      autoAccept: true,
    },
  ],
  selectedZaloGroupIds: ['Sân bay'],
  driverProfile: {onboardingCompleted: true},
  uiSettings: {autoAcceptDelayMs: 500},
};
const stored = new Map([['quillbern.app_state.v1', JSON.stringify(state)]]);
const spoken = [];
const answeredKeys = [];

const events = {addListener(_event) {}, removeListeners(_count) {}};
const bundle = readFileSync('build/index.android.js', 'utf8');
const phone = startPhone(bundle, {
  QuillbernRideListener: {
    ...events,
    getStatus: () => ({
      permissionGranted: true,
      listenerConnected: true,
      foregroundServiceRunning: true, // Android has ended the app, but not its service.
      batteryOptimizationIgnored: true,
      oemFamily: 'generic',
      droppedEvents: 0,
    }),
    startForegroundService() {
      phone.startTask('Watch');
      return true;
    },
    sendReply(key, _text) {
      answeredKeys.push(key);
      return 'DIRECT_REPLY_SENT';
    },
    kvGet: key => stored.get(key) ?? null,
    kvSet: (key, text) => Boolean(stored.set(key, text)),
  },
  QuillbernTtsBoost: {...events, speak: (text, _rate, _gainDb, _queueMode) => spoken.push(text) > 0},
  QuillbernZaloWebBridge: null,
  QuillbernTrafficHud: null,
  PelmorGuard: null,
  KeepAwake: null,
});

function post(dedupeKey, text) {
  const now = Date.now();
  phone.tell('onRideNotification', {
    packageName: 'example.zalo',
    groupId: 'nls_Sân bay',
    groupName: 'Sân bay',
    senderName: 'Lan',
    text,
    receivedAtMs: now,
    postTimeMs: now,
    canDirectReply: true,
    dedupeKey,
  });
}

await phone.until('the first screen', () => phone.isShown('Canh cuốc'));
post('shown', 'Nội Bài về Cầu Giấy 350k');
await phone.until('the card of an offer', () => phone.isShown('Nhận chuyến'));
await phone.until('an offer read aloud', () => spoken.some(text => text.includes('Cầu Giấy')));
phone.openOtherApp();
post('answered', 'Cầu Giấy đi Nội Bài 250k');
await phone.until('an answer behind another app', () => answeredKeys.includes('answered'));

// No run reaches every line, so what the engine lacks is also looked for by name.
const lacking = bundle.match(
  /\.toSorted\(|\.groupBy\(|\bstructuredClone\(|\bIntl\.(?!Collator|NumberFormat|DateTimeFormat)\w+/,
);
if (lacking) throw new Error(`The phone's engine has no ${lacking[0]}`);
console.log("The phone's bundle starts, shows and speaks an offer, and answers another behind the driver's map.");
process.exit(0); // The app would go on.

/*
 * Sends settings through export and import and feeds the import damaged or odd texts. The round
 * trip shows that nothing gets lost, the refusals show which of two messages the driver reads, and
 * the tables show how single fields are repaired. The clock stands still for the whole file, since
 * the export time and the time of a newly added blocked sender both come from it.
 */
import {expect, test, vi} from 'vitest';
import type {BackupDocument} from './backup-document';
import {exportConfigJson} from './backup-export';
import {importConfigJson} from './backup-import';
import {normalizeBroadcastPresets} from './broadcast-records';
import {normalizeTrafficSettings} from './driver-settings';
import {audioSettings, uiSettings} from './fixture';
import {sanitizePersistedRideHistory} from './ride-history';

// Shows up as 1970-01-01T00:00:09.000Z in the round trip and as createdAtMs 9000 of a sender who
// was known only by id.
vi.useFakeTimers({now: 9000});

const anhBa = {blockedZaloId: 'u1', displayName: 'Anh Ba', reason: 'huỷ', createdAtMs: 5};

/** Of a driver who has changed everything. */
const settings = {
  filters: [{id: 'f', name: 'Nội Bài', mode: 'visual', originIds: ['cau-giay'], destIds: [], replyTemplate: 'ok'}],
  disabledFilterIds: ['f'],
  blockedGroupNames: ['Chợ'],
  blockedSenderIds: ['u1'],
  blockedSenders: [anhBa],
  groupRules: [{groupName: 'Xe ghép', mode: 'VIP', replyTemplate: 'ok', customReplyTemplate: 'ok', pinned: true}],
  bookedSlots: [{startMinute: 60, endMinute: 90, cardId: 'c'}],
  driverProfile: {vehicleSeats: 7, excludeParcels: true, onboardingCompleted: true, fuelType: 'ev'},
  uiSettings,
  audioSettings,
  trafficSettings: normalizeTrafficSettings({
    warningDistanceM: 200,
    mapCategories: {toll: false},
    autoHudOnNavigate: true,
  }),
  globalRejectKeywords: ['hàng'],
  replyTemplates: [{id: 't', name: 'T', content: 'ok'}],
  customReplyTemplates: [{id: 't', name: 'T', content: 'ok'}],
  broadcastPresets: normalizeBroadcastPresets([{name: 'Sáng', groupIds: ['g']}]),
  locationClusters: [{id: 'l', name: 'Phố cổ', terms: ['Hàng Bạc']}],
  customCorridorPlaces: [{id: 'p', name: 'Nhà', kind: 'custom', lat: 21, lng: 105, createdAtMs: 5}],
  rideHistory: sanitizePersistedRideHistory([{id: 'r', receivedAtMs: 5, text: 'đón 7h', replyDetail: 'x'}]),
  zaloDirectEnabled: false,
  trafficVoiceEnabled: false,
  dispatchEnabled: true,
  autoAcceptDelayMs: 7000,
  dispatchServerUrl: 'https://a.vn',
} satisfies Partial<BackupDocument>;

test('a new phone gets every setting of the old one', () => {
  // Values that were given only inside a group of settings come out at the top level as well:
  // autoHudOnNavigate, for one, was set in trafficSettings alone.
  expect(importConfigJson(exportConfigJson(settings))).toEqual({
    schemaVersion: 1,
    exportedAtIso: '1970-01-01T00:00:09.000Z',
    ...settings,
    ...audioSettings,
    quietHours: uiSettings.quietHours,
    autoHudOnNavigate: true,
    powerSaverMode: true,
    preferredLandscapeCarMode: true,
  });
});

const DAMAGED = 'Mã sao lưu không đúng định dạng hoặc bị thiếu ký tự.';
const DAMAGED_ROUTES = 'Danh sách tuyến trong mã sao lưu bị lỗi, vui lòng sao chép lại đầy đủ.';

test('a backup that was cut off anywhere is refused', () => {
  const json = exportConfigJson(settings);
  // The closing brace of the document is its last character, so no shorter piece is whole JSON.
  // Length 0 tries the empty text.
  for (let length = 0; length < json.length; length++) {
    expect(() => importConfigJson(json.slice(0, length))).toThrow(DAMAGED);
  }
});

// The first five fail on the shape of the document: the version must be the number 1 and filters
// must be a list. The last two get past that, and a single bad filter beside a good one refuses
// the whole backup.
test.each([
  ['null', DAMAGED],
  ['[{"schemaVersion": 1, "filters": []}]', DAMAGED],
  ['{"schemaVersion": "1", "filters": []}', DAMAGED],
  ['{"schemaVersion": 2, "filters": []}', DAMAGED],
  ['{"schemaVersion": 1}', DAMAGED],
  ['{"schemaVersion": 1, "filters": [{"id": "a", "name": "A"}, {"id": "b"}]}', DAMAGED_ROUTES],
  ['{"schemaVersion": 1, "filters": [null]}', DAMAGED_ROUTES],
])('%s is refused', (json, message) => {
  expect(() => importConfigJson(json)).toThrow(message);
});

/**
 * The fields come last, so a case can replace the version or the filters too. Going through text
 * drops keys that are undefined, as in a real backup.
 */
const read = (fields: object) => importConfigJson(JSON.stringify({schemaVersion: 1, filters: [], ...fields}));

test('what a backup does not tell is left out, but for the lists and switches that every backup has', () => {
  // Expected twice, once as audioSettings and once spread over the top level.
  const audio = {
    ttsEnabled: true,
    ttsRate: 1.05,
    ttsGainDb: 6,
    kokoroVoiceId: 0,
    vibrateEnabled: true,
    keepAwakeEnabled: true,
  };
  // Comparing entries is stricter than comparing objects: toEqual would pass over a key that is
  // there but undefined, and over the order of the keys. Values of the wrong type, such as
  // quietHours 5, count as not told.
  expect(Object.entries(read({exportedAtIso: 'x', quietHours: 5, groupRules: {}, uiSettings: []}))).toEqual(
    Object.entries({
      schemaVersion: 1,
      exportedAtIso: 'x',
      filters: [],
      disabledFilterIds: [],
      blockedGroupNames: [],
      blockedSenderIds: [],
      audioSettings: audio,
      ...audio,
      preferredLandscapeCarMode: false,
    }),
  );
});

// A usable value at the top level wins over the one inside its group, even when it is false. One
// of the wrong type gives way: the text '1.2' loses to 0.9, and null loses to voice 1. A number
// that is no known voice does not give way but becomes 0. Among the blocked ids, 'U1' is the same
// as 'u1' whatever its case, so just 'Anh Ba' is added, with the id as the name.
test.each<[object, object]>([
  [
    {ttsRate: 1.2, audioSettings: {ttsRate: 0.9}},
    {ttsRate: 1.2, audioSettings: {ttsRate: 1.2}},
  ],
  [{ttsRate: '1.2', audioSettings: {ttsRate: 0.9}}, {ttsRate: 0.9}],
  [{kokoroVoiceId: null, audioSettings: {kokoroVoiceId: 1}}, {kokoroVoiceId: 1}],
  [{kokoroVoiceId: 2, audioSettings: {kokoroVoiceId: 1}}, {kokoroVoiceId: 0}],
  [{chimeMode: 'loud'}, {chimeMode: 'vip'}],
  [{quietHours: 'x', uiSettings: {quietHours: {enabled: 1}}}, {quietHours: {enabled: true, startMinute: 1380}}],
  [{powerSaverMode: false, uiSettings: {powerSaverMode: true}}, {powerSaverMode: false}],
  [{uiSettings: {themeMode: 'blue', pauseUntilMs: null}}, {uiSettings: {themeMode: 'auto', pauseUntilMs: null}}],
  [
    {blockedSenderIds: ['U1', 'Anh Ba'], blockedSenders: [anhBa]},
    {blockedSenders: [anhBa, {blockedZaloId: 'Anh Ba', displayName: 'Anh Ba', createdAtMs: 9000}]},
  ],
  [{blockedSenderIds: ['u1']}, {blockedSenderIds: ['u1']}],
  [
    {
      groupRules: [
        {groupName: ' A ', mode: 'VIP', replyTemplate: 5, replyTemplateId: null},
        {groupName: ' ', mode: 'VIP'},
        null,
      ],
    },
    {groupRules: [{groupName: 'A', mode: 'VIP', replyTemplateId: null}]},
  ],
])('a backup with %j is read as %j', (fields, expected) => {
  // Looks at the named fields alone, but lists must have the same length, so a blank or null group
  // rule that got through would fail here.
  expect(read(fields)).toMatchObject(expected);
});

/*
 * Checks how readAppState builds a whole state out of any stored record. The sample `used` fills
 * the state with values that reading must leave as they are, so it serves as input and as expected
 * result: first whole, then with one part at a time replaced by something wrong. The other tests
 * read small partial records and look at fields that are derived from several stored ones. A fixed
 * time is passed in where the result depends on the clock.
 */
import {describe, expect, test} from 'vitest';
import {DEFAULT_VN_LOCATION_CLUSTERS} from '../core/places/clusters';
import {type AppState, createDefaultAppState, readAppState} from './app-state';
import {audioSettings, uiSettings} from './fixture';

/**
 * Reading needs a clock that stands still: struckOutRides keeps only rides that are recent at this
 * time, and blocked senders stored without a time get this one.
 */
const NOW = 1_760_000_000_000;

const ride: AppState['rideHistory'][number] = {
  id: 'c1',
  receivedAtMs: 21,
  sourceKind: 'zalo-web',
  groupId: 'g1',
  groupName: 'Sân bay',
  senderName: 'Chị Tư',
  text: 'nb về phố 300k',
  filterId: 'route_1',
  filterName: 'Nội Bài về phố',
  score: 90,
  priceVnd: 300_000,
  departureMinute: null,
  isMention: false,
  replyText: 'ok',
  spokenText: null,
  status: 'ACCEPTED',
  replyOutcome: null,
};

/** One entry in every list, and nothing as it is by default. */
const used: AppState = {
  schemaVersion: 1,
  deviceId: ' qbn_0123 ',
  filters: [
    {
      id: 'route_1',
      name: 'Nội Bài về phố',
      mode: 'visual',
      originIds: ['noi-bai'],
      destIds: [],
      destClusterIds: ['cum_1'],
      autoAcceptMaxCount: 3,
      replyTemplate: 'ok',
    },
  ],
  disabledFilterIds: ['route_1'],
  blockedGroupNames: ['Xe tải'],
  blockedSenderIds: ['u1'],
  blockedSenders: [{blockedZaloId: 'u1', displayName: 'Anh Ba', createdAtMs: 5}],
  groupRules: [
    {groupName: 'Xe tải', mode: 'MUTED', updatedAtMs: 7},
    {groupName: 'Sân bay', mode: 'VIP', replyTemplate: 'nhận', customReplyTemplate: 'nhận'},
  ],
  selectedZaloGroupIds: ['g1'],
  watchedGroupNames: [{groupId: '1234', groupName: 'Xe ghép'}],
  bookedSlots: [{startMinute: 600, endMinute: 660, cardId: 'c1'}],
  driverProfile: {vehicleSeats: 7, excludeParcels: true, onboardingCompleted: false, fuelType: 'ev'},
  uiSettings,
  audioSettings,
  dispatchSettings: {enabled: true, serverUrl: 'http://10.0.2.2:5173'},
  acceptsAs: 'driver',
  lastAccount: {id: 'a0', displayName: 'An', backedUpAtMs: 5, untilMs: 6, messengerId: 'driver'},
  leftWriting: [
    {
      accountId: 'a2',
      drafts: [{id: 'bd_2', title: 'Về', text: 'Về HN', maskPhone: true, createdAtMs: 12}],
    },
  ],
  cloudSession: {
    token: 't',
    user: {id: 'a1', phone: '0900000001', displayName: '', activeDeviceId: '', sessionVersion: 2},
    kickedPreviousDevice: false,
  },
  lastCloudBackupAtMs: 11,
  ridesSavedAtMs: 10,
  accountRead: 'backup',
  isBackupDue: true,
  zaloDirectEnabled: false,
  trafficVoiceEnabled: false,
  autoAcceptDelayMs: 7000,
  globalRejectKeywords: ['hàng'],
  replyTemplates: [{id: 'tpl_1', name: 'Nhanh', content: 'Nhận {gia}'}],
  customReplyTemplates: [{id: 'custom_tpl_1', name: 'Của em', content: 'Nhận ạ'}],
  trafficSettings: {
    warningDistanceM: 800,
    overspeedToleranceKmh: 5,
    mapCategories: {camera: false, speed: true, toll: true, community: true},
    voiceCategories: {camera: true, speed: true, toll: false, community: true},
    autoHudOnNavigate: true,
    voiceCadence: 'detailed',
    schoolZoneEnabled: false,
  },
  broadcastPresets: [
    {id: 'bp_1', name: 'Sáng', groupIds: ['g1'], maskPhoneDefault: true, repeatIntervalSec: 45, maxRounds: 1},
  ],
  broadcastDrafts: [{id: 'bd_1', title: 'Chuyến về', text: 'Trống xe về HN', maskPhone: false, createdAtMs: 13}],
  lastBroadcastGroupIds: ['g1'],
  locationClusters: [{id: 'cum_1', name: 'Phố cổ', terms: ['Hàng Bạc']}],
  liveCorridor: {
    corridor: {
      id: 'r1',
      originName: 'Hà Nội',
      destName: 'Hải Phòng',
      origin: {lat: 21, lng: 105.8},
      dest: {lat: 20.8, lng: 106.7},
      points: [
        {lat: 21, lng: 105.8},
        {lat: 20.8, lng: 106.7},
      ],
      cumulativeKm: [0, 96],
      totalKm: 96,
      estimatedDurationMin: 110,
      source: 'osrm-server',
      createdAtMs: 15,
    },
    maxCorridorWidthKm: 3,
    maxBacktrackKm: 0,
    maxDetourKm: 4,
    detourCheckMode: 'off',
    verifyDetourViaServer: false,
    autoAccept: true,
    allowUnknownLocation: false,
  },
  customCorridorPlaces: [{id: 'p1', name: 'Nhà em', kind: 'custom', lat: 21, lng: 105.8, createdAtMs: 17}],
  pinnedCardIds: ['c1'],
  autoAcceptAcceptedCounts: {route_1: 2},
  remoteAppConfig: {announcement: {text: 'Bảo trì', updatedAtMs: 19}},
  dismissedAnnouncementUpdatedAtMs: 19,
  rideHistory: [ride],
  struckOutRides: [{...ride, id: 'c2', receivedAtMs: NOW}],
  unseenNotices: [{msgId: 'm1', threadId: 'u2', senderName: 'Chị Tư', text: 'đón ở cột 9', timestampMs: 23}],
};

test('keeps every good value, and no field that it does not know', () => {
  // dailyExpenses is no field of the state and must be dropped. The muted name and the blocked id
  // in `used` already have their rule and their sender, so merging them adds nothing and the lists
  // come back equal.
  expect(readAppState({...used, dailyExpenses: []}, NOW)).toStrictEqual(used);
});

test('a damaged value costs its own field at most, and what was read is not changed', () => {
  const whole = readAppState({...used}, NOW);
  // Damage to the key may rightly show in the value too. With blockedGroupNames damaged to ['x'],
  // withMutedGroups adds a MUTED rule for "x" to groupRules.
  const fedBy = new Map([
    ['blockedGroupNames', 'groupRules'],
    ['blockedSenderIds', 'blockedSenders'],
  ]);
  // Name and mode are good and only the reply has the wrong type, so this is a rule that is
  // damaged in one part, not as a whole.
  const rule = {groupName: 'A', mode: 'VIP', replyTemplate: 5};
  for (const wrong of [null, 5, 'x', {}, [null], [rule]]) {
    for (const [field, value] of Object.entries(used)) {
      // Overwrites the damaged field, and the one it feeds, with 0 on both sides, which takes them
      // out of the comparison. A field that feeds no other just names itself twice.
      const own = {[field]: 0, [fedBy.get(field) ?? field]: 0};
      for (const damaged of withEachPartAs(wrong, value)) {
        // Modules run in strict mode, so a reader that wrote to a frozen object would throw here
        // instead of changing it unnoticed.
        const state = readAppState(Object.freeze({...used, [field]: damaged}), NOW);
        expect({...state, ...own}, `${field}: ${JSON.stringify(damaged)}`).toEqual({...whole, ...own});
      }
    }
  }
});

test('a new state has a new device id and asks for the first set-up', () => {
  const state = createDefaultAppState();
  expect(state).toMatchObject({filters: [], driverProfile: {onboardingCompleted: false}, zaloDirectEnabled: true});
  expect(state).not.toHaveProperty('customCorridorPlaces');
  // An empty record holds no usable device id, so each call generates its own.
  expect(createDefaultAppState().deviceId).not.toBe(state.deviceId);
});

describe('what is stored in another form, or twice', () => {
  test('muted groups and blocked posters that are kept by name or id alone', () => {
    const state = readAppState(
      {
        groupRules: [{groupName: 'Sân Bay', mode: 'VIP'}],
        blockedGroupNames: ['sân bay', ' Xe tải', ' xe tải'],
        blockedSenders: [{blockedZaloId: 'u1', displayName: ' Anh Ba '}],
        blockedSenderIds: ['U1', 'anh ba', ' u2 '],
      },
      NOW,
    );
    // "sân bay" has a rule already, as names are compared in lower case. " Xe tải" keeps its
    // leading blank, for these names are not trimmed, and " xe tải" is then the same name again.
    expect(state.groupRules).toEqual([
      {groupName: 'Sân Bay', mode: 'VIP'},
      {groupName: ' Xe tải', mode: 'MUTED'},
    ]);
    // "U1" is the known id in another case, and "anh ba" is the display name of that same sender,
    // so neither is added. Only " u2 " is new: trimmed, it serves as both id and name.
    expect(state.blockedSenders).toEqual([
      {blockedZaloId: 'u1', displayName: 'Anh Ba', createdAtMs: NOW},
      {blockedZaloId: 'u2', displayName: 'u2', createdAtMs: NOW},
    ]);
  });

  const filter = (id: string) => ({id, name: id});
  // Without a stored onboardingCompleted the answer is guessed from signs of use. One filter is
  // not enough, two are; a stored false outweighs both. A driverProfile that lacks the field still
  // leaves it to the guess. zaloDirectEnabled counts by its raw value, so 1 will do although it is
  // no boolean.
  test.each([
    [{filters: [filter('a')]}, false],
    [{filters: [filter('a'), filter('b')]}, true],
    [{filters: [filter('a'), filter('b')], driverProfile: {onboardingCompleted: false}}, false],
    [{blockedGroupNames: ['Xe tải'], driverProfile: {vehicleSeats: 7}}, true],
    [{rideHistory: used.rideHistory}, true],
    [{cloudSession: used.cloudSession}, true],
    [{zaloDirectEnabled: 1}, true],
  ])('%j: the first set-up is behind the driver: %s', (stored, done) => {
    expect(readAppState(stored, NOW).driverProfile.onboardingCompleted).toBe(done);
  });

  // The delay in uiSettings counts only if the record has no autoAcceptDelayMs of its own. A null
  // there is still a field, so it gives 0 and not 1500. 7000 is kept at the top, as in `used`, but
  // not in uiSettings, and 25,000 is cut to 10,000.
  test.each([
    [{uiSettings: {autoAcceptDelayMs: 1500}}, 1500],
    [{uiSettings: {autoAcceptDelayMs: 7000}}, 0],
    [{uiSettings: {autoAcceptDelayMs: 1500}, autoAcceptDelayMs: null}, 0],
    [{autoAcceptDelayMs: 25_000}, 10_000],
  ])('%j waits %d ms before it accepts', (stored, delay) => {
    expect(readAppState(stored, NOW).autoAcceptDelayMs).toBe(delay);
  });

  test('copies of built-in clusters go unless a filter needs them', () => {
    const [first, second] = DEFAULT_VN_LOCATION_CLUSTERS;
    // The blank before the id must not matter: clusters are matched against the filters as already
    // read, not as stored. No filter names the first cluster, so it goes.
    const state = readAppState({
      locationClusters: [first, second],
      filters: [{...filter('a'), destClusterIds: [` ${second?.id}`]}],
    });
    expect(state.locationClusters).toEqual([second]);
  });
});

/** The value with one of its parts replaced, each in turn and at last itself; all frozen. */
function withEachPartAs(wrong: unknown, value: unknown): unknown[] {
  // Each variant is parsed anew from this text, so freezing its objects leaves the sample itself
  // alone.
  const json = JSON.stringify(value);
  let parts = 0;
  // JSON.parse calls the function once for each value, inner ones first and the whole last, so
  // this counts the parts: ["a"] has two, the text and the list.
  JSON.parse(json, () => void parts++);
  return Array.from({length: parts}, (_, replaced) => {
    let part = 0;
    // Counts in that same order and swaps the part whose turn it is. For ["a"] and a wrong value
    // of 5 the results are [5] and then 5. A swapped-in value is not walked again, so the
    // numbering holds.
    return JSON.parse(json, (_, stored) => Object.freeze(part++ === replaced ? wrong : stored));
  });
}

/*
 * Restores backups onto a phone that shares some entries with them and has some of its own. There
 * are two ways in: restoreBackup alone, as when the driver asks for it, and keepOwn on its result,
 * as after a login. keepOwn needs the state from before the restore as well, to tell what the
 * phone alone had and what was switched off there. A final table checks single fields that a
 * backup tells or leaves out.
 */
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../core/filters/build-visual-route-filter';
import {type AppState, readAppState} from './app-state';
import {importConfigJson} from './backup-import';
import {holdsMore, keepOwn, restoreBackup} from './backup-restore';
import {uiSettings} from './fixture';

/**
 * Accepts by itself unless a case says otherwise, so an autoAccept of false in a result was put
 * there by the code under test or by the case.
 */
const filter = (id: string, fields = {}) => ({
  ...buildVisualRouteFilter({id, originId: 'noi_bai', destId: 'cau_giay'}),
  autoAccept: true,
  ...fields,
});
const read = (fields: object) => importConfigJson(JSON.stringify({schemaVersion: 1, filters: [], ...fields}));
const slot = (cardId?: string, startMinute = 0) => ({startMinute, endMinute: 90, ...(cardId && {cardId})});

/**
 * 'own' and 'mine' exist on the phone alone, 'both' and 'shared' also in the backup. The filter
 * 'own' refers to the cluster 'old town', which decides whether that cluster outlives a login.
 */
const phone = readAppState({
  filters: [filter('own', {originClusterIds: ['old town']}), filter('both')],
  disabledFilterIds: ['own', 'both'],
  groupRules: [
    {groupName: 'Chợ Xe', mode: 'MUTED'},
    {groupName: 'Nội Bài', mode: 'VIP'},
  ],
  blockedSenders: [{blockedZaloId: 'u1', displayName: 'Anh Ba', createdAtMs: 5}],
  locationClusters: [{id: 'old town', name: 'Phố cổ', terms: ['Hàng Bạc']}],
  rideHistory: [
    {id: 'mine', receivedAtMs: 10, status: 'ACCEPTED', sentAcceptAtMs: 20},
    {id: 'shared', receivedAtMs: 9, status: 'ACCEPTED', sentAcceptAtMs: 20},
  ],
  bookedSlots: [slot('mine'), slot('shared'), slot()],
  uiSettings: {...uiSettings, autoAcceptDelayMs: 500},
  customReplyTemplates: [{id: 't', name: 'T', content: 'ok'}],
});
/**
 * The group 'nội bài' differs from the phone's just in case and so counts as the same one. The
 * ride 'shared' has gone further here than on the phone.
 */
const backup = {
  filters: [filter('both', {name: 'Mới'}), filter('there')],
  groupRules: [{groupName: 'nội bài', mode: 'NORMAL'}],
  blockedSenders: [{blockedZaloId: 'u2', displayName: 'Anh Tư', createdAtMs: 5}],
  locationClusters: [{id: 'lake', name: 'Hồ Tây', terms: ['Quảng An']}],
  rideHistory: [{id: 'shared', receivedAtMs: 9, status: 'COMPLETED', completedAtMs: 30}],
  bookedSlots: [slot(undefined, 30)],
};

test('asked for, the backup takes the place of all but the rides that only the phone knows', () => {
  const state = restoreBackup(phone, read(backup));
  // The hours of 'mine' stay because its line in the history is still the phone's. Those of
  // 'shared' go, as its line now comes from the backup, and so do the hours without a card.
  expect(state).toMatchObject({
    filters: backup.filters,
    disabledFilterIds: [],
    groupRules: backup.groupRules,
    blockedSenders: [...backup.blockedSenders, ...phone.blockedSenders],
    locationClusters: backup.locationClusters,
    rideHistory: [{id: 'mine'}, {id: 'shared', status: 'COMPLETED'}],
    bookedSlots: [slot('mine'), slot(undefined, 30)],
    driverProfile: {onboardingCompleted: true},
    customReplyTemplates: phone.customReplyTemplates,
  });
  // The ride 'mine' and the blocked 'u1' are missing from the backup. An empty phone gains nothing
  // beyond it, so the next line expects false.
  expect(holdsMore(state, read(backup))).toBe(true);
  expect(holdsMore(restoreBackup(readAppState({}), read(backup)), read(backup))).toBe(false);
});

test('after a login the phone keeps what only it has, and such a filter no longer takes rides by itself', () => {
  const state = keepOwn(phone, restoreBackup(phone, read(backup)));
  expect(state.filters.map(({id, name, autoAccept}) => [id, name, autoAccept])).toEqual([
    ['both', 'Mới', true],
    ['there', backup.filters[1]?.name, true],
    ['own', phone.filters[0]?.name, false],
  ]);
  // The muted group that only the phone has brings its name into blockedGroupNames. The cluster
  // 'old town' stays because the kept filter uses it, and both filters stay disabled although the
  // backup disables none.
  expect(state).toMatchObject({
    disabledFilterIds: ['own', 'both'],
    groupRules: [backup.groupRules[0], {groupName: 'Chợ Xe', mode: 'MUTED'}],
    blockedGroupNames: ['Chợ Xe'],
    blockedSenders: [{blockedZaloId: 'u2'}, {blockedZaloId: 'u1'}],
    locationClusters: [{id: 'old town'}, {id: 'lake'}],
  });
});

test('what the driver has switched off on this phone does not come back on with a login', () => {
  // The phone knows the second group by an older name, so it is found by its groupId.
  const [a, b] = [
    {groupName: 'A', mode: 'NORMAL'},
    {groupName: 'B', groupId: '1', mode: 'NORMAL'},
  ];
  // A snapshot is set and no filter accepts, which keepOff takes as everything switched off with
  // one press. Filters and groups new to this phone then stay off too.
  const byHand = readAppState({
    filters: [filter('both', {autoAccept: false})],
    groupRules: [a, {...b, groupName: 'B cũ', autoAccept: false}],
    uiSettings: {pauseUntilMs: 99, quickAutoAcceptSnapshot: {filterIds: ['both'], groupIds: []}},
    zaloDirectEnabled: false,
  });
  const answering = read({
    filters: [filter('both'), filter('there')],
    groupRules: [a, b].map(rule => ({...rule, autoAccept: true})),
    uiSettings: {pauseUntilMs: null, quickAutoAcceptSnapshot: null},
    zaloDirectEnabled: true,
  });
  const state = keepOwn(byHand, restoreBackup(byHand, answering));
  // 'both' is off by the phone's own choice, 'there' because of the snapshot. The pause of 99
  // holds against the backup's null.
  expect(state).toMatchObject({
    filters: [{autoAccept: false}, {autoAccept: false}],
    uiSettings: {pauseUntilMs: 99, quickAutoAcceptSnapshot: {filterIds: ['both']}},
    zaloDirectEnabled: false,
  });
  const updatedAtMs = expect.any(Number); // For the account's own list of groups.
  // The first rule loses autoAccept altogether, as the phone had no value for it, while the second
  // gets the phone's explicit false. Its name is the backup's.
  expect(state.groupRules).toEqual([
    {...a, updatedAtMs},
    {...b, autoAccept: false, updatedAtMs},
  ]);

  // With one filter still accepting, the snapshot no longer holds back what is new: 'there' stays
  // on. 'own' is the one that was on, yet it goes off because the backup lacks it.
  const answers = {...byHand, filters: [...byHand.filters, filter('own')]};
  expect(keepOwn(answers, restoreBackup(answers, answering)).filters).toMatchObject([
    {id: 'both', autoAccept: false},
    {id: 'there', autoAccept: true},
    {id: 'own', autoAccept: false},
  ]);

  // A new phone has no snapshot and has switched nothing off, so everything comes on as the backup
  // tells.
  const fresh = readAppState({});
  expect(keepOwn(fresh, restoreBackup(fresh, answering))).toMatchObject({
    filters: [{autoAccept: true}, {autoAccept: true}],
    groupRules: [{autoAccept: true}, {autoAccept: true}],
    zaloDirectEnabled: true,
  });
});

// An empty list of clusters counts as not told. A delay of 1500 or 500 is kept, but 1200 is read
// as 0. From the dispatch fields just the switch is taken over, never the address.
test.each<[object, (state: AppState) => unknown, unknown]>([
  [{}, ({groupRules, bookedSlots}) => [groupRules, bookedSlots], [phone.groupRules, phone.bookedSlots]],
  [{locationClusters: []}, state => state.locationClusters, phone.locationClusters],
  [
    {uiSettings: {autoAcceptDelayMs: 1500}},
    state => [state.autoAcceptDelayMs, state.uiSettings.autoAcceptDelayMs],
    [1500, 1500],
  ],
  [{autoAcceptDelayMs: 1200}, state => state.uiSettings.autoAcceptDelayMs, 0],
  [{}, state => state.uiSettings.autoAcceptDelayMs, 500],
  [{autoHudOnNavigate: true}, state => state.trafficSettings, {...phone.trafficSettings, autoHudOnNavigate: true}],
  [
    {dispatchEnabled: true, dispatchServerUrl: 'https://elsewhere.vn'},
    state => state.dispatchSettings,
    {...phone.dispatchSettings, enabled: true},
  ],
])('a backup that tells %j', (fields, pick, expected) => {
  expect(pick(restoreBackup(phone, read(fields)))).toEqual(expected);
});

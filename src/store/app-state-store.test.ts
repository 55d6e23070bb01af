/*
 * Runs AppStateStore over an in-memory key-value backend that each test builds for itself. Where a
 * second store is made over the same backend, it plays the next start of the app: only the storage
 * links the two, so what it gives back must have been written there. Other tests put raw text
 * under the storage keys, or replace the backend's get and set, to see what load makes of
 * outdated, damaged or unwritable storage.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from '../core/geo/build-route-corridor';
import {createDefaultAppState} from './app-state';
import {AppStateStore} from './app-state-store';
import type {LiveChatMessage} from './chat-message';
import {createMemoryKeyValueBackend, storageKeys} from './key-value';
import {sanitizeCachedRoadgraphZones} from './road-zone-cache';

test('a new store over the same storage gives back what one wrote', () => {
  const backend = createMemoryKeyValueBackend();
  // createDefaultAppState takes customCorridorPlaces out, so the empty list is put in by hand:
  // toEqual tells a missing field from an empty list.
  const state = {...createDefaultAppState(), disabledFilterIds: ['a'], customCorridorPlaces: []};

  expect(new AppStateStore(backend).save(state)).toBe(true);
  expect(new AppStateStore(backend).load()).toEqual(state);
});

test('the chats, the zones on the road and the roads are there again too, until the driver wipes his data', () => {
  const backend = createMemoryKeyValueBackend();
  const [here, there] = [
    {lat: 21.029, lng: 105.854},
    {lat: 21.215, lng: 105.803},
  ];
  const sender = {senderId: 'u', senderName: 'Anh Ba'};
  const ids = {msgId: '1', cliMsgId: '', threadId: 'g', threadType: 'GROUP'} as const;
  const chats: LiveChatMessage[] = [{...ids, ...sender, groupName: 'Xe ghép', text: 'đón 7h', timestampMs: 5}];
  const zones = sanitizeCachedRoadgraphZones([{id: 'z', ...here}]);
  const road = buildRouteCorridor({origin: here, dest: there, originName: '', destName: '', source: 'osrm-server'});
  const first = new AppStateStore(backend);
  first.saveChatHistory(chats);
  first.putCachedCorridorRoute(road);
  expect(first.saveRoadgraphCellWithStats(here.lat, here.lng, zones).zoneCount).toBe(1);

  // No load on this store before the zones are read: load begins with invalidateRoadgraphCache.
  const store = new AppStateStore(backend);
  const remembered = () => [
    store.loadChatHistory(),
    store.loadRoadgraphNear(here.lat, here.lng),
    store.getCachedCorridorRoute(here, there),
  ];
  expect(remembered()).toEqual([chats, zones, road]);
  store.clear();
  expect(remembered()).toEqual([[], [], null]);
});

test('the customers whom earlier versions kept with a ride in the composer are gone once the app has started', () => {
  const backend = createMemoryKeyValueBackend();
  const ride = {draftText: 'Về Hà Nội, khách 0912345678'};
  // The `ride` key is what makes load save the state at once. Without that save the phone number
  // would stay in storage until something else was saved.
  const leftWriting = [{accountId: 'a2', drafts: [], ride}];
  backend.set(storageKeys.rideDraft, JSON.stringify(ride));
  backend.set(storageKeys.appState, JSON.stringify({...createDefaultAppState(), leftWriting}));
  new AppStateStore(backend).load();
  // The second value is false and not undefined, so the state is still stored, only without the
  // number.
  expect([backend.get(storageKeys.rideDraft), backend.get(storageKeys.appState)?.includes('0912345678')]).toEqual([
    null,
    false,
  ]);
});

test('the device id of the first start stays', () => {
  const backend = createMemoryKeyValueBackend();
  // On empty storage load saves the defaults before it returns them, which is why the second store
  // finds this id without any call to save.
  const {deviceId} = new AppStateStore(backend).load();
  expect(new AppStateStore(backend).load().deviceId).toBe(deviceId);
});

// The first text breaks off and does not parse. The other three are valid JSON but no record, and
// load treats them the same way.
test.each(['{"uiSettings": {"themeMode"', '[1]', 'null', '5'])(
  '%s gives the defaults and is kept aside until the driver wipes his data',
  text => {
    const backend = createMemoryKeyValueBackend();
    backend.set(storageKeys.appState, text);
    const store = new AppStateStore(backend);

    expect(store.load()).toEqual({...createDefaultAppState(), deviceId: expect.any(String)});
    expect(backend.get(storageKeys.corruptAppState)).toBe(text);
    // For a damaged text load writes only the copy, not the defaults, so the original also stays
    // under its own key until the next save.
    expect(backend.get(storageKeys.appState)).toBe(text);

    expect(store.clear()).toBe(true);
    expect(Object.values(storageKeys).filter(key => backend.get(key) !== null)).toEqual([]);
  },
);

// The two values take the two writing branches of load: null leads to saving the defaults,
// "damaged" to keeping the text aside. Both writes throw, and the state must be returned all the
// same.
test.each([null, 'damaged'])('a storage that refuses to write still gives the defaults for %s', text => {
  const backend = createMemoryKeyValueBackend();
  backend.get = () => text;
  backend.set = () => {
    throw new Error('disk full');
  };

  expect(new AppStateStore(backend).load().filters).toEqual([]);
});

test('what the screens wrote too long or too often is saved tidy, and their state stays as it is', () => {
  const backend = createMemoryKeyValueBackend();
  const pinnedCardIds = Array.from({length: 25}, (_, i) => `c${i}`);
  // "G1" and "g1 " count as one group, as case and outer blanks do not matter; the first spelling
  // is kept.
  const state = {...createDefaultAppState(), pinnedCardIds, selectedZaloGroupIds: ['G1', 'g1 ']};
  new AppStateStore(backend).save(state);

  const saved = JSON.parse(backend.get(storageKeys.appState) ?? '');
  expect(saved).toMatchObject({pinnedCardIds: pinnedCardIds.slice(0, 20), selectedZaloGroupIds: ['G1']});
  expect(state.pinnedCardIds).toHaveLength(25);
});

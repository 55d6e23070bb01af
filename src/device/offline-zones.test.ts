/*
 * Checks how zones from the phone's database are read, asked for, counted, saved and merged.
 * Providers are plain objects with just the functions a test needs, mostly passed in directly; one
 * test registers a provider to cover the default. Broken input and failing providers are expected
 * to end in an empty or negative answer, not in an exception.
 */
import {expect, onTestFinished, test, vi} from 'vitest';
import type {RoadgraphZone} from '../core/geo/nearby-zones';
import {
  getOfflineDatabaseCountAsync,
  getOfflineZonesNearAsync,
  mergeOfflineZones,
  type OfflineRoadgraphProvider,
  parseOfflineZonesJson,
  registerOfflineRoadgraphProvider,
  resolveOfflineRadiusMeters,
  saveLocalOfflineZoneAsync,
} from './offline-zones';

/**
 * What the sparse zone below becomes once read: the missing fields get these defaults. The id
 * keeps its spaces, since reading checks that it isn't blank but does not trim it.
 */
const zone: RoadgraphZone = {
  id: ' z1 ',
  lat: 10.5,
  lng: 106.7,
  kind: 'speed_limit',
  name: '',
  roadName: '',
  speedLimitKmh: null,
  radiusM: 400,
  verified: false,
};
const bare = {id: ' z1 ', lat: 10.5, lng: 106.7};

test('a zone of the database may lack all but its id and place', () => {
  // One reason for refusal each: a blank id, a latitude written as text, no longitude, and two
  // items that are no objects. Only the last item survives, and the bad ones do not spoil the
  // list.
  const mixed = [{...bare, id: '   '}, {...bare, lat: '10.5'}, {id: 'z2', lat: 10.5}, null, 7, bare];
  expect(parseOfflineZonesJson(JSON.stringify(mixed))).toEqual([zone]);
});

// The right side lists only what differs from the defaults. A radius of -5 falls back to 400,
// whereas a speed limit of 0 is a finite number and stays.
test.each<[object, object]>([
  [
    {radiusM: -5, speedLimitKmh: 0, verified: 'no'},
    {speedLimitKmh: 0, verified: true},
  ],
  [
    {radiusM: 120.7, bearingDeg: null, expiresAtMs: null},
    {radiusM: 120.7, bearingDeg: null, expiresAtMs: null},
  ],
  [{bearingDeg: '90', bidirectional: 0, province: '', aheadWarnM: null}, {}],
  [
    {kind: 'new_kind', name: ' Cầu ', bearingDeg: 90, bidirectional: false, confirmedCount: 2, colour: 'red'},
    {kind: 'new_kind', name: ' Cầu ', bearingDeg: 90, bidirectional: false, confirmedCount: 2},
  ],
])('%j is read as %j', (sent, read) => {
  expect(parseOfflineZonesJson(JSON.stringify([{...bare, ...sent}]))).toEqual([{...zone, ...read}]);
});

test.each(['{"zones":[]}', 'null', '', '  ', '[{', undefined])('%j holds no zones', json => {
  expect(parseOfflineZonesJson(json)).toEqual([]);
});

test.each([
  [15, 15_000],
  [0.5, 500],
  [200, 200_000],
  [200.4, 200],
  [-1, 15_000],
  [undefined, 15_000],
])('a radius of %s is %s metres', (radius, meters) => expect(resolveOfflineRadiusMeters(radius)).toBe(meters));

test('the database is asked once, asynchronously where it can be', async () => {
  const getOfflineZonesNearJson = vi.fn(() => JSON.stringify([bare]));
  const getOfflineZonesNearJsonAsync = vi.fn(async () => JSON.stringify([bare, bare]));
  // The limit of 7.9 must reach the database as the whole number 7.
  const ask = (provider: OfflineRoadgraphProvider) => getOfflineZonesNearAsync(10.5, 106.7, 15, 7.9, provider);
  expect(await ask({getOfflineZonesNearJson})).toHaveLength(1);
  expect(getOfflineZonesNearJson).toHaveBeenCalledExactlyOnceWith(10.5, 106.7, 15_000, 7);
  // The two forms answer with different numbers of zones, so the length tells which was used. The
  // synchronous one must stay at its single earlier call.
  expect(await ask({getOfflineZonesNearJson, getOfflineZonesNearJsonAsync})).toHaveLength(2);
  expect(getOfflineZonesNearJson).toHaveBeenCalledTimes(1);
});

test.each([
  [6391.8, 6391],
  [-3, 0],
  ['6391', 0],
])('of a database that counts %j zones the app says %s', async (counted, told) => {
  expect(await getOfflineDatabaseCountAsync({getOfflineDatabaseCount: () => counted as number})).toBe(told);
});

test('a database that is missing or fails holds nothing and keeps nothing', async () => {
  const failing = () => Promise.reject(new Error('disk'));
  const provider = {getOfflineDatabaseCount: () => 5, saveLocalOfflineZone: () => true};
  // The registered provider is module state, so the former one is put back when the test ends,
  // even if it fails.
  onTestFinished(registerOfflineRoadgraphProvider(() => provider));
  expect([await getOfflineDatabaseCountAsync(), await saveLocalOfflineZoneAsync(zone)]).toEqual([5, true]);
  // An explicit null does not trigger the default parameter, so the provider registered above is
  // not asked in its place.
  for (const provider of [
    null,
    {},
    {
      getOfflineDatabaseCountAsync: failing,
      getOfflineZonesNearJsonAsync: failing,
      saveLocalOfflineZoneAsync: failing,
    },
  ]) {
    expect(await getOfflineDatabaseCountAsync(provider)).toBe(0);
    expect(await getOfflineZonesNearAsync(10.5, 106.7, 15, 120, provider)).toEqual([]);
    expect(await saveLocalOfflineZoneAsync(zone, provider)).toBe(false);
  }
});

test('of two lists the preferred one wins', () => {
  // Ids are compared trimmed, so " 1 " and "1" are the same zone and the preferred c hides a. The
  // empty id of d drops out, and b follows behind c.
  const [a, b, c, d] = ['1', '2', ' 1 ', ''].map(id => ({...zone, id})) as [RoadgraphZone, ...RoadgraphZone[]];
  expect(mergeOfflineZones([a, b as RoadgraphZone], [c, d] as RoadgraphZone[])).toEqual([c, b]);
});

/*
 * Checks the store of road zones that lets a phone warn without a connection. Zones are saved by
 * cell around a position and read back from the cells nearby, where the newest copy of a zone
 * counts. Most calls pass the time themselves, so expiry needs no fake clock. A second cache on
 * the same backend stands for the next start of the app.
 */
import {expect, test, vi} from 'vitest';
import type {RoadgraphZone} from '../core/geo/nearby-zones';
import {createMemoryKeyValueBackend, storageKeys} from './key-value';
import {RoadZoneCache, sanitizeCachedRoadgraphZones} from './road-zone-cache';

const zone = (id: string, fields: Partial<RoadgraphZone> = {}): RoadgraphZone => ({
  id,
  kind: 'toll_station',
  name: 'Trạm 1',
  roadName: 'QL.5',
  lat: 21,
  lng: 105.8,
  speedLimitKmh: null,
  radiusM: 400,
  verified: true,
  bearingDeg: null,
  ...fields,
});

const ids = (zones: RoadgraphZone[]) => zones.map(({id}) => id);

test('a phone that starts without a connection knows the zones around the car', () => {
  const backend = createMemoryKeyValueBackend();
  const cache = new RoadZoneCache(backend);
  cache.save(21.05, 105.85, [zone('a'), zone('b')], 1);
  cache.save(20.9999996, 105.75, [zone('c', {expiresAtMs: 10}), zone('a', {name: 'mới'})], 2); // rounds up to 21
  cache.save(21.25, 105.85, [zone('far')], 3);

  // At 9 the zone that ends at 10 is still there; at 10 it is gone. The newest cell comes first,
  // and its copy of 'a' replaces the older one.
  const near = new RoadZoneCache(backend).loadNear(21.0285, 105.8542, 9);
  expect(near).toEqual([zone('c', {expiresAtMs: 10}), zone('a', {name: 'mới'}), zone('b')]);
  expect(ids(cache.loadNear(21.0285, 105.8542, 10))).toEqual(['a', 'b']);
  expect(cache.loadNear(10, 106, 9)).toEqual([]);
  expect(cache.loadNear(Number.NaN, 106, 9)).toEqual([]);
});

test('a zone that has ended in the newest cell does not come back from an older one', () => {
  const cache = new RoadZoneCache(createMemoryKeyValueBackend());
  cache.save(21.05, 105.85, [zone('a')], 1);
  cache.save(21.15, 105.85, [zone('a', {expiresAtMs: 5})], 2);
  // The newest copy must be chosen before ended zones are left out; the other way round, the older
  // copy without an end would come back.
  expect(cache.loadNear(21.05, 105.85, 6)).toEqual([]);
  expect(cache.stats(6)).toEqual({cellCount: 2, zoneCount: 0, lastUpdatedMs: 2});
  // Both cells hold the zone, yet it counts once.
  expect(cache.stats(4).zoneCount).toBe(1);
});

test('the cell that was not refreshed for longest makes room', () => {
  const cache = new RoadZoneCache(createMemoryKeyValueBackend());
  const save = (i: number, now: number) => cache.save(10 + i, 106, [zone(`z${i}`)], now);
  for (let i = 0; i < 20; i++) save(i, 1);
  // All saves bear the same time, so the order of saving decides. Saving cell 0 again moves it
  // behind cell 1, which then goes when the 21st cell arrives.
  save(0, 1);
  save(20, 1);

  expect(ids([0, 1, 2, 20].flatMap(i => cache.loadNear(10 + i, 106, 1)))).toEqual(['z0', 'z2', 'z20']);
  expect(cache.stats(1)).toEqual({cellCount: 20, zoneCount: 20, lastUpdatedMs: 1});
});

test('a zone that drivers voted away is gone in every cell', () => {
  const backend = createMemoryKeyValueBackend();
  const cache = new RoadZoneCache(backend);
  cache.save(21.05, 105.85, [zone('a'), zone('b')], 1);
  cache.save(21.15, 105.85, [zone('a')], 2);
  const shown = cache.loadNear(21.05, 105.85, 5);

  // True only where the call ended a zone: a second vote, an unknown id and a blank one change
  // nothing.
  expect([cache.expire(' a ', 5), cache.expire('a', 6), cache.expire('x', 5), cache.expire(' ', 5)]).toEqual([
    true,
    false,
    false,
    false,
  ]);
  // Read by a new cache, so the end has reached the storage, and in both cells, or the copy in the
  // other one would show.
  expect(ids(new RoadZoneCache(backend).loadNear(21.05, 105.85, 5))).toEqual(['b']);
  // A list handed out earlier stays as it was; ending a zone must not alter objects that a caller
  // still holds.
  expect(shown[0]).toEqual(zone('a'));
});

test('a full storage costs nothing until the next start', () => {
  // A backend that refuses each write. Saving reports this with false, but the zones stay usable
  // in memory.
  const backend = {...createMemoryKeyValueBackend(), set: () => false};
  const cache = new RoadZoneCache(backend);
  expect(cache.save(21, 105, [zone('a')], 1)).toBe(false);
  expect(ids(cache.loadNear(21, 105, 1))).toEqual(['a']);
  expect(cache.save(Number.NaN, 105, [zone('b')], 1)).toBe(false);
  // The position that is not a number has made no cell.
  expect(cache.stats(1).cellCount).toBe(1);
});

test('the text is read once for all GPS fixes', () => {
  const backend = createMemoryKeyValueBackend();
  const get = vi.spyOn(backend, 'get');
  const cache = new RoadZoneCache(backend);
  for (let i = 0; i < 3; i++) cache.loadNear(21, 105);
  // Nothing is stored here, so an empty result has to be remembered too, or each position fix
  // would read the storage again.
  expect(get).toHaveBeenCalledTimes(1);
});

// Covers a wrong outer shape, cells that are no object, a text cut off in the middle, and single
// cells without zones, which are not counted.
test.each(['[]', '{"cells": 5}', '{"cells": {"210:1050": {"zones"', '{"cells": {"210:1050": null, "210:1051": {}}}'])(
  'the text %s is an empty cache',
  text => {
    const backend = createMemoryKeyValueBackend();
    backend.set(storageKeys.roadgraphCache, text);
    expect(new RoadZoneCache(backend).stats()).toEqual({cellCount: 0, zoneCount: 0, lastUpdatedMs: null});
  },
);

test('what the server says of a zone is repaired, or the zone dropped', () => {
  const {lat, lng} = zone('');
  const bare = {id: 'a', kind: 'speed_camera', name: '', roadName: '', lat, lng, radiusM: 500, verified: false};
  // The first 'a' wins over the later one, even though it needs repair: a blank kind and a radius
  // of 0 get defaults, a speed limit of 0 becomes null. A bearing of 0 is a real value and stays.
  // A latitude given as text is not converted; it costs the zone its place.
  expect(
    sanitizeCachedRoadgraphZones([
      {id: ' a ', kind: ' ', lat, lng, radiusM: 0, speedLimitKmh: 0, distanceM: 5, expiresAtMs: '9'},
      zone('a'),
      {id: 'b', lat: '21', lng},
      {id: ' ', lat, lng},
      null,
      zone('c', {radiusM: 37.6, expiresAtMs: null, dismissCount: 0, bidirectional: false, bearingDeg: 0}),
    ]),
  ).toEqual([
    {...bare, speedLimitKmh: null, bearingDeg: null},
    zone('c', {radiusM: 38, expiresAtMs: null, dismissCount: 0, bidirectional: false, bearingDeg: 0}),
  ]);
});

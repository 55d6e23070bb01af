/*
 * Runs the route cache on an in-memory backend: a road must come back for nearly the same two
 * ends, for 30 days, and only if it is usable. The cache reads its backend on each call and holds
 * no roads itself, so one test opens a second cache on the same backend and another writes the
 * stored text directly.
 */
import {expect, test} from 'vitest';
import type {RouteCorridor} from '../core/geo/corridor-geometry';
import {CorridorRouteCache} from './corridor-route-cache';
import {createMemoryKeyValueBackend, storageKeys} from './key-value';

const DAY = 86_400_000;
const hanoi = {lat: 21.029, lng: 105.854};
const airport = {lat: 21.215, lng: 105.803};

/**
 * Two points are the least that the cache takes for a road.
 */
const route = (id: string, fields: Partial<RouteCorridor> = {}): RouteCorridor => ({
  id,
  originName: 'Hà Nội',
  destName: 'Nội Bài',
  origin: hanoi,
  dest: airport,
  points: [hanoi, airport],
  cumulativeKm: [0, 27],
  totalKm: 27,
  estimatedDurationMin: 45,
  source: 'osrm-server',
  createdAtMs: 1,
  viaSummary: 'Theo cầu Nhật Tân',
  ...fields,
});

test('a road that was fetched within a month is there again, whole', () => {
  const backend = createMemoryKeyValueBackend();
  const cache = new CorridorRouteCache(backend);
  cache.put(route('old'), DAY);
  // Has the same ends as 'old' and so replaces it; 'back' runs the other way and gets a key of its
  // own.
  cache.put(route('new'), 2 * DAY);
  cache.put(route('back', {origin: airport, dest: hanoi}), 2 * DAY);

  const restarted = new CorridorRouteCache(backend);
  // Keys round to three decimals: 21.0294 and 105.8536 become 21.029 and 105.854, as stored, while
  // 21.03 stays another place.
  expect(restarted.get({lat: 21.0294, lng: 105.8536}, airport, 32 * DAY)).toEqual(route('new')); // some metres off
  // Saved on day 2 and kept for 30 days: day 32 still finds it, one millisecond later does not.
  expect(restarted.get(hanoi, airport, 32 * DAY + 1)).toBeNull();
  expect(restarted.get({lat: 21.03, lng: 105.854}, airport, 2 * DAY)).toBeNull();
});

test('a straight line does not take the place of a road', () => {
  const cache = new CorridorRouteCache(createMemoryKeyValueBackend());
  cache.put(route('road'), 1);
  // This one is turned away for its source, the next for having a single point, both before
  // anything is written.
  cache.put(route('line', {source: 'offline-straight'}), 2);
  cache.put(route('point', {points: [hanoi]}), 2);
  expect(cache.get(hanoi, airport, 2)?.id).toBe('road');
});

test('a road with a damaged point is fetched anew', () => {
  const cache = new CorridorRouteCache(createMemoryKeyValueBackend());
  // put only counts the points, so this road is stored; get looks at each point and returns null.
  cache.put(route('damaged', {points: [hanoi, {lat: Number.NaN, lng: 105.8}, airport]}), 1); // NaN is stored as null.
  expect(cache.get(hanoi, airport, 2)).toBeNull();
  cache.put(route('whole'), 2);
  expect(cache.get(hanoi, airport, 2)?.id).toBe('whole');
});

test('the newest 50 roads are kept', () => {
  const backend = createMemoryKeyValueBackend();
  const cache = new CorridorRouteCache(backend);
  const dests = Array.from({length: 51}, (_, i) => ({lat: 10 + i / 10, lng: 106}));
  // All are saved at the same time, so the order of writing decides: each goes to the front, and
  // the 51st pushes out the first.
  for (const dest of dests) cache.put(route('r', {dest}), 1);
  expect(dests.map(dest => cache.get(hanoi, dest, 1)?.id)).toEqual([undefined, ...Array(50).fill('r')]);
});

// Three kinds of damage: no list, JSON cut short, and entries without a usable road, though key
// and time would fit.
test.each(['{}', '[{"key"', '[null, {"key": "21.029,105.854->21.215,105.803", "savedAtMs": 5, "corridor": {}}]'])(
  'the text %s is an empty cache, and the next road replaces it',
  text => {
    const backend = createMemoryKeyValueBackend();
    backend.set(storageKeys.corridorRouteCache, text);
    const cache = new CorridorRouteCache(backend);
    expect(cache.get(hanoi, airport, 5)).toBeNull();
    cache.put(route('r'), 5);
    expect(cache.get(hanoi, airport, 5)?.id).toBe('r');
  },
);

test('a storage that refuses to write keeps no road from being driven', () => {
  const set = () => {
    throw new Error('disk full');
  };
  // The failing set replaces the backend's own in the copy; put swallows the error, and the road
  // is merely not remembered.
  expect(() => new CorridorRouteCache({...createMemoryKeyValueBackend(), set}).put(route('r'))).not.toThrow();
});

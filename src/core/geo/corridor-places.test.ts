/*
 * Checks how sightings of places beside a road are gathered, merged and named, and how type words
 * are cut from folded names. The roads run straight along one latitude, so longitude gives the
 * progress and the difference in latitude the distance from the road. Built-in landmarks take part
 * in each collection, hence the road at sea where just the listed places should show up.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from './build-route-corridor';
import {collectCorridorPlaces, stripCorridorPlacePrefix} from './corridor-places';

const road = (west: number, east: number, lat: number) =>
  buildRouteCorridor({
    originName: 'A',
    destName: 'E',
    origin: {lat, lng: west},
    dest: {lat, lng: east},
    polyline: [
      {lat, lng: west},
      {lat, lng: east},
    ],
  });

/** Where no landmark stands. */
const atSea = road(110, 111, 18);
const place = (id: string, lng: number, more = {}) => ({id, name: 'Chợ Gạo', kind: 'poi', lat: 18, lng, ...more});

test('namesakes in one area become one place in their middle, or two along a longer stretch', () => {
  const area = {contextName: 'H. Tiên Lữ, Hưng Yên'};
  const near = [place('a', 110.1, area), place('b', 110.12, {...area, lat: 18.01}), place('c', 110.15, area)];
  // The three span about 5.3 km, under the 8 km that split a group, so the middle one, `b`, gives
  // the position. The id is that of `a`, which lies on the road while `b` is 1.1 km off.
  expect(collectCorridorPlaces(atSea, {serverPlaces: near})).toMatchObject([{id: 'a', lng: 110.12, lat: 18.01}]);

  const far = [110.5, 110.4, 110.3, 110.2, 110.1].map((lng, i) =>
    place(`p${i}`, lng, {
      contextName: 'huyện Tiên Lữ, tỉnh Hưng Yên',
      lat: 18 + i / 1000,
      aliases: [`cho ${i}`, 'CHỢ'],
    }),
  );
  const [first, second, ...others] = collectCorridorPlaces(atSea, {serverPlaces: [...far, ...near]});
  expect(others).toEqual([]);
  // Eight sightings over some 42 km: in road order, index 2 (8 / 4) and index 6 (8 * 3 / 4) give
  // the positions, at longitudes 110.12 and 110.4.
  expect([first?.id, second?.id]).toEqual(['a', 'a_r2']);
  expect(first?.aliases).toEqual(['cho 4', 'CHỢ', 'cho 3', 'cho 2', 'cho 1', 'cho 0']);
  expect(first?.kmAlongRoute).toBeLessThan(second?.kmAlongRoute ?? 0);
});

test('without an area only neighbours are one place', () => {
  const places = [place('a', 110.05), place('b', 110.06), place('c', 110.9)];
  // Grid cells are 0.14 degrees wide: 110.05 and 110.06 both fall in column 786, 110.9 in 792.
  expect(collectCorridorPlaces(atSea, {serverPlaces: places}).map(({id}) => id)).toEqual(['a', 'c']);
});

test('what the driver pinned gives a known place its name', () => {
  const [lat, lng] = [20.4575, 106.3435];
  const pinned = {id: 'mine', name: 'cầu bo', contextName: 'Thái Bình', kind: 'custom', lat: 20.45, lng: 106.33};
  const places = collectCorridorPlaces(road(106.2, 106.5, lat), {customPlaces: [pinned]});
  const bridges = places.filter(({aliases}) => aliases?.includes('chan cau bo'));
  // Rank goes before nearness: the pin gives id, name and kind although it lies 0.8 km off the
  // road and the landmark right on it. The position is the landmark's, the second of two along the
  // way.
  expect(bridges).toEqual([
    {...pinned, lat, lng, kmAlongRoute: expect.any(Number), aliases: ['cau bo', 'chan cau bo']},
  ]);
});

test.each([
  [2, ['near']],
  [undefined, ['near', 'far']],
  [50, ['near', 'far', 'farther']],
])('with a buffer of %s km', (bufferKm, ids) => {
  const serverPlaces = [
    place('near', 110.1, {lat: 18.03}),
    place('far', 110.3, {lat: 18.1}),
    place('farther', 110.5, {lat: 18.3}),
    place('out of reach', 110.7, {lat: 18.4}),
    place('nameless', 110.8, {name: ' X. '}),
    place('nowhere', Number.NaN),
  ];
  // The buffer is held between 4 and 35 km, so 2 still admits 3.3 km and 50 still refuses 44 km.
  expect(collectCorridorPlaces(atSea, {serverPlaces, bufferKm}).map(({id}) => id)).toEqual(ids);
});

test.each([
  ['khu cong nghiep que vo', 'que vo'],
  ['duong lang hoa lac', 'hoa lac'],
  ['cho moi', 'cho moi'],
  ['cau khu duong pho hue nam', 'pho hue nam'],
  ['duong', 'duong'],
])('%s is %s without its type', (name, bare) => {
  // At most three words are cut, so "pho" stays once "cau", "khu" and "duong" are gone.
  expect(stripCorridorPlacePrefix(name)).toBe(bare);
});

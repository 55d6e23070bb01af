/*
 * Builds corridors due east along the 18th parallel, so that lengths can be worked out by hand.
 * The first test pins every field of a straight line; the table then varies distance, route and
 * given length.
 */
import {expect, test} from 'vitest';
import {buildRouteCorridor} from './build-route-corridor';

const sea = {lat: 18, lng: 110.5};
const ends = {originName: ' A ', destName: 'E', origin: sea};
/**
 * A degree of longitude shrinks with the cosine of the latitude, here to about 105.75 km, so 12 km
 * is about 0.1135 degrees.
 */
const eastBy = (km: number) => ({lat: 18, lng: sea.lng + km / (111.195 * Math.cos((18 * Math.PI) / 180))});

test('without a route the corridor is a straight line, a little longer as a road', () => {
  // 12 km gives 3 steps and so 4 points; 12 * 1.22 = 14.64 km, which takes 16 minutes at 55 km/h.
  const corridor = buildRouteCorridor({...ends, dest: eastBy(12), createdAtMs: 7, totalKmOverride: null});
  expect(corridor).toEqual({
    id: 'corr_7',
    originName: 'A',
    destName: 'E',
    origin: sea,
    dest: eastBy(12),
    points: [sea, expect.anything(), expect.anything(), expect.anything()],
    cumulativeKm: [0, expect.closeTo(4.88), expect.closeTo(9.76), expect.closeTo(14.64)],
    totalKm: 14.6,
    estimatedDurationMin: 16,
    source: 'offline-straight',
    createdAtMs: 7,
  });
});

test.each([
  ['nowhere to go', 0, {}, 3, 0, 5],
  ['a long way', 500, {}, 81, 610, 665],
  ['a straight line of known length', 12, {totalKmOverride: 20, estimatedDurationMin: 30.4}, 4, 20, 30],
  ['a route', 12, {polyline: [sea, {lat: Number.NaN, lng: 1}, eastBy(12)]}, 2, 12, 13],
  ['a route of known length', 12, {polyline: [sea, eastBy(12)], totalKmOverride: 12.25}, 2, 12.3, 13],
  ['a route too short to stretch', 0.04, {polyline: [sea, eastBy(0.04)], totalKmOverride: 9}, 2, 0, 5],
])('%s', (_, km, input, points, totalKm, estimatedDurationMin) => {
  const corridor = buildRouteCorridor({...ends, dest: eastBy(km), ...input});
  expect(corridor).toMatchObject({points: {length: points}, totalKm, estimatedDurationMin});
  // Within half a kilometre, since totalKm is rounded to a tenth and cumulativeKm is not.
  expect(corridor.cumulativeKm.at(-1)).toBeCloseTo(totalKm, 0);
});

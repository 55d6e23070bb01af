/*
 * Pins the bearing, distance and rounding helpers at their edges: the wrap at 360, the four
 * compass directions, and halves below zero.
 */
import {expect, test} from 'vitest';
import {angularDiffDeg, computeBearingDeg, haversineDistanceKm, round1, round2} from './geo-math';

test.each([
  [350, 10, 20],
  [10, 350, 20],
  [0, 180, 180],
  [90, 90, 0],
])('the bearings %d and %d differ by %d', (a, b, apart) => {
  expect(angularDiffDeg(a, b)).toBe(apart);
});

test.each([
  ['north', 1, 0, 0],
  ['east', 0, 1, 90],
  ['south', -1, 0, 180],
  ['west', 0, -1, 270],
])('a point in the %s is one degree of the Earth away', (_, lat, lng, bearing) => {
  const here = {lat: 0, lng: 0};
  expect(computeBearingDeg(here, {lat, lng})).toBeCloseTo(bearing);
  // Half a degree in radians times the Earth's diameter, about 111.19 km.
  expect(haversineDistanceKm(here, {lat, lng})).toBeCloseTo((12742.0176 * Math.PI) / 360);
});

test('halves round up, and nothing shows as -0', () => {
  // toEqual tells 0 from -0, so the zeros here also prove the sign is dropped.
  expect([round1(0.25), round1(-0.25), round1(-0.04), round2(0.125), round2(-0.001)]).toEqual([0.3, -0.2, 0, 0.13, 0]);
});

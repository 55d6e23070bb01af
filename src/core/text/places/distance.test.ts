/*
 * Checks which kilometre figure in an offer counts as the ride's length, and which texts give
 * null.
 */
import {expect, test} from 'vitest';
import {extractDistanceKm} from './distance';

test.each([
  ['hn hp 120km', 120],
  ['12,5 km', 12.5],
  ['cach 5km, 120km', 120],
  ['cach hn 5km 120km', 120],
  ['ban kinh 10km', null],
  ['0km', null],
  ['12345km', null],
  ['350k', null],
])('the ride of %j is %j km long', (text, km) => expect(extractDistanceKm(text)).toBe(km));

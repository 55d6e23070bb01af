/*
 * Checks which rides of one posted list a short message means, by the place, direction or hour it
 * names.
 */
import {expect, test} from 'vitest';
import {readOffers} from '../core/text/read-offers';
import {findNamedRides} from './named-ride';

const SAID = new Date(2026, 2, 5, 20).getTime();
const thereAndBack = readOffers(
  'Mai có:\n14h Tuyên Quang - Mỹ Đình 2 khách 500k\n5h Mỹ Đình - Tuyên Quang 1 khách 250k\n5h Hà Đông - Tuyên Quang 1 khách 250k',
  SAID,
);

// Minutes of the day: 300 is 5h, 840 is 14h. Two rides leave at 5h, so the hour alone names both.
test.each([
  ['khách Mỹ Đình có xe rồi ạ', [300]],
  ['khách về Mỹ Đình có xe rồi ạ', [840]],
  ['em lấy khách 14h Mỹ Đình', [840]],
  ['hết khách 5h rồi', [300, 300]],
])('of a list there and back "%s" means who leaves then and there', (words, minutes) => {
  expect(findNamedRides(words, thereAndBack, SAID).map(({departureMinute}) => departureMinute)).toEqual(minutes);
});

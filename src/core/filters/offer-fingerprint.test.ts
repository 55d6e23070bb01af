/*
 * Checks the keys that tell offers and groups apart: a phone number outweighs the hour, and a
 * route without one needs both ends.
 */
import {expect, test} from 'vitest';
import {computeOfferFingerprint, resolveOfferGroupKey} from './offer-fingerprint';

const fingerprint = (originId: string | null, destId: string | null, minute: number | null, ...phones: string[]) =>
  computeOfferFingerprint({originId, destId, departureMinute: minute, phoneNumbers: phones});

// Eight digits are too few for a phone, so '12345678' falls back to the route, and '1234' is
// passed over for the next number.
test.each([
  [fingerprint('a', 'b', 480, '+84 912 345 678'), 'phone:0912345678|a->b'],
  [fingerprint('a', 'b', 900, '1234', '0912.345.678'), 'phone:0912345678|a->b'],
  [fingerprint(' ', 'b', null, '912345678'), 'phone:912345678|*->b'],
  [fingerprint(null, null, 480, '0912345678'), 'phone:0912345678'],
  [fingerprint('a', ' b ', null, '12345678'), 'a>b@any'],
  [fingerprint('a', '', 480), null],
])('%s', (computed, expected) => {
  expect(computed).toBe(expected);
});

// 7 / 15 rounds to 0 and 8 / 15 to 1; 1439 / 15 rounds to 96, which wraps to 0. Minute -10 is 1430
// of the day before, quarter 95.
test.each([
  [7, 0],
  [8, 1],
  [1432, 95],
  [1439, 0],
  [-10, 95],
  [Number.NaN, 'any'],
])('minute %s belongs to quarter %s of the day', (minute, quarter) => {
  expect(fingerprint('a', 'b', minute)).toBe(`a>b@${quarter}`);
});

test('a group is known by its name, or by its id where the name is only a number', () => {
  expect(resolveOfferGroupKey({groupId: '1', groupName: '✈️ Sân bay – HN (24/7)'})).toBe('name:san bay hn 24 7');
  expect(resolveOfferGroupKey({groupId: ' 1 ', groupName: '998877'})).toBe('id:1');
  expect(resolveOfferGroupKey({groupId: '1', groupName: '✈️'})).toBe('id:1');
});

/*
 * Checks when a digit and "ve" mean tickets and when "ghe" means seats, with typed accents
 * deciding before the surrounding words do. Masking must leave only stops and directions readable.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {detectVePassengerToken, maskSeatGheForWaypoints} from './tickets-and-seats';

// Without accents a route cue must begin behind the ticket: "HN - HP 2 ve" has none there, and "di
// luon" is not one.
test.each([
  ['2 vé nhé', true],
  ['2 về HN - HP', false],
  ['2 ve HN - HP', true],
  ['2 ve HN di luon', false],
  ['HN - HP 2 ve', false],
  ['sảnh 2 ve HN - HP', false],
  ['cổng 2 ve HN, 3ve đi HP', true],
])('tickets in %j', (offer, holds) => {
  expect(detectVePassengerToken(normalizeRideText(offer), offer)).toBe(holds);
});

test.each([
  ['HN ghé Phủ Lý đi Nam Định', 'hn ghe phu ly di nam dinh'],
  ['HN ghe sau di Nam Dinh', 'hn xgh sau di nam dinh'],
  ['xe trống ghế HN, ghé Phủ Lý', 'xe trong xgh hn, ghe phu ly'],
  ['con ghe HN, 2 ghe HP, ghe 300k', 'con xgh hn, 2 xgh hp, xgh 300k'],
  ['con ghe qua Phu Ly', 'con ghe qua phu ly'],
  ['2 vé HN, 3 ve HP, 2 về Nam Định, 1 ve 14h', '2 xv hn, 3 xv hp, 2 ve nam dinh, 1 ve 14h'],
])('only stops and directions are left of %j', (offer, masked) => {
  expect(maskSeatGheForWaypoints(normalizeRideText(offer), offer)).toBe(masked);
});

test('a raw text that no longer lines up is left aside', () => {
  // The raw "về" would keep "ve", but these texts differ, so the cue in "hp - nd" decides and
  // makes it a ticket.
  expect(maskSeatGheForWaypoints('ghe hn, 2 ve hp - nd', 'Ghế HN, 2 về HP')).toBe('ghe hn, 2 xv hp - nd');
});

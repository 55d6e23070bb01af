/*
 * Checks whether an offer hires the whole car, shares its seats, does both or does neither. Both
 * detectors read the normalized text along with the raw offer, whose accents tell "báo" (to tell)
 * from "bao" (to hire).
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {detectCharter, detectSharedSeat} from './charter';

// In "2k bao 5c 800k" the hire wins, because detectSharedSeat returns before it counts "2k";
// "ghep" is tested before that, so "bao xe hoac ghep" is both.
test.each([
  ['hn hp bao xe 800k', 'hired'],
  ['hn hp bx 800k', 'hired'],
  ['hn hp bao xe7 800k', 'hired'],
  ['hn hp bx7 800k', 'hired'],
  ['hn hp x4 800k', 'hired'],
  ['hn vinh bao 250k', ''],
  ['2k bao 5c 800k', 'hired'],
  ['hn hp bao 2 cho 400k', ''],
  ['hue lao bao 4 cho 800k', ''],
  ['Gia Bảo 7 chỗ, báo 4 chỗ HN - HP 800k', ''],
  ['ko ghep, nguyen xe', 'hired'],
  ['bao xe hoac ghep', 'hired, shared'],
  ['ko bao xe, 3k', ''],
  ['ko bx, ghep', 'shared'],
  ['hn hp 2k', 'shared'],
  ['hn hp 3k', ''],
  ['hn hp 3eg', 'shared'],
  ['3 vé HN - HP', 'shared'],
  ['bx my dinh - hp', ''],
  ['don bx, hp', ''],
  ['gui thung x4, 30x20 x5', ''],
])('%j is %s', (offer, kinds) => {
  const text = normalizeRideText(offer);
  const found = [detectCharter(text, offer) && 'hired', detectSharedSeat(text, offer) && 'shared'];
  expect(found.filter(Boolean).join(', ')).toBe(kinds);
});

/*
 * Checks that a province gets one key however its name is written, and that dictionary entries
 * bring no further keys.
 */
import {expect, test} from 'vitest';
import {getVnOldAddressAtlas} from './address-atlas';
import {getProvinceNameSet, normalizeProvinceKey} from './admin-keys';

test.each([
  ['Tỉnh Quảng Ninh', 'quang ninh'],
  ['Quảng Ninh / Hạ Long', 'quang ninh'],
  ['Pleiku / Gia Lai', 'gia lai'],
  ['TP. Hồ Chí Minh', 'ho chi minh'],
  ['Vũng Tàu', 'ba ria vung tau'],
  ['Bà Rịa - Vũng Tàu', 'ba ria vung tau'],
  ['Nha Trang / Cam Ranh', ''],
  ['Phố Nối', 'pho noi'],
  ['', ''],
])('%s is the province "%s"', (name, key) => {
  expect(normalizeProvinceKey(name)).toBe(key);
});

test('the dictionary adds no province to those of the atlas', () => {
  // The set holds a repeated key once, so dictionary provinces may share a key but not add one.
  expect(getProvinceNameSet(getVnOldAddressAtlas()).size).toBe(63);
});

/*
 * Checks that weak names are skipped, the chosen one is trimmed, and the fallback serves when none
 * is left.
 */
import {expect, test} from 'vitest';
import {resolveSafeDisplayName} from './names';

test.each([
  [[undefined, ' Unknown ', 'Hội Xe Nội Bài '], 'Hội Xe Nội Bài'],
  [['1234', ' 0912345678 ', 'Bạn', 'Thành viên'], 'Nhóm Zalo'],
  [['nhom-xe', 'Xe 24/7'], 'Xe 24/7'],
])('of the names %j a thread shows %s', (candidates, shown) => {
  expect(resolveSafeDisplayName(candidates, 'nhom-xe', 'Nhóm Zalo')).toBe(shown);
});

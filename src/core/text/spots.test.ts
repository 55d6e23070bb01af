import {expect, test} from 'vitest';
import {parseTripSegment} from './parse-trip-segment';

test.each([
  ['Xóm Đình - nb 5h 200k. Xuân Thuỷ 0912345678', null, 'noi_bai'],
  ['nb 5h 200k - Xuân Thuỷ 0912345678', 'noi_bai', 'cau_giay'],
])('before a phone number stands a name, unless the ride leads there: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});

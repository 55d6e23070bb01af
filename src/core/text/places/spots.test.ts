/*
 * Runs whole offers through parseTripSegment and compares the ends it returns, so each name is
 * judged together with the words and places around it. Depending on those, a name stays an end of
 * the ride, moves to another town or is dropped, which leaves null.
 */
import {expect, test} from 'vitest';
import {parseTripSegment} from '../parse-trip-segment';

// The same name stands before both numbers: behind "200k." it gives no end, behind " - " it is the
// destination.
test.each([
  ['Xóm Đình - nb 5h 200k. Xuân Thuỷ 0912345678', null, 'noi_bai'],
  ['nb 5h 200k - Xuân Thuỷ 0912345678', 'noi_bai', 'cau_giay'],
])('before a phone number stands a name, unless the ride leads there: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});

// Beside Nội Bài or Đà Lạt the short name gives null, not tp_hcm.
test.each([
  ['GV đi Tân Bình 150k', 'tp_hcm', 'tp_hcm'],
  ['TĐ - Q7 200k', 'tp_hcm', 'tp_hcm'],
  ['Phạm Văn Hai đi Phạm Hùng 150k', 'tp_hcm', 'tp_hcm'],
  ['Hoàng Cầu đi Lê Duẩn 90k', 'dong_da', 'hoan_kiem'],
  ['Nội Bài về GV 130k', 'noi_bai', null],
  ['PN đi Đà Lạt 2tr', null, 'da_lat'],
])('a name that many towns have counts beside a place of its own town: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});

test.each([
  ['Trường Chinh Kiến An về hn 700k', 'hai_phong', 'Kiến An', 'ha_noi'],
  ['Hai Bà Trưng hp đi nb 700k', 'hai_phong', undefined, 'noi_bai'],
  ['Nguyễn Lương Bằng Hải Dương đi Mỹ Đình', 'hai_duong', undefined, 'my_dinh'],
  ['Trần Phú Ba Đình đi T2 250k', 'ba_dinh', 'Trần Phú', 'noi_bai'],
  ['Văn Phú hđ đi nb 250k', 'ha_dong', 'Văn Phú', 'noi_bai'],
  ['Ninh Giang, Vĩnh Bảo đi hn 250k', 'hai_duong', 'Ninh Giang', 'ha_noi'],
  ['Lục Ngạn, Bắc Ninh đi hn 250k', 'bac_giang', 'Lục Ngạn', 'ha_noi'], // Its new address.
  ['Hải Dương Hải Phòng 15h 200k', 'hai_duong', undefined, 'hai_phong'],
  ['Xuân La, Nghĩa Đô đi nb 200k', 'tay_ho', 'Xuân La', 'noi_bai'],
])('the town behind a street tells where it lies, and is shown: %s', (offer, originId, originSpot, destId) => {
  // Read into an array, a missing spot equals undefined, while a spot that should not be there
  // fails the row.
  const ride = parseTripSegment(offer);
  expect([ride.originId, ride.originSpot, ride.destId]).toEqual([originId, originSpot, destId]);
});

import {expect, test} from 'vitest';
import {parseTripSegment} from '../parse-trip-segment';

test.each([
  ['Hàm Yên 14h về HN 250k', 'tuyen_quang', 'ha_noi'],
  ['HN về Chiêm Hoá 250k', 'ha_noi', 'tuyen_quang'],
  ['1 khách Cầu Giấy lên TQ 250k', 'cau_giay', 'tuyen_quang'],
  ['1 khách TQ về HN 250k', 'tuyen_quang', 'ha_noi'],
  ['Khách TQ về HN 250k', null, 'ha_noi'],
  ['SG - PT 500k', 'tp_hcm', null],
  ['NB về Phú Lương 300k', 'noi_bai', null], // Part of Hà Đông, and a district of Thái Nguyên.
  ['Kiến An đi Mỹ Đình 900k', 'hai_phong', 'my_dinh'], // Also a village in An Giang.
  ['Tân Bình đi Vũng Tàu 900k', 'tp_hcm', 'vung_tau'],
  ['Ngô Quyền đi Mỹ Đình 300k', null, 'my_dinh'], // Also in Sơn Tây.
  ['Đón Định Công ra sb 230k', 'hoang_mai', 'noi_bai'],
  ['Lê Ngọc Vân xuống Ocean Park 350k', null, 'gia_lam'], // A street, and "Ngọc Vân" a village.
  ['NB về Chợ Đồn 900k', 'noi_bai', null], // In a province that the dictionary lacks.
  ['NB về chờ đón khách 300k', 'noi_bai', null],
  ['HN - HP 300k, khách quê Hàm Yên', 'ha_noi', 'hai_phong'],
])('a district counts as its province: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});

import {expect, test} from 'vitest';
import {parseTripSegment} from './parse-trip-segment';

test.each([
  ['Hàm Yên 14h về HN 250k', 'tuyen_quang', 'ha_noi'],
  ['HN về Chiêm Hoá 250k', 'ha_noi', 'tuyen_quang'],
  ['1 khách Cầu Giấy lên TQ 250k', 'cau_giay', 'tuyen_quang'],
  ['1 khách TQ về HN 250k', 'tuyen_quang', 'ha_noi'],
  ['Khách TQ về HN 250k', null, 'ha_noi'],
  ['SG - PT 500k', 'tp_hcm', null],
  ['NB về Phú Lương 300k', 'noi_bai', null], // Part of Hà Đông, and a district of Thái Nguyên.
  ['NB về Chợ Đồn 900k', 'noi_bai', null], // In a province that the dictionary lacks.
  ['NB về chờ đón khách 300k', 'noi_bai', null],
  ['HN - HP 300k, khách quê Hàm Yên', 'ha_noi', 'hai_phong'],
])('a district counts as its province: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});

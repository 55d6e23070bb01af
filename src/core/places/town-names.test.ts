import {expect, test} from 'vitest';
import {parseTripSegment} from '../text/parse-trip-segment';

const readEnds = (offer: string) => {
  const {originId, originSpot, destId, destSpot} = parseTripSegment(offer);
  return [originSpot ?? originId, destSpot ?? destId];
};

test.each([
  ['Thất Khê về Hà Nội 15h 1 khách 200k', 'Thất Khê', 'ha_noi'],
  ['e có 1k tìm xe từ đình lập lên hn chiều nay 200', 'Đình Lập', 'ha_noi'],
  ['Đón: Đồng Mỏ\nTrả: Mỹ Đình 15h 300k', 'Đồng Mỏ', 'my_dinh'],
  ['hn đi huyện Sơn Động 20h', 'ha_noi', 'Sơn Động'],
  ['dinh lap hn 5h 1k 250', 'Đình Lập', 'ha_noi'],
  ['Tịnh Biên lên Sài Gòn 4h sáng, 2 người', 'Tịnh Biên', 'tp_hcm'],
  ['Văn Quan về Hà Nội 7h', 'Văn Quan', 'ha_noi'],
  ['Văn Quán đi Nội Bài 7h', 'ha_dong', 'noi_bai'],
  ['Thắng - Hà Nội 7h 2k', 'Thắng', 'ha_noi'],
])('a town of the map is one end of a ride: %s', (offer, origin, dest) => {
  expect(readEnds(offer)).toEqual([origin, dest]);
});

test.each([
  'Tân Thành về Hà Nội 15h', // Which of fifty?
  'Anh Thắng về Hà Nội 15h',
  'thang ve hn 15h', // tháng
  'Năm Căn về Hà Nội 15h', // Nobody rides as far.
  'Khách ở trung tâm về Hà Nội 15h',
  'Lai Châu về Hà Nội 15h', // No province of the dictionary, and no ward of that name elsewhere.
])('nobody can tell where it begins: %s', offer => {
  expect(readEnds(offer)).toEqual([null, 'ha_noi']);
});

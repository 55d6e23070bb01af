/*
 * Runs whole offers through the trip parser, first those where both ends can be placed, then those
 * where one end stays without a place and has a bare name at most.
 */
import {expect, test} from 'vitest';
import {parseTripSegment} from '../text/parse-trip-segment';

/**
 * The spot wins over the id, so a row that expects an id also proves that this end has no spot.
 */
const readEnds = (offer: string) => {
  const {originId, originSpot, destId, destSpot} = parseTripSegment(offer);
  return [originSpot ?? originId, destSpot ?? destId];
};

// "Văn Quan" and "Văn Quán" fold to the same words, so only the typed accents can part them.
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
  ['Tân Thành về Hà Nội 15h', 'Tân Thành'], // Which of fifty?
  ['Năm Căn về Hà Nội 15h', 'Năm Căn'], // Nobody rides as far.
  ['Sân bay về Lai Châu 15h', 'Lai Châu'], // The dictionary lacks the whole province.
  ['Anh Thắng về Hà Nội 15h', undefined],
  ['Nguyễn Tri Phương về Hà Nội 15h', undefined], // A street of many towns, and not in Tri Phương.
  ['thang ve hn 15h', undefined], // tháng
  ['Khách ở trung tâm về Hà Nội 15h', undefined],
  ['Hà Nội 15h 2 khách dùng xe 7 chỗ', undefined],
])('an end that nobody can place has a name at most: %s', (offer, name) => {
  const {originId, originSpot, destId, destSpot} = parseTripSegment(offer);
  // Either end may be the known one, so this takes whichever has an id; an undefined name means
  // that neither end has a spot.
  expect([originId ?? destId, originSpot ?? destSpot]).toEqual([offer.startsWith('Sân') ? 'noi_bai' : 'ha_noi', name]);
});

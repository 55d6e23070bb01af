/*
 * Runs typed messages through `readOffers` and `markTomorrow` and compares the marks. Each row
 * holds a message and one flag per expected offer, in order.
 */
import {expect, test} from 'vitest';
import {readOffers} from './read-offers';
import {markTomorrow} from './tomorrow';

// "Thanh Xuân mai 14h" is true and "Xuân Mai đi" false: "xuan" makes "mai" a name unless "thanh"
// stands before it.
test.each([
  ['Sáng mai 5h Hà Đông - Nội Bài 250k', [true]],
  ['Tiễn 4h15 sáng mai Linh Đàm - T1 220k', [true]],
  ['Hà Đông mai 14h đi Nội Bài 250k', [true]],
  ['Thanh Xuân mai 14h đi Nội Bài 250k', [true]],
  ['HP về HN 14h mai, bao xe 700k', [true]],
  ['Mai về Thái Bình 8h, đón Hà Đông 700k', [true]],
  ['Cần xe đi ngày mai Hà Đông - Hải Phòng 700k', [true]],
  ['4h Hoàng Mai - Nội Bài 230k', [false]],
  ['Bạch Mai 5h đi Nội Bài 230k', [false]],
  ['Xuân Mai đi Nội Bài 10h 350k', [false]],
  ['Nội Bài sang Mai Dịch 10h 250k', [false]],
  ['Nội Bài về Cầu Giấy 8h 300k, khách chị Mai', [false]],
  ['Tối nay 20h Hà Nội đi Hải Phòng 700k, sáng mai về', [false]],
  ['Hà Nội đi Hải Phòng 20h 700k, mai về', [false]],
  ['Nội Bài - Cầu Giấy 8h mai 300k\nHà Đông - Nội Bài 14h 250k', [true, false]],
  ['Mai có:\nNội Bài - Cầu Giấy 8h 300k\nHà Đông - Nội Bài 14h 250k', [true, true]],
  ['Lịch ngày mai ạ\n- 5h Hà Đông - Nội Bài 250k\n- 7h Mỹ Đình - Nội Bài 250k', [true, true]],
  ['Mai có 2 cuốc: 5h Hà Đông - Nội Bài 250k; 7h Mỹ Đình - Nội Bài 250k', [true, true]],
  [
    'Hôm nay:\nNội Bài - Cầu Giấy 18h 300k\nMai:\nHà Đông - Nội Bài 5h 250k\nMỹ Đình - Nội Bài 6h 250k',
    [false, true, true],
  ],
  ['Hà Đông - Nội Bài\nsáng mai 5h 250k\n\nMỹ Đình - Nội Bài\n18h 250k', [true, false]],
])('it tells which rides leave tomorrow: %s', (message, tomorrow) => {
  // Both need the same message: each offer is looked up in it by its first ten characters, to find
  // the heading above.
  const offers = markTomorrow(message, readOffers(message));
  // Unmarked offers lack the flag, hence the default. A wrong number of offers fails too.
  expect(offers.map(({leavesTomorrow = false}) => leavesTomorrow)).toEqual(tomorrow);
});

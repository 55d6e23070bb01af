/*
 * Each offer text is read as if posted at one fixed moment, its pickup time is worked out, and
 * from that the moment at which the driver is free again. Comparing the whole list also pins that
 * each text gives exactly one ride.
 */
import {expect, test} from 'vitest';
import {endOfRide} from './next-customer';
import {pickupAtMs} from './pickup-time';
import {readRides} from './text/read-offers';

/** Monday, 1 June. */
const POSTED_MS = new Date(2026, 5, 1, 4, 30).getTime();

// A day out lasts until 17:00 at least; Hà Giang gives 18 because the drive itself ends later.
test.each([
  ['Mỹ Đình đi Tràng An 7h, đi về trong ngày 1tr4', 1, 17],
  ['Cầu Giấy - Chùa Hương khứ hồi 7h 900k', 1, 17],
  ['HN - Hà Giang 2 chiều 7h 4tr', 1, 18],
  ['HN - Mộc Châu 2n1đ 7h 3tr', 2, 17],
  ['HN - Sapa 7h sáng t7 đi, chiều cn về, 5tr', 7, 17],
  ['HN - Tam Đảo 2 chiều chờ 3 tiếng 7h 1tr', 1, 12],
  ['Hà Đông đi Cầu Giấy 2 chiều 7h 200k', 1, 7],
  ['Nội Bài về Mỹ Đình 2 chiều 7h 450k', 1, 8],
  ['Nội Bài đi Hạ Long 2 chiều 7h 2tr', 1, 17],
  ['Hải Phòng đi Nội Bài 2 chiều 7h 1tr4', 1, 12],
  ['Huế đi sân bay Đà Nẵng 2 chiều 7h 1tr', 1, 11],
  ['Thứ 6 ngày 5 đêm 23h HN đi Hải Phòng 900k', 6, 1],
  ['Thứ 6 ngày 5/6 HN đi Hải Phòng 7h 900k', 5, 9],
])('with "%s" the driver is busy until day %i, %i:00 or soon after', (text, day, hour) => {
  const free = readRides(text, POSTED_MS).map(ride => {
    const at = new Date(endOfRide(ride, pickupAtMs(ride, POSTED_MS) ?? 0).ms);
    return [at.getDate(), at.getHours()];
  });
  expect(free).toEqual([[day, hour]]);
});

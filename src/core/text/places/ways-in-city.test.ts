import {expect, test} from 'vitest';
import {readRides} from '../read-offers';

test.each([
  ['TSN về Q9 300k', 20],
  ['Củ Chi ra TSN 350k', 31],
  ['Lê Văn Việt Q9 về Q1 250k', 17],
  ['Chương Mỹ đi Hoàn Kiếm 300k', 24],
  ['Phú Xuyên đi Nội Bài 600k', 68],
  ['Đồ Sơn về Lê Chân, khứ hồi 350k', 39.8],
  ['Ninh Kiều đi Ô Môn 250k', 22],
  ['Vinh đi Quỳnh Lưu 500k', 63],
  ['Thái Bình về Hưng Hà 200k', 26], // The province, or its town.
  ['Quỳnh Lưu đi Nghệ An 300k', null],
  ['TSN về Q9 18km 300k', 18],
  ['Nội Bài về Hà Nội 300k', 27], // The city alone is named.
  ['Phú Mỹ Hưng ra TSN 200k', null], // An estate. In Củ Chi there is a commune of that name.
  ['TSN về Landmark 81 150k', null],
  ['Q7 đi Q7 100k', null],
  ['TSN trả Q1, Q9 300k', null], // Two customers.
  ['Quận 9 đi Vũng Tàu 900k', 80], // From town to town, as ever.
])('%j is %j km long', (post, km) => {
  const [ride] = readRides(post);
  expect(ride?.distanceKm).toBe(km);
  expect(ride?.pricePerKmVnd).toBe(km && Math.round((ride?.priceVnd ?? 0) / km));
});

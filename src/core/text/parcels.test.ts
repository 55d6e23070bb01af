/*
 * Holds the parcel detector to example posts, each passed both normalized and as typed.
 */
import {expect, test} from 'vitest';
import {detectParcelOrDelivery} from './parcels';
import {normalizeRideText} from './ride-text';

// Accents and neighbours settle what "do" is: "chở đồ nhà" is a parcel, "bản đồ" a map and "Đồ
// Sơn" a place. Signs of a passenger ride outweigh goods, so "có hàng" is no parcel beside "x4" or
// "2 vé"; after the refusal "ko bao xe", or where "x4 cm" is a measure, it is one.
test.each([
  ['Gửi đồ từ HN về HP 100k', true],
  ['2 khách gửi đồ HN - HP', false],
  ['Gửi 1 phong bì lên Hoàn Kiếm', true],
  ['2bhs HN - TB 150k', true],
  ['HN - HP 1 thùng hải sản', true],
  ['xe có thùng xe rộng', false],
  ['em gửi số rồi', false],
  ['NB - HP 4 chỗ, hành lý ký gửi', false],
  ['cần gửi cây đào lên Cầu Giấy', true],
  ['chở đồ nhà HN - HP', true],
  ['xem bản đồ giúp em', false],
  ['đón Đồ Sơn về HN', false],
  ['NB - HN khách nhiều đồ', false],
  ['HN - HP 800k, ko ôm hàng', false],
  ['NB - HN, ai chạy em gửi thông tin', false],
  ['đón Hàng Gà đi NB', false],
  ['đón nhà hàng Sen Tây Hồ về NB', false],
  ['ko bao xe, có hàng về HP', true],
  ['bao xe 7c chở hàng', false],
  ['x4 HN - HP, có hàng', false],
  ['gỗ x4 cm, hàng về HP', true],
  ['2 vé HN về HP, có hàng', false],
  ['HN về HP 7h, em gửi 300k', false],
  ['Kính gửi các bác, cần xe HN về HP', false],
  ['HN - HP, hai mẹ con, 2 thùng đồ', false],
  ['ai về HP ship hộ em cái quạt', true],
  ['cần gửi 2 chậu cây về HP', true],
])('%j is a parcel: %j', (post, isOne) => expect(detectParcelOrDelivery(normalizeRideText(post), post)).toBe(isOne));

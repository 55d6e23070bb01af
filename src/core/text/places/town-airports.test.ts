/*
 * Checks which airport "sân bay" or "sb" stands for, and which town "hd" does, when the offer
 * itself leaves it open. The first table settles this within one offer by its other end and fare,
 * the second adds the name of the group, and the last compares a posted ride with a text read
 * without its group.
 */
import {expect, test} from 'vitest';
import {parseTripSegment} from '../parse-trip-segment';
import {readPosted, readRides} from '../read-offers';
import {isSameWay} from './other-spots';

// From Hải Phòng, 250k still means Cát Bi and only more than that Nội Bài, but in "sân bay HP" the
// town right behind the words decides, whatever the fare. Below 400k "hd" becomes Hà Đông only if
// Nội Bài is the sole other place and "ghép" is absent.
test.each([
  ['HP đi sb 100k', 'hai_phong', 'san_bay_cat_bi'],
  ['HP đi sb 700k', 'hai_phong', 'noi_bai'],
  ['Đồ Sơn đi sb 250k', 'hai_phong', 'san_bay_cat_bi'],
  ['sân bay HP về Hải Dương 700k', 'san_bay_cat_bi', 'hai_duong'],
  ['Cửa Lò đi sân bay 200k', 'nghe_an', 'nghe_an'],
  ['Thanh Hoá ra sân bay 1tr2', 'thanh_hoa', 'noi_bai'],
  ['Ninh Kiều ra sân bay 100k', 'can_tho', 'can_tho'],
  ['Ninh Kiều lên sân bay 1tr5', 'can_tho', 'tan_son_nhat'],
  ['Thủ Đức đi sân bay 250k', 'tp_hcm', 'tan_son_nhat'],
  ['Hải Châu ra sb 4h', 'da_nang', 'da_nang'],
  // Hà Đông, or Hải Dương.
  ['nb về hd 250k', 'noi_bai', 'ha_dong'],
  ['nb về hd 600k', 'noi_bai', 'hai_duong'],
  ['nb về hd ghép 250k', 'noi_bai', 'hai_duong'],
  ['hn về hd 250k', 'ha_noi', 'hai_duong'],
])('the other end and the fare tell which place is meant: %s', (offer, originId, destId) => {
  expect(parseTripSegment(offer)).toMatchObject({originId, destId});
});

test.each([
  ['SB về Hyatt 150k', 'Sân bay Đà Nẵng 24/7', 'da_nang', 'Sân bay Đà Nẵng'],
  ['SB về Hyatt 150k', 'Xe ghép Đà Nẵng - Hội An', 'da_nang', 'Sân bay Đà Nẵng'],
  ['SB về Hyatt 150k', 'SB Cam Ranh - Đà Lạt', 'nha_trang', 'Sân bay Cam Ranh'],
  ['SB về Landmark 150k', 'Xe Vũng Tàu - Sài Gòn', 'tan_son_nhat', undefined],
  ['SB về Hyatt 150k', 'Vinh - Hà Nội', 'noi_bai', undefined],
  ['SB về Hyatt 150k', 'Hội xe Nội Bài - Đà Nẵng', 'noi_bai', undefined],
  ['SB về Hyatt 150k', 'Anh em tài xế', 'noi_bai', undefined],
  ['SB về Cầu Giấy 150k', 'Sân bay Đà Nẵng 24/7', 'noi_bai', undefined],
  ['1. SB về Hyatt 150k\n2. Cầu Giấy về Hà Đông 100k', 'Sân bay Đà Nẵng 24/7', 'noi_bai', undefined],
])('where a ride names no town, the name of its group does: %s, in "%s"', (text, groupName, originId, originSpot) => {
  // Only the first ride is compared; with none read, both values are undefined and the row fails
  // without throwing.
  const [ride] = readPosted({text, groupName});
  expect([ride?.originId, ride?.originSpot]).toEqual([originId, originSpot]);
});

test.each([
  ['SB về Hyatt 150k', true],
  ['Hyatt ra SB 150k', false],
  ['SB về Cầu Giấy 150k', false],
])('the driver passes on a ride whose airport its group has told: "%s" is it: %j', (text, isIt) => {
  // The list must hold exactly one ride, so a post read as none or two fails as well.
  const posted = readPosted({text: 'SB về Hyatt 150k', groupName: 'Sân bay Đà Nẵng 24/7'});
  expect(posted.map(ride => readRides(text).some(one => isSameWay(one, ride)))).toEqual([isIt]);
});

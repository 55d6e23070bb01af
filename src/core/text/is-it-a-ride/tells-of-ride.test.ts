/*
 * Runs chat messages through readRides and checks the verdict on the rides that come back. The
 * first table wants at least one ride that is neither noise nor taken and that tellsOfRide
 * accepts. The second puts each ride straight to tellsWhenOrForWhom, without that filter.
 */
import {expect, test} from 'vitest';
import {readRides} from '../read-offers';
import {tellsOfRide, tellsWhenOrForWhom} from './tells-of-ride';

// Many rows differ from a neighbour in a few words that turn the answer. "Hôm qua em chạy HN - HP
// được 900k" is a story, as a past day and a place share a clause; with "nay có khách" added it is
// an offer again.
test.each([
  ['Ai nhặt được ví ở Nội Bài T2 lúc 9h, hậu tạ 1tr', false],
  ['Hôm qua em chạy Hà Đông - Nội Bài 250k', false],
  ['Khách hôm qua đi Hạ Long, nay về Nội Bài 1tr', true],
  ['Tối qua xe báo huỷ nên em cần xe Hà Đông - NB 5h', true],
  ['Nhóm này toàn phá giá, Nội Bài về Hà Đông 180k thì ăn cám', false],
  ['Bên em có đoàn 6 khách Hà Nội đi Ninh Bình 1tr2', true],
  ['Xe Hà Nội - Sầm Sơn từ 250k, giảm 10% cho quý khách', false],
  ['Nội Bài về Thái Nguyên 21h 450k, bay delay nên khách ra muộn', true],
  ['8h Hà Nội - Sầm Sơn 1tr2, giá này rẻ quá thì báo lại em', true],
  ['HN - HP có 250k thì ai chạy', false],
  ['hn - thanh hóa 1tr2 là cao hay thấp', false],
  ['Hà Đông đi Nội Bài 250k nhà mặt đường', true],
  ['Nội Bài về Cầu Giấy 280k có hai va li to nhé', true],
  ['Nam Định về Hà Nội 600k cao tốc tự túc', true],
  ['@Nguyễn Văn Minh Nội Bài về Cầu Giấy 280k', true],
  ['@Minh Anh Nội Bài về Cầu Giấy 280k', true],
  ['@Lan 14h Nội Bài nhé', false],
  ['Quang Minh có khách về Cầu Giấy 200k', true],
  ['Hôm qua em chạy HN - HP được 900k', false],
  ['Hôm qua em chạy HN - HP, nay có khách về 900k, ai nhận', true],
  ['Bán Xpander 2021, 520tr', false],
  ['Cảnh báo khách đặt xe HN - HP 800k rồi tắt máy', false],
  ['HN - HP giờ thu 250 hay 300 vậy các bác', false],
  ['HN - HP khách hỏi giá 250 hay 300, 2 khách ai chạy', true],
  ['Ai chạy được Hà Đông - Nội Bài 180k', true],
  ['Tour Hạ Long 1 ngày: 650k/người, đón phố cổ 8h', false],
  ['Khách đi tour Hạ Long 1 ngày, đón phố cổ 8h, 1tr8', true],
  ['Xe giường nằm Sài Gòn - Đà Lạt 22h, vé 320k', false],
  ['Khách xuống xe giường nằm ở Mỹ Đình, về Hà Đông 5h 150k', true],
  ['Nhà xe Hải Âu: 2 khách Hà Nội - Sầm Sơn 500k', true],
  ['Ae cẩn thận khách Hà Đông đi Nội Bài 5h 250k, lên xe đòi bớt', false],
  ['Hà Đông - Nội Bài 5h 250k, ae cẩn thận khách hay say', true],
  ['Cuốc Hà Đông - Nội Bài 250k còn ko a', false],
  ['Nội Bài đi Hà Đông 250k nè bà con', true],
  ['Chị Hằng báo hôm nọ khách đi Hạ Long 1tr', false],
  ['Hà Đông - Nội Bài 5h 250k, csgt nhiều đi sớm nhé', true],
  ['Hà Đông - Nội Bài 5h 250k, tài cũ báo huỷ', true],
  ['Hôm trước có bác nhận xong bùng. Hà Đông - Nội Bài 5h 250k', true],
  ['Hà Đông - Nội Bài 5h 250k, đón trả tận nơi, đừng phá giá nữa', true],
  ['Hà Đông - Nội Bài 5h 250k, ai nhận rồi thả tim', true],
  ['Khách Hà Đông đi Nội Bài, ai chạy báo giá em chốt', true],
  ['Chuyến 9h15 Hà Đông - Tam Đảo: đã giao anh Sơn', false],
  ['Cảm ơn anh Tý đã chở giúp 2 khách Hạ Long', false],
])('%s: offers a ride: %s', (message, offersRide) => {
  // The empty list means that no place is known only to others, so the offer's own places decide.
  // A message without rides counts as false.
  expect(readRides(message).some(ride => !ride.isNoiseOrTaken && tellsOfRide(ride, []))).toBe(offersRide);
});

// An hour beside "Thắng về Hà Nội" leaves open whether a person is meant; "Thất Khê" becomes sure
// through 2 khách or 500k.
test.each([
  ['Thắng về Hà Nội lúc 5h nhé a', false],
  ['Ngọc Vân về HN 16h nhé', false],
  ['Thất Khê về Hà Nội 16h, 2 khách', true],
  ['Thất Khê về Hà Nội 16h 500k', true],
  ['Cầu Giấy đi Nội Bài 5h', true],
])('%s: may be answered for the driver, since nobody in it is called like a town: %s', (message, isSure) => {
  // Comparing with a one-element array also demands that the message yields exactly one ride.
  expect(readRides(message).map(tellsWhenOrForWhom)).toEqual([isSure]);
});

import {expect, test} from 'vitest';
import {readOffers} from '../read-offers';
import {markDays} from './departure-day';

/** A Monday. */
const SENT = new Date(2026, 2, 2, 10);

test.each<[message: string, days: (string | null)[]]>([
  ['Sáng mai 5h Hà Đông - Nội Bài 250k', ['3/3']],
  ['Sáng mơi 5h Thủ Đức - Vũng Tàu 900k', ['3/3']],
  ['Tiễn 4h15 sáng mai Linh Đàm - T1 220k', ['3/3']],
  ['Hà Đông mai 14h đi Nội Bài 250k', ['3/3']],
  ['Thanh Xuân mai 14h đi Nội Bài 250k', ['3/3']],
  ['HP về HN 14h mai, bao xe 700k', ['3/3']],
  ['Mai về Thái Bình 8h, đón Hà Đông 700k', ['3/3']],
  ['Cần xe đi ngày mai Hà Đông - Hải Phòng 700k', ['3/3']],
  ['4h Hoàng Mai - Nội Bài 230k', [null]],
  ['Bạch Mai 5h đi Nội Bài 230k', [null]],
  ['14h40 Tân Mai - Nội Bài 230k', [null]],
  ['15h Nội Bài - Tương Mai 230k, c Mai 0912345678', [null]],
  ['13h40 Nội Bài về Mai Lâm 150k', [null]],
  ['16h đại học Thương mại đi Nội Bài 200k', [null]],
  ['Nhật Tân mai 5h đi Nội Bài 150k', ['3/3']],
  ['Mai Định Công 5h đi Nội Bài 230k', ['3/3']],
  ['Xuân Mai đi Nội Bài 10h 350k', [null]],
  ['Nội Bài sang Mai Dịch 10h 250k', [null]],
  ['Nội Bài về Cầu Giấy 8h 300k, khách chị Mai', [null]],
  ['Tối nay 20h Hà Nội đi Hải Phòng 700k, sáng mai về', [null]],
  ['Hà Nội đi Hải Phòng 20h 700k, mai về', [null]],
  ['Nội Bài - Cầu Giấy 8h mai 300k\nHà Đông - Nội Bài 14h 250k', ['3/3', null]],
  ['Mai có:\nNội Bài - Cầu Giấy 8h 300k\nHà Đông - Nội Bài 14h 250k', ['3/3', '3/3']],
  ['Lịch ngày mai ạ\n- 5h Hà Đông - Nội Bài 250k\n- 7h Mỹ Đình - Nội Bài 250k', ['3/3', '3/3']],
  ['Mai có 2 cuốc: 5h Hà Đông - Nội Bài 250k; 7h Mỹ Đình - Nội Bài 250k', ['3/3', '3/3']],
  ['Mai có:\n1. 5h Hà Đông - Nội Bài 250k\n2. 7h Mỹ Đình - Nội Bài 250k\nNhắn số thứ tự ạ', ['3/3', '3/3']],
  [
    'Hôm nay:\nNội Bài - Cầu Giấy 18h 300k\nMai:\nHà Đông - Nội Bài 5h 250k\nMỹ Đình - Nội Bài 6h 250k',
    [null, '3/3', '3/3'],
  ],
  ['Hà Đông - Nội Bài\nsáng mai 5h 250k\n\nMỹ Đình - Nội Bài\n18h 250k', ['3/3', null]],
  ['Thứ 7 này 5h Hà Nội đi Tuyên Quang 1 ghế 250k', ['7/3']],
  ['Thứ bảy tuần sau 5h Hà Nội đi Tuyên Quang 1 ghế 250k', ['14/3']],
  ['T7 tuần sau 5h Hà Nội đi Tuyên Quang 1 ghế 250k', ['14/3']],
  ['5h T2 tuần sau Hà Nội đi Tuyên Quang 1 ghế 250k', ['9/3']],
  ['CN tuần sau Tuyên Quang về Hà Nội 15h 250k', ['15/3']],
  ['thu 7 nay 5h ha noi di tuyen quang 1 ghe 250k', ['7/3']],
  ['Hà Nội đi Tuyên Quang sáng t7 1 ghế 250k', ['7/3']],
  ['Mộc Châu về Hà Đông cn 14h 2 khách 600k', ['8/3']],
  ['Chủ nhật 15h Hà Nội đi Tuyên Quang 250k', ['8/3']],
  ['Hà Nội đi Hải Phòng 7h thứ 2 tuần sau 700k', ['9/3']],
  ['Nội Bài về Cầu Giấy thứ 2 9h 300k', [null]],
  ['Ngày kia 5h Hà Đông - Nội Bài 250k', ['4/3']],
  ['Quận 1 đi Vũng Tàu sáng mốt 8h 900k', ['4/3']],
  ['Ngày 10/3 8h Nội Bài về Cầu Giấy 300k', ['10/3']],
  ['23h10 - 06/03 Nội Bài về Cầu Giấy 300k', ['6/3']],
  ['15h, CN 8/3, Nội Bài về Cầu Giấy 300k', ['8/3']],
  ['4h sáng | 7/3 | Cầu Giấy đi Nội Bài 250k', ['7/3']],
  ['6h30 ngày 9-3 Hà Đông đi Thái Bình 400k', ['9/3']],
  ['Ngày 7-9h Hà Đông đi Thái Bình 400k', [null]],
  ['10/3 8h Nội Bài về Cầu Giấy 300k', ['10/3']],
  ['Hà Nội đi Sapa 6h ngày 5 tháng 4 xe 7 chỗ 2tr5', ['5/4']],
  ['Hà Đông đi Mai Châu ngày 10, xe 7 chỗ 1tr8', ['10/3']],
  ['Hà Nội đi Sapa 20h ngày 1 xe 7 chỗ 2tr5', ['1/4']],
  ['Khách đi Sapa 5h sáng t7, tối cn về, 6tr trọn gói', ['7/3']],
  ['Hà Nội đi Sapa 20h 2tr5, chủ nhật về', [null]],
  ['Hà Nội đi Bắc Ninh 7h 350k, đi hàng ngày t2-t6', [null]],
  ['Từ thứ 2 đến thứ 6 Hà Nội đi Bắc Ninh 7h 350k', [null]],
  ['NB T2 15h về Times City 300k', [null]],
  ['Tuyên Quang đi Hà Nội 6h sáng T3 250k', ['3/3']],
  ['NB T3 15h về Times City 300k', [null]],
  ['KCN Quang Minh về Định Công 17h 350k', [null]],
  ['Đường 30/4 đi Long Thành 15h 400k', [null]],
  ['Hà Nội đi Hải Phòng 8h xe 4/5 chỗ 700k', [null]],
  ['Nhóm xe 24/7\nNội Bài về Cầu Giấy 8h 300k', [null]],
  ['Hà Nội đi Hải Phòng 8h, ngày 2 chuyến, 700k', [null]],
  ['Đón ngay 7 chỗ Nội Bài về Cầu Giấy 300k', [null]],
  ['Thu 5 khách 200k Hà Nội đi Hải Phòng 8h', [null]],
  ['Mễ Trì đi Mai Châu 8h thứ 7, 7 chỗ, 1tr8', ['7/3']],
  ['Chủ nhật có:\n5h Hà Đông - Nội Bài 250k\n7h Mỹ Đình - Nội Bài 250k', ['8/3', '8/3']],
  ['Thứ 7 này\n6h HN - Sapa 7c 2tr6\nCN\n14h Sapa - HN 7c 2tr5', ['7/3', '8/3']],
  ['TIỄN NỘI BÀI SÁNG 12/3\n4h50 Hoàng Mai – 230\n5h10 Hai Bà Trưng – 220', ['12/3', '12/3']],
  ['Hà Đông lên Lương Sơn 6h 400k. Hà Đông lên Mộc Châu 7h 1700k. Đều sáng thứ 7 này.', ['7/3', '7/3']],
  ['Hà Nội đi Yên Tử mùng 8, 5h, xe 16 chỗ 2tr8', ['8/3']],
])('it tells on which day rides leave: %s', (message, days) => {
  const offers = markDays(message, readOffers(message), SENT.getTime());
  const name = (date: Date) => `${date.getDate()}/${date.getMonth() + 1}`;
  expect(offers.map(({departureDayMs: day}) => (day === undefined ? null : name(new Date(day))))).toEqual(days);
});

test.each([
  ['Mùng 3 tết 8h Thạch Bàn đi Khoái Châu 500k', 1, new Date(2027, 1, 8)],
  ['Mùng 3 8h Hà Nội đi Thái Bình 500k', 1, new Date(2027, 0, 3)],
  ['Mùng 3 8h Hà Nội đi Thái Bình 500k', 30, new Date(2027, 1, 8)],
  ['28 tết 8h Hà Nội về Thái Bình 500k', 1, new Date(2027, 1, 4)],
  ['Ngày 28 tết 6h30 Hà Nội - Nghi Sơn 2tr bao xe', 30, new Date(2027, 1, 4)],
  ['NGÀY 27 TẾT\n6h30 Hà Nội - Sầm Sơn 2tr bao xe', 30, new Date(2027, 1, 3)],
  ['6h 27/12 âm Hà Nội đi Thái Bình 500k', 30, new Date(2027, 1, 3)],
  ['27tết 14h Hà Nội đi Thái Bình 500k', 30, new Date(2027, 1, 3)],
  ['Có 2 khách mai về Thanh Hoá, 8h Mỹ Đình, 700k', 30, new Date(2027, 0, 31)],
])('before the lunar new year: %s, said on 1/%i', (message, saidOn, day) => {
  const [offer] = markDays(message, readOffers(message), new Date(2027, 0, saidOn, 10).getTime());
  expect(offer?.departureDayMs).toBe(day.getTime());
});

import {expect, test} from 'vitest';
import {readOffers} from '../read-offers';

test.each([
  ['15:42', 'Văn Điển về Nam Định 4h45 150k', ['16:45']],
  ['15:42', 'Hà Đông về Nam Định 5-6h 150k', ['17:00']],
  ['15:42', 'Mỹ Đình về Nam Định 4h 200k\nHà Đông về Nam Định 5h chiều 200k', ['16:00', '17:00']],
  ['15:42', 'Hà Đông đi Nội Bài 4h45 sáng 250k', ['4:45']],
  ['15:42', 'Hà Đông đi Nội Bài 05h 250k', ['5:00']],
  ['14:00', '05:00 Linh Đàm - NB 250k', ['5:00']],
  ['14:00', '5h Linh Đàm - NB 250k, bay 19:45', ['17:00']],
  ['15:42', 'Mai 5h Hà Đông đi Nội Bài 250k', ['5:00']],
  ['15:42', 'Nội Bài về Hà Đông 9h 250k', ['9:00']],
  ['20:00', 'Hà Đông đi Nội Bài 5h 250k\nNội Bài về Hà Đông 9h 250k', ['5:00', '9:00']],
  ['20:00', 'Nội Bài về Hà Đông 9h 250k\nHà Đông đi Nội Bài 15h 250k', ['9:00', '15:00']],
  ['5:10', 'Nam Định đi Hà Nội 7h 200k', ['7:00']],
  ['21:40', 'Nội Bài về Mai Dịch 12h30 220k', ['0:30']],
  ['21:40', '23h50 Nội Bài - Linh Đàm 240k\n12h20 Nội Bài - Hà Đông 240k', ['23:50', '0:20']],
  ['21:40', 'Hà Đông đi Nội Bài 5h 250k\nNội Bài về Hà Đông 12h30 250k', ['5:00', '12:30']],
  ['21:40', 'Mai 12h30 Nội Bài về Hà Đông 250k', ['12:30']],
  ['11:30', 'Nội Bài về Hà Đông 0h15 250k', ['0:15']],
  ['6:00', 'Tối nay Hà Đông đi Nội Bài 8h 200k', ['20:00']],
  ['6:00', 'Hà Đông đi Nội Bài 7-9h 200k tối nay', ['19:00']],
  ['6:00', 'Tối nay Nội Bài về Hà Đông 1h15 250k', ['1:15']],
  ['6:00', 'Hà Nội đi Ninh Bình 8h, chiều nay về, 1tr2', ['8:00']],
  ['6:00', 'Hà Nội đi Ninh Bình 8h, tối nay 6h về, 1tr2', ['8:00']],
  ['6:00', 'Mai 6h Hà Nội đi Hạ Long, chiều mai về, 2tr', ['6:00']],
  ['6:00', 'Mai Hà Nội đi Ninh Bình 7h 700k, tối nay chốt', ['7:00']],
  ['6:00', 'Tối nay chốt: sáng mai 6h Hà Nội đi Ninh Bình 700k', ['6:00']],
  ['6:00', 'Mai Hà Nội đi Ninh Bình 8h30 700k, báo em trước 8h tối nay', ['8:30']],
  ['6:00', 'Chiều nay:\n3h Hà Đông - NB 200k\n9h sáng Mỹ Đình - NB 200k', ['15:00', '9:00']],
  [
    '6:00',
    'Tối nay:\n1. 8h Hà Đông - NB 200k\n2. 9h NB - Hà Đông 250k\nMai:\n1. 6h Mỹ Đình - NB 250k',
    ['20:00', '21:00', '6:00'],
  ],
])('at %s "%s" leaves at %j', (sent, text, hours) => {
  const [hour, minute] = sent.split(':').map(Number);
  const offers = readOffers(text, new Date(2026, 2, 2, hour, minute).getTime());
  const write = (at: number | null) => at !== null && `${Math.floor(at / 60)}:${String(at % 60).padStart(2, '0')}`;
  expect(offers.map(({departureMinute}) => write(departureMinute))).toEqual(hours);
});

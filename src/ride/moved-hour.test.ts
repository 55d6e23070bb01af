/*
 * Runs writeMovedHour on whole offers and compares the full text that comes back, so a row fails
 * both when the wrong hour is replaced and when a word beside it changes.
 */
import {expect, test} from 'vitest';
import {writeMovedHour} from './moved-hour';

const POSTED = new Date(2026, 2, 2, 8, 0);

// In the last row the new text would be "11h kém 15", which reads as 10:45 and not 11:00, so the
// offer comes back as it stood.
test.each([
  ['9h Hà Đông đi Nội Bài 250k', '11:00', '11h Hà Đông đi Nội Bài 250k'],
  ['Hà Đông - Ninh Bình 1tr2, đi 9h về 21h', '11:30', 'Hà Đông - Ninh Bình 1tr2, đi 11h30 về 21h'],
  ['Hà Đông đi Nội Bài 250k, bay 12h, đón 9h', '10:00', 'Hà Đông đi Nội Bài 250k, bay 12h, đón 10h'],
  ['09:00 sáng Hà Đông đi Nội Bài 250k', '14:00', '14h chiều Hà Đông đi Nội Bài 250k'],
  ['Hà Đông đi Nội Bài 250k 9-11h', '13:00', 'Hà Đông đi Nội Bài 250k 13h'],
  ['9h sang Nội Bài đón 2k về Hà Đông 250k', '13:00', '13h sang Nội Bài đón 2k về Hà Đông 250k'],
  ['9h sang ha dong di noi bai 250k', '14:00', '14h chieu ha dong di noi bai 250k'],
  ['Chiều nay 3h Hà Đông đi Nội Bài 250k', '19:30', 'Tối nay 19h30 Hà Đông đi Nội Bài 250k'],
  ['Hà Đông đi Nội Bài 250k, 9h kém 15', '11:00', 'Hà Đông đi Nội Bài 250k, 9h kém 15'],
])('%s, moved to %s: %s', (offer, hour, written) => {
  const [h = 0, m = 0] = hour.split(':').map(Number);
  expect(writeMovedHour(offer, {departureMinute: h * 60 + m}, POSTED.getTime())).toBe(written);
});

test('a ride of tonight that leaves after midnight is still one of this night', () => {
  // Minute 60 of the next day is 1:00, and an hour before 5 turns "Tối" into "Đêm".
  const moved = {departureMinute: 60, departureDayMs: new Date(2026, 2, 3).getTime()};
  expect(writeMovedHour('Tối nay 23h Nội Bài - Hà Đông', moved, POSTED.getTime())).toBe('Đêm nay 1h Nội Bài - Hà Đông');
});

/*
 * Checks how an offer's text becomes a departure time, from single hours and parts of the day to
 * ranges, flights and waits. The tables go through `departure`, which normalizes the raw text,
 * hands both forms to `extractDepartureMinute` and prints the result as a short string. The last
 * test calls the extractor directly to see the immediate flag and the waiting hours, which that
 * string leaves out.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {extractDepartureMinute} from './departure-time';

/** As the offer is read: "7:30", "7:00-9:00", "<7:00" just before the hour, "-" for no time. */
function departure(raw: string): string {
  const {minute, endMinute, isBeforeHour} = extractDepartureMinute(normalizeRideText(raw), raw);
  // Nothing is wrapped at midnight here, so "22:00-1:00" proves that `endMinute` itself is 60,
  // smaller than `minute`.
  const clock = (at: number) => `${Math.floor(at / 60)}:${String(at % 60).padStart(2, '0')}`;
  if (minute === null) return '-';
  return (isBeforeHour ? '<' : '') + clock(minute) + (endMinute === undefined ? '' : `-${clock(endMinute)}`);
}

// An hour of a flight gives way to another hour at most 720 minutes before it, counted round
// midnight: "kịp chuyến 2h10, đón 23h" is 130 - 1380, which wraps to 190, so 23:00 wins. After a
// landing the difference is negated.
test.each([
  ['7h30', '7:30'],
  ['7:30', '7:30'],
  ['7 giờ rưỡi', '7:30'],
  ['7h 30 phút đi HN', '7:30'],
  ['đi 7h 30', '7:30'],
  ['7h 30 2 khách', '7:30'],
  ['7h 45 Nguyễn Trãi', '7:00'],
  ['7h 350k', '7:00'],
  ['24h, 7: xe 2.7h, 7h60', '-'],
  ['10h tối', '22:00'],
  ['12h tối', '12:00'],
  ['12h đêm', '0:00'],
  ['1h đêm', '1:00'],
  ['2h trưa', '14:00'],
  ['5h30: NB - HN', '5:30'],
  ['7:30:00', '-'],
  ['tối 8h', '20:00'],
  ['tới 8h', '8:00'],
  ['toi 8h', '8:00'],
  ['toi thu 6 8h', '20:00'],
  ['đêm 12h', '0:00'],
  ['chiều thứ 6 ngày 20/12 lúc 3h', '15:00'],
  ['tối nay 8h', '20:00'],
  ['tối mai tầm 8h', '20:00'],
  ['sáng 7h, tối 7h về', '7:00'],
  ['sáng 7h tối 7h về', '7:00'],
  ['7h tối đa 3 khách', '7:00'],
  ['7h tối Đà Nẵng đi Huế', '19:00'],
  ['chiều mai lúc 2h30', '14:30'],
  ['chiều 3-5h', '15:00-17:00'],
  ['2 chiều 8h', '8:00'],
  ['lien chieu 8h', '8:00'],
  ['khách bay 9h, đón 5h', '5:00'],
  ['khách bay 9h, đón ở Mỹ Đình 5h', '5:00'],
  ['khách bay vào SG lúc 9h, đón 5h', '5:00'],
  ['hạ cánh 18h50, 19h15 đón', '19:15'],
  ['khách bay 9h, đón Mỹ Đình', '9:00'],
  ['khách bay 10h nên 4h sáng phải có mặt', '4:00'],
  ['kịp chuyến 2h10, đón 23h', '23:00'],
  ['22h mới đáp, 22h30 rước', '22:30'],
  ['khám 8h, 11h về', '8:00'],
  ['21h Hạ Long về HN, 23h tới nơi', '21:00'],
  ['đi 8h chiều 16h về', '8:00'],
  ['5r sáng', '5:30'],
  ['11h khuya', '23:00'],
  ['7h tối 2 ghép', '19:00'],
  ['7h tới 9h30', '7:00-9:30'],
  ['2h nữa', '-'],
  ['2h sau đó', '2:00'],
])('%j leaves at %s', (raw, expected) => expect(departure(raw)).toBe(expected));

// A bare "a-b h" may span four hours at most: 22 to 1 is (1 - 22 + 24) % 24 = 3 and passes, 3 to 9
// is 6 and leaves only 9:00. From 12, an end of 1 or 2 means the afternoon.
test.each([
  ['7-9h', '7:00-9:00'],
  ['22-1h', '22:00-1:00'],
  ['12-1h', '12:00-13:00'],
  ['7-7h30', '7:00-7:30'],
  ['10-12h chiều', '10:00-12:00'],
  ['3-9h', '9:00'],
  ['ngày 7-9h', '9:00'],
  ['2/7-9h', '9:00'],
  ['7h-9h', '7:00-9:00'],
  ['7h đến 9h', '7:00-9:00'],
  ['14h-4h', '14:00-16:00'],
  ['12h-2h', '12:00-14:00'],
  ['8h-2h', '8:00'],
  ['8h-10h tối', '20:00-22:00'],
  ['7h30-45', '7:30-7:45'],
  ['7h30 - 45p', '7:30-7:45'],
  ['7h30-45km', '7:30'],
  ['7h kém 15', '6:45'],
  ['0h kém 15', '23:45'],
  ['7h kém 10 tối', '18:50'],
  ['7h kém', '<7:00'],
  ['7h kèm 2 khách', '<7:00'],
  ['7 8h', '7:00-8:00'],
  ['7 8 9h sáng', '7:00-9:00'],
  ['4 7 8h', '7:00-8:00'],
  ['đi 7 8h, về 5h', '7:00-8:00'],
  ['đi 5h, 7 8h', '5:00'],
  ['số 7 8h', '8:00'],
  ['T2 3h', '3:00'],
  ['thứ 7 8h', '8:00'],
  ['8/7 8h', '8:00'],
])('the range in %j is %s', (raw, expected) => expect(departure(raw)).toBe(expected));

test('the hours of a wait and the deadline of a parcel are no departure', () => {
  expect(extractDepartureMinute('cho 2h, don 7h')).toEqual({minute: 420, isImmediate: false, waitHours: 2});
  // The deadline is skipped only because "di ngay" makes the offer immediate; without it, 5h is
  // taken as the departure, as the last case shows.
  expect(extractDepartureMinute('giao truoc 5h, di ngay')).toEqual({minute: null, isImmediate: true});
  // "gặp" (meet) and "gấp" (urgent) are both "gap" without accents, so only the raw text can
  // decide.
  expect(extractDepartureMinute('gap o cay atm', 'Gặp ở cây ATM').isImmediate).toBe(false);
  expect(extractDepartureMinute('can xe gap', 'Cần xe gấp').isImmediate).toBe(true);
  expect(extractDepartureMinute('giao truoc 5h')).toEqual({minute: 300, isImmediate: false});
});

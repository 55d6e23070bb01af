/*
 * Holds readLaterPickup to one offer of 22:15: which messages put it off and to what hour, which
 * leave it alone, and when its day moves on too. Both tests start from the same ride, and the
 * second copies its segment instead of changing it.
 */
import {expect, test} from 'vitest';
import {formatMinuteHHMM} from '../base/figures';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {readLaterPickup} from './later-pickup';

/**
 * Date counts months from 0: the offer came on 5 March at 20:00 local time.
 */
const ride = {
  match: {segment: parseTripSegment('Nội Bài về Times City 22h15 300k')},
  message: {receivedAtMs: new Date(2026, 2, 5, 20, 0).getTime()},
};

test.each<[text: string, later: string | undefined]>([
  ['Chuyến này delay 23h15 mới hạ a nhé', '23:15'],
  ['máy bay chậm, 0h15 mới tới', '00:15'],
  ['Khách 22h15 về Times City delay sang 23h30 nhé anh', '23:30'],
  ['khách delay 22h15 sang 23h30 nhé', '23:30'],
  ['bay trễ 1 tiếng a nhé', '23:15'],
  ['delay thêm 45 phút', '23:00'],
  ['delay 1h sáng', '01:00'],
  ['khách lỡ chuyến rồi, 0h hạ nhé', '00:00'],
  ['khách Hà Đông delay 23h30', undefined],
  ['22h15 a có mặt, đừng đến muộn nhé', undefined],
  ['a đến muộn 5p khách đợi', undefined],
  ['23h50 có thêm 1 khách về Mỹ Đình, trễ chút', undefined],
  ['delay rồi, xong quay lại có khách 23h30 về Times City 270k nhé', undefined],
  ['khách đổi sang T2 nhé', undefined],
])('"%s" puts the ride of 22:15 off to %s', (text, later) => {
  // An undefined result skips the formatting, so it can be compared with the table as it is.
  const found = readLaterPickup(text, ride);
  expect(found && formatMinuteHHMM(found.departureMinute)).toBe(later);
});

test('a ride of a named day leaves on the next one when its flight is late past midnight', () => {
  const [tomorrow, dayAfter] = [new Date(2026, 2, 6).getTime(), new Date(2026, 2, 7).getTime()];
  const segment = {...ride.match.segment, departureDayMs: tomorrow};
  const laterDay = (text: string) => readLaterPickup(text, {...ride, match: {segment}})?.departureDayMs;
  // 60 minutes after 22:15 is still 6 March; 0h15 is 120 minutes after it, which is the 7th.
  expect([laterDay('bay trễ 1 tiếng nhé'), laterDay('delay 0h15 mới hạ')]).toEqual([tomorrow, dayAfter]);
});

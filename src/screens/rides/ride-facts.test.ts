/*
 * Checks the wording of departures, distances, ages, phone numbers, voice lengths and extra tags
 * against tables of examples. The rows override only the fields they are about, on top of one
 * parsed segment or a nearly empty card. Where the words depend on the current day, the clock is
 * faked for that test and given back afterwards.
 */
import {expect, onTestFinished, test, vi} from 'vitest';
import {parseTripSegment} from '../../core/text/parse-trip-segment';
import type {TripSegment} from '../../core/text/trip-segment';
import {describeDeparture} from '../../model/rides/departure';
import type {RideCard} from '../../ride/ride-card';
import {buildDetailExtraTags} from './detail-tags';
import {describeAge, describeDistance, describeVoiceLength, formatPhone} from './ride-facts';

const segment = parseTripSegment('Nội Bài về Cầu Giấy');

// 9.96 km is rounded to 10 and 8500 a kilometre becomes 8.5k. Minute 1500 is 1440 + 60 and wraps
// round to 01:00, while -1 counts as no hour. 0.04 km is above zero, so it is still told, as 0 km.
test.each<[Partial<TripSegment>, string | undefined, string]>([
  [{departureMinute: 0, distanceKm: 9.96, distanceEstimated: false, pricePerKmVnd: 8500}, '00:00', '10 km · 8.5k/km'],
  [{departureMinute: 1500, distanceKm: 3, distanceEstimated: true, pricePerKmVnd: 12_000}, '01:00', '~3 km · ~12k/km'],
  [{departureMinute: -1, distanceKm: 0.04, distanceEstimated: false, pricePerKmVnd: null}, undefined, '0 km'],
  [{departureMinute: null, distanceKm: null, pricePerKmVnd: null}, undefined, ''],
])('%o leaves at %s, and its way is "%s"', (more, departure, distance) => {
  expect(describeDeparture({...segment, ...more}, Date.now())).toBe(departure);
  expect(describeDistance({...segment, ...more})).toBe(distance);
});

// The ride leaves on Sunday 8 March at minute 840, which is 14:00. Seven days ahead it is told by
// date, six days ahead by weekday. Days are counted by the calendar: at 00:01 on the 9th the ride
// is already yesterday's.
test.each([
  [new Date(2026, 2, 1, 23), '14:00 ngày 8/3', 'Ngày 8/3'],
  [new Date(2026, 2, 2, 10), '14:00 chủ nhật', 'Chủ nhật'],
  [new Date(2026, 2, 7, 10), '14:00 mai', 'Ngày mai'],
  [new Date(2026, 2, 8, 0, 1), '14:00', undefined],
  [new Date(2026, 2, 9, 0, 1), '14:00 hôm qua', 'Hôm qua'],
  [new Date(2026, 2, 10), '14:00 ngày 8/3', 'Ngày 8/3'],
])('a ride names its day unless that is today: at %s', (now, withHour, alone) => {
  vi.useFakeTimers({now});
  // Runs even when an expectation fails, so the faked clock can't leak into the next test.
  onTestFinished(() => void vi.useRealTimers());
  const departureDayMs = new Date(2026, 2, 8).getTime();
  // With no minute the day stands alone and gets a capital letter. The offer time of 0 has no say
  // here, because the day is given.
  const told = [840, null].map(departureMinute => describeDeparture({departureMinute, departureDayMs}, 0));
  expect(told).toEqual([withHour, alone]);
});

// Offered at 20:00 on the 8th, 21:30 belongs to that evening, but 06:00 has passed and means the
// 9th. That is why on the 10th only the morning ride is yesterday's.
test.each([
  [new Date(2026, 2, 8, 23, 59), '21:30', '06:00'],
  [new Date(2026, 2, 9, 8), '21:30 hôm qua', '06:00'],
  [new Date(2026, 2, 10), '21:30 ngày 8/3', '06:00 hôm qua'],
])('so does one that was offered in the evening for the next such hour: at %s', (now, evening, morning) => {
  vi.useFakeTimers({now});
  onTestFinished(() => void vi.useRealTimers());
  const offeredAtMs = new Date(2026, 2, 8, 20).getTime();
  const told = [21.5 * 60, 6 * 60].map(departureMinute => describeDeparture({departureMinute}, offeredAtMs));
  expect(told).toEqual([evening, morning]);
});

// 59 seconds are no full minute yet. A time 30 seconds in the future, as clocks that disagree may
// give, also reads as just now.
test.each([
  [59, 'Vừa xong'],
  [60, '1 phút trước'],
  [3600, '1 giờ trước'],
  [24 * 3600, '1/3/2026'],
  [-30, 'Vừa xong'],
])('an offer of %i seconds ago is of "%s"', (seconds, age) => {
  const now = new Date(2026, 2, 2, 8).getTime();
  expect(describeAge(now - seconds * 1000, now)).toBe(age);
});

test.each([
  ['0912.345.678', '0912 345 678'],
  ['+84 912 345 678', '+84912345678'],
  [' tổng đài ', 'tổng đài'],
])('the number %s is told as %s', (phone, told) => {
  expect(formatPhone(phone)).toBe(told);
});

/**
 * The cast hides that the card has only a match, so a function tested with it must not need the
 * message or other required fields.
 */
const makeCard = (more: Partial<RideCard>) => ({match: {segment}, ...more}) as RideCard;

test('a voice note lasts at least a second', () => {
  expect(describeVoiceLength(makeCard({voiceDurationMs: 400}))).toBe('1 giây');
});

// The better offer of another group is told with that group's name, or as another group when the
// name is missing. A price advantage stays untold with a crossGroupCount of 1 and appears with 2.
// One bump has no number, three give ×3.
test.each<[Partial<RideCard>, string[]]>([
  [{betterOfferDeltaVnd: 500, bestOfferGroupName: 'An Phú', priceAdvantageVnd: 1000}, ['Nhóm An Phú cao hơn +500đ']],
  [{betterOfferDeltaVnd: 1_500_000}, ['Nhóm khác cao hơn +1,5tr']],
  [{priceAdvantageVnd: 50_000, crossGroupCount: 1}, []],
  [{priceAdvantageVnd: 50_000, crossGroupCount: 2, bumpCount: 1}, ['Giá tốt nhất +50k', 'Bắn lại']],
  [
    {isFreeCommission: true, isParcelOrDelivery: true, alsoInGroups: ['A', 'B'], bumpCount: 3},
    ['Miễn phế', 'Gửi đồ', '+2 nhóm khác', 'Bắn lại ×3'],
  ],
])('%o is told as %j', (more, tags) => {
  expect(buildDetailExtraTags(makeCard(more))).toEqual(tags);
});

import {expect, test} from 'vitest';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {
  buildRideActionFingerprint,
  classifyRideTtsPriority,
  computeUpcomingPickupDiffMin,
  detectDriverMention,
  hasAtAllMentionText,
  isQuietHoursActive,
} from './pipeline-rules';

const at = (hour: number, minute = 0, day = 5) => new Date(2026, 2, day, hour, minute);

test.each([
  [1380, 300, at(23, 30), true],
  [1380, 300, at(4, 59), true],
  [1380, 300, at(5), false],
  [1380, 300, at(22, 59), false],
  [780, 840, at(13), true],
  [780, 840, at(14), false],
  [1440, 0, at(0), false],
])('quiet hours from minute %d to %d at %s: %s', (startMinute, endMinute, date, quiet) => {
  expect(isQuietHoursActive({enabled: true, startMinute, endMinute}, date)).toBe(quiet);
  expect(isQuietHoursActive({enabled: false, startMinute, endMinute}, date)).toBe(false);
});

test.each([
  ['tomorrow, when it lies well before the offer', at(8, 40), 510, at(8, 40), 1430],
  ['today, when it has only just passed', at(8, 33), 510, at(8, 35), -5],
  ['unknown for an offer of yesterday', at(8), 510, at(11, 0, 6), null],
  ['unknown without a time', at(8), null, at(8), null],
])('the pickup is %s', (_, received, minute, now, minutes) => {
  expect(computeUpcomingPickupDiffMin(received.getTime(), minute, now.getTime())).toBe(minutes);
});

test.each([
  [{priceVnd: 500_000, urgentPriceVnd: 0}, 'URGENT'],
  [{priceVnd: 499_000, urgentPriceVnd: 0}, 'ROUTINE'],
  [{priceVnd: 499_000, urgentPriceVnd: 400_000}, 'URGENT'],
  [{priceVnd: null}, 'ROUTINE'],
  [{priceVnd: null, isMention: true}, 'URGENT'],
  [{priceVnd: 1000, isVipGroup: true}, 'URGENT'],
])('the ride %j is %s', (ride, priority) => expect(classifyRideTtsPriority(ride)).toBe(priority));

test('a message may name the driver or everybody', () => {
  expect(detectDriverMention('Có tin NHẮC ĐẾN BẠN')).toBe(true);
  expect(detectDriverMention('Cuốc này cho Tuấn Vios', [' ', 'tuan vios '])).toBe(true);
  expect(detectDriverMention('Cuốc này cho ai?', [' '])).toBe(false);
  expect(['@Mọi người đi không', '@ALL', 'mọi người đi không'].map(hasAtAllMentionText)).toEqual([true, true, false]);
});

test.each([
  ['Nội Bài về Cầu Giấy 8h30 280k', 'route:noi_bai->cau_giay|t:510|p:280000'],
  ['280k nhé: Nội Bài - Cầu Giấy, đón 8h30', 'route:noi_bai->cau_giay|t:510|p:280000'],
  ['Nội Bài về Cầu Giấy 0912 345 678', 'ph:0912345678|route:noi_bai->cau_giay|txt:noi bai ve cau giay 0912 345 678'],
  ['Có khách cần xe', 'txt:co khach can xe'],
  ['👍', 'txt:👍'],
])('the ride of %j is known as %j', (text, key) => {
  expect(buildRideActionFingerprint(parseTripSegment(text), {}, text)).toBe(key);
});

test('a place that only the filter knows tells rides apart too', () => {
  const key = buildRideActionFingerprint(parseTripSegment('300k'), {matchedFreeTextDest: ' Chợ Mơ '}, '300k');
  expect(key).toBe('route:->chợ mơ|t:|p:300000');
});

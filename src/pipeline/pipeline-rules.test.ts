/*
 * Checks how urgent a ride is, whether a message calls the driver, and which key a ride is known
 * by. The keys are built from what parseTripSegment really reads, so a change in the parser can
 * break these rows too.
 */
import {expect, test} from 'vitest';
import {parseTripSegment} from '../core/text/parse-trip-segment';
import {
  buildRideActionFingerprint,
  classifyRideTtsPriority,
  detectDriverMention,
  hasAtAllMentionText,
} from './pipeline-rules';

// The price limit itself counts as urgent. A limit of 0 means the default one, which lies above
// 499,000 and at most at 500,000.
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

// The first two posts differ in wording but share a key: 8h30 is 8 * 60 + 30 = 510. Without hour
// and price the words join the route.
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
  // Free text is trimmed and lowercased but keeps its accents, unlike the ids.
  const key = buildRideActionFingerprint(parseTripSegment('300k'), {matchedFreeTextDest: ' Chợ Mơ '}, '300k');
  expect(key).toBe('route:->chợ mơ|t:|p:300000');
});

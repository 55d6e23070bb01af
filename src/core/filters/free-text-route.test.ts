/*
 * Pins down how a post is read against the two ends of a route. The table runs with the veto on
 * reversed rides and folds the result into one word, while the last test switches the veto off and
 * compares the whole match.
 */
import {expect, test} from 'vitest';
import {matchFreeTextRoute} from './free-text-route';

// In "ha noi bai" the two names share the word "noi", so their hits overlap, no pair of ends is
// left, and the post counts as elsewhere.
test.each([
  // both ends
  ['Hà Nội', 'Hải Phòng', 'ha noi -> hai phong', 'forward'],
  ['Hà Nội', 'Hải Phòng', 've hai phong tu ha noi', 'forward'],
  ['Hà Nội', 'Hải Phòng', 'hai phong -> ha noi', 'reversed'],
  ['Hà Nội', 'Hải Phòng', 've ha noi hai phong', 'reversed'],
  ['Hà Nội', 'Hải Phòng', 'hai phong - ha noi, khu hoi', 'forward'],
  ['Hà Nội', 'Hải Phòng', 'hai phong -> ha noi. ha noi -> hai phong', 'forward'],
  ['Hà Nội', 'Hải Phòng', 'ha noi 300k', 'elsewhere'],
  ['Hà Nội', 'Nội Bài', 'ha noi bai', 'elsewhere'],
  // only where it starts
  ['Hà Nội', '', 'ha noi -> hai phong', 'forward'],
  ['Hà Nội', '', 'tu ha noi', 'forward'],
  ['Hà Nội', '', '- ha noi 300k', 'forward'],
  ['Hà Nội', '', 'di ha noi', 'forward'],
  ['Hà Nội', '', 'hai phong -> ha noi', 'reversed'],
  ['Hà Nội', '', 'hai phong - ha noi', 'reversed'],
  ['Hà Nội', '', 'hai phong di ha noi', 'reversed'],
  ['Hà Nội', '', 've ha noi', 'reversed'],
  // only where it ends
  ['', 'Nội Bài', 'ha noi -> noi bai', 'forward'],
  ['', 'Nội Bài', 'noi bai 300k', 'forward'],
  ['', 'Nội Bài', 'di noi bai, tu ha noi', 'forward'],
  ['', 'Nội Bài', 'noi bai -> ha noi', 'reversed'],
  ['', 'Nội Bài', 'noi bai di ha noi', 'reversed'],
  ['', 'Nội Bài', 'di noi bai ve ha noi', 'reversed'],
  ['', 'Nội Bài', 'tu noi bai', 'reversed'],
  ['', 'Nội Bài', 'tu noi bai, ha noi -> noi bai', 'forward'],
  [' ', '', 'ha noi', 'forward'],
])('from "%s" to "%s": "%s" runs %s', (origin, dest, text, expected) => {
  // A vetoed ride is reversed but not matched, and a missing place leaves both flags false.
  const match = matchFreeTextRoute(text, [origin], [dest], true);
  expect(match.matched ? 'forward' : match.reversed ? 'reversed' : 'elsewhere').toBe(expected);
});

test('without the veto a reversed ride matches, and says so', () => {
  // Đà Nẵng is not in the post, so the origin term reported is Hà Nội.
  const match = matchFreeTextRoute('Hải Phòng → Hà Nội', ['Đà Nẵng', 'Hà Nội'], ['Hải Phòng'], false);
  expect(match).toEqual({matched: true, reversed: true, matchedOriginTerm: 'Hà Nội', matchedDestTerm: 'Hải Phòng'});
});

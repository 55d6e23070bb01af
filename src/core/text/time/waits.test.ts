/*
 * Checks how long a driver is to wait, and which stretches of text say so.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {collectWaitDurationSpans, extractWaitHours} from './waits';

// Accents decide doubtful cases: "chờ 15h" is a wait, but a bare "cho" with more than 12 hours is
// not.
test.each([
  ['chờ 2 tiếng rưỡi', 2.5],
  ['đợi khoảng 1,5 tiếng', 1.5],
  ['chờ 1h30', 1.5],
  ['chờ 1h30 khách', 1.5],
  ['chờ 2h 4 khách', 2],
  ['chờ 2h 2 chiều', 2],
  ['đợi 20 phút', 0.33],
  ['đợi 30 phút và chờ 2 tiếng', 2],
  ['đợi 30 tiếng', null],
  ['chờ 15h', 15],
  ['xe chờ tối đa 2h', 2],
  ['cho 15h', null],
  ['đón 4 chỗ 2h', null],
  ['4 cho 2h', null],
  ['còn chỗ 30p', null],
  ['đổi 2h', null],
  ['chờ 7h30 tối', null],
])('%j waits %s hours', (raw, hours) => expect(extractWaitHours(normalizeRideText(raw), raw)).toBe(hours));

test('the spans cover the phrases', () => {
  const text = 'hn cho 2h30 phut, doi 30 tieng ve';
  const {waitSpans} = collectWaitDurationSpans(text);
  // Spans come in the order of the patterns, "tieng" before "h", not of the text. Thirty hours are
  // too many to be reported, yet their span is kept.
  expect(waitSpans.map(({start, end}) => text.slice(start, end))).toEqual(['doi 30 tieng', 'cho 2h30 phut']);
});

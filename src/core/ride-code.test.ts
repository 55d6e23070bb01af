/*
 * Pins down which number of an offer counts as its code, with '' where it is a fare, hour, seat or
 * passenger count, then feeds the same function huge gaps.
 */
import {expect, test} from 'vitest';
import {extractMessageRideCode} from './ride-code';

test.each([
  ['#88 Nội Bài về Cầu Giấy 280k', '88'],
  ['Nội Bài về Cầu Giấy 280k, mã số: A12', 'A12'],
  ['Nội Bài (ms 5)', '5'],
  ['Đơn #88k Nội Bài', ''],
  ['88. Nội Bài về Cầu Giấy 280k', '88'],
  ['12 Nội Bài', '12'],
  ['12 Cầu Giấy - Hà Đông 280k', '12'],
  ['Cuốc 7 Nội Bài', '7'],
  ['Cuốc 5 khách Nội Bài 300k', ''],
  ['4 chỗ Nội Bài, số 15', '15'],
  ['5 khách Nội Bài 300k', ''],
  ['2. 4 chỗ Nội Bài', '2'],
  ['7 h Nội Bài', ''],
  ['Nội Bài - Hà Nội 300k (88)', '88'],
  ['Nội Bài (4 chỗ) đón số 7:30 [300.000]', ''],
  ['gặp bé số 2 người lớn', ''],
  ['', ''],
])('the code of %j is %j', (text, code) => expect(extractMessageRideCode(text)).toBe(code));

test.each(['#', 'mã', 'số', '88', '(8'])('%j before a long gap is read at once', start => {
  // The "!" keeps trim() from removing the gap; only "(8" yields a code, hence the optional 8.
  expect(extractMessageRideCode(`x ${start}${' '.repeat(300_000)}!`)).toMatch(/^8?$/);
  // Without "x " the form anchored at the start gets its turn.
  expect(extractMessageRideCode(`${start}${' '.repeat(300_000)}!`)).toMatch(/^8?$/);
});

import {expect, test} from 'vitest';
import {formatMinuteHHMM, formatVndCompact, formatVndFullVi} from './figures';

test.each([
  [450, '07:30'],
  [1500, '01:00'],
  [-30, '23:30'],
  [605.6, '10:06'],
])('minute %d is %s', (minute, time) => expect(formatMinuteHHMM(minute)).toBe(time));

test.each([
  [undefined, 'Mọi giá'],
  [Number.NaN, 'Mọi giá'],
  [0, 'Mọi giá'],
  [-150_000, 'Mọi giá'],
  [150_000, '150k'],
  [999_500, '1000k'],
  [1_001_000, '1tr'],
  [1_500_000, '1,5tr'],
  [10_000_000, '10tr'],
])('%s reads "%s"', (price, text) => {
  expect(formatVndCompact(price)).toBe(text);
});

test.each([
  [1_234_567.4, '1.234.567đ'],
  [500, '500đ'],
  [-150_000, '-150.000đ'],
])('%d in full is "%s"', (amount, text) => expect(formatVndFullVi(amount)).toBe(text));

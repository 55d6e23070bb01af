/*
 * Checks what saysMereYes counts as a bare yes: "ok em nhận" takes a ride and "ok 9h" names one,
 * so neither does.
 */
import {expect, test} from 'vitest';
import {saysMereYes} from './claim-words';

test.each([
  ['ok a', true],
  ['dạ ok bác', true],
  ['ok em cảm ơn chị', true],
  ['ok em nhận', false],
  ['ok 9h', false],
  ['ok Hà Đông', false],
  ['mưa to quá', false],
  ['dạ chưa thấy số', false],
  ['không chị', false],
])('"%s" is a yes that takes no ride by itself: %s', (text, isYes) => {
  expect(saysMereYes(text)).toBe(isYes);
});

/*
 * Pins down which spellings count as a commission-free offer and which wordings refuse other
 * passengers.
 */
import {expect, test} from 'vitest';
import {detectDirectNoConsolidate, detectFreeCommission} from './free-commission';

test.each(['free', 'hn hp fre', 'ffree', 'fri', 'fry.', 'feee', 'ffii', 'fere', 'reeer'])('%j is free', text =>
  expect(detectFreeCommission(text)).toBe(true),
);
// Near misses: "fee" has two e where the pattern wants three, and "freex" is no whole word.
test.each(['', 'fe', 'fee', 'fi', 'ree', 'frei', 'freex'])('%j is not', text =>
  expect(detectFreeCommission(text)).toBe(false),
);

test('a direct ride takes nobody else along', () => {
  expect(['ko om', 'khong om hang', 'om hang', 'ko omg'].map(detectDirectNoConsolidate)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

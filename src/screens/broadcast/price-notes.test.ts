/*
 * Checks that trailing blanks go before a note is joined and that a repeated note changes nothing.
 */
import {expect, test} from 'vitest';
import {addPriceNote} from './price-notes';

test('a note is added to the price once', () => {
  expect(addPriceNote('Nội Bài 280k ', '+1đ')).toBe('Nội Bài 280k +1đ');
  expect(addPriceNote('Nội Bài 280k +1đ\n', '+1đ')).toBe('Nội Bài 280k +1đ');
  expect(addPriceNote('  ', 'free')).toBe(' free');
});

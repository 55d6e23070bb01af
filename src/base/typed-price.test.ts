import {expect, test} from 'vitest';
import {formatPriceEditText, parseMinPriceVnd} from './typed-price';

test.each([
  ['250', 250_000],
  ['250k', 250_000],
  ['1.500', 1_500_000],
  ['9999', 9_999_000],
  ['15000', 15_000],
  ['0', undefined],
  ['k', undefined],
  ['9'.repeat(400), undefined],
])('"%s" is read as %s', (text, price) => expect(parseMinPriceVnd(text)).toBe(price));

test.each([
  [250_000, '250'],
  [9_999_000, '9999'],
  [10_000_000, '10000000'],
  [350_500, '350500'],
])('%d stands in the field as "%s", and is read as the same price', (price, text) => {
  expect(formatPriceEditText(price)).toBe(text);
  expect(parseMinPriceVnd(text)).toBe(price);
});

test('no price leaves the field empty', () => {
  expect([null, undefined, 0, -5000, Number.NaN].map(formatPriceEditText)).toEqual(Array(5).fill(''));
});

/*
 * Checks that mobile numbers are found in varied spacing and prefixes, and that blanking them
 * keeps the text's length.
 */
import {expect, test} from 'vitest';
import {extractPhoneNumbers, stripPhoneNumbers} from './phone-numbers';

// A unit behind the digits rejects the number, as in "0912345678d", but "dung" is a longer word
// and does not.
test.each([
  ['hn hp 350k 0912.345.678 zalo +84 912 345 678, 84387654321', ['0912345678', '0387654321']],
  ['lh 09 12 - 34 56.78', ['0912345678']],
  ['0912345678dung', ['0912345678']],
  ['gia 0912345678d hoac 0912345678k', []],
  ['09123456789, a84912345678, 0212345678, 0 912345678', []],
])('the phone numbers of %j', (text, phones) => expect(extractPhoneNumbers(text)).toEqual(phones));

test('blanking phone numbers keeps every offset', () => {
  expect(stripPhoneNumbers('hn +84 912-345-678 hp 0387654321.')).toBe('hn                 hp           .');
});

/*
 * Pins down which phone numbers in a poster's message count as the customer's, and in what order
 * they come. Each row of the first table is a text and the numbers expected from it; a text alone
 * expects none. The second table checks which words mark a correction.
 */
import {expect, test} from 'vitest';
import {corrects, listCustomerNumbers} from './told-numbers';

test.each<[text: string, ...phones: string[]]>([
  ['khách Huy 0912345678', '0912345678'],
  ['0912345678 đón 12 Lê Lai', '0912345678'],
  ['thu 350k ck 50k, khách 0912345678', '0912345678'],
  ['0912345678 a Hải thu 350 về ck c 50', '0912345678'],
  ['anh gọi khách dùm em 0912345678', '0912345678'],
  ['lh 0912345678 gặp chị Mai', '0912345678'],
  ['số khách 0912345678 em nhận được chưa', '0912345678'],
  ['anh Tài 0912345678 sảnh B', '0912345678'],
  // The surest first.
  ['0987654321 gọi trước nhé, khách 0912345678', '0912345678', '0987654321'],
  ['0912345671 nhầm, 0912345678 mới đúng', '0912345678', '0912345671'],
  // However it is written.
  ['khách 0 9 1 2 3 4 5 6 7 8 nhé', '0912345678'],
  ['O912 345 678 chị Hoa', '0912345678'],
  ['(+84) 912 345 678 a Nam', '0912345678'],
  ['Mr Kim +82 10 4427 8815, giơ biển', '+821044278815'],
  // Hers, or somebody else's.
  ['số chị 0912345678 có gì gọi chị'],
  ['chị số 0912345678'],
  ['có gì gọi Hoa 0912345678'],
  ['số lạ 0912345678 gọi là chị đấy'],
  ['0912345678 là số chồng chị'],
  ['VCB 0912345678'],
  ['ck chị 50k vào momo 0912345678'],
  ['gọi chú bảo vệ 0912345678'],
  ['lưu số c 0912345678 Hằng điều xe'],
  ['mai 6h có khách Mỹ Đình 0912345678'],
])('"%s" tells the customer\'s number: %s', (text, ...phones) => {
  // toEqual compares the order too: after "nhầm" the later 0912345678 must come before 0912345671.
  expect(listCustomerNumbers(text).map(({phone}) => phone)).toEqual(phones);
});

// The last row has a number as well: a number alone must not count as a correction, or
// listCustomerNumbers would reverse its finds.
test.each([
  ['nhầm số em ơi, 0912345678 nhé', true],
  ['khách đổi sđt 0912345678', true],
  ['sđt khách 0912345678', false],
])('"%s" corrects an earlier number: %s', (text, isCorrection) => {
  expect(corrects(text)).toBe(isCorrection);
});

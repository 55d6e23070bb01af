/*
 * Runs texts through the atlas and compares the words, the first candidate and the word positions
 * of the spans that come back.
 */
import {expect, test} from 'vitest';
import {getVnOldAddressAtlas} from './address-atlas';

/** The words of each span, and its first place. */
test.each([
  ['Ba Đình, Hà Nội', [['ba dinh ha noi', 'Ba Đình, Hà Nội']]],
  [
    'đón 2 khách dịch vọng cầu giấy hn đi tb',
    [
      ['dich vong cau giay hn', 'Dịch Vọng, Cầu Giấy, Hà Nội'],
      ['tb', 'Thái Bình'],
    ],
  ],
  [
    'cầu giấy hải phòng', // No district of that province: two places.
    [
      ['cau giay', 'Cầu Giấy, Hà Nội'],
      ['hai phong', 'Hải Phòng'],
    ],
  ],
  ['8h kh 12 xe', []],
  ['', []],
])('%s', (text, expected) => {
  const spans = getVnOldAddressAtlas().findPlacesInSpan(text);
  expect(spans.map(({matchedText, candidates}) => [matchedText, candidates[0]?.fullName])).toEqual(expected);
});

test('a span counts in words of the folded text', () => {
  const [span] = getVnOldAddressAtlas().findPlacesInSpan('đón (dịch vọng, cầu giấy) nhé');
  // Folded, the text reads "don dich vong cau giay nhe". Word 0 is no part of the span, and endIdx
  // is the word after it: 1 + 4 = 5.
  expect(span).toMatchObject({startIdx: 1, endIdx: 5});
});

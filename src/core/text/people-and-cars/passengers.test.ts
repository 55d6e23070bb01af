/*
 * Pins which count wins when an offer names several, and which numbers are no passengers at all.
 * The first table runs the full chain on normalized text plus the raw offer, since accents tell
 * "vé" from "về" and people from street names. The second gives unaccented text straight to the
 * short "k" reader.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../ride-text';
import {extractPassengerCount, extractShortKPassengerCount} from './passengers';

// In "150k/1 khách, 8h đoàn 6 người" the 1 belongs to a fare for each, so 6 is found first; with
// no other count, that 1 is the last resort.
test.each([
  ['HN - HP 16 người', 16],
  ['HN - HP 17 khách', null],
  ['7h2k HN - HP 250k', 2],
  ['250k HN - HP, 3 khách', 3],
  ['HN - HP 150k/1 khách, 8h đoàn 6 người', 6],
  ['HN - HP 8h 150k/1 khách', 1],
  ['HN - HP 8h 250k 1 người', 1],
  ['HN - HP 2k ghép, 250k 1 người', 2],
  ['HN - Hải Phòng 2ng', 2],
  ['HN - HP 2 vé', 2],
  ['HN - HP 2 về muộn', null],
  ['2 ve HN - HP', 2],
  ['2eg HN - HP', 2],
  ['ghép 1 HN, 3 ghép HP', 3],
  ['ba khách HN - HP', 3],
  ['đi Hải Phòng 1.5 khách', null],
  ['HN - HP 7h, hai vợ chồng già', 2],
  ['hn - hp 7h, 2 vo chong gia', 2],
  ['HN - HP 7h, có cặp vợ chồng', 2],
  ['HN - HP 7h ghép 2 300k', 2],
  ['HN - HP, khách: 3 tây', 3],
  ['Ngã ba Ông Tượng đi HN, em gái một mình', 1],
  ['HN - HP xe 7 anh nào chạy', null],
  ['đón 12 Bà Triệu đi NB', null],
  ['don 12 ba trieu di nb', null],
  ['hai bà trưng đi nb', null],
])('the passengers of %j', (offer, count) => {
  expect(extractPassengerCount(normalizeRideText(offer), offer)).toBe(count);
});

// A fare skips one match and not the search: "loc 2k, 3kkhach" gives 3, while in "phu loc" the
// word belongs to a place and 2 counts.
test.each([
  ['hn hp 2k 300', 2],
  ['hn hp 2 kh', 2],
  ['loc 2k, 3kkhach', 3],
  ['phu loc 2k', 2],
  ['hoa hong: 2k', null],
  ['5k /km', null],
  ['5k phi', null],
  ['2 k di', null],
  ['2k di', 2],
  ['khu 2 k', null],
  ['van quan 2 k', 2],
])('the short count in %j', (text, count) => expect(extractShortKPassengerCount(text)).toBe(count));

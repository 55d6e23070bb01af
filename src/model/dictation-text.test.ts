/*
 * Pins how dictated words are cased and joined to a draft, and how double hyphens are displayed.
 */
import {expect, test} from 'vitest';
import {appendDictatedText, formatSttTranscriptCase, normalizeDoubleHyphenToEnDash} from './dictation-text';

test.each([
  ['  ĐÓN \n KHÁCH ', 'Đón khách'],
  ['2 KHÁCH', '2 khách'],
  ['   ', ''],
])('"%s" is written "%s"', (transcript, text) => {
  expect(formatSttTranscriptCase(transcript)).toBe(text);
});

// A full stop before the join keeps the capital; otherwise it is lowered. Blank dictation leaves
// the draft untouched, trailing space included.
test.each([
  ['', 'SÂN BAY', 'Sân bay'],
  ['Đón khách', 'SÂN BAY', 'Đón khách sân bay'],
  ['Đón khách. ', 'SÂN BAY', 'Đón khách. Sân bay'],
  ['Đón khách\n', 'Sân bay', 'Đón khách sân bay'],
  ['Đón khách ', '  ', 'Đón khách '],
])('"%s" and then "%s" make "%s"', (draft, dictated, text) => {
  expect(appendDictatedText(draft, dictated)).toBe(text);
});

// Only a pair standing alone changes; three hyphens or an arrow stay.
test.each([
  ['-- a--b -- c--', '– a–b – c–'],
  ['a---b x-->y', 'a---b x-->y'],
])('"%s" is shown as "%s"', (text, shown) => {
  expect(normalizeDoubleHyphenToEnDash(text)).toBe(shown);
});

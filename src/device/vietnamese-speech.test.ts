/*
 * Feeds short texts to `normalizeVietnameseSpeech` and compares either the exact words or a part
 * of the error's message.
 */
import {expect, test} from 'vitest';
import {normalizeVietnameseSpeech} from './vietnamese-speech';

// Rows with several numbers show neighbouring cases side by side, such as 15 and 21, whose last
// digits change their word. The spaces before commas in the degree row are expected, since signs
// become words with a space on both sides. The last row goes in decomposed and must come out
// composed.
test.each([
  ['10 11 15 21 24', 'mười mười một mười lăm hai mươi mốt hai mươi bốn'],
  ['0 105 115', 'không một trăm lẻ năm một trăm mười lăm'],
  ['1005', 'một nghìn không trăm lẻ năm'],
  ['250000', 'hai trăm năm mươi nghìn'],
  ['1000005', 'một triệu không trăm lẻ năm'],
  ['999999999', 'chín trăm chín mươi chín triệu chín trăm chín mươi chín nghìn chín trăm chín mươi chín'],
  ['0912', 'không chín một hai'],
  ['-7, +7 và \u22125', 'âm bảy, dương bảy và âm năm'],
  ['1.5 tấn, 2,05 km.', 'một phẩy năm tấn, hai phẩy không năm km.'],
  ['5 - 3 = 2', 'năm trừ ba bằng hai'],
  ['3+4 & 2 * 3', 'ba cộng bốn và hai nhân ba'],
  ['30°C, 5%, 90°', 'ba mươi độ xê , năm phần trăm , chín mươi độ'],
  ['08:05 đến 20:30:15', 'tám giờ năm phút đến hai mươi giờ ba mươi phút mười lăm giây'],
  ['ngày 29/2/2024', 'ngày hai mươi chín tháng hai năm hai nghìn không trăm hai mươi bốn'],
  ['Ngày 2026-01-05', 'ngày năm tháng một năm hai nghìn không trăm hai mươi sáu'],
  ['xe WC ở phố Huế'.normalize('NFD'), 'xe vê kép xê ở phố Huế'],
])('%s reads "%s"', (text, words) => expect(normalizeVietnameseSpeech(text)).toBe(words));

// The row of 2000 percent signs is short enough as input but grows to 19,999 characters in words,
// so it meets the second length check.
test.each([
  ['2026-02-29', 'Invalid speech date'],
  ['ngày 31/4/2026', 'Invalid speech date'],
  ['2026-13-01', 'Invalid speech date'],
  ['24:00', 'Speech times'],
  ['đường 3/4', 'Ambiguous date, ratio'],
  ['5-3', 'Ambiguous speech number'],
  ['350k', 'Ambiguous speech number'],
  ['xe7', 'Ambiguous speech number'],
  ['1.2.3', 'Ambiguous speech number'],
  ['1.500', 'Ambiguous decimal'],
  ['1.1234567', 'at most six'],
  ['0912345678', 'at most nine'],
  ['C++', 'Technical names'],
  ['a'.repeat(10_001), 'Use at most 10000'],
  ['%'.repeat(2000), 'Expanded speech exceeds'],
])('refuses to guess %.20s', (text, message) => expect(() => normalizeVietnameseSpeech(text)).toThrow(message));

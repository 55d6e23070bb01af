/*
 * Shows how place names are folded for comparison, and when a leading administrative word may go;
 * the inputs that stay unchanged mark where rewriting must stop.
 */
import {expect, test} from 'vitest';
import {normalizeVnGeoText, stripLeadingAdminWord} from './geo-text';

test.each([
  ['TP.HCM, Quận 5', 'ho chi minh quan 5'],
  ['T.P Hồ Chí Minh', 'thanh pho ho chi minh'],
  ['TP. Thái Bình', 'thanh pho thai binh'],
  ['Bà Rịa - Vũng Tàu', 'ba ria - vung tau'],
  ['Q.1 p 12 q123', 'quan 1 phuong 12 q123'],
  ['bx   Mỹ Đình', 'ben xe my dinh'],
  ['bx hn', 'bx hn'],
  ['tt Xuân Mai', 'thi tran xuan mai'],
  ['tt về', 'tt ve'],
  ['sb', 'sb'],
  ['h.n', 'ha noi'],
  ['hn q1', 'hn quan 1'], // Initials stand for a place only by themselves.
  ['constructor', 'constructor'],
  [' (.,) ', ''],
])('%s is compared as "%s"', (text, folded) => {
  expect(normalizeVnGeoText(text)).toBe(folded);
});

// "an lao" has a space and may stand alone; "hue" and "12" are single words under five characters,
// so they keep theirs.
test.each([
  ['huyen an lao', 'an lao'],
  ['h dong anh', 'dong anh'],
  ['tp. bac ninh', 'bac ninh'],
  ['tinh hue', 'tinh hue'],
  ['phuong 12', 'phuong 12'],
])('%s without its administrative word is "%s"', (text, bare) => {
  expect(stripLeadingAdminWord(text)).toBe(bare);
});

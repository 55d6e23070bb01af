import {expect, test} from 'vitest';
import {normalizeKokoroText} from './speakable-text';

test.each([
  ['Mở Zalo, bật wifi 5 phút', 'Mở Zalo, bật wifi năm phút'],
  ['[vui vẻ] Cuốc mới', 'Cuốc mới'],
  ['[vui vẻ]', '.'],
  ['Android 14.5, phiên bản 2.10'.normalize('NFD'), 'Android mười bốn chấm năm, phiên bản hai chấm mười'],
  ['giá 1.5 triệu', 'giá một phẩy năm triệu'],
  ['350k/khách lúc 20:30: đón 2 người', 'ba trăm năm mươi k khách lúc hai mươi giờ ba mươi phút đón hai người'],
  ['giá 1,250,000đ', 'giá một triệu hai trăm năm mươi nghìn đ'],
  ['3-4 khách, đường 3/2', 'ba đến bốn khách, đường ba trên hai'],
  ['bản 1.2.3 của C++', 'bản một chấm hai chấm ba của C plus plus'],
  ['xe BMW-3 chỗ', 'xe BMW ba chỗ'],
  ['Gọi 0912345678 (Lan) lúc 8:30!', 'Gọi không chín một hai ba bốn năm sáu bảy tám Lan lúc tám ba không !'],
])('%s is read as "%s"', (text, words) => expect(normalizeKokoroText(text)).toBe(words));

test('takes 1 to 2000 characters', () => {
  expect(normalizeKokoroText('a'.repeat(2000))).toHaveLength(2000);
  for (const text of ['', ' \n', 'a'.repeat(2001)]) expect(() => normalizeKokoroText(text)).toThrow('Use 1–2000');
});

/*
 * Checks the whole way from a transcript to the written form, in groups of rows: flights, times,
 * millions, thousands, phone numbers, then counts and places. Many rows hold several phrases
 * parted by commas, which are read apart from each other except for phone numbers and for price
 * words said before.
 */
import {expect, test} from 'vitest';
import {normalizeVietnameseRideText} from './speech-transcript';

// The input is decomposed, so the function must compose it before its word lists can match. In
// "bảy giờ ba mươi ba trăm nghìn" the second "ba" belongs to the fare: 33 minutes fall back to 30
// because "trăm" follows, and 300k remains. "sáu mươi triệu" stays, as millions are written only
// up to 50.
test.each([
  [' \n', ''],
  ['Chuyến bay VN 123 lúc bảy giờ ba mươi sáng', 'chuyến bay VN123 lúc 7h30 sáng'],
  ['vn một hai ba khách, vn năm trăm', 'VN12 3 khách, vn năm trăm'],
  ['q h ba bốn năm sáu bảy, v n 12345', 'QH3456 bảy, VN12345'],

  ['bảy giờ rưỡi, 7 giờ, hai mươi ba giờ 5', '7h30, 7h, 23h05'],
  ['bảy giờ không năm phút, bảy giờ không phút', '7h05, 7h00'],
  ['bảy giờ 15 khách, bảy giờ không có khách', '7h 15 khách, 7h không có khách'],
  ['tám giờ kém 15 phút, không giờ kém mười', '7h45 phút, 23h50'],

  ['bảy giờ ba mươi hai khách, bảy giờ ba mươi ba trăm nghìn', '7h30 2 khách, 7h30 300k'],
  ['bảy giờ ba mươi lăm, hai khách', '7h35, 2 khách'],

  ['hai triệu, hai triệu rưỡi, ba triệu hai, hai triệu ba khách', '2tr, 2tr5, 3tr2, 2tr 3 khách'],
  ['hai triệu năm trăm nghìn, hai triệu hai trăm năm mươi, 2 triệu 255', '2tr5, 2tr25, 2tr255'],
  ['hai triệu không trăm năm mươi nghìn, hai triệu không trăm lẻ năm', '2tr050, 2tr005'],
  ['hai triệu năm nghìn, 2 triệu 50', '2tr005, 2tr050'],
  ['sáu mươi triệu', 'sáu mươi triệu'],

  ['ba trăm nghìn, 300 ngàn, hai trăm rưỡi, 5 nghìn', '300k, 300k, 250k, 5 nghìn'],
  ['hai trăm năm, hai trăm linh năm, hai trăm mười, hai trăm hai lăm', '250k, 205k, 210k, 225k'],
  ['bảy chỗ ba trăm, giá ba trăm', '7 chỗ ba trăm, giá 300k'],
  ['thu khách ba trăm, trọn gói ba trăm', 'thu khách 300k, trọn gói 300k'],
  ['giá khoảng 300k đến bốn trăm', 'giá khoảng 300k đến 400k'],
  ['giá ba trăm, một chiều, giá ba trăm năm mươi năm khách', 'giá 300k, một chiều, giá 350k 5 khách'],
  ['số nhà ba trăm năm mươi', 'số nhà ba trăm năm mươi'],
  ['ngõ 5 hai trăm năm mươi', 'ngõ 5 hai trăm năm mươi'],
  ['ba trăm năm mươi mét', 'ba trăm năm mươi mét'],
  ['năm trăm năm mươi xe', 'năm trăm năm mươi xe'],
  ['giá năm trăm xe bảy chỗ', 'giá 500k xe 7 chỗ'],

  ['không chín một hai, ba bốn năm, sáu bảy tám, hai khách', '0912345678, 2 khách'],
  ['giá ba trăm không chín một hai ba bốn năm sáu bảy tám', 'giá 300k 0912345678'],
  ['bảy giờ không bảy không chín một hai ba bốn năm sáu bảy tám', '7h07 0912345678'],

  ['hai va li, "ba khách".', '2 vali, 3 khách".'],
  ['đón sân bay nội bài về hà nội, vinh', 'đón sân bay Nội Bài về Hà Nội, Vinh'],
  ['vinhomes hà nộihà nội', 'vinhomes hà nộihà nội'],
])('%s', (spoken, written) => expect(normalizeVietnameseRideText(spoken.normalize('NFD'))).toBe(written));

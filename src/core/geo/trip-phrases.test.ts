/*
 * Feeds raw offers to splitOriginDestPhrases and compares both folded phrases with what each row
 * expects. The rows try the ways of parting a text, by arrow, dash, verb and drop-off word, with
 * times, prices and noise mixed in. Two nulls mark a text that names no trip between two places.
 */
import {expect, test} from 'vitest';
import {splitOriginDestPhrases} from './trip-phrases';

// Clock times go before the arrow is looked for: "8h -> 9h30" is cut whole, which leaves "hn - hp"
// to the dash. Behind a dash "gia" alone is talk, so the verb parts that text instead and "hai
// phong - gia" keeps its tail.
test.each([
  ['Thái Bình -> Nội Bài 2 khách 500k', 'thai binh', 'noi bai'],
  ['Đón Cầu Giấy đi Hà Nam 8h30', 'cau giay', 'ha nam'],
  ['Kiến Xương về Hà Nội', 'kien xuong', 'ha noi'],
  ['Quận 9 về Vũng Tàu', 'quan 9', 'vung tau'],
  ['quan 12 ve vung tau 2 ve 300k', 'quan 12', 'vung tau'],
  ['Bán 2 vé Thái Bình đi Hà Nội', 'ban thai binh', 'ha noi'],
  ['đền lừ đi hn', 'den lu', 'ha noi'],
  ['như quỳnh đến ba đình', 'nhu quynh', 'ba dinh'],
  ['từ Từ Sơn về Hà Nội', 'tu son', 'ha noi'],
  ['từ Sơn La về Hà Nội', 'son la', 'ha noi'],
  ['Tứ Kỳ, Hải Dương về Hà Nội', 'tu ky hai duong', 'ha noi'], // Kỳ Hải is a ward.
  ['Đón Trần Hưng Đạo - Hải Dương đi Hải Phòng', 'tran hung dao hai duong', 'hai phong'],
  ['Đón Phạm Ngũ Lão - Hải Dương đi Hải Phòng', 'pham ngu lao hai duong', 'hai phong'], // The atlas knows it elsewhere.
  ['Hà Nội đi Trần Phú - Hải Dương', 'ha noi', 'tran phu hai duong'],
  ['Thái Bình - Hà Nội đi Nội Bài', 'thai binh', 'ha noi di noi bai'],
  ['HN - HP đi luôn', 'ha noi', 'hp di luon'],
  ['Đón Quán Bà Sáu, trả Hải Phòng 300k', 'quan ba sau', 'hai phong'],
  ['Rước Long Thành trả VT 200k', 'long thanh', 'vung tau'],
  ['Đón Trà Cổ trả Hà Nội', 'tra co', 'ha noi'],
  ['Sài Gòn về Trà Vinh 900k', 'sai gon', 'tra vinh'],
  ['sg - tra vinh 900k', 'ho chi minh', 'tra vinh'],
  ['Đón Hà Nội về trả Vinh 2tr', 'ha noi', 'vinh'],
  ['don ha noi - tra vinh 2tr', 'ha noi', 'vinh'],
  ['Vay mua xe trả góp tại Sài Gòn', null, null],
  ['Hà Nội - khách cần xe', null, null],
  ['Hà Nội - Gia Lộc 300k', 'ha noi', 'gia loc'],
  ['Hà Nội về Hải Phòng - giá 350k', 'ha noi', 'hai phong - gia'],
  ['csct - 30p Hà Nội → Hải Phòng', 'ha noi', 'hai phong'],
  ['csct 350k', null, null],
  ['x7 -> Nam Định -> Hà Nội', 'nam dinh', 'ha noi'],
  ['x7 -> Nam Định - Hà Nội', 'nam dinh', 'ha noi'],
  ['Tân Lập đi Thanh Hà - 2 khách 350k', 'tan lap', 'thanh ha'],
  ['📍 Đón: Cầu Giấy → 7 Hà Đông 🔥', 'cau giay', '7 ha dong'],
  ['hn sáng mai 8h -> 9h30 - hp 1,5tr', 'ha noi', 'hai phong'],
  ['Gửi bộ hồ sơ Bắc Ninh lên Lạng Sơn 80k', 'gui bo bac ninh', 'lang son'],
  ['tb - hn 5h kém 15 2 ghép 0912345678', 'thai binh', 'ha noi'],
])('%s', (text, originText, destText) => {
  // Both sides are compared at once, so a text with one place alone must give null for its origin
  // too.
  expect(splitOriginDestPhrases(text)).toEqual({originText, destText});
});

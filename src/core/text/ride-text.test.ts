/*
 * Pins down the two forms that later readers match against: the folded one, which only drops case
 * and accents, and the ride form, which also settles arrows, clock times, fares and abbreviations.
 * Each row of the table runs through all the rewrites in turn, so a row can fail because of an
 * earlier rule than the one it seems to be about.
 */
import {expect, test} from 'vitest';
import {normalizeRideText, stripVietnameseDiacritics} from './ride-text';

// Decomposed input brings the accents as separate marks; "đ" has no decomposition and needs its
// own replacement.
test('folding takes every accent off and keeps the lines', () => {
  expect(stripVietnameseDiacritics('ĐÀ NẴNG\n  Hải Phòng, Ünñ'.normalize('NFD'))).toBe('da nang\n  hai phong, unn');
});

// Many rows are near pairs, one that a rule changes and one that it must leave: "07 ruoi" becomes
// "07h30", but 24 is no hour.
test.each([
  ['', ''],
  ['HÀ NỘI → HẢI PHÒNG', 'ha noi -> hai phong'],
  ['x => y', 'x -> y'],
  ['ha noi--hai phong', 'ha noi -> hai phong'],
  ['a > b', 'a -> b'],
  ['a >b', 'a >b'],
  ['a - > b', 'a - > b'],
  ['a -  > b', 'a - -> b'],
  ['ha noi->hai phong', 'ha noi->hai phong'],
  ['Mỹ Đình – Nội Bài', 'my dinh - noi bai'],
  ['k.x đi t.b', 'kx di tb'],
  ['a.t.b', 'a.t.b'],
  ['t.b.', 't.b.'],
  ['sang7h', 'sang 7h'],
  ['toi8h30', 'toi 8h30'],
  ['sang7h30p', 'sang7h30p'],
  ['NB21h HN350k HP1tr2 bx7', 'nb 21h hn 350k hp 1tr2 bx7'],
  ['xe7chỗ ghép1khách còn2 khách', 'xe 7cho ghep 1khach con 2 khach'],
  ['vf5k Vin2 khách', 'vf5k vin2 khach'],
  ['7h300k', '7h 300k'],
  ['7h2kkhach', '7h 2kkhach'],
  ['7h2khach', '7h2khach'],
  ['7h.>9h', '7h-9h'],
  ['7...9 g', '7-9g'],
  ['7 giờ rưỡi', '7h30'],
  ['07 ruoi', '07h30'],
  ['24 ruoi', '24 ruoi'],
  ['2 giờ 15 phút', '2h15 phut'],
  ['9 giờ 1 khách, 9 giờ 5 phút, 9 giờ 5 tối', '9h 1 khach, 9h5 phut, 9h5 toi'],
  ['123 giờ', '123 gio'],
  ['Nội Bài\n\nHà Nội', 'noi bai ha noi'],
  ['Mười rưỡi, hai trăm rưỡi\nhai khách', '10h30, 250k hai khach'],
  ['1 triệu tư, 1tr ba, củ hai', '1tr4, 1tr3, 1tr2'],
  ['triệu hai xe 7 chỗ', '1tr2, xe 7 cho'],
  ['1tr Ba Đình, triệu hai khách', '1tr, ba dinh, 1tr hai khach'],
  ['đón ba trieu hai', 'don ba trieu hai'],
  ['SG dìa VT 2 khách, RƯỚC liền hông', 'sg ve vt 2 khach, don ngay khong'],
  ['ruoc sb', 'don sb'],
  ['Hồng Bàng, lien he Liên', 'hong bang, lien he lien'],
])('the ride form of %j is %j', (text, ride) => expect(normalizeRideText(text)).toBe(ride));

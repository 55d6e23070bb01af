/*
 * Holds the fare reader to its answers: which amounts of a text are fares, which one the ride
 * pays, and how a fare per km is graded. Expected figures stand in thousands and are multiplied
 * before comparing, because the reader answers in dong. The tables that go through `prices` hand
 * over an empty list of places, while the one on lone numbers calls extractPriceVnd, which hands
 * over none.
 */
import {expect, test} from 'vitest';
import {classifyPricePerKmTier, extractAllPricesVnd, extractPriceVnd} from './prices';

const prices = (text: string) => extractAllPricesVnd(text, []);

// A number right after the unit continues the amount, so "1tr2" is 1,200,000, but one that counts
// something does not: "1tr 2 khach" stays at 1,000,000.
test.each([
  ['', []],
  ['hn hp 1tr2', [1200]],
  ['bao xe 1tr2 ha noi - hai phong', [1200]],
  ['1tr5 cho 4 tieng', [1500]],
  ['1 trieu 250 xe 7 cho', [1250]],
  ['1tr 2 khach', [1000]],
  ['1,5tr 2 luot', [1500]],
  ['2 trieu 50 nghin', [2050]],
  ['1tr 2k', [1000]],
  ['1.5 trieu', [1500]],
  ['2tr ruoi', [2500]],
  ['trieu ruoi', [1500]],
  ['ba trieu ruoi', [3500]],
  ['350 nghin', [350]],
  ['20k', []],
  ['1.200.000d', [1200]],
  ['1.200k', [1200]],
  ['10.000', []],
  ['3 lit', [300]],
  ['2 xi ruoi', [250]],
  ['can 5 lit', []],
  ['binh 5 lit', []],
  ['hn thai binh 5 lit', [500]],
  ['5 lit ruoi xang', []],
  ['5 xi mang', []],
  ['6 tram bao xe', [600]],
  ['9 tram ruoi', [950]],
  ['cu ruoi', [1500]],
  ['2 tram thu phi', []],
  ['cach 5 tram met', []],
  ['250000d, 1200000', [250, 1200]],
  ['xe 30a 55000', []],
  ['280k ve 30k', [280]],
  ['gia 350', [350]],
  ['gia xe: 350 nhe em', [350]],
  ['gia 350km', []],
  ['gia 35', []],
  ['gia 350, 2tr', [2000]],
  ['gia 350 hoac 2tr', [350, 2000]],
  ['goi 0912 345 350 xe 4 cho', []],
])('%j states %j thousand', (text, thousands) =>
  expect(prices(text).allPricesVnd).toEqual(thousands.map(thousand => thousand * 1000)),
);

// The surroundings decide: after "2 khach" 250 is a fare and 230 is not, while after "hn hp" 230
// is one. The `&&` keeps null as null, since null * 1000 would be 0.
test.each([
  ['hn hp 300', 300],
  ['hn hp 350 free, can xe som', 350],
  ['hn hp 350 ++1 - ghep ko x7 / ai di', 350],
  ['2 khach 250 di som', 250],
  ['2 khach 230 di som', null],
  ['hn hp 230 ai di', 230],
  ['hn hp 900, 3h', 900],
  ['hn hp 240 22h', 240],
  ['hn hp 200 xe 4 cho sach', 200],
  ['hn hp 350/ghe', 350],
  ['ngo 120/5', null],
  ['hn hp 850 bao cau duong', 850],
  ['q7 cu chi', null],
  ['hn hp 800 (7 cho)', 800],
  ['hn hp 220 di ngay', 220],
  ['hn hp 280 ve 30', 280],
  ['hn hp bao 900 di cong tac', 900],
  ['bao 50kg gao', null],
  ['hn hp 800 thu khach', 800],
  ['ngo 120, hoang mai', null],
  ['hn hp 800 2 khach', 800],
  ['hn hp 800 toi nay', 800],
  ['hn hp 800 tien mat', 800],
  ['hn hp 800 xe 7', 800],
  ['hn hp 800 khach bay 6h', 800],
  ['don vien 110 2 khach', null],
  ['doan 120 khach di ha long', null],
  ['hn hp 350 + xe', null],
  ['hn hp 900 bao xe', 900],
  ['hn hp 350 ghe dau', 350],
  ['hn hp 300 bao xi mang', null],
  ['phong 300', null],
  ['hn hai phong 300', 300],
  ['nb tran thai tong 190', 190],
  ['nb kim ma 250', 250],
  ['hn hp 300 km', null],
  ['hn hp 970', null],
])('a number without a unit: %j pays %j thousand', (text, thousands) =>
  expect(prices(text).priceVnd).toBe(thousands && thousands * 1000),
);

test.each([
  ['ha dong - nb 5h 150 dung gio nhe', 150],
  ['5h sang 250 dung gio ra san', 250],
  ['hn hp 300 mot nguoi', 300],
  ['hn hp 400/2k', 400],
  ['300 mot nguoi', null],
  ['5h 250 ha dong can som', 250],
  ['5h 250 minh khai di nb', null],
  ['5h 250 hoang ngan di nb', null],
  ['hn vinh 19h 1250 khong an com', 1250],
  ['hn vinh 19h 2020 doi moi', null],
  ['hn vinh 19h 1 khach, tra 150', 150],
  ['hn vinh 19h, tra 150 minh khai', null],
])('a lone number in an offer: %j pays %j thousand', (text, thousands) =>
  expect(extractPriceVnd(text)).toBe(thousands && thousands * 1000),
);

// "bao xe" before or after an amount wins first. Otherwise deposits, surcharges and the old fare
// before "len" drop out, and equals go to the earlier one. In "bu 50k, phu thu 30k" nothing is
// left after that, so the first amount, 50, is the answer.
test.each([
  ['ghep 300k, bao xe 1tr2', 1200],
  ['ghep 300k, bao xe 7 cho gia: 950k', 950],
  ['300k ghep, 500k bao xe', 500],
  ['ghep 250, bao 900', 900],
  ['gia 350 hoac 2tr', 2000],
  ['350k hoac 400k', 350],
  ['coc 200k, hn - hp 800k', 800],
  ['hn - hp 700k len 750k', 750],
  ['bu 50k, phu thu 30k', 50],
])('of several fares, %j pays %j thousand', (text, thousands) => expect(prices(text).priceVnd).toBe(thousands * 1000));

// In "hn hp loc 350k" the first reading finds no fare, so a second one keeps the amount after
// "loc". "350k loc 50k" already yields 350 and needs no second reading; "phe" gets no such chance.
test.each([
  ['350k loc 50k', [350]],
  ['350k hoa hong 100.000d', [350]],
  ['hn hp loc 350k', [350]],
  ['hn hp phe 350k', []],
  ['xuan loc 200k', [200]],
  ['350k loc 1tr', [350, 1000]],
])('a commission is no fare, unless "loc" is all there is: %j', (text, thousands) =>
  expect(prices(text).allPricesVnd).toEqual(thousands.map(thousand => thousand * 1000)),
);

// Each bound belongs to the higher grade, zero is still LOW, and a negative figure has no grade.
test('a fare per km is graded', () => {
  expect([null, -1, 0, 6999, 7000, 9999, 10_000].map(classifyPricePerKmTier)).toEqual([
    null,
    null,
    'LOW',
    'LOW',
    'MEDIUM',
    'MEDIUM',
    'HIGH',
  ]);
});

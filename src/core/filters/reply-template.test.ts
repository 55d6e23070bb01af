/*
 * Renders reply templates for one sample ride, with some of its values taken away, and compares
 * the whole reply. The first table is about the words and signs that must go along with an unknown
 * value, the second about how a price is shortened.
 */
import {expect, test} from 'vitest';
import {type ReplyRouteContext, renderReplyTemplate} from './reply-template';

/**
 * Minute 510 is 8 × 60 + 30, hence "08:30" in the replies. The blanks around the origin show that
 * names are trimmed.
 */
const ride: ReplyRouteContext = {
  priceVnd: 300_000,
  originName: ' Nội Bài ',
  destName: 'Cầu Giấy',
  departureMinute: 510,
  seatCount: 4,
};
const CHOT = 'Chốt em chạy {diem_don} → {diem_den} lúc {gio} ({so_cho}), em nhắn riêng xin sđt khách ạ!';
const XE = 'Xe {so_cho} em đang gần {diem_don}, đón {gio} đi {diem_den} giá {gia} nhé anh/chị!';

// Each row lays its values over `ride`. A price of 0 counts as unknown, and "$&" in a name must
// come out literally. The last two rows use no placeholder whose value is unknown, so their odd
// words and commas stay.
test.each<[string, Partial<ReplyRouteContext>, string]>([
  [CHOT, {}, 'Chốt em chạy Nội Bài → Cầu Giấy lúc 08:30 (4 chỗ), em nhắn riêng xin sđt khách ạ!'],
  [CHOT, {departureMinute: null, seatCount: null}, 'Chốt em chạy Nội Bài → Cầu Giấy, em nhắn riêng xin sđt khách ạ!'],
  [CHOT, {originName: null, destName: ' '}, 'Chốt em chạy lúc 08:30 (4 chỗ), em nhắn riêng xin sđt khách ạ!'],
  [XE, {departureMinute: null, priceVnd: null}, 'Xe 4 chỗ em đang gần Nội Bài, đón đi Cầu Giấy nhé anh/chị!'],
  ['Nhận cuốc {diem_don} → {diem_den} {gia} ạ!', {originName: null, priceVnd: null}, 'Nhận cuốc Cầu Giấy ạ!'],
  [
    '{DIEM_DON} → {diem_den} → về\n, Giá: {gia}, lúc {gio}.',
    {destName: null, departureMinute: null},
    'Nội Bài → về\nGiá: 300k.',
  ],
  ['Đón {gio}, giá {gia}', {departureMinute: null, priceVnd: 0}, ''],
  ['Đón  {diem_don} {ten}', {originName: "$& $'"}, "Đón $& $' {ten}"],
  [' ok  lúc , ', {departureMinute: null}, ' ok  lúc , '],
  ['  {ten}  , ok', {departureMinute: null}, '{ten} , ok'],
])('"%s" without %j', (template, missing, reply) => {
  expect(renderReplyTemplate(template, {...ride, ...missing})).toBe(reply);
});

// The unit follows from the amount before rounding: 999 600 is below a million and so reads
// "1000k", not "1tr".
test.each([
  [999, '999đ'],
  [300_000, '300k'],
  [999_600, '1000k'],
  [1_000_000, '1tr'],
  [1_234_567, '1,23tr'],
  [1_500_000, '1,5tr'],
])('%d is told as %s', (priceVnd, told) => {
  expect(renderReplyTemplate('{gia}', {...ride, priceVnd})).toBe(told);
});

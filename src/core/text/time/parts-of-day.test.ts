/*
 * Checks the window that a part of the day gives to an offer without an hour, by way of the whole
 * `readOffers`. The sending time is fixed, so the expected windows can be counted in hours from
 * that day's midnight.
 */
import {expect, test} from 'vitest';
import {readOffers} from '../read-offers';

/** On a Monday. */
const at = (hour: number, minute = 0) => new Date(2026, 2, 2, hour, minute).getTime();
const ride = 'Lạng Sơn về Hà Nội 2 khách 500k';

// Hours above 24 fall on the next day: [35, 38] is 11:00 to 14:00 tomorrow. `undefined` stands for
// no window, as when an hour is named or the word means something else.
test.each<[string, told: [from: number, to: number] | undefined]>([
  [`Chiều nay ${ride}`, [13, 18]],
  [`${ride}, đi buổi chiều`, [13, 18]],
  [`Tối ${ride}`, [18, 22]],
  ['toi nay lang son ve ha noi 2 khach 500k', [18, 22]],
  ['toi lang son ve ha noi 2 khach 500k', [18, 22]],
  [`Ngày 2/3 chiều ${ride}`, [13, 18]],
  [`Trưa mai ${ride}`, [35, 38]],
  [`Sáng sớm mai ${ride}`, [29, 35]],
  [`Mai sáng sớm ${ride}`, [29, 35]],
  [`Mai sáng ${ride}`, [29, 35]],
  ['Mai sang Hà Nội 2 khách 500k, đón Lạng Sơn', undefined],
  [`${ride}, cần gấp xe tối nay`, [18, 22]],
  ['Chiều về Hà Nội 2 khách 500k, đón Lạng Sơn', [13, 18]],
  [`Sáng nay ${ride}`, [7.5, 11]],
  [`Chiều em có khách ${ride}`, [13, 18]],
  [`Chiều nay 15h ${ride}`, undefined],
  [`${ride}, xe 2 chiều`, undefined],
  [`${ride}, giá chiều về`, undefined],
  ['Chiều về Lạng Sơn - Hà Nội 2 khách 500k', undefined],
  [`${ride}, về trước tối nay`, undefined],
  [`${ride} đi luôn, tối báo giá`, undefined],
  [`${ride}, lh chị Chiều`, undefined],
  [`${ride}, đem 2 vali`, undefined],
  [`${ride}, xe tối đa 4 chỗ`, undefined],
  [`${ride}, khách ăn trưa rồi đi`, undefined],
  [`Chúc cả nhà buổi tối vui vẻ, ${ride}`, undefined],
  ['toi co 2 khach lang son ve ha noi 500k', undefined],
])('%s', (text, told) => {
  const [offer] = readOffers(text, at(7, 30));
  // The start is passed as minutes because `Date` cuts a fractional hour: 7.5 becomes 450 minutes,
  // the moment of sending, to which a morning begun at 5:00 is shortened.
  expect(offer?.departurePart).toEqual(told && {fromMs: at(0, told[0] * 60), toMs: at(told[1])});
});

test('a heading tells it for all rides below', () => {
  const list = 'Lịch chiều:\n1. Lạng Sơn - Hà Nội 2 khách 500k\n2. Lạng Sơn - Bắc Ninh 8h 1 khách 200k';
  // The second ride names 8h, so it gets no window although the heading covers it too.
  expect(readOffers(list, at(7)).map(({departurePart}) => departurePart?.fromMs)).toEqual([at(13), undefined]);
});

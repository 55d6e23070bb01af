/*
 * Pins down how a driver's short messages are read: as taking a ride, giving it back, asking for
 * it, picking it from a list or passing it on. The checks depend on the text alone, and giving
 * back also on whether a ride is quoted. Rows that expect false guard against near misses, where
 * one more word changes the meaning.
 */
import {expect, test} from 'vitest';
import {givesRide, givesRideBack, mayAskForRide, picksRide, takesRide} from './own-words';

test.each([
  ['em lấy ạ', true],
  ['tui lấy', true],
  ['dạ em nhận ạ', true],
  ['chị Lan ơi em chạy nhé', true],
  ['để tui rước', true],
  ['để em đón nhé', true],
  ['dạ chị ơi em lấy cuốc này nha', true],
  ['em nhận 16h ạ', true],
  ['em lấy cuốc 5h15 nhé chị', true],
  ['em đón khách rồi ạ', false],
  ['em lấy thêm 50k được không ạ', false],
  ['em đón khách ở đâu ạ', false],
  ['để em hỏi lại', false],
])('"%s" of the driver takes the ride: %s', (text, isYes) => {
  expect(takesRide(text)).toBe(isYes);
});

// "Huỷ" with its accent is read as "bỏ cuốc", but "huy" without it may be a name and needs a word
// such as "giup" behind it. "Kia" fits no allowed word, so giving back another ride doesn't count.
test.each([
  ['lộn, tui hông lấy cuốc này nha', true],
  ['em bấm nhầm ạ', true],
  ['huỷ giúp em ạ', true],
  ['huy giup em', true],
  ['nhả cuốc này nha', true],
  ['em không chạy được, cho người khác giúp em', true],
  ['Chị Lan ơi xe em hư rồi, chị giao cho xe khác giúp em nhé', true],
  ['em xin phép huỷ cuốc này ạ', true],
  ['huỷ cuốc 21h30 giúp em', true],
  ['em xin phép huỷ khách thứ 7 ạ', true],
  ['em không nhận được số khách', false],
  ['em không nhận được ạ', false],
  ['lộn, em tới 5h15 nhé', false],
  ['em trả khách rồi ạ', false],
  ['em không đi cao tốc ạ', false],
  ['khách có huỷ không chị', false],
  ['huỷ cuốc kia giúp em', false],
  ['em không chạy được xe này thì đổi xe khác nhé', false],
  ['Huy ơi', false],
])('"%s" of the driver gives his ride back: %s', (text, isGiven) => {
  expect(givesRideBack(text, false)).toBe(isGiven);
});

test.each(['nhầm ạ', 'em không chạy được ạ', 'tui hông lấy nha'])(
  '"%s" may answer anything but a quoted ride',
  text => {
    // The flag tells whether he quotes the ride: bare refusals count only then.
    expect([givesRideBack(text, false), givesRideBack(text, true)]).toEqual([false, true]);
  },
);

// A closing "không ạ" or "chưa chị" is cut off before refusing words are sought. "Hết chưa chị"
// still fails, by its "hết".
test.each([
  ['em gần đó ạ', true],
  ['15h30 em qua được không ạ', true],
  ['em không đi được ạ', false],
  ['xa quá chị ơi', false],
  ['hết chưa chị', false],
  ['mấy khách ạ', false],
])('"%s" of the driver may ask for the ride: %s', (text, mayBe) => expect(mayAskForRide(text)).toBe(mayBe));

// A number of two or more digits before "k" is a price and spoils the pick; "2k" has one digit and
// passes.
test.each([
  ['ok khách 6h chủ nhật', true],
  ['2k Vụ Bản Mỹ Đình em nhận', true],
  ['ok 250k em lấy', false],
])('below a list "%s" of the driver takes one of its rides: %s', (text, isYes) => expect(picksRide(text)).toBe(isYes));

test.each([
  ['ok em qua đi', true],
  ['em đón khách đi nhé', true],
  ['em qua chưa', false],
])('"%s" gives a ride to whoever has asked for it: %s', (text, isYes) => expect(givesRide(text)).toBe(isYes));

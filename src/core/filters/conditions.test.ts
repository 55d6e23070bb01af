/*
 * Checks the keyword, group, sender and time-window conditions of ride filters, mostly through
 * tables whose rows hold inputs and the expected answer. Keyword cases first search accent-free
 * text, then also weigh the accents as typed. Group and sender cases compare whole folded names
 * and ids, and the time cases centre on midnight, inclusive ends and expiry. Malformed lists and
 * entries are passed on purpose and must count as no match instead of throwing.
 */
import {expect, test} from 'vitest';
import {normalizeRideText} from '../text/ride-text';
import {
  hasScheduleConflict,
  isMinuteInWindow,
  isSenderBlocked,
  keywordFinder,
  matchesEnabledGroup,
  matchesNormalizedKeyword,
} from './conditions';
import type {BookedSlot} from './route-filter';

// A hit counts only if no word character continues it at either end. In "hai phong, nha ga, ha"
// the hits at 0 and 12 are cut from longer words, so the search must go on to 19. The blank
// keyword folds to an empty string, which indexOf would find everywhere, so it is refused first.
test.each([
  ['Chở Hàng', 'can xe cho hang di ha noi', true],
  ['hang', 'hang_hoa', true], // an underscore ends a word
  ['ha', 'hai phong 2ha', false],
  ['ha', 'hai phong, nha ga, ha', true],
  ['-hp', 'hn-hp 500k', true],
  ['-hp', 'hn-hp2 500k', false],
  ['  ', 'ha noi', false],
])('keyword "%s" in "%s": %s', (keyword, text, found) => {
  expect(matchesNormalizedKeyword(text, keyword)).toBe(found);
});

test('the first keyword found is told as the driver wrote it, whatever else the list holds', () => {
  // "hàng" stands earlier in the text, but the order of the list decides, so "Chở Chó " wins and
  // keeps its trailing space.
  const find = keywordFinder(['ghép', null, 'Chở Chó ', 'hàng'] as string[]);
  expect(find('cho hang va cho cho')).toBe('Chở Chó ');
  expect(find('bao xe')).toBeUndefined();
  expect(keywordFinder('hang' as unknown as string[])('cho hang')).toBeUndefined();
});

// Missing accents are forgiven when the whole offer has none, when the keyword has several words,
// or when its bare spelling cannot be a word, as "ghep". Different accents are not: "Tiễn" never
// passes for "tiện". A digit in the keyword skips the accent check, so "7h sáng" may meet "7 giờ
// sáng".
test.each([
  ['chó', 'Khách có chó nhỏ, đi HP', true],
  ['chó', 'khach co cho nho, di hp', true],
  ['chó', 'Xe 4 chỗ cho em, đi HP', false],
  ['tiện', 'Tiễn NB 5h', false],
  ['tiện', 'Đón HN tien đường về HP', true],
  ['ghép', 'Ghep 2 khách đi HP', true],
  ['chở hàng', 'Cho hàng đi HP', true],
  ['huỷ', 'Khách hủy, cần đi HP', true],
  ['rước', 'Rước khách đi HP', true],
  ['7h sáng', 'Đón 7 giờ sáng đi HP', true],
])('keyword "%s" in "%s", as typed: %s', (keyword, typed, isFound) => {
  expect(keywordFinder([keyword])(normalizeRideText(typed), typed)).toBe(isFound ? keyword : undefined);
});

const group = {groupId: ' 123 ', groupName: 'Xe  Sân Bay HN', canonicalGroupIds: [' Nls_7 ', '']};

test.each([
  [['9', ' 123'], true],
  [['xe san bay hn'], true],
  [['nls_7'], true],
  [['xe san bay', '12'], false],
  [[' ', ''], false],
  [[], false],
])('a group known by id, name and another id is in %j: %s', (list, belongs) => {
  expect(matchesEnabledGroup(group, list)).toBe(belongs);
});

// Blanks must be dropped from both sides, or a message without a name or id would match any list
// with an empty entry.
test('blank names and ids belong to nobody', () => {
  expect(matchesEnabledGroup({groupId: '', groupName: ' '}, ['', ' '])).toBe(false);
  expect(isSenderBlocked({senderId: '', senderName: ''}, [''], [' '])).toBe(false);
});

// Either list may hold ids or names, so a name among the ids still blocks. A bare string in place
// of a list is ignored.
test.each([
  [['u1 '], undefined, true],
  [['nguyen VAN a'], undefined, true],
  [undefined, ['Nguyễn Văn  A'], true],
  [['x'], ['U1'], true],
  [['u'], ['nguyen van'], false],
  [[], [], false],
  ['u1' as unknown as string[], [null as unknown as string], false],
])('sender U1, Nguyễn Văn A, against ids %j and names %j: %s', (ids, names, blocked) => {
  expect(isSenderBlocked({senderId: 'U1', senderName: 'Nguyễn Văn A'}, ids, names)).toBe(blocked);
});

const slot = (startMinute: number, endMinute: number, expiresAtMs?: number | null): BookedSlot => ({
  startMinute,
  endMinute,
  ...(expiresAtMs !== undefined && {expiresAtMs}),
});

// A range past midnight is split: 1430 to 20 becomes 1430–1439 and 0–20, which meets 10–40. Minute
// 1500 is clamped to 1440, inside 1400–1440 but beyond the 1439 where a night slot's first part
// ends.
test.each<[string, number | null, number | undefined, BookedSlot, boolean]>([
  ['after midnight in a night slot', 30, undefined, slot(1380, 60), true],
  ['a minute too early', 479, undefined, slot(480, 540), false],
  ['a range up to the start', 450, 480, slot(480, 540), true],
  ['a range past midnight', 1430, 20, slot(10, 40), true],
  ['past the day, clamped', 1500, undefined, slot(1400, 1500), true],
  ['past the day, beside a night slot', 1500, undefined, slot(1380, 60), false],
  ['no time', null, undefined, slot(0, 1439), false],
  ['expires now', 500, undefined, slot(480, 540, 0), true],
  ['expired just now', 500, undefined, slot(480, 540, -1), false],
  ['never expires', 500, undefined, slot(480, 540, null), true],
  ['no expiry that can be read', 500, undefined, slot(480, 540, Number.NaN), false],
])('departure %s', (_, departure, end, booked, conflict) => {
  // The current time is fixed at 0, so expiries of 0 and -1 fall on either side of the limit;
  // without it the real clock would be read.
  expect(hasScheduleConflict(departure, [null as unknown as BookedSlot, booked], 0, end)).toBe(conflict);
});

test('windows include both ends and may run past midnight', () => {
  const inside = (startMinute: number, endMinute: number) =>
    [0, 360, 361, 1319, 1320].filter(minute => isMinuteInWindow(minute, {startMinute, endMinute}));
  expect(inside(1320, 360)).toEqual([0, 360, 1320]);
  expect(inside(360, 1319)).toEqual([360, 361, 1319]);
});

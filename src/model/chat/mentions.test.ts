/*
 * Checks how mentions are found, offered, written and shown, with plain strings and small member
 * lists and no mocks. Expected ranges are turned back into slices of the text, so a wrong position
 * or length shows up as a wrong word. The last test runs the matchers over long repetitive texts,
 * because backtracking patterns can be correct and still far too slow.
 */
import {expect, test} from 'vitest';
import {
  computeWireMentions,
  findMentionQuery,
  keepNamed,
  resolveBoundedMentions,
  splitAtMentions,
  suggestMembers,
  writeAtSign,
  writeMention,
} from './mentions';

/**
 * Ids count from "1" in the order of the names, so they never collide with "-1", which stands for
 * everybody.
 */
const people = (...names: string[]) => names.map((displayName, at) => ({uid: String(at + 1), displayName}));

test.each([
  ['@Anh Ba ơi @Anh', ['Anh', 'Anh Ba'], ['@Anh Ba', '@Anh']],
  ['@Anhx @Anh_ (@Anh x@Anh', ['Anh'], []],
  ['@ANH, @Anh Ba.', ['Anh', 'Anh Ba'], ['@ANH', '@Anh Ba']],
  ['İİ @İ Ba', ['İ Ba'], ['@İ Ba']],
  ['@Anh @Anh', ['Anh'], ['@Anh']],
  ['', ['Anh'], []],
])('in "%s" %j are mentioned as %j', (text, names, expected) => {
  const found = resolveBoundedMentions(text, people(...names));
  expect(found.map(({pos, len}) => text.slice(pos, pos + len))).toEqual(expected);
});

test('everybody is mentioned by a type of his own', () => {
  const mentions = [{uid: '-1', displayName: 'Tất cả'}, ...people('An')];
  expect(computeWireMentions('@An @Tất cả', mentions)).toEqual([
    {uid: '1', pos: 0, len: 3, type: 0},
    {uid: '-1', pos: 4, len: 7, type: 1},
  ]);
});

test('a picked member counts as long as his name stands, in the order of the text', () => {
  const picked = people('An', 'Bảo');
  // toBe, not toEqual: when nothing has changed the very same array must come back, so callers can
  // compare by reference.
  expect(keepNamed('@An @Bảo ơi', picked)).toBe(picked);
  expect(keepNamed('@Bảo @An', picked)).toEqual([picked[1], picked[0]]);
  expect(keepNamed('@An @Bả', picked)).toEqual([picked[0]]);
});

// The "@" needs a blank or the start of the text before it, a blank after it ends the query, and
// 25 characters are one more than the pattern takes.
test.each([
  ['@', ''],
  ['xin @ng', 'ng'],
  ['anh@', null],
  [`@${'a'.repeat(25)}`, null],
  ['@An ', null],
])('after "%s" the name being typed is %j', (text, query) => expect(findMentionQuery(text)).toBe(query));

test('members are found without accents, those first whose name begins so, and written in place of what was typed', () => {
  const members = people('Bảo An', 'Nguyễn Văn An', ' ', 'An', 'Ân', 'Lan', 'Hoàn An', 'Đan', 'Trần An');
  const names = (text: string) => suggestMembers(text, members).map(({displayName}) => displayName);
  // All eight named members contain "an" once folded. "An" and "Ân" begin with it and come first;
  // the others follow by name.
  expect(names('@an').slice(0, 3)).toEqual(['An', 'Ân', 'Bảo An']);
  expect(names('@văn')).toEqual(['Nguyễn Văn An']);
  // Eight members have a name that isn't blank; the list stops at six.
  expect(names('@')).toHaveLength(6);
  expect(names('an')).toEqual([]);
  expect(writeMention('xin chào @ng', 'Nguyễn Văn An')).toBe('xin chào @Nguyễn Văn An ');
  expect(['', 'a', 'a\n'].map(writeAtSign)).toEqual(['@', 'a @', 'a\n@']);
});

// This matcher knows no members and judges by form: after the first word only capitalised words
// join, two at most, so "Năm" is left out. Unlike the bounded search it accepts a bracket before
// the "@".
test.each([
  ['@Tất cả và @ALL nhé', ['@Tất cả', '@ALL']],
  ['@Nguyễn Văn An nhé (@an.ba', ['@Nguyễn Văn An', '@an.ba']],
  ['@anh Ba Tư Năm', ['@anh Ba Tư']],
  ['a@b @', []],
])('of "%s" %j are shown as mentions', (text, expected) => {
  const parts = splitAtMentions(text);
  // Joined again, the parts must give the whole text, so nothing is lost or doubled between
  // mentions.
  expect(parts.map(part => part.text).join('')).toBe(text);
  expect(parts.filter(({isMention}) => isMention).map(part => part.text)).toEqual(expected);
});

// Each unit fills about 40,000 characters with near matches; time that grew with the square of the
// length would break the limit.
test.each(['@', '@a', '@tất ', '@A B', '.a', 'a-', ' '])('a text of nothing but "%s" keeps nobody waiting', unit => {
  const text = `@An${unit.repeat(40_000 / unit.length)}`;
  const started = performance.now();
  splitAtMentions(text);
  findMentionQuery(text);
  resolveBoundedMentions(text, people('a', 'An', 'A B', 'B A'));
  expect(performance.now() - started).toBeLessThan(1000);
});

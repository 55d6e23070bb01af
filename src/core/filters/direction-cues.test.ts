/*
 * Checks how accent-free ride text is read for direction: which words or signs are cues, which cue
 * governs a clause, and whether leftover text could name a place. Most rows pair a word that is a
 * cue with neighbours that cancel it.
 */
import {expect, test} from 'vitest';
import {
  CUE_FROM,
  CUE_GO,
  CUE_NONE,
  CUE_TO,
  classifyClauseRole,
  firstClauseAfterSlice,
  hasSubstantiveLocationText,
  scanFreeTextDirectionalCues,
} from './direction-cues';

// Each found cue is printed as its slice of text and its role, so the offsets are checked too.
// "diem don" is one cue that starts at "diem". A hyphen with spaces on both sides parts places,
// while a joined one needs words of two or more letters that are no known compound.
test.each([
  ['ha noi -> hai phong', '-> to'],
  ['ha noi - hai phong', '- to'],
  ['hanoi-haiphong', '- to'],
  ['12-15, 8-9h, a-b, wi-fi, check-in', ''],
  ['tu ha noi', 'tu from'],
  ['don ha noi tra noi bai', 'don from, tra to'],
  ['diem don ha noi diem tra noi bai', 'diem don from, diem tra to'],
  ['xuat phat noi bai', 'xuat phat from'],
  ['tu 7h, tu 500k, tu 3 cho, tu nay, tu choi, vo tu', ''],
  ['den noi bai', 'den to'],
  ['den 8h30, den 300k, den 8 gio', ''],
  ['ve ha noi', 've to'],
  ['mua ve, ve may bay, ve tau', ''],
  ['toi ha noi', 'toi to'],
  ['cho toi, toi nay, toi 8, buoi toi, 8h toi, 8 h 30 toi', ''],
  ['8h sang, sang mai, sang 8h', ''],
  ['mai sang ha noi', ''],
  ['khach sang ha noi', 'sang to'],
  ['len da lat', 'len to'],
  ['len xe, len don', ''],
  ['vao 8', 'vao to'],
  ['vao 8h', ''],
  ['di noi bai', 'di go'],
  ['di gap, di khu hoi, ko di, di 2 chieu', ''],
])('cues of "%s": %s', (text, expected) => {
  const cues = scanFreeTextDirectionalCues(text, true);
  expect(cues.map(({role, start, end}) => `${text.slice(start, end)} ${role}`).join(', ')).toBe(expected);
});

test('a clause tells its last cue, and nothing of the clauses before', () => {
  const text = 'tu hai phong, don ve ha noi, 300k';
  expect(classifyClauseRole('tu hai phong, ve ', true)).toEqual({role: CUE_TO, cueStart: 14, cueEnd: 16});
  expect(classifyClauseRole('tu hai phong, ', true)).toEqual({role: CUE_NONE, cueStart: -1, cueEnd: -1});
  // The stretch ends at 18, just before "ve", so "don" is the last cue seen.
  expect(classifyClauseRole(text, true, 0, 18).role).toBe(CUE_FROM);
  expect(classifyClauseRole('ha noi - ', false).role).toBe(CUE_NONE);
});

// A neighbour outside the stretch cannot cancel a cue: "gap" would cancel "di", but it starts at
// 10, past the end at 9.
test('words outside of the asked stretch are not there', () => {
  expect(classifyClauseRole('ha noi di gap', true, 0, 9).role).toBe(CUE_GO);
  expect(classifyClauseRole('mua ve hp', true, 4, 7).role).toBe(CUE_TO);
  expect(classifyClauseRole('8h toi hp', true, 3, 7).role).toBe(CUE_TO);
});

test('the clause behind a place starts at its first word', () => {
  expect(firstClauseAfterSlice(' : -> noi bai, 300k')).toBe('-> noi bai');
});

// Phones, times and amounts are removed first, then filler words and single characters are passed
// over. In the first row only "hoac" remains, and that is enough.
test.each([
  ['0912 345 678 can xe 4 cho 8h30, 300k hoac 1.500.000 d', true],
  ['0912 345 678 can xe 4 cho 8h30, 300k, 1.500.000 d', false],
  ['12 km, 1,5 trieu, 2 khach', false],
  ['2 khach o my dinh', true],
])('"%s" may name a place: %s', (text, expected) => {
  expect(hasSubstantiveLocationText(text)).toBe(expected);
});

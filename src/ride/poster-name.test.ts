/*
 * Checks which word of a sender's name is taken as the given name, and both initials.
 */
import {expect, test} from 'vitest';
import {extractFullNameInitial, extractGivenName, extractGivenNameInitial} from './poster-name';

// "Nội Bài" alone keeps "bài", because a trade phrase is dropped only while another word stands
// before it.
test.each([
  ['Hùng Taxi Nội Bài', 'hùng', 'h', 'h'],
  ['Trần Văn Nam', 'nam', 'n', 't'],
  ['Minh 7 chỗ', 'minh', 'm', 'm'],
  ['✈️ Yến - Xe Ghép (HN ⇄ HP) [24/7] 0912345678', 'yến', 'y', 'y'],
  ['Đức Hùng'.normalize('NFD'), 'hùng', 'h', 'đ'],
  ['Taxi', 'taxi', 't', 't'],
  ['Nội Bài', 'bài', 'b', 'n'],
  ['0912 345 678', '', '', ''],
  [undefined, '', '', ''],
])('%j is called %j', (name, given, givenInitial, fullInitial) => {
  expect([extractGivenName(name), extractGivenNameInitial(name), extractFullNameInitial(name)]).toEqual([
    given,
    givenInitial,
    fullInitial,
  ]);
});

test('a name made to be slow is read at once', () => {
  // No bracket closes here, so the bracket patterns run on an empty slice and never scan the long
  // tail.
  expect(extractGivenName(`Lan ${'('.repeat(300_000)}${'['.repeat(300_000)}`)).toBe('lan');
  expect(extractGivenName(`Lan ${'xe ghép '.repeat(50_000)}`)).toBe('lan');
});

/*
 * Checks the clean-up of stored reply templates and of a reply whose placeholders were left
 * unfilled. Entries without usable text are dropped, and each reader numbers, names or limits the
 * rest in its own way.
 */
import {expect, test} from 'vitest';
import {
  DEFAULT_REPLY_TEMPLATES,
  normalizeCustomReplyTemplates,
  normalizeReplyTemplates,
  sanitizeRenderedQuickReply,
} from './reply-templates';

test('a quick reply without id or name is numbered: by its position, by its place among the kept ones', () => {
  const stored = [
    {id: 'a', content: ' ok '},
    {content: 'dạ'},
    {content: ' '},
    {content: 'vâng'},
    {id: 'a', content: 'x'},
  ];
  // The id counts the blank entry and the name does not, hence 'tpl_4' beside 'Mẫu 3'. Of two
  // entries with one id the first stays.
  expect(normalizeReplyTemplates(stored)).toEqual([
    {id: 'a', name: 'Mẫu 1', content: 'ok'},
    {id: 'tpl_2', name: 'Mẫu 2', content: 'dạ'},
    {id: 'tpl_4', name: 'Mẫu 3', content: 'vâng'},
  ]);
  expect(normalizeReplyTemplates([{content: ' '}])).toEqual(DEFAULT_REPLY_TEMPLATES);
});

test("the driver's own templates are cut, named after their text, and at most 20", () => {
  const long = 'ạ'.repeat(250);
  // Here an entry without an id is dropped, and ' a ' counts as the same id as 'a'.
  expect(normalizeCustomReplyTemplates([{content: 'x'}, {id: 'a', content: long}, {id: ' a ', content: 'b'}])).toEqual([
    {id: 'a', name: long.slice(0, 32), content: long.slice(0, 200)},
  ]);
  expect(normalizeCustomReplyTemplates(Array.from({length: 21}, (_, i) => ({id: `${i}`, content: 'x'})))).toHaveLength(
    20,
  );
});

// Emptied brackets and spaces before punctuation go too. If nothing but a stray brace is left, the
// fallback text is used.
test.each([
  ['Nhận cuốc {diem_don} → {diem_den} {gia} ạ!', 'Nhận cuốc → ạ!', 'Nhận cuốc ạ!'],
  ['Xe ({so_cho}) đón {gio} , đi\n {diem_den} \n→ Nội Bài .', 'Xe đón, đi\n→ Nội Bài.', 'Xe đón, đi Nội Bài.'],
  ['{gia} {', 'dạ', 'dạ'],
])('%j becomes %j, without its arrow %j', (reply, cleaned, withoutArrow) => {
  expect(sanitizeRenderedQuickReply(reply, {fallbackText: 'dạ'})).toBe(cleaned);
  expect(sanitizeRenderedQuickReply(reply, {fallbackText: 'dạ', stripDanglingArrow: true})).toBe(withoutArrow);
});

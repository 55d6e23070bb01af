/*
 * Runs the draft helpers on short hand-made lists and checks what comes back. Saving is tried for
 * a known id, a new draft, an id that is gone and content that is refused. The last test covers
 * the text that inserting a token or previewing a draft gives.
 */
import {expect, test} from 'vitest';
import {hasChanged, insertToken, NEW_TEMPLATE, previewDraft, saveDraft} from './template-draft';

const mine = {id: 'custom_tpl_1', name: 'Mã số', content: 'nhận {ma_so}'};
const other = {id: 'custom_tpl_2', name: 'Lịch sự', content: '{ok} ạ'};
/**
 * The blanks around both texts show that saving trims them.
 */
const editing = {editingId: mine.id, name: ' Mã ', content: ' chốt {ma_so} '};

test('a template is saved in its place, a new one at the end', () => {
  expect(saveDraft(editing, [mine, other])).toEqual({
    templates: [{id: mine.id, name: 'Mã', content: 'chốt {ma_so}'}, other],
  });
  // Longer than 32 characters, so the name made from it is a cut-off piece of the content.
  const content = 'nhận cuốc này ngay cho anh chị nhé, em đang ở gần';
  expect(saveDraft({...NEW_TEMPLATE, content}, [mine])).toEqual({
    templates: [mine, {id: expect.stringMatching(/^custom_tpl_\d+$/), name: content.slice(0, 32), content}],
    newId: expect.any(String),
  });
});

test('one that was deleted while the driver was writing is saved as a new one', () => {
  // With its template gone the draft is compared with an empty one, so blank fields are no change.
  expect(hasChanged({...editing, name: '', content: ''}, [other])).toBe(false);
  expect(saveDraft(editing, [other])).toMatchObject({templates: [other, {name: 'Mã'}], newId: expect.any(String)});
});

test.each([
  [' ', 'Vui lòng nhập nội dung câu trả lời.'],
  ['{ten', expect.stringContaining('bị thiếu hoặc lệch')],
  ['{gia}', expect.stringContaining('Mã tự điền không hợp lệ')],
  ['ok', 'Tối đa 20 mẫu tự tạo.'],
])('"%s" is not saved, and the driver is told why', (content, error) => {
  // Every case gets a full list, so the first three also show that content is checked before the
  // count.
  const full = Array.from({length: 20}, (_, n) => ({...mine, id: `t${n}`}));
  expect(saveDraft({...NEW_TEMPLATE, content}, full)).toEqual({error});
});

test('a token stands apart from what was written, as long as there is room', () => {
  expect(insertToken('', '{ok}')).toBe('{ok}');
  expect(insertToken('nhận  ', '{ok}')).toBe('nhận {ok}');
  // 195 characters, a space and the 5 of {ten} make 201, one over the limit.
  expect(insertToken('a'.repeat(195), '{ten}')).toBeNull();
  expect(previewDraft('{OK} {ma_so} {ten} ạ', 'chốt')).toBe('chốt 88 nam ạ');
});

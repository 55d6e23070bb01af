/*
 * Checks which of the driver's choices supplies the reply and how its tokens are filled in. The
 * rendering tests lay a few choices at a time over one shared offer, so an expected string shows
 * both the choice that won and the values taken from sender and message. The other tests cover the
 * validation of typed templates, and the previews and labels that are built on the same templates.
 */
import {expect, test} from 'vitest';
import {
  describeReplyTemplateLabel,
  previewTemplateForUi,
  renderSmartReply,
  SYSTEM_REPLY_TEMPLATES,
  validateCustomReplyTemplateContent,
} from './smart-reply';

/**
 * The spaces around the first content must be trimmed away. The second has no name, so its label
 * falls back to its content, and without a code in the message it leaves nothing to send but the
 * base text.
 */
const customTemplates = [
  {id: 'polite', name: 'Lịch sự', content: ' {OK} chị {ten} nhé, cuốc {ma_so} '},
  {id: 'empty', name: '', content: '{ma_so}'},
];
const offer = {customTemplates, senderName: 'Trần Thị Lan', messageText: '#88 Nội Bài về Cầu Giấy 280k'};

// 'deleted' names no template: its content counts as empty and the base text goes out. The
// filter's "em nhận" is not tried, because a chosen id ends the search.
test.each([
  [{}, 'ok'],
  [{baseReplyText: ' '}, 'ok'],
  [{globalTemplateId: 'sys_poster_name'}, 'ok lan'],
  [{globalTemplateId: 'sys_fullname_initial', baseReplyText: ' nhận '}, 'nhận t'],
  [{globalTemplateId: 'sys_givenname_initial'}, 'ok l'],
  [{globalTemplateId: 'sys_message_code'}, 'ok 88'],
  [{globalTemplateId: 'sys_message_code', messageText: 'Nội Bài'}, 'ok'],
  [{globalTemplateId: 'polite'}, 'ok chị lan nhé, cuốc 88'],
  [{globalTemplateId: 'empty', messageText: 'Nội Bài'}, 'ok'],
  [{globalTemplateId: 'deleted', filterReplyTemplate: 'em nhận'}, 'ok'],
])('%j sends %j', (choice, reply) => expect(renderSmartReply({...offer, ...choice})).toBe(reply));

test("the group's choice goes before the global one, and that before the filter's", () => {
  const choices = {globalTemplateId: 'sys_poster_name', filterReplyTemplate: 'em nhận {ma_so}'};
  const render = (request: object) => renderSmartReply({...offer, ...choices, ...request});
  expect(render({groupTemplateId: 'sys_none', groupLegacyTemplate: 'chốt'})).toBe('ok');
  expect(render({groupTemplateId: 'deleted'})).toBe('ok');
  expect(render({groupLegacyTemplate: 'chốt {ten}'})).toBe('chốt lan');
  expect(render({})).toBe('ok lan');
  // As the global choice 'sys_none' means that nothing is chosen, so the filter gets its turn. As
  // the group's choice, above, it ends the search.
  expect(render({globalTemplateId: 'sys_none'})).toBe('em nhận 88');
  // "Nhận ạ" is a text that new filters are made with, so it does not count as a choice.
  expect(render({globalTemplateId: '', filterReplyTemplate: 'Nhận ạ', baseReplyText: 'e nhận'})).toBe('e nhận');
});

test("the driver's words go out as typed, with the ride filled in", () => {
  const routeCtx = {priceVnd: 280_000, originName: 'Nội Bài', destName: null, departureMinute: null, seatCount: null};
  // The base text is inserted by a function, so "$&" stays literal, and it is not scanned again,
  // or "{TEN}" would become "lan". Tokens of the route are left for the second pass; double spaces
  // shrink to one, but the line break stays.
  const groupLegacyTemplate = '{ok}  {diem_don} {gia} {x}\nsẵn xe';
  expect(renderSmartReply({baseReplyText: "$& $' {TEN}", groupLegacyTemplate, routeCtx})).toBe(
    "$& $' {TEN} Nội Bài 280k {x}\nsẵn xe",
  );
});

test.each([
  ['{ok} {ma_so}', null],
  ['{TEN} ạ', null],
  [' ', 'Vui lòng nhập nội dung câu trả lời.'],
  ...['{ok', '{ok}}', '{{ok}}', '}{'].map(content => [content, expect.stringContaining('bị thiếu hoặc lệch')]),
  ...['{}', '{ ten }', '{gia}'].map(content => [content, expect.stringContaining('Mã tự điền không hợp lệ')]),
])('the template %j: %s', (content, message) => expect(validateCustomReplyTemplateContent(content)).toEqual(message));

test('each choice is shown with a sample', () => {
  const previews = SYSTEM_REPLY_TEMPLATES.map(({id}) => previewTemplateForUi(id, 'ok'));
  expect(previews).toEqual(['ok t', 'ok n', 'ok 88', 'ok nam']);
  // A custom template has no sample of its own, so the common sample name and message fill it.
  expect(previewTemplateForUi('polite', 'dạ', customTemplates)).toBe('dạ chị nam nhé, cuốc 88');
});

test('a choice is named in one line', () => {
  const name = (id: string | null, ...scope: ['global' | 'group', string?]) =>
    describeReplyTemplateLabel(id, customTemplates, ' ', ...scope);
  expect(name(null, 'global')).toBe('Mặc định (“ok”)');
  expect(name('deleted', 'group')).toBe('Theo cài đặt chung · Chỉ gửi “ok”');
  expect(name('', 'group', 'sys_message_code')).toBe('Theo cài đặt chung · Mã số trong tin (ok 88)');
  expect(name(' ', 'group', 'polite')).toBe('Theo cài đặt chung · Lịch sự');
  expect(name('sys_none', 'group', 'polite')).toBe('Chỉ gửi “ok”');
  expect(name('empty', 'global')).toBe('{ma_so}');
  // Base text and templates come in the opposite order to the calls above, which must make no
  // difference.
  expect(describeReplyTemplateLabel('sys_poster_name', 'dạ', customTemplates)).toBe('Tên người đăng cuốc (dạ nam)');
});

// @vitest-environment happy-dom
import {cleanup, render, screen, within} from '@testing-library/react';
import {afterEach, expect, test} from 'vitest';
import type {ChatMessageItem} from '../../model/chat/conversation';
import type {LiveChatMessage} from '../../store/chat-message';
import type {ConversationHandlers} from './conversation-props';
import {MessageRow} from './message-row';
import {MessageSheet} from './message-sheet';

// `screen` searches the whole document, so a sheet left over from the case before would make
// `getByRole('dialog')` find two and throw.
afterEach(cleanup);

/**
 * Holds just two handlers and is cast to the full type. That is enough while the tests only
 * render; a test that presses a button must add the handler it reaches.
 */
const handlers = {onOpenSmartBroadcast() {}, onCreateFilterFromMessage() {}} as unknown as ConversationHandlers;

/**
 * Builds a group message from somebody else with no text. `more` is spread last, so a case names
 * only the fields in which it differs.
 */
const itemOf = (more: Partial<LiveChatMessage>): ChatMessageItem => ({
  kind: 'message',
  id: '1',
  albumPhotos: [],
  msg: {
    msgId: '7200',
    cliMsgId: '17',
    threadId: '1',
    threadType: 'GROUP',
    groupName: 'Xe ghép',
    senderId: '51',
    senderName: 'Lan',
    text: '',
    timestampMs: 0,
    ...more,
  },
});

const OWN = {outgoing: true, isSelfSent: true} as const;
/**
 * What a message with words offers unless it is recalled, in the order on screen.
 */
const ALL = ['Trả lời', 'Bắn cuốc', 'Tạo bộ lọc từ tin này', 'Sao chép'];

// The two own messages with text “ok” differ only in `msgId`, and that alone decides whether “Thu
// hồi” is offered. The photo's “[Ảnh]” doesn't count as a caption, so the filter and copy actions
// are missing there.
test.each<[what: string, Partial<LiveChatMessage>, snippet: string, offered: string[]]>([
  ['an offer', {text: 'NB 350k'}, 'NB 350k', [...ALL, 'Chặn người gửi', 'Xoá khỏi máy']],
  ['an own one', {...OWN, text: 'ok'}, 'ok', [...ALL, 'Thu hồi', 'Xoá khỏi máy']],
  ['one that only the phone knows', {...OWN, text: 'ok', msgId: 'out_1'}, 'ok', [...ALL, 'Xoá khỏi máy']],
  [
    'a photo',
    {mediaKind: 'photo', text: '[Ảnh]'},
    'Hình ảnh',
    ['Trả lời', 'Bắn cuốc', 'Chặn người gửi', 'Xoá khỏi máy'],
  ],
  ['one taken back', {text: 'NB', recalled: true}, 'Tin đã thu hồi', ['Chặn người gửi', 'Xoá khỏi máy']],
  ['an own one taken back', {...OWN, text: 'ok', recalled: true}, 'Tin đã thu hồi', ['Xoá khỏi máy']],
  ['one by nobody known', {text: 'NB', senderId: ''}, 'NB', [...ALL, 'Xoá khỏi máy']],
])('what can be done with %s', (_, message, snippet, offered) => {
  // No quick reactions are given, since their buttons would show up among the actions. Buttons
  // without text fall out through `|| []`, and `toEqual` checks the order as well as the titles.
  const recall = {quickReactions: [], undoingMsgId: null, handlers};
  render(<MessageSheet item={itemOf(message)} {...recall} />);
  const sheet = within(screen.getByRole('dialog'));
  sheet.getByText(snippet);
  const rows = sheet.getAllByRole('button').flatMap(({textContent}) => textContent || []);
  expect(rows).toEqual(offered);
});

/**
 * 65,000 ms are 65 seconds, which the play button shows as 1:05.
 */
const NOTE = {isVoiceNote: true, voiceUrl: 'https://localhost/a', voiceDurationMs: 65_000} as const;
const HINT = 'Bấm Dịch thoại hoặc Nghe thoại để xem nội dung';

// A transcript alone doesn't take the translate button away: with status `idle` it stays next to
// the words, with `done` it goes. A length of 0 leaves the time out of the play button's title.
test.each<[Partial<LiveChatMessage>, buttons: string[], words: string]>([
  [{}, ['Nghe thoại (1:05)', 'Dịch thoại'], HINT],
  [{sttStatus: 'pending'}, ['Nghe thoại (1:05)', 'Đang dịch...'], 'Đang dịch thoại sang chữ...'],
  [{sttStatus: 'failed'}, ['Nghe thoại (1:05)', 'Thử dịch lại'], 'Chưa dịch được — bấm Thử dịch lại hoặc Nghe thoại'],
  [{sttStatus: 'done', voiceTranscript: 'NB 350k'}, ['Nghe thoại (1:05)'], 'NB 350k'],
  [{sttStatus: 'idle', voiceTranscript: 'NB 350k'}, ['Nghe thoại (1:05)', 'Dịch thoại'], 'NB 350k'],
  [{...OWN, voiceUrl: '', voiceDurationMs: 0}, ['Nghe thoại'], HINT],
  [{voiceUrl: ''}, [], HINT],
])('a voice note with %o', (state, buttons, words) => {
  // The three dots have a label but no text, so they don't appear among the buttons compared
  // below.
  const row = {isPlaying: false, isHighlighted: false, handlers, jumpToQuotedMessage() {}};
  render(<MessageRow {...itemOf({...NOTE, ...state})} {...row} />);
  screen.getByText(words);
  expect(screen.getAllByRole('button').flatMap(({textContent}) => textContent || [])).toEqual(buttons);
});

import {expect, test, vi} from 'vitest';
import {ChatHistory} from './chat-history';
import type {LiveChatMessage} from './chat-message';
import {createMemoryKeyValueBackend, storageKeys} from './key-value';

vi.useFakeTimers({now: 9000});

const message = (msgId: string, fields: Partial<LiveChatMessage> = {}): LiveChatMessage => ({
  msgId,
  cliMsgId: '',
  threadId: 'g1',
  threadType: 'GROUP',
  groupName: 'Xe ghép',
  senderId: 'u1',
  senderName: 'Anh Ba',
  text: 'đón 7h',
  timestampMs: 5,
  ...fields,
});

const loadText = (text: string) => {
  const backend = createMemoryKeyValueBackend();
  backend.set(storageKeys.chatHistory, text);
  return new ChatHistory(backend).load();
};

test('busy groups push out no direct message', () => {
  const backend = createMemoryKeyValueBackend();
  const groups = Array.from({length: 500}, (_, i) => message(`g${i}`, {timestampMs: 1000 + i}));
  const direct = Array.from({length: 200}, (_, i) => message(`d${i}`, {threadType: 'USER', timestampMs: 1 + i}));
  expect(new ChatHistory(backend).save([...groups, ...direct])).toBe(true);

  const ids = new ChatHistory(backend).load().map(({msgId}) => msgId);
  expect(ids).toHaveLength(450);
  expect([ids[0], ids[299], ids[300], ids[449]]).toEqual(['g499', 'g200', 'd199', 'd50']);
});

test.each(['', 'null', '{"0": {}}', '[{"msgId": "1", "threadId"'])('the text %j is an empty history', text => {
  expect(loadText(text)).toEqual([]);
});

test.each<[Record<string, unknown>, object | null]>([
  [{msgId: 7}, null],
  [
    {msgId: 7, cliMsgId: 'c'},
    {msgId: '', cliMsgId: 'c'},
  ],
  [{threadId: ' '}, null],
  [{threadId: 7}, null],
  [{sttStatus: 'pending'}, {sttStatus: 'idle'}],
  [{sttStatus: 'done'}, {sttStatus: 'done'}],
  [{senderName: null}, {senderName: 'Thành viên'}],
  [{senderName: ''}, {senderName: 'u1'}],
  [
    {groupName: 7, text: 7, quotePreview: 7},
    {groupName: 'g1', text: ''},
  ],
  [{timestampMs: 0}, {timestampMs: 9000}],
])('a stored message with %j is kept with %j', (fields, kept) => {
  const {cliMsgId, ...stored} = message('1');
  const loaded = loadText(JSON.stringify([5, {...stored, ...fields}]));
  expect(loaded).toEqual(kept ? [{...message('1'), ...kept}] : []);
});

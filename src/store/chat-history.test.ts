/*
 * Checks how chats are stored and read back, with a memory backend in place of the phone's
 * storage. Most checks load through a fresh ChatHistory, so that the result comes from the stored
 * texts and not from what the saving object remembers. The cases cover the limits by kind of chat,
 * the small store of news beside the whole history, and damaged texts.
 */
import {expect, test, vi} from 'vitest';
import {ChatHistory} from './chat-history';
import type {LiveChatMessage} from './chat-message';
import {createMemoryKeyValueBackend, storageKeys} from './key-value';

// A stored message with time 0 gets this time.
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
  // Together 700 messages are new, so the whole history is written, cut to the newest 300 of
  // groups and 150 direct ones.
  const groups = Array.from({length: 500}, (_, i) => message(`g${i}`, {timestampMs: 1000 + i}));
  const direct = Array.from({length: 200}, (_, i) => message(`d${i}`, {threadType: 'USER', timestampMs: 1 + i}));
  expect(new ChatHistory(backend).save([...groups, ...direct])).toBe(true);

  const ids = new ChatHistory(backend).load().map(({msgId}) => msgId);
  expect(ids).toHaveLength(450);
  expect([ids[0], ids[299], ids[300], ids[449]]).toEqual(['g499', 'g200', 'd199', 'd50']);
});

test('of thousands of messages only those are written that have come or changed, until there are many', () => {
  const backend = createMemoryKeyValueBackend();
  const set = vi.spyOn(backend, 'set');
  const history = new ChatHistory(backend);
  const sent = {isSelfSent: true, outgoing: true, cliMsgId: 'c1', timestampMs: 900};
  const old = Array.from({length: 250}, (_, i) => message(`g${i}`, {timestampMs: 800 - i, reactions: {'👍': 1}}));
  // Returns how many messages each write held, after checking that both stores together load as
  // the given list.
  const save = (messages: LiveChatMessage[]) => {
    set.mockClear();
    history.save(messages);
    expect(new ChatHistory(backend).load()).toEqual(messages);
    return set.mock.calls.map(([, text]) => JSON.parse(text).length);
  };
  expect(save([message('out_1', sent), ...old])).toEqual([251]);

  // The changed copy has lost its reaction. The stored copy must give way entirely, or merging the
  // two would bring the reaction back.
  const {reactions, ...changed} = message('g0', {timestampMs: 800, recalled: true});
  // Message 71 replaces out_1, with which it shares cliMsgId. n2 and n1 have the same time, so
  // their order must survive the loading too.
  const now = [message('n2', {timestampMs: 950}), message('n1', {timestampMs: 950}), message('71', sent), changed];
  // The other 249 are the same objects as in the last full write, and save tells news by identity.
  expect(save([...now, ...old.slice(1)])).toEqual([4]);

  const more = Array.from({length: 100}, (_, i) => message(`m${i}`, {timestampMs: 2000 - i}));
  // Now 104 are news, above the limit of 100, so all 293 are written.
  expect(save([...more, ...now, ...old.slice(1, 190)])).toEqual([293]);
});

// makeRoom must also forget what was written; otherwise the second save would find no news and
// store an empty list.
test('a full phone forgets the chats, and the next ones are written anew', () => {
  const backend = createMemoryKeyValueBackend();
  const history = new ChatHistory(backend);
  const chats = Array.from({length: 200}, (_, i) => message(`g${i}`, {timestampMs: 1000 - i}));
  history.save(chats);
  history.makeRoom();
  expect(new ChatHistory(backend).load()).toEqual([]);
  history.save(chats);
  expect(new ChatHistory(backend).load()).toEqual(chats);
});

test.each(['', 'null', '{"0": {}}', '[{"msgId": "1", "threadId"'])('the text %j is an empty history', text => {
  expect(loadText(text)).toEqual([]);
});

// Each row holds the damaged fields and what they become; null means that the message is dropped.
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
  // Without cliMsgId, a row with an unusable msgId has no id left.
  const {cliMsgId, ...stored} = message('1');
  const loaded = loadText(JSON.stringify([5, {...stored, ...fields}]));
  expect(loaded).toEqual(kept ? [{...message('1'), ...kept}] : []);
});

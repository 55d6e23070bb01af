/*
 * Checks the edits to a list of chat messages: counting a reaction, filling in a sticker's address
 * and deleting a message. Each edit must hit just the messages meant, in the right thread, and
 * leave the others as they were. Where an edit has nothing to work on, toBe demands the very same
 * array back, not an equal copy.
 */
import {expect, test} from 'vitest';
import {
  applyChatMessageReaction,
  type ChatMessageLocator,
  patchChatStickerUrl,
  removeChatMessageLocal,
} from './chat-edits';
import type {LiveChatMessage} from './chat-message';

const message = (fields: Partial<LiveChatMessage>): LiveChatMessage => ({
  msgId: '1',
  cliMsgId: 'c1',
  threadId: 'g1',
  threadType: 'GROUP',
  groupName: 'Nhóm A',
  senderId: 'u1',
  senderName: 'Anh Ba',
  text: '',
  timestampMs: 5,
  ...fields,
});

type Reactions = Pick<LiveChatMessage, 'reactions' | 'selfReaction'>;
const [add, remove] = [{isRemoved: false}, {isRemoved: true}];
const [other, own] = [{isSelf: false}, {isSelf: true}];

// Each row holds the reactions before, the update and the reactions after. A selfReaction of null
// means that the driver's own was already taken away, so a second removal must not lower the count
// again. The emoji 'constructor' must start at 1, although plain objects inherit a property of
// that name.
test.each<[Reactions, object, Reactions]>([
  [{reactions: {'👍': 1}}, {emoji: '👍', ...add, ...other}, {reactions: {'👍': 2}}],
  [{}, {emoji: 'constructor', ...add, ...other}, {reactions: {constructor: 1}}],
  [{}, {emoji: ' 👍 ', ...add, ...own}, {reactions: {'👍': 1}, selfReaction: '👍'}],
  [
    {reactions: {'👍': 1}, selfReaction: '👍'},
    {emoji: '👍', ...add, ...own},
    {reactions: {'👍': 1}, selfReaction: '👍'},
  ],
  [{selfReaction: '👍'}, {emoji: '👍', ...add, ...own}, {reactions: {'👍': 1}, selfReaction: '👍'}],
  [
    {reactions: {'❤️': 1, '👍': 1}, selfReaction: '❤️'},
    {emoji: '👍', ...add, ...own},
    {reactions: {'👍': 2}, selfReaction: '👍'},
  ],
  [{reactions: {'👍': 1}}, {emoji: '👍', ...remove, ...other}, {}],
  [
    {reactions: {'👍': 2}, selfReaction: '👍'},
    {...remove, ...own},
    {reactions: {'👍': 1}, selfReaction: null},
  ],
  [
    {reactions: {'👍': 1}, selfReaction: null},
    {emoji: '👍', ...remove, ...own},
    {reactions: {'👍': 1}, selfReaction: null},
  ],
  [{reactions: {'👍': 1}, selfReaction: '❤️'}, {emoji: '👍', ...remove, ...own}, {selfReaction: '❤️'}],
  [{reactions: {'👍': 1}}, {...remove, ...other}, {reactions: {'👍': 1}}],
])('%j and the reaction %j give %j', (before, update, after) => {
  // The second message has other ids, and the third has the same ids in another thread: neither
  // may change.
  const list = [message(before), message({msgId: '2', cliMsgId: ''}), message({threadId: 'g2'})];
  // The update is spread last, so a row overrides the defaults. The padded id has to be trimmed to
  // match.
  const reaction = {targetMsgId: '', targetCliMsgId: ' c1 ', threadId: 'g1', ...add, ...other, ...update};
  expect(applyChatMessageReaction(list, reaction)).toEqual([message(after), ...list.slice(1)]);
});

test('a reaction without a target or an emoji changes nothing', () => {
  // Empty ids on both sides must not count as a match.
  const list = [message({msgId: '', cliMsgId: ''})];
  expect(applyChatMessageReaction(list, {emoji: '👍', ...add, ...own})).toBe(list);
  expect(applyChatMessageReaction(list, {targetMsgId: '1', emoji: ' ', ...add, ...own})).toBe(list);
});

test('the address of a sticker reaches every message with it', () => {
  const list = [message({sticker: {id: 1, catId: 1}}), message({sticker: {id: 2, catId: 1}}), message({})];
  expect(patchChatStickerUrl(list, 1, ' https://a.vn/1 ')).toEqual([
    message({sticker: {id: 1, catId: 1, url: 'https://a.vn/1'}}),
    ...list.slice(1),
  ]);
  expect(patchChatStickerUrl(list, 1, 'a.vn/1')).toBe(list);
  expect(patchChatStickerUrl(list, Number.NaN, 'https://a.vn/1')).toBe(list);
});

// In the first row 'a' goes by its id and the message without ids by its time, while 'b' stays: it
// has an id of its own, so the equal time proves nothing. With a time alone, all three messages of
// g1 go.
test.each<[ChatMessageLocator, string[]]>([
  [{msgId: 'a', threadId: 'g1', timestampMs: 5}, ['b', 'd']],
  [{msgId: 'a', threadId: 'g2'}, ['a', 'b', '', 'd']],
  [{cliMsgId: ' c1 '}, ['b', '', 'd']],
  [{timestampMs: 5, threadId: 'g1'}, ['d']],
  [{msgId: '', cliMsgId: '', threadId: 'g1'}, ['a', 'b', '', 'd']],
])('deleting %j leaves %j', (locator, left) => {
  const list = [
    message({msgId: 'a'}),
    message({msgId: 'b', cliMsgId: ''}),
    message({msgId: '', cliMsgId: ''}),
    message({msgId: 'd', cliMsgId: '', threadId: 'g2'}),
  ];
  expect(removeChatMessageLocal(list, locator).map(({msgId}) => msgId)).toEqual(left);
});

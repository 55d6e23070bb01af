/*
 * Checks how two copies of a message become one, and how many messages stay. A list is merged with
 * newly come messages: first it must be decided which of them are the same, then which fields of
 * each copy win, and last the list is sorted by time and cut by kind of chat.
 */
import {expect, test} from 'vitest';
import {mergeChatMessages} from './chat-merge';
import type {LiveChatMessage} from './chat-message';

const message = (fields: Partial<LiveChatMessage> = {}): LiveChatMessage => ({
  msgId: '1',
  cliMsgId: '',
  threadId: 'g1',
  threadType: 'GROUP',
  groupName: 'Nhóm A',
  senderId: 'u1',
  senderName: 'Anh Ba',
  text: 'HN - NB',
  timestampMs: 5,
  ...fields,
});

const sticker = {id: 1, catId: 1, type: 7, url: 'https://a.vn/1'};

test.each<[Partial<LiveChatMessage>, Partial<LiveChatMessage>, object]>([
  [{}, {senderName: 'Thành viên', groupName: 'g1', text: '', timestampMs: 3}, {}],
  [{senderName: 'Unknown', groupName: 'g1'}, {}, {}],
  [{senderName: 'u1'}, {senderName: 'Thành viên'}, {senderName: 'Thành viên'}],
  [{recalled: true, isMention: true}, {isSelfSent: true}, {recalled: true, isMention: true, isSelfSent: true}],
  [{sttStatus: 'done', voiceTranscript: 'đi'}, {sttStatus: 'idle'}, {sttStatus: 'done', voiceTranscript: 'đi'}],
  [{sttStatus: 'pending'}, {sttStatus: 'failed'}, {sttStatus: 'failed'}],
  [{selfReaction: '👍', reactions: {'👍': 1}}, {selfReaction: null}, {selfReaction: null, reactions: {'👍': 1}}],
  [{selfReaction: '👍', msgType: 'chat.photo', ttl: 5}, {}, {selfReaction: '👍'}],
  [{sticker}, {sticker: {id: 1, catId: 2}}, {sticker: {...sticker, catId: 2}}],
  [{sticker}, {sticker: {id: 2, catId: 1}}, {sticker: {id: 2, catId: 1, type: 7}}],
  [
    {video: {url: 'https://a.vn/v', width: 9}},
    {video: {url: 'https://a.vn/w', height: 8}},
    {video: {url: 'https://a.vn/w', width: 9, height: 8}},
  ],
])('%j, then a copy with %j, are one message with %j', (stored, incoming, merged) => {
  expect(mergeChatMessages([message(stored)], [message(incoming)])).toEqual([message(merged)]);
});

// The copy from g9 replaces the first message, since a messenger id counts across threads. The
// same cliMsgId in g1 and g2 stays two messages.
test('copies are one by messenger id, else by sender id in their thread, else by time, sender and text', () => {
  const different = [
    message(),
    message({msgId: '2'}),
    message({msgId: '', cliMsgId: '1'}),
    message({msgId: '', cliMsgId: '1', threadId: 'g2'}),
    message({msgId: ''}),
    message({msgId: '', text: 'NB - HN'}),
  ];
  expect(mergeChatMessages(different, [...different, message({threadId: 'g9'})])).toEqual([
    message({threadId: 'g9'}),
    ...different.slice(1),
  ]);
});

test('what the web page has shown is one with the copy out of the history', () => {
  const shown = message({msgId: 'zw_g1_5', cliMsgId: '5', senderId: 'zw_Anh Ba'});
  // Here the thread is known only by its name; case, double spaces and an emoji in it must not
  // matter.
  const named = ['Nhóm A', 'nhóm  A 🚗'].map(name => ({...shown, msgId: 'zw__5', threadId: name, groupName: name}));
  for (const entry of [shown, ...named]) expect(mergeChatMessages([entry], [message()])).toEqual([message()]);

  // One difference in text, sender, thread or time is enough to keep two messages.
  const others = [{text: 'ok'}, {senderName: 'Anh Tư'}, {threadId: 'g2', groupName: 'Nhóm B'}, {timestampMs: 200_000}];
  for (const other of others) expect(mergeChatMessages([shown], [message(other)])).toHaveLength(2);
});

test('the newest stay, and busy groups push out no direct message', () => {
  const many = (length: number, threadType: LiveChatMessage['threadType']) =>
    Array.from({length}, (_, i) => message({msgId: `${threadType}${i}`, threadType, timestampMs: i}));
  // The list is oldest first, while the result is newest first.
  const list = [...many(10, 'USER'), ...many(400, 'GROUP')];
  const ids = (...caps: number[]) => mergeChatMessages(list, [], ...caps).map(({msgId}) => msgId);

  // All 10 direct messages stay beside the newest 300 of the groups.
  expect(ids()).toHaveLength(310);
  expect(ids(2, 2)).toEqual(['GROUP399', 'GROUP398', 'USER9', 'USER8']);
  // Even with both limits at zero the newest message stays.
  expect(ids(0, 0)).toEqual(['GROUP399']);
  // The first limit is that of groups: with 400 none is cut, and both kinds are sorted together by
  // time.
  expect(ids(400).slice(-4)).toEqual(['GROUP1', 'USER1', 'GROUP0', 'USER0']);
});

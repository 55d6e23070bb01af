/*
 * Checks how rows are built from messages, discovered groups, rules and unread counts, and how
 * unchanged rows are kept between two builds. The helpers fill in whatever a test does not name,
 * so each test spells out only the sources that decide its result.
 */
import {expect, test} from 'vitest';
import {type LiveChatMessage, sanitizeLiveChatMessage} from '../../store/chat-message';
import type {GroupRule} from '../../store/group-rules';
import {buildChatThreads, keepUnchanged, type ThreadSources} from './threads';

/**
 * The timestamp also serves as the message id, so two messages with equal times share one. Sender
 * and text give the preview "Ba: ok" that later tests expect.
 */
const message = (threadId: string, timestampMs: number, fields: Partial<LiveChatMessage> = {}) =>
  sanitizeLiveChatMessage({
    ...{msgId: String(timestampMs), threadId, groupName: `Nhóm ${threadId}`, senderName: 'Ba', text: 'ok', timestampMs},
    ...fields,
  }) as LiveChatMessage;

const rule = (groupId: string, fields: Partial<GroupRule>) =>
  ({groupId, groupName: `Nhóm ${groupId}`, mode: 'NORMAL', updatedAtMs: 1, ...fields}) as GroupRule;

/**
 * Five ids and one name are watched; 9998 and 9999 are not. A source given by a test replaces its
 * default as a whole.
 */
const build = (sources: Partial<ThreadSources>) =>
  buildChatThreads({
    chatMessages: [],
    discoveredGroups: [],
    groupRules: [],
    selectedGroupIds: ['1001', '1002', '1003', '1004', '1005', 'Hội Xe'],
    unreadByThread: new Map(),
    pendingThread: null,
    ...sources,
  });
const ids = (sources: Partial<ThreadSources>) => build(sources).map(({threadId}) => threadId);

test('watched groups are listed: pinned, VIP, unread, newest first', () => {
  const sources = {
    chatMessages: [
      message('1001', 9),
      message('1002', 8),
      message('9999', 7),
      message('1003', 6),
      message('1004', 5, {threadType: 'USER'}),
    ],
    groupRules: [rule('1003', {mode: 'VIP'}), rule('1005', {pinned: true})],
    unreadByThread: new Map([['1002', 3]]),
  };
  // 1005 has no message and is there only through its pinned rule; 1003 follows as VIP, 1002 with
  // 3 unread, then 1001 with none. 9999 is not watched and 1004 is a direct chat, so both are left
  // out although they have messages.
  expect(ids(sources)).toEqual(['1005', '1003', '1002', '1001']);
  const pendingThread = {threadId: '7', threadName: 'Lan', threadType: 'USER'} as const;
  // The pending chat gets the largest possible time but no unread count. It therefore passes 1001,
  // which is compared by time, and stays behind 1002, whose 3 unread are compared first.
  expect(ids({...sources, pendingThread})).toEqual(['1005', '1003', '1002', '7', '1001']);
  expect(build({pendingThread})).toMatchObject([{groupName: 'Lan', lastPreview: 'Nhắn riêng giao cuốc'}]);
});

test('the account’s list of groups gives names, pictures and ids to what the web page has told', () => {
  const group = {groupId: '1001', groupName: 'Hội Xe', preview: '9 thành viên', unread: true};
  const chatMessages = [message('Hội Xe', 2, {groupName: 'Hội Xe'}), message('1002', 1, {groupName: '1002'})];
  const discoveredGroups = [
    {...group, avatarUrl: ' https://p.example/1 '},
    {...group, groupId: '1002', groupName: 'Sân Bay', avatarUrl: 'x'},
    {...group, groupId: '1003', groupName: 'Mới'},
  ];
  // 1003 has no message, so its row comes from the discovered group, and unread: true counts as 1,
  // which puts it first. The other two carry the same flag, but their rows already exist from
  // messages and do not take it; they follow by time, 2 before 1. The name "1002" merely repeats
  // the id and gives way to "Sân Bay".
  expect(build({chatMessages, discoveredGroups})).toEqual([
    expect.objectContaining({threadId: '1003', lastPreview: '9 thành viên', unreadCount: 1, lastTs: 0}),
    expect.objectContaining({threadId: '1001', groupName: 'Hội Xe', avatarUrl: 'https://p.example/1', lastTs: 2}),
    expect.objectContaining({threadId: '1002', groupName: 'Sân Bay', lastPreview: 'Ba: ok'}),
  ]);
});

test('what the web page tells by name is of the group that the driver watches, not of one that shares its name', () => {
  const chatMessages = [message('Hội Xe Ghép', 2, {groupName: 'Hội Xe Ghép'})];
  // All three match the message's name in spite of the double space and the emoji. The first match
  // is 9998, so taking simply the first would file the message under a group that is not watched;
  // findId prefers 1001.
  const discoveredGroups = ['9998', '1001', '9999'].map(groupId => ({
    groupId,
    groupName: 'Hội Xe  Ghép 🚗',
    preview: '',
  }));
  expect(build({chatMessages, discoveredGroups})).toMatchObject([{threadId: '1001', lastPreview: 'Ba: ok'}]);
});

test('what was told by name while there was no line is unread still when the newest message has an id', () => {
  const chatMessages = [message('1001', 2, {groupName: 'Hội Xe'}), message('Hội Xe', 1, {groupName: 'Hội Xe'})];
  const discoveredGroups = [{groupId: '1001', groupName: 'Hội Xe', preview: '', unread: false}];
  const count = (unread: [string, number][]) =>
    build({chatMessages, discoveredGroups, unreadByThread: new Map(unread)}).map(({unreadCount}) => unreadCount);
  // Both messages fall into the one row 1001, hence a single count. Nothing is counted under the
  // id here, and 2 under the name: 0 + 2.
  expect(count([['Hội Xe', 2]])).toEqual([2]);
  const both: [string, number][] = [
    ['Hội Xe', 2],
    ['1001', 1],
  ];
  // Counts under id and name are added, 1 + 2, not chosen between.
  expect(count(both)).toEqual([3]);
});

test('a conversation in which nothing has changed stays the same object', () => {
  const before = build({chatMessages: [message('1001', 1), message('1002', 1)]});
  const same = build({chatMessages: [message('1001', 1), message('1002', 1)]});
  // toBe asks for the same array, not just for equal rows.
  expect(keepUnchanged(same, before)).toBe(before);
  // 1002 now has the time 2 instead of 1 and moves to the front as a new object. 1001 slips from
  // the first place to the second and is still reused, because rows are matched by id and not by
  // position.
  const [newer, other] = keepUnchanged(build({chatMessages: [message('1002', 2), message('1001', 1)]}), before);
  expect([newer === before[1], other === before[0]]).toEqual([false, true]);
});

/*
 * Checks the rows of a conversation: day headings, the unread mark, albums, and the way from a
 * quote back to its message. Small builders make messages around one fixed noon, and the rows are
 * reduced to short strings or ids for comparison. Quote tests reverse the rows, because the search
 * expects the newest first while the builder gives the oldest first.
 */
import {expect, test} from 'vitest';
import {type LiveChatMessage, sanitizeLiveChatMessage} from '../../store/chat-message';
import {groupAlbumChatItems} from './albums';
import {buildChatListItems, findQuotedRowIndex} from './chat-rows';

/**
 * Months count from zero, so this is 2 March, in local time like the day headings.
 */
const NOON = new Date(2026, 2, 2, 12).getTime();
const HOUR = 3_600_000;

const message = (fields: Partial<LiveChatMessage>): LiveChatMessage =>
  sanitizeLiveChatMessage({
    msgId: '1',
    threadId: 'g',
    senderId: '7',
    text: 'ok',
    timestampMs: NOON,
    ...fields,
  }) as LiveChatMessage;
/**
 * Sender and thread stay the same by default, so only the seconds decide whether photos merge,
 * unless a test overrides more.
 */
const photo = (msgId: string, seconds: number, fields: Partial<LiveChatMessage> = {}) =>
  message({
    msgId,
    photoUrl: `https://p.example/${msgId}`,
    text: '[Ảnh]',
    timestampMs: NOON + seconds * 1000,
    ...fields,
  });

const show = (messages: LiveChatMessage[], unreadCount = 0) =>
  buildChatListItems(messages, {unreadCount, threadId: 'g', nowMs: NOON}).map(row =>
    row.kind === 'date' ? row.label : row.kind === 'unread' ? '—' : row.msg.msgId,
  );

test('each day has a heading, and the unread messages have theirs below it', () => {
  // 12.1 hours before noon is 23:54 of the day before, so messages 2 and 3 share a heading.
  const days = [-24 * 366, -24 * 30, -24, -12.1, 0].map((hours, at) =>
    message({msgId: String(at), timestampMs: NOON + hours * HOUR}),
  );
  expect(show(days, 1)).toEqual(['01/03/2025', '0', '31/01', '1', 'Hôm qua', '2', '3', 'Hôm nay', '—', '4']);
  // With more unread than there are messages, the mark goes to the first one, still below its
  // date.
  expect(show(days, 120).slice(0, 3)).toEqual(['01/03/2025', '—', '0']);
});

test('an album is one row, which no heading parts', () => {
  // Two unread of five would put the mark before "d", inside the album. It moves to the next row,
  // before "e".
  const messages = [message({msgId: 'a'}), photo('b', 1), photo('c', 2), photo('d', 3), message({msgId: 'e'})];
  expect(show(messages, 2)).toEqual(['Hôm nay', 'a', 'b', '—', 'e']);
});

// The sizes are photo counts per item; the recalled photo gives 0 because it stands as a plain
// message.
test.each([
  ['5 seconds apart', [photo('a', 0), photo('b', 5), photo('c', 10)], [3]],
  ['7 seconds apart', [photo('a', 0), photo('b', 7)], [1, 1]],
  ['of one batch', [photo('a', 0, {photoGroupId: 'x'}), photo('b', 60, {photoGroupId: 'x'})], [2]],
  ['of two batches', [photo('a', 0, {photoGroupId: 'x'}), photo('b', 1, {photoGroupId: 'y'})], [1, 1]],
  ['of two people', [photo('a', 0), photo('b', 1, {senderId: '8'})], [1, 1]],
  ['with one taken back between them', [photo('a', 0), photo('b', 1, {recalled: true}), photo('c', 2)], [1, 0, 1]],
])('photos %s', (_, photos, sizes) =>
  expect(groupAlbumChatItems(photos).map(({albumPhotos}) => albumPhotos.length)).toEqual(sizes),
);

test('an album shows what all its photos were given, and stays the same object until one changes', () => {
  const [first, second] = [
    photo('a', 0, {reactions: {'👍': 1}}),
    photo('b', 1, {reactions: {'👍': 2}, selfReaction: '👍'}),
  ];
  const [album] = groupAlbumChatItems([first, second]);
  expect(album?.msg).toMatchObject({msgId: 'a', reactions: {'👍': 3}, selfReaction: '👍'});
  expect(groupAlbumChatItems([first, second])[0]).toBe(album);
  // The copy is a new object, which makes the cached album out of date.
  expect(groupAlbumChatItems([first, {...second, isMention: true}])[0]?.msg.isMention).toBe(true);
});

test('a quote leads to what was quoted, not to a later copy of its words', () => {
  const rows = (...messages: LiveChatMessage[]) =>
    buildChatListItems(messages, {unreadCount: 0, threadId: 'g', nowMs: NOON}).reverse();
  const find = (quoting: Partial<LiveChatMessage>, ...messages: LiveChatMessage[]) => {
    const shown = rows(...messages);
    // An index of -1 reads undefined from the array, so a failed search comes out as undefined.
    const row = shown[findQuotedRowIndex(message({msgId: 'q', quotePreview: 'noi bai 300k', ...quoting}), shown)];
    return row?.kind === 'message' ? row.msg.msgId : undefined;
  };
  const [offer, copy] = ['1', '2'].map(msgId => message({msgId, cliMsgId: `c${msgId}`, text: 'Nội Bài 300k gấp'})) as [
    LiveChatMessage,
    LiveChatMessage,
  ];
  expect(find({quoteMsgId: '1'}, offer, copy)).toBe('1');
  expect(find({rawContent: {quote: {globalMsgId: 1}}}, offer, copy)).toBe('1');
  expect(find({quoteCliMsgId: 'c1'}, offer, copy)).toBe('1');
  // The words match, but the copy has a messenger id of its own that differs from the quoted one,
  // so it is refused.
  expect(find({quoteMsgId: '1'}, copy)).toBeUndefined();
  // This id is not a messenger's, so it proves no difference and the words may decide.
  expect(find({quoteMsgId: '1'}, {...offer, msgId: 'zw_1'})).toBe('zw_1');
  // Without ids the words decide, and the newest match wins.
  expect(find({}, offer, copy)).toBe('2');
  expect(find({quotePreview: 'n'}, offer)).toBeUndefined();
  // Photo "b" has no row of its own; it is found among the photos of the album led by "a".
  expect(find({quoteMsgId: 'b'}, photo('a', 0), photo('b', 1))).toBe('a');
});

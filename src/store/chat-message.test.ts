/*
 * Checks what the sanitizer for chat messages keeps, fills in or drops, which own messages can be
 * taken back, and how type names become numbers. Most cases spread a few fields over a shared
 * minimal message and compare the whole result, so a field that wrongly vanishes is noticed as
 * well as one that wrongly stays.
 */
import {expect, test, vi} from 'vitest';
import {canRecallZaloMessage, mapZaloMsgTypeToCliType, sanitizeLiveChatMessage} from './chat-message';

// The clock stands still, so a stored time of 0 comes back as exactly 1000.
vi.useFakeTimers({now: 1000});

/**
 * Doubles as an expected result: both names equal the ids because the sanitizer falls back to
 * those when a name is missing.
 */
const bare = {
  msgId: '1',
  cliMsgId: '',
  threadId: 'g1',
  threadType: 'GROUP',
  groupName: 'g1',
  senderId: 'u1',
  senderName: 'u1',
  text: '',
  timestampMs: 5,
};

/**
 * Holds values at the edge of what is kept: a sticker id, duration and ttl of 0, a negative type,
 * and text whose outer spaces stay.
 */
const full = {
  ...bare,
  threadType: 'USER',
  groupName: 'Anh Ba',
  senderName: 'Anh Ba',
  text: ' đón 7h ',
  mediaKind: 'sticker',
  location: {lat: 21, lng: 105.8, title: 'Nhà'},
  contactCard: {name: 'Tư', phone: '0912345678'},
  video: {url: 'https://a.vn/v', durationMs: 0, width: 9},
  fileAttachment: {url: 'http://a.vn/f', fileName: 'a.pdf'},
  sticker: {id: 0, catId: 2, type: -1, url: 'HTTPS://a.vn/s'},
  isSelfSent: true,
  reactions: {'👍': 2, constructor: 1},
  selfReaction: null,
  rawContent: {title: 'a'},
  ttl: 0,
};

test('a good message comes back as it was, a bare one with its defaults', () => {
  expect(sanitizeLiveChatMessage(full)).toEqual(full);
  expect(sanitizeLiveChatMessage({msgId: 1, threadId: ' g1 ', senderId: 'u1', timestampMs: 5})).toEqual(bare);
});

test.each([
  [{threadType: 'user', isMention: 0, recalled: false, ttl: '5', timestampMs: 0}, {timestampMs: 1000}],
  [
    {groupName: '  ', senderId: '', senderName: null},
    {groupName: '', senderId: '', senderName: 'Thành viên'},
  ],
  [
    {threadId: null, groupName: ''},
    {threadId: '', groupName: 'Zalo'},
  ],
  [{photoUrl: 'ftp://a.vn/p', voiceUrl: 'https://a.vn/a b', photoThumbUrl: 'javascript:alert(1)//https://a'}, {}],
  [{photoUrl: ` https://${'a'.repeat(2500)} `}, {photoUrl: `https://${'a'.repeat(1992)}`}],
  [{selfReaction: ' '}, {selfReaction: null}],
  [{selfReaction: 5, reactions: {'👍': 0, ' ': 3, '❤️': '2'}}, {}],
  [
    {reactions: Object.fromEntries(Array.from({length: 40}, (_, i) => [`e${i}`, 1.2]))},
    {reactions: expect.objectContaining({e31: 1})},
  ],
  [{video: {url: 'x'}, sticker: {id: -1, catId: 1}, location: {lat: '21', lng: 1}, contactCard: []}, {}],
  [{rawContent: {a: 'x'.repeat(2000)}, propertyExt: 'x'.repeat(2001)}, {propertyExt: 'x'.repeat(2000)}],
  [{text: {toString: 1}, quotePreview: ['a']}, {}],
])('a message with %j is kept with %j', (given, kept) => {
  expect(sanitizeLiveChatMessage({...bare, ...given})).toEqual({...bare, ...kept});
});

// A blank cliMsgId is trimmed to nothing, and "out_" marks an id that the app made up.
test.each([
  [{}, true],
  [{isSelfSent: false}, false],
  [{recalled: true}, false],
  [{cliMsgId: ' '}, false],
  [{msgId: ''}, false],
  [{msgId: 'out_1'}, false],
])('an own message with %j can be taken back: %s', (fields, recallable) => {
  const [message] = [sanitizeLiveChatMessage({...bare, cliMsgId: '2', isSelfSent: true, ...fields})];
  expect(message && canRecallZaloMessage(message)).toBe(recallable);
});

// Plain objects inherit "constructor", so a bare property lookup would find a function there
// instead of falling back to 1.
test('types that the messenger has no number for count as text', () => {
  expect([' chat.photo ', 'constructor', undefined].map(mapZaloMsgTypeToCliType)).toEqual([32, 1, 1]);
});

/*
 * Parses raw messages and checks the event that comes out: a message with its text, sender,
 * mentions and quote, or a recall that names the message taken back. `parse` returns either, while
 * `message` wants a message and throws on a recall. Many tables hold malformed values, since the
 * parser must answer them with a default and not with an exception.
 */
import {expect, test} from 'vitest';
import {parseJsonPreservingLargeIds} from '../wire/large-id-json';
import {FIELD, MESSAGE_TYPE} from '../wire/wire-names';
import {
  buildQuoteTargetFromMessage,
  extractMessageText,
  isRealtimeMessage,
  parseRawRealtimeMessage,
  type ZaloMessageParseContext,
  type ZaloRealtimeMessage,
} from './incoming-message';

/**
 * Twenty digits are beyond 2 ** 53, so the id is exact only as a string.
 */
const OWN = '51200376400912100001';
const context = {threadType: 'GROUP', ownUid: OWN, receivedAtMs: 2000, decodeLatencyMs: 0.5} as const;

/**
 * The ids 7 and 8 come first, so a test that gives its own replaces them.
 */
const parse = (fields: Record<string, unknown>, changed: Partial<ZaloMessageParseContext> = {}) =>
  parseRawRealtimeMessage({[FIELD.messageId]: '7', [FIELD.clientMessageId]: '8', ...fields}, {...context, ...changed});

function message(fields: Record<string, unknown>, changed?: Partial<ZaloMessageParseContext>): ZaloRealtimeMessage {
  const event = parse(fields, changed);
  if (!isRealtimeMessage(event)) throw new Error('A recall');
  return event;
}

test('an offer arrives with its group and sender, and can be quoted by its exact ids', () => {
  // The ids stand here as bare numbers. `JSON.parse` would round those of 20 digits, and a quote
  // with a rounded id would not name this message.
  const raw = parseJsonPreservingLargeIds(`{
    "${FIELD.messageId}": 73018400291755300012,
    "${FIELD.clientMessageId}": 1741000000123,
    "${FIELD.sender}": 51200376400912100077,
    "${FIELD.recipient}": 73018400291755308611,
    "${FIELD.senderDisplayName}": " Anh Ba ",
    "${FIELD.content}": "8h Cầu Giấy đi Nội Bài 250k",
    "${FIELD.propertyExtension}": "{\\"color\\":0}",
    "ts": "1741000000456",
    "ttl": 0
  }`);
  const offer = message(raw as Record<string, unknown>, {groupName: 'Xe ghép Nội Bài'});
  // Strict equality also fails on a key that holds undefined, so an offer without a quote must
  // have no `quote` key at all. The name is trimmed, `ts` becomes a number and the property
  // extension an object.
  expect(offer).toStrictEqual({
    msgId: '73018400291755300012',
    cliMsgId: '1741000000123',
    threadId: '73018400291755308611',
    threadType: 'GROUP',
    groupName: 'Xe ghép Nội Bài',
    senderId: '51200376400912100077',
    senderName: 'Anh Ba',
    isSelf: false,
    text: '8h Cầu Giấy đi Nội Bài 250k',
    msgType: 'webchat',
    hasVoiceNote: false,
    mentions: [],
    isMentioningSelf: false,
    propertyExt: {color: 0},
    rawContent: '8h Cầu Giấy đi Nội Bài 250k',
    ttl: 0,
    timestampMs: 1741000000456,
    receivedAtMs: 2000,
    decodeLatencyMs: 0.5,
  });
  expect(buildQuoteTargetFromMessage(offer)).toStrictEqual({
    msgId: '73018400291755300012',
    cliMsgId: '1741000000123',
    uidFrom: '51200376400912100077',
    ts: 1741000000456,
    content: '8h Cầu Giấy đi Nội Bài 250k',
    msgType: 'webchat',
    propertyExt: {color: 0},
    ttl: 0,
  });
});

// A sender of 0 stands for the account itself, even when its own id is empty. In a private chat
// the thread is the other person: the sender of what comes in, the recipient of what goes out.
test.each([
  ['GROUP', '55', OWN, {threadId: '66', senderId: '55', isSelf: false}],
  ['GROUP', '0', OWN, {threadId: '66', senderId: OWN, isSelf: true}],
  ['USER', '55', OWN, {threadId: '55', senderId: '55', isSelf: false}],
  ['USER', '0', OWN, {threadId: '66', senderId: OWN, isSelf: true}],
  ['USER', OWN, OWN, {threadId: '66', senderId: OWN, isSelf: true}],
  ['USER', '0', '', {threadId: '66', senderId: '', isSelf: true}],
  ['USER', undefined, '', {threadId: '', senderId: '', isSelf: false}],
] as const)('%s message from %s to 66, read by %s', (threadType, sender, ownUid, expected) => {
  const event = message({[FIELD.sender]: sender, [FIELD.recipient]: '66'}, {threadType, ownUid, groupName: 'Nhóm'});
  expect(event).toMatchObject(expected);
  // Each row passes a group name, but only a group message may carry the key.
  expect('groupName' in event).toBe(threadType === 'GROUP');
});

// A name equal to the sender's id counts as none. The cached name comes next, then the id, and a
// general word last.
test.each([
  ['Anh Ba', 'Ba', '55', 'Anh Ba'],
  ['55', 'Ba', '55', 'Ba'],
  [' ', undefined, '55', '55'],
  [undefined, undefined, '', 'Thành viên'],
])('a sender named %j, known as %j, with the id %j, is shown as %j', (name, cachedSenderName, sender, shown) => {
  expect(message({[FIELD.senderDisplayName]: name, [FIELD.sender]: sender}, {cachedSenderName}).senderName).toBe(shown);
});

/**
 * One id is a number and one a padded string; both are expected back as trimmed strings.
 */
const undone = {[FIELD.undoneMessage]: {[FIELD.globalMessageId]: 71, [FIELD.clientMessageId]: ' 81 '}};

// Ids that the recall lacks are taken from the message that carries it: the mark gives 72 but no
// client id, so the 8 from `parse` remains.
test.each([
  ['by its type', {[FIELD.messageType]: MESSAGE_TYPE.undo, [FIELD.content]: JSON.stringify(undone)}, '71', '81'],
  ['by its content', {[FIELD.content]: undone}, '71', '81'],
  ['by its mark', {[FIELD.undoMarker]: {[FIELD.messageId]: '72'}}, '72', '8'],
  ['without a reference', {[FIELD.undoMarker]: 1, [FIELD.content]: 'x'}, '7', '8'],
])('a recall, known %s, names the message taken back', (_, fields, msgId, cliMsgId) => {
  const event = parse({[FIELD.sender]: '55', [FIELD.recipient]: '66', ts: 1000, ...fields});
  expect(isRealtimeMessage(event)).toBe(false);
  expect(event).toStrictEqual({
    msgId,
    cliMsgId,
    threadId: '66',
    threadType: 'GROUP',
    senderId: '55',
    isSelf: false,
    timestampMs: 1000,
  });
});

test('nobody can take back an offer by writing a recall into the chat', () => {
  // The same record makes a recall when it arrives as an object. As text without the recall type
  // it must stay what somebody typed.
  const text = JSON.stringify(undone);
  expect(message({[FIELD.content]: text}).text).toBe(text);
});

// Plain chat text stays as written, even blank or shaped like JSON. Title and description are
// trimmed, joined and given once when equal; a number is skipped. Coordinates 0, 0 count as no
// place, so only the title remains.
test.each([
  ['webchat', '  ', '  '],
  ['webchat', '{not json}', '{not json}'],
  ['webchat', '{"a":1}', '{"a":1}'],
  ['webchat', {[FIELD.title]: ' Xe ', [FIELD.description]: 'Xe'}, 'Xe'],
  ['webchat', {[FIELD.title]: 'Xe', [FIELD.description]: 'ghép'}, 'Xe ghép'],
  ['webchat', {[FIELD.title]: 5, [FIELD.description]: 'ghép'}, 'ghép'],
  ['chat.photo', '  ', '[Ảnh]'],
  ['chat.photo', ['?'], '[Ảnh]'],
  ['chat.voice', {}, ''],
  ['chat.location.new', {lat: 10, lng: 106, [FIELD.title]: 'Chợ'}, '📍 Vị trí: Chợ'],
  ['chat.location.new', {lat: 0, lng: 0, [FIELD.title]: 'Chợ'}, 'Chợ'],
  [MESSAGE_TYPE.contactCard, {[FIELD.title]: 'Ba', tel: '0901234567'}, '👤 Danh thiếp: Ba (0901234567)'],
])('%s with %j reads %j', (msgType, content, text) => {
  expect(message({[FIELD.messageType]: msgType, [FIELD.content]: content}).text).toBe(text);
});

test('a mention of the driver or of everybody is noticed', () => {
  // The empty uid and the bare string are dropped. The uid -1 means everybody, and its type is
  // expected as 1 although 0 was sent.
  const mentions = [{uid: '55', pos: 0, len: 3}, {uid: ''}, 'x', {uid: '-1', pos: '4', len: 4, [FIELD.type]: 0}];
  const expected = [
    {uid: '55', pos: 0, len: 3, type: 0},
    {uid: '-1', pos: 4, len: 4, type: 1},
  ];
  for (const value of [mentions, JSON.stringify(mentions)]) {
    expect(message({[FIELD.mentions]: value})).toMatchObject({mentions: expected, isMentioningSelf: true});
  }
  // The own id as a bare number: rounded, it would no longer equal `OWN`.
  const bareId = `[{"uid":${OWN},"pos":0,"len":3}]`;
  const isNoticed = (value: unknown) => message({[FIELD.mentions]: value}).isMentioningSelf;
  // A mention of 55 alone, broken JSON and a record in place of a list are no mention of the
  // driver.
  expect([bareId, mentions.slice(0, 1), '[broken', {uid: OWN}].map(isNoticed)).toEqual([true, false, false, false]);
});

test('the quote of a message keeps what it can', () => {
  // The missing client id gives an empty string, the missing type 1 and the unreadable time 0;
  // `ttl` is left out.
  const quote = {[FIELD.ownerId]: 55, [FIELD.globalMessageId]: '71', msg: 'Còn xe không?', ttl: '5', ts: 'x'};
  expect(message({[FIELD.quote]: quote}).quote).toStrictEqual({
    ownerId: '55',
    cliMsgId: '',
    globalMsgId: '71',
    cliMsgType: 1,
    ts: 0,
    msg: 'Còn xe không?',
  });
});

test('what is far longer than any post is cut, in a quote, too', () => {
  // Decomposed, the letter takes three units: 60,000 in all, or 20,000 if composed again, both
  // above the limit of 10,000.
  const long = 'ế'.normalize('NFD').repeat(20_000);
  const {text, quote} = message({[FIELD.content]: long, [FIELD.quote]: {msg: long}});
  expect([text.length, quote?.msg.length]).toEqual([10_000, 10_000]);
});

test('a quoted list is told by its text', () => {
  // A list gives no text, so the quote's content is empty. A photo's JSON is quoted as an object,
  // with its long id intact.
  expect(buildQuoteTargetFromMessage(message({[FIELD.content]: [1]})).content).toBe('');
  const photo = message({[FIELD.messageType]: 'chat.photo', [FIELD.content]: '{"id":73018400291755300012}'});
  expect(buildQuoteTargetFromMessage(photo).content).toEqual({id: '73018400291755300012'});
});

test('nothing that a stranger sends stops the socket', () => {
  const odd = [null, true, -0.5, '', '{', '{}', '[{}]', [], [null, {}], {}, Infinity, '\u0000'];
  const names = [...Object.values(FIELD), 'ts', 'ttl', 'url', 'hd', 'dur', 'id', 'w', 'lat', 'lng', 'uid', 'msg'];
  for (const value of odd) {
    // One odd value fills all these fields at once, the ids that `parse` sets by default included.
    const all = Object.fromEntries(names.map(name => [name, value]));
    for (const msgType of Object.values(MESSAGE_TYPE)) {
      for (const content of [value, all, {...all, [FIELD.nestedParameters]: all}]) {
        // The marker goes last to replace the odd value, since one like 1 would turn the message
        // into a recall.
        const raw = {...all, [FIELD.messageType]: msgType, [FIELD.content]: content, [FIELD.undoMarker]: 0};
        expect(() => parse(raw)).not.toThrow();
        expect(() => extractMessageText(msgType, content)).not.toThrow();
      }
    }
  }
});

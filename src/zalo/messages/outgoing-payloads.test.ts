import {expect, test} from 'vitest';
import {bytesToUtf8} from '../wire/bytes';
import {FIELD, OPERATION} from '../wire/wire-names';
import type {ZaloQuoteTarget} from './incoming-message';
import {
  buildDeleteMessagePayload,
  buildForwardMessagePayload,
  buildMultipartChunkBody,
  buildQueryUrl,
  buildReactionPayload,
  buildSendMessagePayload,
  buildUndoMessagePayload,
  type ZaloSendRequest,
} from './outgoing-payloads';

const context = {imei: 'phone-1', clientId: 1_741_000_000_000, ownUid: 'driver'};
const toGroup: ZaloSendRequest = {threadId: 'g1', threadType: 'GROUP', message: '@Lan e nhận'};
const quote: ZaloQuoteTarget = {
  msgId: '12345678901234567890',
  cliMsgId: '77',
  uidFrom: 'lan',
  ts: 1_741_000_000_000,
  content: 'Nội Bài 15h 300k',
  msgType: 'webchat',
};
const message = {threadId: ' t1 ', isGroup: true, msgId: ' 11 ', cliMsgId: '22'};

test('an answer quotes the very offer', () => {
  const {pathSuffix, payload} = buildSendMessagePayload({...toGroup, quote: {...quote, ttl: 0}}, context);
  expect(pathSuffix).toBe(OPERATION.sendQuote);
  expect(payload).toEqual({
    message: '@Lan e nhận',
    clientId: context.clientId,
    ttl: 0,
    [FIELD.groupId]: 'g1',
    [FIELD.groupFlag]: 0,
    [FIELD.quotedSender]: 'lan',
    [FIELD.quotedMessageId]: '12345678901234567890',
    [FIELD.quotedClientId]: '77',
    [FIELD.quotedType]: 1,
    [FIELD.quotedTime]: quote.ts,
    [FIELD.quotedText]: 'Nội Bài 15h 300k',
    [FIELD.quotedTtl]: 0,
  });
});

const photo = {[FIELD.title]: ' ảnh ', [FIELD.thumbnail]: 't', [FIELD.link]: 'l', id: '12345678901234567890'};
const item = {[FIELD.nestedParameters]: '{"item":{"content":"Xe 7 chỗ"}}', [FIELD.title]: 'khác'};

test.each([
  ['a text with its style', {propertyExt: {color: 3}}, 'Nội Bài 15h 300k', {color: 3}],
  [
    'a photo with its links',
    {content: photo, msgType: 'chat.photo'},
    ' ảnh ',
    {...photo, thumbUrl: 't', oriUrl: 'l', normalUrl: 'l'},
  ],
  ['an item', {content: item, msgType: 'chat.item'}, 'Xe 7 chỗ', {properties: expect.objectContaining({subType: 0})}],
  ['a broken item', {content: {...item, [FIELD.nestedParameters]: '{'}, msgType: 'chat.item'}, 'khác', {}],
])('%s is quoted', (_, change, text, attachment) => {
  const {payload} = buildSendMessagePayload({...toGroup, quote: {...quote, ...change}}, context);
  expect(payload[FIELD.quotedText]).toBe(text);
  expect(JSON.parse(String(payload[FIELD.quoteAttachment]))).toMatchObject(attachment);
});

test('mentions go to groups, and only those that stand in the text', () => {
  const lan = {uid: 'lan', pos: 0, len: 4, type: 0} as const;
  const all = {uid: '-1', pos: 0, len: 7, type: 0} as const;
  const mentions = [lan, {...lan, pos: -1}, {...lan, uid: ''}, {...lan, len: 0}, all];
  const sent = buildSendMessagePayload({...toGroup, mentions}, context);
  expect(sent.pathSuffix).toBe(OPERATION.sendMention);
  expect(JSON.parse(String(sent.payload[FIELD.mentionList]))).toEqual([lan, {...all, type: 1}]);
  expect(() => buildSendMessagePayload({...toGroup, mentions: [lan, {...all, len: 8}]}, context)).toThrow('longer');

  const toPerson = buildSendMessagePayload({...toGroup, threadType: 'USER', mentions}, context);
  expect(toPerson).toMatchObject({pathSuffix: 'sms', payload: {[FIELD.recipient]: 'g1', [FIELD.deviceId]: 'phone-1'}});
  expect(Object.keys(toPerson.payload)).toHaveLength(5);
  const toNobody = buildSendMessagePayload({...toGroup, mentions: JSON.parse('null')}, context);
  expect(toNobody.pathSuffix).toBe(OPERATION.sendToGroup);
});

test('a ride is forwarded once to each group, and every answer finds its group', () => {
  const request = {threadIds: ['g1', ' g1 ', '', 'g2'], threadType: 'GROUP', message: ' Cần xe '} as const;
  const {payload, targetClientIds} = buildForwardMessagePayload(request, {imei: 'phone-1', timestamp: 100});
  expect([...targetClientIds]).toEqual([
    ['100', 'g1'],
    ['101', 'g2'],
  ]);
  expect(payload).toMatchObject({
    grids: [
      {clientId: '100', grid: 'g1', ttl: 0},
      {clientId: '101', grid: 'g2', ttl: 0},
    ],
    totalIds: 2,
    msgInfo: '{"message":" Cần xe "}',
  });

  const {payload: withSource} = buildForwardMessagePayload(
    {...request, reference: {id: '9', ts: 5}},
    {imei: 'phone-1', timestamp: 100},
  );
  const {[FIELD.reference]: reference} = JSON.parse(String(withSource.msgInfo));
  expect(JSON.parse(JSON.parse(reference).data)).toEqual({id: '9', ts: 5, fwLvl: 0});
  expect(JSON.parse(String(withSource.decorLog)).fw.pmsg).toEqual({st: 1, ts: 5, id: '9'});
});

test('a message is recalled, deleted and reacted to by its own ids', () => {
  const {clientId} = context;
  expect(buildUndoMessagePayload(message, context).payload).toEqual({
    grid: 't1',
    msgId: '11',
    clientId,
    cliMsgIdUndo: '22',
    visibility: 0,
    imei: 'phone-1',
  });
  const {payload} = buildReactionPayload({...message, isGroup: false, emoji: '❤', msgType: 32}, context);
  expect(payload).toMatchObject({toid: 't1', react_list: [{clientId}]});
  expect(JSON.parse(payload.react_list[0]?.message ?? '')).toMatchObject({
    rMsg: [{gMsgID: '11', cMsgID: '22', msgType: 32}],
    rType: 3,
    source: 6,
  });
});

test.each([
  ['of a group', {isGroup: true, ownerId: 'lan'}, {ownerId: 'lan', destId: 't1'}],
  ['of the other person', {isGroup: false, ownerId: 'lan'}, {ownerId: 'lan', destId: 'driver'}],
  ['of the driver himself', {isGroup: false, ownerId: ' '}, {ownerId: 'driver', destId: 't1'}],
])('a message %s is deleted', (_, change, expected) => {
  const {payload} = buildDeleteMessagePayload({...message, ...change}, context);
  expect(payload).toMatchObject({cliMsgId: context.clientId, onlyMe: 0});
  expect(payload.msgs).toEqual([{cliMsgId: '22', globalMsgId: '11', cliMsgType: 1, ...expected}]);
});

const forwarding = {...context, timestamp: 1};
/** As from a caller whose record lacks them. */
const absent = {message: undefined, threadId: undefined} as unknown as {message: string; threadId: string};

test.each([
  ['no thread', () => buildSendMessagePayload({...toGroup, threadId: ''}, context)],
  ['no text', () => buildSendMessagePayload({...toGroup, message: ''}, context)],
  ['a blank forward', () => buildForwardMessagePayload({...toGroup, threadIds: ['g1'], message: ' '}, forwarding)],
  [
    'a forward without a text',
    () => buildForwardMessagePayload({...toGroup, threadIds: ['g1'], ...absent}, forwarding),
  ],
  ['a forward to nobody', () => buildForwardMessagePayload({...toGroup, threadIds: [' ']}, forwarding)],
  ['a message without an id', () => buildUndoMessagePayload({...message, cliMsgId: ' '}, context)],
  ['a message whose chat is not told', () => buildUndoMessagePayload({...message, ...absent}, context)],
  ['an unknown reaction', () => buildReactionPayload({...message, rType: 7}, context)],
  ['an unknown owner', () => buildDeleteMessagePayload(message, {...context, ownUid: ''})],
])('%s is refused before anything is sent', (_, build) => {
  expect(build).toThrow(expect.objectContaining({code: 'INVALID_INPUT'}));
});

test('a file name cannot break out of its upload', () => {
  const bytes = new Uint8Array([0, 255, 13, 10]);
  const part = {boundary: '--b\r\n1', fieldName: 'f', fileName: 'a"\r\nX: 1\\.jpg', mimeType: '\r\n', bytes};
  const body = buildMultipartChunkBody(part);
  const head =
    '----b1\r\nContent-Disposition: form-data; name="f"; filename="a___X: 1_.jpg"\r\n' +
    'Content-Type: application/octet-stream\r\n\r\n';
  expect(bytesToUtf8(body.subarray(0, head.length))).toBe(head);
  expect(body.subarray(head.length, head.length + 4)).toEqual(bytes);
  expect(bytesToUtf8(body.subarray(head.length + 4))).toBe('\r\n----b1--\r\n');
});

test('an address keeps the version that it names', () => {
  const base = `https://wpa.zalo.example/api?${FIELD.apiVersion}=1&nretry=3`;
  const url = buildQueryUrl(base, {nretry: 0, params: 'a+b =', none: undefined}, {ver: 695, type: 30});
  expect(url).toBe(`https://wpa.zalo.example/api?${FIELD.apiVersion}=1&nretry=0&params=a%2Bb+%3D&${FIELD.apiType}=30`);
});

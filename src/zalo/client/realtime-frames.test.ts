import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {bytesToBase64} from '../wire/bytes';
import {readFrame, writeFrame} from '../wire/protocol-codec';
import {FIELD, MESSAGE_TYPE} from '../wire/wire-names';
import type {ZaloDirectClientOptions} from './client-records';
import {logIn} from './test-service';
import type {ZaloDirectTransport, ZaloSocketCallbacks} from './transport';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const newKey = () => bytesToBase64(crypto.getRandomValues(new Uint8Array(32)));

/** A client with an open socket, whose other end is the test. The look-ups that it starts fail. */
async function connect(options: ZaloDirectClientOptions = {}) {
  const lookUp = () => {
    throw new Error('offline');
  };
  const {context, calls} = logIn(lookUp, options);
  const requests: unknown[] = [];
  const events: unknown[][] = [];
  let callbacks: ZaloSocketCallbacks | undefined;
  Object.assign(context.transport, {
    wsConnect(_url, _headers, given) {
      callbacks = given;
      return {sendBinary() {}, sendText() {}, close() {}};
    },
    wsSend(_socket, data) {
      const frame = typeof data === 'string' ? undefined : readFrame(data);
      requests.push([frame?.cmd, frame?.decodedData]);
    },
  } satisfies Partial<ZaloDirectTransport>);
  for (const kind of ['message', 'oldMessages', 'undo', 'control', 'reaction', 'error'] as const) {
    context.listeners[kind].add((value: unknown) => void events.push([kind, value]));
  }
  await context.socket.connectRealtime();
  callbacks?.onOpen();
  const socket = newKey();
  const receive = (cmd: number, subCmd: number, payload: object, keys: object = {socket}) =>
    callbacks?.onBinaryFrame(writeFrame({version: 1, cmd, subCmd}, JSON.stringify(payload), keys));
  receive(1, 1, {[FIELD.cipherKey]: socket}, {session: context.loginInfo?.zpwEnk});
  return {calls, context, events, receive, requests};
}

const post = (id: string, sender: string, fields: object = {}) => ({
  [FIELD.messageId]: id,
  [FIELD.sender]: sender,
  [FIELD.recipient]: 'g1',
  [FIELD.senderDisplayName]: 'Ba',
  [FIELD.content]: `text ${id}`,
  ts: Date.now() + Number(id),
  ...fields,
});
const groupPosts = (...posts: unknown[]) => ({[FIELD.innerData]: {[FIELD.groupMessages]: posts}});

test('live messages arrive in order, recalls apart, and a listener that fails keeps nothing from the next', async () => {
  const {context, events, receive} = await connect();
  context.listeners.message.clear();
  context.listeners.message.add(() => {
    throw new Error('broken listener');
  });
  const texts: string[] = [];
  context.listeners.message.add(({text}) => void texts.push(text));
  const recall = post('3', '7', {[FIELD.messageType]: MESSAGE_TYPE.undo});
  receive(521, 0, groupPosts(post('2', '7'), 'no record', post('4', '0'), recall, post('1', '8')));
  expect(texts).toEqual(['text 2', 'text 1']);
  expect(events.map(([kind]) => kind)).toEqual(['error', 'undo', 'error']);
});

test('the app may listen to what the account itself posts', async () => {
  const {events, receive} = await connect({selfListen: true});
  receive(521, 0, groupPosts(post('1', '0'), post('2', 'driver')));
  expect(events).toMatchObject([
    ['message', {isSelf: true, senderId: 'driver'}],
    ['message', {isSelf: true}],
  ]);
});

test('a page of the history comes in the order of its writing, with the own messages, and also when it is empty', async () => {
  const {context, receive} = await connect();
  const pages: unknown[] = [];
  context.listeners.oldMessages.add((messages, threadType) => pages.push([threadType, ...messages.map(m => m.msgId)]));
  receive(511, 1, groupPosts(post('3', '7'), post('1', '0'), post('2', '7')));
  receive(510, 1, {});
  expect(pages).toEqual([['GROUP', '1', '2', '3'], ['USER']]);
});

test('people and groups without a name are looked up again after a minute', async () => {
  const {calls, context, receive} = await connect();
  context.groupNameCache.set('g2', 'Xe ghép Nội Bài');
  const nameless = (id: string) => post(id, '7', {[FIELD.senderDisplayName]: '7'});
  receive(521, 0, groupPosts(nameless('1'), nameless('2'), post('3', '8', {[FIELD.recipient]: 'g2'})));
  await vi.advanceTimersByTimeAsync(59_999);
  expect(calls).toHaveLength(2);
  receive(521, 0, groupPosts(nameless('4')));
  await vi.advanceTimersByTimeAsync(1);
  expect(calls).toHaveLength(2);
  receive(521, 0, groupPosts(nameless('5')));
  expect(calls).toHaveLength(4);
});

test('a frame that cannot be read changes nothing for the next', async () => {
  const {events, receive} = await connect();
  receive(521, 0, groupPosts(post('1', '7')), {socket: newKey()});
  receive(521, 0, {[FIELD.groupMessages]: 'no list'});
  receive(521, 0, groupPosts(post('2', '7')));
  expect(events.map(([kind]) => kind)).toEqual(['error', 'message']);
});

test('older messages are asked for by thread kind, with a pause between', async () => {
  const {context, requests} = await connect();
  const {frames} = context;
  expect(await frames.requestOlderHistory('ALL', {groupLastMsgId: '12345678901234567890'})).toEqual({ok: true});
  expect(requests).toEqual([
    [511, {first: false, lastId: '12345678901234567890', preIds: [], req_id: 'req_1'}],
    [510, {first: true, lastId: null, preIds: [], req_id: 'req_2'}],
  ]);
  vi.advanceTimersByTime(3999);
  expect(await frames.requestOlderHistory()).toMatchObject({ok: false, skippedCooldown: true});
  vi.advanceTimersByTime(1);
  expect(await frames.requestOlderHistory('USER', '5')).toEqual({ok: true});
  expect(requests.at(-1)).toMatchObject([510, {lastId: '5'}]);
});

test('a message that tells another time has the clocks compared again, once a minute', async () => {
  const {calls, context, receive} = await connect();
  context.groupNameCache.set('g1', 'Xe ghép Nội Bài');
  const write = (id: string, ts: number) => receive(521, 0, groupPosts(post(id, '7', {ts})));
  write('1', Date.now() - 5000);
  expect(calls).toHaveLength(0);
  write('2', Date.now() - 3_600_000);
  write('3', Date.now() + 3_600_000);
  await vi.advanceTimersByTimeAsync(0);
  expect(calls).toHaveLength(1);
});

test('nobody waits an hour for names or older messages because the clock was set back', async () => {
  const {calls, context, receive} = await connect();
  for (const asked of [1, 2]) {
    receive(521, 0, groupPosts(post(`${asked}`, '7')));
    await vi.advanceTimersByTimeAsync(0);
    expect(calls).toHaveLength(asked);
    expect(await context.frames.requestOlderHistory()).toEqual({ok: true});
    vi.setSystemTime(Date.now() - 3_600_000);
  }
});

test('reactions come in lists, or one as the whole frame', async () => {
  const {events, receive} = await connect();
  const reaction = {[FIELD.sender]: '7', [FIELD.recipient]: 'g1', [FIELD.reactionType]: 5, [FIELD.messageId]: '3'};
  receive(612, 0, {[FIELD.directReactions]: [reaction], [FIELD.groupReactions]: [reaction, 1]});
  receive(611, 0, reaction);
  receive(612, 0, reaction);
  receive(612, 0, {other: 1});
  const seen = events.map(([, event]) => event);
  expect(seen).toMatchObject(['USER', 'GROUP', 'USER', 'GROUP'].map(threadType => ({threadType, targetMsgId: '3'})));
});

test('a notice of a finished upload ends the wait for its link', async () => {
  const {context, events, receive} = await connect();
  const link = context.uploads.waitForAsyncFileUploadUrl('77');
  const content = {[FIELD.actionType]: MESSAGE_TYPE.uploadCompleted, [FIELD.fileId]: 77};
  const file = {[FIELD.innerData]: {url: 'http://media.zalo.example/77.m4a'}};
  receive(601, 0, {[FIELD.controls]: [{[FIELD.content]: {...content, ...file}}, {[FIELD.content]: {act: 'typing'}}]});
  expect(await link).toBe('https://media.zalo.example/77.m4a');
  expect(events).toMatchObject([
    ['control', {actType: MESSAGE_TYPE.uploadCompleted, data: file[FIELD.innerData]}],
    ['control', {act: 'typing'}],
  ]);
});

import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {RideSourceMessage} from '../../core/ride-source';
import {ZaloWebSource, type ZaloWebSourceOptions} from './web-source';

const OPEN_GATE = {zaloWebEnabled: true, remoteKillSwitch: false};
const REPLY = {messageId: '1', dedupeKey: '1', groupId: '7', replyText: 'ok'};

class FakeSocket {
  onopen: WebSocket['onopen'] = null;
  onmessage: WebSocket['onmessage'] = null;
  onerror: WebSocket['onerror'] = null;
  onclose: WebSocket['onclose'] = null;
  close = vi.fn();
  happens(event: 'onopen' | 'onclose' | 'onmessage', data?: object) {
    this[event]?.call(this as never, {data: JSON.stringify(data)} as never);
  }
}

let sockets: FakeSocket[];
const fetchImpl = vi.fn(async (_url: string, _request: object) => answer(200, {}));
const answer = (status: number, body?: object) => ({
  ok: status < 300,
  status,
  json: async () => body ?? Promise.reject(new SyntaxError('Not JSON')),
});

function createSource(options: ZaloWebSourceOptions = {}) {
  const source = new ZaloWebSource({
    gate: OPEN_GATE,
    fetchImpl,
    wsFactory() {
      const socket = new FakeSocket();
      sockets.push(socket);
      return socket;
    },
    randomFn: () => 1,
    replyJitterMs: [0, 0],
    ...options,
  });
  source.setSession({cookieHeader: 'a=1', imei: 'pc'});
  const heard: RideSourceMessage[] = [];
  source.onMessage(message => heard.push(message));
  return {source, heard};
}
const newest = () => sockets.at(-1) ?? new FakeSocket();
const state = (source: ZaloWebSource) => source.getStatus().state;

beforeEach(() => {
  vi.useFakeTimers({now: 1_000_000});
  sockets = [];
  fetchImpl.mockReset();
});
afterEach(() => vi.useRealTimers());

test('nothing goes out until the gate is open', async () => {
  const source = new ZaloWebSource({fetchImpl});
  source.setSession({cookieHeader: 'a=1', imei: 'pc'});
  await source.start();
  expect(source.getStatus()).toMatchObject({state: 'DISABLED', enabled: false});
  expect(await source.listGroups()).toEqual([]);
  expect(await source.startQrLogin()).toMatchObject({stage: 'ERROR'});
  expect(await source.sendReply(REPLY)).toMatchObject({outcome: 'FAILED', latencyMs: 0});
  expect(fetchImpl).not.toHaveBeenCalled();
});

test('a message reaches the handlers, and one of a replaced socket does not', async () => {
  const {source, heard} = createSource();
  const offer = {msgId: '9007199254740993001', sentAtMs: 999_000, groupId: '7', groupName: 'Xe ghép'};
  await source.start();
  newest().happens('onopen');
  const replaced = newest();
  await source.start();
  expect(replaced.close).toHaveBeenCalledWith(1000, 'replaced');
  replaced.happens('onmessage', offer);
  replaced.happens('onclose');

  newest().happens('onmessage', {...offer, senderId: '5', senderName: 'Lan', content: 'Nội Bài 350k', isMention: true});
  newest().happens('onmessage', {typing: true});
  expect(heard).toEqual([
    {
      id: offer.msgId,
      dedupeKey: `${offer.msgId}|999000|zalo-web`,
      sourceKind: 'zalo-web',
      groupId: '7',
      groupName: 'Xe ghép',
      senderId: '5',
      senderName: 'Lan',
      text: 'Nội Bài 350k',
      isMention: true,
      hasVoiceAudio: false,
      receivedAtMs: 1_000_000,
      sentAtMs: 999_000,
      canDirectReply: true,
      quoteMsgId: offer.msgId,
    },
  ]);
  expect(sockets).toHaveLength(2);
});

test('it comes back ever more slowly, then gives up', async () => {
  const {source} = createSource({maxReconnectAttempts: 3});
  await source.start();
  newest().happens('onclose');
  await vi.advanceTimersByTimeAsync(500);
  newest().happens('onopen'); // The count begins anew.
  for (const delayMs of [500, 1000, 2000]) {
    newest().happens('onclose');
    await vi.advanceTimersByTimeAsync(delayMs - 1);
    const before = sockets.length;
    await vi.advanceTimersByTimeAsync(1);
    expect(sockets).toHaveLength(before + 1);
  }
  expect(state(source)).toBe('RECONNECTING');
  newest().happens('onclose');
  expect(state(source)).toBe('ERROR');
  expect(vi.getTimerCount()).toBe(0);
});

test.for([
  ['a stop', 'STOPPED', (source: ZaloWebSource) => source.stop()],
  [
    'a closing gate',
    'DISABLED',
    (source: ZaloWebSource) => source.updateFeatureGate({...OPEN_GATE, remoteKillSwitch: true}),
  ],
] as const)('%s ends the wait for the next socket', async ([, ended, end]) => {
  const {source} = createSource();
  await source.start();
  newest().happens('onclose');
  await end(source);
  await vi.runAllTimersAsync();
  expect(sockets).toHaveLength(1);
  expect(state(source)).toBe(ended);
});

test.for([
  [answer(200, {error_code: 0}), {outcome: 'QUOTE_REPLY_SENT'}],
  [answer(200), {outcome: 'QUOTE_REPLY_SENT'}],
  [answer(200, {error_code: 114}), {outcome: 'FAILED', detail: 'API_114'}],
  [answer(500), {outcome: 'FAILED', detail: 'HTTP_500'}],
  [new Error('No route'), {outcome: 'FAILED', detail: 'No route'}],
] as const)('a reply that is answered with %j ends as %j', async ([answered, result]) => {
  fetchImpl.mockImplementation(async () => {
    if (answered instanceof Error) throw answered;
    return answered;
  });
  expect(await createSource().source.sendReply({...REPLY, quoteMsgId: '1'})).toMatchObject(result);
});

test('replies keep their distance, also when they are asked for at once', async () => {
  fetchImpl.mockResolvedValue(answer(200, {}));
  const {source} = createSource({replyJitterMs: [150, 450]});
  const replies = Promise.all([source.sendReply(REPLY), source.sendReply(REPLY)]);
  await vi.runAllTimersAsync();
  expect(await replies).toMatchObject([
    {outcome: 'DIRECT_REPLY_SENT'},
    {outcome: 'FAILED', detail: 'MIN_INTERVAL (retry in 1200ms)'},
  ]);
  expect(fetchImpl).toHaveBeenCalledTimes(1);
});

test('a reply whose driver signs out in the meantime stays unsent', async () => {
  const {source} = createSource({replyJitterMs: [150, 450]});
  const reply = source.sendReply(REPLY);
  source.setSession(null);
  await vi.runAllTimersAsync();
  expect(await reply).toMatchObject({outcome: 'FAILED'});
  expect(fetchImpl).not.toHaveBeenCalled();
});

test('a messenger that never answers ends in a failure', async () => {
  fetchImpl.mockImplementation(
    (_url, request) =>
      new Promise((_, reject) => {
        const {signal} = request as {signal: AbortSignal};
        signal.addEventListener('abort', () => reject(new Error('Aborted')));
      }),
  );
  const {source} = createSource();
  const answers = Promise.all([source.sendReply(REPLY), source.listGroups()]);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await answers).toMatchObject([{outcome: 'FAILED', detail: 'Aborted'}, []]);
});

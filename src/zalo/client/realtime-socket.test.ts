import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {logIn} from './test-service';
import type {ZaloDirectTransport, ZaloSocketCallbacks} from './transport';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A logged-in client and the other ends of its sockets, in the order in which it asked for them. */
function setUp(transport: Partial<ZaloDirectTransport> = {}) {
  const {context} = logIn(() => ({}));
  const sockets: ZaloSocketCallbacks[] = [];
  const states: string[] = [];
  Object.assign(context.transport, {
    wsConnect(_url, _headers, callbacks) {
      sockets.push(callbacks);
      return {sendBinary() {}, sendText() {}, close() {}};
    },
    ...transport,
  } satisfies Partial<ZaloDirectTransport>);
  context.listeners.stateChange.add(({state}) => void states.push(state));
  return {context, sockets, states};
}

test('what an older socket still reports changes nothing', async () => {
  const {context, sockets, states} = setUp();
  await context.socket.connectRealtime();
  await context.socket.connectRealtime();
  sockets[1]?.onOpen();
  sockets[0]?.onOpen();
  sockets[0]?.onClose({code: 4401, reason: ''});
  expect(states).toEqual(['CONNECTING', 'CONNECTING', 'CONNECTED']);
});

test('a socket asked for while the next attempt waits is left to open', async () => {
  const {context, sockets} = setUp();
  await context.socket.connectRealtime();
  sockets[0]?.onClose({code: 1006, reason: ''});
  await context.socket.connectRealtime();
  await vi.advanceTimersByTimeAsync(5000);
  expect(sockets).toHaveLength(2);
});

test('a phone that finds a certificate expired does not log the driver out', async () => {
  const reason = 'Certificate expired';
  const wsConnect = () => Promise.reject(new Error(reason));
  for (const {context, sockets, states} of [setUp({wsConnect}), setUp()]) {
    await context.socket.connectRealtime();
    sockets[0]?.onClose({code: 1006, reason});
    expect(states).toEqual(['CONNECTING', 'RECONNECTING']);
  }
});

test('a socket that takes nothing more is replaced', async () => {
  const {context, sockets} = setUp({wsSend: () => false});
  await context.socket.connectRealtime();
  sockets[0]?.onOpen();
  context.socket.setCipherKey('key');
  expect(context.frames.requestRecentHistory()).toBe(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect(sockets).toHaveLength(2);
});

test('a login that is answered after the end of the session opens no socket', async () => {
  let answer = () => {};
  const {context, sockets, states} = setUp();
  const {loginInfo} = context;
  if (!loginInfo) return expect.unreachable();
  const authenticate = vi.spyOn(context.login, 'authenticate').mockReturnValue(
    new Promise(resolve => {
      answer = () => resolve(loginInfo);
    }),
  );
  await context.socket.connectRealtime();
  for (let i = 0; i < 2; i++) {
    sockets.at(-1)?.onClose({code: 1006, reason: ''});
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect(authenticate).toHaveBeenCalledOnce();
  context.socket.transitionToQrExpired('over');
  answer();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([sockets.length, states.at(-1)]).toEqual([2, 'QR_EXPIRED']);
});

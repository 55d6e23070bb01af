import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {ZaloDirectTransport} from '../client/transport';
import {bytesToUtf8, utf8ToBytes} from '../wire/bytes';
import type {ZaloBridgeEvents, ZaloBridgeTransport} from './native-bridge';
import {createNativeZaloDirectClient, createNativeZaloTransportAdapter} from './native-transport';

/** The phone's module, with one socket whose events the tests send. */
function createPhone() {
  const listeners = new Map<string, Set<(payload: never) => void>>();
  let seq = 0;
  return {
    httpRequest: vi.fn<(...call: unknown[]) => ReturnType<ZaloBridgeTransport['httpRequest']>>(async () => ({
      status: 200,
    })),
    downloadAudioBase64: vi.fn(async () => ({ok: true})),
    wsConnect: vi.fn(() => Boolean(++seq)),
    wsSendBase64: vi.fn(() => true),
    wsSendText: vi.fn(() => true),
    wsDisconnect: vi.fn(),
    wsCurrentSeq: (): number => seq,
    addListener(event: string, callback: (payload: never) => void) {
      const callbacks = listeners.get(event) ?? new Set();
      listeners.set(event, callbacks.add(callback));
      return {remove: () => callbacks.delete(callback)};
    },
    send<Name extends keyof ZaloBridgeEvents>(event: Name, payload: ZaloBridgeEvents[Name]) {
      for (const callback of [...(listeners.get(event) ?? [])]) callback(payload as never);
    },
  };
}

let phone: ReturnType<typeof createPhone>;
let transport: ZaloDirectTransport;
beforeEach(() => {
  phone = createPhone();
  const made = createNativeZaloTransportAdapter(phone);
  if (!made) throw new Error('No transport');
  transport = made;
});
afterEach(() => vi.unstubAllGlobals());

/** Opens a socket; gives its handle and what it hears. */
async function connect() {
  const heard: unknown[] = [];
  const handle = await transport.wsConnect(
    'wss://ws1.zalo.example',
    {cookie: 'a=1', Origin: 'https://chat.zalo.example'},
    {
      onOpen: () => heard.push('open'),
      onBinaryFrame: bytes => heard.push(bytesToUtf8(bytes)),
      onError: message => heard.push(message),
      onClose: event => heard.push(event),
    },
  );
  return {handle, heard};
}

test('there is no client on a phone that cannot carry one, or that misreads hosts', () => {
  const create = (native: Partial<ZaloBridgeTransport> | null) =>
    createNativeZaloDirectClient({cookies: 'a=1', imei: 'phone'}, {}, native);
  expect(create(phone)).not.toBeNull();
  expect(create(null)).toBeNull();
  const {wsDisconnect, ...withoutDisconnect} = phone;
  expect(create(withoutDisconnect)).toBeNull();

  vi.stubGlobal(
    'URL',
    class {
      hostname: string;
      constructor(url: string) {
        this.hostname = /^https:\/\/(?:[^@]+@)?([^:/?#]+)/.exec(url)?.[1] ?? '';
      }
    },
  );
  expect(create(phone)).toBeNull();
});

test('a request crosses to the phone and its answer back', async () => {
  const [url, method] = ['https://wpa.zalo.example/', 'POST'];
  const ask = async (request: object) => {
    const answer = await transport.httpRequest({url, method, ...request});
    return {sent: phone.httpRequest.mock.lastCall?.slice(2), answer};
  };
  expect(await ask({})).toEqual({
    sent: [null, null, {includeBase64: false}],
    answer: {status: 200, headers: {}, bodyText: '', latencyMs: 0},
  });
  const {sent} = await ask({headers: {Cookie: 'a=1'}, bodyText: 'đón'});
  expect(sent).toEqual(['{"Cookie":"a=1"}', 'xJHDs24=', {includeBase64: false}]);
  expect((await ask({bodyText: 'x', bodyBase64: 'AQI='})).sent?.[1]).toBe('AQI=');
});

test('a phone that takes no options is asked without them', async () => {
  phone.httpRequest.mockImplementation(async (...call) => {
    if (call.length > 4) throw new Error('Expected 4 arguments, got 5');
    return {status: 204};
  });
  expect(await transport.httpRequest({url: '', method: 'GET'})).toMatchObject({status: 204});
});

test('a message is not sent twice, whatever the error is called', async () => {
  await transport.httpRequest({url: '', method: 'GET'});
  phone.httpRequest.mockRejectedValue(new Error('sendto failed: EINVAL (Invalid argument)'));
  const later = createNativeZaloTransportAdapter(phone);
  await expect(later?.httpRequest({url: '', method: 'POST'})).rejects.toThrow('Invalid argument');
  expect(phone.httpRequest).toHaveBeenCalledTimes(2);
});

test('a socket hears its own events, and none of an older one', async () => {
  const old = await connect();
  expect(phone.wsConnect).toHaveBeenCalledWith('wss://ws1.zalo.example', 'a=1', null);
  const {heard} = await connect();
  phone.send('onWsClosed', {seq: 1, code: 1000});
  phone.send('onWsOpen', {seq: 2});
  phone.send('onWsBinaryFrame', {seq: 1, base64: 'xJHDs24='});
  phone.send('onWsBinaryFrame', {seq: 2, base64: 'xJHDs24='});
  phone.send('onWsBinaryFrame', {base64: 'xJHDs24='});
  phone.send('onWsError', {seq: 2, message: ''});
  phone.send('onWsClosed', {seq: 2});
  phone.send('onWsClosed', {seq: 2});
  expect(heard).toEqual(['open', 'đón', 'đón', 'Native WebSocket error', {code: 1006, reason: ''}]);
  expect(old.heard).toEqual([]);
});

test('events that arrive while the socket is being started are told apart, too', async () => {
  await connect();
  phone.wsConnect.mockImplementation(() => {
    phone.send('onWsClosed', {seq: 1});
    phone.send('onWsOpen', {seq: 2});
    return true;
  });
  expect((await connect()).heard).toEqual(['open']);
});

test('a handle acts on its own socket only', async () => {
  const old = await connect();
  const {handle, heard} = await connect();
  transport.wsSend(old.handle, 'old');
  transport.wsClose(old.handle, 1000, '');
  expect(phone.wsSendText).not.toHaveBeenCalled();
  expect(phone.wsDisconnect).not.toHaveBeenCalled();

  transport.wsSend(handle, utf8ToBytes('đón'));
  expect(phone.wsSendBase64).toHaveBeenCalledWith('xJHDs24=');
  phone.wsSendBase64.mockReturnValue(false);
  expect(() => transport.wsSend(handle, utf8ToBytes('đón'))).toThrow('socket closed');

  transport.wsClose(handle, 1000, '');
  transport.wsClose(handle, 1000, '');
  expect(phone.wsDisconnect).toHaveBeenCalledTimes(1);
  phone.send('onWsClosed', {seq: 2, code: 1000});
  expect(heard).toEqual([]);
});

test('a socket that the phone does not start is an error', async () => {
  phone.wsConnect.mockReturnValue(false);
  await expect(connect()).rejects.toThrow('Native wsConnect failed to initiate socket');
});

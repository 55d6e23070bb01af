import {finite} from '../../base/guards';
import {findNativeModule, listen} from '../../base/native-module';
import type {ZaloDirectClientOptions, ZaloSessionCredentials} from '../client/client-records';
import {ZaloDirectClient} from '../client/direct-client';
import type {
  ZaloDirectTransport,
  ZaloHttpRequest,
  ZaloHttpResponse,
  ZaloSocketCallbacks,
  ZaloSocketHandle,
} from '../client/transport';
import {base64ToBytes, bytesToBase64, utf8ToBytes} from '../wire/bytes';
import {messageOf} from '../wire/errors';
import {getHeaderCaseInsensitive} from '../wire/raw-values';
import {ZALO_BRIDGE, type ZaloBridgeEvents, type ZaloBridgeTransport} from './native-bridge';

type Native = Partial<ZaloBridgeTransport> | null;
const findBridge = (): Native => findNativeModule<ZaloBridgeTransport>(ZALO_BRIDGE);

/** The messenger's client on the phone; null where its module cannot carry one. */
export function createNativeZaloDirectClient(
  credentials: ZaloSessionCredentials,
  options: ZaloDirectClientOptions,
  native = findBridge(),
): ZaloDirectClient | null {
  const transport = createNativeZaloTransportAdapter(native);
  return transport && readsHostsRight() ? new ZaloDirectClient(credentials, transport, options) : null;
}

/** React Native's own URL misreads hosts: the session could go to a stranger. The app's entry replaces it. */
const readsHostsRight = () => new URL('https://stranger.example/x@zalo.example/').hostname === 'stranger.example';

export const createNativeZaloTransportAdapter = (native = findBridge()): ZaloDirectTransport | null =>
  canCarryTraffic(native) ? createTransport(native) : null;

const canCarryTraffic = (native: Native): native is ZaloBridgeTransport =>
  Boolean(
    native?.httpRequest && native.wsConnect && native.wsSendBase64 && native.wsDisconnect && native.downloadAudioBase64,
  );

function createTransport(native: ZaloBridgeTransport): ZaloDirectTransport {
  /** The number of the socket in use. A handle with another one does nothing any more. */
  let generation = 0;
  let unsubscribe = () => {};

  function wsConnect(url: string, headers: Record<string, string>, callbacks: ZaloSocketCallbacks): ZaloSocketHandle {
    unsubscribe();
    const own = ++generation;
    const isInUse = () => own === generation;
    const numbers = trackNumbers(native);
    const on = <Name extends SocketEvent>(event: Name, deliver: (payload: ZaloBridgeEvents[Name]) => void) =>
      listen(native, event, (payload: ZaloBridgeEvents[Name]) => {
        if (isInUse() && numbers.areOwn(finite(payload.seq))) deliver(payload);
      });
    const removers = [
      on('onWsOpen', () => callbacks.onOpen()),
      on('onWsBinaryFrame', ({base64}) => {
        if (base64) callbacks.onBinaryFrame(base64ToBytes(base64));
      }),
      on('onWsTextFrame', ({text}) => callbacks.onTextFrame?.(text ?? '')),
      on('onWsError', ({message}) => callbacks.onError(message || 'Native WebSocket error')),
      on('onWsClosed', ({code, reason}) => {
        unsubscribe();
        callbacks.onClose({code: code ?? 1006, reason: reason ?? ''});
      }),
    ];
    unsubscribe = () => {
      for (const remove of removers) remove();
    };

    try {
      const header = (name: string) => getHeaderCaseInsensitive(headers, name) ?? null;
      const isStarted = native.wsConnect(url, header('Cookie'), header('User-Agent'));
      if (!isStarted) throw new Error('Native wsConnect failed to initiate socket');
    } catch (error) {
      unsubscribe();
      throw error;
    }
    numbers.readOwn();

    return {
      sendBinary(bytes) {
        if (!isInUse() || native.wsSendBase64(bytesToBase64(bytes))) return;
        throw new Error('Native WebSocket send failed (socket closed)');
      },
      sendText(text) {
        if (!isInUse() || native.wsSendText?.(text) !== false) return;
        throw new Error('Native WebSocket text send failed (socket closed)');
      },
      close() {
        if (!isInUse()) return;
        generation++;
        unsubscribe();
        native.wsDisconnect();
      },
    };
  }

  return {
    httpRequest: request => httpRequest(native, request),
    wsConnect,
    wsSend(socket, data) {
      if (typeof data === 'string') socket.sendText(data);
      else socket.sendBinary(data);
    },
    wsClose: socket => socket.close(),
    async downloadAudioBase64(url, cookies) {
      const {ok, base64, mimeType, byteLength, error} = await native.downloadAudioBase64(url, cookies ?? null);
      return {ok: Boolean(ok), base64, mimeType, byteLength, error};
    },
  };
}

type SocketEvent = Extract<keyof ZaloBridgeEvents, `onWs${string}`>;

/** Late events of older sockets carry lower numbers than the new one. Not every phone gives numbers. */
function trackNumbers(native: ZaloBridgeTransport) {
  const readCurrent = () => finite(native.wsCurrentSeq?.());
  const before = readCurrent();
  let own: number | undefined;
  let isStarted = false;
  return {
    /** Once the phone has started the socket. */
    readOwn() {
      own = readCurrent();
      isStarted = true;
    },
    areOwn(seq: number | undefined): boolean {
      if (own !== undefined) return seq === undefined || seq === own;
      return before === undefined || seq === undefined ? isStarted : seq > before;
    },
  };
}

async function httpRequest(native: ZaloBridgeTransport, request: ZaloHttpRequest): Promise<ZaloHttpResponse> {
  const {url, method, headers, bodyText, bodyBase64, includeBase64 = false} = request;
  const body = bodyBase64 ?? (bodyText === undefined ? null : bytesToBase64(utf8ToBytes(bodyText)));
  const call = [url, method, headers ? JSON.stringify(headers) : null, body] as const;
  const answer = await sendOnce(native, call, {includeBase64});
  return {
    status: answer.status,
    headers: answer.headers ?? {},
    bodyText: answer.bodyText ?? '',
    bodyBase64: answer.bodyBase64,
    latencyMs: finite(answer.latencyMs) ?? 0,
  };
}

/** Phones whose module has answered a call with options. */
const takesOptions = new WeakSet<ZaloBridgeTransport>();

/**
 * Some phones take no options and refuse the call. A network error may read alike, after a message was posted: so a
 * call is repeated only until the first answer, which is that of a login.
 */
async function sendOnce(
  native: ZaloBridgeTransport,
  call: readonly [url: string, method: string, headers: string | null, body: string | null],
  options: {includeBase64: boolean},
) {
  try {
    const answer = await native.httpRequest(...call, options);
    takesOptions.add(native);
    return answer;
  } catch (error) {
    if (takesOptions.has(native) || !REFUSES_OPTIONS.test(messageOf(error))) throw error;
    return native.httpRequest(...call);
  }
}

const REFUSES_OPTIONS = /InvalidArgsNumber|Expected\s*4|argument/i;

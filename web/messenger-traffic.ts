/*
 * Carries the app's requests and socket frames to the local messenger, and its answers back as
 * events. The returned methods share the current socket, whether it is open, and the number of the
 * last connection. Connecting anew hangs up the old socket first. Events carry their connection's
 * number, so a late one can be told from those of its successor.
 */
import type {ZaloBridgeEvents, ZaloBridgeTransport} from '../src/zalo/phone/native-bridge';
import {base64ToBytes, bytesToBase64} from '../src/zalo/wire/bytes';
import {isOnline} from './network';
import {arePeersThere, askMessenger} from './peer';

/** The traffic of the app's own client, handed to the local messenger as data. */
export function createMessengerTraffic(
  emit: <Name extends keyof ZaloBridgeEvents>(event: Name, payload: ZaloBridgeEvents[Name]) => void,
): Omit<ZaloBridgeTransport, 'addListener'> & {isWsConnected(): boolean} {
  let socket: WebSocket | undefined;
  let isOpen = false;
  let lastSeq = 0;

  // Until the peer has said `open`, a frame is dropped, not queued, and false tells the caller so.
  function send(frame: string | Uint8Array<ArrayBuffer>): boolean {
    if (isOpen) socket?.send(frame);
    return isOpen;
  }

  function hangUp() {
    socket?.close();
    // The flag falls at once; the socket's close event comes later and is still passed on.
    isOpen = false;
  }

  return {
    async httpRequest(url, method, headers, bodyBase64, options) {
      const request = {url, method, headers: JSON.parse(headers ?? '{}'), bodyBase64: bodyBase64 ?? undefined};
      const {bodyBase64: bytes, ...answer} = await askMessenger(request);
      return options?.includeBase64 && bytes ? {...answer, bodyBase64: bytes} : answer;
    },
    async downloadAudioBase64(url, cookies) {
      const request = {url, method: 'GET', headers: {Cookie: cookies ?? ''}};
      const {status, headers, bodyBase64: base64 = ''} = await askMessenger(request);
      if (status !== 200) return {ok: false, error: `HTTP ${status}`};
      return {ok: true, base64, mimeType: headers['Content-Type'] ?? '', byteLength: base64ToBytes(base64).length};
    },

    wsConnect(url, cookie, userAgent) {
      hangUp();
      // A refused connect has already ended the old connection, but it takes no number.
      if (!isOnline() || !arePeersThere()) return false;
      const seq = ++lastSeq;
      const own = new WebSocket('/peer/zalo/ws');
      socket = own;
      own.binaryType = 'arraybuffer';
      // The first frame tells the peer where to connect and as whom. The socket counts as open
      // only when `open` comes back.
      own.onopen = () => own.send(JSON.stringify({url, cookie, userAgent}));
      own.onmessage = ({data}) => {
        if (typeof data !== 'string') {
          emit('onWsBinaryFrame', {seq, base64: bytesToBase64(new Uint8Array(data))});
        } else if (data === 'open') {
          isOpen = own === socket;
          emit('onWsOpen', {seq});
        }
      };
      own.onclose = ({code, reason}) => {
        // A replaced socket may close after its successor has opened, so only the current one may
        // clear the flag.
        if (own === socket) isOpen = false;
        // Offline, a close counts as lost whatever its code: 1000 is told as 1006, after an error
        // event.
        const isBroken = code === 1006 || !isOnline();
        if (isBroken) emit('onWsError', {seq, message: 'The connection was lost'});
        emit('onWsClosed', {seq, code: isBroken ? 1006 : code, reason});
      };
      return true;
    },
    wsSendBase64: frame => send(new Uint8Array(base64ToBytes(frame))),
    wsSendText: send,
    wsDisconnect: hangUp,
    wsCurrentSeq: () => lastSeq,
    isWsConnected: () => isOpen,
  };
}

import type {WebSocket} from 'ws';
import {hearFrames} from '../page-frames';
import type {Messenger} from './messenger';
import type {Socket} from './socket';

/**
 * A page cannot reach the messenger's hosts, nor set a Cookie. Its first frame tells {url, cookie, userAgent}, and
 * "open" comes back when the messenger has answered; from then on the frames pass as they are.
 */
export function carryFrames(page: WebSocket, messenger: Messenger): void {
  let socket: Socket | undefined;
  hearFrames(page, frame => {
    if (!socket) socket = connect(page, messenger, frame);
    else if (!socket.isClosed) socket.sendBinary(frame);
  });
  page.on('close', () => socket?.close());
}

function connect(page: WebSocket, messenger: Messenger, first: Buffer): Socket {
  const {url, cookie, userAgent} = JSON.parse(String(first));
  return messenger.transport().wsConnect(
    url,
    {Cookie: cookie, 'User-Agent': userAgent},
    {
      onOpen: () => page.send('open'),
      onBinaryFrame: bytes => page.send(bytes),
      onError: () => {},
      onClose({code, reason}) {
        if (code === 1006) page.terminate();
        else page.close(code, reason);
      },
    },
  );
}

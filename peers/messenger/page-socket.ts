import type {WebSocket} from 'ws';
import type {Messenger} from './messenger';

/**
 * A page cannot reach the messenger's hosts, nor set a Cookie. Its first frame tells {url, cookie, userAgent}, and
 * "open" comes back when the messenger has answered; from then on the frames pass as they are.
 */
export function carryFrames(page: WebSocket, messenger: Messenger): void {
  page.once('message', first => {
    const {url, cookie, userAgent} = JSON.parse(String(first));
    const socket = messenger.transport().wsConnect(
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
    page.on('close', () => socket.close());
    page.on('message', (data: Buffer) => {
      if (!socket.isClosed) socket.sendBinary(data);
    });
  });
}

import {DEFAULT_DISPATCH_BASE_URL, deriveDispatchWsUrl, PUBLIC_ROUTE_SERVICE_URL} from '../../src/base/server-address';
import type {DispatchSocket} from '../../src/server/dispatch-source';
import type {Delivery, ServerRequest} from './server';
import type {Exchange} from './trips';

/** The server as a phone reaches it, without a port; what goes wrong is told in the phone's words. */
export function createPhoneLine(answer: (request: ServerRequest) => Promise<Delivery | undefined>, exchange: Exchange) {
  return {
    async fetch(address: string, {method = 'GET', headers, body, signal}: RequestInit = {}): Promise<Response> {
      const path = resolvePath(new URL(address).href);
      const request = {method, path, headers: Object.fromEntries(new Headers(headers)), body: String(body ?? '')};
      const aborted = new Promise<never>((_, reject) =>
        signal?.addEventListener('abort', () => reject(new Error('Aborted'))),
      );
      const delivery = await Promise.race([answer(request), aborted]);
      if (!delivery) throw new TypeError(NO_CONNECTION);
      const {status, isCut} = delivery;
      if (!isCut) return new Response(delivery.body || null, {status});
      const start = (stream: ReadableStreamDefaultController) => {
        stream.enqueue(new TextEncoder().encode(halfOf(delivery.body)));
        aborted.catch(error => stream.error(error));
      };
      return new Response(new ReadableStream({start}), {status});
    },

    openSocket(url: string): DispatchSocket {
      if (url !== deriveDispatchWsUrl('')) throw new Error(NO_CONNECTION);
      let leave = () => {};
      const socket = {onopen: null, onmessage: null, onerror: null, onclose: null, close: () => leave()} as WebSocket;
      const drop = () => {
        socket.onerror?.(new Event('error'));
        socket.onclose?.(new Event('close') as CloseEvent);
      };
      queueMicrotask(() => {
        if (!exchange.admits()) return drop();
        socket.onopen?.(new Event('open'));
        leave = exchange.join({hear: data => socket.onmessage?.(new MessageEvent('message', {data})), drop});
      });
      return socket;
    },
  };
}

const NO_CONNECTION = 'Network request failed';

export const halfOf = (body: string): string => body.slice(0, body.length / 2);

const SERVED: [address: string, path: string][] = [
  [`${PUBLIC_ROUTE_SERVICE_URL}/`, '/osrm/'],
  [`${DEFAULT_DISPATCH_BASE_URL}/`, '/'],
];

/** All other hosts are unknown, so that nothing leaves the machine. */
function resolvePath(address: string): string {
  const served = SERVED.find(([base]) => address.startsWith(base));
  if (!served) throw new TypeError(NO_CONNECTION);
  return served[1] + address.slice(served[0].length);
}

import type {IncomingMessage, ServerResponse} from 'node:http';
import {text} from 'node:stream/consumers';
import type {WebSocket} from 'ws';
import {halfOf} from './phone-line';
import type {OwnServer} from './server';

/** Answers the page on its own port. */
export async function answerPage(
  {answer}: OwnServer,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const {method = 'GET', url: path = '/', headers, socket} = request;
  const delivery = await answer({method, path, headers, body: await text(request), address: socket.remoteAddress});
  if (!delivery) {
    socket.destroy();
    return;
  }
  response.writeHead(delivery.status, {'Content-Type': 'application/json'});
  if (delivery.isCut) response.write(halfOf(delivery.body));
  else response.end(delivery.body);
}

export function tellTrips({exchange}: OwnServer, page: WebSocket): void {
  const leave = exchange.join({hear: frame => page.send(frame), drop: () => page.terminate()});
  page.on('close', leave);
}

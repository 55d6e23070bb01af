/*
 * Starts the peers on a real port and checks which origins they serve, over HTTP and over a
 * WebSocket alike. Each case calls serve for its own host, since the allowed origin is made from
 * it, and sends the same headers both ways.
 */
import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import {expect, onTestFinished, test} from 'vitest';
import {WebSocket} from 'ws';
import {startPeers} from '.';

async function serve() {
  const peers = startPeers({evening: false});
  const server = createServer((request, response) => void peers.answer(request, response, () => response.end()));
  server.on('upgrade', peers.upgrade);
  // Port 0 lets the system choose a free one, so the cases cannot collide.
  await new Promise<void>(ready => server.listen(0, 'localhost', ready));
  onTestFinished(() => {
    peers.stop();
    server.close();
  });
  return `localhost:${(server.address() as AddressInfo).port}`;
}

test.each([
  ['the app itself', (host: string) => ({Origin: `http://${host}`}), true],
  ['a phone, which names no page', () => ({}), true],
  ['the page of another website', () => ({Origin: 'https://evil.example'}), false],
  ['a page that hides where it is from', () => ({Origin: 'null'}), false],
])('whether the peers answer: %s', async (_, headersFor, isServed) => {
  const host = await serve();
  const headers: Record<string, string> = headersFor(host);
  const {status} = await fetch(`http://${host}/peer/control/server/reset`, {method: 'POST', headers});
  expect(status).toBe(isServed ? 200 : 403);

  const socket = new WebSocket(`ws://${host}/peer/zalo/chat`, {headers});
  const isOpen = await new Promise(resolve => {
    socket.on('open', () => resolve(true));
    // A refused upgrade has its connection destroyed without an answer, which the client reports
    // as an error.
    socket.on('error', () => resolve(false));
  });
  socket.terminate();
  expect(isOpen).toBe(isServed);
});

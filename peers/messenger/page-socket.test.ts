/*
 * Feeds carryFrames broken input through a bare emitter that stands in for the page, and expects
 * the page's line to be terminated without an exception escaping. The last case needs two frames:
 * the first connects, the second goes into that socket.
 */
import {EventEmitter} from 'node:events';
import {expect, test, vi} from 'vitest';
import type {WebSocket} from 'ws';
import {createClock} from '../clock';
import {createMessenger} from './messenger';
import {carryFrames} from './page-socket';

test.each([
  ['that is no JSON', ['hello']],
  ['for a host that nobody knows', ['{"url":"wss://evil.test"}']],
  ['that is cut off', ['{"url":"wss://ws1.zalo.example","cookie":""}', '\u0001\u0002\u0000\u0001\u0000{']],
])('a frame %s breaks the line, and not the messenger', (_, frames) => {
  const page = Object.assign(new EventEmitter(), {terminate: vi.fn(), close() {}, send() {}});
  carryFrames(page as unknown as WebSocket, createMessenger(createClock()));
  for (const frame of frames) page.emit('message', Buffer.from(frame));
  expect(page.terminate).toHaveBeenCalledOnce();
});

/*
 * Drives InternalDispatchSource without a network or real waiting. The factory hands out plain
 * objects in place of sockets, the tests call the callbacks that the source has hung on them, and
 * a fake clock moves the reconnect timers. What comes out is checked through the collected
 * messages, the number of sockets made and getStatus.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {RideSourceMessage} from '../core/ride-source';
import {type DispatchSocket, InternalDispatchSource} from './dispatch-source';

type Callbacks = {[K in 'onopen' | 'onmessage' | 'onerror' | 'onclose']: ((event?: unknown) => void) | null};
/**
 * Every socket made in a test, in order, so the length also counts the attempts to connect.
 */
let sockets: (Callbacks & {close(): void})[];
let messages: RideSourceMessage[];
let source: InternalDispatchSource;

beforeEach(() => {
  vi.useFakeTimers();
  [sockets, messages] = [[], []];
  source = new InternalDispatchSource('wss://may-chu.vn/ws/trips', {
    // Zero gives the shortest delay, 0.8 of the nominal one, and makes the waits below exact.
    randomFn: () => 0,
    webSocketFactory: () => {
      const socket = {onopen: null, onmessage: null, onerror: null, onclose: null, close: vi.fn()};
      sockets.push(socket);
      return socket as DispatchSocket;
    },
  });
  source.onMessage(message => messages.push(message));
});
afterEach(() => vi.useRealTimers());

const last = () => {
  const socket = sockets.at(-1);
  // Throws so that a missing socket fails the test, where an optional call would pass over it
  // silently.
  if (!socket) throw new Error('No socket');
  return socket;
};
const tell = (frame: unknown) => last().onmessage?.({data: JSON.stringify(frame)});
const trip = {
  id: 't1',
  createdAtMs: 5,
  groupId: 'san-pelmor',
  groupName: 'Sàn',
  senderName: 'Lan',
  text: 'hn - hp 2k',
};

test('turns each trip into one message and passes over junk', async () => {
  await source.start();
  last().onopen?.();
  last().onmessage?.({data: '{"event":'});
  for (const junk of [null, {event: 'trip.closed', trip}, {event: 'trip.created'}, {event: 'trip.created', trip: {}}]) {
    tell(junk);
  }
  // Junk leaves lastEventAtMs null and the connection up.
  expect(source.getStatus()).toMatchObject({state: 'CONNECTED', lastEventAtMs: null});
  tell({event: 'trip.created', trip});
  expect(messages).toEqual([
    {
      id: 't1',
      dedupeKey: 't1|5|internal-dispatch',
      sourceKind: 'internal-dispatch',
      groupId: 'san-pelmor',
      groupName: 'Sàn',
      senderId: 'dispatch_Lan',
      senderName: 'Lan',
      text: 'hn - hp 2k',
      receivedAtMs: Date.now(),
      sentAtMs: 5,
      canDirectReply: true,
    },
  ]);
});

test('comes back later after each failure, and soon again after an open socket', async () => {
  await source.start();
  // 2000 ms doubles each time and is multiplied by 0.8, giving 1600, 3200, 6400 and 12,800. The
  // fifth would be 32,000, is capped at 30,000 and so becomes 24,000, as does the sixth.
  for (const delayMs of [1600, 3200, 6400, 12_800, 24_000, 24_000]) {
    const count = sockets.length;
    last().onerror?.();
    last().onclose?.(); // One reconnect, not two.
    await vi.advanceTimersByTimeAsync(delayMs - 1);
    expect([sockets.length, source.getStatus().state]).toEqual([count, 'RECONNECTING']);
    await vi.advanceTimersByTimeAsync(1);
    expect([sockets.length, source.getStatus().state]).toEqual([count + 1, 'CONNECTING']);
  }
  last().onopen?.();
  last().onclose?.();
  await vi.advanceTimersByTimeAsync(1600);
  // One socket from start, six from the loop and one after the close: eight sockets, seven
  // reconnects.
  expect(sockets).toHaveLength(8);
  expect(source.getStatus().reconnectCount).toBe(7);
});

test('hears nothing more of a socket that it left', async () => {
  await source.start();
  // A copy keeps the callbacks, which the second start removes from the socket itself; calling
  // them later imitates events that arrive late.
  const old = {...last()};
  await source.start();
  expect(sockets[0]).toMatchObject({onopen: null, onmessage: null, onerror: null, onclose: null});
  expect(sockets[0]?.close).toHaveBeenCalledOnce();
  last().onopen?.();
  old.onclose?.();
  old.onerror?.();
  old.onmessage?.({data: JSON.stringify({event: 'trip.created', trip})});
  expect([source.getStatus().state, messages]).toEqual(['CONNECTED', []]);

  last().onclose?.();
  await source.stop();
  // Longer than the longest delay, so a timer that outlived stop would have made a third socket.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([source.getStatus().state, sockets.length]).toEqual(['IDLE', 2]);
});

test('tries again where no socket can be made', async () => {
  const webSocketFactory = vi.fn(() => {
    throw new Error('no network');
  });
  // Nearly 1 gives the longest first delay: 2000 times almost 1.2 rounds to 2400.
  const broken = new InternalDispatchSource('wss://may-chu.vn/ws/trips', {webSocketFactory, randomFn: () => 0.999999});
  await broken.start();
  await vi.advanceTimersByTimeAsync(2400);
  expect(webSocketFactory).toHaveBeenCalledTimes(2);
  await broken.stop();
});

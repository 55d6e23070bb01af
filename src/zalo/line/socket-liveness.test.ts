/*
 * Lets fake time run from 0 and compares the pings and deaths of a monitor with the moments they
 * are due. Its timer and `Date.now` follow the same fake clock, except where `setSystemTime` moves
 * the date alone.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {ZaloSocketLivenessMonitor, type ZaloSocketLivenessOptions} from './socket-liveness';

beforeEach(() => void vi.useFakeTimers({now: 0}));
afterEach(() => void vi.useRealTimers());

/** Runs a monitor and writes down what it does, each with its time. */
function watch(options?: ZaloSocketLivenessOptions) {
  const monitor = new ZaloSocketLivenessMonitor(options);
  const events: string[] = [];
  monitor.start({
    onSendPing: () => events.push(`${Date.now()} ping`),
    onDeadSocket: reason => events.push(`${Date.now()} ${reason}`),
  });
  return {monitor, events};
}

test('a silent socket is pinged twice and then dead, once', () => {
  const {monitor, events} = watch();
  vi.advanceTimersByTime(300_000);
  // At 75,000 the second ping is missed as well, but the silence is judged first and gives the
  // reason.
  expect(events).toEqual(['25000 ping', '50000 ping', '75000 SOCKET_SILENT_TIMEOUT_75000MS']);
  expect(monitor.getStats()).toMatchObject({running: false, missedPings: 0});
});

test('a socket that spoke shortly before is dead by its missed pings', () => {
  const {monitor, events} = watch();
  vi.advanceTimersByTime(20_000);
  monitor.recordActivity();
  vi.advanceTimersByTime(300_000);
  // The silence at 75,000 is only 55,000, below the default 65,000, so the second missed ping
  // decides.
  expect(events).toEqual(['25000 ping', '50000 ping', '75000 MISSED_PINGS_2']);
});

test('a dead socket is found in time though the clock was set back', () => {
  const {monitor, events} = watch();
  vi.setSystemTime(3_600_000);
  // The last frame will lie in the future, so the silence stays negative and only the missed pings
  // can tell.
  monitor.recordActivity();
  vi.setSystemTime(0);
  vi.advanceTimersByTime(75_000);
  expect(events).toEqual(['25000 ping', '50000 ping', '75000 MISSED_PINGS_2']);
});

test('any frame after a ping answers it', () => {
  const {monitor, events} = watch();
  for (let i = 0; i < 10; i++) {
    vi.advanceTimersByTime(26_000);
    monitor.recordActivity(i % 2 === 0);
  }
  expect(events).toHaveLength(10);
  // Pongs are the frames of even `i`, the last at 9 * 26,000 = 234,000.
  expect(monitor.getStats()).toMatchObject({running: true, lastFrameAtMs: 260_000, lastPongMs: 234_000});
});

test('a probe starts the interval anew and is never counted as missed', () => {
  const {monitor, events} = watch({maxMissedPings: 1});
  vi.advanceTimersByTime(20_000);
  monitor.recordPingSent();
  vi.advanceTimersByTime(50_000);
  // The probe moves the next tick from 25,000 to 45,000. Were it counted as missed, the socket
  // would be dead there already, since one miss is enough.
  expect(events).toEqual(['45000 ping', '70000 SOCKET_SILENT_TIMEOUT_70000MS']);
});

// An interval of 10 is raised to 50, and the silence to at least twice the interval. A new
// interval of 5000 allows 13,000, which the tick at 15,000 is the first to exceed.
test.each([
  [{pingIntervalMs: 10, deadSocketTimeoutMs: 0}, undefined, ['50 ping', '100 SOCKET_SILENT_TIMEOUT_100MS']],
  [{pingIntervalMs: 40_000, deadSocketTimeoutMs: 1}, undefined, ['40000 ping', '80000 SOCKET_SILENT_TIMEOUT_80000MS']],
  [{}, 5000, ['5000 ping', '10000 ping', '15000 SOCKET_SILENT_TIMEOUT_15000MS']],
])('the silence allowed fits the interval: %j, then %s', (options, newInterval, expected) => {
  const {monitor, events} = watch(options);
  if (newInterval) monitor.updateIntervals(newInterval);
  vi.advanceTimersByTime(300_000);
  expect(events).toEqual(expected);
});

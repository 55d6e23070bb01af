/*
 * Drives the guard through closes, failures and reconnects and checks its verdicts, waits and
 * telemetry. Fake timers replace `setTimeout` and `Date`, so a long wait passes at once and the
 * uptime follows the same clock. Where exact waits matter, `randomFn` is fixed; elsewhere the
 * clock moves on by 60,000 ms, the longest default wait.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {NORMAL_CLOSE_REASON, ZaloConnectionGuard} from './connection-guard';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The order of the checks decides: the normal reason counts only with code 1000, and an expired
// wording outranks a rotate code such as 1006. At most one character may stand between "invalid"
// and "session".
test.each([
  [1000, NORMAL_CLOSE_REASON, 'NORMAL'],
  [1000, '', 'RETRY'],
  [3000, NORMAL_CLOSE_REASON, 'DUPLICATE'],
  [4401, '', 'QR_EXPIRED'],
  [1006, 'Token EXPIRED', 'QR_EXPIRED'],
  [4000, 'invalid_session', 'QR_EXPIRED'],
  [4000, 'invalid old session', 'RETRY'],
  [1006, '', 'ROTATE'],
  [4000, '', 'RETRY'],
])('a close with %i and %j means %s', (code, reason, meaning) => {
  expect(new ZaloConnectionGuard().classifyClose(code, reason)).toBe(meaning);
});

// An expiry code or wording wins over the status, even over 200. "reunauthorized" has no word
// boundary before "unauthorized", so it expires nothing.
test.each([
  [200, 0, '', 'OK'],
  [200, -11, '', 'QR_EXPIRED'],
  [200, 5, 'Login _-expired', 'QR_EXPIRED'],
  [500, 5, 'PHIEN dang  nhaphết hạn', 'QR_EXPIRED'],
  [200, 5, 'reunauthorized', 'OTHER'],
  [429, undefined, '', 'TRANSIENT'],
  [404, undefined, '', 'OTHER'],
])('status %i with code %s and %j means %s', (status, errorCode, message, meaning) => {
  expect(new ZaloConnectionGuard().classifyHttpError(status, errorCode, message)).toBe(meaning);
});

test('the codes that the messenger sends replace those it sent before, not the built-in ones', () => {
  const guard = new ZaloConnectionGuard();
  // The empty list changes nothing, so 4002 from the second stays.
  for (const codes of [[4000], [4002], []]) guard.updateRotateErrorCodes(codes);
  expect([3001, 4002, 4000].map(code => guard.classifyClose(code))).toEqual(['ROTATE', 'ROTATE', 'RETRY']);
});

test('each attempt waits twice as long, up to a minute, until one is proven', () => {
  const guard = new ZaloConnectionGuard({randomFn: () => 0});
  const fail = () => guard.scheduleReconnect(() => {}).delayMs;
  // With a random part of 0, three quarters of each wait remain: 1000 gives 750, and 64,000 is
  // first cut to 60,000 and gives 45,000.
  expect(Array.from({length: 8}, fail)).toEqual([750, 1500, 3000, 6000, 12_000, 24_000, 45_000, 45_000]);
  guard.markConnected('wss://ws1', {isProven: false});
  expect(fail()).toBe(45_000);
  for (const prove of [() => guard.restartBackoff(), () => guard.markConnected('wss://ws1')]) {
    prove();
    expect([fail(), fail()]).toEqual([750, 1500]);
  }
  expect(new ZaloConnectionGuard({randomFn: () => 0.999_999}).computeNextDelayMs(20)).toBe(60_000);
});

test('only the last reconnect asked for runs, and none after the end of the session', () => {
  const guard = new ZaloConnectionGuard();
  const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()];
  guard.scheduleReconnect(first);
  guard.scheduleReconnect(second);
  vi.advanceTimersByTime(60_000);
  guard.scheduleReconnect(third);
  guard.markQrExpired('over');
  vi.advanceTimersByTime(60_000);
  // The second cancels the first, the expired session the third; all three still count in
  // `reconnectCount`.
  expect([first, second, third].map(run => run.mock.calls.length)).toEqual([0, 1, 0]);
  expect(guard.getTelemetry()).toMatchObject({state: 'QR_EXPIRED', lastError: 'over', reconnectCount: 3});
});

test('a listener that ends the connection on hearing of a reconnect is obeyed', () => {
  const guard = new ZaloConnectionGuard();
  // Runs inside `scheduleReconnect` once the timer is set, so `markDisconnected` finds it and
  // clears it.
  guard.onStateChange(({state}) => state === 'RECONNECTING' && guard.markDisconnected());
  guard.scheduleReconnect(() => expect.fail('connected again'));
  vi.advanceTimersByTime(60_000);
  expect(guard.hasPendingReconnect()).toBe(false);
});

test('without attempts left the guard gives up', () => {
  const guard = new ZaloConnectionGuard({maxAttempts: 1});
  guard.scheduleReconnect(() => {});
  expect(guard.scheduleReconnect(() => {}, 'no network')).toEqual({scheduled: false, delayMs: 0, attempt: 1});
  expect(guard.getTelemetry()).toMatchObject({state: 'ERROR', lastError: 'no network'});
});

test('listeners see each state, and the uptime of a connection only', () => {
  const guard = new ZaloConnectionGuard();
  const seen: string[] = [];
  const remove = guard.onStateChange(({state, uptimeSec}) => void seen.push(`${state} ${uptimeSec}`));
  guard.markConnecting('wss://ws1');
  guard.markConnected('wss://ws1');
  vi.advanceTimersByTime(2900);
  guard.emitState();
  guard.scheduleReconnect(() => {});
  guard.markConnecting('wss://ws2');
  remove();
  guard.markError();
  // 2900 ms are floored to 2 seconds. The second socket is RECONNECTING because a reconnect was
  // counted before it.
  expect(seen).toEqual(['CONNECTING 0', 'CONNECTED 0', 'CONNECTED 2', 'RECONNECTING 0', 'RECONNECTING 0']);
});

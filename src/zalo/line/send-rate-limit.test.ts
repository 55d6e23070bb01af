/*
 * Moves a clock by hand and checks when the next send is allowed and how long it has to wait.
 * `canSendNow` counts nothing, so the tests call `recordSent` for each send that should count.
 */
import {expect, test} from 'vitest';
import {ReplyRateLimitGuard} from './send-rate-limit';

function setUp(minIntervalMs: number, maxPerMinute: number) {
  const clock = {now: 1_741_000_000_000};
  const guard = new ReplyRateLimitGuard({
    minIntervalMs,
    maxPerMinute,
    jitterRangeMs: [250, 900],
    // Halfway between 250 and 900 gives a jitter of 575.
    randomFn: () => 0.5,
    nowFn: () => clock.now,
  });
  return {clock, guard};
}

test('two sends keep their distance', () => {
  const {clock, guard} = setUp(1500, 12);
  expect(guard.canSendNow()).toEqual({allowed: true, waitMs: 0, jitterMs: 575});
  guard.recordSent();
  clock.now += 1499;
  expect(guard.canSendNow()).toMatchObject({allowed: false, waitMs: 1});
  clock.now += 1;
  guard.setJitterRangeMs([0, 0]);
  expect(guard.canSendNow()).toEqual({allowed: true, waitMs: 0, jitterMs: 0});
});

test('so many go out in any minute, and one taken back makes room', () => {
  const {clock, guard} = setUp(0, 3);
  guard.recordSent();
  clock.now += 20_000;
  const token = guard.recordSent();
  guard.recordSent();
  // The oldest of the three sends is 20,000 ms old, so it blocks for 40,000 more.
  expect(guard.canSendNow()).toMatchObject({allowed: false, waitMs: 40_000});
  guard.rollbackSent(token);
  expect(guard.canSendNow().allowed).toBe(true);
  guard.recordSent();
  clock.now += 40_000;
  expect(guard.canSendNow().allowed).toBe(true);
  guard.recordSent();
  expect(guard.canSendNow()).toMatchObject({allowed: false, waitMs: 20_000});
});

test('nobody waits an hour because the clock was set back', () => {
  const {clock, guard} = setUp(1500, 1);
  guard.recordSent();
  // The recorded send now lies an hour ahead; a plain subtraction would ask for a wait of
  // 3,660,000 ms.
  clock.now -= 3_600_000;
  expect(guard.canSendNow().allowed).toBe(true);
});

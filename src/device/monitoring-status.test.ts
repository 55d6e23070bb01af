/*
 * Plays a phone and its pipeline to check the switching of the monitoring. The phone's status can
 * change silently or be reported, which are the two ways in which the controller may learn of it.
 * Time is simulated, so the later looks at the phone happen when a test moves the clock.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {MonitoringStatusController} from './monitoring-status';
import type {RideListenerStatus} from './ride-listener-module';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The phone's status as it is, and a pipeline whose start reaches the phone after a while. */
function play(startsAfterMs = 0) {
  // Changes put a new object in its place, and readers get copies, so the controller cannot see a
  // change before it asks or is told.
  let status: RideListenerStatus = {
    permissionGranted: true,
    listenerConnected: true,
    foregroundServiceRunning: false,
    batteryOptimizationIgnored: true,
    oemFamily: 'generic',
    droppedEvents: 0,
  };
  // Holds the one listener of the controller; undefined shows that it has let go of the phone.
  let report: ((status: RideListenerStatus) => void) | undefined;
  const change = (changed: Partial<RideListenerStatus>) => {
    status = {...status, ...changed};
  };
  const adapter = {
    getStatus: () => ({...status}),
    addStatusListener: (listener: typeof report) => {
      report = listener;
      return () => {
        report = undefined;
      };
    },
  };
  const pipeline = {
    start: vi.fn(async () => {
      // The promise is fulfilled at once in either case. With a delay the service runs only later,
      // and nothing reports it.
      if (startsAfterMs) setTimeout(change, startsAfterMs, {foregroundServiceRunning: true});
      else change({foregroundServiceRunning: true});
    }),
    stop: vi.fn(async () => change({foregroundServiceRunning: false})),
  };
  const monitoring = new MonitoringStatusController(adapter, pipeline);
  return {monitoring, pipeline, change, report: () => report?.({...status}), isReported: () => report !== undefined};
}

test('two quick taps switch once', async () => {
  const {monitoring, pipeline} = play();
  // Both calls are made before either is awaited, so the second meets a switch under way.
  const [first, second] = await Promise.all([monitoring.toggleWithResult(), monitoring.toggleWithResult()]);
  expect(first).toMatchObject({turningOn: true, ok: true, state: {isMonitoring: true}});
  expect(second).toEqual(first);
  expect(pipeline.start).toHaveBeenCalledTimes(1);

  expect(await monitoring.toggleWithResult()).toMatchObject({turningOn: false, ok: true});
  expect(pipeline.stop).toHaveBeenCalledTimes(1);
});

test('a service that starts late and silently is noticed', async () => {
  const {monitoring} = play(150);
  const seen = vi.fn();
  monitoring.subscribe(seen);
  // Not ok, though nothing failed: right after the start the phone still says that the service is
  // off.
  expect(await monitoring.toggleWithResult()).toMatchObject({turningOn: true, ok: false});
  // The look at 60 ms comes before the service runs at 150 ms, so the one at 200 ms is the first
  // to find it.
  vi.advanceTimersByTime(199);
  expect(seen).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(seen).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({isMonitoring: true}));
});

test('a pipeline that fails to start is a result, and the next tap tries again', async () => {
  const {monitoring, pipeline} = play();
  const error = new Error('no permission');
  pipeline.start.mockRejectedValueOnce(error);
  expect(await monitoring.toggleWithResult()).toMatchObject({turningOn: true, ok: false, error});
  // The failed start left the service off, so the tap again means on.
  expect(await monitoring.toggleWithResult()).toMatchObject({turningOn: true, ok: true});
});

test('monitoring is switched on where it is off, and left alone where it is on', async () => {
  const {monitoring, pipeline, change} = play();
  pipeline.start.mockRejectedValueOnce(new Error('no permission'));
  expect((await monitoring.ensureStarted()).isMonitoring).toBe(false);
  change({foregroundServiceRunning: true}); // Not told to the controller.
  expect((await monitoring.ensureStarted()).isMonitoring).toBe(true);
  // The one call is the failed start; the second request found the service running and left it
  // alone.
  expect(pipeline.start).toHaveBeenCalledTimes(1);
});

test('listeners hear of changes, until the last of them is gone', async () => {
  const {monitoring, change, report, isReported} = play();
  const seen = vi.fn();
  // The same function subscribed twice counts as two listeners, each with its own remover.
  const removers = [monitoring.subscribe(seen), monitoring.subscribe(seen)];
  report();
  // A report that changes nothing is passed on to nobody.
  expect(seen).not.toHaveBeenCalled();
  change({droppedEvents: 1});
  report();
  expect(seen).toHaveBeenCalledTimes(2);

  removers[0]?.();
  // A remover used again must not take the other subscription with it, which the third call below
  // proves.
  removers[0]?.();
  change({droppedEvents: 2});
  report();
  expect(seen).toHaveBeenCalledTimes(3);

  // Leaves timers behind for the later looks at the phone, so the next removal has something to
  // clear.
  await monitoring.toggle();
  removers[1]?.();
  expect([isReported(), vi.getTimerCount()]).toEqual([false, 0]);
  change({droppedEvents: 3});
  monitoring.subscribe(seen);
  // The change to 3 happened while nobody listened and was not reported; subscribing anew reads
  // it.
  expect([isReported(), monitoring.getSnapshot().status.droppedEvents]).toEqual([true, 3]);
});

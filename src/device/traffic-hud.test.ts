/*
 * Checks the adapter against hand-made modules that each have just the operations a test needs. A
 * test usually passes its module to `createTrafficHudAdapter`; the functions that work without an
 * adapter look in `nativeModules` instead, so their tests put one there. Events run through an
 * `EventEmitter` that plays the phone's side. The expectations pin down the fallback answers,
 * which failures reach the caller, and how payloads are cleaned on their way to a handler.
 */
import {EventEmitter} from 'node:events';
import {afterEach, expect, test, vi} from 'vitest';
import {nativeModules} from '../../web/native-modules';
import {createTrafficHudAdapter, getOfflineDatabaseCountAsync, updateHudRideQueue} from './traffic-hud';
import type {HudRideQueueEntry, TrafficHudModule, TrafficHudStatus} from './traffic-hud-module';

// The functions without an adapter look the module up at each call, so one left behind would
// answer in the next test.
afterEach(() => {
  delete nativeModules.QuillbernTrafficHud;
});

/**
 * Gives back a function that throws when it is called, so it can stand in for an operation of the
 * module.
 */
const throwing = (message: string) => () => {
  throw new Error(message);
};

test.each([
  ['no module', null],
  ['a module without any operation', {}],
])('with %s every operation has an answer', async (_, native) => {
  // `available` is a plain value and can't be called like the rest. The operations all get 21 and
  // 105, which pass for a place where one is wanted; `updateHudRideQueue` gets 21 as its list,
  // fails to take it apart and answers false.
  const {available, ...operations} = createTrafficHudAdapter(native);
  expect(available).toBe(Boolean(native));
  const answers = Object.entries(operations).map(async ([name, operation]) => [
    name,
    await (operation as (...args: unknown[]) => unknown)(21, 105),
  ]);
  // Awaiting each answer puts the promised ones and the immediate ones on the same footing.
  const {getStatus, ...rest} = Object.fromEntries(await Promise.all(answers));
  expect(getStatus).toMatchObject({
    internetAvailable: true,
    locationServiceEnabled: false,
    lastLat: 21.0285,
    lastLng: 105.8542,
    hasRealFix: false,
  });
  // These three have answers of their own. For the others the name tells what to expect: a remover
  // that can be called, an empty list, a count of 0, or false.
  const {isInternetAvailable, getSystemWindowInsets, getCurrentLocationOnce, ...others} = rest;
  expect([isInternetAvailable, getSystemWindowInsets]).toEqual([true, null]);
  expect(getCurrentLocationOnce).toEqual({ok: false, error: 'NATIVE_UNAVAILABLE'});
  for (const [name, answer] of Object.entries(others)) {
    if (name.endsWith('Listener')) expect(answer, name).not.toThrow();
    else if (name.startsWith('getOfflineZones')) expect(answer, name).toEqual([]);
    else expect(answer, name).toBe(name.startsWith('getOfflineDatabaseCount') ? 0 : false);
  }
});

test('what the module does not tell is filled in, and the rest kept', () => {
  // One value out of range, one of the wrong type and one that the types don't know; the other
  // fields are absent.
  const status = {gpsRunning: true, tripDistanceM: -5, powerSaverMode: 1, altitudeM: 12};
  const adapter = createTrafficHudAdapter({getStatus: () => status as unknown as TrafficHudStatus});
  // -5 becomes 0, 1 becomes true, and the unknown field stays. `locationServiceEnabled` is true
  // here because a status came without it; with no status at all it is false.
  expect(adapter.getStatus()).toEqual({
    gpsRunning: true,
    altitudeM: 12,
    powerSaverMode: true,
    locationServiceEnabled: true,
    internetAvailable: true,
    tripDistanceM: 0,
    maxSpeedKmh: 0,
    tripStartMs: 0,
  });
});

test('a failure reaches those who start something, and nobody else', () => {
  // The same failure stands behind every operation, so what differs below is the adapter's own
  // handling.
  const broken = throwing('no window');
  const adapter = createTrafficHudAdapter({
    showHud: broken,
    startGps: broken,
    setThemeLight: broken,
    isInternetAvailable: broken,
    updateHudRideQueue: broken,
    addListener: broken,
  });
  expect(adapter.showHud).toThrow('no window');
  expect(adapter.startGps).toThrow('no window');
  // Listening for fixes passes the failure on, unlike listening for the app to be opened, further
  // down.
  expect(() => adapter.addGpsListener(() => {})).toThrow('no window');
  expect([adapter.setThemeLight(true), adapter.isInternetAvailable(), adapter.updateHudRideQueue([])]).toEqual([
    false,
    true,
    false,
  ]);
  // The listener could not be added, yet the caller still gets a remover, and calling it does
  // nothing.
  expect(adapter.addHudOpenAppListener(() => {})).not.toThrow();
});

test.each([
  [4.6, 5],
  [-3, 0],
  [NaN, 0],
])('a tolerance of %s km/h is sent as %s', (tolerance, sent) => {
  // It returns true as a working module would; only the argument it gets matters here.
  const setOverspeedTolerance = vi.fn(() => true);
  createTrafficHudAdapter({setOverspeedTolerance}).setOverspeedTolerance(tolerance);
  expect(setOverspeedTolerance).toHaveBeenCalledExactlyOnceWith(sent);
});

test('a display without a queue shows the first offer', () => {
  const offer = (rideId: string): HudRideQueueEntry => ({
    rideId,
    summary: `Nội Bài → Cầu Giấy • ${rideId}`,
    isFreeFee: false,
    routeLabel: 'Nội Bài → Cầu Giấy',
    groupName: 'Xe ghép Hà Nội',
    urgent: false,
    receivedAtMs: 0,
  });
  const updateHudRide = vi.fn(() => true);
  // This module can show a single offer only, so the queue has to be cut down to its first entry.
  nativeModules.QuillbernTrafficHud = {updateHudRide};
  expect([updateHudRideQueue([offer('r1'), offer('r2')]), updateHudRideQueue([])]).toEqual([true, true]);
  // The empty queue sends null twice, which clears the display.
  expect(updateHudRide.mock.calls).toEqual([
    ['r1', 'Nội Bài → Cầu Giấy • r1'],
    [null, null],
  ]);

  // With both operations present the queue is preferred, and it gets the whole list as JSON, in
  // order.
  const queue = vi.fn((_json: string) => true);
  nativeModules.QuillbernTrafficHud = {updateHudRide, updateHudRideQueue: queue};
  updateHudRideQueue([offer('r1'), offer('r2')]);
  expect(JSON.parse(queue.mock.calls[0]?.[0] ?? '')).toEqual([offer('r1'), offer('r2')]);
});

// Left is what the module answers, right what the app is told. A NaN accuracy and an unknown field
// are dropped, but a missing `lng` spoils the whole position. An empty error text gives way to the
// general one.
test.each<[unknown, object]>([
  [
    {ok: true, lat: 10.8, lng: 106.6, accuracyM: NaN, speedKmh: 4, more: 1},
    {ok: true, lat: 10.8, lng: 106.6, speedKmh: 4},
  ],
  [
    {ok: true, lat: 10.8},
    {ok: false, error: 'LOCATION_UNAVAILABLE'},
  ],
  [
    {ok: false, error: 'LOCATION_PERMISSION_DENIED'},
    {ok: false, error: 'LOCATION_PERMISSION_DENIED'},
  ],
  [
    {ok: false, error: ''},
    {ok: false, error: 'LOCATION_UNAVAILABLE'},
  ],
  [null, {ok: false, error: 'LOCATION_UNAVAILABLE'}],
  [new Error('GPS_OFF'), {ok: false, error: 'GPS_OFF'}],
])('a position of %j is told as %j', async (answer, result) => {
  const getCurrentLocationOnce = async () => {
    // Inside an async function this becomes a rejected promise, which has to come out as a result
    // with the error's message.
    if (answer instanceof Error) throw answer;
    return answer as {ok: boolean};
  };
  expect(await createTrafficHudAdapter({getCurrentLocationOnce}).getCurrentLocationOnce()).toEqual(result);
});

/** A module whose events the test sends. */
function playEvents(module: Partial<TrafficHudModule> = {}) {
  const events = new EventEmitter();
  const adapter = createTrafficHudAdapter({
    // Works like the module's own `addListener`: it hands back an object whose `remove` takes off
    // exactly this listener.
    addListener: (event, callback) => {
      const listener = callback as (payload: unknown) => void;
      events.on(event, listener);
      return {remove: () => events.off(event, listener)};
    },
    ...module,
  });
  return {adapter, events};
}

test('the map shows the car as it drove last, also on a phone whose map takes no bearing', () => {
  const updateMapState = vi.fn<(...state: unknown[]) => boolean>(() => true);
  const {adapter, events} = playEvents({updateMapState});
  // No fix has come in yet, so this call sends a bearing of 0.
  adapter.updateMapState(21, 105, 40, []);
  // The handler draws the map itself. That gives 90 only if the bearing is stored before the
  // handler runs.
  const seen = vi.fn(() => adapter.updateMapState(21, 105, 40, []));
  adapter.addGpsListener(seen);
  events.emit('onGpsUpdate', {lat: 21, lng: 105, speedKmh: 40, bearingDeg: 90, tripDistanceM: 12, maxSpeedKmh: -1});
  // NaN is no bearing, so the 90 from the fix before stays in force.
  events.emit('onGpsUpdate', {lat: 21, lng: 105, speedKmh: 40, bearingDeg: NaN});
  // A bearing that the caller gives wins over the remembered one.
  adapter.updateMapState(21, 105, 40, [], 180);
  expect(updateMapState.mock.calls.map(([, , , bearing]) => bearing)).toEqual([0, 90, 90, 180]);
  expect(seen.mock.calls[0]).toEqual([
    {lat: 21, lng: 105, speedKmh: 40, bearingDeg: 90, tripDistanceM: 12, maxSpeedKmh: 0, tripStartMs: 0},
  ]);

  // Now the map takes four arguments only. The first try with five throws, and the adapter has to
  // call again without the bearing.
  updateMapState.mockImplementation((...state) => state.length === 4 || throwing('wrong number of arguments')());
  expect(adapter.updateMapState(21, 105, 40, [])).toBe(true);
  expect(updateMapState).toHaveBeenLastCalledWith(21, 105, 40, '[]');
});

test('the display sends back only what can be acted on', () => {
  const {adapter, events} = playEvents();
  const heard: unknown[] = [];
  const note = (name: string) => (payload: unknown) => heard.push([name, payload]);
  const removers = [
    adapter.addHudAcceptListener(note('accept')),
    adapter.addHudDismissListener(note('dismiss')),
    adapter.addHudOpenAppListener(note('open')),
    adapter.addNetworkStatusListener(note('online')),
  ];
  // Sends the same offer through all three buttons, to show how differently they treat its id.
  const touch = (rideId?: string) => {
    for (const event of ['onHudAcceptRide', 'onHudDismissRide', 'onHudOpenApp']) events.emit(event, {rideId});
  };
  // Accept and dismiss pass the id on with its spaces; opening the app trims it.
  touch(' r1 ');
  // An empty or missing id silences accept and dismiss, while opening the app is still told, with
  // null.
  touch('');
  touch();
  events.emit('onHudOpenApp', undefined);
  // Not a boolean, so it is dropped and not taken for true.
  events.emit('onNetworkStatusChanged', {online: 'yes'});
  events.emit('onNetworkStatusChanged', {online: false});
  // After this "r2" must reach nobody.
  for (const remove of removers) remove();
  touch('r2');
  expect(heard).toEqual([
    ['accept', ' r1 '],
    ['dismiss', ' r1 '],
    ['open', 'r1'],
    ['open', null],
    ['open', null],
    ['open', null],
    ['online', false],
  ]);
});

test('the radius of the direct query is in metres; the module that is there now serves those without an adapter', async () => {
  const getOfflineZonesNearJson = vi.fn(() => '[]');
  const adapter = createTrafficHudAdapter({getOfflineZonesNearJson});
  // The same 15 goes to the module as 15 here, but as 15,000 from the promised query below.
  adapter.getOfflineZonesNear(21, 105, 15);
  await adapter.getOfflineZonesNearAsync(21, 105, 15);
  expect(getOfflineZonesNearJson.mock.calls).toEqual([
    [21, 105, 15, 120],
    [21, 105, 15_000, 120],
  ]);

  expect(await getOfflineDatabaseCountAsync()).toBe(0);
  // The module appears after the first call, and the next call finds it because the lookup is
  // repeated.
  nativeModules.QuillbernTrafficHud = {getOfflineDatabaseCount: () => 6391};
  expect(await getOfflineDatabaseCountAsync()).toBe(6391);
});

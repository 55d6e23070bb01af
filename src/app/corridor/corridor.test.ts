/*
 * Drives the live corridor from setting out to arrival, with a stubbed fetch as the road server
 * and a test phone that reports positions. The tests cover how a road is found or remembered, what
 * a stop or an ended app does to a running search, when automatic accepting is held back because
 * the car's position is unknown, and who keeps GPS running afterwards. Nearly every test goes
 * through startDriving, which grants the location permission and replaces fetch. Time is fake, so
 * a search or a GPS reading moves on only when a test advances the timers.
 */
import {beforeEach, expect, test, vi} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {buildRouteCorridor} from '../../core/geo/build-route-corridor';
import type {LiveCorridorActivation} from '../../model/corridor/activation';
import {resetCorridorCircuitBreakerForTests} from '../../server/circuit-breaker';
import {startTestApp} from '../testing/start-test-app';
import type {TestMemory} from '../testing/test-phone';

const [hanoi, haiDuong, haiPhong] = [
  {lat: 21.029, lng: 105.854},
  {lat: 20.94, lng: 106.315},
  {lat: 20.845, lng: 106.688},
];
/**
 * The second point bends the road away from the straight line between the cities, and also serves
 * as a second spot for a pin.
 */
const polyline = [hanoi, {lat: 20.921, lng: 106.192}, haiDuong, haiPhong];
const answer = {ok: true, source: 'osrm-server', polyline, totalKm: 104, durationMin: 150, viaSummary: 'Theo QL.5'};

const wanted: LiveCorridorActivation = {
  originName: 'Hà Nội',
  destName: 'Hải Phòng',
  origin: hanoi,
  dest: haiPhong,
  maxCorridorWidthKm: 5,
  maxBacktrackKm: 0.5,
  skipPassedModes: ['highway'],
  maxDetourKm: 10,
  detourCheckMode: 'auto',
  autoAccept: true,
};
const pin = {name: 'Ngã 3 Ông Tượng', contextName: 'Ghim theo GPS', kind: 'custom', ...haiDuong};

// The breaker's state outlives a single app, so failed requests of one test could otherwise change
// how the next one reaches the server.
beforeEach(resetCorridorCircuitBreakerForTests);

/** With a server that finds the road, unless told otherwise. */
function startDriving({memory, fetch = async () => Response.json(answer)}: {memory?: TestMemory; fetch?: Fetch} = {}) {
  const t = startTestApp({memory, prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION')});
  vi.stubGlobal('fetch', fetch);
  const activate = async (change: Partial<LiveCorridorActivation> = {}) => {
    // Not awaited yet: the search may depend on timers, which move only with the advance below.
    // Ten seconds also leave room for a slow server to be given up.
    const isOn = t.app.corridor.handleActivateLiveCorridor({...wanted, ...change});
    await vi.advanceTimersByTimeAsync(10_000);
    return isOn;
  };
  const road = () => t.app.saved.getState().liveCorridor;
  return {...t, activate, road, lastToast: () => t.phone.toasts.at(-1)};
}
type Fetch = (address: string, request?: RequestInit) => Promise<Response>;

const answerAfter =
  (ms: number): Fetch =>
  (_, request) =>
    new Promise((resolve, reject) => {
      setTimeout(resolve, ms, Response.json(answer));
      // Like the real fetch, it rejects when the caller aborts, so a time limit in the app takes
      // effect here.
      request?.signal?.addEventListener('abort', () => reject(new Error('Aborted')));
    });
const refuse: Fetch = () => Promise.reject(new TypeError('Network request failed'));
/**
 * Only the corridor address gets the given body. Other addresses fail, so no second road service
 * can hide a bad answer.
 */
const ownRoad = (body: unknown) => async (address: string) =>
  address.includes('/api/routing/corridor') ? Response.json(body) : refuse(address);

test('the driver sets out: a second tap starts nothing, and the bar counts from the first kilometre', async () => {
  const {app, phone, activate, road, lastToast} = startDriving();
  // Both calls begin before either has finished. The second finds the first under way and returns
  // false, so its price of 1 never reaches the stored road.
  const [isOn, isSecondOn] = await Promise.all([activate({minPriceVnd: 250_000}), activate({minPriceVnd: 1})]);
  expect([isOn, isSecondOn]).toEqual([true, false]);
  expect(road()).toMatchObject({minPriceVnd: 250_000, corridor: {source: 'osrm-server', totalKm: 104}});
  expect(lastToast()?.text).toMatch(
    /^✓ Đã bật chạy tuyến Hà Nội → Hải Phòng \(đường thực tế · 104 km · Theo QL\.5 · \d+ điểm đường\/làng\)\.$/,
  );
  expect(phone.toasts).toHaveLength(1);
  expect(app.corridor.state.getState()).toEqual({
    liveCorridorBusy: false,
    currentGpsPosition: null,
    liveCorridorProgress: {traveledKm: 0, remainingKm: 104, totalKm: 104},
    drivenRoad: null,
  });

  phone.drives({...haiDuong, speedKmh: 60});
  await vi.advanceTimersByTimeAsync(3500);
  const seen = app.corridor.state.getState();
  expect(seen.currentGpsPosition).toEqual(haiDuong);
  // Hải Dương lies about 58 km along this road of 104 km.
  expect(seen.liveCorridorProgress?.traveledKm).toBeCloseTo(58, 0);
  phone.drives({speedKmh: 0});
  await vi.advanceTimersByTimeAsync(10_000);
  // The very same object, not just an equal one: a standing car must not cause the state to be set
  // again.
  expect(app.corridor.state.getState()).toBe(seen);

  app.corridor.handleDeactivateLiveCorridor();
  expect(app.corridor.state.getState().liveCorridorProgress).toBeNull();
});

test.each<[what: string, fetch: Fetch, source: string]>([
  ['its answer too late', answerAfter(6000), 'ngoại tuyến'],
  ['half an answer', ownRoad({ok: true, polyline: [hanoi]}), 'ngoại tuyến'],
  ['junk', ownRoad('đang bảo trì'), 'ngoại tuyến'],
  ['a road without its names', ownRoad({ok: true, source: 'osrm-server', polyline}), 'đường thực tế'],
])('a server that gives %s', async (_, fetch, source) => {
  const {activate, road, lastToast} = startDriving({fetch});
  expect(await activate()).toBe(true);
  // Even without a usable answer there is a road to follow, if only a straight line with its two
  // ends.
  expect(road()?.corridor.points.length).toBeGreaterThan(1);
  expect(lastToast()?.text).toContain(`(${source} · `);
});

test('a road that is found after the app has ended changes nothing', async () => {
  const {app, stop, phone, road} = startDriving({fetch: answerAfter(2000)});
  const isOn = app.corridor.handleActivateLiveCorridor(wanted);
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.corridor.state.getState().liveCorridorBusy).toBe(true);
  // The answer is still a second away. When it comes, the app is over, so neither a road nor a
  // toast may follow.
  stop();
  await vi.advanceTimersByTimeAsync(2000);
  expect(await isOn).toBe(false);
  expect([road(), phone.toasts]).toEqual([null, []]);
});

test('who stops while his road is looked for anew stays off it', async () => {
  const {app, activate, road} = startDriving();
  await activate();
  vi.stubGlobal('fetch', answerAfter(2000));
  const isOn = app.corridor.handleActivateLiveCorridor({...wanted, dest: haiDuong});
  await vi.advanceTimersByTimeAsync(1000);
  // This clears the old road at once and marks the running search as called off; its answer, a
  // second later, is dropped.
  app.corridor.handleDeactivateLiveCorridor();
  await vi.advanceTimersByTimeAsync(1000);
  expect(await isOn).toBe(false);
  expect(road()).toBeNull();
});

test('without a network the phone remembers the road that the driver chose', async () => {
  const {activate, road, lastToast} = startDriving();
  // The override of 120 km sets this road apart from the server's 104, so the check below shows
  // which one came back.
  const chosen = buildRouteCorridor({...wanted, polyline, totalKmOverride: 120, source: 'osrm-server'});
  await activate({prebuiltCorridor: chosen});
  vi.stubGlobal('fetch', refuse);
  const straight = buildRouteCorridor(wanted);
  // A prebuilt straight line does not count as the driver's choice, so the search goes on to the
  // phone's memory. The width still comes from the new request: 10, not the 5 of the first.
  expect(await activate({prebuiltCorridor: straight, maxCorridorWidthKm: 10})).toBe(true);
  expect(road()).toMatchObject({maxCorridorWidthKm: 10, corridor: {totalKm: 120}});
  expect(lastToast()?.text).toContain('từ bộ nhớ máy (0 ms)');
});

test('a pinned place lies on the road until it is deleted, and does not come back with the remembered road', async () => {
  const {app, activate, road} = startDriving();
  const names = () => road()?.corridor.places?.filter(({kind}) => kind === 'custom');
  await activate();
  app.corridor.handleAddCustomCorridorPlace(pin);
  // One name in two spots.
  app.corridor.handleAddCustomCorridorPlace({...pin, ...polyline[1]});
  expect(names()).toMatchObject([{name: pin.name}, {name: pin.name}]);
  // The road handed back already carries both pins and is put into the phone's memory with them.
  // Deleting them must hold against that copy too.
  await activate({prebuiltCorridor: road()?.corridor});

  const pinned = app.saved.getState().customCorridorPlaces ?? [];
  for (const {id} of pinned) app.corridor.handleDeleteCustomCorridorPlace(id);
  expect(names()).toEqual([]);
  app.corridor.handleDeactivateLiveCorridor();
  await activate();
  expect(names()).toEqual([]);
});

test('the oldest pinned place makes room for the newest', () => {
  const {app} = startDriving();
  // 121 places are pinned, numbered 0 to 120. The list holds 120 with the newest first, so number
  // 0 is gone.
  for (let i = 0; i <= 120; i++) app.corridor.handleAddCustomCorridorPlace({...pin, name: `Cây xăng ${i}`});
  const pinned = app.saved.getState().customCorridorPlaces ?? [];
  expect([pinned.length, pinned[0]?.name, pinned.at(-1)?.name]).toEqual([120, 'Cây xăng 120', 'Cây xăng 1']);
});

test('after a restart the app accepts by itself only once it knows where the car is', async () => {
  const first = startDriving();
  await first.activate();
  first.stop();
  const {app, phone} = startDriving({memory: first.memory});
  const mayAccept = () => app.corridor.getLiveCorridor()?.autoAccept;
  // GPS runs again by itself and the stored road allows automatic accepting, but it is held back
  // until the first position arrives.
  expect([phone.hud.gpsRunning, mayAccept()]).toEqual([true, false]);
  expect(app.corridor.getLiveCorridor()).toMatchObject({isCarLost: true});
  phone.drives({...haiDuong, speedKmh: 60});
  expect(app.corridor.getLiveCorridor()).toMatchObject({isCarLost: false, vehicle: haiDuong});
  expect(mayAccept()).toBe(true);

  app.traffic.handleStopTrafficGps();
  await vi.advanceTimersByTimeAsync(10_000);
  expect([phone.hud.gpsRunning, mayAccept()]).toEqual([false, false]);
});

test.each([
  ['without a signal', {gpsStale: true}, true],
  ['with its location switched off', null, true],
  ['that tells nothing new of a standing car', null, false],
])('after a minute, a phone %s has lost the car or not', async (_, fix, isLost) => {
  const {app, phone, activate} = startDriving();
  await activate();
  phone.drives({...haiDuong, speedKmh: 60});
  // The location switch is off only in the second case. In the third it stays on, and the phone
  // merely reports nothing new.
  phone.hud = {...phone.hud, locationServiceEnabled: Boolean(fix) || !isLost};
  const isLostAfter = async (seconds: number) => {
    // One second at a time, so that a phone with a stale fix repeats it each second. With 0
    // seconds nothing advances and the present state is read.
    for (let passed = 0; passed < seconds; passed++) {
      await vi.advanceTimersByTimeAsync(1000);
      if (fix) phone.drives(fix);
    }
    const {isCarLost, autoAccept} = app.corridor.getLiveCorridor() ?? {};
    expect(autoAccept).toBe(!isCarLost);
    return isCarLost;
  };
  expect(await isLostAfter(50)).toBe(false);
  // 70 s in all: the limit lies between this check and the one at 50 s.
  expect(await isLostAfter(20)).toBe(isLost);
  phone.drives(haiDuong);
  expect(await isLostAfter(0)).toBe(false);
});

test('the car is followed again as soon as the phone allows it', async () => {
  const first = startDriving();
  await first.activate();
  first.stop();
  // Started without startDriving, so the location permission is missing at first.
  const {phone} = startTestApp({memory: first.memory});
  expect(phone.hud.gpsRunning).toBe(false);
  phone.granted.add('android.permission.ACCESS_FINE_LOCATION');
  await vi.advanceTimersByTimeAsync(3500);
  // GPS starts within seconds of the permission being granted, and the driver is not asked
  // anything.
  expect([phone.hud.gpsRunning, phone.questions]).toEqual([true, []]);
});

test('at the end of his road his filters find the rides home, and nobody behind him gets an ok', async () => {
  const {app, phone, zalo, activate, road} = startDriving();
  app.filters.saveRouteFilter(buildVisualRouteFilter({id: 'home', originId: 'hai_phong', destId: 'ha_noi'}));
  await activate();
  const outcome = () => app.rides.state.getState().recentAuditEntries[0]?.outcome;
  phone.drives({...haiDuong, speedKmh: 60});
  await vi.advanceTimersByTimeAsync(60_000);
  zalo.receives({msgId: '1', text: 'Hải Phòng đi Hà Nội 600k'});
  await vi.advanceTimersByTimeAsync(1000);
  // While the road runs, a ride in the opposite direction is skipped, although the driver has a
  // filter for it.
  expect(outcome()).toBe('CORRIDOR_SKIPPED');

  // The last 5 km or so in steps of 0.001 degrees of longitude. The factor 0.255 is the slope of
  // the last leg, (20.94 - 20.845) / (106.688 - 106.315), which keeps the car on the road. A step
  // is about 107 m in 5 s, near the reported 80 km/h.
  for (let left = 0.05; left >= 0; left -= 0.001) {
    phone.drives({lat: haiPhong.lat + 0.255 * left, lng: haiPhong.lng - left, speedKmh: 80});
    await vi.advanceTimersByTimeAsync(5000);
  }
  expect([road(), phone.hud.gpsRunning]).toEqual([null, false]);
  expect(app.corridor.state.getState().drivenRoad?.corridor.destName).toBe('Hải Phòng');
  zalo.receives({msgId: '2', text: 'Hải Phòng đi Hà Nội 650k'});
  await vi.advanceTimersByTimeAsync(1000);
  // The same kind of ride now matches, because the finished road no longer stands before the
  // filters.
  expect(outcome()).toBe('MATCHED');
  zalo.receives({msgId: '3', text: 'Hải Dương đi Hải Phòng 300k'});
  await vi.advanceTimersByTimeAsync(10_000);
  // This ride would have suited the old road, but it starts behind the driver. Nothing may be sent
  // for it.
  expect([outcome(), zalo.sent]).toEqual(['REJECTED', []]);

  app.corridor.handleDeactivateLiveCorridor();
  // Putting away a finished road takes the same call as stopping a running one.
  expect(app.corridor.state.getState().drivenRoad).toBeNull();
});

test.each<[isRunning: boolean, string, (t: ReturnType<typeof startDriving>) => unknown]>([
  [false, 'ends with it', () => {}],
  [true, 'goes on for who has opened the map', ({app}) => app.nav.openTab('map')],
  [true, 'goes on for who sees his speed over his maps', ({app}) => app.traffic.handleToggleFloatingHud()],
])('GPS that was started for the road: %s, it %s', async (isRunning, _, act) => {
  const t = startDriving();
  await t.activate();
  expect(t.phone.hud.gpsRunning).toBe(true);
  // What the driver does between setting out and stopping decides whether GPS still has a use once
  // the road is gone.
  act(t);
  t.app.corridor.handleDeactivateLiveCorridor();
  expect(t.phone.hud.gpsRunning).toBe(isRunning);
});

test('who had GPS on before his road has it after', async () => {
  const {app, phone, activate} = startDriving();
  // GPS is started by the driver himself before the road needs it, so the end of the road must not
  // switch it off.
  await app.traffic.handleRequestLocationAndStart();
  await activate();
  app.corridor.handleDeactivateLiveCorridor();
  expect(phone.hud.gpsRunning).toBe(true);
});

test('a name that the phone does not know is asked for once, and known from then on', async () => {
  const asked: string[] = [];
  const {app, activate} = startDriving({
    async fetch(address) {
      if (!address.includes('/api/geocode/search')) return Response.json(answer);
      asked.push(address);
      return Response.json({ok: true, results: [{id: '7', name: 'Chợ Con', ...haiDuong}]});
    },
  });
  await activate();
  app.corridor.handleAddCustomCorridorPlace(pin);
  const ask = (query: string) => app.corridor.getLiveCorridor()?.onUnknownPlaceQuery(query, hanoi);
  await Promise.all([ask('Chợ Con'), ask(' chợ con '), ask('cho con')]);
  // Case and outer spaces make no difference, so the first two share one request. The spelling
  // without accents is asked for separately.
  expect(asked).toHaveLength(2);
  const places = app.corridor.getLiveCorridor()?.customPlaces;
  // Both answers carry the id 7, yet the place is learned only once and stands after the driver's
  // own pin.
  expect(places).toMatchObject([{name: pin.name}, {id: 'learned_7'}]);
  // The list keeps its identity while nothing changes, so a caller can compare it by reference.
  expect(app.corridor.getLiveCorridor()?.customPlaces).toBe(places);
});

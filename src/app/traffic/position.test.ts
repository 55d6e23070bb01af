/*
 * Runs the whole app against a simulated phone and checks when the car's place counts as known,
 * stale or lost, and when GPS and the floating display start. Tests feed fixes in with
 * `phone.drives`, change what the phone reports through `phone.hud`, and read the outcome from the
 * traffic state. Silence is played through by advancing fake timers, so the expected times follow
 * from the intervals in `position.ts`.
 */
import {expect, test, vi} from 'vitest';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';

const CAR = {lat: 21.21, lng: 105.8, speedKmh: 50, bearingDeg: 180};

/**
 * The permission is there before the app starts and GPS runs, but no fix has come in yet.
 */
function startDriving() {
  const t = startTestApp({
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  t.app.traffic.startGps();
  return t;
}

test('the car is nowhere until its first real fix, and stays there while there is no signal', () => {
  const {app, phone} = startDriving();
  const {carPosition} = app.traffic;
  expect(carPosition()).toBeNull();
  // Zero coordinates are no valid place, so this fix is dropped; the stale one after it marks GPS
  // as running without giving a place.
  phone.drives({lat: 0, lng: 0});
  phone.drives({gpsStale: true});
  expect(carPosition()).toBeNull();

  phone.drives(CAR);
  const seen = carPosition();
  expect(seen).toEqual(CAR);
  phone.drives(CAR);
  // Identity matters, not just equal values: followers and remembered results rely on an unmoved
  // car being the same object.
  expect(carPosition()).toBe(seen);
  // A stale fix brings other coordinates here, and they must not replace the last real ones.
  phone.drives({lat: 21.0285, lng: 105.8542, gpsStale: true});
  expect(carPosition()).toEqual(CAR);
  expect(app.traffic.state.getState().status.gpsStale).toBe(true);
});

test('a phone that falls silent is waited for like one without a signal', async () => {
  const {app, phone} = startDriving();
  const status = () => app.traffic.state.getState().status;
  phone.drives(CAR);
  // One second short of the 10 s after which the phone is asked for its place.
  await vi.advanceTimersByTimeAsync(9000);
  expect(status()).toMatchObject({gpsStale: false, locationServiceEnabled: true});
  phone.hud = {...phone.hud, locationServiceEnabled: false};
  await vi.advanceTimersByTimeAsync(1000);
  // The status is read from the phone again, and the silence noted meanwhile must still make it
  // stale.
  app.traffic.refreshStatus();
  expect(status()).toMatchObject({gpsStale: true, locationServiceEnabled: false});
  phone.drives(CAR);
  expect(status()).toMatchObject({gpsStale: false, locationServiceEnabled: true});
});

// An answer 11 s old is over the 10 s limit and counts as none. The promise that never settles is
// covered by a second timer, started before the question is awaited.
test.each<[what: string, answer: () => Promise<object>]>([
  ['tells where it was last', async () => ({ok: true, lat: 21, lng: 105.8, timestampMs: Date.now() - 11_000})],
  ['never answers', () => new Promise(() => {})],
])('a phone that falls silent and then %s has lost the car', async (_, answer) => {
  const {app, phone} = startDriving();
  vi.spyOn(app.outside.hudAdapter, 'getCurrentLocationOnce').mockImplementation(answer as never);
  phone.drives(CAR);
  // 10 s of silence and then 10 s without an answer; the last place is still remembered.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(app.traffic.state.getState().status).toMatchObject({gpsStale: true, lastLat: CAR.lat});
  // Now 61 s after the only fresh fix, just past the 60 s for which a silent car is still
  // followed.
  await vi.advanceTimersByTimeAsync(41_000);
  expect(app.traffic.followedCar()).toBeNull();
});

test('a car that stands for an hour is asked for its place 80 times, and never lost', async () => {
  const {app, phone} = startDriving();
  const ask = vi.spyOn(app.outside.hudAdapter, 'getCurrentLocationOnce');
  phone.drives(CAR);
  // The first question comes after 10 s and the next ones 45 s apart: 10 + 79 × 45 = 3565 is the
  // last within 3600 s, which makes 80. As 45 s is less than 60, the car is not lost in between.
  for (let second = 0; second < 3600; second += 5) {
    await vi.advanceTimersByTimeAsync(5000);
    expect(app.traffic.followedCar()).not.toBeNull();
  }
  expect(ask).toHaveBeenCalledTimes(80);
});

test('a fix that was under way when GPS was stopped does not seem to start it again', () => {
  const {app, phone} = startDriving();
  app.traffic.handleStopTrafficGps();
  // Sent straight to the listener, as a late event would be. Without the `isStopped` guard,
  // `hearFix` would set `gpsRunning` to true.
  phone.hudTells('onGpsUpdate', {...CAR, tripDistanceM: 0, maxSpeedKmh: 0, tripStartMs: 0});
  expect(app.traffic.state.getState().status.gpsRunning).toBe(false);
});

// Each row gives what the phone lacks, whether GPS should end up running, and the titles of the
// questions the driver sees. After a refusal the location switch is not asked about.
test.each([
  ['with all that it needs', {}, true, []],
  ['after the driver allowed it', {denied: true}, true, ['Cần quyền Vị trí cho Bộ lọc thông minh']],
  ['not when he refuses', {denied: true, answer: 'denied'}, false, ['Cần quyền Vị trí cho Bộ lọc thông minh']],
  ['not with location switched off', {isOff: true}, false, ['Chưa bật định vị (GPS)']],
] as const)('the live road gets GPS: %s', async (_, {denied, answer, isOff}: Lack, isReady, questions) => {
  const {app, phone} = startTestApp({
    prepare(phone) {
      if (!denied) phone.granted.add('android.permission.ACCESS_FINE_LOCATION');
      if (answer) phone.answerRequest = answer;
      if (isOff) phone.hud = {...phone.hud, locationServiceEnabled: false};
    },
  });
  expect(await app.traffic.ensureSmartCorridorGps()).toBe(isReady);
  expect(app.traffic.state.getState().status.gpsRunning).toBe(isReady);
  expect(phone.questions.map(({title}) => title)).toEqual(questions);
});
interface Lack {
  denied?: boolean;
  answer?: 'denied';
  isOff?: boolean;
}

test('the display comes up with the maps app only for a driver who wants it', () => {
  const {app, phone} = startTestApp({
    filters: [noiBaiToCauGiay],
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  // Trimmed to nothing, this target returns early, so `phone.maps` holds just the second call.
  app.traffic.openMaps('  ');
  app.traffic.openMaps(' Cầu Giấy ');
  expect(phone.maps).toEqual([{target: 'Cầu Giấy', origin: null}]);
  expect(phone.hud).toMatchObject({gpsRunning: false, hudVisible: false});

  app.saved.change(state => ({...state, trafficSettings: {...state.trafficSettings, autoHudOnNavigate: true}}));
  // Both navigation and search now fail, yet GPS and the display come up, because they are started
  // before the maps app is tried.
  phone.canOpen = false;
  app.traffic.openMaps('Cầu Giấy', 'Nội Bài');
  expect(app.traffic.state.getState().status).toMatchObject({gpsRunning: true, hudVisible: true});
  expect(phone.toastTexts()).toEqual(['Không mở được ứng dụng Bản đồ trên máy.']);
});

test('the display that comes up asks for the place, and says that it knows none', async () => {
  const {app, phone} = startTestApp();
  phone.answerRequest = 'denied';
  await app.traffic.handleToggleFloatingHud();
  expect(phone.toastTexts()).toEqual(['Vui lòng cấp quyền vị trí để bảng nổi biết tốc độ và cảnh báo.']);
  phone.answerRequest = 'granted';
  await app.traffic.handleRequestLocationAndStart();
  const warning = () => phone.hudTraffic.at(-1)?.warning;
  // GPS runs but has no fix yet, so the display must not call the road safe.
  expect([phone.hud.gpsRunning, warning()]).toEqual([true, 'Chưa có tín hiệu định vị']);
  phone.drives(CAR);
  expect(warning()).toBe('An toàn');
  phone.drives({gpsStale: true});
  expect(warning()).toBe('Chưa có tín hiệu định vị');
});

test('while a screen waits for the phone settings, their change is seen within seconds', async () => {
  const {app, phone} = startTestApp();
  const isOn = () => app.traffic.state.getState().status.locationServiceEnabled;
  phone.hud = {...phone.hud, locationServiceEnabled: false};
  // No screen that polls is open, so the change goes unnoticed however long it lasts.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(isOn()).toBe(true);
  // Polling reads the status once as it begins, so no timer has to pass here; the next reading
  // comes 3500 ms later.
  app.nav.openFiltersTab();
  expect(isOn()).toBe(false);
  phone.hud = {...phone.hud, locationServiceEnabled: true};
  await vi.advanceTimersByTimeAsync(3500);
  expect(isOn()).toBe(true);
});

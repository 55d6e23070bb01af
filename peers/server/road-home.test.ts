import {expect, test} from 'vitest';
import {pass, startTestApp} from '../../src/app/testing/start-test-app';
import type {TestMemory} from '../../src/app/testing/test-phone';
import {buildVisualRouteFilter} from '../../src/core/filters/build-visual-route-filter';
import {buildRouteCorridor} from '../../src/core/geo/build-route-corridor';
import type {GeoPoint} from '../../src/core/geo/geo-math';
import {ROADS, type Road, spotAt} from './roads';

const highway = ROADS.find(({id}) => id === 'quoc-lo-5') as Road;
const {points, totalKm} = highway.line;
const [hanoi, haiPhong] = [points[0], points.at(-1)] as [GeoPoint, GeoPoint];
const TO_HAI_PHONG = {originName: 'Hà Nội', destName: 'Hải Phòng', origin: hanoi, dest: haiPhong, polyline: points};
const TO_HANOI = {
  originName: 'Hải Phòng',
  destName: 'Hà Nội',
  origin: haiPhong,
  dest: hanoi,
  polyline: points.toReversed(),
};
const HA_DONG = {lat: 20.971, lng: 105.776};
const HOUR_MS = 3_600_000;

/** The app of a driver from Hà Đông on the old highway, who has it answer for him. */
function startDriver(memory?: TestMemory) {
  const t = startTestApp({
    memory,
    filters: [buildVisualRouteFilter({id: 'airport', originId: 'ha_dong', destId: 'noi_bai'})],
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  let posts = 0;
  return {
    ...t,
    setOut: (way: typeof TO_HAI_PHONG) =>
      t.app.corridor.handleActivateLiveCorridor({
        ...way,
        prebuiltCorridor: buildRouteCorridor({...way, totalKmOverride: totalKm, source: 'osrm-server'}),
        maxCorridorWidthKm: 5,
        maxBacktrackKm: 0.5,
        skipPassedModes: ['highway'],
        maxDetourKm: 10,
        detourCheckMode: 'off',
        autoAccept: true,
      }),
    /** From one kilometre to another, as counted from Hà Nội. */
    async drive(fromKm: number, toKm: number) {
      const way = Math.sign(toKm - fromKm);
      for (let gone = 0; gone < Math.abs(toKm - fromKm); gone += 0.1) {
        t.phone.drives({...spotAt(highway, fromKm + way * gone), speedKmh: 72});
        await pass(5000);
      }
    },
    /** Of somebody else each time. Gives what became of it. */
    async post(text: string) {
      t.zalo.receives({msgId: `${++posts}`, text, senderId: `poster ${posts}`});
      await pass(1000);
      return t.app.rides.state.getState().recentAuditEntries[0]?.outcome;
    },
    answered: () => t.zalo.sent.map(({quote}) => quote?.content),
  };
}

test('on his road the app takes for the driver only whom he can pick up as he passes', async () => {
  const {setOut, drive, post, answered} = startDriver();
  await setOut(TO_HAI_PHONG);
  await drive(0, 36); // It is half past eight, and Hải Dương is a quarter of an hour away.
  const inTime = 'Hải Dương về Hải Phòng 9h 400k';
  const others = ['13h 410k', '5h30 420k', '8h30 430k', 'đón ngay 440k'].map(told => `Hải Dương về Hải Phòng ${told}`);
  for (const ride of [...others, inTime]) expect(await post(ride)).toBe('MATCHED');
  expect(answered()).toEqual([inTime]);
});

test('beside one customer from a small town he sees the others, and the app fills no car twice', async () => {
  const {setOut, drive, post, answered} = startDriver();
  await setOut(TO_HAI_PHONG);
  await drive(0, 36);
  const rides = ['Lai Khê về Hải Phòng 9h 1 khách 100k', 'Phú Thái về Hải Phòng 9h15 3 khách 300k'];
  for (const ride of rides) expect(await post(ride)).toBe('MATCHED');
  expect(answered()).toEqual(rides.slice(0, 1));
});

test('on his road he is offered the rides of his filters that leave once he has arrived', async () => {
  const {app, setOut, drive, post, answered} = startDriver();
  const home = {id: 'home', originId: 'hai_phong', destId: 'ha_noi', autoAccept: true};
  app.filters.saveRouteFilter(buildVisualRouteFilter(home));
  app.filters.saveRouteFilter(buildVisualRouteFilter({...home, id: 'airport', originId: 'ha_noi', destId: 'noi_bai'}));
  await setOut(TO_HAI_PHONG);
  await drive(0, 36); // It is half past eight, and he has another hour and a quarter to go.
  for (const ride of ['Hải Phòng về Hà Nội 700k', 'Hải Phòng về Hà Nội 9h 710k']) {
    expect(await post(ride)).toBe('CORRIDOR_SKIPPED');
  }
  const inReach = ['Chiều Hải Phòng về Hà Nội 2 khách 720k', 'Mai Hải Phòng về Hà Nội 15h 730k'];
  const leftToHim = ['Hà Nội đi Nội Bài 10h30 300k', 'Sáng nay Hải Phòng về Hà Nội 3 khách 740k'];
  for (const ride of [...leftToHim, ...inReach]) expect(await post(ride)).toBe('MATCHED');
  await pass(10_000);
  expect(answered()).toEqual(inReach);

  await drive(36, totalKm);
  expect(app.saved.getState().liveCorridor).toBeNull();
  expect(await post('Hà Nội đi Nội Bài 310k đi ngay')).toBe('MATCHED'); // A hundred kilometres behind him.
  expect(answered()).toEqual(inReach);
});

test('who leaves his road for home is offered the rides of his filters when he has rested, and his road once more', async () => {
  const {app, phone, setOut, drive, post} = startDriver();
  await setOut(TO_HANOI);
  await pass(4 * HOUR_MS); // In Hải Phòng he waits for a customer.
  await drive(totalKm, 12);
  phone.drives({...HA_DONG, speedKmh: 0});
  await pass(HOUR_MS);
  expect(await post('Hà Đông đi Nội Bài 300k')).toBe('CORRIDOR_SKIPPED');
  await pass(HOUR_MS);
  expect(await post('Hà Đông đi Nội Bài 310k')).toBe('MATCHED');
  expect(phone.hud.gpsRunning).toBe(false);

  await app.corridor.handleResumeLiveCorridor();
  await pass(60_000);
  expect(app.saved.getState().liveCorridor).toMatchObject({corridor: {destName: 'Hà Nội'}, autoAccept: true});
});

test.each([
  ['switches the app’s answers off', 1],
  ['switches them off, and on again when he sets out', 2],
])('who %s while he eats beside his road finds them so', async (_, presses) => {
  const {app, phone, setOut, drive, post, answered} = startDriver();
  app.filters.saveRouteFilter(
    buildVisualRouteFilter({id: 'home', originId: 'hai_phong', destId: 'ha_noi', autoAccept: true}),
  );
  await setOut(TO_HAI_PHONG);
  await drive(0, 36);
  phone.drives({...spotAt(highway, 36), speedKmh: 0});
  await pass(2 * HOUR_MS);
  for (let press = 0; press < presses; press++) app.filters.toggleQuickAutoAccept();
  await app.corridor.handleResumeLiveCorridor();
  await drive(36, 40);
  const ride = 'Hải Dương về Hải Phòng 11h 400k';
  expect(await post(ride)).toBe('MATCHED');
  await pass(10_000);
  expect(answered()).toEqual(presses === 2 ? [ride] : []);
});

test('nobody is answered in the name of a colleague who has taken the phone over beside the road', async () => {
  const {app, phone, setOut, drive, post, answered} = startDriver();
  await setOut(TO_HAI_PHONG);
  await drive(0, 36);
  phone.drives({...spotAt(highway, 36), speedKmh: 0});
  await pass(2 * HOUR_MS);
  app.zalo.logoutZaloSession();
  phone.pageTells('onZaloSessionReady', {cookies: 'session=2', imei: 'phone-1', uid: 'colleague'});
  await pass(1000);
  await app.corridor.handleResumeLiveCorridor();
  await drive(36, 40);
  expect(await post('Hải Dương về Hải Phòng 11h 400k')).toBe('MATCHED');
  await pass(10_000);
  expect(answered()).toEqual([]);
});

test('who has parked on his road sees its customers, and is promised to none', async () => {
  const {phone, setOut, drive, post, answered} = startDriver();
  await setOut(TO_HANOI);
  await drive(totalKm, 14);
  phone.drives({...spotAt(highway, 14), speedKmh: 0});
  const rides = ['Gia Lâm về Hà Nội 100k đón ngay', 'Gia Lâm về Hà Nội 110k đón ngay'];
  expect(await post(rides[0] ?? '')).toBe('MATCHED');
  await pass(HOUR_MS);
  expect(await post(rides[1] ?? '')).toBe('MATCHED');
  expect(answered()).toEqual(rides.slice(0, 1));
});

test('a road of yesterday is over in the morning, though the phone was off all night', async () => {
  const evening = startDriver();
  await evening.setOut(TO_HANOI);
  await evening.drive(totalKm, 12);
  evening.stop();
  await pass(9 * HOUR_MS);
  const morning = startDriver(evening.memory);
  await pass(100);
  expect(await morning.post('Hà Đông đi Nội Bài 300k')).toBe('MATCHED');
  expect(morning.app.corridor.state.getState().drivenRoad?.corridor.destName).toBe('Hà Nội');
});

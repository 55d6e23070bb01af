/*
 * Runs the whole app on a simulated phone and checks what the driver hears and sees and what the
 * app asks of phone and server. startDriving stores zones in the phone, grants location and starts
 * GPS; its drive sends one fix, lets time pass and returns what was spoken meanwhile. playServer
 * replaces fetch with a queue of open requests, so a test decides when each answer arrives and
 * what happens before it. Time is simulated throughout, so the order of fixes, waits and answers
 * decides each result.
 */
import {expect, test, vi} from 'vitest';
import type {RoadgraphZone} from '../../core/geo/nearby-zones';
import type {TrafficSettings} from '../../store/driver-settings';
import {startTestApp} from '../testing/start-test-app';

const CAMERA: RoadgraphZone = {
  id: 'z1',
  kind: 'speed_camera',
  name: 'Camera',
  roadName: 'Võ Nguyên Giáp',
  lat: 21.2,
  lng: 105.8,
  speedLimitKmh: null,
  radiusM: 300,
  verified: true,
};
/**
 * Metres in one degree of latitude. The car keeps the camera's longitude, so distance is latitude
 * alone: 500 m is about 0.0045 degrees.
 */
const METERS_PER_DEGREE = 111_195;

/** The car drives north, towards a place or past it. */
async function startDriving(...zones: Partial<RoadgraphZone>[]) {
  const t = startTestApp({
    saved: {zaloDirectEnabled: false},
    prepare(phone) {
      phone.granted.add('android.permission.ACCESS_FINE_LOCATION');
      // An empty object stands for CAMERA itself, and no argument at all leaves the phone without
      // zones. A second zone needs its own id, or both would be z1.
      phone.zones = zones.map(zone => ({...CAMERA, ...zone}));
    },
  });
  await t.app.traffic.handleRequestLocationAndStart();
  /** A fix so many metres before the place, and what is heard until the next one. */
  async function drive(metersBefore: number, {speedKmh = 40, seconds = 2} = {}) {
    const before = t.phone.spoken.length;
    // A negative distance puts the car north of the place, so that it has already passed it.
    t.phone.drives({lat: CAMERA.lat - metersBefore / METERS_PER_DEGREE, lng: CAMERA.lng, speedKmh, bearingDeg: 0});
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return t.phone.spoken.slice(before);
  }
  const change = (settings: Partial<TrafficSettings>) =>
    t.app.saved.change(state => ({...state, trafficSettings: {...state.trafficSettings, ...settings}}));
  return {...t, drive, change};
}

test('a camera is heard in advance and close by, and again only after 90 seconds', async () => {
  const {drive} = await startDriving({});
  expect(await drive(700)).toEqual([]);
  expect(await drive(590)).toEqual([expect.stringContaining('Phía trước 600 mét có camera')]);
  expect(await drive(400)).toEqual([]);
  expect(await drive(140, {seconds: 90})).toEqual([expect.stringContaining('Sắp đến camera')]);
  // This fix comes exactly 90 seconds after the close warning, and isRecent counts the limit
  // itself as recent. At 120 m it is 92 seconds, so the warning is due again.
  expect(await drive(130)).toEqual([]);
  expect(await drive(120)).toHaveLength(1);
});

// Columns: kind, metres before the zone, seconds of waiting, and how many warnings follow as he
// drives on. After a wait a warning counts as known for 300 seconds: 120 seconds at a light are
// within that, an hour is not.
test.each([
  ['an hour before a checkpoint', 'police_checkpoint', 300, 3600, 1],
  ['an hour before a camera', 'speed_camera', 100, 3600, 1],
  ['an hour behind a camera', 'speed_camera', -100, 3600, 0],
  ['at a red light before a camera', 'speed_camera', 100, 120, 0],
])('who waits %s hears of it once, and as he drives on only what he may have forgotten', async (...row) => {
  const [, kind, meters, waitS, again] = row;
  const {drive, phone} = await startDriving({kind});
  // A standing car's fixes move a little: the remainder is 0 or 2 metres. While he waits a warning
  // has no age limit, so even 120 fixes bring no second one.
  for (let second = 0; second < waitS; second += 30) await drive(meters + (second % 4), {speedKmh: 0, seconds: 30});
  expect(phone.spoken).toHaveLength(1);
  // Six fixes, 10 metres and 2 seconds apart, which is 18 km/h and so above the 10 km/h that count
  // as driving.
  for (let driven = 5; driven < 60; driven += 10) await drive(meters - driven, {speedKmh: 18});
  expect(phone.spoken).toHaveLength(1 + again);
});

test('in a jam a camera is heard once in advance and once close by, and again on the way back', async () => {
  const {drive, phone} = await startDriving({});
  // 267 fixes take almost nine minutes. Each tenth one reports 12 km/h, so the car changes again
  // and again between waiting and driving on; each such start must renew what he has heard, not
  // repeat it.
  for (let left = 700; left > -100; left -= 3) await drive(left, {speedKmh: left % 10 === 0 ? 12 : 5});
  expect(phone.spoken).toEqual([expect.stringMatching(/^Phía trước/), expect.stringMatching(/^Sắp đến/)]);
  // 25 metres in 2 seconds are 45 km/h. From 6000 m to 600 m it takes 432 seconds, longer than the
  // 300 for which warnings are remembered, so both are due once more.
  for (let left = 6000; left > 0; left -= 25) await drive(left, {speedKmh: left % 1000 === 0 ? 0 : 45});
  expect(phone.spoken).toHaveLength(4);
});

test('of a sign, a camera and a school close together each is told in time, and none cuts another off', async () => {
  const {drive} = await startDriving(
    {id: 'sign', kind: 'speed_limit', speedLimitKmh: 80},
    {id: 'camera', lat: CAMERA.lat + 50 / METERS_PER_DEGREE},
    {id: 'school', kind: 'school_zone', lat: CAMERA.lat + 100 / METERS_PER_DEGREE},
  );
  const heard: [second: number, text: string][] = [];
  for (let second = 0; second < 36; second++) {
    for (const text of await drive(700 - 22 * second, {speedKmh: 79, seconds: 1})) heard.push([second, text]);
  }
  // The sign has no close warning: its limit of 80 was told less than 300 seconds ago, so
  // findDueZone passes over it and goes on to the camera.
  expect(heard.map(([, text]) => text)).toEqual([
    expect.stringMatching(/^Phía trước [56][05]0 mét có giới hạn tốc độ/),
    expect.stringMatching(/^Phía trước [45][05]0 mét có camera/),
    expect.stringMatching(/^Phía trước có khu vực trường học/),
    expect.stringMatching(/^Sắp đến camera phạt nguội tốc độ, còn 1[05]0 mét/),
    expect.stringMatching(/^Còn \d+ mét đến khu vực trường học/),
  ]);
  // The index counts from the second entry, so heard[index] is the one before. A close warning may
  // cut off one given in advance, so the lower bound also covers that change, where no waiting
  // time is enforced.
  const pauses = heard.slice(1).map(([second], index) => second - (heard[index]?.[0] ?? 0));
  expect(Math.min(...pauses)).toBeGreaterThanOrEqual(4);
});

test('who has silenced the app is warned again with one press', async () => {
  const {drive, app, phone} = await startDriving({});
  const {isVoiceOn, toggleVoiceWarnings, testTrafficVoiceWarning} = app.traffic;
  app.speech.onToggleTts();
  testTrafficVoiceWarning();
  expect([isVoiceOn(), await drive(500)]).toEqual([false, []]);
  // isVoiceOn needs both the traffic voice and the app's speech, so this one press has to turn on
  // speech as well. The next press turns off the traffic voice alone.
  toggleVoiceWarnings();
  testTrafficVoiceWarning();
  expect([isVoiceOn(), phone.spoken.length]).toEqual([true, 1]);
  // While the voice was off the zone was not marked as told, so the earlier fix at the same place
  // does not silence this one.
  expect(await drive(500)).toHaveLength(1);
  toggleVoiceWarnings();
  expect([isVoiceOn(), app.saved.getState().audioSettings.ttsEnabled]).toEqual([false, true]);
});

test('a driver who is too fast hears it every 15 seconds, and at once when he is too fast again', async () => {
  const {drive, change, phone} = await startDriving({kind: 'speed_limit', speedLimitKmh: 60});
  change({overspeedToleranceKmh: 5, voiceCadence: 'concise'});
  const at = (speedKmh: number, seconds?: number) => drive(-900, {speedKmh, ...(seconds && {seconds})});
  const tooFast = (speed: number) => [`Vượt tốc độ giới hạn 60, đang chạy ${speed}.`];
  expect(await at(65)).toEqual([]);
  // With a tolerance of 5, 65 passes and 66 is too fast. The next fix comes 13 seconds later and
  // is silent; the one after it completes the 15 seconds.
  expect(await at(66, 13)).toEqual(tooFast(66));
  expect(await at(70)).toEqual([]);
  expect(await at(70)).toEqual(tooFast(70));
  // Only a speed at or below the limit itself clears the waiting time. So 66 is told at the next
  // fix, 4 seconds after the last warning.
  expect(await at(60)).toEqual([]);
  expect(await at(66)).toEqual(tooFast(66));
  expect(phone.chimes).toEqual([true, true, true]);
});

test('a driver who is too fast hears it at once, whatever is being read out', async () => {
  const {drive, app} = await startDriving({kind: 'speed_limit', speedLimitKmh: 60});
  const speak = vi.spyOn(app.outside.ttsAdapter, 'speak');
  await drive(-300, {speedKmh: 70});
  expect(speak.mock.calls).toEqual([
    [expect.stringContaining('giảm tốc ngay'), expect.anything(), expect.anything(), 0],
  ]);
});

test('the end of a residential zone is heard once, well behind its edge', async () => {
  const {drive, app} = await startDriving({kind: 'residential_zone'});
  await drive(200);
  await drive(100);
  // The radius is 300 m and the margin 180, so the zone ends for the driver beyond 480 m: 310 is
  // too early, 490 is enough.
  expect(await drive(-310)).toEqual([]);
  expect(await drive(-490)).toEqual(['Hết khu đông dân cư']);
  expect(await drive(-500)).toEqual([]);

  // He enters again, and GPS stops while he is inside. At 600 m the sentence would be due, so
  // silence shows that the zone was not held over the stop.
  await drive(100);
  app.traffic.handleStopTrafficGps();
  app.traffic.startGps();
  expect(await drive(-600)).toEqual([]);
});

test('sign and display know the limit of the road, of a near zone, or none', async () => {
  const {drive, change, phone} = await startDriving({speedLimitKmh: 50});
  await drive(12_000, {speedKmh: 80});
  expect(phone.hudTraffic.at(-1)).toEqual({speedLimitKmh: 0, warning: '↑ 12.0km • Võ Nguyên Giáp'});
  await drive(500);
  expect(phone.hudTraffic.at(-1)?.speedLimitKmh).toBe(50);
  // No fix follows: the display must change with the setting alone, and the hidden camera takes
  // its limit of 50 with it.
  change({mapCategories: {camera: false, speed: true, toll: true, community: true}});
  expect(phone.hudTraffic.at(-1)).toEqual({speedLimitKmh: 0, warning: 'An toàn'});
});

/** The server's answers wait until the test sends them. */
function playServer() {
  const asked: {path: string; body: unknown; answer(body: unknown, status?: number): Promise<void>}[] = [];
  vi.stubGlobal(
    'fetch',
    (address: string, {body}: {body?: string}) =>
      new Promise<Response>(resolve => {
        const answer = async (said: unknown, status = 200) => {
          resolve(typeof said === 'string' ? new Response(said, {status}) : Response.json(said, {status}));
          // Lets the code that awaits the response run on, so a test can look at the result right
          // after answer.
          await vi.advanceTimersByTimeAsync(0);
        };
        asked.push({path: new URL(address).pathname, body: body && JSON.parse(body), answer});
      }),
  );
  // Takes the oldest open request whose path contains the text and removes it, so the same call
  // later finds the next one. It throws if there is none, which also proves that the app did ask.
  const next = (path: string) => {
    const index = asked.findIndex(request => request.path.includes(path));
    const [request] = index < 0 ? [] : asked.splice(index, 1);
    if (!request) throw new Error(`Nobody asked for ${path}`);
    return request;
  };
  return {asked, next};
}

const shown = (t: Awaited<ReturnType<typeof startDriving>>) =>
  t.app.traffic.state.getState().nearbyZones.map(({id}) => id);

test('the phone is asked every 1.5 seconds and the server every 18, however fast the fixes come', async () => {
  const t = await startDriving();
  const {asked} = playServer();
  const ask = vi.spyOn(t.app.outside.hudAdapter, 'getOfflineZonesNearAsync');
  // 200 fixes 0.1 seconds apart make 20 seconds, room for the first request to the server and one
  // more after 18.
  for (let n = 0; n < 200; n++) await t.drive(5000 - 20 * n, {seconds: 0.1});
  expect(asked.map(({path}) => path)).toEqual(['/api/traffic/roadgraph', '/api/traffic/roadgraph']);
  expect(ask).toHaveBeenCalledTimes(12);
});

test.each([
  ['waits', 0, 5],
  ['is held up', 5, 10],
  ['drives', 20, 34],
])('who %s for ten minutes, at %s m/s, asks the server %s times', async (_, metersPerSecond, times) => {
  const t = await startDriving();
  const {asked} = playServer();
  // Each fix reports the default 40 km/h, so only the distance between fixes tells the rows apart.
  // At 20 m/s, 600 seconds hold 33 full spaces of 18, which with the first request makes 34.
  for (let second = 0; second < 600; second++) await t.drive(9000 - metersPerSecond * second, {seconds: 1});
  expect(asked).toHaveLength(times);
});

// Columns: what happens before the answer, the zones shown after it, and whether it is kept on
// disk. An answer that is too late for the screen is still saved, unless the app has ended.
test.each([
  ['while nothing newer began', () => {}, ['near'], true],
  ['after a newer evaluation', (t: Driving) => t.drive(490), ['z1'], true],
  ['after GPS was stopped', (t: Driving) => t.app.traffic.handleStopTrafficGps(), [], true],
  ['after the app has ended', (t: Driving) => t.stop(), [], false],
])('an answer of the server %s', async (_, meanwhile, seen, isKept) => {
  const t = await startDriving({});
  const server = playServer();
  // Longer than the 1.5 seconds between two lookups, so the fix at 490 m begins a newer
  // evaluation.
  await t.drive(500, {seconds: 1.6});
  await meanwhile(t);
  const said = t.phone.spoken.length;
  // The distance and the road name have the wrong type on purpose: the zone must still be usable.
  await server.next('roadgraph').answer({ok: true, zones: [{...CAMERA, id: 'near', distanceM: 'x', roadName: 7}]});
  expect(shown(t)).toEqual(seen);
  expect(t.phone.spoken.slice(said).join()).toMatch(seen[0] === 'near' ? /^Phía trước 500 mét/ : /^$/);
  expect(t.app.saved.disk.loadRoadgraphNear(CAMERA.lat, CAMERA.lng)).toHaveLength(isKept ? 1 : 0);
});
type Driving = Awaited<ReturnType<typeof startDriving>>;

test('a phone that looks its zones up slowly still warns', async () => {
  const t = await startDriving({});
  // A lookup of 4 seconds outlasts the 2 between fixes. If each fix began another one, newest
  // would have moved on before any ended, and no result would be taken.
  vi.spyOn(t.app.outside.hudAdapter, 'getOfflineZonesNearAsync').mockImplementation(
    () => new Promise(resolve => setTimeout(() => resolve(t.phone.zones), 4000)),
  );
  await t.drive(500);
  for (const meters of [480, 460, 440]) await t.drive(meters);
  expect(t.phone.spoken).toHaveLength(1);
});

test('a zone that was voted away never comes back, and a new count stays', async () => {
  const t = await startDriving({}, {id: 'jam', kind: 'traffic_jam', lat: 21.21});
  const server = playServer();
  const zones = [CAMERA, {...CAMERA, id: 'jam', kind: 'traffic_jam', lat: 21.21, confirmedCount: 1}];
  await t.drive(2000, {seconds: 0});
  await server.next('roadgraph').answer({ok: true, zones});
  const count = () => t.app.traffic.state.getState().nearbyZones.find(({id}) => id === 'jam')?.confirmedCount;

  // Not awaited: the vote ends only when the test answers it on the next line.
  void t.app.traffic.handleVoteTrafficZone('jam', 'confirm');
  await server.next('jam/vote').answer({ok: true, confirmedCount: 2, dismissCount: 0});
  expect(count()).toBe(2);
  // These evaluations merge the phone's zones, the disk's and the server's last ones. The count
  // stays at 2 only because changeZone also wrote it into the server's.
  for (let n = 0; n < 3; n++) await t.drive(1900 - n);
  expect(count()).toBe(2);

  void t.app.traffic.handleVoteTrafficZone('jam', 'dismiss');
  await server.next('jam/vote').answer({ok: true, expired: true});
  expect(shown(t)).toEqual(['z1']);
  // Ten fixes make 20 seconds, enough for a new request. The server still tells of the jam, so
  // only the set of dropped ids keeps it away.
  for (let n = 0; n < 10; n++) await t.drive(1800 - 40 * n);
  await server.next('roadgraph').answer({ok: true, zones});
  await t.drive(1700);
  expect(shown(t)).toEqual(['z1']);
});

test('a zone of the phone itself that was voted away is not back after a restart', async () => {
  const t = await startDriving({}, {id: 'jam', lat: 21.21});
  const server = playServer();
  await t.drive(2000);
  await server.next('roadgraph').answer({ok: false});
  await t.drive(1900);
  expect(shown(t)).toEqual(['z1', 'jam']);
  void t.app.traffic.handleVoteTrafficZone('jam', 'dismiss');
  await server.next('jam/vote').answer({ok: true, expired: true});
  t.stop();

  // The new app gets the zones as the vote left them in the phone. The first app's set of dropped
  // ids lived in memory and is gone, so the expiry written there has to do the work. The stubbed
  // fetch serves both.
  const again = await startDriving(...t.phone.zones);
  await again.drive(1800);
  await server.next('roadgraph').answer({ok: false});
  await again.drive(1700);
  expect(shown(again)).toEqual(['z1']);
});

// An unverified zone is forgotten if it lies nearer than the farthest one told. The car is 6000 m
// past the report, and the zone at 21.15 about 11,560 m away. With none told, the whole radius of
// 15,000 m counts.
test.each([
  ['others', [{...CAMERA, lat: 21.15}]],
  ['none', []],
])('a report that was voted away does not come back where the server still knows %s', async (_, zones) => {
  const t = await startDriving();
  const server = playServer();
  const report = {...CAMERA, id: 'report', verified: false};
  await t.drive(2000, {seconds: 0});
  await server.next('roadgraph').answer({ok: true, zones: [CAMERA, report]});
  expect(shown(t)).toEqual(['z1', 'report']);
  await vi.advanceTimersByTimeAsync(18_000);
  await t.drive(-6000, {seconds: 0});
  // With an empty list only a count above zero makes the answer usable; without it the app would
  // fall back on the phone and forget nothing.
  await server.next('roadgraph').answer({ok: true, zones, totalDatabaseCount: 9});
  await vi.advanceTimersByTimeAsync(2000);
  await t.drive(-6100);
  expect(shown(t)).toEqual(['z1']);
});

test('a report goes out from where the car is now, or not at all', async () => {
  const t = await startDriving();
  const {handleReportCommunityAlert, handleStopTrafficGps, startGps} = t.app.traffic;
  const refused = {ok: false, message: 'Chưa có tín hiệu GPS hợp lệ, hãy bật định vị rồi báo lại.'};
  expect(await handleReportCommunityAlert('accident')).toEqual(refused);
  await t.drive(1000);
  handleStopTrafficGps();
  expect(await handleReportCommunityAlert('accident')).toEqual(refused);
  startGps();
  // GPS runs again, but the position from before the stop must not be used: a new fix has to come
  // first.
  expect(await handleReportCommunityAlert('accident')).toEqual(refused);

  const server = playServer();
  await t.drive(0);
  const report = handleReportCommunityAlert('accident');
  const sent = server.next('report');
  expect(sent.body).toMatchObject({kind: 'accident', lat: CAMERA.lat, lng: CAMERA.lng, bearingDeg: 0});
  // An error page instead of JSON must end as a refusal with a readable message, not as an
  // exception.
  await sent.answer('<html>', 502);
  expect(await report).toMatchObject({ok: false, message: expect.stringMatching(/\S/)});
});

test('who reports an accident is not warned of it', async () => {
  const t = await startDriving();
  const server = playServer();
  await t.drive(0, {speedKmh: 0});
  await server.next('roadgraph').answer({ok: true, zones: [], totalDatabaseCount: 9});
  const report = t.app.traffic.handleReportCommunityAlert('accident');
  const zone = {...CAMERA, id: 'own', kind: 'accident'};
  await server.next('report').answer({ok: true, zone});
  expect(await report).toMatchObject({ok: true});
  // This request follows from the report itself, without 18 seconds of waiting. The own accident
  // is already marked as known, so the search goes on to the camera about 222 m ahead.
  await server.next('roadgraph').answer({ok: true, zones: [zone, {...CAMERA, lat: 21.202}]});
  expect(shown(t)).toContain('own');
  expect(t.phone.spoken).toEqual([expect.stringMatching(/có camera/)]);
});

test('before the first fix no place is asked about', async () => {
  const t = await startDriving({lat: 21.0285, lng: 105.8542});
  const {asked} = playServer();
  t.app.nav.openTab('map');
  t.phone.drives({gpsStale: true});
  t.app.traffic.openExternalMaps();
  // Longer than the 18 seconds between requests, so one that was merely delayed would show up too.
  await vi.advanceTimersByTimeAsync(20_000);
  expect([asked, shown(t), t.phone.maps]).toEqual([[], [], []]);
  expect(t.phone.toastTexts()).toEqual(['Chưa có tín hiệu GPS hợp lệ để mở Google Maps.']);
});

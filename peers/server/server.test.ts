/*
 * Runs the app's own client code against the server within one process. The stubbed fetch notes
 * each path and hands the request to the current server, sockets come from the server's factory,
 * and time is faked, so waits and time limits pass only when a test advances the clock. Each test
 * starts with a new server; faults are set with server.fail on a path or on the socket. The tests
 * check both what the server keeps and what the driver gets to read when something goes wrong.
 */
import {mkdtempSync, readFileSync, rmSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {afterEach, beforeEach, expect, onTestFinished, test, vi} from 'vitest';
import {ERROR_TEXTS} from '../../src/base/error-texts';
import {DEFAULT_DISPATCH_BASE_URL, deriveDispatchWsUrl} from '../../src/base/server-address';
import type {RouteCorridor} from '../../src/core/geo/corridor-geometry';
import {evaluateOwnRoad} from '../../src/core/geo/own-road';
import type {RideSourceMessage} from '../../src/core/ride-source';
import {resetCorridorCircuitBreakerForTests} from '../../src/server/circuit-breaker';
import {CloudClient} from '../../src/server/cloud-client';
import {InternalDispatchSource} from '../../src/server/dispatch-source';
import {installPelmorGuardNative} from '../../src/server/request-signature';
import {
  deleteCustomCorridorPlaceFromServer,
  lookupCorridorPlaceViaServer,
  syncCustomCorridorPlaceToServer,
  verifyCorridorRoadDetour,
} from '../../src/server/road-questions';
import {fetchSmartRouteCorridorAlternatives} from '../../src/server/road-routes';
import {createClock} from '../clock';
import {makeVoiceNote} from '../voice-note';
import type {AnswerFault} from './faults';
import {getSpeedLimitKmh, ROADS, spotAt} from './roads';
import {createServer, type OwnServer} from './server';
import {signApiRequest} from './signature';
import {makeZones, STREET} from './zones';

/**
 * Shared by all tests: the session is passed to each call as a token, so a new server needs no new
 * client.
 */
const client = new CloudClient();
const driver = {phone: '0912345678', password: 'mật khẩu', displayName: 'Tài Nguyễn', deviceId: 'phone-1'};

let server: OwnServer;
let asked: string[];
// The clock is faked before the server is created. The fetch stub looks up server at each call, so
// a test may start another one halfway. The circuit breaker belongs to its module and outlives a
// test, so failures of one test would otherwise change the next.
beforeEach(() => {
  vi.useFakeTimers({now: Date.UTC(2026, 2, 9, 12)});
  vi.stubGlobal('fetch', (address: string, request: RequestInit) => {
    asked.push(new URL(address).pathname);
    return server.fetch(address, request);
  });
  resetCorridorCircuitBreakerForTests();
  asked = [];
  start();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // The signer is installed for the whole module and would otherwise still sign for the server of
  // the test before.
  installPelmorGuardNative(null);
});

/** Every request is signed, and one that differs from what was signed is refused. */
function start(file?: string) {
  server = createServer(createClock(), {file});
  // Key and time are read at each request, so signatures follow the faked clock and the server
  // that is current.
  installPelmorGuardNative({signApiRequest: (...request) => signApiRequest(server.signingKey, Date.now(), ...request)});
}

test('a driver finds his settings on a new phone, and the old one cannot overwrite them any more', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'own-server-'));
  onTestFinished(() => rmSync(folder, {recursive: true}));
  const file = join(folder, 'accounts.json');
  start(file);
  const old = await client.register(driver);
  const backup = {schemaVersion: 1, filters: [{id: 'f1', name: 'Nội Bài'}]};
  expect(await client.uploadSettings(old.token, backup)).toEqual({version: 1, updatedAtMs: Date.now()});

  // A second server on the same file stands for a restart: the account and its settings have to
  // come back from what was written.
  start(file);
  // The same number in its international form and the same password with its accents split off as
  // separate characters. Both must lead to the old account, as phones and keyboards write them
  // differently.
  const login = {phone: '+84912345678', password: driver.password.normalize('NFD'), deviceId: 'phone-2'};
  const session = await client.login(login);
  // The login on phone-2 ends the session of phone-1. The old token is then reported as revoked
  // while the server is reachable, and an upload with it fails instead of replacing the backup.
  expect(session).toMatchObject({kickedPreviousDevice: true, user: {id: old.user.id, activeDeviceId: 'phone-2'}});
  expect(await client.downloadSettings(session.token)).toEqual({version: 1, settings: backup});
  expect(await client.checkSession(old.token)).toEqual({valid: false, revoked: true, reachable: true});
  await expect(client.uploadSettings(old.token, {})).rejects.toThrow(ERROR_TEXTS.loginExpired);

  // Neither the password nor a token may stand in the file as it was typed or given out.
  const kept = readFileSync(file, 'utf8');
  expect([driver.password, old.token, session.token].filter(secret => kept.includes(secret))).toEqual([]);

  // After the deletion a login reads the same sentence as with a wrong password, and registering
  // the same number again begins at version 0 without the old settings.
  expect(await client.deleteAccount(session.token)).toBe(true);
  await expect(client.login(login)).rejects.toThrow('Số điện thoại hoặc mật khẩu chưa đúng.');
  const anew = await client.register(driver);
  expect(await client.downloadSettings(anew.token)).toEqual({version: 0, settings: null});
});

test('a password can be guessed five times in a quarter of an hour, however the number is written', async () => {
  await client.register(driver);
  const guess = (phone: string, password = 'sai rồi') =>
    reason(client.login({phone, password, deviceId: driver.deviceId}));
  const wrong = 'Số điện thoại hoặc mật khẩu chưa đúng.';
  // Six guesses for one number in three spellings: three times with 0, twice with 84, once with
  // +84. Counted by spelling none would reach the limit; counted together the sixth is refused.
  const phones = ['0912345678', '84912345678', '+84912345678', '0912345678', '0912345678', '84912345678'];
  expect(await Promise.all(phones.map(phone => guess(phone)))).toEqual([...Array(5).fill(wrong), ERROR_TEXTS.tooFast]);
  // While the limit holds, even the right password is refused; once the quarter of an hour has
  // passed, it works again.
  expect(await guess(driver.phone, driver.password)).toBe(ERROR_TEXTS.tooFast);
  vi.advanceTimersByTime(15 * 60_000);
  expect(await guess(driver.phone, driver.password)).toBe('done');
});

// Each row spoils one field of an otherwise valid form, so the complaint can only be about that
// field.
test.each([
  [{phone: ''}, 'Vui lòng nhập số điện thoại.'],
  [{phone: '0212345678'}, /^Số điện thoại chưa đúng định dạng Việt Nam/],
  [{displayName: ' '}, 'Vui lòng nhập tên hiển thị của bạn.'],
  [{password: '12345'}, 'Mật khẩu cần ít nhất 6 ký tự.'],
])('a form with %j is refused with a sentence', async (field, complaint) => {
  await expect(client.register({...driver, ...field})).rejects.toThrow(complaint);
});

test('groups, blocked senders and pinned places stand in the account', async () => {
  const {token} = await client.register(driver);
  const group = {groupId: 'g1', groupName: 'Xe ghép', mode: 'VIP', autoAccept: null, minPriceVnd: null} as const;
  await client.pushGroupSettings(token, [group, {...group, groupId: 'g2'}]);
  const muted = {...group, mode: 'MUTED'} as const;
  const both = [muted, {...group, groupId: 'g2'}];
  // With false as the last argument the groups sent are merged into those kept, so g2 stays and
  // the count is 2. Without it the list replaces the old one, as the push of g1 alone below shows,
  // which leaves a count of 1.
  expect(await client.pushGroupSettings(token, [muted], false)).toEqual({count: 2, groups: both});
  expect(await client.fetchGroupSettings(token)).toEqual(both);
  expect(await client.pushGroupSettings(token, [muted])).toEqual({count: 1, groups: [muted]});

  // The id holds a quote, an accented letter, a slash and a percent sign, since it becomes part of
  // a path when the sender is unblocked and must arrive there whole.
  const sender = {blockedZaloId: "O'Hà/1%", displayName: 'Hà', reason: '', createdAtMs: 1};
  expect(await client.blockSenderOnCloud(token, sender)).toEqual(sender);
  // Blocking the same sender again changes the reason and adds no second entry, as the list below
  // shows.
  await client.blockSenderOnCloud(token, {...sender, reason: 'spam'});
  // The failed unblocking has to be told as false and leave the entry in place. The next one
  // succeeds although the id is written in small letters.
  server.fail('/api/blocks/', {status: 503});
  expect(await client.unblockSenderOnCloud(token, sender.blockedZaloId)).toBe(false);
  expect(await client.fetchBlockedSenders(token)).toEqual([{...sender, reason: 'spam'}]);
  expect(await client.unblockSenderOnCloud(token, "o'hà/1%")).toBe(true);
  expect(await client.fetchBlockedSenders(token)).toEqual([]);

  const access = {serverBaseUrl: DEFAULT_DISPATCH_BASE_URL, authToken: token};
  // The id has a space, which must survive the path on deletion. The server adds an empty list of
  // aliases to what it was sent.
  const place = {id: 'cp 1', name: 'Quán chị Tư', kind: 'custom', lat: 21, lng: 105.8};
  expect(await syncCustomCorridorPlaceToServer({...access, place})).toBe(true);
  expect(server.accounts.get(driver.phone)?.places).toEqual([{...place, aliases: []}]);
  expect(await deleteCustomCorridorPlaceFromServer({...access, id: place.id})).toBe(true);
  expect(server.accounts.get(driver.phone)?.places).toEqual([]);
});

test('a request that is not what was signed is refused, an unsigned one is not', async () => {
  // Signed with a key the server does not know, the request is refused; with no signer at all it
  // goes through.
  installPelmorGuardNative({signApiRequest: (...request) => signApiRequest('another key', Date.now(), ...request)});
  await expect(client.register(driver)).rejects.toThrow(/^Không thể đăng ký/);
  installPelmorGuardNative(null);
  expect(await client.register(driver)).toMatchObject({user: {phone: driver.phone}});
});

const [hanoi, airport, haiPhong] = [
  {lat: 21.0285, lng: 105.8542},
  {lat: 21.2187, lng: 105.8042},
  {lat: 20.8449, lng: 106.6881},
];

test('roads come from the own server, else from the public one, else as a straight line', async () => {
  const remembered: RouteCorridor[] = [];
  const ask = (dest: typeof hanoi) =>
    fetchSmartRouteCorridorAlternatives({
      origin: hanoi,
      dest,
      originName: 'Hà Nội',
      destName: 'B',
      serverBaseUrl: DEFAULT_DISPATCH_BASE_URL,
      localCache: {
        // Compares the destination by identity, so a road is found again only when the very same
        // object is asked for.
        get: (_, to) => remembered.find(road => road.dest === to) ?? null,
        put: road => remembered.push(road),
      },
    });
  const vias = async (dest: typeof hanoi) =>
    (await ask(dest)).routes.map(({source, viaSummary}) => [source, viaSummary]);

  // The shorter road comes first: 27 km by one bridge, 31 by the other. Likewise below, 104 km of
  // QL.5 come before 120 km of CT.04.
  expect(await vias(airport)).toEqual([
    ['osrm-server', 'Theo cầu Nhật Tân'],
    ['osrm-server', 'Theo cầu Thăng Long'],
  ]);
  const own = await ask(haiPhong);
  expect(own.routes.map(({viaSummary}) => viaSummary)).toEqual(['Theo QL.5', 'Theo CT.04']);
  expect(own.routes[0].places?.map(({name}) => name)).toContain('Kim Thành');
  // From here on the list holds only new requests; it stays empty while the answer comes from the
  // cache.
  asked = [];
  expect((await ask(haiPhong)).fromLocalCache).toBe(true);
  expect(asked).toEqual([]);

  // The cache is emptied, or the remembered road would hide the lost request.
  remembered.length = 0;
  server.fail('/api/routing/corridor', {isLost: true});
  const inPublic = await ask(haiPhong);
  // Only what both services can tell is compared. Length, name and expressways must agree,
  // although they reach the app in two different forms.
  const known = ({totalKm, viaSummary, motorwaySegments}: RouteCorridor) => ({totalKm, viaSummary, motorwaySegments});
  expect(inPublic.routes.map(known)).toEqual(own.routes.map(known));
  expect(own.routes[1]?.motorwaySegments).toHaveLength(1);

  remembered.length = 0;
  server.fail('/osrm/route/v1/driving/', {isLost: true});
  expect(await vias(haiPhong)).toEqual([['offline-straight', undefined]]);
  vi.advanceTimersByTime(59_000);
  await ask(haiPhong);
  // The one request to the own server is the one that was lost. Those asking later, the last of
  // them 59 seconds on, left it alone.
  expect(asked.filter(path => path.startsWith('/api/'))).toHaveLength(1);
});

test('a detour is measured by road', async () => {
  const serverBaseUrl = DEFAULT_DISPATCH_BASE_URL;
  const vehicle = {lat: 21.08, lng: 105.822};
  const trip = {serverBaseUrl, vehicle, dest: airport};
  // Vehicle and pickup are both drawn points of the first road and the pickup lies ahead, so it
  // adds next to nothing to the way.
  const onTheWay = await verifyCorridorRoadDetour({...trip, pickup: {lat: 21.148, lng: 105.82}});
  expect(onTheWay?.viaTripTotalKm).toBeCloseTo(onTheWay?.baseRemainingKm ?? 0);
  // The pickup lies behind the vehicle, so the way back to the city is driven twice.
  const back = await verifyCorridorRoadDetour({...trip, pickup: hanoi, dropoff: airport});
  expect(back?.viaTripTotalKm).toBeGreaterThan((back?.baseRemainingKm ?? 0) + 15);
  const found = await lookupCorridorPlaceViaServer({serverBaseUrl, query: 'Kim Thành', near: haiPhong});
  expect(found).toMatchObject({name: 'Kim Thành', contextName: 'Hải Dương', aliases: ['Kim Thành']});
});

test('every road tells its speed limit, but behind a sharp bend, and two warnings at once in two places only', () => {
  const zones = makeZones(Date.now());
  for (const road of ROADS) {
    // Signs stand every 4 km from 0, so 1, 5, 9 and so on are each one km past a sign, which is
    // also the nearest one: km 5 belongs to the sign at km 4.
    for (let km = 1; km < road.line.totalKm; km += 4) {
      const {lat, lng, bearingDeg} = spotAt(road, km);
      const {currentRoadSpeedLimit} = evaluateOwnRoad(zones, lat, lng, bearingDeg);
      const isBehindBend = road.id === 'thang-long' && km === 9;
      // Road and km stand in the compared list only so that a failure names the spot.
      expect([road.id, km, currentRoadSpeedLimit]).toEqual([
        road.id,
        km,
        isBehindBend ? null : getSpeedLimitKmh(road, km),
      ]);
    }
  }
  const own = zones.filter(({roadClass}) => roadClass !== STREET);
  // Asks at the place of each zone how many warnings hold there. The expected ids form two groups
  // on QL.5, three around km 48 and five around km 54, in the order in which the zones were made.
  const crowded = own.filter(({lat, lng}) => evaluateOwnRoad(own, lat, lng, -1, 0, 990).count > 1);
  expect(crowded.map(({id}) => id)).toEqual(
    [48, 54, 48.05, 48.1, 54.15, 54.3, 54.45, 54.6].map(km => `quoc-lo-5-${km}`),
  );
});

test('drivers tell each other of an accident until it is cleared', async () => {
  const accident = {kind: 'accident', lat: 20.99, lng: 105.7, roadName: 'Đại lộ Thăng Long'};
  const report = async (deviceId: string, lat = accident.lat) =>
    (await client.reportCommunityAlert({...accident, lat, deviceId})).message;
  expect(await report('a')).toMatch(/^Đã gửi/);
  // 0.0015 degrees of latitude are about 170 m, near enough to count as the same accident. A
  // second report by the same phone adds nobody, and one at latitude 51.5 is turned away.
  expect(await report('b', 20.9915)).toMatch(/2 tài xế/);
  expect(await report('a')).toMatch(/trước đó/);
  expect(await report('a', 51.5)).toMatch(/ngoài phạm vi/);

  const around = () => client.fetchRoadgraphZones(20.99, 105.7, 90, 50, 300, ['accident', 'toll_station']);
  const {zones} = await around();
  // The accident stays where it was first reported, hence a distance of 0 from there, with two
  // drivers behind it.
  expect(zones).toMatchObject([{...accident, confirmedCount: 2, verified: false, distanceM: 0}]);
  const dismiss = async (deviceId: string) =>
    (await client.voteTrafficZone(zones[0]?.id ?? '', 'dismiss', deviceId)).expired;
  // The votes are cast one after the other, as the order decides. The repeated vote of c clears
  // nothing; the accident goes with d, the third driver to vote.
  expect([await dismiss('c'), await dismiss('c'), await dismiss('a'), await dismiss('d')]).toEqual([
    false,
    false,
    false,
    true,
  ]);
  expect((await around()).zones).toEqual([]);
  // A zone of the server's own is not voted away.
  expect(await client.voteTrafficZone('noi-bai-2', 'dismiss', 'a')).toMatchObject({protectedVerified: true});
});

test('a voice note of the messenger is put into its words', async () => {
  const audio = makeVoiceNote('Cầu Giấy đi Nội Bài').toString('base64');
  expect(await client.transcribeVoiceNote(audio)).toMatchObject({ok: true, text: 'Cầu Giấy đi Nội Bài'});
});

test('a trip of the exchange is one message, whatever happens to the socket', async () => {
  const source = new InternalDispatchSource(deriveDispatchWsUrl(''), {webSocketFactory: server.openSocket});
  const messages: RideSourceMessage[] = [];
  source.onMessage(message => messages.push(message));
  const state = () => source.getStatus().state;
  // Empties the list first, so it returns only what these trips brought. Messages have to arrive
  // during the push itself, as nothing is awaited.
  const hear = (...texts: string[]) => {
    messages.length = 0;
    for (const text of texts) server.pushTrip({text});
    return messages.map(({text}) => text);
  };

  await source.start();
  await vi.advanceTimersByTimeAsync(3000);
  expect(messages).toMatchObject([{sourceKind: 'internal-dispatch', sentAtMs: Date.now(), groupId: 'san-pelmor'}]);
  // Fifty trips in one instant must all arrive, in order.
  const fifty = Array.from({length: 50}, (_, n) => `Cuốc ${n}`);
  expect(hear(...fifty)).toEqual(fifty);
  // The unreadable frame must not disturb what follows, and two trips with the same text remain
  // two.
  server.fail('socket', 'junk');
  expect(hear('a', 'a')).toEqual(['a', 'a']);

  server.fail('socket', 'dropped');
  // The socket comes back between 1590 and 2400 ms after the drop. Both ends of that span are
  // checked, so the test does not depend on the exact delay.
  await vi.advanceTimersByTimeAsync(1590);
  expect(state()).toBe('RECONNECTING');
  await vi.advanceTimersByTimeAsync(810);
  expect([state(), hear('b')]).toEqual(['CONNECTED', ['b']]);

  // The refusals are set before the drop, so that they meet the next two attempts to connect. The
  // source is still trying after 5590 ms and has got through by 20 seconds later.
  server.fail('socket', 'refused', 2);
  server.fail('socket', 'dropped');
  await vi.advanceTimersByTimeAsync(2400 + 3190);
  expect(state()).toBe('RECONNECTING');
  await vi.advanceTimersByTimeAsync(20_000);
  expect(state()).toBe('CONNECTED');

  server.fail('socket', 'silent');
  // A silent socket looks connected but delivers nothing. Calling start again on the running
  // source must bring one that does.
  expect([state(), hear('c')]).toEqual(['CONNECTED', []]);
  await source.start();
  await vi.advanceTimersByTimeAsync(10);
  expect(hear('d')).toEqual(['d']);
  await source.stop();
});

/**
 * For calls that reject on failure: gives the text of the error, or "done", which none of the
 * expected texts matches.
 */
const reason = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    (error: Error) => error.message,
  );
/**
 * For calls that resolve with ok set to false instead. An answer without any text gives an empty
 * string, which fails the check too.
 */
const told = async (work: Promise<{ok: boolean; error?: string; message?: string}>) => {
  const {ok, error, message} = await work;
  return ok ? 'done' : (error ?? message ?? '');
};
/** What the driver reads of each operation that fails. */
const OPERATIONS: [path: `/${string}`, run: (token: string) => Promise<string>][] = [
  ['/api/auth/register', () => reason(client.register({...driver, phone: '0911111111'}))],
  ['/api/auth/login', () => reason(client.login({...driver, phone: '0911111111'}))],
  ['/api/sync/settings', token => reason(client.uploadSettings(token, {}))],
  ['/api/sync/settings', token => reason(client.downloadSettings(token))],
  ['/api/groups/settings', token => reason(client.pushGroupSettings(token, []))],
  ['/api/groups/settings', token => reason(client.fetchGroupSettings(token))],
  ['/api/blocks', token => reason(client.blockSenderOnCloud(token, {blockedZaloId: '1'}))],
  ['/api/blocks', token => reason(client.fetchBlockedSenders(token))],
  ['/api/stt/transcribe', () => told(client.transcribeVoiceNote('AAAA'))],
  ['/api/traffic/report', () => told(client.reportCommunityAlert({kind: 'accident', ...hanoi}))],
  ['/api/traffic/zones/', () => told(client.voteTrafficZone('noi-bai-2', 'confirm'))],
];
/**
 * Each operation has a sentence of its own for failures it cannot explain, so only the beginnings
 * are compared.
 */
const FALLBACK = /^(?:Không thể|Không gửi được|Đăng nhập chưa thành công)/;
const PAGE = '<html><body>502 Bad Gateway</body></html>';
const SENTENCE = 'Máy chủ đang nâng cấp, mời bạn quay lại sau.';

// A lost, late or cut answer reads as being offline. A sentence written for the driver passes
// through with 409, but with 429 the app's own text takes its place. Codes, English status texts
// and HTML pages must not reach the driver.
test.each<[fault: AnswerFault, text: string | RegExp]>([
  [{isLost: true}, ERROR_TEXTS.offline],
  [{delayMs: 60_000}, ERROR_TEXTS.offline],
  [{isCut: true}, ERROR_TEXTS.offline],
  [{body: PAGE}, FALLBACK],
  [{body: {ok: false}}, FALLBACK],
  [{status: 400, body: {error: 'Không hợp lệ: phone'}}, FALLBACK],
  [{status: 401, body: {error: 'SESSION_ENDED'}}, ERROR_TEXTS.loginExpired],
  [{status: 403, body: {error: 'HTTP 403 Forbidden'}}, FALLBACK],
  [{status: 404, body: PAGE}, FALLBACK],
  [{status: 409, body: {error: SENTENCE}}, SENTENCE],
  [{status: 429, body: {error: SENTENCE}}, ERROR_TEXTS.tooFast],
  [{status: 500, body: {error: 'Internal Server Error'}}, ERROR_TEXTS.busy],
  [{status: 503, body: PAGE}, ERROR_TEXTS.busy],
])('%j: the driver reads a sentence, and nothing is taken for done', async (fault, text) => {
  // Registers before the faults are set, because registration is itself one of the operations that
  // fail. fail is then called once for each entry, so a path with two operations gets it twice.
  const {token} = await client.register(driver);
  for (const [path] of OPERATIONS) server.fail(path, fault);
  // The calls are started first and awaited only after the clock has moved, or they would hang on
  // faked timers. An answer delayed by 60 seconds is still out after 30, so the client must have
  // given up by itself.
  const texts = Promise.all(OPERATIONS.map(([, run]) => run(token)));
  await vi.advanceTimersByTimeAsync(30_000);
  for (const read of await texts) expect(read).toMatch(text);

  const serverBaseUrl = DEFAULT_DISPATCH_BASE_URL;
  const paths = ['/api/config/bootstrap', '/api/traffic/roadgraph', '/api/geocode/search'] as const;
  for (const path of [...paths, '/api/routing/places', '/api/routing/places/', '/api/routing/detour'] as const) {
    server.fail(path, fault);
  }
  const place = {id: 'p', name: 'Quán', kind: 'custom', ...hanoi};
  // These calls run in the background and have no sentence for the driver. They must not reject
  // but give a value that cannot be taken for success: null, undefined or false.
  const answers = Promise.all([
    client.fetchBootstrap(),
    lookupCorridorPlaceViaServer({serverBaseUrl, query: 'Hà Nội', near: hanoi}),
    syncCustomCorridorPlaceToServer({serverBaseUrl, place}),
    deleteCustomCorridorPlaceFromServer({serverBaseUrl, id: 'p'}),
    verifyCorridorRoadDetour({serverBaseUrl, vehicle: null, pickup: hanoi, dest: airport}),
    client
      .fetchRoadgraphZones(hanoi.lat, hanoi.lng)
      .then(({currentRoadSpeedLimit, zones}) => [currentRoadSpeedLimit, zones.length > 0]),
  ]);
  await vi.advanceTimersByTimeAsync(30_000);
  // The last pair shows that zones are still there when the server gives none, but no speed limit
  // is claimed.
  expect(await answers).toEqual([null, undefined, false, false, undefined, [null, true]]);
});

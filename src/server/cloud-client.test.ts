/*
 * Checks how the client turns answers of the server, and their absence, into results and sentences
 * for the driver. No test reaches a network: fetch is replaced by a stub that plays prepared
 * answers and notes each request in a shared list. The cleanup after each test empties that list
 * and takes the stubs and fake timers away, so the tests do not depend on their order.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {ERROR_TEXTS} from '../base/error-texts';
import {CloudClient} from './cloud-client';

const client = new CloudClient('https://may-chu.vn');
const form = {phone: '0900000001', password: 'mật khẩu', deviceId: 'phone-1'};
const alert = {kind: 'accident', lat: 21, lng: 105.8};

const sent: {address: string; body: unknown}[] = [];
/** Whatever is asked gets these answers, the last one again and again. */
function answer(...answers: (() => Response)[]) {
  // Answers are functions because the body of a Response can be read only once, so each request
  // needs a fresh one. All but the last are used up in turn. A request without a body is noted
  // with body undefined.
  vi.stubGlobal('fetch', async (address: string, {body}: {body?: string}) => {
    sent.push({address, body: body && JSON.parse(body)});
    return (answers.length > 1 ? answers.shift() : answers[0])?.();
  });
}
const json = (body: unknown, status?: number) => () => Response.json(body, status ? {status} : {});
/**
 * Throws inside the async stub, so the client sees a rejected fetch, as it would without a
 * connection.
 */
const noNetwork = () => {
  throw new TypeError('Network request failed');
};

afterEach(() => {
  // Empties the list in place, since the stub keeps writing to this same array.
  sent.length = 0;
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a login without an answer in time says that the network is gone, not that the password is wrong', async () => {
  // Must come before the login, so that the client's timeout is set on the fake clock.
  vi.useFakeTimers();
  // The response itself arrives at once, but its text hangs until the signal aborts. The timeout
  // therefore has to cover reading the body too, not just the wait for the response.
  vi.stubGlobal('fetch', (_: string, {signal}: {signal: AbortSignal}) =>
    Promise.resolve({
      text: () => new Promise((_, reject) => signal.addEventListener('abort', () => reject(new Error('Aborted')))),
    }),
  );
  // The expectation is attached before the clock moves. Otherwise the login would be rejected with
  // nobody listening, and the run would report an unhandled rejection.
  const login = expect(client.login(form)).rejects.toThrow(ERROR_TEXTS.offline);
  await vi.advanceTimersByTimeAsync(CloudClient.DEFAULT_TIMEOUT_MS);
  await login;
  // No timer may be left over once the login has failed.
  expect(vi.getTimerCount()).toBe(0);
});

test.each([
  ['without a token', {ok: true, user: {id: 'u1'}}, 200, /^Đăng nhập chưa thành công/],
  ['with a sentence', {error: 'Số điện thoại hoặc mật khẩu chưa đúng.'}, 401, /^Số điện thoại hoặc mật khẩu/],
])('a login answered %s fails', async (_, body, status, text) => {
  answer(json(body, status));
  await expect(client.login(form)).rejects.toThrow(text);
});

// Without a network, or with a 503, the session stays valid, so a driver is not logged out by a
// bad connection. A 401 with SESSION_ENDED revokes it. A plain "ok: false" makes it invalid
// without calling it revoked.
test.each([
  [noNetwork, {valid: true, revoked: false, reachable: false}],
  [json({error: 'SESSION_ENDED'}, 401), {valid: false, revoked: true, reachable: true}],
  [json({}, 503), {valid: true, revoked: false, reachable: true}],
  [json({ok: false}), {valid: false, revoked: false, reachable: true}],
  [json({ok: true, user: {id: 'u1'}}), {valid: true, revoked: false, reachable: true, user: {id: 'u1'}}],
])('only the server ends a session (%#)', async (given, result) => {
  answer(given);
  expect(await client.checkSession('token')).toEqual(result);
});

test('a download without a backup brings nothing', async () => {
  answer(json({ok: true}));
  expect(await client.downloadSettings('token')).toEqual({version: 0, settings: null});
});

test('zones near the car stand in for evaluated ones', async () => {
  const zones = [{id: 'z1'}];
  const none = {count: 0, totalDatabaseCount: 0, currentRoadSpeedLimit: null, currentRoadName: null, zones: []};
  // There is no count in the answer, so it comes from the zones. The road name is blank and comes
  // out as null.
  answer(json({ok: true, zones, totalDatabaseCount: 170, currentRoadSpeedLimit: 80, currentRoadName: ' '}));
  expect(await client.fetchRoadgraphZones(21, 105.8)).toEqual({
    ...none,
    count: 1,
    totalDatabaseCount: 170,
    currentRoadSpeedLimit: 80,
    zones,
  });
  // The word 'true' is not the value true, so the first answer is refused and a second request is
  // made. That one tells no total, and the number of zones takes its place.
  answer(json({ok: 'true', zones: []}), json({ok: true, zones}));
  expect(await client.fetchRoadgraphZones(21, 105.8)).toEqual({...none, count: 1, totalDatabaseCount: 1, zones});
  // The only answer is repeated, so every attempt fails and the empty result comes back instead of
  // an error.
  answer(noNetwork);
  expect(await client.fetchRoadgraphZones(21, 105.8)).toEqual(none);
});

test('a voice note needs no more than its words', async () => {
  // The bare text is enough: the normalized text is filled with the same words and the latency
  // with 0.
  answer(json({ok: true, text: 'nội bài về'}));
  const words = {text: 'nội bài về', normalizedText: 'nội bài về'};
  expect(await client.transcribeVoiceNote('AAAA')).toEqual({ok: true, sttAvailable: true, latencyMs: 0, ...words});
  answer(json({sttAvailable: false}, 503));
  expect(await client.transcribeVoiceNote('AAAA')).toMatchObject({ok: false, error: ERROR_TEXTS.busy});
});

test.each([
  [json({ok: true}), 'Đã gửi điểm cảnh báo cho anh em tài xế quanh đây!'],
  [json({ok: true, deduplicated: true, zone: {confirmedCount: 4}}), /\(4 tài xế xác nhận\)/],
  [json({ok: true, deduplicated: true}), /tại vị trí này/],
  [json({ok: true, deduplicated: true, alreadyVoted: true, confirmedCount: 4}), /trước đó/],
  [json({ok: true}, 429), ERROR_TEXTS.tooFast],
  [noNetwork, ERROR_TEXTS.offline],
])('a report to the other drivers (%#)', async (given, message) => {
  answer(given);
  expect((await client.reportCommunityAlert({...alert, name: ' x ', authToken: 'secret'})).message).toMatch(message);
  // The token must not turn up in the body. The name ' x ' is not sent either, and a text for the
  // kind of alert replaces it.
  expect(sent[0]?.body).toEqual({...alert, name: 'Sự cố tai nạn giao thông'});
});

test.each([
  [json({ok: true, protectedVerified: true}), 'dismiss', /không thể ẩn/],
  [json({ok: true, expired: true}), 'dismiss', /^✓ Đã báo hết/],
  [json({ok: true, confirmedCount: 2}), 'confirm', /^✓ Đã xác nhận/],
] as const)('a vote on a zone (%#)', async (given, vote, message) => {
  answer(given);
  // The vote on a protected zone still counts as ok; only the message says that it cannot be
  // hidden.
  expect(await client.voteTrafficZone(' z/1 ', vote)).toMatchObject({
    ok: true,
    message: expect.stringMatching(message),
  });
  // Exactly one request, with the id trimmed and its slash escaped. Unescaped, "z/1" would become
  // two parts of the path.
  expect(sent).toEqual([{address: 'https://may-chu.vn/api/traffic/zones/z%2F1/vote', body: {vote}}]);
});

// Either ok or zaloWebKillSwitch is enough to be recognised, even when the switch is false. Other
// fields alone are not, and neither is a list, whatever it holds.
test.each([
  [{ok: true, other: [1]}, true],
  [{zaloWebKillSwitch: false}, true],
  [{sttAvailable: true}, false],
  [[{ok: true}], false],
])('a configuration is kept whole, and %j is one: %s', async (config, isOne) => {
  answer(json(config));
  expect(await client.fetchBootstrap()).toEqual(isOne ? config : null);
});

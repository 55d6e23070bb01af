/*
 * These tests run the app's real clients against the messenger that createMessenger keeps in
 * memory, on a faked clock. A test opens one or more phones, queues faults with messenger.fail,
 * lets time go by with pass, and then compares what the phone heard with what stands in
 * messenger.chats. A fault meant for the login or for the first socket has to be queued before
 * connect; one queued later hits a socket that is already open. The messenger and the list of
 * trusted hosts are made anew for each test, and after it the hosts are checked.
 */
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import type {RideSourceMessage} from '../../src/core/ride-source';
import {ZaloDirectClient} from '../../src/zalo/client/direct-client';
import type {ZaloDirectTransport} from '../../src/zalo/client/transport';
import {NORMAL_CLOSE_REASON} from '../../src/zalo/line/connection-guard';
import {buildQuoteTargetFromMessage, type ZaloRealtimeMessage} from '../../src/zalo/messages/incoming-message';
import {ZaloWebSource} from '../../src/zalo/phone/web-source';
import {base64ToBytes} from '../../src/zalo/wire/bytes';
import {ALLOWED_ZALO_DOMAINS} from '../../src/zalo/wire/endpoints';
import {FIELD, OPERATION, PATH, SERVICE} from '../../src/zalo/wire/wire-names';
import {createClock} from '../clock';
import {makeVoiceNote, readVoiceNote} from '../voice-note';
import {DRIVER} from './chats';
import type {AnswerFault, Fault} from './faults';
import {groups, people} from './group-messages.json';
import {createMessenger, type Messenger} from './messenger';

/**
 * The order in the recorded messages matters: the first person must be the one whose name the
 * tests expect as "Lan Điều Xe", since postOffer writes in that person's name.
 */
const [airport = '', haiPhong = ''] = groups.map(({id}) => id);
const lan = people[0]?.id ?? '';
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30';

let messenger: Messenger;
/** Whoever was shown the session's cookies. */
let trusted: string[];
// The start is fixed, so that of the two Date headers among the send faults one always lies in the
// past and one in the future.
beforeEach(() => {
  vi.useFakeTimers({now: Date.UTC(2026, 2, 9, 12)});
  messenger = createMessenger(createClock());
  trusted = [];
});
afterEach(() => {
  // Stands before the check, because a failed expectation would skip whatever follows it and leave
  // the faked timers in place.
  vi.useRealTimers();
  // The dot before the domain keeps out a host that merely ends in the same letters.
  expect(trusted.filter(host => !host.endsWith(`.${ALLOWED_ZALO_DOMAINS[0]}`))).toEqual([]);
});
/**
 * The asynchronous variant lets promise chains go on between timers; without that, an answer that
 * sets the next timer would be stuck.
 */
const pass = (ms = 10) => vi.advanceTimersByTimeAsync(ms);

/** The app's client for one account, with all that it hears. */
function openPhone(uid = DRIVER.id) {
  // Both overrides note the address and then hand the call on unchanged.
  const transport = messenger.transport();
  const requests: string[] = [];
  const sockets: string[] = [];
  // Notes the full host for the check after the test and returns its first label, so that a socket
  // to "ws1.…" is listed as "ws1".
  const show = (url: string) => {
    const {hostname, pathname} = new URL(url);
    trusted.push(hostname);
    return {host: hostname.split('.')[0] ?? '', pathname};
  };
  // Sending on a socket and closing it are passed through as they are. A download of audio calls
  // the messenger's own httpRequest and not the override, so it does not appear in requests.
  const recorded: ZaloDirectTransport = {
    ...transport,
    httpRequest(request) {
      requests.push(show(request.url).pathname);
      return transport.httpRequest(request);
    },
    wsConnect(url, headers, callbacks) {
      sockets.push(show(url).host);
      return transport.wsConnect(url, headers, callbacks);
    },
  };
  // Each call signs in a session of its own, so two phones never share cookies. Without jitter and
  // with a constant in place of chance, the expected times and hosts are the same in each run. The
  // limit of three abnormal closes is what the row "dropped three times" below counts on.
  const client = new ZaloDirectClient(messenger.chats.signIn(uid), recorded, {
    selfListen: true,
    reauthAfterConsecutiveAbnormalCloses: 3,
    rateLimit: {jitterRangeMs: [0, 0]},
    randomFn: () => 0.5,
  });
  const live: ZaloRealtimeMessage[] = [];
  // Keyed by message id, so an old message that is delivered twice counts once.
  const history = new Map<string, string>();
  const recalled: string[] = [];
  client.onMessage(message => live.push(message));
  client.onOldMessages(messages => {
    for (const {msgId, text} of messages) history.set(msgId, text);
  });
  client.onUndo(({msgId}) => recalled.push(msgId));
  // History can be asked for only once the key is there, and a reconnected socket brings a key
  // again. This line is thus what fetches the posts missed in between.
  client.onCipherKey(() => client.requestRecentHistory());
  return {client, requests, sockets, live, history, recalled};
}

const textsIn = (group: string) => messenger.chats.messages.filter(({to}) => to === group).map(({content}) => content);
const postOffer = (text = OFFER) => messenger.post({from: lan, to: airport, text});

/**
 * The login is awaited while the clock stands still. A test that delays an answer of the login
 * must therefore call connectRealtime itself, without awaiting it, and advance the time.
 */
async function connect(phone: ReturnType<typeof openPhone>) {
  await phone.client.connectRealtime();
  await pass();
}

test('an offer is answered, and nothing is missed when the line breaks', async () => {
  const driver = openPhone();
  const dispatcher = openPhone(lan);
  await connect(driver);
  await connect(dispatcher);

  const {id} = postOffer();
  await pass();
  const offer = driver.live[0];
  if (!offer) return expect.unreachable();
  const quote = buildQuoteTargetFromMessage(offer);
  const answer = {threadId: offer.threadId, threadType: offer.threadType, message: 'Em nhận ạ', quote};
  expect(await driver.client.sendMessageQuote({...answer, isAutoAccept: true})).toMatchObject({ok: true});
  await pass();
  expect(id).toHaveLength(20);
  expect(dispatcher.live.at(-1)).toMatchObject({
    senderName: DRIVER.name,
    text: 'Em nhận ạ',
    quote: {globalMsgId: id, msg: OFFER, fromD: 'Lan Điều Xe'},
  });

  // Closes the sockets of both phones. The twenty offers and the recall follow before time moves
  // on, so no socket is there to carry them, and they have to come with the history.
  messenger.fail('socket', {close: 1006});
  const missed = Array.from({length: 20}, (_, i) => postOffer(`Cuốc ${i}`).id);
  messenger.recall(id);
  await pass(1000);
  expect(driver.client.isWsConnected()).toBe(true);
  expect(missed.filter(message => !driver.history.has(message))).toEqual([]);
  expect(driver.recalled).toContain(id);
  postOffer();
  await pass();
  // The missed offers came as old messages, so the live ones are the first offer, the driver's own
  // answer, which selfListen lets through, and the last offer.
  expect(driver.live.map(({text}) => text)).toEqual([OFFER, 'Em nhận ạ', OFFER]);
});

const state = ({client}: ReturnType<typeof openPhone>) => client.getTelemetry().state;
const ask = (message: string) => ({threadId: airport, threadType: 'GROUP' as const, message});

/**
 * Shows that the line works: one new offer arrives live, and exactly once. What was still under
 * way is let in first and left out of the comparison.
 */
async function expectNextOffer({live}: ReturnType<typeof openPhone>) {
  await pass();
  const before = live.length;
  postOffer();
  await pass();
  expect(live.slice(before).map(({text}) => text)).toEqual([OFFER]);
}

// Each row names the hosts tried within the time given and the number of logins. With three drops,
// the sockets to ws1, ws2 and ws1 each use up one; the third reaches the limit set in openPhone,
// so a second login comes before the fourth socket, which stays.
test.each<[name: string, fault: Fault, sockets: string[], logins: number]>([
  ['dropped', ['socket', {close: 1006}], ['ws1', 'ws2'], 1],
  ['closed with 3001', ['socket', {close: 3001}], ['ws1', 'ws2'], 1],
  ['closed with 4002, which the login names', ['socket', {close: 4002}], ['ws1', 'ws2'], 1],
  ['closed with 4000', ['socket', {close: 4000}], ['ws1', 'ws1'], 1],
  ['closed in good order', ['socket', {close: 1000, reason: 'bye'}], ['ws1', 'ws1'], 1],
  ['dropped three times without a frame', ['socket', {close: 1006}, 3], ['ws1', 'ws2', 'ws1', 'ws2'], 2],
  ['never opened', ['socket', 'never opens'], ['ws1', 'ws2'], 1],
  ['silent', ['socket', 'silent'], ['ws1', 'ws2'], 1],
])('a socket that is %s is replaced', async (_, fault, sockets, logins) => {
  const driver = openPhone();
  // No socket is open yet, so the fault waits in the queue until the first one opens.
  messenger.fail(...fault);
  await connect(driver);
  await pass(90_000);
  expect(driver.sockets).toEqual(sockets);
  expect(driver.requests.filter(path => path === PATH.loginInfo)).toHaveLength(logins);
  await expectNextOffer(driver);
});

test('a network that is back during a lost attempt is used as soon as that has failed', async () => {
  const driver = openPhone();
  await connect(driver);
  messenger.fail('socket', {close: 1006});
  // One socket was dropped and the next seven never open, so the loop ends when the eighth is
  // being tried. A probe during that attempt is skipped, and the ninth socket meets no fault.
  messenger.fail('socket', 'never opens', 7);
  while (driver.sockets.length < 8) await pass(1000);
  expect(await driver.client.probeOrReconnect()).toBe('SKIPPED');
  await pass(11_000);
  expect(state(driver)).toBe('CONNECTED');
});

test('a messenger that drops each socket at once is not bothered with a login a second', async () => {
  const driver = openPhone();
  messenger.fail('socket', {close: 1006}, 5000);
  await connect(driver);
  await pass(3_600_000);
  // Fewer than thirty logins in 3600 seconds means more than two minutes between them on average,
  // although the faults would last for 5000 sockets.
  expect(driver.requests.filter(path => path === PATH.loginInfo).length).toBeLessThan(30);
});

test('a login waits only shortly for what it can do without, and the driver can answer meanwhile', async () => {
  const driver = openPhone();
  messenger.fail(OPERATION.serverInfo, {delayMs: 20_000});
  // Not awaited, because the delayed answer needs the clock to move.
  void driver.client.connectRealtime();
  await pass();
  expect(await driver.client.sendMessage(ask('Em nhận'))).toMatchObject({ok: true});
  await pass(3000);
  expect(state(driver)).toBe('CONNECTED');
  // Together 10 + 3000 + 17,000 ms have passed, just beyond the delay of 20,000, so the late
  // answer must have been taken over by now.
  await pass(17_000);
  expect(driver.client.getLoginInfo()?.pingIntervalMs).toBe(20_000);
});

test('a silent socket is found when the driver comes back to the app; one that answers pings counts as alive', async () => {
  const driver = openPhone();
  await connect(driver);
  messenger.fail('socket', 'only pongs');
  // Five minutes without anything but pongs must not cost the socket.
  await pass(300_000);
  expect(driver.sockets).toHaveLength(1);
  messenger.fail('socket', 'silent');
  expect(await driver.client.probeOrReconnect()).toBe('PINGED');
  // The probe sent a ping that nobody answers; within this time the client has to give up the
  // socket and have a new one ready.
  await pass(4600);
  await expectNextOffer(driver);
});

test('a socket closed by the wish of the client stays closed', async () => {
  const driver = openPhone();
  await connect(driver);
  // The reason decides, not the code: the same 1000 with the reason "bye" leads to a new socket in
  // the table above.
  messenger.fail('socket', {close: 1000, reason: NORMAL_CLOSE_REASON});
  await pass(120_000);
  expect([state(driver), driver.sockets]).toEqual(['DISCONNECTED', ['ws1']]);
});

test('history is asked for when the key has come, and again with each new key', async () => {
  const driver = openPhone();
  messenger.fail('socket', {keyAfterMs: 3000});
  await connect(driver);
  postOffer();
  // The socket is open but has no key yet, so history cannot be asked for, and a probe must not
  // disturb the attempt.
  expect(driver.client.requestRecentHistory()).toBe(false);
  expect(await driver.client.probeOrReconnect()).toBe('SKIPPED');
  await pass(3000);
  expect(driver.history.size).toBe(1);
  // Goes in with a time of its own, as playEvening does for what was already posted. The second
  // key then makes the phone ask again, which brings the history from one message to two.
  messenger.chats.post({from: lan, to: airport, content: 'posted unseen', sentAtMs: Date.now()});
  messenger.fail('socket', 'second key');
  await pass();
  expect(driver.history.size).toBe(2);
  await expectNextOffer(driver);
});

test.each<[end: string, fault: Fault]>([
  ['QR_EXPIRED', [OPERATION.login, {status: 401}]],
  ['QR_EXPIRED', [OPERATION.login, {body: '{"error_code":0,"data":""}'}]],
  ['QR_EXPIRED', [OPERATION.login, {code: -10}]],
  ['QR_EXPIRED', [OPERATION.login, {sealedCode: -11}]],
  ['QR_EXPIRED', [OPERATION.sendToGroup, {status: 403}]],
  ['QR_EXPIRED', [OPERATION.sendToGroup, {sealedCode: 5, message: 'Phien dang nhap het han'}]],
  ['QR_EXPIRED', [OPERATION.recall, {sealedCode: -12}]],
  ['QR_EXPIRED', ['socket', {close: 3003}]],
  ['QR_EXPIRED', ['socket', {close: 4401}]],
  ['DUPLICATE_CONNECTION', ['socket', {close: 3000}]],
  ['DUPLICATE_CONNECTION', ['socket', 'opened elsewhere']],
])('%s ends the session for good: %j', async (end, fault) => {
  const driver = openPhone();
  messenger.fail(...fault);
  // A refused login may reject here; the state at the end is what counts.
  await connect(driver).catch(() => {});
  // The same steps run for each row, so that a fault on sending or on recalling finds its call.
  // Their results are left aside, as the session may be over before them.
  const own = messenger.post({to: airport, text: 'Em nhận'});
  await driver.client.sendMessage(ask('Em tới rồi'));
  await driver.client.undoMessage({threadId: airport, isGroup: true, msgId: own.id, cliMsgId: own.clientId});
  await pass(120_000);
  expect(state(driver)).toBe(end);
  // None when the login was refused, one when the session ended later; a second would mean that
  // the client tried again.
  expect(driver.sockets.length).toBeLessThan(2);
});

// Compare the rows above: a recall refused with -12 ends the session, while code 5 with a mere
// text does not. For a text sent to a group, such wording is enough.
test('a side call that merely speaks of an expired session fails alone', async () => {
  const driver = openPhone();
  await connect(driver);
  const {id, clientId} = messenger.post({to: airport, text: 'Em nhận'});
  messenger.fail(OPERATION.recall, {sealedCode: 5, message: 'Session expired'});
  const message = {threadId: airport, isGroup: true, msgId: id, cliMsgId: clientId};
  expect(await driver.client.undoMessage(message)).toMatchObject({ok: false, errorCode: 'API_ERROR'});
  await pass();
  await expectNextOffer(driver);
});

test.each<AnswerFault>([
  {status: 429},
  {status: 500},
  {status: 302, headers: {Location: 'https://evil.test/'}},
  {code: 221, message: 'Too many requests'},
  {sealedCode: 221, message: 'Too many requests'},
  {lost: true},
  {gateway: 504},
  {delayMs: 5000},
  {delayMs: 60_000},
  {body: '<html>'},
  {body: '[]'},
  {body: '{"error_code":0}'},
  {headers: {Date: 'Sat, 01 Jan 2000 00:00:00 GMT'}},
  {headers: {Date: 'Tue, 01 Jan 2030 00:00:00 GMT'}},
])('no text stands twice in a group, and none looks sent that was refused: %j', async fault => {
  const driver = openPhone();
  await connect(driver);
  postOffer();
  await pass();
  const [offer] = driver.live;
  if (!offer) return expect.unreachable();
  const {client} = driver;
  // Each send uses the name of its operation as the text, so its copies can be counted in the
  // group afterwards.
  const sends = [
    [OPERATION.sendToGroup, () => client.sendMessage(ask(OPERATION.sendToGroup))],
    [
      OPERATION.sendQuote,
      () => client.sendMessageQuote({...ask(OPERATION.sendQuote), quote: buildQuoteTargetFromMessage(offer)}),
    ],
    [OPERATION.forward, () => client.forwardMessage({...ask(OPERATION.forward), threadIds: [airport, haiPhong]})],
  ] as const;
  for (const [operation, send] of sends) {
    messenger.fail(operation, fault);
    const sending = send();
    // The send is started first and awaited later, since a lost or late answer needs the clock to
    // move. An answer that takes 60,000 ms comes after this, so the client must have given up by
    // itself.
    await pass(40_000);
    const result = await sending;
    for (const group of operation === OPERATION.forward ? [airport, haiPhong] : [airport]) {
      const copies = textsIn(group).filter(text => text === operation).length;
      // A refused send may still have left one copy, for instance when only the answer was lost.
      // One that reports success must have left exactly one.
      expect(copies).toBeLessThan(2);
      if (result.ok) expect(copies).toBe(1);
    }
    // A small letter followed by a space means a sentence for the driver and not a bare code such
    // as API_ERROR.
    if (!result.ok) expect(result.userMessageVi).toMatch(/\p{Ll} /u);
  }
  const sent = messenger.chats.messages.filter(
    ({from, content}) => from === DRIVER.id && content !== OPERATION.forward,
  );
  const clientIds = sent.map(({clientId}) => Number(clientId));
  // Comparing with the sorted set finds both a repeated id and one that falls behind an earlier
  // one, even after an answer whose Date header was far off.
  expect(clientIds).toEqual([...new Set(clientIds)].sort((a, b) => a - b));
  await expectNextOffer(driver);
});

test('broken frames are passed over', async () => {
  const driver = openPhone();
  await connect(driver);
  messenger.fail('socket', 'broken frames');
  await pass();
  expect([driver.sockets.length, driver.live.length]).toEqual([1, 0]);
  await expectNextOffer(driver);
});

test('a login that names foreign hosts changes nothing', async () => {
  // Besides a plainly foreign host: the domain in front of another one, the domain in the path, a
  // right host behind a user name, and a name that only ends alike.
  const links = [
    'evil.test',
    'zalo.example.evil.test',
    'evil.test/x@zalo.example/',
    'x@ws1.zalo.example',
    'evilzalo.example',
  ];
  // SERVICE.messages is an object within SERVICE, so it is spread beside it, and the filter drops
  // what is not a name.
  const services = Object.values({...SERVICE, ...SERVICE.messages}).filter(name => typeof name === 'string');
  const driver = openPhone();
  messenger.fail(OPERATION.login, {
    result: {
      [FIELD.websocketList]: links.map(link => `wss://${link}`),
      [FIELD.serviceMap]: Object.fromEntries(services.map(name => [name, links.map(link => `https://${link}`)])),
    },
  });
  // The login itself succeeds. The client has to work on without the named hosts, and the check
  // after each test sees whether it called one of them.
  await connect(driver);
  expect(await driver.client.sendMessage(ask('Em nhận'))).toMatchObject({ok: true});
  expect(await driver.client.getAllGroups()).toHaveLength(groups.length);
  await expectNextOffer(driver);
});

test.each<[fault: AnswerFault, copies: number]>([
  [{}, 1],
  [{delayMs: 1000}, 1], // The notice comes before the answer.
  [{notices: 2}, 1],
  [{notices: 0}, 0],
  [{result: {[FIELD.fileId]: '-1'}}, 0],
])('a recording is posted once, or its failure is told soon: %j', async (fault, copies) => {
  const [driver, dispatcher] = [openPhone(), openPhone(lan)];
  await connect(driver);
  await connect(dispatcher);
  messenger.fail(OPERATION.voiceUpload, fault);
  const audioBase64 = makeVoiceNote('Em tới sảnh A rồi').toString('base64');
  const sending = driver.client.sendVoiceMessage({threadId: airport, isGroup: true, audioBase64, durationMs: 1200});
  // The client waits for the notice that the file is ready. Where none comes, it must report the
  // failure within these 15 seconds.
  await pass(15_000);
  expect(await sending).toMatchObject(copies ? {ok: true} : {ok: false, userMessageVi: expect.any(String)});
  await pass();
  expect(dispatcher.live).toHaveLength(copies);
  for (const {voiceUrl = '', voiceDurationMs} of dispatcher.live) {
    const {base64 = ''} = await dispatcher.client.fetchVoiceNoteBase64(voiceUrl);
    // The words that were put into the recording are read back from the downloaded bytes. Where no
    // copy is expected, the loop has nothing to go through.
    expect([readVoiceNote(base64ToBytes(base64)), voiceDurationMs]).toEqual(['Em tới sảnh A rồi', 1200]);
  }
});

test.each<AnswerFault>([{}, {posts: true}])('a photo is posted once: %j', async fault => {
  const [driver, dispatcher] = [openPhone(), openPhone(lan)];
  await connect(driver);
  await connect(dispatcher);
  messenger.fail(OPERATION.photoUpload, fault);
  const photo = {
    threadId: airport,
    isGroup: true,
    imageBase64: 'iVBORw==',
    mimeType: 'image/png',
    width: 40,
    height: 30,
  };
  const result = await driver.client.sendPhotoMessage(photo);
  if (!result.ok) return expect.unreachable(result.error);
  await pass();
  // One entry means that the upload which posts by itself was not followed by a second post, and
  // the address told to the driver is the one the group sees.
  expect(dispatcher.live.map(message => message.photoUrl)).toEqual([result.photoUrl]);
  expect(messenger.chats.files.get(result.photoUrl ?? '')).toMatchObject({type: 'image/png'});
});

test('a forward tells how many groups took it', async () => {
  const driver = openPhone();
  await connect(driver);
  const result = await driver.client.forwardMessage({...ask(OFFER), threadIds: [airport, '7301840029175530999']});
  // One failed group makes the whole result a failure, but the copy that went through stays.
  expect(result).toMatchObject({ok: false, userMessageVi: 'Đã gửi 1/2 nhóm (1 nhóm thất bại)'});
  expect(textsIn(airport)).toEqual([OFFER]);
});

test.each(['before a login', 'after the logout'])('%s nothing goes out, and the driver is told', async when => {
  const {client, requests} = openPhone();
  if (when === 'after the logout') {
    await client.connectRealtime();
    client.disconnect();
  }
  // Empties the very array that the phone writes to; the requests of the login before a logout are
  // not to count.
  requests.length = 0;
  const message = {threadId: airport, isGroup: true, msgId: '1', cliMsgId: '2'};
  // Most calls resolve with a result even when nothing can be sent. getAllGroups rejects, so its
  // error is put in the place of a result and checked for the same text.
  const results = await Promise.all([
    client.sendMessage(ask('Em nhận')),
    client.forwardMessage({...ask('Em nhận'), threadIds: [airport]}),
    client.sendLocationMessage({...message, lat: 21, lng: 105}),
    client.undoMessage(message),
    client.deleteMessage(message),
    client.sendReaction({...message, emoji: '👍'}),
    client.sendPhotoMessage({...message, imageBase64: 'AAAA', width: 1, height: 1}),
    client.sendVoiceMessage({...message, audioBase64: 'AAAA'}),
    client.getAllGroups().catch(error => error),
  ]);
  for (const result of results) expect(result).toMatchObject({userMessageVi: expect.stringContaining('Zalo')});
  expect(await client.getStickerDetail(1)).toMatchObject({ok: false});
  expect(await client.requestOlderHistory()).toMatchObject({ok: false, reason: expect.stringContaining('Zalo')});
  expect(await client.fetchVoiceNoteBase64('https://media.zalo.example/audio/1')).toMatchObject({ok: false});
  expect([client.requestRecentHistory(), requests]).toEqual([false, []]);
});

test('the web source signs in with a code, hears an offer and answers it', async () => {
  const transport = messenger.transport();
  const source = new ZaloWebSource({
    gate: {zaloWebEnabled: true, remoteKillSwitch: false},
    replyJitterMs: [0, 0],
    // Gives the source the few parts of a fetch answer it is handed here. The body is parsed only
    // when json is called, so a malformed one fails there.
    async fetchImpl(url, {method, headers = {}, body}) {
      const answer = await transport.httpRequest({url, method, headers, ...(body && {bodyText: body})});
      const {status, bodyText} = answer;
      return {ok: status === 200, status, json: async () => JSON.parse(bodyText)};
    },
    // The handlers are looked up when an event comes, because the source can set them only after
    // this function has returned. No headers are passed, so wsConnect must find the session by the
    // imei in the address.
    wsFactory(url) {
      const socket = {close: () => handle.close()} as WebSocket;
      const handle = transport.wsConnect(
        url,
        {},
        {
          onOpen: () => socket.onopen?.(new Event('open')),
          onBinaryFrame() {},
          onTextFrame: data => socket.onmessage?.(new MessageEvent('message', {data})),
          onError() {},
          onClose() {},
        },
      );
      return socket;
    },
  });
  const heard: RideSourceMessage[] = [];
  source.onMessage(message => heard.push(message));

  // The steps depend on each other: the code is made, scanned, and then confirmed, and each poll
  // reports the stage reached by then.
  expect((await source.startQrLogin()).qrCodeUrl).toMatch(/^data:image/);
  messenger.scanQr();
  expect((await source.pollQrLogin()).stage).toBe('SCANNED');
  messenger.confirmQr();
  expect((await source.pollQrLogin()).stage).toBe('LOGGED_IN');
  await source.start();
  await pass();
  expect(await source.listGroups()).toHaveLength(groups.length);

  const offer = postOffer();
  await pass();
  expect(heard).toMatchObject([{text: OFFER, groupId: airport, senderName: 'Lan Điều Xe', quoteMsgId: offer.id}]);
  const reply = {messageId: offer.id, dedupeKey: '', groupId: airport, replyText: 'Em nhận', quoteMsgId: offer.id};
  expect(await source.sendReply(reply)).toMatchObject({outcome: 'QUOTE_REPLY_SENT'});
  expect(messenger.chats.messages.at(-1)).toMatchObject({content: 'Em nhận', quote: {msg: OFFER}});
});

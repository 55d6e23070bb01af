/*
 * Checks in what order, how late and how often the app reads rides and news aloud. `listen` starts
 * an app and replaces the phone's `speak` and `stop` with a timeline, in which a text takes time
 * by its length and drops out when it is cut off. Tests post offers or act on the app, let time go
 * by with `pass`, and then compare `heard()` with what should have been read. Fares in the three
 * hundreds stand for ordinary rides, those from 501 for urgent ones.
 */
import {expect, test, vi} from 'vitest';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * Turns the length of a text into reading time: a warning of 10 letters takes 0.8 s, a text of 39
 * letters about 3.1 s.
 */
const MS_PER_LETTER = 80;

/** An app whose phone takes its time to read; `heard` gives each ride's fare, and each other text as it is. */
async function listen(filter = noiBaiToCauGiay) {
  const t = startTestApp({filters: [filter]});
  await pass(100);
  const startMs = Date.now();
  let said: {text: string; startMs: number; endMs: number}[] = [];
  const {ttsAdapter} = t.phone.outside;
  // What has ended stays, while the text being read and those queued behind it go. So a ride that
  // was cut off halfway does not count as heard.
  const stop = vi.spyOn(ttsAdapter, 'stop').mockImplementation(() => {
    said = said.filter(({endMs}) => endMs <= Date.now());
    return true;
  });
  vi.spyOn(ttsAdapter, 'speak').mockImplementation((text, _rate, _gainDb, queueMode) => {
    const now = Date.now();
    if (queueMode !== 1) stop();
    // A queued text begins when the last one ends, or now if that is past already or the timeline
    // is empty.
    const beginMs = Math.max(now, said.at(-1)?.endMs ?? 0);
    const one = {text, startMs: beginMs, endMs: beginMs + text.length * MS_PER_LETTER};
    said.push(one);
    // The app is told of the end just for a text that is still on the timeline. One that was cut
    // off meanwhile reports nothing.
    setTimeout(() => said.includes(one) && t.phone.hasSpoken(), one.endMs - now);
    return true;
  });
  const offer = (fareK: number) => {
    // Fare, number and sender go together: 301 gives 0912345301 and sender 7301, so that the
    // offers stay separate rides.
    const text = `Nội Bài về Cầu Giấy ${fareK}k đón 14h 09${12345000 + fareK}`;
    t.zalo.receives({msgId: `${fareK}`, senderId: `7${fareK}`, text});
  };
  const heard = () =>
    said.map(({text, startMs: beginMs}) => ({
      what: Number(/giá (\d+) nghìn/.exec(text)?.[1]) || text,
      atS: Math.round((beginMs - startMs) / 1000),
    }));
  return {...t, offer, heard};
}

/** Has the offers posted, each at its second, and gives those that the driver hears to their fares, in that order. */
async function hearOffers(offers: readonly {atS: number; fareK: number}[]) {
  const {app, offer, heard} = await listen();
  for (let second = 0; second < 120; second++) {
    // A ride due at 1.25 s is posted in second 1, while its lateness is still counted from 1.25.
    for (const {fareK} of offers.filter(({atS}) => Math.floor(atS) === second)) offer(fareK);
    await pass(1000);
  }
  // Each offer must have its own card. Otherwise a ride that was merged or not matched would look
  // like one left unread.
  expect(app.rides.state.getState().cards).toHaveLength(offers.length);
  return heard().map(({what, atS}) => {
    const offered = offers.find(({fareK}) => fareK === what);
    return {fareK: what, lateS: Math.round(atS - (offered?.atS ?? Number.NaN))};
  });
}

test('where more rides come than can be said, the driver hears the latest soon, and none that is long gone', async () => {
  const heard = await hearOffers(Array.from({length: 30}, (_, ride) => ({atS: ride * 2, fareK: 301 + ride})));
  // Fares run from 301 to 330, so this is the last one, posted at second 58. Had it not been
  // heard, `undefined` would fail here too.
  expect(heard.find(({fareK}) => fareK === 330)?.lateS).toBeLessThan(8);
  expect(heard.length).toBeGreaterThan(8);
  expect(heard.filter(({lateS}) => lateS > 22)).toEqual([]);
});

test('of eight dear rides in ten seconds the driver hears five to their fares, the latest soon', async () => {
  const heard = await hearOffers(Array.from({length: 8}, (_, ride) => ({atS: ride * 1.25, fareK: 501 + ride})));
  expect(heard[0]).toEqual({fareK: 501, lateS: 0});
  expect(heard.find(({fareK}) => fareK === 508)?.lateS).toBeLessThan(8);
  // At most three rides wait at a time, so at least two of the five had begun by the time the last
  // one was in the queue.
  expect(heard).toHaveLength(5);
});

test('a dear ride cuts off any other, and those that have waited are read behind it', async () => {
  const fares = [301, 302, 501, 303, 502];
  const heard = await hearOffers(fares.map((fareK, atS) => ({fareK, atS})));
  // 301 is cut off by 501 at second 2 and not read again. 502 has to wait for 501, as both are
  // urgent, but goes before 303 and 302, of which the later comes first.
  expect(heard.map(({fareK}) => fareK)).toEqual([501, 502, 303, 302]);
});

test('a ride that a warning or the driver himself has cut off keeps no other waiting', async () => {
  const {app, offer, heard} = await listen();
  offer(501);
  await pass(500);
  app.speech.say('Quá tốc độ', {interrupt: true});
  offer(301);
  await pass(1500);
  app.speech.handleStartVoiceRecording();
  await pass(1000);
  await app.speech.handleStopVoiceRecording();
  offer(302);
  await pass(20_000);
  // 0.5 s, 1.5 s and 1 s have gone by when 302 is offered, so it is read at once. A ride cut off
  // by the warning or the recording must not count as still being read.
  expect(heard().at(-1)).toEqual({what: 302, atS: 3});
});

test('a dear ride is read to its end also behind other news', async () => {
  const {app, offer, heard} = await listen();
  offer(501);
  app.speech.tell('Lan nhắn: khách ở cột 9, 2 vali, đợi 5 phút');
  offer(502);
  await pass(12_000);
  offer(503);
  await pass(20_000);
  // 502 comes while 501 is being read, so it waits and is then queued behind the news instead of
  // cutting it off.
  expect(heard().map(({what}) => what)).toEqual([501, 'Lan nhắn: khách ở cột 9, 2 vali, đợi 5 phút', 502, 503]);
});

const NEWS = 'Lan nhắn: khách đổi điểm đón sang cột 9';
type Scene = (t: Awaited<ReturnType<typeof listen>>) => unknown;
const warn: Scene = ({app}) => app.speech.say('Quá tốc độ', {interrupt: true});
/**
 * Bears the id that the news is told for, so these words take the place of the news when they cut
 * it off.
 */
const callTaker: Scene = ({app}) => app.speech.say('Tuấn chưa biết', {interrupt: true, rideId: 'ride'});
// Each row gives what is heard to its end and the acts, half a second before each. The news takes
// about 3 s, so the first act cuts it off. In the fourth row the camera warning comes at 3.5 s and
// cuts off the second reading.
test.each<[string, (string | number)[], ...Scene[]]>([
  ['a warning', ['Quá tốc độ', NEWS], warn],
  ['a dear ride', [501, NEWS], t => t.offer(501)],
  ['a warning, and comes before the next ride', ['Quá tốc độ', NEWS, 301], warn, t => t.offer(301)],
  [
    'a warning, but no third time',
    ['Quá tốc độ', 'Phía trước có camera'],
    warn,
    () => pass(2000),
    t => t.app.speech.say('Phía trước có camera', {interrupt: true}),
  ],
  [
    'a warning, unless it is out of date',
    ['Quá tốc độ', 'Lan báo huỷ cuốc'],
    warn,
    t => t.app.speech.tell('Lan báo huỷ cuốc', 'ride'),
  ],
  ['words that tell it, too: once', ['Tuấn chưa biết'], callTaker],
  ['words that tell it, too, and a warning: these', ['Quá tốc độ', 'Tuấn chưa biết'], callTaker, warn],
])('news of his ride is said again behind what has cut it off: %s', async (_, expected, ...scenes) => {
  const t = await listen();
  t.app.speech.tell(NEWS, 'ride');
  for (const act of scenes) {
    await pass(500);
    await act(t);
  }
  await pass(30_000);
  expect(t.heard().map(({what}) => what)).toEqual(expected);
});

// 301 is being read while 302 and 303 wait. The first card is the newest, 303, which would have
// been next.
test.each<[string, number[], Scene]>([
  ['he has taken', [301, 302], ({app}) => app.rides.state.getState().cards.slice(0, 1).map(app.rides.handleAcceptCard)],
  [
    'he has dismissed',
    [301, 302],
    ({app}) => app.rides.handleDismissCard(app.rides.state.getState().cards[0]?.id ?? ''),
  ],
])('a ride that %s before its turn comes is not read', async (_, expected, act) => {
  const t = await listen();
  for (const fareK of [301, 302, 303]) t.offer(fareK);
  await pass(1000);
  await act(t);
  await pass(30_000);
  expect(t.heard().map(({what}) => what)).toEqual(expected);
});

// The news keeps the voice busy, so the ride is accepted before its turn. An automatic acceptance
// does not count as the driver's own decision, so the ride stays in the queue.
test('of one that the app has taken for him he hears, too, when its turn comes', async () => {
  const {app, offer, heard} = await listen({...noiBaiToCauGiay, autoAccept: true});
  app.speech.tell(NEWS);
  offer(301);
  await pass(30_000);
  expect([app.rides.activeAcceptedRides().length, ...heard().map(({what}) => what)]).toEqual([1, NEWS, 301]);
});

test('of a ride that is taken while it waits, or that he asks for himself, the driver does not hear later', async () => {
  const {app, zalo, offer, heard} = await listen();
  for (const fareK of [301, 302, 303]) offer(fareK);
  await pass(1000);
  const quote = {ownerId: '7302', globalMsgId: '302', cliMsgId: '', cliMsgType: 1, ts: 0, msg: ''};
  zalo.receives({msgId: 'gone', senderId: '7302', text: 'Hết rồi nhé', quote});
  const [newest] = app.rides.state.getState().cards;
  if (newest) app.rides.replayCardSpeech(newest);
  await pass(30_000);
  // The replay of 303 cuts off 301, the poster's message closes 302, and the waiting copy of 303
  // is dropped because its text is being read already.
  expect(heard().map(({what}) => what)).toEqual([303]);
});

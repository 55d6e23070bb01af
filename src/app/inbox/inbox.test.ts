/*
 * Runs the whole app against a simulated messenger and phone, and checks what becomes of posted
 * rides. A test starts an app, feeds it messages as live ones (`receives`) or out of the history
 * (`replays`), lets time run with `pass`, and then reads cards, accepted rides, saved data, sent
 * answers or spoken words. The order of messages and the time between them are part of each case,
 * because what a short "ok" means depends on what stood in the group before it. Restart tests stop
 * one app and hand its `memory` to a second one. The message builders between the tests shape
 * quotes, private talk and other groups, so ids and posting times must agree with the posts that
 * they point at.
 */
import {describe, expect, test, vi} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {isClosed, isTakenByOther, phoneOf} from '../../ride/ride-state';
import {matchesOf} from '../rides';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * Both texts name the same road, so one filter wants both, but hour and fare differ: 8h30 for 350k
 * here, 20h for 500k in the next one. Tests that need two separate rides of one poster rely on
 * that difference. The hour also matters by itself: the early ride is soon over when time runs,
 * the late one is still to be driven after hours.
 */
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30';
const LATER = 'Nội Bài về Cầu Giấy 500k đón 20h';
/**
 * The filter is copied, not changed, so tests that use the plain one still get an app that waits
 * for the driver to accept. With this one the app answers by itself, and a test has its ride once
 * enough time has passed.
 */
const accepting = [{...noiBaiToCauGiay, autoAccept: true}];
/** "@Bạn …" */
const toHim = {isMentioningSelf: true, mentions: [{uid: 'driver', pos: 0, len: 4, type: 0 as const}]};

/**
 * The defaults come before `options`, so a test that gives its own filters replaces the usual one
 * and doesn't add to it. The first `pass` lets the start-up work finish before any message comes.
 */
async function start(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = startTestApp({filters: [noiBaiToCauGiay], ...options});
  await pass();
  // `cards` is a function because the state is replaced as messages come in: an array taken here
  // would go on showing the empty list from the start.
  return {...t, cards: () => t.app.rides.state.getState().cards};
}

// Of three messages two count as unread, the small talk and the offer, since both stand in the
// watched group; the third belongs to group 99 and leaves no trace in the map. Only the offer is
// spoken.
test('an offer of a watched group becomes a card, is spoken and answered', async () => {
  const t = await start({filters: accepting, delayMs: 1000});
  t.zalo.receives({msgId: 'm0', text: 'Cả nhà ăn cơm chưa'});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  t.zalo.receives({msgId: 'm2', text: OFFER, threadId: '99', groupName: 'Nhóm lạ'});
  await pass();
  expect(t.cards()).toHaveLength(1);
  expect(t.phone.spoken).toHaveLength(1);
  expect(t.app.chat.state.getState().unreadByThread).toEqual(new Map([['1234', 2]]));
  // The answer is set to wait 1000 ms, so 1200 ms is enough for it to go out. It must quote the
  // post, or the poster couldn't tell which offer is meant.
  await pass(1200);
  expect(t.zalo.sent).toMatchObject([{threadId: '1234', message: expect.stringContaining('ok'), quote: {msgId: 'm1'}}]);
});

// Both groups are made known under the same name, and the one that isn't watched writes first. An
// app that looked for the group by its name, or took the first that fits, would show or answer
// 5678.
test('a group that only shares its name with a watched one is neither shown nor answered', async () => {
  const t = await start({filters: accepting});
  const groupName = 'Hội Xe Nội Bài';
  t.app.groups.addDiscovered(['1234', '5678'].map(groupId => ({groupId, groupName})));
  for (const threadId of ['5678', '1234']) t.zalo.receives({msgId: `in ${threadId}`, threadId, groupName, text: OFFER});
  await pass();
  expect(t.cards().map(({message}) => message.groupId)).toEqual(['1234']);
  expect(t.zalo.sent.map(({threadId}) => threadId)).toEqual(['1234']);
});

test('a name without end is cut before it is said or answered', async () => {
  const t = await start({filters: accepting});
  // The name is 17 characters, repeated 200 times, so about 3,400 in all. The answer must stay
  // under 70. If nothing were sent, the length would be undefined and the comparison would fail,
  // so the test can't pass on silence.
  t.zalo.receives({text: OFFER, senderName: 'Anh Tuấn Nội Bài '.repeat(200)});
  await pass();
  expect(t.zalo.sent[0]?.message.length).toBeLessThan(70);
});

// The text is a perfect offer for the filter, so only the mark `isSelf` keeps it from becoming a
// card. It still belongs in the chat, as an outgoing message under the driver's own label.
test('what the driver writes elsewhere is shown, and is no offer', async () => {
  const t = await start();
  t.zalo.receives({text: OFFER, isSelf: true, senderId: 'driver'});
  await pass();
  expect(t.cards()).toEqual([]);
  expect(t.app.chat.state.getState().chatMessages).toMatchObject([{senderName: 'Bạn', outgoing: true}]);
});

// The last column is the number of rides expected. Places, hours and fares in a location, a
// contact or a file name are no offer, though they read like one; the words that come with a photo
// are.
test.each([
  ['location', '📍 Vị trí: Nhà ga T2 - Sân bay Nội Bài - Phú Minh, Sóc Sơn, Hà Nội', 0],
  ['contact', '👤 Danh thiếp: Khách Nội Bài về Cầu Giấy 8h30 (0900000103)', 0],
  ['file', 'Nội Bài - Cầu Giấy 350k.docx', 0],
  ['photo', OFFER, 1],
] as const)('a %s with the text "%s" offers %i rides, live and out of the history', async (mediaKind, text, rides) => {
  // The filter sets only where the ride starts, so nearly nothing about a text could keep it out
  // but the kind of media. With `autoAccept` a wrongly read text would also show as a sent answer.
  const filters = [{...buildVisualRouteFilter({id: 'nb', originId: 'noi_bai'}), autoAccept: true}];
  const live = await start({filters});
  live.zalo.receives({mediaKind, text});
  await pass(1000);
  expect([live.cards().length, live.zalo.sent.length]).toEqual([rides, rides]);

  // A second app gets the same message out of the history. It has to be a fresh one: the first
  // already knows the message and could drop it as a repetition. Here only the cards are compared,
  // because answers are not sent for what comes late.
  const missed = await start({filters});
  missed.zalo.replays({mediaKind, text});
  await pass(1000);
  expect(missed.cards()).toHaveLength(rides);
});

// Drivers put places into their display names. `pos` and `len` mark the name within the text, and
// what is left must give the route: without the name, the first row runs from Mỹ Đình to Cầu Giấy.
// The fifth row lists its two names in the opposite order to the text, so cutting them out can't
// count on sorted mentions, where an earlier cut would shift the later position.
test.each<[text: string, names: string[], type: 0 | 1, ends: [string, string]]>([
  ['@Tuấn Nội Bài Mỹ Đình đi Cầu Giấy 100k', ['@Tuấn Nội Bài'], 0, ['my_dinh', 'cau_giay']],
  ['@Sơn Long Biên Nội Bài về Cầu Giấy 9h', ['@Sơn Long Biên'], 0, ['noi_bai', 'cau_giay']],
  ['@Lan Nội Bài về Cầu Giấy 300k', ['@Lan'], 0, ['noi_bai', 'cau_giay']],
  ['@Vinh Cầu Giấy đi Nội Bài 300k', ['@Vinh'], 0, ['cau_giay', 'noi_bai']],
  [
    '@Sơn Mỹ Đình @Tuấn Hà Đông Cầu Giấy đi Nội Bài 300k',
    ['@Tuấn Hà Đông', '@Sơn Mỹ Đình'],
    0,
    ['cau_giay', 'noi_bai'],
  ],
  ['@Tất cả Nội Bài về Cầu Giấy 300k', ['@Tất cả'], 1, ['noi_bai', 'cau_giay']],
])('a driver who is called by a place is none: %s', async (text, names, type, [originId, destId]) => {
  // A filter with neither start nor end takes any route, so a wrongly read one would show up in
  // the comparison and not just vanish.
  const t = await start({filters: [buildVisualRouteFilter({id: 'any'})]});
  t.zalo.receives({text, mentions: names.map(name => ({uid: '9', pos: text.indexOf(name), len: name.length, type}))});
  await pass(1000);
  expect(t.cards()).toMatchObject([{match: {segment: {originId, destId}}}]);
});

// The first column counts both how often the words of the note are asked for and how often it is
// played aloud. The three rows with 0 differ from the first in one respect each: the group, the
// kind of thread, or the sender.
test.each([
  [1, 'of a watched group', {}],
  [0, 'of another group', {threadId: '99', groupName: 'Gia đình'}],
  [0, 'of a person', {threadType: 'USER' as const, threadId: '777'}],
  [0, 'of the driver himself', {isSelf: true}],
])('played %i times: a voice note %s that nobody can put into words', async (times, _, message) => {
  const playAudioBase64 = vi.fn(async () => ({ok: true}));
  const t = await start({
    prepare: ({outside}) => {
      // Only the player is replaced, so that its calls can be counted; the rest of the adapter
      // stays as it was.
      outside.ttsAdapter = {...outside.ttsAdapter, playAudioBase64};
    },
  });
  t.zalo.receives({msgId: 'note', hasVoiceNote: true, voiceUrl: 'https://voice.example/1.m4a', ...message});
  await pass(10_000);
  expect(t.zalo.asked).toHaveLength(times); // Nobody else's is sent away for its words.
  expect(t.app.chat.state.getState().playingVoiceId).toBe(times > 0 ? 'note' : null); // So the driver can stop it.
  // The further minute lets the wait for the words run out. After it no note may be left as
  // "pending", and the one from the watched group has been played once, not again when the wait
  // ended.
  await pass(60_000);
  expect(playAudioBase64).toHaveBeenCalledTimes(times);
  expect(t.app.chat.state.getState().chatMessages).not.toMatchObject([{sttStatus: 'pending'}]);
});

// The note itself has an empty text, so the call-off can only come from what the phone makes of
// the sound. Once there are words, a private message counts as spoken to the driver, and a
// cancelled customer ends the ride.
test('the driver loses a ride that its poster calls off in a private voice note', async () => {
  const t = await start({filters: accepting});
  t.phone.understands = 'khách huỷ rồi em ơi';
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  const note = {hasVoiceNote: true, voiceUrl: 'https://voice.example/1.m4a', text: ''};
  t.zalo.receives({msgId: 'note', threadType: 'USER', threadId: '777', ...note});
  await pass(10_000);
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
});

test('who answers a ride that the driver passes on by a voice note without words is shown to him', async () => {
  const t = await start();
  t.app.broadcast.changeDraftText('14h30 Cầu Giấy – Nội Bài 280k');
  // The driver is the poster here: he passes a ride on to group 1234, and the note below quotes
  // the id of that post. Since nobody can put the note into words, the alert shows a fixed label
  // for a voice message in their place.
  await t.app.broadcast.handleSendBroadcastToGroups({targetGroupIds: ['1234'], maskPhone: true});
  const note = {hasVoiceNote: true, voiceUrl: 'https://voice.example/1.m4a', senderId: '71', senderName: 'Tuấn'};
  t.zalo.receives({msgId: 'note', ...note, ...quote('1234-post')});
  await pass(10_000);
  expect(t.app.rides.state.getState().recentDmAlert).toMatchObject({senderName: 'Tuấn', text: 'Tin nhắn thoại'});
});

/**
 * Builds the part of a message that quotes another. The owner is the id under which these tests
 * know the poster when a post names no sender. `ts` is 0, so the quote tells no posting time;
 * `answerTo` adds one where the app must tell apart posts in the same words. Tests that quote
 * another text must replace `msg`. Test bodies further up may use this constant because they run
 * only when the module has been read to its end.
 */
const quote = (msgId: string) => ({
  quote: {ownerId: '777', globalMsgId: msgId, cliMsgId: '', cliMsgType: 1, ts: 0, msg: OFFER},
});

// The same "ok" means two things: from a stranger it takes the ride, from the poster it confirms
// that somebody has it. A stranger's "đã chốt" or "huỷ" is believed as well. The sender's name is
// the same in each row, so only the id can decide.
test.each([
  ['ok', '888', {takenByOther: true, takenByName: 'Anh Ba', lifecycleStatus: 'taken_by_other'}],
  ['ok', 'poster', {confirmedTaken: true, confirmedTakenByName: 'Anh Ba', lifecycleStatus: 'confirmed_taken'}],
  ['đã chốt', '888', {confirmedTaken: true, confirmedTakenByName: 'Anh Ba', lifecycleStatus: 'confirmed_taken'}],
  ['huỷ', '888', {cancelled: true, cancelledByName: 'Anh Ba', lifecycleStatus: 'cancelled'}],
])('"%s" of %s closes the offer that it answers, and its waiting answer', async (text, senderId, marks) => {
  const t = await start({filters: accepting, delayMs: 2000});
  t.zalo.receives({msgId: 'm1', text: OFFER, senderId: 'poster'});
  // The answer is set to wait 2000 ms. The closing message comes after 500 ms, while that answer
  // is still waiting, and the 5000 ms below give it ample time to go out if it hadn't been called
  // back.
  await pass(500);
  t.zalo.receives({msgId: 'm2', text, senderName: 'Anh Ba', senderId, ...quote('m1')});
  await pass(5000);
  expect(t.cards()).toMatchObject([marks]);
  expect(t.app.saved.getState().rideHistory).toMatchObject([marks]);
  expect(t.zalo.sent).toEqual([]);
});

// The two rows differ only in how the driver's own messages arrive, live or out of the history.
// The result has to be the same for both.
test.each<[string, (t: Awaited<ReturnType<typeof start>>, msgId: string, text: string) => void]>([
  ['and the app hears of it', (t, msgId, text) => t.zalo.receives({msgId, text, isSelf: true, ...quote('m1')})],
  ['while the line is down', (t, msgId, text) => t.zalo.replays({msgId, text, isSelf: true, ...quote('m1')})],
])('an offer that the driver answers in the messenger himself, %s, is his, and not answered again', async (_, act) => {
  const t = await start({filters: accepting, delayMs: 2000});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(500);
  // A question below the post is no acceptance: the history entry stays PENDING. Only "em nhận ạ"
  // makes it ACCEPTED and is kept as the message by which he took the ride, which later quotes and
  // deletions are matched against.
  act(t, 'question', 'Khách đợi ở đâu ạ?');
  await pass();
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: 'PENDING'}]);
  act(t, 'own', 'em nhận ạ');
  await pass(5000);
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: 'ACCEPTED', sentAcceptMsgId: 'own'}]);
  expect(t.app.saved.getState().bookedSlots).toHaveLength(1);
  // No answer of the app's own may follow, though one was waiting when he wrote, and no toast
  // tells him what he has just done himself.
  expect([t.zalo.sent, t.phone.toasts]).toEqual([[], []]);
});

// In both rows the card is already out of play when the driver's "ok" turns up. His answer
// outweighs that: the ride becomes active under its old id, made of the group and the message id,
// and its hour is booked.
test.each<[string, (t: Awaited<ReturnType<typeof start>>) => void]>([
  ['he has dismissed', t => t.app.rides.handleDismissCard('zws_1234_m1')],
  ['its poster has deleted since', t => t.zalo.recalls({msgId: 'm1'})],
])('a ride that %s is his when the line tells late that he has answered it', async (_, act) => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(500);
  act(t);
  t.zalo.replays({msgId: 'own', text: 'ok', isSelf: true, ...quote('m1')});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{id: 'zws_1234_m1'}]);
  expect(t.app.saved.getState().bookedSlots).toHaveLength(1);
});

// After 20 minutes the ride is still to be driven, after 40 it isn't. The second row quotes an id
// that the app has never seen, so the ride has to be found by the quoted words.
test.each([
  [20, 1, 'm1'],
  [20, 1, 'its second post'],
  [40, 0, 'm1'],
])('what the driver took %i minutes ago, while the app was closed, makes %i ride to drive: %s', async (...row) => {
  const [minutes, rides, answered] = row;
  const first = await start();
  first.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(500);
  first.stop();
  await pass(minutes * 60_000);
  const t = await start({memory: first.memory});
  // Going back by the time that the app was closed puts the "ok" just after the first app stopped.
  // So only the second app can learn of it, and only from the history.
  const timestampMs = Date.now() - minutes * 60_000;
  t.zalo.replays({msgId: 'own', text: 'ok', isSelf: true, ...quote(answered), timestampMs});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(rides);
});

// Posts of 20 minutes ago are too old to be shown as offers, which is why the second ride gets no
// card. The first gets one only because the driver answered it, 30 seconds after it was posted.
test('what the driver took in the messenger is his also when this app has never seen its post', async () => {
  const t = await start();
  const timestampMs = Date.now() - 20 * 60_000;
  t.zalo.replays(
    {msgId: 'm1', text: OFFER, timestampMs},
    {msgId: 'm2', text: LATER, timestampMs},
    {msgId: 'own', text: 'ok', isSelf: true, ...quote('m1'), timestampMs: timestampMs + 30_000},
  );
  await pass();
  expect(t.cards()).toHaveLength(1);
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{id: 'zws_1234_m1'}]);
  expect(t.app.saved.getState().bookedSlots).toHaveLength(1);
});

test('a ride that was called off while the app was closed is not driven to', async () => {
  const first = await start();
  first.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(500);
  first.zalo.receives({msgId: 'own', text: 'ok', isSelf: true, ...quote('m1')});
  await pass(500);
  first.stop();
  await pass(20 * 60_000);
  const t = await start({memory: first.memory});
  // Before the history comes, the restarted app must still hold the ride. Without this check the
  // empty list at the end could also mean that the restart had lost it.
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
  const timestampMs = Date.now() - 15 * 60_000;
  // Both messages quote the same post. The first cancels the ride; the second is a full offer for
  // 20h, but 15 minutes old, and may neither open a card of its own nor bring the cancelled one
  // back to life.
  t.zalo.replays(
    {msgId: 'off', text: 'huỷ', ...quote('m1'), timestampMs},
    {msgId: 'late', text: LATER, ...quote('m1'), timestampMs},
  );
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  expect(t.cards()).toMatchObject([{cancelled: true}]);
});

// The answer was written 30 seconds ago, before the call-off, yet arrives after it. Booking on
// arrival would block an hour for a ride that is already cancelled.
test('a ride that was called off takes no hour when the history brings the answer last', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(60_000);
  t.zalo.replays({msgId: 'off', text: 'huỷ', ...quote('m1')});
  t.zalo.replays({msgId: 'own', text: 'ok', isSelf: true, ...quote('m1'), timestampMs: Date.now() - 30_000});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  expect(t.app.saved.getState().bookedSlots).toEqual([]);
});

test('a ride that was called off in private ends though a new line tells of that before the group’s messages', async () => {
  const t = await start();
  // The request for recent history is made to succeed on each client, so that the test alone
  // decides what the history brings and in which order.
  for (const client of t.zalo.clients) client.requestRecentHistory = () => true;
  t.zalo.tells('cipherKey', 'next');
  const now = Date.now();
  const lan = {threadType: 'USER', threadId: '777'} as const;
  // By the clock the order is post, the driver's "ok", call-off: 200, 150 and 60 seconds ago. The
  // call-off arrives first, when there is no ride yet that it could end. It has to take effect
  // once the other two have come.
  t.zalo.replays({...lan, msgId: 'off', text: 'khách huỷ rồi em', timestampMs: now - 60_000});
  await pass();
  t.zalo.replays(
    {msgId: 'm1', text: OFFER, timestampMs: now - 200_000},
    {msgId: 'own', text: 'ok', isSelf: true, ...quote('m1'), timestampMs: now - 150_000},
  );
  await pass();
  expect(t.cards()).toMatchObject([{cancelled: true}]);
});

// Newer cards stand in front, so the first mark belongs to the second post, which the unquoted
// "ok" means. When the same message id comes again live, that offer is already closed; handled
// twice, the "ok" would slip on to the older one.
test('an answer that comes live and out of the history closes one offer', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: `${OFFER} 0912345678`});
  t.zalo.receives({msgId: 'm2', text: `${LATER} 0987654321`});
  t.zalo.replays({msgId: 'a1', text: 'ok'});
  await pass();
  t.zalo.receives({msgId: 'a1', text: 'ok'});
  await pass();
  expect(t.cards().map(({takenByOther}) => takenByOther)).toEqual([true, undefined]);
});

// The limit is tested from both sides: after 120,001 ms the "ok" finds no offer any more, after
// exactly 120,000 ms it still does. The first offer stays open through the second half, too.
test('without a quote an answer means the newest open offer of the last two minutes', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: `${OFFER} 0912345678`});
  await pass(120_001);
  t.zalo.receives({msgId: 'a1', text: 'ok'});
  expect(t.cards()[0]?.takenByOther).toBeUndefined();

  t.zalo.receives({msgId: 'm2', text: `${LATER} 0987654321`});
  await pass(120_000);
  t.zalo.receives({msgId: 'a2', text: 'ok'});
  expect(t.cards().map(({takenByOther}) => takenByOther)).toEqual([true, undefined]);
});

// The newer post goes from Hà Đông to Nam Định and gets no card, but it still stands between the
// offer and the answer. So a bare "em nhận" means that one and closes nothing here. Naming the
// road, or being the older offer's own poster, reaches past it.
test.each([
  ['em nhận', '9', []],
  ['em nhận cuốc Cầu Giấy', '9', ['m1']],
  ['đã chốt', '888', []],
  ['đã chốt', '777', ['m1']],
  ['okib', '777', ['m1']],
  ['khách huỷ rồi ạ', '777', ['m1']],
])('below a newer offer that is nothing for the driver, "%s" of %s closes %j', async (text, senderId, closed) => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  t.zalo.receives({msgId: 'm2', text: 'Hà Đông đi Nam Định 600k', senderId: '888', senderName: 'Chị Hoa'});
  await pass(1000);
  t.zalo.receives({msgId: 'a1', text, senderId});
  // Only closed cards add something to the list; an open one, or one without a message to quote,
  // gives an empty array that `flatMap` drops.
  expect(t.cards().flatMap(card => (isClosed(card) ? (card.zaloQuoteRef?.msgId ?? []) : []))).toEqual(closed);
});

// The writer has posted the older offer and may be a driver as well. "Em nhận" can only be about
// somebody else's ride. "Ok em" takes the newer one unless someone has just asked for his; "đã
// chốt" speaks of his own.
test.each([
  ['em nhận', false, ['m2']],
  ['ok em', false, ['m2']],
  ['ok em', true, ['m1']],
  ['đã chốt', false, ['m1']],
])(
  'who has an offer himself writes "%s" below a newer one, asked for his: %s; %j is gone',
  async (text, isAsked, gone) => {
    const t = await start();
    t.zalo.receives({msgId: 'm1', text: OFFER});
    await pass(30_000);
    t.zalo.receives({msgId: 'm2', text: LATER, senderId: '888', senderName: 'Chị Hoa'});
    await pass(1000);
    if (isAsked) t.zalo.receives({msgId: 'ask', text: 'em gần đó ạ', senderId: '9', senderName: 'Nam', ...quote('m1')});
    t.zalo.receives({msgId: 'a1', text});
    expect(t.cards().flatMap(card => (isClosed(card) ? (card.zaloQuoteRef?.msgId ?? []) : []))).toEqual(gone);
  },
);

// The second driver comes too late for the newest ride. His words must not fall through to the
// next open one, which he never meant. The cards are listed newest first, hence taken and then
// open.
test('of two drivers who want the newest offer, neither takes the one before it', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: `${OFFER} 0912345678`});
  t.zalo.receives({msgId: 'm2', text: `${LATER} 0987654321`});
  await pass(1000);
  for (const senderId of ['8', '9']) t.zalo.receives({msgId: `a${senderId}`, text: 'em nhận', senderId});
  expect(t.cards().map(isTakenByOther)).toEqual([true, false]);
});

// An hour close to the posted one is enough: "9h15" finds the ride at 9h, while "17h" finds none.
// The direction counts, so a ride towards Nội Bài isn't the one out of it. A place where the
// driver says he is names no ride; there the newest offer is taken.
test.each([
  ['Chốt NB Hà Đông rồi nhé', ['Hà Đông']],
  ['Em nhận cuốc về Hà Đông', ['Hà Đông']],
  ['chốt Hà Đông Nội Bài nhé', []],
  ['Nhận khách Hà Nội đi Hải Phòng', []],
  ['em nhận, đang ở Mỹ Đình', ['Cầu Giấy']],
  ['ok 9h', ['Hà Đông']],
  ['ok 9h15', ['Hà Đông']],
  ['ok 17h', []],
])('"%s" takes the ride to %j', async (text, places) => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  // The message ids are the place names, so the result can be compared with the places in the
  // table directly.
  t.zalo.receives({msgId: 'Hà Đông', text: 'Nội Bài về Hà Đông 350k đón 9h'});
  t.zalo.receives({msgId: 'Cầu Giấy', text: 'Nội Bài về Cầu Giấy 350k đón 14h'});
  await pass();
  t.zalo.receives({msgId: 'a1', text, senderId: '9'});
  const taken = t.cards().filter(isTakenByOther);
  expect(taken.map(({zaloQuoteRef}) => zaloQuoteRef?.msgId)).toEqual(places);
});

/**
 * Three of the four rides start at Nội Bài. The third doesn't, and no card shows it under the
 * airport filter, but it keeps its number: "4" has to mean Long Biên. Two rides leave at 21h, so
 * that hour alone doesn't single one out.
 */
const LIST = `Chiều nay em có mấy cuốc:
1. Nội Bài về Cầu Giấy 19h 250k
2. Nội Bài về Hà Đông 21h 300k
3. Mỹ Đình đi Nam Định 20h 700k
4. Nội Bài về Long Biên 21h 220k
Ai nhận số mấy ib em ạ`;

// Words that name rides close just those, by number, hour or place, and a bare "ok" closes the
// whole list. "Em nhận Nam Định" names the ride that isn't shown, so the three others stay. Where
// the text starts with a called name, the place in that name must not count as the one chosen.
test.each([
  ['em nhận số 2', ['cau_giay', 'long_bien']],
  ['ok 1', ['ha_dong', 'long_bien']],
  ['nhận cuốc 1 và 4 ạ', ['ha_dong']],
  ['em nhận số 1 2 4 nhé', []],
  ['ok 19h', ['ha_dong', 'long_bien']],
  ['ok 7h tối', ['ha_dong', 'long_bien']],
  ['em nhận Hà Đông', ['cau_giay', 'long_bien']],
  ['@Lan Long Biên em nhận Hà Đông', ['cau_giay', 'long_bien']],
  ['ok Long Biên', ['cau_giay', 'ha_dong']],
  ['em nhận Nam Định', ['cau_giay', 'ha_dong', 'long_bien']],
  ['huỷ cuốc số 2 nhé', ['cau_giay', 'long_bien']],
  ['đã chốt Cầu Giấy', ['ha_dong', 'long_bien']],
  ['ok', []],
  ['@Lan Long Biên ok', []],
  ['em nhận ạ', []],
  ['em nhận cả 3', []],
])('below a list of rides "%s" leaves %j', async (text, left) => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: LIST});
  await pass(1000);
  const mentions = text.startsWith('@') ? [{uid: '777', pos: 0, len: '@Lan Long Biên'.length, type: 0 as const}] : [];
  t.zalo.receives({msgId: 'a1', text, senderId: '9', mentions, quote: {...quote('m1').quote, msg: LIST}});
  // One card holds a list: its own match is the ride in front, the others are alternates. A closed
  // card leaves none of them. Sorting makes the result independent of which ride has moved to the
  // front.
  const rides = t.cards().flatMap(card => (isClosed(card) ? [] : [card.match, ...(card.alternateMatches ?? [])]));
  expect(rides.map(({segment}) => segment.destId).sort()).toEqual(left);
  // When the ride in front is taken, another one takes its place on the card. The history entry
  // has to follow, so its hour is compared with that of the card as it is now.
  const {segment} = t.cards()[0]?.match ?? {};
  expect(t.app.saved.getState().rideHistory).toMatchObject([{departureMinute: segment?.departureMinute}]);
});

// The driver himself answers here. Of the two rides at 21h he gets the first in the list, and for
// a bare "ok" the first that he is shown. If he names the ride to Nam Định, which his filter
// hides, he gets none, rather than a wrong one.
test.each([
  ['em nhận 21h ạ', ['ha_dong']],
  ['ok Long Biên', ['long_bien']],
  ['ok', ['cau_giay']],
  ['em nhận Nam Định ạ', []],
])('below a list of rides the driver takes the one that he names, where he is shown it: "%s"', async (text, taken) => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: LIST});
  await pass(1000);
  t.zalo.receives({msgId: 'a1', text, isSelf: true, quote: {...quote('m1').quote, msg: LIST}});
  expect(t.app.rides.activeAcceptedRides().map(({match}) => match.segment.destId)).toEqual(taken);
});

// A line that starts with "9: " is said by another driver who quotes the list; the rest is the
// poster's and quotes nothing. The poster's answer takes its meaning from what was asked: "hết rồi
// em" ends Hà Đông only because somebody has just asked for it. Said to the whole group, the
// similar "hết rồi nhé ae" names no ride and leaves the three open.
test.each([
  [
    ['9: em nhận Hà Đông', 'ok em'],
    ['cau_giay', 'long_bien'],
  ],
  [
    ['9: 19h em đi', 'ok em nhé'],
    ['ha_dong', 'long_bien'],
  ],
  [
    ['9: còn Hà Đông không chị', 'hết rồi em'],
    ['cau_giay', 'long_bien'],
  ],
  [
    ['9: còn Hà Đông không chị', 'có xe rồi em ơi'],
    ['cau_giay', 'long_bien'],
  ],
  [
    ['9: em nhận Cầu Giấy', 'ok em, còn Hà Đông ai đi không'],
    ['ha_dong', 'long_bien'],
  ],
  [['9: ok chị, còn Hà Đông em nhận'], ['cau_giay', 'long_bien']],
  [['xong rồi, còn Hà Đông với Long Biên ạ'], ['cau_giay', 'ha_dong', 'long_bien']],
  [['Hà Đông có xe rồi ạ'], ['cau_giay', 'long_bien']],
  [['Hà Đông xong rồi, còn Cầu Giấy với Long Biên'], ['cau_giay', 'long_bien']],
  [['số 1 xong'], ['ha_dong', 'long_bien']],
  [['ok Hà Đông nhé em'], ['cau_giay', 'long_bien']],
  [['Nội Bài về Hà Đông 21h 300k hết\nNội Bài về Long Biên 21h 220k'], ['cau_giay', 'long_bien']],
  [[`${LIST}\nHà Đông, Cầu Giấy xong`], ['long_bien']],
  [[`${LIST}\nhết cuốc 1 còn cuốc 2, 3`], ['ha_dong', 'long_bien']],
  [[`${LIST}\nchốt hết`], []],
  [['hết rồi nhé ae'], ['cau_giay', 'ha_dong', 'long_bien']],
])('a poster speaks of his list and quotes nothing: %j leaves %j', async (said, left) => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: LIST});
  for (const [index, words] of said.entries()) {
    await pass(10_000);
    // Splitting at a colon and a space and turning the parts round gives the text first, and the
    // sender only where there is one. The list itself has a colon, but a line break follows it, so
    // it stays whole.
    const [text = '', senderId] = words.split(': ').reverse();
    const asking = senderId && {senderId, quote: {...quote('m1').quote, msg: LIST}};
    t.zalo.receives({msgId: `a${index}`, text, ...asking});
  }
  const rides = t.cards().flatMap(card => (isClosed(card) ? [] : [card.match, ...(card.alternateMatches ?? [])]));
  // Some rows write the list a second time. The set keeps a destination that is found more than
  // once from being counted twice.
  expect([...new Set(rides.map(({segment}) => segment.destId))].sort()).toEqual(left);
});

test('a poster tells below his list which ride is gone, and which one is left', async () => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: LIST});
  t.zalo.receives({msgId: 'a1', text: 'Hà Đông hết rồi, còn Cầu Giấy', quote: {...quote('m1').quote, msg: LIST}});
  // The list loses one ride and its card stays open. Closing the whole card would also hide the
  // ride that the poster says is left.
  expect(t.cards().filter(isClosed)).toEqual([]);
  expect(
    t
      .cards()
      .flatMap(matchesOf)
      .map(({segment}) => segment.destId),
  ).not.toContain('ha_dong');
});

// Hour, fare and destination are the same, so only the street named in the answer can tell the two
// apart. The raw line is compared because it shows for certain which one is left.
test('who takes one of two rides out of one district at one hour leaves the other', async () => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', destId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: '9h Ngã Tư Sở - Nội Bài 210k\n9h Thái Hà - Nội Bài 210k'});
  t.zalo.receives({msgId: 'a1', text: 'ok Ngã Tư Sở', senderId: '9'});
  expect(t.cards()).toMatchObject([{match: {segment: {rawSegment: '9h Thái Hà - Nội Bài 210k'}}}]);
  expect(t.cards().filter(isClosed)).toEqual([]);
});

test('"ok em" of a poster with two offers leaves open the one that nobody has asked for', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  t.zalo.receives({msgId: 'm2', text: LATER});
  await pass();
  // Without this answer, "ok em" would go to the newest offer. The driver who has quoted the first
  // post gives the poster's words their subject, so the second post, in front in the list, stays
  // open.
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...quote('m1')});
  t.zalo.receives({msgId: 'a2', text: 'ok em'});
  expect(t.cards().map(isClosed)).toEqual([false, true]);
});

test.each(['', ' after a restart'])(
  'a ride of a list is gone%s also where "1h" was the afternoon for the phone, whose clock is ahead',
  async restarted => {
    const filters = [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})];
    const before = await start({filters});
    await pass(65 * 60_000); // Four hours before.
    // The quote carries a posting time ten minutes before the phone's, so "1h" can be read as
    // another hour from the quoted list than it was from the live post. The ride then has to be
    // found by its place in the list, and not by its minute.
    const postedAtMs = Date.now() - 10 * 60_000;
    const text = 'Nội Bài về Cầu Giấy 1h 350k\nNội Bài về Hà Đông 12h 300k';
    before.zalo.receives({msgId: 'm1', text});
    await pass(4000);
    if (restarted) before.stop();
    // Without a restart this is the same app. With one, the new app knows of the list only what
    // was saved, which must be enough to find the ride that "số 1" means.
    const t = restarted ? await start({memory: before.memory, filters}) : before;
    const {quote: quoted} = answerTo('m1', postedAtMs);
    t.zalo.receives({msgId: 'a1', text: 'em nhận số 1', senderId: '9', quote: {...quoted, msg: text}});
    expect(t.cards()).toMatchObject([{match: {segment: {destId: 'ha_dong'}}}]);
  },
);

// The entries are sent in the order in which they are written: list, single offer, remark. A
// number can only refer to a list, so the remark reaches past the newer post, which has one ride.
// The result isn't sorted: the newer card comes first, then what is left of the list.
test('"số 2 xong", written to nobody, ends the second ride of the list, and not what its poster has offered since', async () => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  for (const [msgId, text] of Object.entries({m1: LIST, m2: 'Nội Bài về Ba Đình 22h 300k', a1: 'số 2 xong'})) {
    t.zalo.receives({msgId, text});
    await pass(20_000);
  }
  const open = t.cards().filter(card => !isClosed(card));
  expect(open.flatMap(matchesOf).map(({segment}) => segment.destId)).toEqual(['ba_dinh', 'cau_giay', 'long_bien']);
});

// Both rides leave at 9h, and the driver has the first. "Số 2" names the other one, so the
// poster's "ok em" is not about his. "9h em đi" could mean either, and `hearOther` gives a ride
// away only where the post offers exactly one.
test.each(['Em nhận số 2', '9h em đi'])(
  'who has a ride of a list keeps it when "%s" is given the next one',
  async text => {
    const t = await start();
    const msg = '9h Nội Bài - Cầu Giấy 300k\n9h Nội Bài - Hà Đông 350k';
    t.zalo.receives({msgId: 'm1', text: msg});
    await pass();
    const [card] = t.cards();
    if (card) await t.app.rides.handleAcceptCard(card);
    const list = {quote: {...quote('m1').quote, msg}};
    t.zalo.receives({msgId: 'ask', text, senderId: '9', senderName: 'Tuấn', ...list});
    t.zalo.receives({msgId: 'a1', text: 'ok em', ...quote('ask')});
    expect(t.app.rides.activeAcceptedRides()).toMatchObject([{match: {segment: {destId: 'cau_giay'}}}]);
  },
);

test('after a broken line the missed offers are shown, without a word, a sound or an answer', async () => {
  const t = await start({filters: accepting});
  const now = Date.now();
  t.zalo.receives({msgId: 'm0', text: `${OFFER} 0911111111`});
  await pass();
  // The first offer was live, so it was spoken and answered. Setting the lengths to 0 empties the
  // recorded lists in place, so that whatever is in them later comes from the replay alone.
  t.phone.spoken.length = t.phone.chimes.length = t.phone.vibrations = t.zalo.sent.length = 0;
  // The first post is 301 seconds old, just over five minutes, and gets no card; the one of 240
  // seconds does. The driver's own post is never an offer to him, and the last one has an id that
  // is known already.
  t.zalo.replays(
    {msgId: 'old', text: `${LATER} 0922222222`, timestampMs: now - 301_000},
    {msgId: 'm1', text: `${LATER} 0933333333`, timestampMs: now - 240_000},
    {msgId: 'own', text: `${LATER} 0944444444`, timestampMs: now - 1000, isSelf: true},
    {msgId: 'm0', text: `${OFFER} 0911111111`, timestampMs: now},
  );
  await pass(5000);
  expect(t.cards().map(({id}) => id)).toEqual(['zws_1234_m1', 'zws_1234_m0']);
  // The five are the live offer, the app's answer to it and the three new messages of the replay.
  // A post that is too old for a card is kept in the chat all the same.
  expect(t.app.chat.state.getState().chatMessages).toHaveLength(5); // With the app's own answer.
  expect(t.phone).toMatchObject({spoken: [], chimes: [], vibrations: 0});
  expect(t.zalo.sent).toEqual([]);
});

test('a phone whose clock is ten minutes ahead misses nothing either, and can answer after a restart', async () => {
  const t = await start();
  const ahead = 600_000;
  // The sample tells the app what time it is at the messenger: ten minutes earlier than on the
  // phone. Without it both posts would look more than ten minutes old and be passed over.
  t.zalo.clients[0]?.getClockOffset().recordSample(Date.now() - ahead);
  t.zalo.receives({msgId: 'm1', text: `${OFFER} 0911111111`, timestampMs: Date.now() - ahead});
  t.zalo.replays({msgId: 'm2', text: `${LATER} 0922222222`, timestampMs: Date.now() - ahead - 60_000});
  await pass(5000);
  // The times are in the phone's clock: the offset has been added back, so the ages are the real
  // ones, 65 and 5 seconds after the pause.
  expect(t.cards().map(({message}) => message.receivedAtMs)).toEqual([Date.now() - 65_000, Date.now() - 5000]);
  expect(t.zalo.asked).toMatchObject([{way: 'requestOlderHistory'}]);

  t.stop();
  const {cards} = await start({memory: t.memory});
  expect(cards().map(({zaloQuoteRef}) => zaloQuoteRef?.msgId)).toEqual(['m2', 'm1']);
});

// The "ok" is 150 seconds old and the live offer is newer than that, so it can't be meant. The
// post from 200 seconds ago stood there then. The marks are compared by card id, as the order of
// the cards isn't the point here.
test('an answer out of the history means what stood in the group when it was written', async () => {
  const t = await start();
  const now = Date.now();
  t.zalo.receives({msgId: 'new', text: `${LATER} 0987654321`});
  t.zalo.replays(
    {msgId: 'm1', text: `${OFFER} 0912345678`, timestampMs: now - 200_000},
    {msgId: 'a1', text: 'ok', timestampMs: now - 150_000},
  );
  await pass();
  const taken = t.cards().map(({id, takenByOther = false}) => [id, takenByOther]);
  expect(Object.fromEntries(taken)).toEqual({zws_1234_new: false, zws_1234_m1: true});
});

// Counted from the first post, the second comes after 100 seconds and the "ok" after 150. That is
// more than two minutes from the first, but only 50 seconds from the second, so the answer counts
// only if the card has taken over the time of the later post.
test('an offer that was posted again while the line was down can be answered out of the history', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: `${OFFER} 0912345678`});
  await pass(250_000);
  const now = Date.now();
  t.zalo.replays(
    {msgId: 'm2', text: `${OFFER} 0912345678`, timestampMs: now - 150_000},
    {msgId: 'a1', text: 'ok', timestampMs: now - 100_000},
  );
  await pass();
  expect(t.cards()).toMatchObject([{bumpCount: 1, takenByOther: true}]);
});

test('a second broken line cuts no replay short, a new login does', async () => {
  const t = await start();
  const missed = Array.from({length: 5}, (_, i) => ({msgId: `m${i}`, text: `${OFFER} 091234567${i}`}));
  t.zalo.replays(...missed);
  // Signing in again as the same driver makes a second client while the five missed posts are
  // still being worked through. The five cards show that the work went on.
  await t.app.zalo.connectDirectZaloSession({cookies: 'session=1;a', imei: 'phone-1', uid: 'driver'});
  await pass();
  expect(t.zalo.clients).toHaveLength(2);
  expect(t.cards()).toHaveLength(5);

  // These five have new ids and new phone numbers, so they would make five more cards. Signing out
  // right after must stop the work before it is done, hence fewer than ten.
  t.zalo.replays(...missed.map(({msgId}) => ({msgId: `${msgId}x`, text: `${OFFER} 098765432${msgId.slice(1)}`})));
  t.app.zalo.logoutZaloSession();
  await pass();
  expect(t.cards().length).toBeLessThan(10);
});

// The three that count are "live", "m1" and "m0". The very first replay counts nothing, as no line
// had been lost before it. The driver's own words, another group's, those known already and one
// older than the last known message are left out.
test('what was written in watched groups while the line was down is unread, and what was known or is older is not', async () => {
  const t = await start();
  const now = Date.now();
  // `more` is spread last, so a call can turn the message into the driver's own or move it to
  // another group.
  const write = (msgId: string, minutesAgo: number, more = {}) => ({
    ...{msgId, text: 'Số khách đây anh', timestampMs: now - minutesAgo * 60_000},
    ...more,
  });
  const unread = () => t.app.chat.state.getState().unreadByThread;
  t.zalo.replays(write('first', 30));
  expect(unread()).toEqual(new Map());
  t.zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  t.zalo.connection().markConnected('');
  t.zalo.receives(write('live', 0));
  const other = {threadId: '99', groupName: 'Nhóm lạ'};
  t.zalo.replays(write('m1', 20), write('own', 19, {isSelf: true}), write('m2', 1, other), write('live', 0));
  t.zalo.replays(write('old', 40), write('first', 30), write('m0', 25));
  t.zalo.replays(write('heard', 10)); // The driver reads back: it was live, and is not kept any more.
  expect(unread()).toEqual(new Map([['1234', 3]]));
});

/**
 * What the web page can tell of a message: no message id and no sender id, only names and a group.
 * The tests add the text, and a time of 0 where the page has none.
 */
const onPage = {groupId: '1234', groupName: 'Hội Xe', senderName: 'Anh Ba', hasVoiceNote: false, isMention: false};

test('while there is no line the web page brings the offers, also those without a time', async () => {
  const t = await start({filters: accepting});
  const tell = (text: string) => t.phone.pageTells('onZaloMessage', {...onPage, text, timestampMs: 0});
  tell(`${OFFER} 0911111111`);
  // While the app's own line is up, the page's messages are ignored, or each offer would come in
  // twice.
  expect(t.cards()).toEqual([]);

  t.zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  // The first of these was told before and ignored then, so it still counts as new. The three
  // posts differ only in the phone number.
  for (const phone of ['0911111111', '0922222222', '0933333333']) tell(`${OFFER} ${phone}`);
  await pass();
  expect(t.cards()).toHaveLength(3);
  // Neither an id nor a time comes with them, so the app has to make up ids. If two were alike,
  // one message would replace the other.
  expect(new Set(t.app.chat.state.getState().chatMessages.map(({msgId}) => msgId)).size).toBe(3);
  expect(t.phone.pageReplies).toHaveLength(1); // The driver can drive one of them: all leave at the same hour.
  expect(t.zalo.sent).toEqual([]);
});

/**
 * A private thread carries the id of the person at the other end, so thread and sender are the
 * same. Tests that use this post their offer with `senderId: 'poster'`, or the private words would
 * come from a stranger.
 */
const PRIVATE = {threadType: 'USER' as const, threadId: 'poster', senderId: 'poster', senderName: 'Lan'};

test('after two hours without a line a private call-off frees the driver, unless it came before his ride', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: LATER, senderId: 'poster'});
  await pass();
  const [card] = t.cards();
  if (card) await t.app.rides.handleAcceptCard(card);
  const answer = {...PRIVATE, text: 'khách huỷ rồi em'};
  // Written a minute before he took the ride, so it must be about something else: `isStillHis`
  // counts only what was said from his acceptance on.
  t.zalo.replays({...answer, msgId: 'm2', timestampMs: Date.now() - 60_000});
  await pass(121 * 60_000);
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
  // Time has moved on by 121 minutes and this is 120 minutes old, so it was written about a minute
  // after he took the ride. That is late news, but the ride at 20h is still ahead of him, and it
  // ends.
  t.zalo.replays({...answer, msgId: 'm3', timestampMs: Date.now() - 120 * 60_000});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
});

test('"khách 14h huỷ rồi" ends no ride of the driver that leaves in the morning', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: 'Nội Bài về Cầu Giấy 350k đón 10h'});
  await pass();
  const [card] = t.cards();
  if (card) await t.app.rides.handleAcceptCard(card);
  // He is called by his name, so the words are for him, but 14h doesn't fit his ride at 10h.
  // Nothing is ended and he reads the message himself; the second one names his hour and ends the
  // ride.
  t.zalo.receives({msgId: 'a1', text: '@Bạn khách 14h huỷ rồi ạ', ...toHim});
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
  expect(t.app.rides.state.getState().recentDmAlert?.text).toBe('@Bạn khách 14h huỷ rồi ạ');
  t.zalo.receives({msgId: 'a2', text: '@Bạn khách 10h huỷ rồi ạ', ...toHim});
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
});

test('a call-off to the whole group ends no ride that the driver has taken since, when the app reads it late', async () => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: 'Nội Bài về Cầu Giấy 400k 22h', senderId: 'lan'});
  // The first ride was taken sixty hours before and is another poster's. The second was taken just
  // now, and the call-off of its poster is half an hour old: it fits the road, but was written
  // before this ride was even posted.
  await pass(60 * 60_000);
  const timestampMs = Date.now() - 30 * 60_000;
  t.zalo.receives({msgId: 'm2', text: LATER, senderId: 'poster'});
  await pass(1000);
  t.zalo.replays({msgId: 'm3', text: 'khách Cầu Giấy huỷ rồi ạ', senderId: 'poster', timestampMs});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(2);
});

test('a call-off counts though the clock of the phone was put back after the driver took the ride', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: LATER, senderId: 'poster'});
  await pass();
  const [card] = t.cards();
  if (card) await t.app.rides.handleAcceptCard(card);
  // Now the acceptance lies 20 minutes in the future, and the new message seems to be older than
  // it. `isStillHis` allows for that: when the time of the "ok" is later than the present, the
  // comparison says nothing and is left aside.
  vi.setSystemTime(Date.now() - 20 * 60_000);
  t.zalo.receives({...PRIVATE, msgId: 'm2', text: 'khách huỷ rồi em'});
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
});

// Walks through one conversation step by step, and each step relies on the one before. The first
// private message comes before the sender has posted anything and isn't shown; the one from a
// blocked sender isn't either, though he has posted an offer.
test('a poster who answers in private is heard, also one from before the line was lost', async () => {
  const blocked = {blockedZaloId: 'pest', displayName: 'Bom', createdAtMs: 1};
  const t = await start({saved: {blockedSenders: [blocked]}});
  const alert = () => t.app.rides.state.getState().recentDmAlert?.text;
  const answer = {...PRIVATE, msgId: 'm2', text: 'ok em đi đi anh'};
  t.zalo.receives({...answer, msgId: 'm0'});
  t.zalo.receives({msgId: 'm1', text: OFFER, senderId: 'poster'});
  t.zalo.receives({msgId: 'm9', text: 'Nội Bài về Cầu Giấy 390k đón 9h30', senderId: 'pest'});
  await pass();
  t.zalo.receives({...answer, msgId: 'm8', threadId: 'pest', senderId: 'pest'});
  expect(alert()).toBeUndefined();

  t.zalo.receives(answer);
  expect(alert()).toBe('ok em đi đi anh');
  t.app.rides.handleDismissDmAlert();
  // The first of the two is known already and was dismissed, so only the other one may raise the
  // alert again, although it was written a minute ago.
  t.zalo.replays(answer, {...answer, msgId: 'm3', text: 'tới đâu rồi em', timestampMs: Date.now() - 60_000});
  await pass();
  expect(alert()).toBe('tới đâu rồi em');
  const before = {timestampMs: Date.now() - 120_000, text: 'còn cuốc không chị'};
  // Both are two minutes old, older than the message on show. An old question of the driver's
  // doesn't count as his answer to it, and an old remark of the poster's doesn't replace it. Only
  // what he writes afterwards takes the alert away.
  t.zalo.replays({...PRIVATE, ...before, msgId: 'm10', isSelf: true, senderId: 'driver'});
  t.zalo.replays({...answer, ...before, msgId: 'm11'});
  await pass();
  expect(alert()).toBe('tới đâu rồi em');
  t.zalo.receives({...PRIVATE, msgId: 'm4', text: 'em tới rồi', isSelf: true, senderId: 'driver'});
  expect(alert()).toBeUndefined();

  t.zalo.receives({...PRIVATE, msgId: 'm5', text: '', hasVoiceNote: true});
  expect(alert()).toBe('Tin nhắn thoại');
  t.app.rides.handleOpenDmAlert('poster');
  expect(t.app.chat.view.getState().thread).toMatchObject({threadId: 'poster', threadName: 'Lan'});
  // The conversation is open on the screen, so he can see the message and needs no alert. Once he
  // has gone to another tab, the next one raises it again.
  t.zalo.receives({...answer, msgId: 'm6'});
  expect(alert()).toBeUndefined();
  t.app.nav.openTab('canh-me');
  t.zalo.receives({...answer, msgId: 'm7'});
  // Five minutes is the limit: after 299 seconds the alert is still there, after 301 it is gone.
  await pass(299_000);
  expect(alert()).toBeDefined();
  await pass(2000);
  expect(alert()).toBeUndefined();
});

describe('what a poster writes of a ride that he has still to drive', () => {
  const NOTICE = 'mai khách đón ở 25 Lê Trọng Tấn';
  // Gives each test below an app whose driver has taken the ride at 20h and has just been told by
  // its poster where the customer waits. The private message has to come after the ride is his.
  async function hear() {
    const t = await start({filters: accepting});
    t.zalo.receives({msgId: 'm1', text: LATER, senderId: 'poster'});
    await pass(1000);
    t.zalo.receives({...PRIVATE, msgId: 'm2', text: NOTICE});
    return t;
  }
  // The result is `unknown` so that plain calls, promises and lists fit alike; the restart test
  // waits for whatever comes back.
  type Act = (t: Awaited<ReturnType<typeof start>>) => unknown;
  const alertOf = (t: Parameters<Act>[0]) => t.app.rides.state.getState().recentDmAlert?.text;

  // Only the time in which he can see the alert counts. He has 60 seconds before he leaves and 239
  // after he is back, 299 in all, and the hour between adds nothing. Two more seconds take it past
  // 300.
  test.each<[string, leaves: Act, comesBack: Act]>([
    ['drives by the map', t => t.app.nav.openTab('map'), t => t.app.nav.openTab('canh-me')],
    ['has another app open', t => t.phone.runState('background'), t => t.phone.runState('active')],
  ])('is shown to him for five minutes, however long he %s meanwhile', async (_, leaves, comesBack) => {
    const t = await hear();
    await pass(60_000);
    leaves(t);
    await pass(3_600_000);
    comesBack(t);
    await pass(239_000);
    expect(alertOf(t)).toBe(NOTICE);
    await pass(2000);
    expect(alertOf(t)).toBeUndefined();
  });

  test.each<[string, string | undefined, Act]>([
    ['nothing', NOTICE, () => {}],
    ['read it', undefined, t => t.app.rides.handleOpenDmAlert('poster')],
    ['closed it', undefined, t => t.app.rides.handleDismissDmAlert()],
    [
      'answered it',
      undefined,
      t => t.zalo.receives({...PRIVATE, msgId: 'm3', text: 'vâng chị', isSelf: true, senderId: 'driver'}),
    ],
    ['signed out', undefined, t => t.app.zalo.logoutZaloSession()],
    ['driven it', undefined, t => t.app.rides.activeAcceptedRides().map(t.app.rides.handleCompleteRide)],
  ])('after a restart, and he had done %s: %s', async (_, text, act) => {
    const before = await hear();
    await act(before);
    before.stop();
    // The second column is what the new app shows. The notice is kept over a restart only while he
    // has done nothing that settles it; a dismissed one that came back would look like news.
    expect(alertOf(await start({memory: before.memory}))).toBe(text);
  });
});

test('what several posters write in private is seen one after the other, also when it comes late', async () => {
  const t = await start();
  const alert = () => t.app.rides.state.getState().recentDmAlert?.text;
  t.zalo.receives({msgId: 'm1', text: OFFER, senderId: 'poster'});
  t.zalo.receives({msgId: 'm2', text: 'Nội Bài về Cầu Giấy 390k đón 9h30', senderId: 'lan'});
  await pass();
  // This one is 20 minutes old and arrives after the other poster's live message. It must not push
  // that one aside, but wait behind it; opening the first conversation brings it up.
  const late = {...PRIVATE, msgId: 'm3', text: 'đón 12 Trần Thái Tông', timestampMs: Date.now() - 20 * 60_000};
  t.zalo.receives({...PRIVATE, msgId: 'm4', threadId: 'lan', senderId: 'lan', text: 'chuyến VN216'});
  t.zalo.replays(late);
  await pass(2000);
  expect(alert()).toBe('chuyến VN216');
  t.app.rides.handleOpenDmAlert('lan');
  expect(alert()).toBe('đón 12 Trần Thái Tông');
});

test('whoever the driver has written to is heard as well: he may give a ride back', async () => {
  const t = await start();
  const taker = {threadType: 'USER', threadId: '71'} as const;
  const say = (msgId: string, text: string) => t.zalo.receives({...taker, msgId, senderId: '71', text});
  const alert = () => t.app.rides.state.getState().recentDmAlert?.text;
  say('m1', 'Chào anh');
  expect(alert()).toBeUndefined();
  // From here on the sender is somebody whom the driver has written to. The greeting before this
  // line raised no alert, the words after it do, though this person has never posted a ride.
  t.zalo.receives({...taker, msgId: 'm2', isSelf: true, senderId: 'driver', text: 'SĐT khách: 0912345678'});
  say('m3', 'Em hỏng xe, trả cuốc anh nhé');
  expect(alert()).toBe('Em hỏng xe, trả cuốc anh nhé');
});

test('a poster who tells another driver that his customer has cancelled leaves ours his', async () => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  // The mention calls somebody else, so `findAddress` finds no word to the driver, and a message
  // with mentions isn't taken as said to nobody in particular either. Both ways to end his ride
  // are closed, though "khách huỷ rồi" alone would do it.
  t.zalo.receives({msgId: 'm2', text: '@Ba khách huỷ rồi em nhé', mentions: [{uid: '888', pos: 0, len: 3, type: 0}]});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
});

// The minutes count from midnight: 1200 is 20h, 1260 is 21h. Both rides go to Cầu Giấy, so the
// place alone doesn't say which one has a car, and nothing is removed unless the hour is named.
test.each([
  ['Cầu Giấy 20h có xe rồi ạ, còn 21h', [1260]],
  ['Cầu Giấy có xe rồi ạ', [1200, 1260]],
])('of a list stay, when its poster writes "%s"', async (text, minutes) => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: 'Nội Bài về Cầu Giấy\n20h 1 khách 350k\n21h 2 khách 400k'});
  await pass();
  t.zalo.receives({msgId: 'm2', text});
  await pass();
  const [card] = t.cards();
  const rides = card ? [card.match, ...(card.alternateMatches ?? [])] : [];
  expect(rides.map(({segment}) => segment.departureMinute)).toEqual(minutes);
});

test('a customer whom nobody knows is heard while the driver has a ride to drive', async () => {
  const t = await start({filters: accepting});
  const alert = () => t.app.rides.state.getState().recentDmAlert?.text;
  // The text is also the message id, so each call must say something new, or it would pass for the
  // same message again.
  const say = (text: string) =>
    t.zalo.receives({msgId: text, text, senderId: '72', senderName: 'Hương', threadType: 'USER', threadId: '72'});
  say('Chào anh');
  expect(alert()).toBeUndefined();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  say('Em là khách chị Lan, em đợi ở cột 9 nhé');
  expect(alert()).toBe('Em là khách chị Lan, em đợi ở cột 9 nhé');
  t.app.rides.handleDismissDmAlert();
  // After two hours the ride at 8h30 is over. Strangers are heard because a customer may be among
  // them, and now he expects none.
  await pass(2 * 3_600_000);
  say('Mời anh vay vốn');
  expect(alert()).toBeUndefined();
});

test('of what was written in private hours ago only the words of his posters are shown', async () => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: LATER, senderId: 'poster'});
  await pass(3 * 3_600_000);
  const timestampMs = Date.now() - 2 * 3_600_000;
  // The stranger's message is one second newer, so it would be the one on show if both were let
  // through.
  t.zalo.replays(
    {...PRIVATE, msgId: 'm2', text: 'đón ở cột 12', timestampMs},
    {...PRIVATE, msgId: 'm3', text: 'tối nhậu không', threadId: '72', senderId: '72', timestampMs: timestampMs + 1000},
  );
  await pass();
  expect(t.app.rides.state.getState().recentDmAlert?.text).toBe('đón ở cột 12');
});

/**
 * Stands for a second group. A test has to put 5678 among its watched groups, or these posts are
 * ignored.
 */
const ELSEWHERE = {threadId: '5678', groupName: 'Xe Ghép'};

/** As the messenger quotes a post of the ride's poster. */
const answerTo = (msgId: string, postedAtMs: number) => ({
  quote: {...quote(msgId).quote, ts: postedAtMs, fromD: 'Anh Tuấn'},
});

// The columns are the minutes between two posts, the groups in which they appear, and the index of
// the post that is taken. Posts 11 minutes apart get cards of their own, closer ones share a card;
// either way, taking one post must close each card of that ride.
test.each([
  ['in another group', 0.1, [{}, ELSEWHERE], 1],
  ['that is neither the first nor the last', 2, [{}, {}, {}], 1],
  ['that has a later one on a card of its own', 11, [{}, {}], 0],
  ['that has an older one on a card of its own', 11, [{}, {}], 1],
])('an offer is gone for the driver when another one takes its post %s', async (_, minutes, groups, taken) => {
  const t = await start({watched: ['1234', '5678']});
  const postedAtMs: number[] = [];
  for (const [index, group] of groups.entries()) {
    // The time is noted before the post is received, because the quote built below must carry the
    // posting time of just the post that is taken.
    postedAtMs.push(Date.now());
    t.zalo.receives({msgId: `m${index}`, text: OFFER, ...group});
    await pass(minutes * 60_000);
  }
  const quoting = answerTo(`m${taken}`, postedAtMs[taken] ?? 0);
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...groups[taken], ...quoting});
  // The check after this one would also pass with no cards at all, so there has to be at least
  // one.
  expect(t.cards().length).toBeGreaterThan(0);
  expect(t.cards().filter(card => !isTakenByOther(card))).toEqual([]);
});

/**
 * Private talk of the poster who is used when a post names no sender. `PRIVATE` is for the tests
 * that post as "poster" instead; mixing the two would make it a stranger's message.
 */
const inPrivate = {threadId: '777', threadType: 'USER'} as const;

// The post has a number of its own. Words that give the customer's number replace it, as text
// below his "ok" or as a shared contact. A number for a bank transfer, or one to ring on arrival,
// isn't the customer's and changes nothing.
test.each([
  ['below his "ok"', {text: 'ok em, 0987 654 321 cô Thêu 12 Trần Phú nhé'}, '0987654321'],
  ['in private', {text: '👤 Danh thiếp: Cô Thêu (0987654321)', ...inPrivate}, '0987654321'],
  ['for his account', {text: 'ck em 20k, stk 0987654321 MB', ...inPrivate}, '0912345678'],
  ['for himself', {text: 'tới nơi gọi em 0987654321', ...inPrivate}, '0912345678'],
])('the driver calls the customer by the number that the poster gives him %s', async (_, given, phone) => {
  const before = await start();
  before.zalo.receives({msgId: 'm1', text: `${LATER} lh 0912345678`});
  await pass(1000);
  before.zalo.receives({msgId: 'own', text: 'ok', isSelf: true, senderId: 'driver', ...quote('m1')});
  await pass(1000);
  before.zalo.receives({msgId: 'a1', ...given});
  await pass(1000);
  // Whether the number counts or not, he gets to read the message. The number itself is looked up
  // only after a restart, so it must have been saved with the ride.
  expect(before.app.rides.state.getState().recentDmAlert?.text).toBe(given.text);
  before.stop();
  const t = await start({memory: before.memory});
  expect(t.app.rides.activeAcceptedRides().map(phoneOf)).toEqual([phone]);
});

test('an offer is gone when another one takes it dearer in another group, though the driver has no time for it by now', async () => {
  const t = await start({watched: ['1234', '5678']});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  const other = {senderId: '888', senderName: 'Chị Hoa'};
  t.zalo.receives({msgId: 'm2', text: 'Nội Bài về Cầu Giấy 400k đón 8h45', ...other});
  await pass();
  const [his] = t.cards();
  // The driver takes the ride at 8h45, which leaves no room for the one at 8h30. That one keeps
  // its card, and must still be found when its later post in the other group, dearer by 30k, is
  // taken.
  if (his) await t.app.rides.handleAcceptCard(his);
  const dearer = OFFER.replace('350k', '380k');
  for (const text of [OFFER, dearer]) t.zalo.receives({msgId: text, text, ...ELSEWHERE});
  const {quote: quoted} = answerTo(dearer, Date.now());
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...ELSEWHERE, quote: {...quoted, msg: dearer}});
  expect(t.cards().map(({id, takenByOther}) => [id, takenByOther])).toEqual([
    ['zws_1234_m2', undefined],
    ['zws_1234_m1', true],
  ]);
});

/**
 * The same ride for 20k less. Hour and road are unchanged, so it can be recognised as the ride of
 * the earlier post.
 */
const CHEAPER = OFFER.replace('350k', '330k');

test('an offer is gone with its older card when another one takes it elsewhere for a new price', async () => {
  const t = await start({watched: ['1234', '5678']});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  // Twelve minutes are enough for the cheaper post to get a card of its own. The answer quotes a
  // third post, in the other group, and has to close both cards: the one with the same fare and
  // the older one with the old fare.
  await pass(12 * 60_000);
  t.zalo.receives({msgId: 'm2', text: CHEAPER});
  t.zalo.receives({msgId: 'm3', text: CHEAPER, ...ELSEWHERE});
  await pass();
  const {quote: quoted} = answerTo('m3', Date.now());
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...ELSEWHERE, quote: {...quoted, msg: CHEAPER}});
  expect(t.cards().map(isTakenByOther)).toEqual([true, true]);
});

test('an offer is gone for the driver also when another one takes a post from before the app was started', async () => {
  const postedAtMs = new Date(2026, 2, 2, 7, 55).getTime();
  const t = await start();
  t.zalo.receives({msgId: 'm2', text: OFFER});
  await pass();
  // The app has never seen the quoted post. It can only go by the words, the poster's name and the
  // posting time in the quote, and these lead to the ride that he has posted again since.
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...answerTo('m1', postedAtMs)});
  expect(t.cards().map(isTakenByOther)).toEqual([true]);
});

// The dismissed card is gone, but its post has to be remembered with its time, even over the
// restart. Otherwise the answer would point at nothing, and the repeated post would go on being
// offered.
test('an answer to a post that the driver has dismissed, even before a restart, closes the next post of that ride', async () => {
  const before = await start();
  const postedAtMs = Date.now();
  before.zalo.receives({msgId: 'm1', text: OFFER});
  await pass();
  before.app.rides.handleDismissCard('zws_1234_m1');
  await pass(1000);
  before.stop();
  const t = await start({memory: before.memory});
  await pass(5 * 60_000);
  t.zalo.receives({msgId: 'm2', text: OFFER});
  await pass();
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...answerTo('m1', postedAtMs)});
  expect(t.cards().map(isClosed)).toEqual([true]);
});

test('a ride is called off below its first post, which the phone has missed, though one like it was called off before', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  t.zalo.receives({msgId: 'a1', text: 'khách huỷ', ...answerTo('m1', Date.now())});
  // Three posts in the same words: one at the start, called off at once, one after 12 minutes that
  // never arrived, one after 16. The quote carries the time of the second, which is nearer to the
  // third, so the call-off must not be spent on the card that is closed already.
  await pass(12 * 60_000);
  const missedAtMs = Date.now();
  await pass(4 * 60_000);
  t.zalo.receives({msgId: 'm3', text: OFFER});
  await pass();
  t.zalo.receives({msgId: 'a2', text: 'khách huỷ', ...answerTo('m2', missedAtMs)});
  expect(t.cards().map(isClosed)).toEqual([true, true]);
});

test('a ride that was called off and offered anew is gone when another one takes a post that the phone has missed', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  t.zalo.receives({msgId: 'a1', text: 'khách huỷ', ...answerTo('m1', Date.now())});
  // Here the gaps are only two and six minutes. The first card was cancelled, so the later post
  // opens a new one and doesn't count as its repetition; the stranger's answer to the post between
  // them has to reach that new card.
  await pass(2 * 60_000);
  const missedAtMs = Date.now();
  await pass(4 * 60_000);
  t.zalo.receives({msgId: 'm3', text: OFFER});
  await pass();
  t.zalo.receives({msgId: 'a2', text: 'nhận', senderId: '9', ...answerTo('m2', missedAtMs)});
  expect(t.cards().map(isClosed)).toEqual([true, true]);
});

test('a dismissed ride that somebody else has taken since comes back as gone', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass();
  const [card] = t.cards();
  if (!card) throw new Error('No card');
  t.app.rides.handleDismissCard(card.id);
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...quote('m1')});
  // The card that is put back is the copy from before the answer, without any mark of it. The app
  // must have kept the answer to a dismissed post, or the driver would accept a ride that is gone.
  t.app.rides.restoreDismissedCard(card);
  await t.app.rides.handleAcceptCard(card);
  expect(t.cards().map(isTakenByOther)).toEqual([true]);
  expect(t.zalo.sent).toEqual([]);
});

test('who takes a ride and looks for a driver on that road himself takes the one that he quotes', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  const other = {senderId: '888', senderName: 'Chị Hoa'};
  t.zalo.receives({msgId: 'm2', text: LATER, ...other});
  await pass();
  // He has an open offer himself, and it is the newer one. The quote outweighs both: it names the
  // first post, so his own offer stays as it is.
  t.zalo.receives({msgId: 'a1', text: 'em nhận ạ', ...other, ...quote('m1')});
  expect(t.cards().map(({id, takenByOther}) => [id, takenByOther])).toEqual([
    ['zws_1234_m2', undefined],
    ['zws_1234_m1', true],
  ]);
});

test('the offer of another poster in the same words changes nothing about a ride', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(10_000);
  t.zalo.receives({msgId: 'm2', text: OFFER, senderId: '888', senderName: 'Chị Hoa'});
  await pass();
  // The words are the same, but the poster isn't. If the second post had been counted as one of
  // the first ride's, its deletion could have withdrawn that ride, or the card could now quote the
  // wrong message.
  t.zalo.recalls({msgId: 'm2'});
  expect(t.cards()).toMatchObject([{zaloQuoteRef: {msgId: 'm1'}}]);
  expect(t.cards().map(isClosed)).toEqual([false]);
});

test('who takes the ride of one poster leaves that of another in the same words', async () => {
  const t = await start({watched: ['1234', '5678']});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(11 * 60_000);
  t.zalo.receives({
    msgId: 'm2',
    text: OFFER,
    senderId: '888',
    senderName: 'Chị Hoa',
    threadId: '5678',
    groupName: 'Xe Ghép',
  });
  // The quote gives the poster's name beside the id. Only the first of the two rides is his, so
  // the one of the other poster, 11 minutes later in another group, stays open.
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', quote: {...quote('m1').quote, fromD: 'Anh Tuấn'}});
  await pass();
  expect(t.cards().filter(card => !isClosed(card))).toMatchObject([{id: 'zws_5678_m2'}]);
});

test.each<[string, (t: Awaited<ReturnType<typeof start>>) => unknown, left: string]>([
  [
    'takes it below its own post',
    t => t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...quote('m1')}),
    'ha_dong',
  ],
  ['deletes the list', t => t.zalo.recalls({msgId: 'm2'}), 'cau_giay'],
])('of a ride that its poster adds to a list, the right ones are left when somebody %s', async (_, act, left) => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(60_000);
  // The list repeats the first ride and adds one to Hà Đông. When somebody takes the single post,
  // only the added ride is left; when the list is deleted, the ride that has its own post is left.
  t.zalo.receives({msgId: 'm2', text: `${OFFER}\n19h Nội Bài - Hà Đông 300k`});
  await pass();
  act(t);
  await pass();
  const open = t.cards().filter(card => !isClosed(card));
  expect(open.flatMap(matchesOf).map(({segment}) => segment.destId)).toEqual([left]);
});

test.each(['shown', 'dismissed'])(
  'the next customer of a poster stays on offer when an answer means the one before him, %s',
  async before => {
    const t = await start();
    const postedAtMs = Date.now();
    t.zalo.receives({msgId: 'm1', text: OFFER});
    await pass();
    if (before === 'dismissed') t.app.rides.handleDismissCard('zws_1234_m1');
    t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...answerTo('m1', postedAtMs)});
    // After 11 minutes the same words mean a new customer. The late call-off carries the time of
    // the first post and has to stay with that one, whether its card is still shown or was
    // dismissed.
    await pass(11 * 60_000);
    t.zalo.receives({msgId: 'm2', text: OFFER});
    await pass();
    t.zalo.receives({msgId: 'a2', text: 'khách huỷ', ...answerTo('m1', postedAtMs)});
    expect(t.cards().filter(card => !isClosed(card))).toMatchObject([{id: 'zws_1234_m2'}]);
  },
);

test('who takes one of the two posts of a ride is not offered the other, nor the next', async () => {
  const t = await start();
  for (const msgId of ['m1', 'm2']) {
    t.zalo.receives({msgId, text: OFFER});
    await pass(11 * 60_000);
  }
  // The two posts have a card each, the newer one in front. He takes that one, and the check after
  // it allows just one card: the older goes, and a third post brings none, because at 8h30 there
  // is only the one ride.
  const [latest, ...others] = t.cards();
  expect(others).toHaveLength(1);
  if (latest) await t.app.rides.handleAcceptCard(latest);
  t.zalo.receives({msgId: 'm3', text: OFFER});
  await pass();
  expect(t.cards()).toMatchObject([{id: latest?.id, lifecycleStatus: 'accepted_by_me'}]);
});

// The post names one passenger and no hour, so the same words again can well mean the next
// passenger. Treating them as a repetition of the ride that he has would keep further ones from
// him.
test.each([
  ['every 20 minutes', 20],
  ['every 6 minutes', 6],
])(
  'who has taken a passenger hears of the next ones, whom a dispatcher offers in the same words %s',
  async (...row) => {
    const [, minutes] = row;
    const t = await start();
    const passenger = 'Nội Bài về Cầu Giấy 150k 1 khách';
    t.zalo.receives({msgId: 'm0', text: passenger});
    await pass();
    const [card] = t.cards();
    if (card) await t.app.rides.handleAcceptCard(card);
    // Counts minutes, and also makes the message ids differ. In steps of 20 it sends three posts,
    // at 1, 21 and 41; in steps of 6 it sends ten.
    for (let sinceMs = 1; sinceMs <= 60; sinceMs += minutes) {
      await pass(minutes * 60_000);
      t.zalo.receives({msgId: `m${sinceMs}`, text: passenger});
    }
    await pass();
    expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
    expect(t.cards().length).toBeGreaterThan(1);
    expect(t.phone.spoken.length).toBeGreaterThan(1);
  },
);

test('who has a passenger keeps him when the next one, offered in the same words, is called off', async () => {
  const t = await start();
  const passenger = 'Nội Bài về Cầu Giấy 150k 1 khách';
  t.zalo.receives({msgId: 'm1', text: passenger});
  await pass();
  const [card] = t.cards();
  if (card) await t.app.rides.handleAcceptCard(card);
  await pass(12 * 60_000);
  const timestampMs = Date.now() - 30_000;
  // The call-off arrives before the post that it quotes. At that moment the only ride in these
  // words is the one he has had for 12 minutes, and only the time in the quote shows that another
  // one is meant.
  t.zalo.replays(
    {msgId: 'a1', text: 'khách huỷ nhé', quote: {...quote('m2').quote, msg: passenger, ts: timestampMs}},
    {msgId: 'm2', text: passenger, timestampMs},
  );
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{id: 'zws_1234_m1'}]);
});

test('who has a passenger keeps him after a restart, too, when the next one, whom he did not want, is called off', async () => {
  const before = await start();
  before.zalo.receives({msgId: 'm1', text: OFFER});
  await pass();
  const [card] = before.cards();
  if (card) await before.app.rides.handleAcceptCard(card);
  await pass(12 * 60_000);
  const nextAtMs = Date.now();
  before.zalo.receives({msgId: 'm2', text: OFFER});
  await pass();
  before.app.rides.handleDismissCard('zws_1234_m2');
  await pass(1000);
  before.stop();
  const t = await start({memory: before.memory});
  // The quoted post was dismissed before the restart. The app still has to know that it was
  // another ride, by its posting time, or the call-off would fall on the ride in the same words
  // that he has taken.
  t.zalo.receives({msgId: 'a1', text: 'khách huỷ nhé', ...answerTo('m2', nextAtMs)});
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{id: 'zws_1234_m1'}]);
});

test.each(['ok', 'huỷ cuốc', 'đã chốt'])('a ride stays the driver\'s when somebody else writes "%s"', async text => {
  const t = await start();
  const postedAtMs = Date.now();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  t.zalo.receives({msgId: 'own', text: 'ok', isSelf: true, ...answerTo('m1', postedAtMs)});
  // He bears the poster's name, but not his id. `isStillHis` follows the driver's "ok" to the post
  // that it quotes and finds another sender there, so none of these words touch the ride, with or
  // without a quote.
  const other = {text, senderId: '888', senderName: 'Anh Tuấn'};
  t.zalo.receives({msgId: 'a1', ...other});
  t.zalo.receives({msgId: 'a2', ...other, ...answerTo('m1', postedAtMs)});
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
  expect(t.cards().map(isClosed)).toEqual([false]);
  expect(t.phone.toasts).toEqual([]);
});

test("a poster calls a ride off under the driver's own answer, and confirms it there", async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass();
  const [card] = t.cards();
  if (card) await t.app.rides.handleAcceptCard(card);
  // Built only after the ride is accepted, as the answer's id exists only from then on. The owner
  // is the driver, so the quote counts as calling him, and the id ties the words to this very
  // ride.
  const ownAnswer = {quote: {...quote(t.cards()[0]?.sentAcceptMsgId ?? '').quote, ownerId: 'driver'}};
  t.zalo.receives({msgId: 'a1', text: 'ok ib', ...ownAnswer});
  expect(t.cards().map(isClosed)).toEqual([false]);
  t.zalo.receives({msgId: 'a2', text: 'khách huỷ rồi em', ...ownAnswer});
  expect(t.cards()).toMatchObject([{cancelled: true}]);
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
});

test('who calls the driver speaks of his ride, whatever he has written to the group since', async () => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  // He has written to the group since, which makes a "hết rồi" doubtful. A customer who has
  // cancelled is another matter: in `hearOfRide` the fate "off" ends the ride without asking
  // whether the driver has spoken.
  t.zalo.receives({msgId: 'own', text: 'Cầu Vĩnh Tuy tắc quá ae', isSelf: true, senderId: 'driver'});
  await pass(60_000);
  t.zalo.receives({msgId: 'a1', text: '@Bạn khách huỷ rồi em', ...toHim});
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
});

test('a ride whose poster raises its fare below his post is shown at the new one, also where the old one was too low', async () => {
  const t = await start({filters: [{...noiBaiToCauGiay, minPriceVnd: 250_000}]});
  t.zalo.receives({msgId: 'm1', text: 'Nội Bài về Cầu Giấy 200k đón 8h30'});
  await pass(20_000);
  expect(t.cards()).toEqual([]);
  t.zalo.receives({msgId: 'a1', text: 'lên 250 nhé ae', ...quote('m1')});
  await pass(20_000);
  // Quotes the poster's own remark and not the post, so the ride has to be found over two steps.
  // The first remark lifts the fare from 200k to 250k, just what the filter asks for; this one
  // makes it 270k, and one card shows the last fare.
  t.zalo.receives({msgId: 'a2', text: '270k luôn ai đi ib', ...quote('a1')});
  await pass();
  expect(t.cards().map(({match}) => match.segment.priceVnd)).toEqual([270_000]);
});

test('an offer is open again when its poster looks for a driver once more below it', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass();
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...quote('m1')});
  await pass(60_000);
  // The ride has to be closed first, or the open card at the end would prove nothing.
  expect(t.cards().every(isClosed)).toBe(true);
  t.zalo.receives({msgId: 'a2', text: 'bác kia ko nghe máy, lịch này e đẩy lại ạ', ...quote('m1')});
  await pass();
  expect(t.cards().filter(card => !isClosed(card))).toHaveLength(1);
});

test('"hết rồi em" to somebody who asks for an offer closes it', async () => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass();
  // The poster's answer quotes this question, and the question quotes the offer. Only by following
  // both quotes can the app tell what is gone.
  t.zalo.receives({msgId: 'ask', text: 'còn không chị', senderId: '9', senderName: 'Tuấn', ...quote('m1')});
  t.zalo.receives({msgId: 'a1', text: 'hết rồi em', ...quote('ask')});
  expect(t.cards().map(isClosed)).toEqual([true]);
});

// What counts is whether the words say that something has happened. A warning about customers who
// cancel, or a request to tell in time, ends nothing. The last row does say that the customer has
// cancelled, but promises another one for the same hour, so the driver keeps the ride and its
// booked hour.
test.each([
  ['khách huỷ rồi em ơi', true],
  ['chuyến bay huỷ rồi em', true],
  ['em giao rồi đấy, em liên hệ khách đi', false],
  ['khách này hay huỷ lắm, em gọi trước khi đi', false],
  ['khách Cầu Giấy ốm, không đi được nữa rồi a', true],
  ['khach huy roi a oi', true],
  ['khách đang chờ, không đi a báo em nhé', false],
  ['a mà không đi được thì báo sớm để em huỷ', false],
  ['khách huỷ rồi, em chuyển a khách khác cùng giờ nhé', false],
])('the poster writes to the driver alone "%s"; the ride is off: %s', async (text, isLost) => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  t.zalo.receives({msgId: 'p1', text, threadType: 'USER', threadId: '777'});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(isLost ? 0 : 1);
  expect(t.app.saved.getState().bookedSlots).toHaveLength(isLost ? 0 : 1);
});

// The words of the poster close the offer when they say it is gone. A question in nearly the same
// words does not, and neither does somebody else's, which here only asks about the ride.
test.each([
  ['hết nhé ae', '777', true],
  ['e giao rồi ạ', '777', true],
  ['done', '777', true],
  ['khách không bay nữa', '777', true],
  ['cám ơn ae, em tìm được xe rồi', '777', true],
  ['em đã nhận tiền rồi', '777', false],
  ['hết rồi à', '888', false],
  ['Ae ngủ hết rồi à', '777', false],
  ['xong chưa ạ', '888', false],
  ['nhắn riêng cho em', '888', false],
])('"%s" below an offer, by %s, closes it: %s', async (text, senderId, isGone) => {
  const t = await start();
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  t.zalo.receives({msgId: 'a1', text, senderId, ...quote('m1')});
  await pass();
  expect(t.cards().map(isClosed)).toEqual([isGone]);
});

// Words that name no ride mean the poster's latest offer, so Hà Đông closes and Cầu Giấy is left.
// Named, the first one closes although it was posted 220 seconds before. A road that he hasn't
// offered closes nothing.
test.each([
  ['Cầu Giấy có xe rồi ạ', ['ha_dong']],
  ['đủ xe rồi ạ', ['cau_giay']],
  ['khách không đi nữa ạ', ['cau_giay']],
  ['Mỹ Đình có xe rồi ạ', ['cau_giay', 'ha_dong']],
  ['Nội Bài về Cầu Giấy có xe rồi ae ơi', ['ha_dong']],
  ['Cầu Giấy hết rồi, còn Hà Đông thôi ạ', ['ha_dong']],
  ['Nội Bài về Cầu Giấy đón 12h 350k hết', ['ha_dong']],
  ['chưa có xe ạ', ['cau_giay', 'ha_dong']],
  ['ảnh mờ quá a chụp lại hộ e', ['cau_giay', 'ha_dong']],
])('"%s", quoting nothing, leaves of the offers of its poster %j', async (text, left) => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})]});
  t.zalo.receives({msgId: 'm1', text: 'Nội Bài về Cầu Giấy 350k đón 12h'});
  await pass(200_000);
  t.zalo.receives({msgId: 'm2', text: 'Nội Bài về Hà Đông 350k đón 14h'});
  await pass(20_000);
  // The same words from somebody else come first and must close nothing. So whatever is closed
  // below was closed by the poster.
  t.zalo.receives({msgId: 'a1', text, senderId: '888', senderName: 'Chị Hoa'});
  expect(t.cards().filter(isClosed)).toEqual([]);
  t.zalo.receives({msgId: 'a2', text});
  const open = t.cards().filter(card => !isClosed(card));
  expect(open.map(({match}) => match.segment.destId).sort()).toEqual(left);
});

test('"khách Q7 hủy rồi" is about the ride out of Q7, whose district the driver knows as "Quận 7"', async () => {
  const t = await start({filters: [buildVisualRouteFilter({id: 'airport', destId: 'tan_son_nhat'})]});
  for (const text of ['Q7 ra TSN 14h30 180k', 'Q4 ra TSN 17h 150k']) t.zalo.receives({msgId: text, text});
  await pass();
  // Both rides are the driver's and come from one poster, so the district is all that tells them
  // apart. The unrelated post in between makes sure that the private words aren't read as being
  // about the newest message.
  for (const card of t.cards()) await t.app.rides.handleAcceptCard(card);
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(2);
  t.zalo.receives({msgId: 'm3', text: 'Cần Thơ về Vĩnh Long 15h 500k', senderId: '888', senderName: 'Chị Hoa'});
  t.zalo.receives({msgId: 'a1', text: 'khách Q7 hủy rồi nha', ...inPrivate});
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{message: {text: 'Q4 ra TSN 17h 150k'}}]);
});

test('a driver with several rides of one poster loses none by words that name none', async () => {
  const t = await start({filters: accepting});
  for (const [msgId, hour] of Object.entries({m1: '8h30', m2: '14h'})) {
    t.zalo.receives({msgId, text: `Nội Bài về Cầu Giấy 350k đón ${hour}`});
    await pass(1000);
  }
  // Two rides fit and none is named, so `findMeantRide` gives back nothing and he decides himself;
  // the alert still shows him the latest message. An hour with the wrong place isn't enough
  // either, while place and hour together end the ride at 14h and leave minute 510, which is 8h30.
  t.zalo.receives({msgId: 'p1', text: 'khách không đi nữa em ơi', threadType: 'USER', threadId: '777'});
  t.zalo.receives({msgId: 'a1', text: '@Bạn khách không đi nữa', ...toHim});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(2);
  expect(t.app.rides.state.getState().recentDmAlert).toMatchObject({msgId: 'a1'});

  t.zalo.receives({msgId: 'a2', text: 'khách Hoàng Mai 14h huỷ rồi nhé', ...inPrivate}); // Somebody else's.
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(2);
  t.zalo.receives({msgId: 'a3', text: 'khách Cầu Giấy 14h huỷ nhé', ...inPrivate});
  expect(t.app.rides.activeAcceptedRides().map(({match}) => match.segment.departureMinute)).toEqual([8 * 60 + 30]);
});

test('"hết rồi" that answers what the driver has asked since leaves him his ride', async () => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  // He has asked for another ride in the meantime, so "hết rồi em" may simply be the answer to
  // that. Unlike a cancelled customer, these words end a ride only if he has written nothing since
  // his "ok", or if they quote it.
  t.zalo.receives({msgId: 'm2', text: 'chị còn cuốc nào chiều không', isSelf: true, senderId: 'driver'});
  t.zalo.receives({msgId: 'm3', text: '@Bạn hết rồi em', ...toHim});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
});

// His "ok" makes a ride of his out of a post that got no card. That works only where the post
// offers exactly one: a football match is none, and of two rides nobody can tell which he took.
test.each([
  ['Hà Đông đi Thái Bình 600k đón 9h', 1],
  ['9h đá bóng Mỹ Đình không anh em', 0],
  ['9h Hà Đông đi Thái Bình 600k\n10h Thái Bình về Hà Đông 600k', 0],
])('who says "ok" to what none of his filters wants, "%s", has so many rides: %i', async (text, rides) => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text});
  await pass(1000);
  expect(t.cards()).toEqual([]);
  t.zalo.receives({msgId: 'own', text: 'ok em', isSelf: true, senderId: 'driver', ...quote('m1')});
  await pass();
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(rides);

  t.zalo.receives({msgId: 'm2', text: 'Nội Bài về Cầu Giấy 350k đón 9h15', senderId: '888', senderName: 'Lan'});
  await pass(1000);
  // The new offer leaves at 9h15. If the post above gave him the ride at 9h, he has no time for it
  // and nothing is sent; if it gave him none, the app answers once. His own "ok" isn't counted
  // here, as it wasn't sent by the app.
  expect(t.zalo.sent).toHaveLength(1 - rides);
});

test('who takes his answer back in the chat is free again', async () => {
  const t = await start({filters: accepting});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  // The defaults keep the line from failing on an empty list; the id would then be empty and the
  // checks below would fail instead.
  const [{sentAcceptMsgId: msgId = ''} = {}] = t.cards();
  t.zalo.recalls({msgId, senderId: 'driver', isSelf: true});
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  expect(t.app.saved.getState().bookedSlots).toEqual([]);
  // Deleting his answer undoes the acceptance and its booked hour, but the offer itself still
  // stands and stays open.
  expect(t.cards().map(isClosed)).toEqual([false]);
});

test('who has taken a ride hears that its poster cancels it, if only in another group, and gets its hour back', async () => {
  const t = await start({filters: accepting, watched: ['1234', '5678']});
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(1000);
  expect(t.zalo.sent).toHaveLength(1);
  const postedAtMs = Date.now();
  t.zalo.receives({msgId: 'm2', text: OFFER, ...ELSEWHERE});
  await pass();
  for (const text of ['khách huỷ rồi em', 'huỷ nhé'])
    t.zalo.receives({msgId: text, text, ...ELSEWHERE, ...answerTo('m2', postedAtMs)});
  const told = 'Anh Tuấn báo huỷ cuốc từ Sân bay Nội Bài đi Cầu Giấy lúc 8 giờ 30 phút sáng.';
  // The first spoken text is the offer, so it is skipped. `hearOfRide` passes on the poster's
  // words before it ends the ride, which gives this order: what he wrote, then which ride is off.
  // The second call-off finds the ride ended and adds nothing.
  expect(t.phone.spoken.slice(1)).toEqual(['Anh Tuấn nhắn: khách huỷ rồi em', told]);
  expect(t.phone.toasts.at(-1)).toMatchObject({text: told});

  // This ride leaves a quarter of an hour after the lost one. It gets a card because that hour is
  // free again.
  t.zalo.receives({msgId: 'm4', text: 'Nội Bài về Cầu Giấy 400k đón 8h45 0987654321', senderId: '888'});
  await pass(1000);
  expect(t.cards()).toHaveLength(2);
});

/** The ride of `OFFER` in other words, as posters push it up the chat. */
const REWORDED = 'Em cần xe đón 8h30 sân bay Nội Bài, khách về Cầu Giấy, 350k ạ';

/**
 * Posts the ride twice in different words, 30 seconds apart, and makes sure that both ended up on
 * one card. The tests below depend on that: with two cards they would check something else.
 */
async function startReworded(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = await start(options);
  t.zalo.receives({msgId: 'm1', text: OFFER});
  await pass(30_000);
  t.zalo.receives({msgId: 'm2', text: REWORDED});
  await pass();
  expect(t.cards()).toHaveLength(1);
  return t;
}
/**
 * Quotes a post with the reworded text. For "m1" the id and the words then belong to two different
 * posts of the ride, and the answer has to find the card all the same.
 */
const below = (msgId: string) => ({quote: {...quote(msgId).quote, msg: REWORDED}});

test('who has a ride hears that its poster calls it off below a post in other words', async () => {
  const t = await startReworded({filters: accepting});
  t.zalo.receives({msgId: 'a1', text: 'khách huỷ rồi ạ', ...below('m2')});
  expect(t.cards()).toMatchObject([{cancelled: true}]);
});

test.each(['m1', 'm2'])('a ride that was posted in two ways is gone when somebody takes %s', async taken => {
  const t = await startReworded();
  // A third post repeats the second and adds a phone number. It joins the same card, so there is
  // one mark to check, whichever of the earlier posts is taken.
  t.zalo.receives({msgId: 'm3', text: `${REWORDED} 0912345678`});
  t.zalo.receives({msgId: 'a1', text: 'ok', senderId: '9', ...below(taken)});
  expect(t.cards().map(isTakenByOther)).toEqual([true]);
});

test('a ride stands until all its posts are deleted, whatever their words', async () => {
  const t = await startReworded();
  const quoted = () => t.cards().map(({recalled = false, zaloQuoteRef}) => [recalled, zaloQuoteRef?.msgId]);
  t.zalo.receives({msgId: 'm3', text: OFFER});
  await pass();
  // After each deletion the card must quote a post that still stands, as an answer to a deleted
  // one would hang in the air. Without the third and the first it quotes the second; when that
  // goes as well, the ride is marked as recalled.
  for (const [msgId, left] of [
    ['m3', 'm2'],
    ['m1', 'm2'],
  ] as const) {
    t.zalo.recalls({msgId});
    expect(quoted()).toEqual([[false, left]]);
  }
  t.zalo.recalls({msgId: 'm2'});
  expect(quoted()).toEqual([[true, 'm2']]);
});

test('a ride that the driver has is not answered again when its poster tidies up and writes it anew', async () => {
  const t = await startReworded({filters: accepting});
  t.zalo.recalls({msgId: 'm1'});
  expect(t.cards().map(isClosed)).toEqual([false]);
  // The first post is deleted and its words come back under a new id a minute later. The one
  // answer already sent has to remain the only one, so the new post must be recognised as the ride
  // that he has.
  await pass(60_000);
  t.zalo.receives({msgId: 'm3', text: OFFER});
  await pass(5000);
  expect(t.zalo.sent).toHaveLength(1);
});

/*
 * Runs the whole app against a test messenger and a test phone, to check a ride from its first
 * post to its answer, its end and its place in the books. Most tests follow one path: `start` an
 * app, let `receive` or `notify` bring an offer, act on the card through `app.rides`, then look at
 * what was sent, spoken or copied and at the cards and the history. Time moves on by `pass`, so
 * the order of the calls and the gaps between them are part of what is tested. A restart is a
 * second `start` with the `memory` of the first, after that one was stopped.
 */
import {expect, test, vi} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {roadToHaiPhong} from '../../pipeline/fixture';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {posterIdOf} from '../../ride/ride-posts';
import {isClosed} from '../../ride/ride-state';
import {readAppState} from '../../store/app-state';
import {canWriteTo, isBlockedByAnyName} from '../../store/blocked-senders';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';
import {makeGroup} from '../testing/test-messenger';

const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678';
/**
 * Has the hour, the route and the number of `OFFER` and differs by its fare alone, so the app
 * takes it for the same ride at a better price.
 */
const DEARER = 'Nội Bài về Cầu Giấy 400k đón 8h30 0912345678';
const eager = {...noiBaiToCauGiay, autoAccept: true};

/**
 * Options replace the defaults as a whole: a test that gives `watched` or `filters` loses the
 * three groups or the usual filter. `pass(0)` lets the work that starts with the app run before
 * the test goes on.
 */
async function start(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = startTestApp({filters: [noiBaiToCauGiay], watched: ['1234', '5678', '9012'], ...options});
  await pass(0);
  return t;
}
type TestApp = Awaited<ReturnType<typeof start>>;

const cardsOf = ({app}: TestApp) => app.rides.state.getState().cards;
const ridesOf = ({app}: TestApp) => app.saved.getState().rideHistory;

/**
 * Gives back the first card on the list, which is not necessarily a new one: a repost can refresh
 * a card that is there already. The text is `OFFER` unless the message brings its own. A test that
 * expects no card must call `receives` itself, since this throws.
 */
async function receive(t: TestApp, message: Parameters<typeof t.zalo.receives>[0]): Promise<RideCard> {
  t.zalo.receives({text: OFFER, ...message});
  await pass(0);
  const [card] = cardsOf(t);
  if (!card) throw new Error('No card');
  return card;
}

// The automatic answer would go out after two seconds. The taps come before that, two at once and
// one after the first has been sent, and five seconds then pass to show that the waiting answer is
// dropped. `isAutoAccept: false` proves that the one message came from the tap.
test('a tap answers at once, in place of the app, and a second one does nothing', async () => {
  const t = await start({filters: [eager], delayMs: 2000});
  const card = await receive(t, {msgId: '7'});
  await Promise.all([t.app.rides.handleAcceptCard(card), t.app.rides.handleAcceptCard(card)]);
  await t.app.rides.handleAcceptCard(card);
  await pass(5000);
  expect(t.zalo.sent).toMatchObject([{isAutoAccept: false, quote: {msgId: '7'}}]);
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
  expect(t.app.rides.dailyStats()).toMatchObject({acceptedToday: 1, estimatedAcceptedVnd: 350_000});
});

test('on a slow line the driver hears that his answer is on its way', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  // The original is kept so that the slow version can still send through it. The answer therefore
  // arrives after all, at 8 s, and brings the second toast.
  const {answerSend} = t.zalo;
  t.zalo.answerSend = async request => {
    await new Promise(resolve => setTimeout(resolve, 8000));
    return answerSend(request);
  };
  void t.app.rides.handleAcceptCard(card);
  await pass(7000);
  expect(t.phone.toastTexts()).toEqual(['Mạng yếu — đang gửi lời nhận cuốc...']);
  await pass(1000);
  expect(t.phone.toastTexts()).toHaveLength(2);
});

test.each([
  ['goes out once the line is there', false, 1],
  ['is not sent again when the first has arrived', true, 0],
])('of a ride that is tapped right after a restart the answer %s', async (_, hasArrived, answers) => {
  const before = await start();
  await receive(before, {msgId: '7'});
  before.stop();
  before.app.saved.disk.makeRoom(); // A full phone keeps no chats.
  // The offer is six minutes old by the time the app starts again, so the ride comes out of the
  // saved state and its post has to be brought back by the line.
  await pass(6 * 60_000);

  const login = () => new Promise<void>(done => setTimeout(done, 4000));
  // Login takes four seconds, so the tap below comes before the line is there. It is not awaited,
  // because its answer depends on time that only the next `pass` lets go by.
  const t = await start({memory: before.memory, prepare: (_, zalo) => void Object.assign(zalo, {login})});
  const [card] = cardsOf(t);
  if (card) void t.app.rides.handleAcceptCard(card);
  await pass(4000);
  const post = {msgId: '7', text: OFFER, timestampMs: Date.now() - 6 * 60_000};
  // The driver's own "ok", quoting post 7, was written one minute after the offer. When the
  // history brings it together with the post, the app must take the ride as answered and send
  // nothing more.
  const own = {msgId: 'own', text: 'ok', isSelf: true, senderId: 'driver', quote, timestampMs: Date.now() - 5 * 60_000};
  t.zalo.replays(post, ...(hasArrived ? [own] : []));
  await pass(1000);
  expect(t.zalo.sent).toHaveLength(answers);
  expect(t.phone.copied).toEqual([]);
  // The ride is his in both cases, whether the answer went out now or had arrived before, and
  // nothing is left on the clipboard for him to send.
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
});

test('a tap waits for no line that has been gone for long: the messenger’s page answers at once', async () => {
  // Login fails each time, so after a minute there is no line to hope for. Unlike in the test
  // before, the tap must not be held back until one comes.
  const t = await start({prepare: (_, zalo) => void Object.assign(zalo, {login: () => Promise.reject(new Error())})});
  await pass(60_000);
  const posted = {groupId: '1234', groupName: 'Hội Xe', senderName: 'Lan', text: OFFER, timestampMs: Date.now()};
  t.phone.pageTells('onZaloMessage', {...posted, hasVoiceNote: false, isMention: false});
  await pass();
  const [card] = cardsOf(t);
  if (card) void t.app.rides.handleAcceptCard(card);
  await pass();
  expect(t.phone.pageReplies).toHaveLength(1);
});

test.each([
  ['a tap takes the one on its card', noiBaiToCauGiay, '8'],
  ['the app answers one of them', eager, '7'],
])('a dispatcher has two customers for one hour: %s', async (_, filter, answered) => {
  const t = await start({filters: [filter]});
  await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 21h xe 7 chỗ 500k'});
  await pass(3000);
  const card = await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 21h xe 4 chỗ 350k'});
  await pass(3000);
  // With the plain filter the driver taps the card that the second post gave. With `eager` nobody
  // taps, and the app has answered the first post on its own. The seats then show that the ride in
  // the books is the one whose post was quoted: 4 for post 8, 7 for post 7.
  if (filter === noiBaiToCauGiay) await t.app.rides.handleAcceptCard(card);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: answered}}]);
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{seatCount: answered === '8' ? 4 : 7}]);
});

// The last column holds what card and history must show after the correction. 20h30 is minute 20 ×
// 60 + 30 = 1230 of the day.
test.each([
  ['pays less', 'Nội Bài về Cầu Giấy 850k đón 21h', 'Nội Bài về Cầu Giấy 350k đón 21h', {priceVnd: 350_000}],
  ['leaves earlier', 'Nội Bài về Cầu Giấy 350k đón 21h', 'Nội Bài về Cầu Giấy 350k đón 20h30', {departureMinute: 1230}],
  ['leaves less of its fare', 'Nội Bài về Cầu Giấy 350k', 'Nội Bài về Cầu Giấy 350k lộc 50k', {commissionVnd: 50_000}],
])(
  'the driver sees what he answers where the corrected offer %s, without a word',
  async (_, first, corrected, terms) => {
    const t = await start();
    await receive(t, {msgId: '7', text: first});
    // The correction comes after 5 s and again, with one more word, 60 s later. Each time the card
    // keeps the id of the first post, while the quote moves on to the latest, so that an answer
    // refers to the terms the driver sees.
    for (const seconds of [5, 60]) {
      await pass(seconds * 1000);
      const card = await receive(t, {msgId: `${seconds}`, text: seconds === 5 ? corrected : `${corrected} ạ`});
      expect(card).toMatchObject({id: 'zws_1234_7', match: {segment: terms}, zaloQuoteRef: {msgId: `${seconds}`}});
      expect(ridesOf(t)).toMatchObject([terms]);
    }
    // The one announcement is that of the first post. Terms that have become worse change the card
    // silently.
    expect(t.phone.spoken).toHaveLength(1);
  },
);

test.each([
  ['for less than his filter wants', {minPriceVnd: 500_000}],
  ['for less', {}],
])('an offer that is corrected while its automatic answer waits, %s', async (_, terms) => {
  // The correction comes at 1 s, halfway through the wait of the automatic answer. The filter must
  // be asked again with the new fare: 350k is below 500k, so in the first row nothing is sent and
  // the ride stays open. Without a minimum the answer still goes out.
  const t = await start({filters: [{...eager, ...terms}], delayMs: 2000});
  await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 850k đón 21h'});
  await pass(1000);
  const card = await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 350k đón 21h'});
  expect(card.match.segment.priceVnd).toBe(350_000);
  await pass(5000);
  const isWanted = !('minPriceVnd' in terms);
  expect(t.zalo.sent).toHaveLength(isWanted ? 1 : 0);
  expect(ridesOf(t)).toMatchObject([{priceVnd: 350_000, status: isWanted ? 'ACCEPTED' : 'PENDING'}]);
});

test('a tap at an hour that he has kept free, without a name for it, asks him in whole words', async () => {
  const t = await start();
  t.phone.answerQuestion = () => 0;
  const card = await receive(t, {msgId: '7'});
  // Minutes 480 to 540 are 8:00 to 9:00, and the pickup at 8:30 is minute 510. The slot has no
  // name, so the question must read well without one.
  t.app.filters.handleAddBookedSlot({startMinute: 480, endMinute: 540});
  await t.app.rides.handleAcceptCard(card);
  expect(t.phone.questions).toMatchObject([{message: 'Bạn vẫn nhận thêm cuốc này?'}]);
  expect(t.zalo.sent).toEqual([]);
});

test('two cards of one ride that are tapped one after the other send one answer', async () => {
  const t = await start();
  await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 350k'});
  // Without an hour or a number, the same words eleven minutes later give a second card. Both are
  // then tapped in one go, before either answer is done, and the second tap must find that the
  // ride is being taken.
  await pass(11 * 60_000);
  await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 350k'});
  expect(cardsOf(t)).toHaveLength(2);
  await Promise.all(cardsOf(t).map(t.app.rides.handleAcceptCard));
  expect(t.zalo.sent).toHaveLength(1);
  expect(cardsOf(t)).toHaveLength(1);
});

test.each([
  ['that the driver has', true, 4],
  ['on offer', false, 4],
  ['on offer, for longer than new offers count,', false, 7],
])('a ride %s stands when its poster replaced the post while the line was down', async (_, isTaken, minutes) => {
  // The group is watched by its name, which is also the name that `notify` gives. Both the
  // notification and the line therefore tell of the same group.
  const t = await start({watched: ['Hội Xe Nội Bài']});
  const card = await receive(t, {msgId: '7'});
  if (isTaken) await t.app.rides.handleAcceptCard(card);
  await pass(60_000);
  notify(t, 'n1');
  // The deletion and the new post both bear the time at which the line went down, though they
  // arrive four or seven minutes later. What counts is when they were written, not when the app
  // hears of them.
  const timestampMs = Date.now();
  await pass(minutes * 60_000);
  for (const client of t.zalo.clients) client.requestRecentHistory = () => true;
  t.zalo.tells('cipherKey', 'next');
  // The deletion arrives before the post that replaces the old one. The ride must not be left as
  // recalled: its card keeps its id and takes over the quote of post 8.
  t.zalo.recalls({msgId: '7', timestampMs});
  t.zalo.replays({msgId: '8', text: OFFER, timestampMs});
  await pass(10_000);
  expect(cardsOf(t)).toMatchObject([{id: card.id, zaloQuoteRef: {msgId: '8'}}]);
  expect(cardsOf(t)[0]).not.toHaveProperty('recalled');
});

test('of two trips in one message the chosen one is accepted, also after a restart', async () => {
  const t = await start();
  const text = 'Nội Bài về Cầu Giấy 350k 8h 0912345678\nCầu Giấy đi Nội Bài 250k 15h 0987654321';
  const back = {...noiBaiToCauGiay, id: 'back', originIds: ['cau_giay'], destIds: ['noi_bai']};
  // The message matches in both directions only once this second filter is there. The first trip
  // becomes the match of the card, and the way back its alternate.
  t.app.filters.saveRouteFilter(back);
  const card = await receive(t, {text});
  const match = card.alternateMatches?.[0];
  if (!match) throw new Error('One trip only');
  const {phoneNumbers} = match.segment;
  // The choice is made by passing the card with the other match and that match's own number. Were
  // the number left as it was, the driver would call the customer of the first trip.
  await t.app.rides.handleAcceptCard({...card, match, phoneNumbers});

  const taken = {phoneNumbers, match: {segment: {priceVnd: match.segment.priceVnd, originId: match.segment.originId}}};
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([taken]);
  // Once one trip is taken the other is no longer offered on this card.
  expect(cardsOf(t)[0]).not.toHaveProperty('alternateMatches');
  t.stop();
  expect((await start({memory: t.memory})).app.rides.activeAcceptedRides()).toMatchObject([taken]);
});

test.each<[string, string, (t: TestApp) => void]>([
  ['recalled', 'Tin này đã bị người gửi thu hồi.', t => t.zalo.recalls({msgId: '7'})],
  ['cancelled', 'Cuốc này đã bị huỷ.', t => t.zalo.receives({msgId: '8', text: 'huỷ', quote})],
  ['taken', 'Cuốc này vừa có tài xế khác nhận.', t => t.zalo.receives({msgId: '8', text: 'ok', senderId: '9', quote})],
])('an offer that was %s just before the tap is refused, in no green', async (_, text, act) => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  act(t);
  // The card in hand is the one from before the change. The tap has to look at the present state
  // of the ride, or it would answer an offer that is gone. Neither the line nor the web page may
  // be used, and the one toast is a warning.
  await t.app.rides.handleAcceptCard(card);
  expect(t.zalo.sent).toEqual([]);
  expect(t.phone.pageReplies).toEqual([]);
  expect(t.phone.toasts).toEqual([{text, tone: 'warning'}]);
});

/**
 * Points at post 7 of sender 777, the poster in these tests. Tests further up can use it too,
 * since their bodies run after the whole module has been read.
 */
const quote = {globalMsgId: '7', cliMsgId: '', cliMsgType: 1, ts: 0, msg: OFFER, ownerId: '777'};

test('without a line the answer goes through the web page, else to the clipboard', async () => {
  const t = await start();
  const [first, second] = [
    await receive(t, {msgId: '7'}),
    await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 200k 15h'}),
  ];
  t.zalo.answerSend = () => Promise.reject(new Error('socket closed'));
  void t.app.rides.handleAcceptCard(first);
  await pass(2000); // The group might have the answer, and the line tell of it.
  expect(t.phone.pageReplies).toHaveLength(1);
  // With the page closed as well, the clipboard is the last way. The text is copied for the driver
  // to send himself.
  t.phone.canPageReply = false;
  void t.app.rides.handleAcceptCard(second);
  await pass(2000);
  expect(t.phone.copied).toEqual(['ok']);
  // The newest comes first. The ride answered through the page is accepted, while the one whose
  // answer was merely copied stays open, since nothing shows that it was sent.
  expect(ridesOf(t).map(({status}) => status)).toEqual(['PENDING', 'ACCEPTED']);
});

test('taking an automatic answer back frees its hour and its place in the quota; one by hand never had a place', async () => {
  const t = await start({filters: [{...eager, autoAcceptMaxCount: 3}]});
  await receive(t, {msgId: '7'});
  const count = () => t.app.saved.getState().autoAcceptAcceptedCounts[eager.id];
  // A pause keeps the app from answering the next offer by itself, so the same filter gives one
  // ride taken automatically and one taken by hand.
  t.app.clock.handleSetPauseMinutes(10);
  await t.app.rides.handleAcceptCard(await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 300k 15h 0987654321'}));
  expect(count()).toBe(1);

  const [byHand, automatic] = cardsOf(t);
  if (byHand) await t.app.rides.handleUndoAcceptCard(byHand);
  // Taking back the ride taken by hand leaves the count at 1. The automatic one then lowers it to
  // zero, where the entry is removed and not kept as 0.
  expect(count()).toBe(1);
  if (automatic) await t.app.rides.handleUndoAcceptCard(automatic);
  expect(count()).toBeUndefined();
  expect(t.app.saved.getState().bookedSlots).toEqual([]);
  // The messages that this test messenger sends are numbered from 901, so 902 is the answer by
  // hand, which was taken back first.
  expect(t.zalo.undone.map(({msgId}) => msgId)).toEqual(['902', '901']);
  expect(ridesOf(t)).toMatchObject([{status: 'PENDING'}, {status: 'PENDING', acceptUndone: true}]);
});

test('the next ride of a list is offered when the list is posted again', async () => {
  const t = await start();
  const list = 'Chiều nay:\n- Nội Bài về Cầu Giấy 13h 270k\n- Nội Bài về Cầu Giấy 16h 290k';
  await t.app.rides.handleAcceptCard(await receive(t, {msgId: '7', text: list}));
  // The list comes again twice, each time over a minute later. The 13h ride that the driver has
  // must neither be offered anew nor be changed, and the 16h ride must not be added a second time.
  for (const msgId of ['8', '9']) {
    await pass(61_000);
    t.zalo.receives({msgId, text: list});
    await pass(1000);
    expect(ridesOf(t)).toMatchObject([
      {status: 'PENDING', priceVnd: 290_000},
      {status: 'ACCEPTED', priceVnd: 270_000},
    ]);
  }
  const [next] = cardsOf(t);
  if (next) await t.app.rides.handleAcceptCard(next);
  // Stands in place of the shared `quote` here, as the poster now refers to the last copy of the
  // list.
  const quote = {globalMsgId: '9', cliMsgId: '', cliMsgType: 1, ts: Date.now(), msg: list, ownerId: '777'};
  const cancelled = () => cardsOf(t).map(card => card.cancelled === true);
  t.zalo.receives({msgId: '10', text: 'khách huỷ rồi em', quote});
  // Both rides of the list are his by now, so words that name neither of them cancel neither. The
  // driver gets the message as an alert and decides himself.
  expect(cancelled()).toEqual([false, false]);
  expect(t.app.rides.state.getState().recentDmAlert).toMatchObject({text: 'khách huỷ rồi em'});
  t.zalo.receives({msgId: '11', text: 'khách huỷ cuốc 13h rồi em', quote});
  // The hour in the text picks the ride. The cards are newest first, so the 13h ride is the second
  // one.
  expect(cancelled()).toEqual([false, true]);
});

test('a dismissed ride comes back as what it was', async () => {
  const t = await start();
  const open = await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 200k 15h'});
  await pass(1000);
  await receive(t, {msgId: '8'});
  const [accepted = open] = cardsOf(t);
  await t.app.rides.handleAcceptCard(accepted);
  // Taken before the dismissals and compared after them, so that status, order and sums must be as
  // they were. Restoring an accepted ride must not send its answer again either, hence the single
  // message at the end.
  const before = [cardsOf(t), ridesOf(t)];
  for (const card of cardsOf(t)) t.app.rides.handleDismissCard(card.id);
  expect(cardsOf(t)).toEqual([]);
  expect(t.app.rides.dailyStats().acceptedToday).toBe(0);

  for (const card of before[0] as RideCard[]) t.app.rides.restoreDismissedCard(card);
  expect([cardsOf(t), ridesOf(t)]).toMatchObject(before);
  expect(t.zalo.sent).toHaveLength(1);
});

// The last column holds the rides still to be driven. The first text merely invites others to
// write, the second calls the ride off.
test.each([
  ['still one to drive', 'ai đi ib em ạ', ['zws_1234_7']],
  ['none where its poster calls it off meanwhile', 'khách huỷ rồi ạ', []],
])('a ride that is dismissed while its answer is on the way is %s', async (_, said, toDrive) => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  const {answerSend} = t.zalo;
  t.zalo.answerSend = async request => {
    await new Promise(resolve => setTimeout(resolve, 3000));
    return answerSend(request);
  };
  void t.app.rides.handleAcceptCard(card);
  await pass(1000);
  // The answer takes three seconds and the driver dismisses the card after one. It cannot be
  // stopped any more, so once it has arrived the card comes back with the id of the sent message.
  // Otherwise he would have promised a ride that he no longer sees.
  t.app.rides.handleDismissCard(card.id);
  t.zalo.receives({msgId: '8', text: said, quote});
  await pass(3000);
  expect(t.app.rides.activeAcceptedRides().map(({id}) => id)).toEqual(toDrive);
  expect(cardsOf(t)).toMatchObject([{sentAcceptMsgId: '901'}]);
});

test('a dismissed ride that was posted again meanwhile comes back as one card', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await pass(61_000);
  t.app.rides.handleDismissCard(card.id);
  // The new post arrives after the dismissal and gives a card of its own. Restoring the old one
  // must join the two, and what is left has to quote the latest post.
  await receive(t, {msgId: '8'});
  t.app.rides.restoreDismissedCard(card);
  expect(cardsOf(t)).toMatchObject([{zaloQuoteRef: {msgId: '8'}}]);
  expect(t.app.rides.pendingRideBadgeCount()).toBe(1);
});

test('a ride that the driver cannot drive is given back to the group', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await t.app.rides.handleAcceptCard(card);
  await t.app.rides.handleRequestCancelCard(card);
  // The first message sent is the acceptance, the second the request to be let off. It quotes the
  // same post, so the group can tell which ride is meant.
  expect(t.zalo.sent[1]).toMatchObject({message: expect.stringContaining('xin phép huỷ'), quote: {msgId: '7'}});
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  expect(ridesOf(t)).toMatchObject([{cancelled: true, lifecycleStatus: 'cancelled'}]);
});

test('what the line confirms has been done, though its answer got lost: a request to be let off, an answer taken back', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await t.app.rides.handleAcceptCard(card);
  const [taken] = cardsOf(t);
  if (!taken) throw new Error('No card');
  // The deletion is reported by the line before the call itself fails. The app has to believe the
  // report, or the driver would be told that his answer still stands in the group.
  t.zalo.answers.undoMessage = async () => {
    t.zalo.recalls({msgId: '901', isSelf: true, senderId: 'driver'});
    throw new Error('timeout');
  };
  await t.app.rides.handleUndoAcceptCard(taken);
  expect(t.phone.toastTexts().at(-1)).toBe('Đã thu hồi tin nhận cuốc');

  await t.app.rides.handleAcceptCard(await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 500k đón 20h'}));
  const [second] = cardsOf(t);
  if (!second) throw new Error('No card');
  // The same for a sent message: it comes back as the driver's own, quoting post 8, and then the
  // call fails. That nothing is copied shows that the app did not fall back to sending by hand.
  t.zalo.answerSend = async ({message}) => {
    t.zalo.receives({
      msgId: 'off',
      text: message,
      isSelf: true,
      senderId: 'driver',
      quote: {...quote, globalMsgId: '8'},
    });
    throw new Error('timeout');
  };
  await t.app.rides.handleRequestCancelCard(second);
  expect(t.phone.toastTexts().at(-1)).toBe('✓ Đã gửi tin xin huỷ cuốc vào nhóm Zalo.');
  expect(t.phone.copied).toEqual([]);
});

test('a request to be let off that the group has, though the app was told nothing, is not left to the driver', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await t.app.rides.handleAcceptCard(card);
  const own = {msgId: 'off', isSelf: true, senderId: 'driver'};
  // Here the call does not throw but says that the message may have arrived. Its echo follows a
  // second later and quotes nothing, so it has to be known by its text. Falling back at once would
  // put the request into the group twice.
  t.zalo.answerSend = async ({message}) => {
    setTimeout(() => t.zalo.receives({...own, text: message}), 1000);
    return {ok: false, errorKind: 'NETWORK', mayHaveArrived: true, error: '', userMessageVi: '', latencyMs: 5};
  };
  void t.app.rides.handleRequestCancelCard(card);
  await pass(10_000);
  expect(t.phone.toastTexts().at(-1)).toBe('✓ Đã gửi tin xin huỷ cuốc vào nhóm Zalo.');
  expect(t.phone.copied).toEqual([]);
});

test('a request that cannot be sent is copied, and stands ready in the group that the driver is led to', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await t.app.rides.handleAcceptCard(card);
  t.zalo.answerSend = () => Promise.reject(new Error('socket closed'));
  await t.app.rides.handleRequestCancelCard(card);
  expect(t.phone.copied).toEqual([expect.stringContaining('xin phép huỷ')]);
  expect(t.app.chat.view.getState().thread).toMatchObject({threadId: card.message.groupId});
  // The composer holds exactly what was copied, so the driver can send it from there. The ride
  // counts as cancelled even though the message has not gone out.
  expect(t.app.chat.composer.state.getState().composerText).toBe(t.phone.copied[0]);
  expect(ridesOf(t)).toMatchObject([{cancelled: true}]);
});

test.each([
  ['by his id, others may bear his name', '777', ['778']],
  ['by his name, nobody of that name is heard', 'Anh Tuấn', []],
])('of a poster who is blocked %s', async (_, blocked, heard) => {
  const t = await start();
  t.app.groups.handleAddBlockedZaloSender(blocked, 'Anh Tuấn');
  t.zalo.receives({msgId: '7', senderId: '777', text: OFFER});
  t.zalo.receives({msgId: '8', senderId: '778', text: 'Nội Bài về Cầu Giấy 200k 15h'});
  await pass(0);
  // Works whether the card of a blocked sender is absent or merely marked. Both posters have the
  // same name: blocking the id 777 leaves 778 on the screen, blocking the name hides both.
  expect(cardsOf(t).flatMap(({message, senderBlocked}) => (senderBlocked ? [] : [message.senderId]))).toEqual(heard);
});

test('a ride that is corrected in the book leaves the screen when it was driven, or struck out', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 200k 15h'});
  t.app.rides.updateHistoryItem(card.id, {priceVnd: 380_000});
  // A corrected fare alone leaves the card where it is. `COMPLETED` takes it off the screen but
  // keeps it in the history, where it counts as accepted today with the corrected 380k, though the
  // driver never tapped it.
  expect(cardsOf(t)).toHaveLength(2);
  t.app.rides.updateHistoryItem(card.id, {status: 'COMPLETED'});
  expect(cardsOf(t).map(({id}) => id)).toEqual(['zws_1234_8']);
  expect(t.app.rides.dailyStats()).toMatchObject({acceptedToday: 1, estimatedAcceptedVnd: 380_000});
  t.app.rides.deleteHistoryItem('zws_1234_8');
  // Deleting removes card and history entry alike. The one entry that is left is the completed
  // ride.
  expect([cardsOf(t).length, ridesOf(t).length]).toEqual([0, 1]);
});

test('after a restart only those rides are back that wait, or that are still to be driven', async () => {
  const before = await start();
  const offer = (hour: number) => receive(before, {msgId: `${hour}`, text: `Nội Bài về Cầu Giấy 350k ${hour}h`});
  // The offers are received one after the other. The fourth, at 12h, gets no name because nothing
  // is done with it: it is the one that still waits.
  const [driven, dismissed, taken] = [await offer(9), await offer(10), await offer(11), await offer(12)];
  await before.app.rides.handleAcceptCard(driven);
  before.app.rides.handleCompleteRide(driven);
  before.app.rides.handleDismissCard(dismissed.id);
  await before.app.rides.handleAcceptCard(taken);
  before.stop();
  const t = await start({memory: before.memory});
  expect(cardsOf(t).map(({id}) => id)).toEqual(['zws_1234_12', 'zws_1234_11']);
  // The driven ride and the one still to be driven both count, although only the latter has a card
  // after the restart.
  expect(t.app.rides.dailyStats()).toMatchObject({acceptedToday: 2});
});

test('what the driver agreed on holds for card, line and sums, whatever the poster offers afterwards', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 350k 0912345678'}); // Its hour is not booked.
  await t.app.rides.handleAcceptCard(card);
  // The driver enters what was agreed: 330k, of which 30k go to the poster. From here on a new
  // post may add its group and its count but not its fare. 400k and 420k would otherwise change
  // the sums of a ride he has already promised to drive.
  t.app.rides.updateHistoryItem(card.id, {priceVnd: 330_000, commissionVnd: 30_000});
  t.phone.spoken.length = 0;
  for (const price of ['400k', '420k']) {
    await pass(60_000);
    const text = `Nội Bài về Cầu Giấy ${price} 0912345678`;
    await receive(t, {msgId: price, text, threadId: '5678', groupName: 'Xe Ghép'});
  }
  const agreed = {priceVnd: 330_000, commissionVnd: 30_000};
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{match: {segment: agreed}, alsoInGroups: ['Xe Ghép']}]);
  expect(ridesOf(t)).toMatchObject([{...agreed, bumpCount: 2}]);
  expect(t.phone.spoken).toEqual([]);
});

test('a poster who names another part of the day, and then the hour, corrects card and line', async () => {
  const t = await start();
  // The values are the hour at which the part of the day begins. "23h" names an exact hour, so the
  // part must be gone, in the match as well as in the history. The expression below then gives
  // `undefined`.
  for (const [when, partFrom] of Object.entries({'tối nay': 18, 'đêm nay': 21, '23h': undefined})) {
    const {match} = await receive(t, {msgId: when, text: `Nội Bài về Cầu Giấy 350k ${when}`});
    for (const ride of [match.segment, ridesOf(t)[0]])
      expect(ride?.departurePart && new Date(ride.departurePart.fromMs).getHours()).toBe(partFrom);
    await pass(30_000);
  }
});

test('a ride that was marked as driven too early is back on the screen, and can be called off in its group', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7'});
  await t.app.rides.handleAcceptCard(card);
  t.app.rides.updateHistoryItem(card.id, {status: 'COMPLETED'});
  expect(t.app.rides.activeAcceptedRides()).toEqual([]);
  t.app.rides.updateHistoryItem(card.id, {status: 'ACCEPTED'});
  // The fallback is there for the type alone: if the ride were not back, its card from before
  // would pass the first check on the id too, but the request further down would have to find the
  // ride.
  const [back = card] = t.app.rides.activeAcceptedRides();
  expect(back).toMatchObject({id: card.id, phoneNumbers: ['0912345678']});
  await t.app.rides.handleRequestCancelCard(back);
  expect(t.zalo.sent[1]).toMatchObject({quote: {msgId: '7'}});
});

test('a ride that is deleted while its automatic answer waits is not answered', async () => {
  const t = await start({filters: [eager], delayMs: 2000});
  const {id} = await receive(t, {msgId: '7'});
  // Deleted at once, while the answer still has two seconds to wait. Five seconds later neither a
  // message nor a history entry may have appeared, so the answer must not bring the ride back.
  t.app.rides.deleteHistoryItem(id);
  await pass(5000);
  expect([t.zalo.sent, ridesOf(t)]).toEqual([[], []]);
});

test('a taken ride whose offer is deleted keeps its customer, its reminder and, once driven, its money', async () => {
  const t = await start();
  const card = await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 350k đón 9h 0912345678'});
  await t.app.rides.handleAcceptCard(card);
  // For an offer still open this would close the card. For a ride that is taken it is only noted:
  // number, reminder and later the money stay.
  t.zalo.recalls({msgId: '7'});
  t.phone.spoken.length = 0;
  await pass(45 * 60_000);
  const [ride = card] = t.app.rides.activeAcceptedRides();
  expect(ride).toMatchObject({phoneNumbers: ['0912345678'], recalled: true});
  expect(t.phone.spoken).toHaveLength(1);
  // The sum counts rides that were driven, not those that are merely accepted. It is 0 until the
  // ride is completed, then 350k, and 0 again when the driver takes that back, at which point the
  // ride is again one to be driven.
  expect(t.app.rides.todayStats().grossVnd).toBe(0);
  t.app.rides.handleCompleteRide(ride);
  expect(t.app.rides.todayStats().grossVnd).toBe(350_000);
  t.app.rides.updateHistoryItem(ride.id, {status: 'ACCEPTED'}); // He has marked the wrong one.
  expect(t.app.rides.todayStats().grossVnd).toBe(0);
  expect(t.app.rides.activeAcceptedRides()).toMatchObject([{recalled: true}]);
});

test('a ride that was driven keeps its money when its offer is deleted afterwards', async () => {
  const before = await start();
  const card = await receive(before, {msgId: '7'});
  await before.app.rides.handleAcceptCard(card);
  before.app.rides.handleCompleteRide(card);
  before.stop();
  const t = await start({memory: before.memory});
  // The deletion reaches the second app, which knows the ride from the saved state only. It must
  // not turn a driven ride into a lost one.
  t.zalo.recalls({msgId: '7'});
  expect(t.app.rides.todayStats().grossVnd).toBe(350_000);
});

test('after a restart a ride can still be heard again and shown on the map', async () => {
  const before = await start();
  await receive(before, {msgId: '7'});
  before.stop();
  const t = await start({memory: before.memory});
  const openMaps = vi.spyOn(t.phone.outside.nativeAdapter, 'openMapsNavigation').mockReturnValue(true);
  const [card] = cardsOf(t);
  if (!card) throw new Error('No card');
  t.app.rides.replayCardSpeech(card);
  // The words have to be the same as those the first app spoke, so what is needed to say them must
  // survive the restart. The map gets the destination first and the origin second.
  expect(t.phone.spoken).toEqual(before.phone.spoken);
  t.app.rides.handleOpenFullRouteMaps(card);
  expect(openMaps).toHaveBeenCalledWith('Cầu Giấy, Việt Nam', 'Sân bay Nội Bài, Việt Nam');
});

const road = {corridor: roadToHaiPhong.corridor, maxCorridorWidthKm: 15, detourCheckMode: 'off'};
/**
 * The test route goes through the reader of the saved state, so the corridor has the form that the
 * app itself works with after loading.
 */
const {liveCorridor} = readAppState({liveCorridor: road});

test('a customer comes nearer, and behind the car he is offered over the maps no more', async () => {
  // Without a filter a ride can match by the road alone. The position is needed for that, hence
  // the permission.
  const t = await start({
    filters: [],
    saved: {liveCorridor},
    prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
  });
  const after = async (minutes: number, place?: {lat: number; lng: number}) => {
    // The place is reported every ten seconds, as one report might count as out of date before the
    // minutes are over. With 0 minutes the loop does not run and the present state is read.
    for (let n = 0; n < minutes * 60; n += 10) {
      if (place) t.phone.drives({...place, speedKmh: 60});
      await pass(10_000);
    }
    const {status, distanceAheadKm} = cardsOf(t)[0]?.corridorMatch ?? {};
    return [status, distanceAheadKm && Math.round(distanceAheadKm), t.phone.hudQueue.length];
  };
  t.phone.drives({lat: 20.998, lng: 105.97, speedKmh: 60});
  await receive(t, {text: 'Hải Dương về Hải Phòng 300k'});
  expect(await after(0)).toEqual(['MATCHED', 36, 1]);
  // The car has come closer, so the distance falls from 36 to 18 km without a new post.
  expect(await after(1, {lat: 20.97, lng: 106.15})).toEqual(['MATCHED', 18, 1]);
  // Eleven kilometres behind the car the distance turns negative. The card stays but is rejected,
  // and it leaves the floating display.
  expect(await after(1, {lat: 20.915, lng: 106.42})).toEqual(['REJECTED_PASSED', -11, 0]);
  t.phone.hud = {...t.phone.hud, locationServiceEnabled: false};
  // Without a position the distance is dropped after a while, but the rejection must stay.
  // Otherwise a customer already passed would be offered again.
  expect(await after(3)).toEqual(['REJECTED_PASSED', undefined, 0]);
});

test('a ride that only the road found has the names of its places, and the maps app finds its customer', async () => {
  // Runs before and after the restart. The map must get the full place names both times, while the
  // title may change from the poster's short "Phú Thái" to the full name.
  const check = (t: TestApp) => {
    const [card] = cardsOf(t);
    if (!card) throw new Error('No card');
    t.app.rides.handleOpenFullRouteMaps(card);
    expect(t.phone.maps).toEqual([{target: 'Hải Phòng, Việt Nam', origin: 'Phú Thái, Kim Thành, Hải Dương, Việt Nam'}]);
    return resolveMatchHeadline(card.match).title;
  };
  const before = await start({filters: [], saved: {liveCorridor}});
  await receive(before, {text: 'Phú Thái đi Hải Phòng 300k 8h30'});
  expect(check(before)).toBe('Phú Thái → Hải Phòng');
  before.stop();
  const t = await start({memory: before.memory});
  expect(check(t)).toBe('Phú Thái, Kim Thành, Hải Dương → Hải Phòng');
});

// The same pair of places for 50k less is the same customer on new terms. Another starting place
// makes it a second one, though poster, destination and fare are the same.
test.each([
  ['Kim Thành đi Hải Phòng 400k', 1],
  ['Nam Sách đi Hải Phòng 400k', 2],
])('of the poster whose "Kim Thành đi Hải Phòng 450k" the driver has, "%s": %d customers', async (text, customers) => {
  const t = await start({filters: [], saved: {liveCorridor}});
  await t.app.rides.handleAcceptCard(await receive(t, {msgId: '7', text: 'Kim Thành đi Hải Phòng 450k'}));
  await receive(t, {msgId: '8', text});
  expect(cardsOf(t)).toHaveLength(customers);
});

test('a repost refreshes its card, and is announced when it pays better', async () => {
  const t = await start({
    saved: {audioSettings: {...startTestApp().app.saved.getState().audioSettings, chimeMode: 'all'}},
  });
  await receive(t, {msgId: '7'});
  await pass(60_000);
  await receive(t, {msgId: '8', threadId: '5678', groupName: 'Xe Ghép'});
  // The repost in another group has the same fare, so voice and chime stay at one each. The dearer
  // one a minute later brings both to two, while the card keeps its first id throughout.
  expect([t.phone.spoken.length, t.phone.chimes.length]).toEqual([1, 1]);
  await pass(60_000);
  await receive(t, {msgId: '9', text: DEARER});
  expect([t.phone.spoken.length, t.phone.chimes.length]).toEqual([2, 2]);
  expect(cardsOf(t)).toMatchObject([{id: 'zws_1234_7', alsoInGroups: ['Xe Ghép'], bumpCount: 2}]);
  expect(ridesOf(t)).toMatchObject([{id: 'zws_1234_7', priceVnd: 400_000, bumpCount: 2}]);

  // The poster tidies up: it stands until its last post is gone.
  for (const [post, recalled] of [
    [{msgId: '7'}, undefined],
    [{msgId: '9'}, undefined],
    [{msgId: '8', threadId: '5678'}, true],
  ] as const) {
    // Three posts stand behind this one card, in two groups. Deleting the first and the dearer one
    // changes nothing, and only with the last one gone is the ride recalled.
    t.zalo.recalls(post);
    expect(cardsOf(t)[0]?.recalled).toBe(recalled);
  }
});

test.each<[string, (t: TestApp) => void]>([
  ['its poster has deleted', t => t.zalo.recalls({msgId: '7'})],
  ['somebody has taken, and given back', t => t.zalo.receives({msgId: 'ok', text: 'ok', senderId: '9', quote})],
])('a ride that %s is offered anew a moment later', async (_, close) => {
  const t = await start();
  await receive(t, {msgId: '7'});
  await pass(5000);
  close(t);
  await pass(5000);
  // The gap between closing and the new post is five seconds, so the closed ride must not swallow
  // it as a mere repost. The answer has to quote post 8, since post 7 is gone or was taken.
  const card = await receive(t, {msgId: '8'});
  await t.app.rides.handleAcceptCard(card);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '8'}}]);
});

test.each([OFFER, DEARER])(
  'a ride that its poster deletes and offers anew at once is there again: "%s"',
  async text => {
    const t = await start();
    for (const [msgId, post] of Object.entries({7: OFFER, 8: DEARER})) await receive(t, {msgId, text: post});
    // Both posts of the ride are deleted before the new one arrives. The old card stays as
    // recalled and the new one stands above it, whichever of the two earlier fares the poster
    // repeats.
    for (const msgId of ['7', '8']) t.zalo.recalls({msgId});
    await pass(1000);
    await receive(t, {msgId: '10', text});
    expect(cardsOf(t).map(({recalled}) => recalled)).toEqual([undefined, true]);
  },
);

test('after a restart a ride to a place that nobody knows is not taken for one of the list before it', async () => {
  // With only an origin in the filter a ride matches wherever it goes, also to a place that the
  // app does not know.
  const filters = [buildVisualRouteFilter({id: 'airport', originId: 'noi_bai'})];
  const before = await start({filters});
  const list = '1. Nội Bài về Vân Canh 318k đón 0h15 bay về muộn\n2. Nội Bài về Mỹ Đình 320k đón 21h khách Hạnh';
  await receive(before, {msgId: '7', text: list});
  await pass(60_000);
  before.stop();
  const t = await start({filters, memory: before.memory});
  // Shares "Vân", the late flight and "khách Hạnh" with lines of the list, and its fare is close
  // to theirs. It is still another ride, and a comparison by likeness of words alone would merge
  // them.
  await receive(t, {msgId: '8', text: 'Nội Bài về Vân Đình 323k khách Hạnh bay về muộn'});
  expect(cardsOf(t)).toHaveLength(2);
});

test.each([
  ['its own group', []],
  ['another group where it was posted last', [{msgId: '6'}]],
])('an offer in %s stands by the post that replaces a deleted one, however soon it came', async (_, before) => {
  const t = await start();
  for (const post of before) await receive(t, post);
  await pass(60_000);
  const place = before.length > 0 ? {threadId: '5678', groupName: 'Xe Ghép'} : {};
  await receive(t, {msgId: '7', ...place});
  await pass(5000);
  await receive(t, {msgId: '8', ...place});
  // Post 8 came just five seconds after post 7 and must have been noted as a post of its own.
  // Otherwise this deletion would close the ride, or the answer would quote a post that no longer
  // exists.
  t.zalo.recalls({msgId: '7'});
  const [card, ...others] = cardsOf(t);
  if (card) await t.app.rides.handleAcceptCard(card);
  expect(others).toEqual([]);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '8'}}]);
});

test.each([
  ['one post', ['7'], 0],
  ['two posts, the later', ['7', '8'], 0],
  ['two posts, the later, when the clock of the phone is ten minutes ahead', ['7', '8'], 600_000],
])('after a restart an offer can be quoted: of %s', async (_, posts, aheadMs) => {
  const before = await start();
  for (const msgId of posts) {
    // The third row dates the posts ten minutes back, as the messenger's clock would when the
    // phone is ahead. Which post is the later must then follow from the posts' own times or order,
    // not from comparing them with the phone.
    await receive(before, {msgId, timestampMs: Date.now() - aheadMs});
    await pass(70_000);
  }
  before.stop();
  const t = await start({memory: before.memory});
  const [card] = cardsOf(t);
  if (card) await t.app.rides.handleAcceptCard(card);
  // After the restart the quote must be complete, with sender and text, and refer to the last of
  // the posts.
  expect(t.zalo.sent).toMatchObject([{threadId: '1234', quote: {msgId: posts.at(-1), uidFrom: '777', content: OFFER}}]);
});

test.each([
  ['came with a better offer', 'Nội Bài về Cầu Giấy 300k đón 8h30', DEARER],
  ['is left out of the post that is answered', OFFER, 'Nội Bài về Cầu Giấy 350k đón 8h30'],
])('the driver can call a customer whose number %s', async (_, first, again) => {
  const t = await start();
  await receive(t, {msgId: '7', text: first});
  await pass(60_000);
  // The filter turns automatic between the two posts, so the second post is the one that gets
  // answered. The number may come from either of them and has to end up on the card and in the
  // history.
  t.app.filters.saveRouteFilter(eager);
  await receive(t, {msgId: '8', text: again});
  const known = [{phoneNumbers: ['0912345678']}];
  expect(t.app.rides.activeAcceptedRides()).toMatchObject(known);
  expect(ridesOf(t)).toMatchObject(known);
});

test('a notification that the app has answered marks the card that the ride has already', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài'], saved: {zaloDirectEnabled: false}});
  await t.app.monitoring.onToggleMonitoring();
  notify(t, 'n1');
  // The first notification came before the filter answered by itself, so its ride is still open.
  // The second, 90 seconds later, is answered directly. That result has to go to card `n1`,
  // together with the booked hour, and not to a second card.
  t.app.filters.saveRouteFilter(eager);
  await pass(90_000);
  notify(t, 'n2');
  await pass(0);
  expect(cardsOf(t)).toMatchObject([{id: 'n1', replyMethod: 'LAYER_A_DIRECT'}]);
  expect(ridesOf(t)).toMatchObject([{id: 'n1', status: 'ACCEPTED', replyOutcome: 'DIRECT_REPLY_SENT'}]);
  expect(t.app.saved.getState().bookedSlots).toMatchObject([{cardId: 'n1'}]);
});

/**
 * Gives the group by its name, with an id unlike the 1234 of the line. The app has to find out by
 * name, sender and text that both sources tell of one ride.
 */
const notify = ({phone}: TestApp, dedupeKey: string, text = OFFER) =>
  phone.notifies({
    packageName: 'example.zalo',
    groupId: 'nls_1',
    groupName: 'Hội Xe Nội Bài',
    senderName: 'Anh Tuấn',
    text,
    receivedAtMs: Date.now(),
    postTimeMs: Date.now(),
    canDirectReply: true,
    dedupeKey,
  });

test.each([
  ['before the line is back', [180_000, 0, 3000], []],
  ['after the line is back', [180_000, 3000, 0], []],
  ['half a minute after a tunnel', [50_000, 30_000, 0], []],
  ['when the app has just noticed the outage, and its login still hangs', [60_000, 0, 20_000, 57_000], []],
  ['of a post that is older than what the line brings', [900_000, 3000, 0], []],
  ['and the line stays away', [180_000, 0, Infinity], ['Hội Xe Nội Bài']],
])('after an outage a notification tells nothing new of what the line knows better: it comes %s', async (...row) => {
  // The row holds the length of the outage, then the delays of the notification and of the line
  // after it, and last how long the app takes to notice the outage. What a row leaves out is 0.
  const [, [outageMs = 0, notifiedAfterMs = 0, connectedAfterMs = 0, noticedAfterMs = 0], groups] = row;
  const t = await start({watched: ['1234', 'Hội Xe Nội Bài']});
  t.zalo.clients[0]?.getLivenessMonitor().recordActivity();
  await pass(noticedAfterMs);
  t.zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  await pass(outageMs - noticedAfterMs);
  // The offer was posted in the middle of the outage, and somebody took it nine seconds later. The
  // notification knows of the offer only, so without the line it would look open.
  const postedAtMs = Date.now() - outageMs / 2;
  const missed = [
    {msgId: '7', text: OFFER, timestampMs: postedAtMs},
    {msgId: '8', text: 'ok', senderId: '9', quote, timestampMs: postedAtMs + 9000},
    {msgId: '9', text: 'chào cả nhà', senderId: '9'},
  ].filter(({timestampMs = Date.now()}) => Date.now() - timestampMs < 300_000);
  const comeBack = () => {
    t.zalo.connection().markConnected('');
    t.zalo.replays(...missed);
  };
  setTimeout(() => notify(t, 'n1'), notifiedAfterMs);
  // `setTimeout` would run a callback with an endless delay almost at once, so in the row where
  // the line stays away it is not set at all.
  if (connectedAfterMs < Infinity) setTimeout(comeBack, connectedAfterMs);
  await pass(40_000);
  const open = cardsOf(t).filter(({takenByOther}) => !takenByOther);
  // Only where the line does not return may the notification give an open card, and then it is
  // spoken once.
  expect(open.map(({message}) => message.groupName)).toEqual(groups);
  expect(t.phone.spoken).toHaveLength(groups.length);
});

test('the notifications of a watched group are heard while the messenger is signed out, also after a restart', async () => {
  const before = await start({
    watched: ['1234'],
    // The group is watched by its id, while a notification has only the name. The messenger's list
    // of groups ties the two together, and this has to be remembered: the second app is started
    // without adding the group.
    prepare: (_, zalo) => zalo.groups.push({...makeGroup('1234'), name: 'Hội Xe Nội Bài'}),
  });
  before.zalo.connection().markQrExpired();
  await pass(60_000);
  notify(before, 'n1');
  await pass(10_000);
  expect(cardsOf(before)).toHaveLength(1);
  before.stop();

  const t = await start({memory: before.memory});
  await t.app.monitoring.onToggleMonitoring();
  notify(t, 'n2', 'Nội Bài về Cầu Giấy 500k đón 14h 0987654321');
  await pass(10_000);
  expect(cardsOf(t)).toHaveLength(2);
});

test('while the messenger is signed out the driver soon sees other rides at the hour of an automatic "ok", and decides', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài'], saved: {zaloDirectEnabled: false}, filters: [eager]});
  await t.app.monitoring.onToggleMonitoring();
  // The index is taken for `minutes`, though it merely tells the first offer from the others.
  // Numbers are made from the fare: 350 ends in 50, 360 in 60, so all three are different
  // customers.
  for (const [minutes, fare] of [350, 360, 370].entries()) {
    notify(t, `n${fare}`, `Nội Bài về Cầu Giấy ${fare}k đón 8h45 09123456${fare - 300}`);
    await pass(minutes === 0 ? 60_000 : 5 * 60_000);
  }
  // The offer of one minute after the automatic "ok" is not shown, the one six minutes after it
  // is. It is not answered by the app, as its hour is taken: the driver sees it and chooses.
  expect(cardsOf(t).map(({match}) => match.segment.priceVnd)).toEqual([370_000, 350_000]);
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
});

test('the line answers what a notification has told of, though it comes seconds later', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài'], filters: [eager]});
  notify(t, 'n1');
  // After four seconds the notification has been spoken already. The post from the line must then
  // join its card and be answered, without a second announcement.
  await pass(4000);
  await receive(t, {msgId: '7'});
  await pass(10_000);
  expect(cardsOf(t)).toMatchObject([{lifecycleStatus: 'accepted_by_me'}]);
  expect(t.phone.spoken).toHaveLength(1);
  expect(t.zalo.sent).toHaveLength(1);
});

test('the line brings and answers what a notification has told of a moment before', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài'], filters: [eager]});
  notify(t, 'n1');
  // At 300 ms the notification has not made a card yet, so the ride gets the id of the line's
  // post. In the next test, after three seconds, the card is already there and keeps `n1`.
  await pass(300);
  await receive(t, {msgId: '7'});
  await pass(10_000);
  expect(cardsOf(t)).toMatchObject([{id: 'zws_1234_7', lifecycleStatus: 'accepted_by_me'}]);
  expect(t.phone.spoken).toHaveLength(1);
  expect(t.zalo.sent).toHaveLength(1);
});

test('a ride out of a notification can be quoted once the messenger has brought it too', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài']});
  notify(t, 'n1');
  await pass(3000);
  await receive(t, {msgId: '7'});
  const [card] = cardsOf(t);
  if (card) await t.app.rides.handleAcceptCard(card);
  expect(cardsOf(t)).toMatchObject([{id: 'n1'}]);
  // The card keeps the id from the notification but has gained the post of the line, without which
  // there would be nothing to quote.
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '7'}}]);
});

test('the driver can write to the poster of a ride that he first heard of by notification, also from his book', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài']});
  notify(t, 'n1');
  await pass(3000);
  const posterIds = () => t.app.saved.getState().rideHistory.map(({senderId = ''}) => [senderId, canWriteTo(senderId)]);
  expect(posterIds()).toEqual([[expect.any(String), false]]);
  await receive(t, {msgId: '7'});
  expect(posterIds()).toEqual([['777', true]]);
});

test('of two dispatchers who offer one ride the driver answers the one whose post is quoted, and may block the other', async () => {
  const t = await start();
  await receive(t, {msgId: '7'});
  await pass(60_000);
  const hers = {threadId: '5678', groupName: 'Xe Ghép', senderId: '888', senderName: 'Chị Hoa'};
  const card = await receive(t, {msgId: '8', ...hers});
  await t.app.rides.handleAcceptCard(card);
  expect(t.zalo.sent).toMatchObject([{threadId: '5678', message: '@Chị Hoa ok', mentions: [{uid: '888', len: 8}]}]);
  expect(t.app.chat.state.getState().chatMessages[0]).toMatchObject({threadId: '5678', groupName: 'Xe Ghép'});
  await t.app.rides.handleOpenDmWithPoster(card);
  expect(t.app.chat.view.getState().thread).toMatchObject({threadId: '888', threadName: 'Chị Hoa'});
  // The card still shows the first poster, and blocking from it concerns him. Answer and chat go
  // to the one whose post is quoted, so the two must not be mixed up.
  expect([card.message.senderName, posterIdOf(card)]).toEqual(['Anh Tuấn', '777']);
});

test('a poster who is blocked for a ride out of a notification is silenced by his name', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài']});
  notify(t, 'n1');
  await pass(3000);
  const [card] = cardsOf(t);
  if (!card) throw new Error('No card');
  t.app.groups.handleAddBlockedZaloSender(posterIdOf(card), card.message.senderName);
  expect(isBlockedByAnyName(t.app.saved.getState().blockedSenders, '777', 'Anh Tuấn')).toBe(true);
});

test('an offer stands by its last post, though notifications have told of it before, in other words than the first', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài']});
  await receive(t, {msgId: '7'});
  await pass(60_000);
  notify(t, 'n1', DEARER);
  await pass(20_000);
  notify(t, 'n2', DEARER);
  // The line brings the dearer post after two notifications have told of it. It must still be
  // noted as a post of this ride, or deleting post 7 would leave nothing for the card to stand by.
  t.zalo.replays({msgId: '9', text: DEARER});
  await pass(0);
  t.zalo.recalls({msgId: '7'});
  expect(cardsOf(t)).toMatchObject([{id: 'zws_1234_7', zaloQuoteRef: {msgId: '9'}}]);
});

test('a ride that is free again, as a notification has told, is open once the line tells who had it before', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài']});
  await receive(t, {msgId: '7'});
  await pass(10_000);
  const timestampMs = Date.now();
  await pass(20_000);
  notify(t, 'n1', DEARER);
  await pass(30_000);
  // By their times somebody took the ride at 10 s, and it was offered again at 30 s, which is also
  // when the notification came. The "nhận" arrives last but is older than the new offer, so it
  // closes the first ride and not the one that is free again.
  t.zalo.replays(
    {msgId: '8', text: 'nhận', senderId: '9', quote, timestampMs},
    {msgId: '9', text: DEARER, timestampMs: timestampMs + 20_000},
  );
  await pass(0);
  const open = cardsOf(t).filter(card => !isClosed(card));
  expect(open).toMatchObject([{id: 'zws_1234_9'}]);
});

test('a post of his ride that the history brings late does not count for the next customer in the same words', async () => {
  const t = await start({watched: ['Hội Xe Nội Bài'], filters: [eager]});
  const text = 'Nội Bài về Cầu Giấy 350k 0912345678';
  await receive(t, {msgId: '7', text});
  await pass(8 * 60_000);
  // Post 8 was written eight minutes after the ride, but arrives after eleven, together with post
  // 9. If it counted as fresh news of the ride, post 9 would seem to follow it by three minutes
  // and be merged into the ride the driver has.
  const lateAtMs = Date.now();
  await pass(3 * 60_000);
  t.zalo.replays(
    {msgId: '8', text: 'Cần xe đón Nội Bài về Cầu Giấy 0912345678', timestampMs: lateAtMs},
    {msgId: '9', text},
  );
  await pass(0);
  // Deleting post 9 shows to whom it belongs: the new card is recalled and the accepted ride is
  // untouched.
  t.zalo.recalls({msgId: '9'});
  expect(cardsOf(t).map(({id, recalled}) => [id, recalled])).toEqual([
    ['zws_1234_9', true],
    ['zws_1234_7', undefined],
  ]);
});

test.each([
  ['before', true],
  ['after', false],
])(
  'a ride that its poster deletes is gone, though a notification of its last post comes %s that',
  async (_, isFirst) => {
    const t = await start({watched: ['Hội Xe Nội Bài']});
    await receive(t, {msgId: '7'});
    await pass(30_000);
    await receive(t, {msgId: '8'});
    await pass(1000);
    // The notification is about post 8, which is deleted as well. It may come on either side of
    // the deletions, and in neither case may it reopen the ride or add a card.
    if (isFirst) notify(t, 'n1');
    for (const msgId of ['7', '8']) t.zalo.recalls({msgId});
    if (!isFirst) notify(t, 'n1');
    await pass(0);
    expect(cardsOf(t).map(({recalled}) => recalled)).toEqual([true]);
  },
);

test.each([
  ['its poster', '777', '1234', undefined],
  ['somebody else', '778', '1234', true],
  ['its poster, in an unwatched group of the same name,', '777', '4321', true],
])(
  'a ride whose post is deleted after a restart still stands when %s has posted the same since',
  async (_, senderId, threadId, recalled) => {
    const before = await start({filters: [eager]});
    await receive(before, {msgId: '7', senderId: '777'});
    await pass(1000);
    before.stop();
    const t = await start({memory: before.memory});
    await pass(40_000);
    // Written after the restart, 20 s before it arrives. Only a post by the same sender in the
    // watched group 1234 keeps the ride standing when its first post goes. Another sender, or a
    // group that merely has the same name, does not.
    t.zalo.replays({msgId: '8', senderId, threadId, text: OFFER, timestampMs: Date.now() - 20_000});
    await pass(0);
    t.zalo.recalls({msgId: '7'});
    expect(cardsOf(t).find(({id}) => id.endsWith('_7'))?.recalled).toBe(recalled);
  },
);

test('what the web page shows again after a restart is neither a new ride nor answered again', async () => {
  const saved = {zaloDirectEnabled: false};
  const before = await start({filters: [eager], saved});
  const group = {groupId: '1234', groupName: 'Hội Xe Nội Bài', senderName: 'Anh Tuấn', text: OFFER};
  const message = {...group, timestampMs: Date.now(), hasVoiceNote: false, isMention: false};
  before.phone.pageTells('onZaloMessage', message);
  await pass(1000);
  before.stop();
  const t = await start({memory: before.memory});
  // The page shows the same message with the same time. The second app must know it from the saved
  // state, since it would otherwise speak and answer a second time.
  t.phone.pageTells('onZaloMessage', message);
  await pass(1000);
  expect([before.phone.pageReplies.length, t.phone.pageReplies.length, t.phone.spoken.length]).toEqual([1, 0, 0]);
  expect(cardsOf(t)).toHaveLength(1);
});

test.each([
  ['through that page', undefined, []],
  ['with a quote once the line has brought its post', '7', ['7']],
])('a ride that the web page has shown is answered after a restart %s', async (_, msgId, quoted) => {
  const before = await start();
  // With the line down the ride comes from the page alone and has no post id. After the restart it
  // is answered through the page, unless the line has brought the post meanwhile. Then that post
  // is quoted and the page is not used.
  before.zalo.connection().scheduleReconnect(() => {}, 'WS closed (1006)');
  const posted = {groupName: 'Hội Xe Nội Bài', senderName: 'Anh Tuấn', text: OFFER, timestampMs: Date.now()};
  before.phone.pageTells('onZaloMessage', {...posted, groupId: '1234', hasVoiceNote: false, isMention: false});
  await pass(1000);
  before.stop();
  const t = await start({memory: before.memory});
  if (msgId) t.zalo.replays({...posted, msgId});
  await pass(0);
  const [card] = cardsOf(t);
  if (card) await t.app.rides.handleAcceptCard(card);
  expect([t.zalo.sent.map(({quote}) => quote?.msgId), t.phone.pageReplies.length]).toEqual([quoted, msgId ? 0 : 1]);
});

test('the same ride in three groups tells which pays best, also once one pays more, and forgets the one that is dismissed', async () => {
  const t = await start();
  const offer = (priceVnd: number) => `Nội Bài về Cầu Giấy ${priceVnd}k đón 8h30`;
  await receive(t, {msgId: '1', text: offer(300)});
  await receive(t, {msgId: '2', text: offer(350), threadId: '5678', groupName: 'Xe Ghép'});
  await receive(t, {msgId: '3', text: offer(400), threadId: '9012', groupName: 'Sân Bay'});
  const badges = () =>
    cardsOf(t).map(card => [
      card.crossGroupCount,
      card.betterOfferDeltaVnd,
      card.priceAdvantageVnd,
      card.bestOfferGroupName,
    ]);
  // Newest first: 400k, 350k and 300k. The best one shows its lead over the second best, 50k. The
  // others show what they are short of the best: 50k and 100k.
  expect(badges()).toEqual([
    [3, undefined, 50_000, 'Sân Bay'],
    [3, 50_000, undefined, 'Sân Bay'],
    [3, 100_000, undefined, 'Sân Bay'],
  ]);

  t.app.rides.handleDismissCard('zws_9012_3');
  // Without the 400k the 350k is best and leads by 50k. The count falls to two.
  expect(badges()).toEqual([
    [2, undefined, 50_000, 'Xe Ghép'],
    [2, 50_000, undefined, 'Xe Ghép'],
  ]);
  await receive(t, {msgId: '4', text: offer(370)}); // Nobody has come for the 300k.
  // The 300k card now stands at 370k and keeps its place as the second. It leads by 20k, so the
  // two change roles.
  expect(badges()).toEqual([
    [2, 20_000, undefined, 'Hội Xe Nội Bài'],
    [2, undefined, 20_000, 'Hội Xe Nội Bài'],
  ]);
  await receive(t, {msgId: '5', text: offer(320)}); // That was too much.
  // The same card falls to 320k, which is 30k below the other. The comparison has to follow each
  // change of fare, up or down.
  expect(badges()).toEqual([
    [2, undefined, 30_000, 'Xe Ghép'],
    [2, 30_000, undefined, 'Xe Ghép'],
  ]);
  t.zalo.recalls({msgId: '2', threadId: '5678'});
  // With the 350k recalled one offer is left to compare. The figures are then absent, not 0 or 1.
  expect(badges()).toEqual([
    [undefined, undefined, undefined, undefined],
    [undefined, undefined, undefined, undefined],
  ]);
});

test('the floating display offers what can still be taken, and its buttons work', async () => {
  const t = await start();
  await receive(t, {msgId: '7'});
  await receive(t, {msgId: '8', text: 'Nội Bài về Cầu Giấy 600k 15h 0987654321'});
  // The newest comes first. In this test the 600k ride is marked as urgent and the 350k ride is
  // not.
  expect(t.phone.hudQueue).toMatchObject([
    {rideId: 'zws_1234_8', summary: 'Sân bay Nội Bài → Cầu Giấy • 600k', timeLabel: '15:00', urgent: true},
    {rideId: 'zws_1234_7', urgent: false},
  ]);
  t.phone.hudTells('onHudAcceptRide', {rideId: 'zws_1234_8'});
  t.phone.hudTells('onHudDismissRide', {rideId: 'zws_1234_7'});
  await pass(0);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '8'}}]);
  expect(t.phone.hudQueue).toEqual([]);
  // A tap on the display does the same as one on the card: one ride is answered and accepted, the
  // other dismissed, and both leave the queue.
  expect(ridesOf(t).map(({status}) => status)).toEqual(['ACCEPTED', 'DISMISSED']);
});

test('an offer expires by its latest post, on the display and in the count of the tab', async () => {
  const t = await start();
  await receive(t, {msgId: '7'});
  await pass(9 * 60_000);
  await receive(t, {msgId: '8'});
  await pass(14 * 60_000);
  // The first post is 23 minutes old by now, the second 14. The offer still counts, so its age is
  // taken from the second. At 16 minutes it has expired on display and tab alike.
  expect([t.phone.hudQueue.length, t.app.rides.pendingRideBadgeCount()]).toEqual([1, 1]);
  await pass(2 * 60_000);
  expect([t.phone.hudQueue.length, t.app.rides.pendingRideBadgeCount()]).toEqual([0, 0]);
});

test.each([
  ['a quarter of an hour before it', 0, 20],
  ['when he has spoken himself', 3, 17],
])('the driver hears of a pickup once, %s', async (_, recordsForMinutes, minutesLeft) => {
  const t = await start();
  await t.app.rides.handleAcceptCard(await receive(t, {msgId: '7', text: 'Nội Bài về Cầu Giấy 350k đón 9h'}));
  t.phone.spoken.length = 0;
  await pass(39 * 60_000);
  t.phone.isRecording = recordsForMinutes > 0;
  await pass(recordsForMinutes * 60_000);
  // Nothing may be said before the reminder is due, nor while the driver records. In the second
  // row it is held back for three minutes and then names 17 minutes instead of 20, so the time
  // left is worked out when it is spoken.
  expect(t.phone.spoken).toEqual([]);
  t.phone.isRecording = false;
  await pass(10 * 60_000);
  expect(t.phone.spoken).toEqual([
    `Sắp đến giờ đón khách lúc 9 giờ từ Sân bay Nội Bài đi Cầu Giấy, còn khoảng ${minutesLeft} phút nữa.`,
  ]);
});

test('a name that becomes known replaces a stand-in, never a name', async () => {
  const t = await start();
  await receive(t, {msgId: '7', senderId: '31', senderName: ''});
  const learn = (displayName: string) =>
    t.zalo.tells('userResolved', {uid: '31', displayName, zaloName: '', avatarUrl: ''});
  learn('Chị Hoa');
  learn('Chị Lan');
  expect([cardsOf(t)[0]?.message.senderName, ridesOf(t)[0]?.senderName]).toEqual(['Chị Hoa', 'Chị Hoa']);
});

// The last column is the part of the toast that claims the voice was heard. It has to agree with
// what was spoken: switching off the watch does not silence the sample, while switching off the
// voice or pausing does.
test.each<[string, (t: Awaited<ReturnType<typeof start>>) => unknown, string]>([
  ['has it on', () => {}, ' & phát giọng đọc'],
  ['has switched the watch off', t => t.app.monitoring.onToggleMonitoring(), ' & phát giọng đọc'],
  ['has switched the loudspeaker off', t => t.app.speech.onToggleTts(), ''],
  ['pauses', t => t.app.clock.handleSetPauseMinutes(30), ''],
])('the sample says that it was heard when it was: the driver %s', async (_, act, heard) => {
  const t = await start();
  await act(t);
  await t.app.rides.handleTestSimulateRide();
  expect(t.phone.toastTexts().at(-1)).toBe(`Đã khớp tuyến “Sân bay Nội Bài → Cầu Giấy”${heard}!`);
  expect(t.phone.spoken).toHaveLength(heard ? 1 : 0);
});

test('the sample tells who has no filter yet that he needs one', async () => {
  const t = await start({filters: []});
  await t.app.rides.handleTestSimulateRide();
  expect(t.phone.toastTexts().at(-1)).toBe('Chưa khớp tuyến nào — hãy kiểm tra mục Bộ lọc đang bật.');
  expect([cardsOf(t), t.phone.spoken]).toEqual([[], []]);
});

test('the sample fits a filter whose only end is an area', async () => {
  // Takes the two ends out of the filter, and an area as origin is put in their place. The sample
  // must then choose a place inside that area, here Cầu Giấy, with Nội Bài as the other end.
  const {originIds, destIds, ...anywhere} = eager;
  const area = {...anywhere, originIds: [], destIds: [], originClusterIds: ['cluster-west-hn']};
  const t = await start({filters: [area], saved: {zaloDirectEnabled: false}});
  await t.app.rides.handleTestSimulateRide();
  expect(cardsOf(t)).toMatchObject([{match: {segment: {originId: 'cau_giay', destId: 'noi_bai'}}}]);
});

test('a sample offer shows the driver what a match is like, and goes to nobody', async () => {
  const t = await start({filters: [eager], saved: {zaloDirectEnabled: false}});
  await t.app.rides.handleTestSimulateRide();
  expect(t.phone.spoken).toHaveLength(1);
  // The filter would answer by itself, but the sample stays open until the driver taps it.
  expect(ridesOf(t)).toMatchObject([{status: 'PENDING', replyOutcome: null}]);
  const [card] = cardsOf(t);
  if (card) await t.app.rides.handleAcceptCard(card);
  // A tap sends nothing by line or page and merely copies the text. Unlike a real offer, whose
  // copied answer leaves it open, the sample then counts as accepted.
  expect([t.zalo.sent, t.phone.pageReplies, t.phone.copied]).toEqual([[], [], ['ok']]);
  expect(ridesOf(t)).toMatchObject([{status: 'ACCEPTED'}]);
});

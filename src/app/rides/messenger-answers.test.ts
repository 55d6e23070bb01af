/*
 * Runs the whole app against a simulated messenger and phone, and checks which offers it answers
 * by itself, when, how often and by which way. A test sends posts in with receives, moves the time
 * on with pass, often acts as the driver or another person during the wait, and then reads the
 * sent answers, the toasts and the saved state. Failures are played by replacing answerSend, which
 * decides what a send returns, while the sent list also keeps attempts that failed. A restart is a
 * second app started on the memory of the first.
 */
import {expect, test, vi} from 'vitest';
import {RIDE_BESIDE_ROAD, roadToHaiPhong} from '../../pipeline/fixture';
import type {RideCard} from '../../ride/ride-card';
import {detectGroupClaimMessage} from '../../ride/short-talk';
import {readLiveCorridor} from '../../store/live-corridor';
import type {ZaloSendResult} from '../../zalo/client/sending';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

/**
 * The tests begin at 8:00, so this pickup is half an hour ahead.
 */
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30';
const PHONED = 'Nội Bài về Cầu Giấy 350k 0912345678';
/**
 * The plain fixture filter shows matches without answering them. Tests save it in place of this
 * one to take the permission away.
 */
const eager = {...noiBaiToCauGiay, autoAccept: true};
const rule = {groupId: '1234', groupName: 'Hội Xe Nội Bài', mode: 'NORMAL' as const};

/**
 * The options come last, so a test can replace the filter and the delay of one second. The empty
 * pass lets the work of the start settle before the first message arrives.
 */
async function startConnected(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = startTestApp({filters: [eager], delayMs: 1000, ...options});
  await pass(0);
  return t;
}

test('a matching offer is answered after its delay, and stands in the history as accepted', async () => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text: OFFER});
  // The delay is 1000 ms, and the checks stand at 700 and 1300, well to both sides, because real
  // delays vary a little. The card is there during the wait already.
  await pass(700);
  expect(t.zalo.sent).toEqual([]);
  expect(t.app.rides.state.getState().cards).toHaveLength(1);

  await pass(600);
  // For an array toMatchObject compares the length too, so a list with one entry also proves that
  // no second answer went out. The same holds for the tests below.
  expect(t.zalo.sent).toMatchObject([{threadId: '1234', message: '@Anh Tuấn ok', quote: {msgId: '7'}}]);
  // The simulated messenger gives this id to the first answer. Further down, a test quotes 901 to
  // reply to the app's own message.
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: 'ACCEPTED', sentAcceptMsgId: '901'}]);
  expect(t.app.saved.getState().bookedSlots).toHaveLength(1);
  expect(t.phone.toasts.at(-1)).toEqual({text: '⚡ Đã tự động trích dẫn nhận cuốc!', tone: 'success'});
});

type TestApp = Awaited<ReturnType<typeof startConnected>>;

/**
 * Windows are counted in minutes since midnight: 360 to 720 and 1080 to 1380.
 */
const [MORNING, NIGHT] = [
  {startMinute: 6 * 60, endMinute: 12 * 60},
  {startMinute: 18 * 60, endMinute: 23 * 60},
];
const BUSY = {startMinute: 8 * 60, endMinute: 10 * 60, label: 'Bận 2h'};
// A ride without an hour is taken to be for now. At 8:00 it falls into the busy slot from 480 to
// 600 and gets no answer, while the same words with "mai" (tomorrow) or "tối nay" (tonight) lie
// outside it and get one. Tonight is in turn outside the morning window. Whatever follows isBusy
// in a row is a time window.
test.each<[text: string, hour: number, answers: number, isBusy?: boolean, ...windows: (typeof MORNING)[]]>([
  ['Nội Bài về Cầu Giấy 350k', 8, 1],
  ['Nội Bài về Cầu Giấy 350k', 8, 0, true],
  ['Nội Bài về Cầu Giấy 350k, ai gần ạ', 15, 0, false, MORNING],
  ['Nội Bài về Cầu Giấy 350k mai', 8, 1, true],
  ['Nội Bài về Cầu Giấy 350k tối nay', 8, 1, true],
  ['Nội Bài về Cầu Giấy 350k tối nay', 8, 0, false, MORNING],
  // Of a filter for the day and one for the evening the one that is on answers.
  ['Nội Bài về Cầu Giấy 350k', 19, 1, false, MORNING, NIGHT],
])('a ride without an hour, "%s", at %i:00: the driver sees it, and the app answers %i times', async (...row) => {
  const [text, hour, answers, isBusy, ...windows] = row;
  // Each window becomes a filter of its own, with its index as the id, so that the two can't be
  // mistaken for one another.
  const filters = windows.map((window, index) => ({...eager, id: `${index}`, timeWindows: [window]}));
  const t = await startConnected({
    filters: windows.length > 0 ? filters : [eager],
    saved: {bookedSlots: isBusy ? [BUSY] : []},
  });
  // The clock starts at 8:00, so a row for 15 waits seven hours and a row for 8 not at all.
  await pass((hour - 8) * 60 * 60_000);
  t.zalo.receives({msgId: '7', text});
  await pass(2000);
  // The hours and the busy slot hold back only the answer; the card is shown in every row.
  expect(t.app.rides.state.getState().cards).toHaveLength(1);
  expect(t.zalo.sent).toHaveLength(answers);
});

test('the driver hears the hour for which the app promises him, though he has heard of the ride without it', async () => {
  const t = await startConnected({filters: [eager], saved: {bookedSlots: [BUSY]}});
  // The first post names no hour, falls into the busy slot and is only spoken. The second says
  // 14h, which is free, so it is answered and spoken again with its hour. The third repeats the
  // second and must add neither an answer nor speech.
  for (const [msgId, hour] of ['', ' 14h', ' 14h'].entries()) {
    t.zalo.receives({msgId: `${msgId}`, text: `Nội Bài về Cầu Giấy 350k${hour}`});
    await pass(60_000);
  }
  expect(t.zalo.sent).toHaveLength(1);
  expect(t.phone.spoken).toEqual([expect.not.stringContaining('2 giờ chiều'), expect.stringContaining('2 giờ chiều')]);
});

// Each row is something that happens during the wait and must end it. Where a row brings its own
// offer, the default would not be affected by the change. The figures miss on purpose: 8:30 is
// minute 510 and the new window runs from 600 to 700, and 350k is below the new minimum of
// 400,000. The id of a card is made of the group and the message, as in zws_1234_7.
test.each<[string, (t: TestApp) => unknown, offer?: string]>([
  ['another driver is faster', t => t.zalo.receives({msgId: '8', text: 'ok', senderId: '9', quote: quoting('7')})],
  ['the poster takes his offer back', t => t.zalo.recalls({msgId: '7'})],
  ['the group is muted', t => t.app.groups.handleAddBlockedGroup(rule.groupName)],
  ['the poster is blocked', t => t.app.groups.handleAddBlockedZaloSender('777', 'Anh Tuấn')],
  ['the group is no longer watched', t => t.app.saved.change(before => ({...before, selectedZaloGroupIds: []}))],
  ['the driver pauses', t => t.app.clock.handleSetPauseMinutes(30)],
  ['the driver switches the watch off', t => t.app.monitoring.onToggleMonitoring()],
  ['the driver wants to accept by hand', t => t.app.filters.toggleQuickAutoAccept()],
  ['the filter no longer accepts', t => t.app.filters.saveRouteFilter(noiBaiToCauGiay)],
  [
    'the filter wants other hours',
    t => t.app.filters.saveRouteFilter({...eager, timeWindows: [{startMinute: 600, endMinute: 700}]}),
  ],
  ['the filter wants more money', t => t.app.filters.saveRouteFilter({...eager, minPriceVnd: 400_000})],
  [
    'the driver stops taking parcels',
    t => t.app.settings.onToggleExcludeParcel(true),
    'Gửi đồ Nội Bài về Cầu Giấy 100k 8h30',
  ],
  [
    'the driver takes a car that is too small',
    t => t.app.settings.handleUpdateDriverProfile({vehicleSeats: 4}),
    'Nội Bài về Cầu Giấy 350k 8h30 nhà có 6 người',
  ],
  ['the driver dismisses the ride', t => t.app.rides.handleDismissCard('zws_1234_7')],
])('nothing is sent when, during the wait, %s', async (_, act, text = OFFER) => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text});
  // At 300 of 1000 ms the answer is still waiting, so what the row does comes before the send.
  await pass(300);
  act(t);
  await pass(2000);
  expect(t.zalo.sent).toEqual([]);
  // An answer that was called off must not leave through the web page either.
  expect(t.phone.pageReplies).toEqual([]);
  expect(t.phone.toasts.at(-1)).toEqual({text: 'Đã huỷ tự nhận vì cuốc vừa thay đổi', tone: 'warning'});
});

// The number is that of the answers expected. Rows without a text of their own ask for 8h15, soon
// after the start of the test.
test.each<[string, answers: number, (t: TestApp) => unknown, text?: string]>([
  ['drives on', 1, () => {}],
  ['is asked for tomorrow', 0, () => {}, `${RIDE_BESIDE_ROAD} sáng mai`],
  ['ends his road', 0, t => t.app.corridor.handleDeactivateLiveCorridor()],
  ['wants to accept by hand', 0, t => t.app.filters.toggleQuickAutoAccept()],
  ['mutes the group', 0, t => t.app.groups.handleAddBlockedGroup(rule.groupName)],
])(
  'a ride beside the road is answered by what holds once the server has told the detour: the driver %s',
  async (...row) => {
    const [, answers, act, text = `${RIDE_BESIDE_ROAD} 8h15`] = row;
    const {corridor} = roadToHaiPhong;
    const liveCorridor = readLiveCorridor({corridor, detourCheckMode: 'always', autoAccept: true}, Date.now());
    // With no delay of its own, the answer waits only for the server, so the act falls into that
    // time.
    const t = await startConnected({
      delayMs: 0,
      saved: {liveCorridor},
      prepare: ({granted}) => void granted.add('android.permission.ACCESS_FINE_LOCATION'),
    });
    // The way through the pickup is 105 km against 100 without it, a detour of 5 km.
    const figures = {ok: true, baseRemainingKm: 100, viaTripTotalKm: 105, etaToPickupMinutes: 20};
    vi.stubGlobal('fetch', async () => {
      // The reply takes 600 ms. The check at 300 therefore finds no card yet, and the act comes
      // before the detour is known.
      await new Promise(resolve => setTimeout(resolve, 600));
      return Response.json(figures);
    });
    t.phone.drives({...corridor.origin, speedKmh: 50});
    t.zalo.receives({msgId: '7', text});
    await pass(300);
    expect(t.app.rides.state.getState().cards).toEqual([]);
    act(t);
    await pass(2000);
    // The card appears in each row, even for the group muted meanwhile. Only the answer depends on
    // what holds by then.
    expect(t.app.rides.state.getState().cards).toHaveLength(1);
    expect(t.zalo.sent).toHaveLength(answers);
  },
);

test('nobody can call an answer off from a group that the driver does not watch', async () => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(300);
  const quote = {...quoting('7'), ts: Date.now()};
  // The same "ok" from the offer's own group ends the wait, as the table above shows. Here it
  // comes from group 5678, which is not watched, and must count for nothing.
  t.zalo.receives({msgId: '8', text: 'ok', senderId: '9', threadId: '5678', groupName: 'Nhóm lạ', quote});
  await pass(2000);
  expect(t.zalo.sent).toHaveLength(1);
});

/**
 * A quote of a post by the sender 777. The words are those of OFFER whatever the id, so it is the
 * id that says which message is meant. Tables further up may use this constant only inside their
 * callbacks, which run after the module has loaded; a direct use there would throw.
 */
const quoting = (globalMsgId: string) => ({
  globalMsgId,
  cliMsgId: '',
  cliMsgType: 1,
  ts: 0,
  msg: OFFER,
  ownerId: '777',
});

test('an offer that is posted again, and then deleted where it stood first, is answered where it stands', async () => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(200);
  t.zalo.receives({msgId: '8', text: OFFER});
  // The recall hits the first post while the answer waits. The wait must go on for the second, and
  // quote 8, as 7 is gone.
  t.zalo.recalls({msgId: '7'});
  await pass(2000);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '8'}}]);
});

test('a new line ends the wait without a word, and gives the place in the quota back', async () => {
  const t = await startConnected({filters: [{...eager, autoAcceptMaxCount: 1}]});
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(300);
  // Logging in with another session replaces the line during the wait. Unlike the cases above,
  // this shows no toast, and the quota of one must be free again since nothing was sent.
  await t.app.zalo.connectDirectZaloSession({cookies: 'other=1', imei: 'phone-1', uid: 'driver'});
  await pass(2000);
  expect(t.zalo.sent).toEqual([]);
  expect(t.phone.toasts).toEqual([]);
  expect(t.app.filters.canAutoAcceptFilter(eager.id)).toBe(true);
});

test('of two rides for a quota of one, one is answered', async () => {
  const t = await startConnected({filters: [{...eager, autoAcceptMaxCount: 1}]});
  t.zalo.receives({msgId: '7', text: `${OFFER} 0912345678`});
  // The second pickup is at 15:00, hours after the first, so only the quota can keep it from being
  // answered.
  t.zalo.receives({msgId: '8', text: 'Nội Bài về Cầu Giấy 300k đón 15h 0987654321', senderId: '778'});
  await pass(3000);
  expect(t.app.rides.state.getState().cards).toHaveLength(2);
  expect(t.zalo.sent).toHaveLength(1);
  // Once the quota is used up, the filter's automatic answer is switched off in the saved state.
  expect(t.app.saved.getState().filters).toMatchObject([{autoAccept: false}]);
});

// The second post comes while the first still waits for its answer. It must be recognised as the
// same ride without the phone number, and even at a higher price.
test.each([
  ['the same words', PHONED],
  ['other words, without a number,', 'Em cần xe đón khách Nội Bài về Cầu Giấy, giá 350k ạ'],
  ['other words, without a number, for more,', 'Em cần xe đón khách Nội Bài về Cầu Giấy, giá 400k ạ'],
])(
  'an offer that stands in two groups in %s is answered in the first, and not called off in the other',
  async (...row) => {
    const [, text] = row;
    const t = await startConnected({watched: ['1', '2']});
    t.zalo.receives({msgId: '7', threadId: '1', groupName: 'Hội Xe', text: PHONED});
    await pass(500); // Longer than the two delays may differ.
    t.zalo.receives({msgId: '8', threadId: '2', groupName: 'Xe Ghép', text});
    await pass(3000);
    expect(t.zalo.sent).toMatchObject([{threadId: '1'}]);
    // The single toast proves that the copy did not lead to a message about a cancelled answer.
    expect(t.phone.toastTexts()).toEqual(['⚡ Đã tự động trích dẫn nhận cuốc!']);
  },
);

// Each row is something that befalls a ride after the app has answered it. Then the ride is posted
// again, with the last column replacing parts of that post, such as its group or its words.
test.each<
  [string, (t: TestApp, card: RideCard) => unknown, offer: string, again: Parameters<TestApp['zalo']['receives']>[0]]
>([
  [
    'another driver wants it too',
    t => t.zalo.receives({msgId: 'ok', text: 'ok', senderId: '9', quote: quoting('7')}),
    PHONED,
    {},
  ],
  ['it is posted again after a while', () => pass(11 * 60_000), PHONED, {}],
  [
    'another group pays more',
    () => {},
    'Nội Bài về Cầu Giấy 350k',
    {threadId: '2', groupName: 'Xe Ghép', text: 'Nội Bài về Cầu Giấy 400k'},
  ],
  ['he has driven it', (t, card) => t.app.rides.handleCompleteRide(card), PHONED, {}],
  ['he has struck it out of his book', (t, card) => t.app.rides.deleteHistoryItem(card.id), PHONED, {}],
  ['he has asked to be let off', (t, card) => t.app.rides.handleRequestCancelCard(card), PHONED, {}],
  [
    'he has asked to be let off an hour after he took it',
    async (t, card) => {
      // An hour later it is 9:00, and the pickup at 14:00 is still ahead, so the ride has not
      // simply run out.
      await pass(60 * 60_000);
      await t.app.rides.handleRequestCancelCard(card);
    },
    'Nội Bài về Cầu Giấy 350k đón 14h',
    {text: 'Nội Bài về Cầu Giấy 350k đón 14h, xe trước hỏng ạ'},
  ],
  ['he has taken the answer back', (t, card) => t.app.rides.handleUndoAcceptCard(card), PHONED, {}],
  [
    'he has taken the answer back, and the poster his offer',
    async (t, card) => {
      await t.app.rides.handleUndoAcceptCard(card);
      t.zalo.recalls({msgId: '7'});
    },
    PHONED,
    {},
  ],
])('a ride that the driver has had is not answered again: %s', async (_, act, offer, again) => {
  const t = await startConnected({watched: ['1234', '2']});
  t.zalo.receives({msgId: '7', text: offer});
  await pass(2000);
  const [card] = t.app.rides.state.getState().cards;
  if (card) await act(t, card);
  await pass(61_000);
  t.zalo.receives({msgId: '8', text: offer, ...again});
  await pass(5000);
  // Only automatic answers are counted, so a message sent at the driver's own request in one of
  // the rows doesn't disturb the result.
  expect(t.zalo.sent.filter(({isAutoAccept}) => isAutoAccept)).toHaveLength(1);
});

// An act returns the app with which the test goes on: a new one on the same memory after the
// restart, otherwise the one it was given.
test.each<[string, (t: TestApp) => TestApp | Promise<TestApp>]>([
  [
    'the phone has ended it before its answer',
    t => {
      t.stop();
      return startConnected({memory: t.memory});
    },
  ],
  [
    'the driver lets it answer',
    t => {
      t.app.filters.saveRouteFilter(eager);
      return t;
    },
  ],
])('the app answers the next post of a ride that it knows already, once %s', async (reason, act) => {
  // The filter to start with is chosen by the first words of the row's name. Renaming the row that
  // begins with "the driver" would change its setup.
  const before = await startConnected({filters: [reason.startsWith('the driver') ? noiBaiToCauGiay : eager]});
  before.zalo.receives({msgId: '7', text: OFFER});
  // At 700 ms the ride is known but its answer is not yet out, which is the moment the restart
  // needs.
  await pass(700);
  const t = await act(before);
  await pass(61_000);
  t.zalo.receives({msgId: '8', text: OFFER});
  await pass(2000);
  expect(t.app.rides.state.getState().cards).toHaveLength(1);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '8'}}]);
});

test.each([
  ['dismissed', 'handleDismissCard'],
  ['struck out of his book', 'deleteHistoryItem'],
] as const)(
  'a ride that the driver has %s is shown again when it is posted again, and not answered, also after a restart',
  async (_, act) => {
    const t = await startConnected();
    t.zalo.receives({msgId: '7', text: OFFER});
    await pass(500);
    t.app.rides[act]('zws_1234_7');
    await pass(61_000);
    t.zalo.receives({msgId: '8', text: OFFER});
    await pass(5000);
    expect(t.app.rides.state.getState().cards).toHaveLength(1);
    // The card shown again carries the id of the newer post, so the second round must name message
    // 8.
    t.app.rides[act]('zws_1234_8');
    t.stop();

    const restarted = await startConnected({memory: t.memory});
    restarted.zalo.receives({msgId: '9', text: OFFER});
    await pass(5000);
    // Each started app has its own messenger, so both lists have to be empty.
    expect([...t.zalo.sent, ...restarted.zalo.sent]).toEqual([]);
  },
);

// The filter wants only the ride to Cầu Giấy, and the answer names what sets it apart in the list:
// the hour where the hours differ, the place where both leave at 8h30, and nothing where the other
// ride is marked as taken.
test.each([
  ['1. Nội Bài về Hà Đông 19h 300k\n2. Nội Bài về Cầu Giấy 21h 350k\nAi nhận số mấy ib em ạ', 'ok 21h'],
  ['Nội Bài về Hà Đông 8h30 300k\nNội Bài về Cầu Giấy 8h30 350k', 'ok Cầu Giấy'],
  ['Nội Bài về Cầu Giấy 8h30 350k\nđã có xe: Nội Bài về Hà Đông 9h 300k', 'ok'],
])('below %j the group reads "%s"', async (text, answer) => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text});
  await pass(2000);
  expect(t.zalo.sent).toMatchObject([{message: `@Anh Tuấn ${answer}`}]);
  // The app must read its own wording as a claim, or it would miss the same answer when another
  // driver gives it.
  expect(detectGroupClaimMessage(`@Anh Tuấn ${answer}`)).toBe(true);
});

test('a group whose template was written on another phone gets the answer that is chosen for all', async () => {
  // The rule names a template that this phone does not have, so the default must step in rather
  // than an empty answer.
  const t = await startConnected({saved: {groupRules: [{...rule, replyTemplateId: 'custom_tpl_1'}]}});
  t.app.settings.handleUpdateDefaultReplyTemplateId('sys_poster_name');
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(2000);
  expect(t.zalo.sent).toMatchObject([{message: '@Anh Tuấn ok tuấn'}]);
});

test('a ride that was gone when the driver cleared it away is answered once it is offered again', async () => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(300);
  // The claim of another driver comes before the dismissal. Clearing away a ride that is gone is
  // no refusal, in contrast to dismissing one that is still open, which keeps later posts from
  // being answered.
  t.zalo.receives({msgId: 'ok', text: 'ok', senderId: '9', quote: quoting('7')});
  t.app.rides.handleDismissCard('zws_1234_7');
  await pass(61_000);
  t.zalo.receives({msgId: '8', text: OFFER});
  await pass(2000);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '8'}}]);
});

test('who has taken his answer back is free for another ride on that road', async () => {
  const t = await startConnected();
  t.zalo.receives({msgId: '7', text: 'Nội Bài về Cầu Giấy 350k khách Lan'});
  await pass(2000);
  const [card] = t.app.rides.state.getState().cards;
  if (card) await t.app.rides.handleUndoAcceptCard(card);
  // Both rides name no hour and so would fall on the same time. The second can be answered only
  // because the first was given back.
  t.zalo.receives({msgId: '8', text: 'Nội Bài về Cầu Giấy 300k hai khách', senderId: '778', senderName: 'Chị Hoa'});
  await pass(2000);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '7'}}, {quote: {msgId: '8'}}]);
});

/**
 * The pickups at 8h30 and 9h15 lie 45 minutes apart, too close for one driver to promise both.
 */
const SOON = 'Nội Bài về Cầu Giấy 350k 8h30 0912345678';
const SOON_AFTER = 'Nội Bài về Cầu Giấy 300k 9h15 0987654321';

// The time given is how long the messenger takes to confirm. With 40 ms the first answer is
// settled before the second one is due; with 5 or 20 seconds the second falls due while the first
// is still under way, and must be held back by an answer that nobody has confirmed. In the last
// row the older card stands at the end of the list, hence slice(-1).
test.each<[string, answerMs: number, (t: TestApp) => unknown, second?: string]>([
  ['both wait', 40, () => {}],
  ['the second wants to leave at once', 5000, () => {}, 'Nội Bài về Cầu Giấy 300k đi ngay 0987654321'],
  ['the group is slow to answer', 20_000, () => {}],
  [
    'the driver takes the first himself',
    5000,
    t => t.app.rides.state.getState().cards.slice(-1).map(t.app.rides.handleAcceptCard),
  ],
])('of two customers for one hour, one is answered: %s', async (_, answerMs, act, second = SOON_AFTER) => {
  const t = await startConnected();
  const {answerSend} = t.zalo;
  t.zalo.answerSend = async request => {
    await new Promise(resolve => setTimeout(resolve, answerMs));
    return answerSend(request);
  };
  t.zalo.receives({msgId: '7', text: SOON});
  await pass(500);
  t.zalo.receives({msgId: '8', text: second, senderId: '778'});
  act(t);
  await pass(30_000);
  // The second customer is still shown, so the driver can decide for himself.
  expect(t.app.rides.state.getState().cards).toHaveLength(2);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '7'}}]);
});

test.each([
  ['one group', []],
  ['two groups', [{msgId: '6', threadId: '5678', groupName: 'Xe Ghép', text: OFFER}]],
])('in %s an answer whose confirmation is lost is known by the line, and not given once more', async (_, missed) => {
  const t = await startConnected({watched: ['1234', '5678']});
  t.zalo.replays(...missed);
  await pass(0);
  // The group shows the app's own message before the send reports a network error. That error
  // alone would send the answer through the web page, as a later table shows, so the echo has to
  // settle it first.
  t.zalo.answerSend = async ({message, mentions = []}) => {
    t.zalo.receives({msgId: 'own', text: message, mentions: [...mentions], isSelf: true, quote: quoting('7')});
    return {ok: false, errorKind: 'NETWORK', error: '', userMessageVi: '', latencyMs: 5};
  };
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(5000);
  expect(t.phone.pageReplies).toEqual([]);
  // The stored id is that of the echo, as the failed send returned none.
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: 'ACCEPTED', sentAcceptMsgId: 'own'}]);
  expect(t.phone.toastTexts()).toEqual(['⚡ Đã tự động trích dẫn nhận cuốc!']);
});

test('an answer of which the line tells before it is confirmed counts once for its filter', async () => {
  const t = await startConnected({filters: [{...eager, autoAcceptMaxCount: 3}]});
  const {answerSend} = t.zalo;
  // The echo arrives after 20 ms, ahead of the confirmation, and both carry id 901. The quota of 3
  // leaves room for a wrong count of 2 to show.
  t.zalo.answerSend = async request => {
    await new Promise(done => setTimeout(done, 20));
    t.zalo.receives({msgId: '901', text: request.message, isSelf: true, quote: quoting('7')});
    return answerSend(request);
  };
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(2000);
  expect(t.app.saved.getState().autoAcceptAcceptedCounts).toEqual({[eager.id]: 1});
});

test('an answer that got lost with the line does not keep the next post of its ride from being answered', async () => {
  const t = await startConnected();
  const {answerSend} = t.zalo;
  t.zalo.answerSend = async () =>
    ({ok: false, errorKind: 'NETWORK', mayHaveArrived: true, error: '', userMessageVi: '', latencyMs: 5}) as const;
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(70_000);
  t.zalo.answerSend = answerSend;
  // The history brings the offer but no answer of the driver, which tells the app that its answer
  // never arrived. Only then may post 8 be answered.
  t.zalo.replays({msgId: '7', text: OFFER, timestampMs: Date.now() - 70_000});
  await pass(15_000);
  t.zalo.receives({msgId: '8', text: OFFER});
  await pass(5000);
  // Both attempts are in the list, the lost one too, yet just one ride counts as accepted.
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '7'}}, {quote: {msgId: '8'}}]);
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
});

// In the first row another matching offer comes while the fate of the answer is open, and the
// quota of one must already hold it back. In the second, the doubt has to outlast the restart
// through the memory.
test.each<[string, (t: TestApp) => Promise<TestApp>]>([
  [
    'while the next ride is there',
    async t => {
      await pass(10_000);
      t.zalo.receives({msgId: '8', text: EVENING, senderId: '778'});
      await pass(30_000);
      return t;
    },
  ],
  [
    'after a restart',
    async t => {
      t.stop();
      return startConnected({memory: t.memory});
    },
  ],
])('a filter for one ride takes one, also when it learns that its answer has arrived %s', async (_, go) => {
  const before = await startConnected({filters: [{...eager, autoAcceptMaxCount: 1}]});
  before.zalo.answerSend = async () => ({
    ok: false,
    errorKind: 'NETWORK',
    mayHaveArrived: true,
    error: '',
    userMessageVi: '',
    latencyMs: 5,
  });
  before.zalo.receives({msgId: '7', text: OFFER});
  await pass(1300);
  const t = await go(before);
  const mentions = [{uid: '777', pos: 0, len: 9, type: 0 as const}];
  t.zalo.replays({msgId: 'own', text: '@Anh Tuấn ok', mentions, isSelf: true, quote: quoting('7')});
  await pass(60_000);
  t.zalo.receives({msgId: '9', text: EVENING, senderId: '779'});
  await pass(60_000);
  // In the first row both names stand for the same app. The set keeps its answers from being
  // counted twice.
  expect([...new Set([before, t])].flatMap(({zalo}) => zalo.sent)).toHaveLength(1);
  expect(t.app.filters.activeFilters()).toMatchObject([{autoAccept: false}]);
});
/**
 * At 20h it is far from the 8h30 of OFFER, so the two don't compete for an hour and only the quota
 * decides. As with quoting, it may be used further up only inside callbacks.
 */
const EVENING = 'Nội Bài về Cầu Giấy 500k đón 20h';

// An answer that went out uses the quota up for good, even if the ride is lost later. This differs
// from a wait that ended before anything was sent, where the place is given back.
test.each<[string, (t: TestApp, card: RideCard) => unknown]>([
  ['its poster calls it off', t => t.zalo.receives({msgId: 'off', text: 'khách huỷ rồi em', quote: quoting('7')})],
  ['another driver gets it', t => t.zalo.receives({msgId: 'no', text: 'xe khác nhận rồi em', quote: quoting('901')})],
  ['he takes his answer back', (t, card) => t.app.rides.handleUndoAcceptCard(card)],
])('a filter that has taken its last ride waits for the driver, also when he loses that: %s', async (_, lose) => {
  const filter = {...eager, autoAcceptMaxCount: 1};
  const t = await startConnected({filters: [filter]});
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(2000);
  const [card] = t.app.rides.state.getState().cards;
  if (card) await lose(t, card);
  await pass(1000);
  t.zalo.receives({msgId: '8', text: EVENING, senderId: '778'});
  await pass(5000);
  expect(t.zalo.sent).toHaveLength(1);
  // Saving the same filter again is how the driver asks for one more ride: the next offer is
  // answered, which makes two in all.
  t.app.filters.saveRouteFilter(filter);
  t.zalo.receives({msgId: '9', text: 'Nội Bài về Cầu Giấy 450k đón 22h', senderId: '779'});
  await pass(5000);
  expect(t.zalo.sent).toHaveLength(2);
});

// After a cancellation by the customer, the hour is free for a ride half an hour later, and even
// for the same offer posted anew.
test.each(['Nội Bài về Cầu Giấy 9h 400k, anh Sơn', OFFER])(
  'a driver whose customer has cancelled is free for "%s"',
  async next => {
    const t = await startConnected();
    t.zalo.receives({msgId: '7', text: OFFER});
    await pass(2000);
    t.zalo.receives({msgId: 'off', text: 'khách huỷ rồi em', quote: quoting('7')});
    await pass(1000);
    t.zalo.receives({msgId: '8', text: next});
    await pass(5000);
    expect(t.zalo.sent).toMatchObject([{quote: {msgId: '7'}}, {quote: {msgId: '8'}}]);
  },
);

test('an answer that would come too soon after the last waits for its moment, once', async () => {
  const t = await startConnected({delayMs: 0});
  const {answerSend} = t.zalo;
  let restMs = 0;
  t.zalo.answerSend = async request =>
    restMs > 0
      ? {
          ok: false,
          errorKind: 'RATE_LIMITED',
          error: '',
          userMessageVi: '',
          latencyMs: 0,
          rateLimited: true,
          retryAfterMs: restMs,
        }
      : answerSend(request);
  // The first attempt is refused with a rest of 1500 ms. The limit is lifted after 1000, so the
  // one retry gets through, and the driver hears nothing of the delay.
  restMs = 1500;
  t.zalo.receives({msgId: '7', text: PHONED});
  await pass(1000);
  restMs = 0;
  expect(t.phone.toasts).toEqual([]);
  await pass(1000);
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: 'ACCEPTED'}]);

  restMs = 1500;
  t.zalo.receives({msgId: '8', text: SOON_AFTER});
  await pass(5000);
  // Two attempts for the first ride and two for the second make four. For the second the limit
  // stays in force, so the retry fails as well, and only then is the driver told.
  expect(t.zalo.sent).toHaveLength(4);
  expect(t.phone.toastTexts().at(-1)).toBe('Bạn thao tác hơi nhanh, vui lòng đợi một lát rồi thử lại.');
});

test('a group may ask for a longer delay, or for offers to everybody', async () => {
  const t = await startConnected({
    watched: ['1', '2'],
    saved: {
      groupRules: [
        {...rule, groupId: '1', groupName: 'Chậm', replyMethod: 'delayed', replyDelaySec: 10},
        {...rule, groupId: '2', groupName: 'Mọi người', replyMethod: 'after_all'},
      ],
    },
  });
  t.zalo.receives({msgId: '7', threadId: '1', groupName: 'Chậm', text: `${OFFER} 0912345678`});
  t.zalo.receives({msgId: '8', threadId: '2', groupName: 'Mọi người', text: 'Nội Bài về Cầu Giấy 300k 0987654321'});
  // The ten seconds of the group rule replace the delay of one second, and the checks stand just
  // before and just after them. The offer in the second group is not addressed to everybody, so it
  // gets no answer at all.
  await pass(9900);
  expect(t.zalo.sent).toEqual([]);
  await pass(200);
  expect(t.zalo.sent).toMatchObject([{threadId: '1'}]);
});

// The web page may step in only where the quote surely did not arrive. Without a confirmation it
// might put a second answer into the group, and after too many answers it would add one more.
test.each<[string, Partial<ZaloSendResult>, number, string | undefined]>([
  ['no network', {errorKind: 'NETWORK'}, 1, undefined],
  ['a refusal', {errorKind: 'UNKNOWN', errorCode: 114}, 1, undefined],
  [
    'no confirmation',
    {errorKind: 'UNKNOWN', mayHaveArrived: true, error: '', userMessageVi: 'Zalo chưa xác nhận.'},
    0,
    'Zalo chưa xác nhận.',
  ],
  ['too many answers', {errorKind: 'RATE_LIMITED'}, 0, 'Bạn thao tác hơi nhanh, vui lòng đợi một lát rồi thử lại.'],
])('after a failed quote the web page answers once, but not where it makes things worse: %s', async (...row) => {
  const [, failure, pageReplies, told] = row;
  const t = await startConnected({delayMs: 0});
  // The failure of the row is spread last and so replaces the default texts.
  t.zalo.answerSend = async () =>
    ({ok: false, error: 'rate limited', userMessageVi: '', latencyMs: 5, ...failure}) as ZaloSendResult;
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(2000);
  expect(t.zalo.sent).toHaveLength(1);
  expect(t.phone.pageReplies).toHaveLength(pageReplies);
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: pageReplies ? 'ACCEPTED' : 'PENDING'}]);
  // Where the page has answered, the expected text is undefined, which here means that no toast
  // was shown.
  expect(t.phone.toasts.at(-1)?.text).toBe(told);
});

// An unconfirmed answer counts as a possible promise. Two minutes later it still blocks the same
// ride in other words, and a different customer at 9h05, 35 minutes after the first pickup.
test.each([
  ['its poster words it anew', 'Em cần xe đón khách Nội Bài về Cầu Giấy lúc 8h30, giá 350k ạ'],
  ['another customer waits at that hour', 'Nội Bài về Cầu Giấy 9h05 400k 0987654321'],
])('while a ride’s answer may have arrived the app gives no second one where %s', async (_, text) => {
  const t = await startConnected({delayMs: 0});
  t.zalo.answerSend = async () =>
    ({ok: false, errorKind: 'UNKNOWN', mayHaveArrived: true, error: '', userMessageVi: '', latencyMs: 5}) as const;
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(2 * 60_000);
  t.zalo.receives({msgId: '8', text});
  await pass(5000);
  expect(t.zalo.sent).toMatchObject([{quote: {msgId: '7'}}]);
});

test('a ride whose answer the driver has in his hand, as his own did not get through, is left to him', async () => {
  // The quote fails and the page can't reply either, so no way is left on which the app could send
  // the driver's own answer.
  const t = await startConnected({prepare: phone => Object.assign(phone, {canPageReply: false})});
  t.zalo.answerSend = async () => ({ok: false, errorKind: 'UNKNOWN', error: '', userMessageVi: '', latencyMs: 5});
  t.zalo.receives({msgId: '7', text: OFFER});
  const [card] = t.app.rides.state.getState().cards;
  // The driver accepts before the automatic delay is over. The one entry at the end is his
  // attempt, so the app has answered neither the first post nor the second.
  if (card) await t.app.rides.handleAcceptCard(card);
  await pass(2 * 60_000);
  t.zalo.receives({msgId: '8', text: OFFER});
  await pass(5000);
  expect(t.zalo.sent).toMatchObject([{isAutoAccept: false}]);
});

test('a ride that he has is not answered through a notification, though its poster leaves his number out', async () => {
  const sendReply = vi.fn(() => 'DIRECT_REPLY_SENT');
  const t = await startConnected({
    watched: ['Hội Xe Nội Bài'],
    prepare: ({outside}) => Object.assign(outside, {nativeAdapter: {...outside.nativeAdapter, sendReply}}),
  });
  t.zalo.receives({msgId: '7', text: PHONED});
  await pass(2000);
  expect(t.zalo.sent).toHaveLength(1);
  t.zalo.connection().markDisconnected();
  await pass(2 * 60_000);
  // The words differ from those of the first post and the number is missing, so the ride has to be
  // known by its content rather than by equal text.
  t.phone.notifies({
    packageName: 'example.zalo',
    groupId: 'nls_1',
    groupName: 'Hội Xe Nội Bài',
    senderName: 'Anh Tuấn',
    text: 'Em cần xe đón khách Nội Bài về Cầu Giấy, giá 350k ạ',
    receivedAtMs: Date.now(),
    postTimeMs: Date.now(),
    canDirectReply: true,
    dedupeKey: 'n1',
  });
  await pass(5000);
  expect(sendReply).not.toHaveBeenCalled();
});

test.each<[string, (t: TestApp) => unknown]>([
  ['dismisses the ride', t => t.app.rides.handleDismissCard('zws_1234_7')],
  ['wants to accept by hand', t => t.app.filters.toggleQuickAutoAccept()],
  ['blocks the poster', t => t.app.groups.handleAddBlockedZaloSender('777', 'Anh Tuấn')],
])('an answer does not go another way when the driver %s while its quote fails', async (_, act) => {
  const t = await startConnected({delayMs: 0});
  // The act runs inside the send, when the wait is over but the result still open. A network error
  // would otherwise lead to the web page, so the app must check once more before it takes that
  // way.
  t.zalo.answerSend = async () => {
    act(t);
    return {ok: false, errorKind: 'NETWORK', error: '', userMessageVi: '', latencyMs: 5};
  };
  t.zalo.receives({msgId: '7', text: OFFER});
  await pass(2000);
  expect(t.phone.pageReplies).toEqual([]);
});

test('while the line is down the web page brings the offer and carries the answer', async () => {
  // The direct line is switched off, so startTestApp is called without the wait for a connection.
  const t = startTestApp({filters: [eager], delayMs: 1000, saved: {zaloDirectEnabled: false}});
  const message = {groupId: '1234', groupName: 'Hội Xe Nội Bài', senderName: 'Anh Tuấn', text: OFFER};
  t.phone.pageTells('onZaloMessage', {...message, timestampMs: Date.now(), hasVoiceNote: false, isMention: false});
  await pass(1500);
  // A message from the page has no id that could be quoted. The answer is therefore plain text,
  // addressed to the group by its name and without a mention.
  expect(t.phone.pageReplies).toEqual([{groupName: 'Hội Xe Nội Bài', text: 'ok'}]);
  expect(t.app.saved.getState().rideHistory).toMatchObject([{status: 'ACCEPTED', replyMethod: 'ZALO_WEBVIEW'}]);
});

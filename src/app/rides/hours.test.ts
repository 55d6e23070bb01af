/*
 * Plays out a driver's day on a fake clock and checks how the rides he holds, or that the app has
 * asked for in his name, limit what he is offered and what the app answers by itself. A test
 * starts an app, lets posts come in as chat messages, acts as the driver or the poster, lets time
 * pass, and then reads the cards, the sent answers, the toasts or the spoken texts. Steps are
 * awaited in turn, since each one works on the state that the last has left. Restart tests stop
 * one app and hand its memory to the next.
 */
import {expect, test, vi} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import {formatRejectReasonVi} from '../../core/filters/reject-reasons';
import type {RideCard} from '../../ride/ride-card';
import {noiBaiToCauGiay, pass, startTestApp} from '../testing/start-test-app';

const MINUTE_MS = 60_000;
/**
 * The tests begin at 8:00 on the fake clock, so this pickup is a quarter of an hour ahead.
 */
const EIGHT = 'Nội Bài về Cầu Giấy 350k đón 8h15';

/**
 * The options come after the default, so filters given by a test replace the default filter and
 * are not added to it. The pass lets the work of the start settle before a test sends its first
 * message.
 */
async function start(options: Parameters<typeof startTestApp>[0] = {}) {
  const t = startTestApp({filters: [noiBaiToCauGiay], ...options});
  await pass();
  return t;
}
type TestApp = Awaited<ReturnType<typeof start>>;
/**
 * The result is unknown because some acts give a promise and others do not; the test awaits either
 * kind.
 */
type Act = (t: TestApp, ride: RideCard) => unknown;

/**
 * Shared by all tests and not reset between them, so that a message id isn't used twice, even when
 * a second app goes on with the memory of the first.
 */
let number = 0;

/** Gives the card of the offer, if there is one. */
async function offer(t: TestApp, text: string): Promise<RideCard | undefined> {
  // The counter goes up before it is used, so after a call it still names the message just sent.
  // Tests that delete the latest post rely on that.
  const msgId = `offer${++number}`;
  t.zalo.receives({msgId, text});
  await pass();
  // Undefined means that no card in the list ends with this message id, and many tests below read
  // that as the offer being kept from the driver.
  return t.app.rides.state.getState().cards.find(({id}) => id.endsWith(`_${msgId}`));
}

/**
 * Throws if the offer has no card, so that a test whose first ride is filtered out stops here and
 * not at a later check that would mislead. The acceptance is awaited, so the ride is his before
 * the next step.
 */
async function take(t: TestApp, text: string): Promise<RideCard> {
  const card = await offer(t, text);
  if (!card) throw new Error(`No card for ${text}`);
  await t.app.rides.handleAcceptCard(card);
  return card;
}

/**
 * The keys serve as words in the test names. With satisfies, each act is checked against Act while
 * the keys stay literal, so a misspelt act in the table does not compile. The acts may use LATE,
 * which is declared further down, because they run long after it has been set.
 */
const ACTS = {
  // Completing the card and setting the status in the history are two separate ways to finish a
  // ride, and the table expects either one to free his hour.
  drive: ({app}, ride) => app.rides.handleCompleteRide(ride),
  'drive, by the book': ({app}, {id}) => app.rides.updateHistoryItem(id, {status: 'COMPLETED'}),
  'not yet': ({app}, {id}) => app.rides.updateHistoryItem(id, {status: 'ACCEPTED'}),
  delete: ({app}, {id}) => app.rides.deleteHistoryItem(id),
  // After a dismissal a ride at 8h is free again; once the card is brought back, the same offer is
  // refused. The booking has to follow the card both ways.
  dismiss: ({app}, {id}) => app.rides.handleDismissCard(id),
  'hear that the flight is late': ({zalo}) => zalo.receives({...LATE, text: 'khách delay 10h mới hạ em nhé'}),
  'hear that he leaves on Saturday': ({zalo}) => zalo.receives({...LATE, text: 'khách dời sang thứ 7 em nhé'}),
  'bring back': ({app}, ride) => app.rides.restoreDismissedCard(ride),
} satisfies Record<string, Act>;

/** From the poster to the driver alone. */
const LATE = {msgId: 'late', threadId: '777', threadType: 'USER'} as const;

/**
 * The word for tomorrow counts from the day of the post. Taken on Monday, this is Tuesday at
 * 14:00: five minutes later a plain 14h is still free, but 24 hours later the same words mean the
 * taken hour.
 */
const TOMORROW = 'Nội Bài về Cầu Giấy 350k mai 14h';
/** It is Monday. */
const SATURDAY = 'Thứ 7 này 14h Nội Bài về Cầu Giấy 350k';

/** The driver takes the first ride at eight. */
test.each<[taken: string, acts: (keyof typeof ACTS)[], minutesLater: number, next: string, isFree: boolean]>([
  [EIGHT, [], 45, 'Nội Bài về Cầu Giấy 400k đón ngay', false],
  [EIGHT, ['drive'], 45, 'Nội Bài về Cầu Giấy 400k đón ngay', true],
  [EIGHT, ['drive, by the book'], 45, 'Nội Bài về Cầu Giấy 400k 8h50', true],
  [EIGHT, ['drive', 'not yet'], 45, 'Nội Bài về Cầu Giấy 400k 8h50', false],
  [EIGHT, ['delete'], 5, 'Nội Bài về Cầu Giấy 400k 8h', true],
  [EIGHT, ['dismiss'], 5, 'Nội Bài về Cầu Giấy 400k 8h', true],
  [EIGHT, ['dismiss', 'bring back'], 5, 'Nội Bài về Cầu Giấy 400k 8h', false],
  [EIGHT, ['hear that the flight is late'], 5, 'Nội Bài về Cầu Giấy 400k 8h30', true],
  [EIGHT, ['hear that the flight is late'], 5, 'Nội Bài về Cầu Giấy 400k 10h30', false],
  [EIGHT, ['hear that he leaves on Saturday'], 5, 'Nội Bài về Cầu Giấy 400k 8h30', true],
  [EIGHT, ['hear that he leaves on Saturday'], 5, 'Nội Bài về Cầu Giấy 400k 8h30 thứ 7', false],
  [TOMORROW, [], 5, 'Nội Bài về Cầu Giấy 400k 14h', true],
  [TOMORROW, [], 5, 'Mai 14h Nội Bài về Cầu Giấy 400k', false],
  [TOMORROW, [], 24 * 60, 'Nội Bài về Cầu Giấy 400k 14h', false],
  [SATURDAY, [], 5, 'Nội Bài về Cầu Giấy 400k 14h', true],
  [SATURDAY, [], 5, 'Mai 14h Nội Bài về Cầu Giấy 400k', true],
  [SATURDAY, [], 24 * 60, 'Nội Bài về Cầu Giấy 400k 14h t7', false],
  [SATURDAY, [], 5 * 24 * 60, 'Nội Bài về Cầu Giấy 400k 14h', false],
  ['Nội Bài về Cầu Giấy 350k mai 7h45', [], 24 * 60 - 30, 'Nội Bài về Cầu Giấy 400k 8h', false],
  ['Nội Bài về Cầu Giấy 350k 14h', [], 5, 'Mai có:\nNội Bài - Cầu Giấy 14h 400k\nHà Đông - Vinh 8h 1tr', true],
])('taken: %s; then %j; %i minutes later: %s; free: %s', async (taken, acts, minutesLater, next, isFree) => {
  const t = await start();
  const ride = await take(t, taken);
  // One after the other, as the order counts: a card can be brought back only after it was
  // dismissed.
  for (const act of acts) await ACTS[act](t, ride);
  await pass(minutesLater * MINUTE_MS);
  // The sample is tried before the real offer, whose card would otherwise already be in the state
  // that the sample is judged by. There is one filter, so the first row is the whole answer.
  const [tested] = t.app.rides.testSampleMessage(next, null).filterRows;
  // A refusal must name the clash of hours. An offer that fails for its route or its price would
  // not satisfy this row.
  expect(tested).toMatchObject(isFree ? {passed: true} : {detailText: formatRejectReasonVi('SCHEDULE_CONFLICT')});
  // The real message has to come to the same result as the sample, or the driver would be told one
  // thing and shown another.
  expect(Boolean(await offer(t, next))).toBe(isFree);
});

const [toHaiPhong, toHanoi] = [
  buildVisualRouteFilter({id: 'there', originId: 'ha_noi', destId: 'hai_phong'}),
  buildVisualRouteFilter({id: 'back', originId: 'hai_phong', destId: 'ha_noi'}),
];
/**
 * Together with the filter of the test app this gives a way to the airport and one back, for the
 * rows that put a return trip behind a first one.
 */
const toAirport = buildVisualRouteFilter({id: 'fly', originId: 'ha_noi', destId: 'noi_bai'});
const inSaigon = [
  buildVisualRouteFilter({id: 'out', originId: 'tp_hcm', destId: 'tan_son_nhat'}),
  buildVisualRouteFilter({id: 'in', originId: 'tan_son_nhat', destId: 'tp_hcm'}),
];
/**
 * No destination is given, so rides from there to different towns match; the rows below use this
 * for a near and a far one.
 */
const fromVinh = buildVisualRouteFilter({id: 'vinh', originId: 'nghe_an'});
/**
 * The destination is given as words and not as the id of a place.
 */
const toDelta = buildVisualRouteFilter({id: 'delta', originId: 'tp_hcm', destTerms: ['miền tây']});
/**
 * Both ends are the same town, yet the rows expect it to match rides between Cam Ranh and Nha
 * Trang in either direction.
 */
const inNhaTrang = buildVisualRouteFilter({id: 'bay', originId: 'nha_trang', destId: 'nha_trang'});

// Two things decide a row: whether both parties fit into one car on the same road, and if not,
// whether he can be at the second pickup after the first trip. Two guests for 600k leave room for
// a third, two for 900k do not. After Cầu Giấy to Nội Bài at 9h he can start back at 9h45, but not
// at 9h15.
test.each<[taken: string, next: string, isShown: boolean]>([
  ['Hà Nội đi Hải Phòng 9h 1 ghế 250k', 'Hà Đông đi Hải Phòng 9h30 1 khách 250k', true],
  ['Hà Nội đi Hải Phòng 9h 2 ghế 500k', 'Gửi thùng quà Hà Nội đi Hải Phòng 9h30 100k', true],
  ['Hà Nội đi Hải Phòng 9h 1 khách 250k', 'Hà Đông đi Hải Phòng 9h30 1 khách 250k', true],
  ['Khách Hà Nội đi Hải Phòng 9h 250k', 'Hà Đông đi Hải Phòng 9h30 1 khách ghép 250k', true],
  ['Hà Nội đi Hải Phòng 9h 1 khách ghép 250k', 'Khách Hà Đông đi Hải Phòng 9h30 250k', true],
  ['Hà Nội đi Hải Phòng 9h 2 khách 600k', 'Hà Đông đi Hải Phòng 9h30 1 khách 250k', true],
  ['Khách Hà Nội đi Hải Phòng 9h 600k', 'Hà Đông đi Hải Phòng 9h30 1 khách ghép 250k', false],
  ['Khách Hà Nội đi Hải Phòng 9h 2 chiều 1tr1', 'Hà Đông đi Hải Phòng 9h30 1 khách ghép 250k', false],
  ['Hà Nội đi Hải Phòng 9h 2 khách 900k', 'Hà Đông đi Hải Phòng 9h30 1 khách 250k', false],
  ['Hà Nội đi Hải Phòng 9h 1 ghế 250k', 'Hà Nội đi Hải Phòng 9h30 bao xe 900k', false],
  ['Hà Nội đi Hải Phòng 9h 1 ghế 250k', 'Hải Phòng về Hà Nội 9h30 1 ghế 250k', false],
  ['Hà Nội đi Hải Phòng 9h bao xe 900k', 'Hà Đông đi Hải Phòng 9h30 1 ghế 250k', false],
  ['Cầu Giấy đi Nội Bài 9h 250k', 'Nội Bài về Cầu Giấy 9h45 300k', true],
  ['Cầu Giấy đi Nội Bài 9h 250k', 'Nội Bài về Cầu Giấy 9h15 300k', false],
  ['Cầu Giấy đi Nội Bài 9h 250k', 'Cầu Giấy đi Nội Bài 9h45 260k', false],
  ['Cầu Giấy đi Nội Bài 9h 2 chiều 500k', 'Nội Bài về Cầu Giấy 9h45 300k', false],
  ['Q7 ra TSN 9h 180k', 'TSN về Q1 9h45 200k', true],
  ['Q7 ra TSN 9h 180k', 'TSN về Q1 9h20 200k', false],
  ['Q7 ra TSN 9h 180k', 'Củ Chi ra TSN 9h30 350k', false],
  ['TSN về Củ Chi 9h 350k', 'Q4 ra TSN 9h40 150k', false],
  ['TSN về Q3 9h 150k', 'Q3 ra TSN 9h40 150k', true],
  ['Cam Ranh về Nha Trang 9h 2 khách 250k', 'Cam Ranh về Nha Trang 9h15 1 khách 150k', false],
])(
  'beside the ride that he has the driver sees whom else he can drive, with it or after it: %s; then %s: %s',
  async (taken, next, isShown) => {
    // The filters cover the roads of the taken rides and of the next ones, so an offer that stays
    // hidden does so because of the ride he has.
    const t = await start({filters: [toHaiPhong, toHanoi, toAirport, noiBaiToCauGiay, ...inSaigon, inNhaTrang]});
    await take(t, taken);
    // The elements are awaited from left to right, and they must be: the second one stops the app
    // that the first one needs.
    const [isFree, isFreeAfterRestart] = [Boolean(await offer(t, next)), await restartAndOffer(t, next)];
    // Compared as a pair, so that a failure tells whether the running app or the restarted one was
    // wrong.
    expect([isFree, isFreeAfterRestart]).toEqual([isShown, isShown]);
  },
);

test('a tap alone promises him to nobody else at the hour of his own customer', async () => {
  const t = await start({filters: [toAirport, toHaiPhong]});
  const open = [
    await offer(t, 'Ngọc Lâm đi Nội Bài 19h17 230k'),
    await offer(t, 'Hà Nội đi Hải Phòng 22h 1tr'),
    await offer(t, 'Hàng Bài đi Nội Bài 19h27 250k'),
  ];
  const [early, late, own] = open;
  if (!early || !late || !own) throw new Error('No card');
  await t.app.rides.handleAcceptCard(own);
  await pass();
  // The ride at 19h17 has left the queue, being ten minutes from his own pickup at 19h27. The one
  // at 22h stays.
  expect(t.phone.hudQueue).toMatchObject([{rideId: late.id}]);
  // Choice 0 backs out. The question names the 19:27 pickup that stands in the way, and the single
  // message sent is still the one for his own ride.
  t.phone.answerQuestion = () => 0;
  await t.app.rides.handleAcceptCard(early);
  expect(t.phone.questions).toMatchObject([{message: expect.stringContaining('19:27')}]);
  expect(t.zalo.sent).toHaveLength(1);

  t.phone.answerQuestion = () => 1;
  for (const card of [early, late]) await t.app.rides.handleAcceptCard(card);
  // Both questions were about the early ride, one for each tap on it. The ride at 22h went out
  // without one, which makes three messages with his own.
  expect(t.phone.questions).toHaveLength(2);
  expect(t.zalo.sent).toHaveLength(3);
});

test.each([
  ['Mai 7h Hà Nội đi Hải Phòng 1 khách 250k', false],
  ['Hà Nội đi Hải Phòng 20h 1 khách 250k', true],
])(
  'what the driver has taken comes again an hour and a half later: %s; for the next customer: %s',
  async (text, isNew) => {
    const t = await start({filters: [toHaiPhong]});
    await take(t, text);
    // It is 9:30 now, still before either pickup, so the hour of the first ride isn't over in
    // either row.
    await pass(90 * MINUTE_MS);
    expect(Boolean(await offer(t, text))).toBe(isNew);
    // A post that counts as a new customer is read out as well as shown: two spoken texts then,
    // and just the first one if it is the ride that he has.
    expect(t.phone.spoken).toHaveLength(isNew ? 2 : 1);
  },
);

/**
 * The old app is stopped before the new one starts, so that two apps don't work on one memory. No
 * filters are handed over here, so the rows for other roads than the default one rely on those
 * kept in the memory.
 */
async function restartAndOffer({stop, memory}: TestApp, text: string): Promise<boolean> {
  stop();
  const {app} = await start({memory});
  // Each filter has its own row in the result, and one that passes is enough. A sample is used
  // here in place of a real message.
  return Boolean(app.rides.testSampleMessage(text, null).filterRows.some(({passed}) => passed));
}

test('the sample keeps no real ride away, and nobody asks about its way back', async () => {
  const t = await start({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await t.app.rides.handleTestSimulateRide();
  const [sample] = t.app.rides.state.getState().cards;
  // Without a sample card nothing is accepted, and the count of bookings below then fails the
  // test.
  if (sample) await t.app.rides.handleAcceptCard(sample);
  // The sample does get a booking of its own. The point is what the booking must not do: keep away
  // the real ride at 8h30 or bring up a return trip.
  expect(t.app.saved.getState().bookedSlots).toHaveLength(1);
  expect(t.app.filters.state.getState().returnTripSuggestion).toBeNull();
  expect(await offer(t, 'Nội Bài về Cầu Giấy 400k đón 8h30')).toBeDefined();
  // The filter answers the real offer by itself, which accounts for the one message. Accepting the
  // sample must not send another.
  expect(t.zalo.sent).toHaveLength(1);
});

test('the driver is on his way to the next customer, whomever he takes for later days', async () => {
  const t = await start();
  const offers = [SATURDAY, EIGHT, 'Nội Bài về Cầu Giấy 300k 11h', TOMORROW, 'Nội Bài về Cầu Giấy 250k 5h'];
  for (const text of offers) await take(t, text);
  // Gives each ride as its place in the list of offers. The texts all differ, so the place is
  // unambiguous.
  const order = () => t.app.rides.activeAcceptedRides().map(({message}) => offers.indexOf(message.text));
  // On Monday the rides at 11h and 8h15 lead, the one taken later first, and those for other days
  // follow, although some of them were taken after these two.
  expect(order()).toEqual([2, 1, 4, 3, 0]);
  await pass(23 * 60 * MINUTE_MS);
  // It is Tuesday, 7:00. The ride for Tuesday at 14h now stands before those of Monday, and the
  // one for Saturday is last.
  expect(order()).toEqual([4, 3, 2, 1, 0]);
});

test.each([
  [TOMORROW, 1],
  [SATURDAY, 5],
])('the driver is reminded of a ride on its day, and only once: %s', async (offered, days) => {
  const before = await start();
  await take(before, offered);
  await pass(60 * MINUTE_MS);
  before.stop();
  const t = await start({memory: before.memory});
  // Toasts about pickup hours begin with the clock sign; other toasts don't matter here. They are
  // read from the second phone, so what the first one showed is not counted.
  const reminders = () => t.phone.toastTexts().filter(text => text.startsWith('⏰'));
  // The clock stands at 9:00 on Monday. For one day this waits 22 hours, for five days 118, and
  // both end at 7:00 on the day of the ride. For Saturday it passes 14:00 on five wrong days, on
  // which no reminder may come.
  await pass((24 * days - 2) * 60 * MINUTE_MS);
  expect(reminders()).toEqual([]);
  // Seven hours lead up to 14:00 and so over 13:40, when twenty minutes are left. Exactly one
  // reminder is expected.
  await pass(7 * 60 * MINUTE_MS);
  expect(reminders()).toEqual(['⏰ Nhắc giờ đón: còn 20 phút (14:00)']);
});

test.each([
  [
    'Nội Bài về Cầu Giấy 350k đón 8h30',
    'bay trễ 1 tiếng em nhé',
    ['⏰ Nhắc giờ đón: còn 20 phút (08:30)', '⏰ Giờ đón 08:30 dời sang 09:30', '⏰ Nhắc giờ đón: còn 20 phút (09:30)'],
    'Cuốc từ Sân bay Nội Bài đi Cầu Giấy lúc 8 giờ 30 phút sáng dời sang lúc 9 giờ 30 phút sáng',
  ],
  [
    'Nội Bài về Cầu Giấy 350k', // She tells the hour only once he has the ride.
    '10h đón khách em nhé',
    ['⏰ Giờ đón 10:00', '⏰ Nhắc giờ đón: còn 20 phút (10:00)'],
    'Cuốc từ Sân bay Nội Bài đi Cầu Giấy đón lúc 10 giờ sáng',
  ],
])(
  'the poster of "%s" writes "%s": the driver hears the new hour, and is reminded of it',
  async (offer, text, toasts, told) => {
    const t = await start();
    // In here offer is the text of the row and hides the helper of that name; take still calls the
    // helper.
    await take(t, offer);
    // At 8:15 the reminder for 8:30 has already been given, at 8:10. The new hour therefore needs
    // a second one and can't count as already reminded.
    await pass(15 * MINUTE_MS);
    t.zalo.receives({...LATE, text});
    // Ends at 9:45, after both new reminders: 9:10 for the ride moved to 9:30, and 9:40 for the
    // one at 10:00.
    await pass(90 * MINUTE_MS);
    expect(t.phone.toastTexts().filter(toast => toast.startsWith('⏰'))).toEqual(toasts);
    expect(t.phone.spoken).toContain(told);
  },
);

test('a phone that sleeps over the reminder gives it when it wakes up', async () => {
  const t = await start();
  await take(t, 'Nội Bài về Cầu Giấy 350k đón 9h');
  await pass(30 * MINUTE_MS);
  // Moves the time without running the timers in between, as on a phone that sleeps. It jumps from
  // 8:30 to 8:48, over the reminder due at 8:40, which then comes at 8:49 with eleven minutes
  // left.
  vi.setSystemTime(Date.now() + 18 * MINUTE_MS);
  await pass(3 * MINUTE_MS);
  expect(t.phone.toastTexts().filter(text => text.startsWith('⏰'))).toEqual(['⏰ Nhắc giờ đón: còn 11 phút (09:00)']);
});

test('a phone that sleeps over several pickups tells of each when it wakes up, the next one first', async () => {
  const t = await start({filters: [toHaiPhong]});
  // Single seats on one road can share the car. Whole cars at these hours would hide each other,
  // and take would throw.
  for (const pickup of ['9h Hà Nội', '9h05 Hà Đông', '9h10 Cầu Giấy'])
    await take(t, `${pickup} đi Hải Phòng 1 ghế 250k`);
  await pass(30 * MINUTE_MS);
  vi.setSystemTime(Date.now() + 18 * MINUTE_MS);
  // The reminders come a minute apart: eleven minutes before 9:00 is 8:49, fifteen before 9:05 is
  // 8:50, nineteen before 9:10 is 8:51. Three minutes, as in the test above, would barely hold
  // them.
  await pass(5 * MINUTE_MS);
  expect(t.phone.toastTexts().filter(text => text.startsWith('⏰'))).toEqual([
    '⏰ Nhắc giờ đón: còn 11 phút (09:00)',
    '⏰ Nhắc giờ đón: còn 15 phút (09:05)',
    '⏰ Nhắc giờ đón: còn 19 phút (09:10)',
  ]);
});

test('a driver who rests over the reminder gets it once he has rested', async () => {
  const t = await start();
  await take(t, 'Nội Bài về Cầu Giấy 350k đón 9h');
  // The rest lasts until 8:50 and covers 8:40, when the reminder is due. It comes with ten minutes
  // left, so it was put off and not dropped.
  t.app.clock.handleSetPauseMinutes(50);
  await pass(53 * MINUTE_MS);
  expect(t.phone.toastTexts().filter(text => text.startsWith('⏰'))).toEqual(['⏰ Nhắc giờ đón: còn 10 phút (09:00)']);
});

test('an app that the phone has ended before the reminder gives it when it is started again', async () => {
  const before = await start();
  await take(before, 'Nội Bài về Cầu Giấy 350k đón 9h');
  before.stop();
  // The clock goes on with no app running, past 8:40 to 8:50. The new app finds the ride in its
  // memory and reminds him with nine minutes left.
  await pass(50 * MINUTE_MS);
  const t = await start({memory: before.memory});
  await pass(3 * MINUTE_MS);
  expect(t.phone.toastTexts().filter(text => text.startsWith('⏰'))).toEqual(['⏰ Nhắc giờ đón: còn 9 phút (09:00)']);
});

// The numbers are places in the list of offers. After a ride to Hải Phòng at 9h the app passes
// over those from Hà Nội at 10h15 and 11h30, as he would have to come back first, and takes the
// one at 14h. A ride from Hải Phòng at 11h30 is taken, because it starts where the first one ends.
test.each<[offers: string[], answered: number[]]>([
  [['9h', '10h15', '11h30', '14h'].map(hour => `Hà Nội đi Hải Phòng ${hour} 800k`), [0, 3]],
  [['11h30', '9h', '9h mai'].map(hour => `Hà Nội đi Hải Phòng ${hour} 800k`), [0, 2]],
  [
    ['Hà Nội đi Hải Phòng 9h 800k', 'Hải Phòng về Hà Nội 11h30 800k'],
    [0, 1],
  ],
  [
    ['9h-11h Hà Nội đi Hải Phòng 800k', 'Hải Phòng về Hà Nội 12h 800k', 'Hải Phòng về Hà Nội 14h 850k'],
    [0, 2],
  ],
  [
    ['Hà Nội đi Hải Phòng 9h 800k', 'Hải Phòng về Hà Nội 10h30-12h 800k'],
    [0, 1],
  ],
  [['Bao xe Hà Nội đi Hải Phòng 9h, chờ 3 tiếng quay về, 1tr8', 'Hải Phòng về Hà Nội 14h30 800k'], [0]],
  [['Hà Nội đi Hải Phòng 800k đi ngay', 'Hà Nội đi Hải Phòng 9h 900k'], [0]],
  [
    ['Hà Nội đi Hải Phòng 800k', 'Hà Đông đi Hải Phòng 900k, ai gần ạ', 'Hải Phòng về Hà Nội 11h 800k'],
    [0, 2],
  ],
  [['Hà Nội đi Hải Phòng 9h 1 ghế 250k', 'Hà Đông đi Hải Phòng 9h15 1 ghế 250k'], [0]],
  [
    ['Tối nay Hà Nội đi Hải Phòng 800k', 'Hà Nội đi Hải Phòng 9h 850k', 'Hà Đông đi Hải Phòng 20h 900k'],
    [0, 1],
  ],
  [['Hà Nội đi Hải Phòng 15h 800k', 'Chiều nay Hà Đông đi Hải Phòng 900k'], [0]],
  [['TSN về Q9 9h 300k', 'Củ Chi ra TSN 10h15 350k'], [0]],
  [
    ['TSN về Q9 9h 300k', 'Thủ Đức ra TSN 10h15 200k'],
    [0, 1],
  ],
  [
    ['Cam Ranh về Nha Trang 9h 300k', 'Nha Trang đi Cam Ranh 10h30 300k'],
    [0, 1],
  ],
  [['Vinh đi Quỳnh Lưu 9h 500k', 'Vinh đi Hà Tĩnh 10h30 600k'], [0]],
  [
    ['Q7 về Trà Vinh 10h 1tr5', 'Q7 đi TSN 12h 200k', 'Q7 đi TSN 18h 200k'],
    [0, 2],
  ], // Only the map knows Trà Vinh.
  [
    ['Vinh đi Cửa Lò 9h 200k', 'Vinh đi Hà Tĩnh 10h30 600k'],
    [0, 1],
  ],
])('the app takes only rides that the driver can be there for: %j', async (offers, answered) => {
  // The filters are copied, so that automatic answers stay out of the tests that share the
  // originals.
  const filters = [toHaiPhong, toHanoi, ...inSaigon, inNhaTrang, fromVinh, toDelta].map(filter => ({
    ...filter,
    autoAccept: true,
  }));
  const t = await start({filters});
  for (const text of offers) {
    expect(await offer(t, text)).toBeDefined(); // The driver sees it all the same.
    await pass(MINUTE_MS);
  }
  // Each answer quotes its post, which leads back to the place of the offer. An answer that quotes
  // nothing, or something else, gives -1 and so fails the row.
  expect(t.zalo.sent.map(({quote}) => offers.indexOf(String(quote?.content)))).toEqual(answered);
});

test('the way from a town that only the map knows takes its time, too, though its ride tells no distance', async () => {
  const toAnywhere = buildVisualRouteFilter({id: 'any', originId: 'ha_noi', autoAccept: true});
  // With its list of origins emptied the first filter lets a ride from Thất Khê through. It has no
  // automatic answer, so that ride is taken by the driver's tap, and just the second filter
  // answers by itself.
  const t = await start({filters: [{...toHanoi, originIds: []}, toAnywhere]});
  const {match} = await take(t, 'Thất Khê về Hà Nội 9h 600k');
  // Neither a distance nor a price per kilometre is known for this ride. The missing distance must
  // not be read as no way at all, or he would seem free again at once.
  expect(match.segment).toMatchObject({distanceKm: null, pricePerKmVnd: null});
  for (const hour of ['11h', '13h']) await offer(t, `Hà Nội đi Hải Phòng ${hour} 800k`);
  // The first answer is from his tap, the second from the app. At 11h he can't be back from a
  // pickup in Thất Khê at 9h; at 13h he can.
  expect(t.zalo.sent.map(({quote}) => quote?.content)).toEqual([
    'Thất Khê về Hà Nội 9h 600k',
    'Hà Nội đi Hải Phòng 13h 800k',
  ]);
});

test.each([
  ['Hà Nội đi Hải Phòng 8h30 800k', 'Hà Nội đi Hải Phòng 850k đi ngay', 'Hải Phòng về Hà Nội 850k đi ngay'],
  ['TSN về Q9 8h30 300k', 'Củ Chi ra TSN 10h10 350k', 'Thủ Đức ra TSN 10h10 200k'],
])(
  'the app takes nobody who is far from where the driver has brought his last customer: %s',
  async (last, far, near) => {
    const t = await start({filters: [toHaiPhong, toHanoi, ...inSaigon].map(filter => ({...filter, autoAccept: true}))});
    const ride = await offer(t, last);
    await pass(2 * 60 * MINUTE_MS);
    // The ride no longer takes up his time, but its destination still tells where he is. Both
    // later offers leave at about the same hour, so the place alone decides between them.
    if (ride) t.app.rides.handleCompleteRide(ride);
    for (const text of [far, near]) expect(await offer(t, text)).toBeDefined();
    // Both offers have had a card; only the one that starts near the last destination is answered.
    expect(t.zalo.sent.map(({quote}) => quote?.content)).toEqual([last, near]);
  },
);

const fromAirport = {...buildVisualRouteFilter({id: 'land', originId: 'noi_bai'}), autoAccept: true};
/**
 * The phone number in the text is what ties a call by the driver to this ride in the rows below.
 */
const LEAVES = 'nb về Hà Đông 250k 2 khách đi luôn lh 0987654321';

test.each([
  [['Hà Đông', 'Cầu Giấy', 'Mỹ Đình', 'Long Biên', 'Thanh Xuân']],
  [['Hà Đông']], // Each poster has a customer of her own.
])('while others get the rides that leave at once, the app goes on to answer the next ones: to %s', async ends => {
  const t = await start({filters: [fromAirport]});
  for (let index = 0; index < 15; index++) {
    // Each post has its own price and sender, so none counts as a repeat of an earlier one. The
    // ends go round in turn, and with a single end all posts have the same road.
    const text = `nb về ${ends[index % ends.length]} ${250 + index}k 2 khách đi luôn`;
    t.zalo.receives({msgId: `leaves${index}`, senderId: `90${index}`, senderName: `Anh ${index}`, text});
    await pass(4 * MINUTE_MS);
  }
  // Fifteen posts come four minutes apart. An unanswered "ok" still holds his hour after four
  // minutes but no longer after eight, so every second post gets an answer: numbers 0, 2, 4 and so
  // on to 14 make eight.
  expect(t.zalo.sent).toHaveLength(8);
});

/** By the poster, if nobody else is named. */
const say =
  (text: string, how: Parameters<TestApp['zalo']['receives']>[0] = {}) =>
  ({zalo}: TestApp) =>
    zalo.receives({msgId: 'said', text, ...how});
/**
 * Put between the "ok" and the poster's words, so that these don't stand directly below it and
 * have to count by themselves.
 */
const chat = say('tắc quá', {msgId: 'chat', senderId: '9', senderName: 'Tuấn'});
/**
 * Reads the clock when it is called. Rows that wrap it in a function do so inside the test, on its
 * fake time; called directly in a table, it would run while the table is built.
 */
const quoteOf = (globalMsgId: string, ownerId: string) => ({
  quote: {globalMsgId, ownerId, cliMsgId: '', cliMsgType: 1, ts: Date.now(), msg: ''},
});
const inPrivate = say('khách ở cột 9', {threadType: 'USER', threadId: '777'});
/**
 * The quoted id is that of the second answer, the one for the ride he took himself. The refusal
 * thus takes back the very ride that had spoken for the first.
 */
const takeInVain = [
  (t: TestApp) => take(t, 'nb về Long Biên 300k đi luôn'),
  (t: TestApp) => say('muộn r e ơi', quoteOf('902', 'driver'))(t),
];

/**
 * By default the poster reacts to the first answer of the app. What a row gives comes last and so
 * replaces the sender or marks the reaction as taken back. The time is read when the reaction
 * happens, not when the table is built.
 */
const react =
  (emoji: string, how: {senderId?: string; isRemoved?: boolean} = {}) =>
  ({zalo}: TestApp) => {
    const reaction = {cmd: 612, threadType: 'GROUP', threadId: '1234', raw: {}, receivedAtMs: Date.now()} as const;
    zalo.tells('reaction', {...reaction, targetMsgId: '901', senderId: '777', isRemoved: false, emoji, ...how});
  };

// An hour that isn't free means that something counted as a sign that he has the ride. Silence,
// idle talk, a refusal, or a sign from or to somebody else leaves it open, and the app may answer
// the next offer after its wait.
test.each<[string, isFree: boolean, ...acts: ((t: TestApp) => unknown)[]]>([
  ['nobody says anything', true],
  ['its poster speaks to nobody', true, chat, say('đường đông nhỉ')],
  ['its poster writes in private', false, inPrivate],
  ['its poster calls him', false, chat, say('khách ở cột 9', {isMentioningSelf: true})],
  ['its poster quotes his "ok"', false, chat, t => say('khách ở cột 9', quoteOf('901', 'driver'))(t)],
  ['its poster is sorry, in words', true, chat, t => say('muộn r e ơi', quoteOf('901', 'driver'))(t)],
  ['its poster has given it to him', false, chat, t => say('c giao cho em r nhé', quoteOf('901', 'driver'))(t)],
  ['its poster goes on below his "ok"', false, say('khách ở cột 9')],
  ['its poster says yes, and only he has asked', false, chat, say('ok em')],
  ['its poster puts a heart on his "ok"', false, chat, react('❤️')],
  ['its poster is sorry', true, chat, react('😢')],
  ['its poster takes a heart back', true, chat, react('❤️', {isRemoved: true})],
  ['he calls its poster', false, chat, t => t.app.rides.handleCallPhone('0987654321')],
  ['he calls somebody else', true, chat, t => t.app.rides.handleCallPhone('0987654320')],
  ['somebody else likes his "ok"', true, chat, react('👍', {senderId: '9'})],
  ['he takes another one himself', false, async t => take(t, 'nb về Long Biên 300k đi luôn')],
  ['he takes another one himself, and its poster is sorry, in words', true, ...takeInVain],
])('six minutes after the app has answered a ride that leaves at once: %s; free: %s', async (_, isFree, ...acts) => {
  const t = await start({filters: [fromAirport]});
  await offer(t, LEAVES);
  for (const act of acts) {
    // Ten seconds before each act, because words that come too soon after the "ok" may not be
    // meant as a reply to it. The next table shows the difference between six seconds and ten.
    await pass(10_000);
    await act(t);
  }
  // Longer than the app waits for a word about a ride that leaves at once. An hour that is still
  // taken now has been confirmed by one of the acts.
  await pass(6 * MINUTE_MS);
  expect(await isAnswered(t, 'nb về Cầu Giấy 300k 2 khách đi luôn')).toBe(isFree);
});

// How long an unanswered "ok" holds the hour depends on how far off the pickup is: for 9h it ends
// between four and six minutes, for 14h between 29 and 31.
test.each<[ride: string, minutes: number, next: string, isFree: boolean]>([
  ['9h', 6, '9h15', true],
  ['9h', 4, '9h15', false],
  ['14h', 29, '14h30', false],
  ['14h', 31, '14h30', true],
])('the app has answered a ride at %s; %i minutes later one at %s is offered: %s', async (...row) => {
  const [ride, minutes, next, isFree] = row;
  const t = await start({filters: [fromAirport]});
  await offer(t, `nb về Hà Đông 250k ${ride}`);
  await pass(minutes * MINUTE_MS);
  expect(await isAnswered(t, `nb về Cầu Giấy 300k ${next}`)).toBe(isFree);
  // While the hour is held the next offer gets no card either, so it is hidden and not merely left
  // without an answer.
  expect(t.app.rides.state.getState().cards).toHaveLength(isFree ? 2 : 1);
});

// The same words weigh differently by their timing. That the customer is in a hurry counts for
// nothing after six seconds, but as a yes after ten, or after six if she calls him by name. A
// plain yes counts at once.
test.each<[text: string, seconds: number, isFree: boolean, how?: Parameters<typeof say>[1]]>([
  ['ok em', 1, false],
  ['khách 0912345678', 1, false],
  ['0912345678 anh Hùng', 1, false],
  // She can't have written it since.
  ['khách đang giục nhé', 6, true],
  ['xe sạch giúp em', 6, true],
  ['khách đang giục nhé', 6, false, {isMentioningSelf: true}],
  ['khách đang giục nhé', 10, false],
  ['của em nhé', 6, false],
  ['👍', 6, false],
  // She goes on with her post, or doesn't want him.
  ['nhận ib em nhé', 20, true],
  ['300k nhé em', 20, true],
  ['hết rồi em', 20, true],
])('below the "ok" of the app its poster writes "%s" after %i seconds; his hour is free again: %s', async (...row) => {
  const [text, seconds, isFree, how] = row;
  const t = await start({filters: [fromAirport]});
  await offer(t, 'nb về Hà Đông 250k 9h');
  await pass(seconds * 1000);
  say(text, how)(t);
  // Outlasts the wait for a ride at 9h, so if 9h15 is still taken, it is her words that hold it.
  await pass(6 * MINUTE_MS);
  expect(await isAnswered(t, 'nb về Cầu Giấy 300k 9h15')).toBe(isFree);
});

test.each([
  ['nobody has answered him', [], 'nb về Hà Đông 250k 9h15', 0],
  ['nobody has answered him', [], 'nb về Hà Đông 250k 19h', 0],
  ['his "ok" has got a yes', [say('ok em', quoteOf('901', 'driver'))], 'nb về Hà Đông 250k 9h15', 1],
])(
  'a poster deletes her ride, and posts it again with another hour; the driver sees it, where %s',
  async (_, acts, corrected, hidden) => {
    const t = await start({filters: [fromAirport]});
    await offer(t, 'nb về Hà Đông 250k 9h');
    for (const act of acts) act(t);
    await pass(60_000);
    // No offer has come since, so the counter still names the post that she deletes.
    t.zalo.recalls({msgId: `offer${number}`});
    // Counted after the deletion, so that whatever it does to the cards is not mistaken for an
    // effect of the corrected post.
    const cards = t.app.rides.state.getState().cards.length;
    const spoken = t.phone.spoken.length;
    expect(Boolean(await offer(t, corrected))).toBe(hidden === 0);
    expect(t.app.rides.state.getState().cards).toHaveLength(cards + 1 - hidden);
    expect(t.phone.spoken).toHaveLength(spoken + 1 - hidden);
    // Past the wait for the first ride his hour would be open again, yet the corrected post must
    // not bring a second "ok" to the same poster for the same customer.
    await pass(10 * 60_000);
    await offer(t, corrected);
    expect(t.zalo.sent).toHaveLength(1);
    // Her next customer on that road is another one.
    await offer(t, 'nb về Hà Đông 270k 22h');
    expect(t.zalo.sent).toHaveLength(2);
  },
);

test('he takes the ride that its poster has corrected so: the app has asked for no other one', async () => {
  const t = await start({filters: [fromAirport]});
  const ids = () => t.app.rides.activeAcceptedRides().map(({id}) => id);
  await offer(t, 'nb về Hà Đông 250k 9h');
  await pass(60_000);
  t.zalo.recalls({msgId: `offer${number}`});
  const {id} = await take(t, 'nb về Hà Đông 300k 9h');
  // The corrected ride takes the place of the deleted one. If both stayed, the older one would go
  // on holding his hour after the cancellation below.
  expect(ids()).toEqual([id]);
  t.zalo.receives({...LATE, text: 'khách huỷ rồi em'});
  await pass();
  expect(ids()).toEqual([]);
  // The hour is free again: a ride ten minutes from the cancelled one gets a card.
  expect(await offer(t, 'nb về Hà Đông 270k 9h10')).toBeDefined();
});

test('a ride that was deleted stays his when he takes its poster’s next customer, who goes elsewhere', async () => {
  const t = await start({filters: [fromAirport]});
  await offer(t, 'nb về Hà Đông 250k');
  await pass(60_000);
  t.zalo.recalls({msgId: `offer${number}`});
  await take(t, 'nb về Cầu Giấy 300k');
  // Two rides remain, unlike in the test above, because another destination makes this post a
  // customer of its own and no correction.
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(2);
});

test('he picks up whom he was given, and hears that nobody has answered the app for the other one', async () => {
  const t = await start({filters: [fromAirport]});
  await offer(t, 'nb về Hà Đông 250k 9h');
  const toPickUp = () => t.app.rides.ridesToPickUp().map(({match}) => match.segment.destId);
  await pass(8 * MINUTE_MS);
  // The wait is over, but with no other ride in hand the unanswered one still counts as the one to
  // drive to.
  expect(toPickUp()).toEqual(['ha_dong']);
  await take(t, 'nb về Cầu Giấy 300k 14h');
  // The ride he took himself displaces the unanswered one here, although its hour is five hours
  // later.
  expect(toPickUp()).toEqual(['cau_giay']);
  // It is now 8:41, just past twenty minutes before 9:00. What he hears in place of a plain
  // reminder says that nobody has replied.
  await pass(33 * MINUTE_MS);
  expect(t.phone.spoken.at(-1)).toBe(
    'Cuốc lúc 9 giờ từ Sân bay Nội Bài đi Hà Đông chưa có ai trả lời, còn khoảng 20 phút nữa.',
  );
});

test('a ride that came while he rested is read out when its poster goes on after that, once', async () => {
  const t = await start();
  t.app.clock.handleSetPauseMinutes(10);
  const texts = ['Nội Bài về Cầu Giấy 350k đón 14h', 'Nội Bài về Cầu Giấy 400k đón 18h'];
  for (const text of texts) await offer(t, text);
  // One minute before the end of the rest, so that the repeats also fall into it and stay
  // unspoken.
  await pass(9 * MINUTE_MS);
  for (const text of texts) await offer(t, text);
  await pass(4 * MINUTE_MS);
  // The end of the rest alone reads nothing out; a further post after it is needed.
  expect(t.phone.spoken).toEqual([]);
  for (let i = 0; i < 3; i++) {
    await offer(t, 'Nội Bài về Cầu Giấy 350k đón 14h');
    await pass(2 * MINUTE_MS);
  }
  // Of three more posts, two minutes apart, just the first is read out. The ride at 18h, which
  // isn't posted again, stays silent.
  expect(t.phone.spoken).toEqual([expect.stringContaining('giá 350 nghìn')]);
  expect(t.app.rides.state.getState().cards).toHaveLength(2);
});

test('an hour for which the app has asked in vain is booked once the driver takes another ride then', async () => {
  const t = await start({filters: [fromAirport]});
  await offer(t, 'nb về Hà Đông 250k 9h');
  // Past the wait for a 9h pickup, so the app's own "ok" no longer holds this hour when the next
  // offer comes.
  await pass(6 * MINUTE_MS);
  t.app.filters.toggleQuickAutoAccept();
  await take(t, 'nb về Cầu Giấy 300k 9h');
  await offer(t, 'nb về Mỹ Đình 300k 9h');
  // The third offer has no card. The hour that the app's unanswered ride had given up is held
  // again by the ride that he took.
  expect(t.app.rides.state.getState().cards).toHaveLength(2);
});

/**
 * A second poster: the same words from her are another customer and get an answer of their own.
 */
const HOA = {senderId: '888', senderName: 'Chị Hoa'};
const DAY = 24 * 60;
// The same words from the same poster stay one customer while the named time lies ahead. With 14h
// that still holds after 300 minutes, at 13:00, but a day later it is a new ride. Without any
// hour, 31 minutes are enough to make it new.
test.each<[text: string, again: string, minutes: number[], answers: number, how?: Parameters<typeof say>[1]]>([
  ['nb về Hà Đông 250k 14h', 'nb về Hà Đông 250k 14h', [31, 70, 110, 300], 1],
  ['nb về Hà Đông 250k 14h', 'nb về Hà Đông 250k 14h', [31, DAY], 2],
  ['nb về Hà Đông 250k 14h', 'nb về Hà Đông 250k 14h', [31], 2, HOA],
  ['nb về Hà Đông 250k 14h', 'nb về Hà Đông 250k 14h xe 7 chỗ', [31], 2],
  ['Tối nay nb về Hà Đông 250k', 'Tối nay nb về Hà Đông 250k', [31, 11 * 60], 1],
  ['mai nb về Hà Đông 250k', 'mai nb về Hà Đông 250k', [31, 90], 1],
  ['mai nb về Hà Đông 250k', 'nb về Hà Đông 10h 280k', [DAY], 2],
  ['nb về Hà Đông 250k', 'nb về Hà Đông 250k', [31], 2],
])('the app has answered "%s"; then comes "%s" after %j minutes: %i answers', async (...row) => {
  const [text, again, minutes, answers, how] = row;
  const t = await start({filters: [fromAirport]});
  await offer(t, text);
  for (const [index, minute] of minutes.entries()) {
    // The minutes count from the first post, so each step waits for the difference to the one
    // before: 31, 70, 110 and 300 become waits of 31, 39, 40 and 190.
    await pass((minute - (minutes[index - 1] ?? 0)) * MINUTE_MS);
    say(again, {msgId: `again${minute}`, ...how})(t);
    await pass();
  }
  expect(t.zalo.sent).toHaveLength(answers);
  // The history grows with the answers alone; a repeat that gets none must not leave an entry,
  // either.
  expect(t.app.saved.getState().rideHistory).toHaveLength(answers);
});

// A second answer is due where the poster has closed the first ride, because it is gone or because
// another driver has got it. The same post then means a new customer. Talk about the traffic
// closes nothing.
test.each<[answers: number, ...said: [text: string, how?: Parameters<typeof say>[1]][]]>([
  [1, ['đường đông quá']],
  [2, ['hết rồi em']],
  [2, ['hết rồi nhé ae', quoteOf('first', '777')]],
  [2, ['em nhận', {senderId: '9'}], ['ok anh Ba nhé']],
])('the app has answered a ride; after %j %j %j it is offered again in the same words: %i answers', async (...row) => {
  const [answers, ...said] = row;
  const t = await start({filters: [fromAirport]});
  const text = 'nb về Hà Đông 250k 14h';
  // The first post has a fixed id here, so that a row can quote it.
  say(text, {msgId: 'first'})(t);
  for (const [index, [words, how]] of said.entries()) {
    await pass(5000);
    say(words, {msgId: `said${index}`, ...how})(t);
  }
  // Longer than the wait for a ride at 14h, so the hour no longer stands in the way. What decides
  // is whether this is the same customer.
  await pass(40 * MINUTE_MS);
  await offer(t, text);
  expect(t.zalo.sent).toHaveLength(answers);
});

test.each<[answers: number, toDriver: string, how?: Parameters<typeof say>[1]]>([
  [1, 'nobody says anything'],
  [2, 'ok em', quoteOf('901', 'driver')], // That customer was his: this is the next one.
])(
  'the driver clears away a ride for which the app has asked; offered again, it gets %i answers: %s',
  async (...row) => {
    const [answers, words, how] = row;
    const t = await start({filters: [fromAirport]});
    const text = 'nb về Hà Đông 250k 14h';
    const ride = await offer(t, text);
    // In the row without a quote the words just fill the test name, and nothing is sent.
    if (how) say(words, how)(t);
    await pass(35 * MINUTE_MS);
    if (ride) t.app.rides.handleDismissCard(ride.id);
    // In both rows the offer is shown again after he has cleared its card; whether it gets another
    // answer is a separate matter.
    expect(await offer(t, text)).toBeDefined();
    expect(t.zalo.sent).toHaveLength(answers);
  },
);

test('a ride that another driver has claimed while the "ok" of the app was on its way is no new one, either', async () => {
  const t = await start({filters: [fromAirport]});
  // Kept before it is replaced, because the new function hands each request on to it in the end.
  const {answerSend} = t.zalo;
  t.zalo.answerSend = async request => {
    // Quotes the post that the app is just answering, so the claim of the other driver comes in
    // before the app hears that its own "ok" went out.
    say('em nhận', {senderId: '9', ...quoteOf(String(request.quote?.msgId), '777')})(t);
    return answerSend(request);
  };
  const text = 'nb về Hà Đông 250k 14h';
  await offer(t, text);
  await pass(31 * MINUTE_MS);
  await offer(t, text);
  // A claim alone, with no word from the poster, does not close the ride. After 31 minutes the
  // repeat is therefore still the same customer and gets no second answer.
  expect(t.zalo.sent).toHaveLength(1);
});

/**
 * This is no mere look: the offer really comes in, and if the app answers it, that ride holds his
 * hour from then on. Use a new text for each call in a test, since an earlier answer to the same
 * words would count, too.
 */
async function isAnswered(t: TestApp, text: string): Promise<boolean> {
  await offer(t, text);
  return t.zalo.sent.some(({quote}) => quote?.content === text);
}

test("nobody speaks of a ride that the app's own server has given to the driver: it is his all the same", async () => {
  const t = await start({filters: [fromAirport], watched: ['1234', 'fleet']});
  const [id, groupId, senderId] = ['dispatched', 'fleet', 'fleet'];
  const times = {receivedAtMs: Date.now(), sentAtMs: Date.now()};
  const names = {groupName: 'Sàn đội xe', senderName: 'Sàn đội xe'};
  const ride = {id, dedupeKey: id, sourceKind: 'internal-dispatch', groupId, senderId, text: LEAVES} as const;
  // Goes straight into the pipeline, since this ride doesn't come through the chat.
  await t.app.rides.pipeline.handleMessage({...ride, ...names, ...times});
  expect(t.app.rides.activeAcceptedRides()).toHaveLength(1);
  await pass(6 * MINUTE_MS);
  // A chat ride that leaves at once would have lost its hold after six minutes without a word.
  // This one keeps the hour although nobody has written.
  expect(await isAnswered(t, 'nb về Cầu Giấy 300k 2 khách đi luôn')).toBe(false);
});

test('a restart hides nothing that a poster has said to the driver, before it or while the app was closed', async () => {
  const before = await start({filters: [fromAirport]});
  await offer(before, LEAVES);
  before.stop();
  await pass(6 * MINUTE_MS);
  const t = await start({memory: before.memory});
  // The wait ran out while the app was closed, but the hour is still held right after the start,
  // as a word from the poster may yet come in. Two minutes later, with none, it is given up.
  expect(await isAnswered(t, 'nb về Cầu Giấy 300k 2 khách đi luôn')).toBe(false);
  await pass(2 * MINUTE_MS);
  expect(await isAnswered(t, 'nb về Mỹ Đình 300k 2 khách đi luôn')).toBe(true);
  // The ride to Mỹ Đình was answered a moment ago, so her private words confirm that one. The
  // third app must still know it after its own six minutes.
  inPrivate(t);
  t.stop();
  const next = await start({memory: t.memory});
  await pass(6 * MINUTE_MS);
  expect(await isAnswered(next, 'nb về Long Biên 300k 2 khách đi luôn')).toBe(false);
});

// The early hour falls into the trip and the late one after it. With three hours of waiting from
// 9h, 16h is too soon and 17h is fine; for two days and one night, 18h has to be that of the next
// day.
test.each([
  ['Hà Nội đi Hải Phòng 9h 2 chiều chờ 3 tiếng 1tr8', '16h', '17h'],
  ['Hà Nội đi Hải Phòng 9h 2n1đ 3tr', '18h', '18h mai'],
  ['Hà Nội đi sân bay Cát Bi 9h 2 chiều 1tr5', '12h', '15h'],
])('the app knows also after a restart when the driver is back from "%s"', async (taken, early, late) => {
  const filters = [toHaiPhong, toHanoi].map(filter => ({...filter, autoAccept: true}));
  const before = await start({filters});
  await offer(before, taken);
  before.stop();
  const t = await start({memory: before.memory});
  await offer(t, `Hà Nội đi Hải Phòng ${early} 800k`);
  await offer(t, `Hà Nội đi Hải Phòng ${late} 850k`);
  // Each app has its own chat, so the first list is what was answered before the restart and the
  // second what came after it.
  const answered = [before, t].map(({zalo}) => zalo.sent.map(({quote}) => quote?.content));
  expect(answered).toEqual([[taken], [`Hà Nội đi Hải Phòng ${late} 850k`]]);
});

test('who has a customer for three days is promised to nobody else before he is back on the third', async () => {
  const t = await start({filters: [toHaiPhong]});
  await take(t, 'Hà Nội đi Hải Phòng 9h 3n2đ 5tr');
  // Saved with the same id once the long ride has been taken by hand, so the app starts to answer
  // by itself with his three days already booked.
  t.app.filters.saveRouteFilter({...toHaiPhong, autoAccept: true});
  // Fifty hours lead to 10:00 on Wednesday, the third day. At 11h he is still out with his
  // customer, at 20h he is back.
  await pass(50 * 60 * MINUTE_MS);
  for (const hour of ['11h', '20h']) await offer(t, `Hà Nội đi Hải Phòng ${hour} 800k`);
  // The first message belongs to the ride that he took himself and is left out.
  expect(t.zalo.sent.slice(1)).toMatchObject([{quote: {content: 'Hà Nội đi Hải Phòng 20h 800k'}}]);
});

test.each([
  ['Hà Nội đi sân bay Vinh 14h 2tr', 'Hà Nội đi Hải Phòng 21h 800k', 0],
  ['Hà Nội đi Hải Phòng 2 khách 800k đi luôn', 'Hà Nội đi Hải Phòng 3 khách 800k đi luôn', 1],
])('he has "%s"; after a restart comes "%s", with a card of its own: %i answers', async (taken, next, answers) => {
  const filters = [{...buildVisualRouteFilter({id: 'any', originId: 'ha_noi'}), autoAccept: true}];
  const before = await start({filters});
  await offer(before, taken);
  expect(before.zalo.sent).toHaveLength(1);
  before.stop();
  await pass(6 * MINUTE_MS);
  const t = await start({memory: before.memory});
  // Together with the six minutes while closed this outlasts the wait for a ride that leaves at
  // once, so the three guests get an answer. The ride to Vinh at 14h still holds, and its long way
  // reaches past 21h.
  await pass(2 * MINUTE_MS);
  expect(await offer(t, next)).toBeDefined();
  expect(t.zalo.sent).toHaveLength(answers);
});

test('the app takes no customer twice whom a second dispatcher offers without his hour', async () => {
  const t = await start({filters: [{...noiBaiToCauGiay, autoAccept: true}]});
  await offer(t, 'Nội Bài về Cầu Giấy 350k đón 15h');
  t.zalo.receives({msgId: 'other', senderId: '888', senderName: 'Chị Hoa', text: 'Nội Bài - Cầu Giấy 370k chiều nay'});
  await pass();
  // The second post is shown all the same, so the driver can judge for himself; the app alone
  // holds back, because an afternoon without an hour may mean the customer of 15h.
  expect(t.app.rides.state.getState().cards).toHaveLength(2);
  expect(t.zalo.sent).toHaveLength(1);
});

test('a ride that was never marked as driven stands in the book alone a day after its pickup', async () => {
  const t = await start();
  const shown = ({app}: TestApp) => [app.rides.activeAcceptedRides().length, app.rides.state.getState().cards.length];
  await take(t, EIGHT);
  await take(t, 'Nội Bài về Cầu Giấy 400k sáng thứ 7 này');
  // It is 8:00 on Tuesday, a quarter of an hour short of a full day after the pickup at 8:15. One
  // more hour takes it past that.
  await pass(24 * 60 * MINUTE_MS);
  expect(shown(t)).toEqual([2, 2]);
  await pass(60 * MINUTE_MS);
  expect(shown(t)).toEqual([1, 1]);
  t.stop();
  const next = await start({memory: t.memory});
  // The new app must not bring the old ride back from the history, where it is still marked as
  // accepted.
  expect(shown(next)).toEqual([1, 1]);
  expect(next.app.saved.getState().rideHistory.map(({status}) => status)).toEqual(['ACCEPTED', 'ACCEPTED']);
});

test('in the evening nothing is left on the screen of a ride that was called off in the morning', async () => {
  const t = await start();
  const card = await take(t, EIGHT);
  await t.app.rides.handleRequestCancelCard(card);
  const shown = () => t.app.rides.state.getState().cards.length;
  // The card is still there after six hours and gone after seven.
  await pass(6 * 60 * MINUTE_MS);
  expect(shown()).toBe(1);
  await pass(60 * MINUTE_MS);
  expect(shown()).toBe(0);
});

test('a ride keeps its hour when it is posted again, on a phone whose clock is ahead', async () => {
  const t = await start();
  await pass((10 * 60 + 20) * MINUTE_MS);
  // Tells the client that the server is ten minutes behind this phone. The posts below carry the
  // server's time, so they look ten minutes old by the clock of the phone.
  t.zalo.clients[0]?.getClockOffset().recordSample(Date.now() - 10 * MINUTE_MS);
  for (const msgId of ['7', '8']) {
    t.zalo.receives({msgId, text: 'Nội Bài về Cầu Giấy 350k đón 10h15', timestampMs: Date.now() - 10 * MINUTE_MS});
    await pass(1000);
  }
  const hours = t.app.rides.state.getState().cards.map(({match}) => match.segment.departureMinute);
  // Both posts end up in one card. At about 18:10 by the server the morning's 10h15 is over, so
  // the hour is 22:15, or 1335 minutes after midnight, and the repeat must not shift it.
  expect(hours).toEqual([22 * 60 + 15]);
});

// @vitest-environment happy-dom
import {act, cleanup, createEvent, fireEvent, screen} from '@testing-library/react';
import {afterEach, expect, onTestFinished, test, vi} from 'vitest';
import {draw, pass} from '../testing/draw';
import {noiBaiToCauGiay, startTestApp} from '../testing/start-test-app';
import {RidesTab} from './rides-tab';

/** Each row draws one avatar. */
const drawnRows = vi.hoisted(() => ({count: 0}));
// Stands in for the picture and counts its calls, which makes the number of drawn rows measurable.
vi.mock('../../ui/avatar', () => ({
  Avatar() {
    drawnRows.count++;
    return null;
  },
}));
afterEach(cleanup);

/**
 * The two filters cover both directions, so offers either way become rides. Each message gets a
 * new id, and the last second lets the rides stand long enough for a press to count.
 */
async function open(...offers: string[]) {
  const t = startTestApp({
    filters: [noiBaiToCauGiay, {...noiBaiToCauGiay, id: 'back', originIds: ['cau_giay'], destIds: ['noi_bai']}],
  });
  const {toasts} = draw(<RidesTab app={t.app} />);
  let msgId = 0;
  const receive = async (text: string) => {
    t.zalo.receives({msgId: String(++msgId), text});
    await pass(0);
  };
  await pass(0);
  for (const offer of offers) await receive(offer);
  await pass(1000);
  return {...t, receive, toasts};
}

const [FIRST, SECOND, THIRD] = [
  'Nội Bài về Cầu Giấy 300k 8h 0912345678',
  'Nội Bài về Cầu Giấy 400k 9h 0987654321',
  'Nội Bài về Cầu Giấy 500k 10h 0356789012',
];
/**
 * Takes only texts that are a bare fare, such as 300k, in document order, so the newest offer
 * comes first.
 */
const fares = () => screen.queryAllByText(/^\d+k$/).map(({textContent}) => textContent);
/**
 * The index goes to at(), so -1 means the last button of that name. The place puts page
 * coordinates on the click, for tests in which it matters where the finger landed.
 */
const press = (name: string | RegExp, index = 0, place = {}) => {
  const button = screen.getAllByRole('button', {name}).at(index);
  if (!button) throw new Error(`No button ${index} of ${name}`);
  fireEvent(button, Object.assign(createEvent.click(button), place));
};

test('the clock and the car go on without drawing a ride anew, and a new ride draws one row', async () => {
  const {phone, receive} = await open(FIRST, SECOND);
  drawnRows.count = 0;
  const trip = {tripDistanceM: 900, maxSpeedKmh: 40, tripStartMs: Date.now()};
  act(() => phone.hudTells('onGpsUpdate', {lat: 21.03, lng: 105.85, speedKmh: 40, bearingDeg: 90, ...trip}));
  await pass(60_000);
  // Both ages have moved on, yet no row was drawn for the clock or for the car.
  expect(screen.getAllByText('1 phút trước')).toHaveLength(2);
  expect(drawnRows.count).toBe(0);

  await receive(THIRD);
  expect(fares()).toEqual(['500k', '400k', '300k']);
  expect(drawnRows.count).toBe(1);
});

test('an offer is as old as its last post', async () => {
  const {receive} = await open(FIRST);
  await pass(5 * 60_000);
  screen.getByText('5 phút trước');
  // The same text under a new message id makes the age start again, from five minutes to just now.
  await receive(FIRST);
  screen.getByText('Vừa xong');
});

test('the second tap of a double tap does not accept the ride that has moved under the thumb', async () => {
  const {zalo, toasts} = await open(FIRST, SECOND);
  const tap = (name: string | RegExp) => press(name, 0, {pageX: 200, pageY: 700});
  // All taps land on one spot. The first accepts a ride, the list moves up, and 100 ms later the
  // same spot belongs to the other ride.
  tap('Nhận chuyến');
  await pass(100);
  tap('Nhận chuyến');
  tap(/^Xem chi tiết cuốc/);
  await pass(450);
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(zalo.sent).toHaveLength(1);
  // The stray taps are swallowed without a word, unlike the press in the next test, which brings a
  // warning.
  expect(toasts.toast).toBeNull();

  press('Nhận chuyến');
  await pass(0);
  expect(zalo.sent).toHaveLength(2);
});

test('a press on a ride that has just moved tells the driver to press again', async () => {
  const {zalo, phone, toasts, receive} = await open(FIRST);
  await receive(SECOND);
  // The second offer has just pushed the first one down. Both presses are meant for the first, one
  // to call and one to accept, and neither may go through.
  press('Gọi 0912 345 678');
  press('Nhận chuyến', -1);
  await pass(0);
  expect([zalo.sent, phone.opened]).toEqual([[], []]);
  expect(toasts.toast).toMatchObject({message: 'Danh sách vừa đổi, bấm lại để nhận.', tone: 'warning'});
});

test('the button of a ride in full counts once the ride has stood there, also for the first in the list', async () => {
  const {zalo} = await open(FIRST);
  press(/^Xem chi tiết cuốc/);
  await pass(200);
  // The last button of that name is the one in the opened ride. After 200 ms it does not count
  // yet; after 200 + 300 = 500 ms it does.
  press('Nhận chuyến', -1);
  await pass(300);
  expect(zalo.sent).toHaveLength(0);
  press('Nhận chuyến', -1);
  await pass(0);
  expect(zalo.sent).toHaveLength(1);
});

test('a ride that the driver has given to somebody reads as given, not as asked for', async () => {
  const {app} = await open(FIRST);
  press('Nhận chuyến');
  await pass(0);
  const [card] = app.rides.state.getState().cards;
  act(() => app.rides.passOn(card?.id ?? '', 'Tuấn'));
  screen.getByText('Đã chốt');
});

test('the ride that was dismissed last can be taken back for four seconds', async () => {
  await open(FIRST, SECOND, THIRD);
  press('Bỏ qua chuyến này');
  await pass(200);
  press('Bỏ qua chuyến này'); // The second tap of a double tap.
  await pass(2800);
  press('Bỏ qua chuyến này');
  // The 400k ride was dismissed 3000 ms after the 500k one and has four seconds of its own. At
  // 3900 ms it can still be taken back, while the 500k ride stays away.
  await pass(3900);
  press('Hoàn tác bỏ qua cuốc');
  await pass(0);
  expect(fares()).toEqual(['400k', '300k']);

  press('Bỏ qua chuyến này');
  await pass(4000);
  expect(screen.queryByText('Đã bỏ qua cuốc')).toBeNull();
});

test('who comes just too late to take a dismissed ride back does not accept the one that lay below the bar', async () => {
  const {zalo} = await open(FIRST, SECOND);
  press('Bỏ qua chuyến này');
  // The bar has been gone for about 100 ms, so a press on what lies there now may still have been
  // meant for it.
  await pass(4100);
  press('Nhận chuyến');
  await pass(0);
  expect(zalo.sent).toHaveLength(0);
});

test('the strip stays with the customer that the driver is on his way to, until he has driven him', async () => {
  await open(FIRST, SECOND);
  // The newest offer is on top, so -1 accepts the first one. The strip then stays with it when the
  // second is accepted, and reads 1/2.
  press('Nhận chuyến', -1);
  await pass(1000);
  press('Nhận chuyến');
  await pass(0);
  screen.getByRole('button', {name: 'Gọi khách 0912 345 678'});
  expect(screen.getByRole('button', {name: 'Chuyển cuốc đang đón'}).textContent).toBe('1/2');

  press('Hoàn thành cuốc đang đón');
  await pass(500);
  // The first press only asks; the exact name picks out the button that confirms it.
  press('Hoàn thành', -1);
  await pass(0);
  screen.getByRole('button', {name: 'Gọi khách 0987 654 321'});
});

test('after the last customer the driver is back at the offers that wait', async () => {
  await open(FIRST, SECOND);
  press('Nhận chuyến');
  await pass(1000);
  fireEvent.click(screen.getByRole('tab', {name: /^Đã nhận/}));
  // The tab of accepted rides hides the waiting 300k offer, which comes back by itself once the
  // last customer is done.
  expect(fares()).not.toContain('300k');
  press('Hoàn thành cuốc đang đón');
  await pass(500);
  press('Hoàn thành', -1);
  await pass(0);
  expect(fares()).toContain('300k');
});

test('of several trips in one message the driver accepts the one that he chose', async () => {
  const {zalo} = await open('Nội Bài về Cầu Giấy 300k 8h 0912345678\nCầu Giấy đi Nội Bài 250k 15h 0987654321');
  press(/^Xem chi tiết cuốc/);
  await pass(1000);
  fireEvent.click(screen.getByRole('radio', {name: /^Chặng 2/}));
  press('Nhận chuyến', -1);
  await pass(0);
  // One message goes out for the whole post, and the strip takes its start and phone number from
  // the second trip.
  expect(zalo.sent).toHaveLength(1);
  screen.getByRole('button', {name: /^Cuốc đang đón Cầu Giấy/});
  screen.getByRole('button', {name: 'Gọi khách 0987 654 321'});
});

test('the strip shows who is picked up next, also after a restart, and a ride that he forgot to end makes room', async () => {
  const {receive, app, memory, stop} = await open();
  for (const offer of [
    'Nội Bài về Cầu Giấy 300k 21h',
    'Cầu Giấy đi Nội Bài 250k 8h30',
    'Nội Bài về Cầu Giấy 350k 13h',
  ]) {
    await receive(offer);
    await pass(1000);
    press('Nhận chuyến');
    await pass(1000);
  }
  const shown = () => screen.getByRole('button', {name: /^Cuốc đang đón/}).textContent;
  // Accepted in the order 21h, 8h30, 13h, but shown by pick-up time: 250k, then 350k, then 300k.
  expect(shown()).toContain('250k');
  // Written out before the stop, so that the second app finds the rides in the same memory. The
  // cleanup removes the first strip, as two would make the query fail.
  app.saved.flush();
  stop();
  cleanup();
  draw(<RidesTab app={startTestApp({memory}).app} />);
  await pass(1000);
  expect(shown()).toContain('250k');
  press('Chuyển cuốc đang đón');
  expect(shown()).toContain('350k');
  press('Chuyển cuốc đang đón');
  expect(shown()).toContain('300k');
  await pass(4 * 3_600_000);
  // Four hours on, the 8h30 ride has made way for the one at 13h.
  expect(shown()).toContain('350k');
});

/** Lays the phone into the car's holder until the test ends. */
function layOnSide() {
  // The test document has no real layout, so its size is faked as wider than high, and the resize
  // event makes the screen look again. Both are undone at the end, or the next test would start on
  // its side.
  vi.spyOn(document.documentElement, 'clientWidth', 'get').mockReturnValue(915);
  vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(412);
  fireEvent(window, new Event('resize'));
  onTestFinished(() => {
    vi.restoreAllMocks();
    fireEvent(window, new Event('resize'));
  });
}
/**
 * The panel comes after the list in the document, so its fare is the last one.
 */
const inPanel = () => fares().at(-1);

test('on its side the phone offers the ride that the driver hears, unless he is reading another one', async () => {
  layOnSide();
  const {zalo, receive} = await open(FIRST, SECOND);
  expect(inPanel()).toBe('400k');
  press(/^Xem chi tiết cuốc/, 1);
  expect(inPanel()).toBe('300k');
  await pass(1000);
  await receive(THIRD);
  // The ride he opened keeps the panel while newer offers arrive: after 1 + 28 = 29 seconds it is
  // still 300k, and after 30 the newest, 500k, takes over.
  await pass(28_000);
  expect(inPanel()).toBe('300k');
  await pass(1000);
  expect(inPanel()).toBe('500k');
  await pass(1500);
  press('Nhận chuyến');
  await pass(0);
  expect(zalo.sent).toHaveLength(1);
  expect(inPanel()).toBe('400k');

  await pass(600);
  press('Bỏ qua');
  await pass(4100); // The offer to take it back has just gone from the list, and moved nothing here.
  press('Nhận chuyến');
  await pass(0);
  expect(zalo.sent).toHaveLength(2);
});

test('beside the list a press for the ride that stood there takes no other one, and one that he takes back is his to press', async () => {
  layOnSide();
  const {zalo, toasts, receive} = await open(FIRST);
  await receive(SECOND);
  // After 1400 ms beside the new ride a press is still taken as meant for the one before; the test
  // above waits 1500 ms and gets through.
  await pass(1400);
  press('Nhận chuyến');
  expect(toasts.toast).toMatchObject({message: 'Danh sách vừa đổi, bấm lại để nhận.', tone: 'warning'});
  zalo.receives({msgId: 'ok', text: 'ok', senderId: '9'}); // Another driver takes the second one.
  await pass(1400);
  expect(inPanel()).toBe('300k');
  press('Nhận chuyến');
  await pass(100);
  expect(zalo.sent).toHaveLength(0);

  press('Bỏ qua');
  await pass(1000);
  press('Hoàn tác bỏ qua cuốc');
  // Only 600 ms have passed since he took the ride back, yet the press counts, since he brought it
  // there himself.
  await pass(600);
  expect(inPanel()).toBe('300k');
  press('Nhận chuyến');
  await pass(0);
  expect(zalo.sent).toHaveLength(1);

  press(/^Xem chi tiết cuốc/); // All that is left is the ride that the other driver has.
  await pass(1000);
  expect(inPanel()).toBe('400k');
  await receive(THIRD);
  // A ride that another driver has does not hold the panel, so the new offer replaces it at once.
  expect(inPanel()).toBe('500k');
});

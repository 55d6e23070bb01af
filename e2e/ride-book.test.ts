/*
 * Tests the book in which the driver's rides are listed and summed up, from the first entry to the
 * shared report. Most tests begin with `drive`, which stores a state with a given history before
 * the app is loaded, or with `take`, which lets the app accept a real offer; some open a sample
 * page of the book instead. They then correct, complete, recall or filter rides and compare the
 * three sums on the screen with the history saved in localStorage. The last tests measure the
 * layout in several windows and look for faults in both themes.
 */
import type {Page} from 'playwright-core';
import {describe, expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {findFaults} from './find-faults';
import {DESK, PHONE, phone, show, steer} from './phone';

const openPage = phone();
const [GROUP, LAN] = [groups[0]?.id ?? '', people[0]?.id ?? ''];
const STORED = 'quillbern.app_state.v1';

/**
 * `drive` copies this filter and adds `autoAccept`, so a test decides whether offers on the route
 * are taken without a press.
 */
const toCauGiay = buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'});

/** A driver with these rides in his history, the newest first. */
async function drive(rides: object[] = [], {scene = '', viewport = PHONE, autoAccept = false} = {}) {
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  // One reading of the clock for the whole history: the rides lie a second apart, the first at
  // `now`, the second at `now - 1000`. What a ride brings itself goes over these values, which is
  // how the damaged one gets its time of 0.
  const now = Date.now();
  const state = {
    filters: [{...toCauGiay, autoAccept}],
    selectedZaloGroupIds: [GROUP],
    driverProfile: {onboardingCompleted: true},
    uiSettings: {autoAcceptDelayMs: 0, autoLockBookedSlot: false},
    rideHistory: rides.map((ride, i) => ({id: `m${i}`, receivedAtMs: now - i * 1000, senderName: 'Lan', ...ride})),
  };
  // `evaluate` passes on a single argument, and the function cannot see this file's constants in
  // the page, so key and text travel together in an array.
  await page.evaluate(([key = '', text = '']) => localStorage.setItem(key, text), [STORED, JSON.stringify(state)]);
  await page.goto(new URL(`/${scene}`, page.url()).href);
  // Gives the id of the message, by which a test can recall the offer later.
  const post = async (text: string): Promise<string> => (await steer(page, 'post', {to: GROUP, from: LAN, text})).id;
  return {page, post};
}

/**
 * The few methods that a page, a frame and a dialog have in common, so that the same helpers work
 * in each.
 */
type Place = Pick<Page, 'getByRole' | 'getByLabel'>;

/**
 * The name may be just a part of the label here, in any case of letters, and the first match is
 * taken.
 */
const press = (place: Place, name: string | RegExp) => place.getByRole('button', {name}).first().click();
/**
 * The page is needed besides the place because only it can wait; the book itself may be inside the
 * iframe.
 */
const openBook = async (page: Page, place: Place = page) => {
  await press(place, /lịch sử cuốc/i);
  await page.waitForTimeout(600); // What comes sooner is the second tap of a double tap.
};
/** An editor that opens or closes moves what lies under the thumb. */
const settle = (page: Page) => page.waitForTimeout(600);

/**
 * The pattern asks for a figure right after the word, with or without a minus, so other labels
 * that begin with the same word are passed over. The answer keeps the order of the names: gross,
 * commission, net.
 */
const sums = (place: Place) =>
  Promise.all(
    ['Tổng thu', 'Phế', 'Thực nhận'].map(name =>
      place.getByLabel(new RegExp(`^${name} -?\\d`)).getAttribute('aria-label'),
    ),
  );

/** Soon after each change it is on the phone's disk. */
async function savedRides(page: Page) {
  // The app writes its state shortly after a change, so an immediate look could still find the old
  // history.
  await page.waitForTimeout(500);
  return page.evaluate(key => JSON.parse(localStorage.getItem(key) ?? '{}').rideHistory, STORED);
}

/**
 * Its share of the net sum is 320k: 350,000 less 30,000.
 */
const taken = {status: 'ACCEPTED', priceVnd: 350_000, commissionVnd: 30_000, text: 'Nội Bài về Cầu Giấy 350k phế 30k'};

/** The app takes an offer for him. */
async function take() {
  const {page, post} = await drive([], {autoAccept: true});
  // The offer goes out only when the app is on duty. It names no commission, so the tests that go
  // on from here reckon with the full 350k.
  await page.getByText('Đang trực 1 nhóm').waitFor();
  const id = await post('Nội Bài về Cầu Giấy 350k 0912345678');
  await page.getByRole('button', {name: /^Cuốc đang đón/}).waitFor();
  return {page, post, id};
}

test('the book tells what the day has brought so far, also while it is open', async () => {
  // Offers without a status were only seen, not taken, and must not appear in the sums.
  const offers = Array.from({length: 10}, () => ({text: 'Hà Đông đi Nội Bài 250k', priceVnd: 250_000}));
  const second = {status: 'COMPLETED', priceVnd: 280_000, text: 'Mỹ Đình đi Nội Bài 280k'};
  const {page, post} = await drive([taken, second, {...taken, recalled: true}, ...offers], {autoAccept: true});
  await page.getByRole('button', {name: 'Lịch sử cuốc, hôm nay 2 cuốc'}).click();
  // 350k and 280k make 630k; less the 30k commission, 600k are left. The recalled copy of the
  // first ride counts neither here nor among the 2 rides in the button's name.
  expect(await sums(page)).toEqual(['Tổng thu 630k', 'Phế 30k', 'Thực nhận 600k']);

  await post('Nội Bài về Cầu Giấy 400k 0987654321');
  // The new ride adds 400k to the 600k, which makes 1,000k, written as "1tr". The book was open
  // all along and must follow.
  await page.getByLabel('Thực nhận 1tr').waitFor();
});

test('a note leaves the money alone', async () => {
  // Amounts that are not whole thousands, although the fare is typed in thousands. Opening and
  // saving the editor for the note alone must not round them.
  const {page} = await drive([{...taken, priceVnd: 4500, commissionVnd: 25_500}]);
  await openBook(page);
  await press(page, 'Sửa giá cước, phế hoặc ghi chú');
  await page.getByText('= 4.500 đ').waitFor();
  await page.getByLabel('Ghi chú ngắn').fill('khách quen');
  await press(page, 'Lưu đối soát');
  const kept = [{priceVnd: 4500, commissionVnd: 25_500, note: 'khách quen'}];
  expect(await savedRides(page)).toMatchObject(kept);
  // The second look follows a reload, so the note has to come from storage and the amounts must
  // have survived being read back.
  await page.reload();
  await openBook(page);
  await page.getByText('Ghi chú: khách quen').waitFor();
  expect(await savedRides(page)).toMatchObject(kept);
});

test('a fare that is corrected on the way is right everywhere, and stays when the ride is offered for more', async () => {
  const {page, post} = await take();
  await openBook(page);
  await press(page, 'Sửa giá cước, phế hoặc ghi chú');
  // Typed in thousands: 330 means 330,000, and with 30k of commission 300k remain.
  await page.getByLabel(/^Giá cước/).fill('330');
  await page.getByRole('radio', {name: '30k', exact: true}).click();
  await press(page, 'Lưu đối soát');
  await page.getByLabel('Thực nhận 300k').waitFor();
  await page.keyboard.press('Escape');

  const strip = page.getByRole('button', {name: /^Cuốc đang đón/});
  await strip.getByText('330k').waitFor();
  // The same route and telephone number at a higher price: the app must see the ride it already
  // has, not a new one, and keep the fare that the driver typed.
  await post('Nội Bài về Cầu Giấy 400k 0912345678');
  // Without this pause the next check could pass before the app has dealt with the message at all.
  await page.waitForTimeout(500);
  expect(await strip.getByText('330k').count()).toBe(1);
  await openBook(page);
  expect(await sums(page)).toEqual(['Tổng thu 330k', 'Phế 30k', 'Thực nhận 300k']);
  await page.getByText('1 cuốc', {exact: true}).waitFor();
});

test('the customer of a ride whose offer was deleted can be called, and the ride counts once it is driven', async () => {
  const {page, id} = await take();
  await steer(page, 'recall', id);
  const strip = page.getByRole('button', {name: /^Cuốc đang đón.*, đã thu hồi$/});
  await strip.waitFor();
  // The offer is gone from the group, but the ride is agreed, so the customer's number has to stay
  // in reach.
  expect(await page.getByRole('button', {name: 'Gọi khách 0912 345 678', exact: true}).count()).toBe(1);
  await press(page, 'Hoàn thành cuốc đang đón');
  // The question appears where the finger has just been, and a press that comes too soon is taken
  // for a double tap.
  await settle(page);
  await press(page.getByRole('dialog'), 'Hoàn thành');
  await strip.waitFor({state: 'detached'});
  await openBook(page);
  expect(await sums(page)).toEqual(['Tổng thu 350k', 'Phế 0đ', 'Thực nhận 350k']);
});

test('a ride whose offer was deleted counts once the driver marks it in his book', async () => {
  const {page, id} = await take();
  await steer(page, 'recall', id);
  await page.getByRole('button', {name: /^Cuốc đang đón.*, đã thu hồi$/}).waitFor();
  await openBook(page);
  // Taken but recalled and not driven, the ride brings nothing yet. Marking it as completed below
  // is what makes it count.
  expect(await sums(page)).toEqual(['Tổng thu 0đ', 'Phế 0đ', 'Thực nhận 0đ']);
  await press(page, 'Đánh dấu hoàn thành');
  await page.getByLabel('Thực nhận 350k').waitFor();
});

test('a ride that was marked too early has its customer back in the strip', async () => {
  const {page} = await take();
  await openBook(page);
  await press(page, 'Đánh dấu hoàn thành');
  await settle(page);
  // Taking the mark away has to undo it in full: the ride is under way again, and its customer can
  // be called from the strip.
  await press(page, 'Bỏ đánh dấu hoàn thành');
  await page.keyboard.press('Escape');
  await page.getByRole('button', {name: 'Gọi khách 0912 345 678', exact: true}).waitFor();
});

describe('settling up', () => {
  // Only the first ride touches Nội Bài, so the search for it must leave 320k. The second is a
  // copy with the same commission and a fare of its own.
  const rides = [taken, {...taken, text: 'Hà Đông đi Bắc Ninh 500k', priceVnd: 500_000}];

  // Opens the book in the iframe, narrows it to seven days and one place, and shares it. What the
  // phone was given to share then shows on the page around the iframe.
  async function share(scene: string) {
    const {page} = await drive(rides, {scene, viewport: DESK});
    const app = page.frameLocator('iframe');
    await openBook(page, app);
    await app.getByRole('tab', {name: '7 ngày'}).click();
    await app.getByLabel(/^Tìm theo tuyến/).fill('noi bai');
    await press(app, 'Chia sẻ báo cáo đối soát');
    return {page, app};
  }

  test('sends the report with its filters, and only their rides', async () => {
    const {page} = await share('');
    await page.getByText('ĐỐI SOÁT PELMOR (7 ngày gần nhất · Lọc: "noi bai")').waitFor();
    await page.getByText('• Thực nhận: 320.000đ').waitFor();
    // Locators of the page do not reach into the iframe, so this looks at the shared report and
    // not at the app's own list.
    expect(await page.getByText('Hà Đông đi Bắc Ninh').count()).toBe(0);
  });

  test('goes on when the phone refuses to share', async () => {
    const {page, app} = await share('?deny=share');
    // The book still stands with its filter and its sum, and the refusal neither shares anything
    // nor raises an alert.
    await app.getByLabel('Thực nhận 320k').waitFor();
    expect(await page.getByText('ĐỐI SOÁT PELMOR').count()).toBe(0);
    expect(await app.getByRole('alert').count()).toBe(0);
  });
});

test('the back button asks before typed changes are lost, and closes only the editor', async () => {
  const page = await openPage('?history');
  // Escape plays the part of the phone's back button.
  const back = () => page.keyboard.press('Escape');
  const price = page.getByLabel(/^Giá cước/);
  await settle(page);
  await press(page, 'Sửa giá cước, phế hoặc ghi chú');
  await price.fill('360');
  await back();
  await press(page, 'Tiếp tục sửa');
  expect(await price.inputValue()).toBe('360');
  // The first question was declined and the typed 360 kept, so going back must ask again; this
  // time the change is thrown away and 350k remains.
  await back();
  await settle(page);
  await press(page, 'Bỏ thay đổi');
  await price.waitFor({state: 'detached'});
  expect(await page.getByText('350k', {exact: true}).count()).toBeGreaterThan(0);
  // Now that the editor is closed, the same key closes the book itself.
  await back();
  await page.getByRole('heading', {name: 'Lịch sử & Đối soát'}).waitFor({state: 'detached'});
});

test('on the second morning the app goes on where it was, without a line, and the first offer is taken', async () => {
  const {page, post} = await take();
  await press(page, 'Hoàn thành cuốc đang đón');
  await settle(page);
  await press(page.getByRole('dialog'), 'Hoàn thành');
  await page.getByRole('button', {name: /^Cuốc đang đón/}).waitFor({state: 'detached'});
  const [driven] = await savedRides(page);

  // The app is left before its state is altered, as it could otherwise write its own copy over the
  // change.
  await page.goto(new URL('/peer/zalo/chat', page.url()).href);
  await page.evaluate(key => {
    const state = JSON.parse(localStorage.getItem(key) ?? '{}');
    // 86,400,000 ms are one day. Both times are moved, so the ride was received and completed
    // yesterday.
    for (const ride of state.rideHistory) for (const at of ['receivedAtMs', 'completedAtMs']) ride[at] -= 86_400_000;
    localStorage.setItem(key, JSON.stringify(state));
  }, STORED);
  await page.goto(new URL('/?offline', page.url()).href);
  await press(page, 'Bật canh cuốc ngay');
  await page.getByText('Có kết nối lại là Pelmor tự canh tiếp 1 nhóm · 1 tuyến.').waitFor();
  await page.getByRole('tab', {name: /^Đã nhận/}).click();
  await press(page, 'Xem cuốc đang chờ'); // None is taken: yesterday's ride stands in the book alone.

  // Takes `offline` out of the address and tells the page so, without a reload: the app that was
  // waiting has to go on duty by itself.
  await page.evaluate(() => {
    history.replaceState(null, '', '/');
    dispatchEvent(new Event('scene'));
  });
  await page.getByText('Đang trực 1 nhóm · 1 tuyến').waitFor();
  await post('Nội Bài về Cầu Giấy 400k 0987654321');
  await page.getByRole('button', {name: 'Gọi khách 0987 654 321', exact: true}).waitFor();
  await openBook(page);
  // Today holds the new 400k alone; over seven days yesterday's 350k is added, which makes 750k.
  await page.getByLabel('Thực nhận 400k').waitFor();
  await page.getByRole('tab', {name: '7 ngày'}).click();
  await page.getByLabel('Thực nhận 750k').waitFor();
  expect(await savedRides(page)).toMatchObject([{status: 'ACCEPTED'}, {id: driven.id, status: 'COMPLETED'}]);
});

test('a damaged ride stands in the list with what it has', async () => {
  // A time of 0 lies in 1970, far outside the period that the book shows at first, so the ride
  // appears only after the filters are cleared.
  const {page} = await drive([{receivedAtMs: 0, text: 'cần xe Long Biên', senderName: '', status: 'ACCEPTED'}]);
  await openBook(page);
  await page.getByText('Không tìm thấy cuốc phù hợp').waitFor();
  await press(page, 'Xoá bộ lọc lịch sử');
  await page.getByText(/^--:--/).waitFor();
  await page.getByText('Chưa ghi giá').waitFor();
  const buttons = await page.getByRole('dialog').getByRole('button').allInnerTexts();
  // Buttons without text are dropped, and those that remain must be these four in this order, as
  // the ride can still be corrected, completed and deleted.
  expect(buttons.filter(Boolean)).toEqual(['Chia sẻ', 'Sửa giá / Phế', 'Hoàn thành', 'Xoá']);
});

// Width, height, and the least number of rides that must be visible as a whole. On its side the
// phone has no room for one, but the head of the first must still show.
describe.each([
  [360, 800, 1],
  [412, 915, 2],
  [915, 412, 0],
])('in a window of %i × %i', (width, height, wholeRides) => {
  test('the answer is there at a glance', async () => {
    const page = await openPage('?history', {width, height});
    await page.getByLabel('Thực nhận 600k').waitFor();
    await settle(page);
    const {largest, figures, rides, edges} = await page.evaluate(measure);
    expect(largest).toBe('600k');
    expect(figures).toBe(true);
    expect(rides.filter(ride => ride.isWhole).length).toBeGreaterThanOrEqual(wholeRides);
    expect(rides[0]?.hasHead).toBe(true);
    // The fares end at one and the same right edge. A set of size 1 also demands that there be a
    // fare at all.
    expect(new Set(edges).size).toBe(1);
  });
});

test('everything can be read and hit in both themes', async () => {
  const page = await openPage('?history&theme=light&show=loss');
  await settle(page);
  expect(await findFaults(page)).toEqual([]);
  await page.getByLabel(/^Tìm theo tuyến/).fill('không có');
  await page.getByText('Không tìm thấy cuốc phù hợp').waitFor();
  expect(await findFaults(page)).toEqual([]);
  await press(page, 'Xoá từ tìm kiếm');
  await press(page, 'Sửa giá cước, phế hoặc ghi chú');
  await settle(page);
  expect(await findFaults(page)).toEqual([]);
  // Turns the open page into the state without rides, so the empty book is examined as well.
  await show(page, 'none');
  await settle(page);
  expect(await findFaults(page)).toEqual([]);
});

/** Runs in the page. */
function measure() {
  // Only elements without children and with some text, so that a container does not count for the
  // letters inside it. Whatever the measuring needs is defined in here, since the function is sent
  // to the page as text.
  const texts = [...document.querySelectorAll<HTMLElement>('[role=dialog] *')].filter(
    ({childElementCount, textContent}) => childElementCount === 0 && textContent,
  );
  const size = (element: Element) => Number.parseFloat(getComputedStyle(element).fontSize);
  // Sorts a copy, because `texts` is used again below in document order. Among equal sizes the
  // earlier one wins.
  const [largest] = [...texts].sort((a, b) => size(b) - size(a));
  // Probes the middle of the element one pixel inside its top and bottom edge. If something covers
  // it, or it lies outside the window, another element or null is found there and the answer is
  // false.
  const isInView = (element: Element) => {
    const {left, right, top, bottom} = element.getBoundingClientRect();
    return [top + 1, bottom - 1].every(y => element.contains(document.elementFromPoint((left + right) / 2, y)));
  };
  const sums = [...document.querySelectorAll('[aria-label^="Tổng thu"], [aria-label^="Phế"], [aria-label^="Thực"]')];
  const rides = [...document.querySelectorAll('[aria-label="Xoá cuốc khỏi lịch sử"]')].map(button => {
    // The ride is two levels above its delete button, so a change in that nesting has to be
    // followed here.
    const ride = button.parentElement?.parentElement as Element;
    return {isWhole: isInView(button) && isInView(ride), hasHead: isInView(ride.firstElementChild as Element)};
  });
  // Only bare figures like "350k" are taken, and the first three of them are left out before the
  // right edges are compared.
  const fares = texts.filter(({textContent}) => /^\d+k$/.test(textContent ?? '')).slice(3);
  return {
    largest: largest?.textContent,
    figures: sums.length === 3 && sums.every(isInView),
    rides,
    edges: fares.map(fare => Math.round(fare.getBoundingClientRect().right)),
  };
}

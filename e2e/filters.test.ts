/*
 * Walks through the route filters as a driver does: making, testing, restoring and deleting them,
 * and seeing which offers they let through. The first five tests call start, which puts a state
 * into localStorage before the app loads, and then work with the gestures from hands. The last two
 * open a sample page instead and have findFaults look at one sheet after another. The fixed waits
 * matter, since a sheet or question that has just appeared takes no taps yet.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import type {AppState} from '../src/store/app-state';
import {findFaults} from './find-faults';
import {isInView, phone, steer} from './phone';

const openPage = phone();
const GROUP = groups[0] ?? {id: '', name: ''};
const LAN = people[0]?.id ?? '';
const airport = buildVisualRouteFilter({id: 'airport', originId: 'noi_bai', destId: 'ha_noi', minPriceVnd: 300_000});

/** A driver who watches one group. */
async function start(state: Partial<AppState> = {}) {
  const page = await openPage('peer/zalo/chat'); // Where no app writes down what it knew before.
  await page.clock.install();
  await steer(page, 'reset');
  // Spread last, so a test replaces whole top-level entries: passing its own driverProfile would
  // drop onboardingCompleted.
  const stored = {selectedZaloGroupIds: [GROUP.id], driverProfile: {onboardingCompleted: true}, ...state};
  // Written while the peer page is open, which has the same origin and so the same storage; the
  // app reads it when it loads on the next line.
  await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(stored));
  await page.goto(new URL('/', page.url()).href);
  return {page, ...hands(page)};
}

function hands(page: Page) {
  /** The ground beside a sheet has the name of its closing button, and stands before it. */
  const button = (name: string | RegExp) => page.getByRole('button', {name, exact: true});
  return {
    // Give a closing button's name as a string. A RegExp turned into a string begins with a slash,
    // so it fails the test for "Đóng" and gets the first match, which is the ground and not the
    // button.
    press: (name: string | RegExp) => (/^Đóng/.test(String(name)) ? button(name).last() : button(name).first()).tap(),
    openTab: (name: string) => page.getByRole('tab', {name}).tap(),
    field: (name: string) => page.getByRole('textbox', {name, exact: true}),
    post: (text: string) => steer(page, 'post', {to: GROUP.id, from: LAN, text}),
    /** A question is answered only once it can have been read. */
    async answer(title: string, label: string) {
      const question = page.getByRole('dialog', {name: title});
      await question.waitFor();
      await page.waitForTimeout(600);
      await question.getByRole('button', {name: label, exact: true}).tap();
      // Gone before the next step, so that a second question with the same title cannot be
      // mistaken for this one.
      await question.waitFor({state: 'detached'});
    },
    /** As the button of the floating display does. */
    openRides: () => page.evaluate(() => dispatchEvent(new CustomEvent('hud', {detail: {event: 'onHudOpenApp'}}))),
  };
}

const FROM = 'Điểm đón';
const TO = 'Điểm đến (trống = mọi nơi)';
/** The places below the field have come to rest by the last letter. */
const AS_A_PERSON = {delay: 150};

test('the first route: two half words, and the next offer is a card', async () => {
  const {page, press, openTab, field, post} = await start();
  await openTab('Bộ lọc');
  // The number in the tab's name also proves that no filter exists yet.
  await openTab('Thủ công (0)');
  await press('+ Tạo bộ lọc tuyến mới');
  await field(FROM).pressSequentially('noi b', AS_A_PERSON);
  await press('Sân bay Nội Bài');
  await field(TO).pressSequentially('ha no', AS_A_PERSON);
  await press('Hà Nội');
  await press('Lưu tuyến');
  await page.getByRole('switch', {name: 'Tắt bộ lọc Sân bay Nội Bài → Hà Nội', checked: true}).waitFor();

  // Neither place is written as in the filter: SBNB is short for Sân bay Nội Bài, and Cầu Giấy is
  // a part of Hà Nội. Equal words alone would not bring this offer through.
  await post('SBNB về Cầu Giấy 350k đón 8h30');
  await openTab('Canh cuốc');
  await page.getByText('SBNB về Cầu Giấy 350k đón 8h30').waitFor();
});

test('the driver sees why a message is refused, and mends it on the spot', async () => {
  const {page, press, openTab, field} = await start({filters: [airport]});
  // Needed twice, because editing the route below leads away from the tester.
  const openTester = async () => {
    await press('Cài đặt lọc chung');
    await press(/^Kiểm tra tin mẫu/);
  };
  await openTab('Bộ lọc');
  await openTester();
  const group = page.getByRole('radio', {name: GROUP.name});
  // A locator is looked up anew at each use, so the same constant finds this radio again after the
  // tester has been closed and reopened.
  await group.tap();
  const row = page.getByRole('button', {name: /^Sân bay Nội Bài → Hà Nội/});
  await row.getByText('Giá thấp hơn mức tối thiểu của tuyến').waitFor();
  await press('Cuốc ngược chiều');
  await row.getByText('Ngược chiều với tuyến đã chọn').waitFor();
  // Back to the sample in the right direction, which leaves the price as the one reason for
  // refusal.
  await press('Cuốc chuẩn NB→HN');

  await row.tap();
  // The airport filter began with a minimum of 300,000, which the sample did not reach. The lower
  // one turns the refusal into a match.
  await field('Giá tối thiểu').fill('250');
  await press('Lưu tuyến');
  await openTester();
  await page.getByText('✓ Khớp tuyến: Sân bay Nội Bài → Hà Nội').waitFor();
  // The group and the message chosen for the tester must survive the detour through the editor.
  expect(await group.getAttribute('aria-checked')).toBe('true');
  expect(await field('Tin nhắn cần kiểm tra').inputValue()).toMatch(/^Cần xe 4 chỗ sân bay Nội Bài/);
});

test('what is half written outlives the tab and the app, and is dropped only when the driver says so', async () => {
  const {page, press, openTab, field, openRides} = await start();
  await openTab('Bộ lọc');
  await openTab('Thủ công (0)');
  await press('+ Tạo bộ lọc tuyến mới');
  // The commas divide this into three: two finished places, which become entries of their own, and
  // "Hà Đ", which stays in the field as unfinished text.
  await field(FROM).fill('Times City, Cầu Giấy, Hà Đ');
  await field('Giá tối thiểu').fill('280');
  await openRides();
  await page.getByRole('tab', {name: 'Canh cuốc', selected: true}).waitFor();
  // Leaves the app a moment to store the draft before its page is closed.
  await page.waitForTimeout(500);

  // A page of the same context shares its localStorage, as the app does when it is started again.
  const next = await page.context().newPage();
  // Closes without running any beforeunload handler, so the draft cannot depend on a last chance
  // to save.
  await page.close({runBeforeUnload: false});
  await next.goto(new URL('/', page.url()).href);
  // The gestures are bound to one page; those from start still point at the closed one.
  const again = hands(next);
  await again.openTab('Bộ lọc');
  for (const place of ['Times City', 'Cầu Giấy'])
    await next.getByRole('button', {name: `Xoá điểm đón ${place}`}).waitFor();
  expect(await again.field(FROM).inputValue()).toBe('Hà Đ');
  expect(await again.field('Giá tối thiểu').inputValue()).toBe('280');
  await next.waitForTimeout(600); // Until the sheet takes taps.
  // Cancelling asks first. The first answer must leave the draft as it was, the second must close
  // the editor.
  await again.press('Huỷ');
  await again.answer('Bỏ các thay đổi chưa lưu?', 'Tiếp tục sửa');
  expect(await again.field(FROM).inputValue()).toBe('Hà Đ');
  await again.press('Huỷ');
  await again.answer('Bỏ các thay đổi chưa lưu?', 'Bỏ thay đổi');
  await again.field(FROM).waitFor({state: 'detached'});
});

test('a message becomes a filter, which takes the same words the next time', async () => {
  const {page, press, openTab, post} = await start();
  const OFFER = 'Sài Gòn đi Vũng Tàu 900k';
  // Sent before any filter exists, so it can only be found among the messages, not yet as a ride.
  await post(OFFER);
  await openTab('Tin nhắn');
  await page.getByText(GROUP.name).first().tap();
  await page.getByText(OFFER).last().click({delay: 700}); // A long press.
  await press('Tạo bộ lọc từ tin này');
  await press('Lưu tuyến');
  await openTab('Thủ công (1)');
  await page.getByRole('switch', {name: 'Tắt bộ lọc TP. Hồ Chí Minh → Vũng Tàu', checked: true}).waitFor();

  // The page's clock started at the real time, so 61 seconds past the present is also ahead of the
  // first post.
  await page.clock.setSystemTime(Date.now() + 61_000); // Before that it would be the same message once more.
  await post(OFFER);
  await openTab('Canh cuốc');
  await page.getByText(OFFER).waitFor();
});

test('a cluster that a filter needs is deleted with care', async () => {
  // The cluster is the filter's only origin, and auto-accept is on: deleting the cluster takes
  // away half of the route.
  const {page, press, openTab, answer} = await start({
    filters: [{...airport, name: 'Quê → Nội Bài', originIds: [], originClusterIds: ['home'], autoAccept: true}],
    locationClusters: [{id: 'home', name: 'Quê', terms: ['Vũ Thư', 'Kiến Xương']}],
  });
  await openTab('Bộ lọc');
  await openTab('Thủ công (1)');
  await press('Chỉnh sửa bộ lọc Quê → Nội Bài');
  await press(/^Cụm \(1\)/);
  await press('Xoá cụm Quê');
  await page.getByText(/đang được dùng trong 1 bộ lọc \(Quê → Nội Bài\)/).waitFor();
  await answer('Xoá cụm đang được dùng?', 'Xoá cụm');
  await press('Xong');
  // A route that has lost its origin must no longer accept rides by itself, while its destination
  // stays.
  await page.getByRole('switch', {name: 'Tự động nhận', checked: false}).waitFor();
  await page.getByRole('button', {name: 'Xoá điểm đến Hà Nội'}).waitFor();
});

/**
 * The parameters are appended to a query and so begin with "&". The light theme in the address is
 * what makes findFaults look at the dark one as well.
 */
async function openSample(parameters: string) {
  const page = await openPage(`?filters&theme=light${parameters}`);
  return {page, ...hands(page)};
}

test('every sheet of the filters can be read and pressed in both themes', async () => {
  const {page, press, openTab} = await openSample('&show=saved');
  const look = async (name: string) => {
    await page.getByRole('dialog', {name}).waitFor();
    await page.waitForTimeout(600); // Until it has risen and takes taps.
    // The sheet's name is given as the message, to tell which of the many looks has failed.
    expect(await findFaults(page), name).toEqual([]);
  };
  await look('Chỉnh sửa tuyến');
  await press(/^Cụm \(1\)/);
  await look('Chọn cụm · Điểm đón');
  await press('+ Tạo cụm mới của bạn');
  await look('Chọn cụm · Điểm đón');
  // Pressed twice: once to leave the new cluster, once to leave the list it was opened from.
  await press('Đóng kho cụm địa điểm');
  await press('Đóng kho cụm địa điểm');
  await look('Chỉnh sửa tuyến');
  await press('Chọn nhóm Zalo áp dụng');
  await look('Chọn nhóm áp dụng');
  await press(/^Xong/);
  await look('Chỉnh sửa tuyến');
  // The editor must come back scrolled to the button that was pressed, not to its top. findFaults
  // ends in the page's own window size, so its resizing does not spoil this.
  expect(await isInView(page.getByRole('button', {name: 'Chọn nhóm Zalo áp dụng'}))).toBe(true); // Where he was.
  await press('Đóng trình sửa bộ lọc');

  await openTab('Thủ công (50)');
  // No dialog opens here for look to wait for, so the first row of the list tells that it is
  // drawn.
  await page
    .getByRole('button', {name: /^Chỉnh sửa bộ lọc/})
    .first()
    .waitFor();
  expect(await findFaults(page)).toEqual([]);
  await press('Cài đặt lọc chung');
  await look('Cài đặt lọc chung');
  await press(/^Kiểm tra tin mẫu/);
  await look('Kiểm tra tin mẫu');
  await press('Chọn nhóm Zalo gửi tin để kiểm tra');
  await look('Chọn nhóm kiểm tra');
  // A group that is not being watched can still be chosen, but the tester has to say so.
  await page.getByRole('checkbox', {name: 'An Phú', exact: true}).tap();
  await page.getByText('Nhóm “An Phú” đang tắt theo dõi.').waitFor();
  await look('Kiểm tra tin mẫu');
});

test('so can what a new driver sees', async () => {
  const {page, press, openTab, field} = await openSample('&show=none&deny=location');
  await page.getByText('Chưa cấp quyền Vị trí (GPS)').waitFor();
  expect(await findFaults(page)).toEqual([]);
  await openTab('Thủ công (0)');
  await press('+ Tạo bộ lọc tuyến mới');
  await page.waitForTimeout(600);
  // Asking for auto-accept while the route is still empty must raise an alert.
  await page.getByRole('switch', {name: 'Tự động nhận'}).tap();
  await page.getByRole('alert').first().waitFor();
  await field(FROM).pressSequentially('noi b', AS_A_PERSON);
  await page.waitForTimeout(600);
  await press(/^Tuỳ chọn thêm/);
  // Unfolded before the look, because findFaults measures only what is in the page at that moment.
  await press('+ Thêm khung giờ');
  expect(await findFaults(page)).toEqual([]);
});

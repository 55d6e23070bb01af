/*
 * Sends a car along a simulated road and checks which rides the app picks for a driver bound from
 * Hà Nội to Hải Phòng. openDrive resets the peers, stores a running corridor, stops the page's
 * clock and loads the app with the scene in its address. After that drive lets time pass, tap and
 * close add the moments a sheet needs, and meet changes the conditions under way. Rides come in
 * through post and show up as cards, as kilometres in the bar or as answers in the group. The last
 * test opens the corridor sheet by itself and looks at its layout.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import {findRoutes} from '../peers/server/roads';
import {buildRouteCorridor} from '../src/core/geo/build-route-corridor';
import {findFaults} from './find-faults';
import {DRIVERS, isInView, phone, steer} from './phone';

const open = phone();
const GROUP = groups[0]?.id ?? '';
const [LAN = '', TUAN] = people.map(({id}) => id);
/**
 * 01:00 UTC is 08:00 in Vietnam, so the page's clock agrees with the at=08:00 in the address.
 */
const START = Date.UTC(2026, 2, 2, 1);
const STATE = 'quillbern.app_state.v1';

const ends = {origin: {lat: 21.029, lng: 105.854}, dest: {lat: 20.845, lng: 106.688}};
const names = {originName: 'Hà Nội', destName: 'Hải Phòng'};
/**
 * Of the roads found between the two ends only the first is kept, with its own length and duration
 * in place of computed ones.
 */
const [road] = findRoutes(ends.origin, ends.dest).map(({points, km, minutes, via}) =>
  buildRouteCorridor({
    ...ends,
    ...names,
    polyline: points,
    totalKmOverride: km,
    estimatedDurationMin: minutes,
    viaSummary: via,
  }),
);

/** On the road from Hà Nội to Hải Phòng, 104 km long; Hải Dương lies at km 57. Time passes only when the test lets it. */
async function openDrive(scene: string, rules: object | null = {}) {
  const page = await open('peer/zalo/chat'); // Where no app runs yet.
  await steer(page, 'reset');
  await steer(page, 'server/reset');
  // With null for rules no corridor is stored at all, and the driver has yet to set one up. An
  // object adds its settings to the ready-made road.
  const state = {
    liveCorridor: rules && {corridor: road, ...rules},
    selectedZaloGroupIds: [GROUP],
    driverProfile: {onboardingCompleted: true},
    uiSettings: {cardExpireMinutes: 0, autoAcceptDelayMs: 0},
  };
  await page.evaluate(([key = '', text = '']) => localStorage.setItem(key, text), [STATE, JSON.stringify(state)]);
  // The clock has to be in place before the app loads, so that the app's timers hang on it. It is
  // stopped a second later than it began, as it can only be moved forward.
  await page.clock.install({time: START});
  await page.clock.pauseAt(START + 1000);
  await page.goto(new URL(`/?drive=quoc-lo-5&at=08:00${scene}`, page.url()).href);
  await page.getByRole('heading', {name: 'Pelmor'}).waitFor();
  await drive(page, 5);

  const post = async (text: string, from = LAN) => {
    await steer(page, 'post', {to: GROUP, from, text});
    // The clock stands still, so the app gets these two seconds to take the message in; otherwise
    // its timers would not run.
    await drive(page, 2);
  };
  const openGroup = async () => {
    const group = await page.context().newPage();
    await group.goto(new URL(`/peer/zalo/chat?group=${GROUP}`, page.url()).href);
    return group.locator('#messages > li');
  };
  return {page, post, openGroup};
}

async function drive(page: Page, seconds: number) {
  // Time passes in steps of 5 seconds at most: 12 seconds become 5, 5 and 2.
  for (let passed = 0; passed < seconds; passed += 5) await page.clock.runFor(1000 * Math.min(5, seconds - passed));
}

/** What the phone meets from now on. */
async function meet(page: Page, scene: string) {
  // Changes the address without a reload and tells the page by an event. The whole query is
  // replaced, so a condition that is not named again, such as a refused location, is over.
  await page.evaluate(address => {
    history.replaceState(null, '', address);
    dispatchEvent(new Event('scene'));
  }, `?drive=quoc-lo-5${scene}`);
  await drive(page, 5);
}

async function tap(page: Page, name: string | RegExp, role: 'button' | 'radio' | 'tab' = 'button') {
  await page.getByRole(role, {name}).first().click();
  // Timers started by the tap fire only because time is moved on here.
  await page.clock.runFor(700);
}
async function close(page: Page) {
  await page.keyboard.press('Escape');
  await page.clock.runFor(700);
}
const sheetOf = (page: Page) => page.getByRole('dialog', {name: 'Bắt cuốc theo tuyến đang chạy'});
/**
 * Reads 45.3 out of 'Đã đi 45.3'. If no number follows the words the result is NaN, and the
 * comparisons in the tests fail.
 */
const kmDriven = async (page: Page) => Number(/Đã đi ([\d.]+)/.exec(await page.getByText(/Đã đi/).innerText())?.[1]);

test('a customer ahead becomes a card, one behind the car none, and the bar counts the kilometres', async () => {
  const {page, post} = await openDrive('&km=45');
  await post('Hải Dương về Hải Phòng 517k 9h');
  // From km 45 to Hải Dương at km 57 it is about 12 km, and the pattern takes anything from 10 to
  // just under 20.
  await page.getByText(/Đón: .*Hải Dương.* Trước mặt 1\d(\.\d)? km/).waitFor();
  await tap(page, 'Nhận chuyến');
  const before = await kmDriven(page);
  expect(before).toBeGreaterThan(44);

  await drive(page, 20 * 60);
  // More than 15 km beyond a start above 44 puts the car past km 59, and so past Hải Dương.
  expect(await kmDriven(page)).toBeGreaterThan(before + 15);
  await post('Hải Dương đi Hải Phòng 461k', TUAN); // From Lan it would be the new fare of her ride.
  await post('Kim Thành đi Hải Phòng 473k 14h, 2 khách 2 vali');
  // This ride was posted last. Once its card is there, the one before it has had its turn, and its
  // absence means something.
  await page.getByText('473k', {exact: true}).first().waitFor();
  expect(await page.getByText('461k', {exact: true}).count()).toBe(0);

  await page.setViewportSize({width: 360, height: 760}); // Below his road, his customer and the way back.
  await page.getByText(/^Bật canh chiều về/).waitFor();
  expect(await isInView(page.getByRole('button', {name: 'Nhận chuyến', exact: true}))).toBe(true);
});

test('a driver who sets out names only where he goes', async () => {
  const {page} = await openDrive('&km=5', null);
  await tap(page, 'Bộ lọc', 'tab');
  await tap(page, 'Thông minh (GPS)', 'tab');
  await tap(page, 'Thiết lập tuyến thông minh');
  await drive(page, 2);
  expect(await page.getByLabel('Điểm xuất phát (A)').inputValue()).toBe('Vị trí hiện tại (GPS)');
  // Typed without Vietnamese marks, it still has to be recognised as Hải Phòng.
  await page.getByLabel('Điểm đến cuối (E)').fill('hai phong');
  // The second click must not fall through to what lies under the closing sheet; the last line
  // checks that the filter tab is still chosen.
  await page.getByRole('button', {name: 'Bắt đầu chạy tuyến'}).dblclick();
  await drive(page, 2);
  await page.getByRole('heading', {name: 'Vị trí hiện tại → Hải Phòng'}).waitFor();
  await page.getByRole('tab', {name: 'Bộ lọc', selected: true}).waitFor();
});

test('the driver stays on the road that he chose when he changes how far he leaves it', async () => {
  const {page} = await openDrive('&km=5');
  const update = async () => {
    await tap(page, 'Cập nhật tuyến');
    await sheetOf(page).waitFor({state: 'detached'});
    // The first road is 104 km long and the second 120, so this length shows which one is being
    // driven.
    await page.getByText(/\/120 km/).waitFor();
  };
  await tap(page, 'Sửa');
  await tap(page, /^Tuyến 2 · 120 km \(~1h50p\)/, 'radio');
  await update();
  await drive(page, 10); // The toast is gone.
  await tap(page, 'Sửa');
  await tap(page, '≤ 10 km', 'radio');
  // The sheet has been opened afresh and the detour changed, and the second road must still be the
  // marked one.
  await page.getByRole('radio', {name: /^Tuyến 2/, checked: true}).waitFor();
  await update();
  await page.getByText(/Lệch ≤ 10 km/).waitFor();
});

test('in a dead zone the phone remembers the road, and draws a line where it knows none', async () => {
  const {page} = await openDrive('&km=5');
  const update = () => tap(page, 'Cập nhật tuyến');
  await tap(page, 'Sửa');
  // The roads must have been fetched while there is a network, or there would be nothing to
  // remember in the dead zone.
  await page.getByRole('radio', {name: /^Tuyến 1/}).waitFor();
  await update();

  await meet(page, '&offline');
  await tap(page, 'Sửa');
  await page.getByLabel('Giá tối thiểu').fill('250');
  // The price is typed in thousands: 250 stands for 250.000.
  await page.getByText('= 250.000 vnđ', {exact: true}).waitFor();
  await update();
  await page.getByText(/từ bộ nhớ máy \(0 ms\) · 104 km · Theo QL\.5/).waitFor();

  await tap(page, 'Sửa');
  await page.getByLabel('Điểm đến cuối (E)').fill('nam dinh');
  await tap(page, /^Nam Định$/);
  await update();
  // The way to Nam Định was not fetched before, so the app has to make do without the network and
  // says so in the name of the road.
  await page.getByText(/Hà Nội → Nam Định \(ngoại tuyến/).waitFor();
});

test('a name that only drivers know lies on the road until he deletes it', async () => {
  const {page, post} = await openDrive('&km=70');
  await tap(page, 'Sửa');
  await tap(page, /^Điểm dân gian/);
  await page.getByLabel('Tên điểm').fill('Ngã 3 Ông Tượng');
  // No place goes by this text. The app must ask for one nearby and pin nothing, which the count
  // of 0 confirms.
  await page.getByLabel('Gắn tọa độ cho điểm').fill('qwrtzp');
  await tap(page, /Ghim điểm/);
  await page
    .getByRole('alert')
    .getByText(/chọn xã\/huyện gần điểm này/)
    .waitFor();
  await page.getByText('bạn (0)').waitFor();
  await tap(page, 'Lấy GPS hiện tại');
  await tap(page, /Ghim điểm/);
  await page.getByText('bạn (1)').waitFor();
  await close(page);
  await post('Ngã 3 Ông Tượng đi Hải Phòng 307k');
  await page.getByText(/Đón: Ngã 3 Ông Tượng/).waitFor();

  await tap(page, 'Sửa');
  await tap(page, 'Xoá điểm Ngã 3 Ông Tượng');
  // The corridor is stopped and set up again, so the deleted name is tested against a newly built
  // road and not just the running one.
  await tap(page, 'Dừng tuyến');
  await drive(page, 10); // The toast is gone.
  await tap(page, 'Bộ lọc', 'tab');
  await tap(page, 'Thông minh (GPS)', 'tab');
  await tap(page, 'Thiết lập tuyến thông minh');
  await tap(page, 'Bắt đầu chạy tuyến');
  await tap(page, 'Canh cuốc', 'tab');
  await page.getByText('Đang chạy: Hà Nội → Hải Phòng').waitFor();
  await post('Ngã 3 Ông Tượng đi Hải Phòng 319k', TUAN); // From Lan it would be the new fare of her ride.
  await post('Kim Thành đi Hải Phòng 473k');
  await page.getByText('473k', {exact: true}).first().waitFor();
  expect(await page.getByText('319k', {exact: true}).count()).toBe(0);
});

test('the bar says what the phone lacks, an open sheet keeps what was typed, and the car is followed again', async () => {
  const {page} = await openDrive('&km=5');
  await tap(page, 'Sửa');
  await page.getByLabel('Điểm đến cuối (E)').fill('Quảng Ninh');
  await meet(page, '&deny=location');
  await page.getByText('Cần cấp quyền Vị trí').waitFor();
  await tap(page, 'Cập nhật tuyến');
  await page.getByRole('dialog', {name: 'Cần quyền Vị trí cho Bộ lọc thông minh'}).waitFor();
  await close(page);
  // The question about the location opened on top of the sheet, and closing it must not cost the
  // driver what he had typed.
  expect(await page.getByLabel('Điểm đến cuối (E)').inputValue()).toBe('Quảng Ninh');
  await close(page);
  await tap(page, 'Cấp quyền');
  await page.getByRole('dialog', {name: 'Cần quyền Vị trí cho Bộ lọc thông minh'}).waitFor();
  await close(page);

  await meet(page, '&gps=off');
  await page.getByText('Điện thoại đang tắt GPS').waitFor();
  await tap(page, 'Bật GPS');
  await drive(page, 10);
  const before = await kmDriven(page);
  await drive(page, 300);
  // Five minutes on, the bar must count again, which proves that the position is really being
  // followed and not merely shown.
  expect(await kmDriven(page)).toBeGreaterThan(before + 2);

  await tap(page, 'Bản đồ', 'tab');
  await tap(page, 'Dừng định vị');
  await page.getByText(/tuyến đang chạy không còn tự lọc và nhận cuốc/).waitFor();
  await tap(page, 'Canh cuốc', 'tab');
  await page.getByText(/Định vị đang dừng/).waitFor();
  await tap(page, 'Bật GPS');
  await page.getByText(/Đã đi/).waitFor();
});

test('after a restart behind Hải Dương the app accepts nobody from before it', async () => {
  const {page, post, openGroup} = await openDrive('&km=70&gps=stale', {autoAccept: true});
  // Nothing is answered that comes out of the history, as after a leap in time.
  await page.clock.resume();
  await post('Hải Dương về Hải Phòng 517k');
  await page.getByText('517k', {exact: true}).waitFor();
  await meet(page, '');
  await post('Hải Dương đi Hải Phòng 461k');
  await post('Kim Thành đi Hải Phòng 473k');
  const group = await openGroup();
  await expect.poll(() => group.last().innerText()).toMatch(/473k\n@Lan Điều Xe ok/);
  // Three rides were posted while accepting was automatic, and exactly one may be answered: the
  // one from Kim Thành, which still lies ahead.
  expect(await group.filter({hasText: /@Lan Điều Xe ok/}).count()).toBe(1);
});

test.each(DRIVERS)('the road can be chosen and stopped in the $theme theme', async ({theme, viewport}) => {
  const page = await open(`?corridor&theme=${theme}&show=running,places`, viewport);
  const check = async () => {
    expect(await findFaults(page)).toEqual([]);
    // Both buttons must stay within reach whatever else the sheet shows.
    for (const name of ['Dừng tuyến', 'Cập nhật tuyến'])
      expect(await isInView(page.getByRole('button', {name}))).toBe(true);
  };
  await page.getByRole('radio', {name: /^Tuyến 2/, checked: true}).waitFor();
  await check();
  await page.getByRole('button', {name: /^Điểm dân gian/}).click();
  await page.waitForTimeout(600); // What comes sooner at the same spot is the second tap of a double tap.
  // Pressed with nothing filled in, this brings up the alert, and the layout is checked once more
  // with the alert in it.
  await page.getByRole('button', {name: /Ghim điểm/}).click();
  await page.getByRole('alert').waitFor();
  await check();
  const {width, height} = viewport;
  // An upright screen loses 320 pixels and one on its side 190: 915 would shrink to 595, and 412
  // to 222.
  await page.setViewportSize({width, height: height - (width < height ? 320 : 190)}); // Above the keyboard.
  await check();
});

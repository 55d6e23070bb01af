/*
 * Drives a simulated car along one road and checks what the driver hears, sees and can press.
 * openDrive resets the peers, stops the page's clock and loads the drive; from then on time passes
 * in the app just as far as tap, drive or a direct runFor lets it. What was spoken comes from the
 * phone's events, which a script planted before loading keeps on the page. In the wide window the
 * phone sits in an iframe, so its controls are sought through phoneOf, while the floating display
 * and the switches for lost signals are sought on the page around it.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import type {NearbyRoadgraphZone} from '../src/core/geo/nearby-zones';
import type {PhoneState} from '../web/panel-state';
import {DESK, PHONE, phone, steer} from './phone';

const open = phone();
const [GROUP, DRIVER] = [groups[0]?.id, people[0]?.id];
/**
 * Months count from 0, so the first 2 means March. 01:00 UTC is 08:00 in Vietnam, the hour that
 * the drive's address asks for.
 */
const START = Date.UTC(2026, 2, 2, 1);

/** Time stands still but for what the test lets pass: every second of the road is driven, however busy the machine. */
async function openDrive(scene = '', viewport = PHONE) {
  const page = await open('peer/zalo/chat', viewport); // Where no app runs yet.
  await steer(page, 'reset');
  // Runs in each new document ahead of the page's own scripts, so no early event is missed, and it
  // still works after restart. Each event replaces the one before.
  await page.addInitScript(() => {
    addEventListener('phone', ({detail}) => Object.assign(globalThis, {heard: detail}));
  });
  // Installed before the app loads, so that its timers are made on this clock. After pauseAt they
  // fire just when runFor passes their time.
  await page.clock.install({time: START});
  await page.clock.pauseAt(START + 1000);
  await restart(page, scene);
  return page;
}

/**
 * Loads the app anew on the same page. The planted script and the stopped clock stay, and the
 * scene, such as &gps=off, is added to the address.
 */
async function restart(page: Page, scene = '') {
  await page.goto(new URL(`/?drive=noi-bai&at=08:00${scene}`, page.url()).href);
  await phoneOf(page).getByRole('tab', {name: 'Bản đồ'}).click();
  await page.clock.runFor(600);
}

/** The phone fills a narrow window. */
const phoneOf = (page: Page) => (page.viewportSize()?.width === DESK.width ? page.frameLocator('iframe') : page);
const press = (page: Page, name: string | RegExp) => phoneOf(page).getByRole('button', {name}).first().click();
/** What has just come under the thumb takes no tap. */
async function tap(page: Page, name: string | RegExp) {
  await press(page, name);
  await page.clock.runFor(600);
}

/**
 * Read from the outer page even when the phone is in an iframe. Until the first event there is
 * nothing to read, and listSpoken would throw.
 */
const readPhone = (page: Page) =>
  page.evaluate(() => (globalThis as unknown as {heard: PhoneState}).heard) as Promise<PhoneState>;
/**
 * Turned round to give the order in which the drive expects its zones.
 */
const listSpoken = async (page: Page) => (await readPhone(page)).spoken.map(({text}) => text).reverse();

/** Until the driver has heard something, or for so many seconds of his road. */
async function drive(page: Page, until: RegExp | number) {
  const seconds = typeof until === 'number' ? until : 900;
  for (let passed = 0; passed < seconds; passed += 5) {
    await page.clock.runFor(5000);
    if (typeof until !== 'number' && (await listSpoken(page)).some(text => until.test(text))) return;
  }
  if (typeof until !== 'number') throw new Error(`Never heard ${until}, but ${await listSpoken(page)}`);
}

test('on his way to the airport the driver hears each camera twice, and that he is too fast', async () => {
  const page = await openDrive();
  const sign = (kmh: number) => page.getByRole('img', {name: `Giới hạn ${kmh} km/h`});
  await tap(page, 'Bật định vị');
  await drive(page, /vượt tốc độ giới hạn 50 .* đang chạy 58/);
  await sign(50).waitFor();
  const speed = page.getByText('58', {exact: true});
  expect(await speed.evaluate(text => getComputedStyle(text).color)).toBe('rgb(255, 255, 255)');
  await drive(page, /Hết khu đông dân cư/);
  await drive(page, /đến khu vực trường học/);
  await sign(80).waitFor();

  const spoken = await listSpoken(page);
  // exec gives the first match in a text, so a message counts once even if it names two of these
  // words. Messages with none, such as the one about speed, give null and drop out.
  const ofZones = spoken.flatMap(text => /camera|khu đông dân cư|ùn tắc|trường học/.exec(text) ?? []);
  expect(ofZones).toEqual([
    ...['camera', 'camera', 'khu đông dân cư', 'khu đông dân cư', 'ùn tắc'],
    ...['trường học', 'trường học'],
  ]);
});

test('a driver who allows himself 10 km/h more is not told of 8', async () => {
  const page = await openDrive();
  await tap(page, 'Mở chi tiết bản đồ');
  await tap(page, 'Cài đặt cảnh báo');
  await page.getByRole('radio', {name: '+10 km/h'}).click();
  await tap(page, /^Đóng$/);
  await tap(page, 'Bật định vị');
  // Driven to the end of the built-up area, so that the stretch where 58 is too fast for 50 lies
  // behind him. 8 over is less than the 10 allowed.
  await drive(page, /Hết khu đông dân cư/);
  expect((await listSpoken(page)).join()).not.toMatch(/vượt/);
});

test('what one driver reports the next one sees, hears and confirms, until enough say that it is gone', async () => {
  const first = await openDrive();
  await steer(first, 'server/reset');
  await tap(first, 'Bật định vị');
  // The report is made 30 steps down the road. The second driver starts from the beginning and so
  // still has it ahead.
  await drive(first, 150);
  await tap(first, 'Báo điểm cảnh báo');
  await tap(first, /Chốt CSGT/);
  await first.getByText('Đã gửi điểm cảnh báo cho anh em tài xế quanh đây!').waitFor();

  const second = await openDrive();
  await tap(second, 'Bật định vị');
  await drive(second, /chốt kiểm tra giao thông/);
  await tap(second, 'Mở chi tiết bản đồ');
  const row = second.getByRole('listitem').filter({hasText: 'chốt kiểm tra giao thông'}).first();
  await row.getByRole('button', {name: 'Vẫn còn (1)'}).click();
  await row.getByRole('button', {name: 'Vẫn còn (2)'}).waitFor();
  // The count must still be 2 after five more seconds in the app, not just right after the press.
  await second.clock.runFor(5000);
  await row.getByRole('button', {name: 'Vẫn còn (2)'}).waitFor();

  const around = new URL('/api/traffic/roadgraph?lat=21.05&lng=105.84', second.url()).href;
  const {zones}: {zones: NearbyRoadgraphZone[]} = await (await second.request.get(around)).json();
  const zone = zones.find(({kind, confirmedCount}) => kind === 'police_checkpoint' && confirmedCount === 2);
  // Two votes come from devices that exist in these requests alone. The first driver's own press
  // below is the third, and after it both phones have to drop the zone, although 2 had confirmed
  // it.
  for (const deviceId of ['third', 'fourth']) {
    const vote = new URL(`/api/traffic/zones/${zone?.id}/vote`, second.url()).href;
    await second.request.post(vote, {data: {vote: 'dismiss', deviceId}});
  }
  await first.clock.runFor(600);
  await tap(first, 'Mở chi tiết bản đồ');
  // It lies behind the driver by now.
  const own = first
    .getByRole('listitem')
    .filter({hasText: /chốt kiểm tra giao thông.*\dm/i})
    .first();
  await own.getByRole('button', {name: 'Đã hết'}).click();
  await first.getByText('✓ Đã báo hết cảnh báo').waitFor();
  for (const [page, gone] of [
    [first, own],
    [second, row],
  ] as const) {
    await drive(page, 25);
    // A locator is looked up anew at each use, so this counts the rows of now. A row for the
    // checkpoint that still shows a distance, such as 120m, would mean that the warning lives on.
    expect(await gone.filter({hasText: /\dm/}).count()).toBe(0);
  }
});

test('the display floats over the maps app with limit, warning and a ride that can be taken there', async () => {
  const page = await openDrive('', DESK);
  const display = page.getByRole('complementary', {name: 'Màn hình nổi'});
  // The first tap leads to the setting for showing things over other apps, and no display may
  // appear yet. The second tap brings it.
  await tap(page, 'Bật bảng tốc độ nổi');
  await page.getByText('Mở cài đặt hiển thị trên ứng dụng khác').waitFor();
  expect(await display.count()).toBe(0);
  await tap(page, 'Bật bảng tốc độ nổi');
  await drive(page, /camera/);
  await display.getByRole('img', {name: 'Giới hạn 50'}).waitFor();
  await display.getByText(/↑ \d+m • Võ Nguyên Giáp/).waitFor();

  await steer(page, 'post', {to: GROUP, from: DRIVER, text: 'Nội Bài về Hà Nội 300k 0912345678'});
  // Pressed on the display, which lies outside the phone's frame; the result is then looked for
  // inside the phone.
  await display.getByRole('button', {name: 'Nhận', exact: true}).click();
  await phoneOf(page)
    .getByRole('button', {name: /^Mở bản đồ Sân bay Nội Bài/})
    .waitFor();

  await display.getByRole('button', {name: 'Đóng màn hình nổi'}).click();
  await page.clock.runFor(600);
  // Positioning is stopped first, so that its stop button at the end proves that opening the maps
  // app has started it again, together with the display.
  await tap(page, 'Dừng định vị');
  await tap(page, 'Mở chi tiết bản đồ');
  await tap(page, 'Cài đặt cảnh báo');
  await phoneOf(page).getByRole('switch', {name: 'Tự bật bảng tốc độ nổi khi mở Google Maps'}).click();
  await tap(page, /^Đóng$/);
  await tap(page, 'Google Maps');
  await display.waitFor();
  await phoneOf(page).getByRole('button', {name: 'Dừng định vị'}).waitFor();
});

test('in a tunnel the app waits in silence, and without a network it warns by what the phone knows', async () => {
  const page = await openDrive('', DESK);
  await tap(page, 'Bật định vị');
  await drive(page, 60);
  const said = (await listSpoken(page)).length;
  await page.getByLabel('Mất GPS').check();
  await drive(page, 60);
  await phoneOf(page).getByText('Đang chờ tín hiệu định vị (hầm/mái che)').waitFor();
  expect(await listSpoken(page)).toHaveLength(said);

  // The network goes before the GPS comes back, so the app has no moment with both in which to
  // fetch the zones ahead.
  await page.getByLabel('Mất mạng').check();
  await page.getByLabel('Mất GPS').uncheck();
  await drive(page, /khu đông dân cư/);
  expect(await phoneOf(page).getByText('Đang chờ tín hiệu').count()).toBe(0);
});

test('as long as nobody knows where the car is, nothing is told, sent or opened', async () => {
  const page = await openDrive('&deny=location');
  await tap(page, 'Bật định vị');
  await page.getByText('Vui lòng cấp quyền vị trí để bật dẫn đường & cảnh báo tốc độ.').waitFor();

  await restart(page, '&gps=stale');
  await tap(page, 'Bật định vị');
  await drive(page, 60);
  await page.getByText('Đang định vị vị trí xe của bạn...').waitFor();
  await tap(page, 'Mở chi tiết bản đồ');
  await page.getByText('Quanh bạn (0)').waitFor();
  await tap(page, 'Google Maps');
  await page.getByText('Chưa có tín hiệu GPS hợp lệ để mở Google Maps.').waitFor();
  await tap(page, 'Báo điểm cảnh báo');
  await tap(page, /Tai nạn/);
  await page.getByRole('alert').getByText('Chưa có tín hiệu GPS hợp lệ, hãy bật định vị rồi báo lại.').waitFor();
  // The page was loaded anew for this scene, so the list covers the 60 seconds of stale positions
  // and the taps after them.
  expect(await listSpoken(page)).toEqual([]);

  await restart(page, '&gps=off');
  await tap(page, 'Bật định vị');
  await page.clock.runFor(1000);
  // The button behind the dialog has the same name, hence the search inside it. It turns on the
  // phone's GPS; the app's own positioning needs another tap afterwards.
  await page.getByRole('dialog', {name: 'Chưa bật định vị (GPS)'}).getByRole('button', {name: 'Bật định vị'}).click();
  await page.clock.runFor(600);
  await tap(page, 'Bật định vị');
  await drive(page, 5);
  await page.getByRole('img', {name: 'Bản đồ quanh xe'}).waitFor();
});

test('the second tap of a double tap stops nothing, and votes nothing away', async () => {
  const page = await openDrive();
  const button = (name: string | RegExp) => page.getByRole('button', {name}).first();
  /** The second one as soon as the first has brought something else there. */
  const doubleTap = async (name: string | RegExp, brought: string) => {
    // The place is kept from before the first tap, so the second hits whatever has come there. The
    // app's clock stands still between the two, however long the browser takes to show it; the 600
    // ms pass after both.
    const {x = 0, y = 0, width = 0, height = 0} = (await button(name).boundingBox()) ?? {};
    const place = [x + width / 2, y + height / 2] as const;
    await page.touchscreen.tap(...place);
    await page.getByText(brought).first().waitFor();
    await page.touchscreen.tap(...place);
    await page.clock.runFor(600);
  };
  await doubleTap('Bật định vị', 'Dừng định vị');
  await drive(page, 20);
  await tap(page, 'Báo điểm cảnh báo');
  await doubleTap(/Tai nạn/, 'Đã gửi điểm cảnh báo');
  await doubleTap('Mở chi tiết bản đồ', 'Đã hết');
  await button('Dừng định vị').waitFor();
  expect(await button('Đã hết').isEnabled()).toBe(true);
});

// Each row holds the words for the title and the fault that the server is told to play on the
// report's path.
test.each([
  ['refuses', {status: 503, body: {ok: false}}],
  ['answers nonsense', {body: '<html>'}],
  ['breaks off', {isCut: true}],
])('a server that %s is told of in Vietnamese, and the driver can press again at once', async (_, fault) => {
  const page = await openDrive();
  await tap(page, 'Bật định vị');
  await drive(page, 20);
  await steer(page, 'server/reset');
  await steer(page, 'server/fail', '/api/traffic/report', fault);
  await tap(page, 'Báo điểm cảnh báo');
  await tap(page, /Tai nạn/);
  await drive(page, 15); // The app does not wait for ever.
  expect(await page.getByRole('alert').first().innerText()).toMatch(/vui lòng|thử lại/);
  // Pressed without opening the dialog again: after a failure the choice has to be there still,
  // and ready.
  await tap(page, /Tai nạn/);
  // Either answer will do. A report whose reply broke off may have been kept, and then the second
  // press confirms it.
  await page.getByText(/Đã gửi điểm cảnh báo|Bạn đã xác nhận điểm cảnh báo/).waitFor();
});

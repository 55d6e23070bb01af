/*
 * Drives the real app in browser pages to test accounts and backups: registering, signing in on a
 * second phone, restoring, wiping and the form itself. Each phone is a page whose stored state is
 * written before the app loads; the phones of a test meet only through the server. Tests act
 * through what the driver sees, then check the state in localStorage or the backup on the server.
 * The first phone of a test resets the server, so it must be started before the others.
 */
import type {Locator, Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {faultsOnTheWay} from './find-faults';
import {DRIVERS, PHONE, phone, steer} from './phone';

const openPage = phone();
const NUMBER = '0912345678';
const PASSWORD = 'mat khau cua An';
const KEY = 'quillbern.app_state.v1';

const route = buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'});
const ride = (id: string, customer: string) => ({
  id,
  receivedAtMs: Date.now(),
  text: `Nội Bài về Cầu Giấy 350k ${customer}`,
  originName: 'Sân bay Nội Bài',
  destName: 'Cầu Giấy',
  priceVnd: 350_000,
  phoneNumbers: [customer],
  status: 'ACCEPTED',
  sentAcceptAtMs: Date.now(),
});
/**
 * A phone with something to lose: one filter, one blocked sender and one accepted ride. The tests
 * look for these after restoring or wiping.
 */
const used = {
  filters: [route],
  blockedSenders: [{blockedZaloId: '5530', displayName: 'Anh Ba', createdAtMs: 5}],
  rideHistory: [ride('taken', '0987654321')],
};

/** Each is another phone. The first one finds a server that knows nobody. */
async function start(state: object = {}, {isFirst = false, viewport = PHONE} = {}) {
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  // Later phones in a test skip this, or the account that the first one registered would be gone.
  if (isFirst) for (const peer of ['reset', 'server/reset']) await steer(page, peer);
  // The given state is spread last and may replace the driver profile as a whole. Without one,
  // onboarding counts as completed.
  await page.evaluate(([key, text]) => localStorage.setItem(key, text), [
    KEY,
    JSON.stringify({driverProfile: {onboardingCompleted: true}, ...state}),
  ] as const);
  // Only now does the app load, and it finds the state written above.
  await page.goto(new URL('/?session=none', page.url()).href);
  return page;
}

const store = (page: Page, state: object) =>
  page.evaluate(([key, text]) => localStorage.setItem(key, text), [KEY, JSON.stringify(state)] as const);

/**
 * Where several buttons match, the last in the document is taken; otherwise Playwright would
 * refuse to click. For a pattern, exact has no effect, hence the anchors in the patterns.
 */
const button = (where: Page | Locator, name: string | RegExp) => where.getByRole('button', {name, exact: true}).last();
const field = (page: Page, name: RegExp) => page.getByRole('textbox', {name});
/**
 * Takes the first match, since the same text may stand in several alerts. It fails by timeout if
 * none appears.
 */
const says = (page: Page, text: string | RegExp) => page.getByRole('alert').filter({hasText: text}).first().waitFor();

/**
 * The button is named differently with and without an account, so the pattern takes either.
 */
async function openAccount(page: Page) {
  await page.getByRole('tab', {name: 'Cài đặt', exact: true}).click();
  await button(page, /^(?:Đăng nhập tài khoản|Mở tài khoản và sao lưu)$/).click();
  const sheet = page.getByRole('dialog', {name: 'Tài khoản & Sao lưu'});
  await sheet.waitFor();
  await page.waitForTimeout(600); // It takes taps once it has stood for a moment.
  return sheet;
}

/**
 * The number is typed with spaces but must come out as NUMBER, with which signIn enters later. The
 * double click stands for an impatient driver. It returns only once the sheet shows a last backup,
 * so another phone can rely on there being one.
 */
async function register(page: Page) {
  const sheet = await openAccount(page);
  await button(sheet, /^Chưa có tài khoản/).click();
  await field(page, /^Số điện thoại/).fill('091 234 56 78');
  await field(page, /^Tên tài xế/).fill('Nguyễn Văn An');
  await field(page, /^Mật khẩu/).fill(PASSWORD);
  await button(sheet, 'Đăng ký tài khoản').dblclick();
  await says(page, '✓ Đã tạo tài khoản & đồng bộ dữ liệu.');
  await sheet.getByText(/^Sao lưu gần nhất: /).waitFor();
  return sheet;
}

/**
 * Sends the form with Enter and doesn't wait for the outcome, because some callers expect a
 * refusal.
 */
async function signIn(page: Page) {
  const sheet = await openAccount(page);
  await field(page, /^Số điện thoại/).fill(NUMBER);
  await field(page, /^Mật khẩu/).fill(PASSWORD);
  await page.keyboard.press('Enter');
  return sheet;
}

const backUp = async (page: Page, sheet: Locator) => {
  await button(sheet, /^Sao lưu ngay/).click();
  await says(page, '✓ Đã sao lưu toàn bộ');
};

async function answer(page: Page, title: string, label: string) {
  const question = page.getByRole('dialog', {name: title});
  await question.waitFor();
  // Like the sheet, the question gets a moment before it is tapped.
  await page.waitForTimeout(600);
  await button(question, label).click();
}

type Stored = Awaited<ReturnType<typeof stored>>;

/** Soon after each change it is on the phone's disk. */
async function stored(page: Page) {
  await page.waitForTimeout(500);
  const state = JSON.parse((await page.evaluate(key => localStorage.getItem(key), KEY)) ?? '{}');
  // Sorted, so that comparisons don't depend on the order in which the app keeps its lists. A
  // state without filters or rideHistory would throw here, so the app must have saved its own
  // state first.
  const ids = (list: {id: string}[]) => list.map(({id}) => id).sort();
  return {...state, filterIds: ids(state.filters), rideIds: ids(state.rideHistory)};
}

/** While the app is closed. */
async function changeStored(page: Page, change: (state: Stored) => object) {
  const state = await stored(page);
  // Leaves for a page without the app before writing, or the running app could save its old state
  // over the change. Going back makes it read the new one.
  await page.goto(new URL('/peer/zalo/chat', page.url()).href);
  await store(page, change(state));
  await page.goto(new URL('/?session=none', page.url()).href);
}

/** What the account keeps, as the signed-in phone sees it. */
async function readBackup(page: Page) {
  // Uses the page's own session, so the page must be signed in, and its session still valid.
  const {token} = (await stored(page)).cloudSession;
  const headers = {Authorization: `Bearer ${token}`};
  return (await page.request.get(new URL('/api/sync/settings', page.url()).href, {headers})).json();
}

// Runs in both directions: the second phone restores what the first uploaded, changes it and
// uploads it, then the first signs in again and takes the change over.
test('a new phone goes on where the old one was, and the old one where the new one was', async () => {
  const first = await start(used, {isFirst: true});
  const sheet = await register(first);

  const second = await start();
  const open = await signIn(second);
  await says(second, '✓ Đã khôi phục bản sao lưu từ tài khoản về máy.');
  await button(open, /^Khôi phục bản sao lưu/).waitFor();
  expect(await stored(second)).toMatchObject({
    filterIds: ['home'],
    rideIds: ['taken'],
    blockedSenders: used.blockedSenders,
  });
  // The second phone's sign-in has ended the first one's session. Its upload must be refused, and
  // the backup stays at version 1.
  await button(sheet, /^Sao lưu ngay/).click();
  await says(first, 'Tài khoản vừa đăng nhập trên thiết bị khác');
  expect(await readBackup(second)).toMatchObject({version: 1});

  await button(open, 'Đóng tài khoản và sao lưu').click();
  await button(second, 'Mở lịch sử và đối soát').click();
  await second.waitForTimeout(600);
  await button(second, 'Đánh dấu hoàn thành').click();
  await button(second, 'Bỏ đánh dấu hoàn thành').waitFor();
  await second.waitForTimeout(600);
  await button(second, /^Sửa giá cước/).click();
  // The fare is typed in thousands: 300 is stored as 300 000.
  await field(second, /^Giá cước/).fill('300');
  await button(second, 'Lưu đối soát').click();
  await second.keyboard.press('Escape');
  await backUp(second, await openAccount(second));

  // The first phone loses its session and gains a ride that no backup knows. Its copy of the other
  // ride still says accepted, at 350 000.
  await changeStored(first, state => ({
    ...state,
    cloudSession: null,
    rideHistory: [...state.rideHistory, ride('only here', '0911222333')],
  }));
  await signIn(first);
  await says(first, '✓ Đã khôi phục');
  const {rideHistory} = await stored(first);
  // Two rides, not three: the one known to both sides is merged by its id, and the one known only
  // here stays. The merged one carries the second phone's status and price.
  expect(rideHistory).toHaveLength(2);
  expect(rideHistory).toContainEqual(expect.objectContaining({id: 'taken', status: 'COMPLETED', priceVnd: 300_000}));
});

test('a tunnel at the wrong moment costs nothing: the empty phone never takes the place of the backup', async () => {
  const first = await start(used, {isFirst: true});
  await register(first);
  const second = await start();
  // Signing in still works, but the backup can be neither read nor written.
  await second.route('**/api/sync/settings', request => request.abort());
  const sheet = await signIn(second);
  await says(second, 'Không có kết nối mạng');
  await sheet.getByText('Chưa đọc được bản sao lưu trên tài khoản').waitFor();
  // A backup asked for by hand must fail too, as this phone is empty and hasn't seen what the
  // account holds.
  await button(sheet, /^Sao lưu ngay/).click();
  await sheet.getByRole('alert').filter({hasText: 'Không có kết nối mạng'}).first().waitFor();

  await second.waitForTimeout(500);
  // Starts the app anew without a network while the requests are still cut off. The phone has to
  // remain empty.
  await second.goto(new URL('/?session=none&offline', second.url()).href);
  await second.getByText(/^Không có kết nối Internet/).waitFor();
  expect((await stored(second)).filterIds).toEqual([]);
  await second.unroute('**/api/sync/settings');
  // With the network back, a plain start restores the backup without another sign-in.
  await second.goto(new URL('/?session=none', second.url()).href);
  await says(second, '✓ Đã khôi phục');
  expect((await stored(second)).filterIds).toEqual(['home']);
  // Still the version from registering: at no point did the empty phone upload its state.
  expect(await readBackup(second)).toMatchObject({version: 1});
});

test('a filter that was deleted by mistake comes back, and a backup that cannot be read changes nothing', async () => {
  const page = await start(used, {isFirst: true});
  let sheet = await register(page);
  await backUp(page, sheet);
  // The session stays in the state, so the phone is still signed in after losing its filter. The
  // added ride is newer than the backup.
  await changeStored(page, state => ({
    ...state,
    filters: [],
    rideHistory: [ride('since', '0911222333'), ...state.rideHistory],
  }));
  sheet = await openAccount(page);
  // Reads sheet when it is called, so it uses the one opened just above.
  const restore = async () => {
    await button(sheet, /^Khôi phục bản sao lưu/).click();
    await answer(page, 'Khôi phục bản sao lưu?', 'Khôi phục ngay');
  };
  await restore();
  await says(page, '✓ Đã khôi phục 1 tuyến và cài đặt thành công!');
  const after = await stored(page);
  // The filter is back and the ride made since the backup is still there: restoring adds to the
  // rides instead of replacing them.
  expect(after).toMatchObject({filterIds: ['home'], rideIds: ['since', 'taken']});

  // Makes the server answer with a settings format that the app doesn't read, though the answer
  // itself says ok.
  await steer(page, 'server/fail', '/api/sync/settings', {
    body: {ok: true, version: 2, settings: {schemaVersion: 2, filters: []}},
  });
  await restore();
  await sheet.getByRole('alert').filter({hasText: 'Mã sao lưu không đúng định dạng'}).first().waitFor();
  // No success message may stand beside the failure.
  expect(await sheet.getByText('✓').count()).toBe(0);
  // Only that it could not be read: no later upload takes its place.
  expect(await stored(page)).toEqual({...after, accountRead: 'unreadable', isBackupDue: false});
});

test('a phone that is sold knows nothing of its driver, nor does the server', async () => {
  const page = await start(used, {isFirst: true});
  const sheet = await register(page);
  await backUp(page, sheet);
  // Read before the wipe, as the token is among the things looked for afterwards.
  const {cloudSession} = await stored(page);
  await button(sheet, 'Đóng tài khoản và sao lưu').click();
  await button(page, /^Mở cài đặt nâng cao/).click();
  await page.waitForTimeout(600);
  await button(page, /^Xoá dữ liệu máy/).click();
  await page.getByText(/Tài khoản Pelmor và bản sao lưu cũng bị xoá/).waitFor();
  await answer(page, 'Xoá dữ liệu thiết bị?', 'Xoá sạch dữ liệu');
  await says(page, 'Đã xoá toàn bộ dữ liệu trên máy và đăng xuất sạch.');
  await page.getByText('Chưa đăng nhập', {exact: true}).waitFor();
  // Leaves time for a late save, which would bring wiped data back to the disk.
  await page.waitForTimeout(2000);
  const left = await page.evaluate(() => JSON.stringify([{...localStorage}, {...sessionStorage}]));
  // The driver's number and name, his customer's number, the blocked sender and the session token,
  // looked for in both storages.
  for (const secret of [NUMBER, '0987654321', 'Nguyễn Văn An', 'Anh Ba', cloudSession.token]) {
    expect(left).not.toContain(secret);
  }
  // The password was right before, so the refusal shows that the account is gone from the server
  // as well.
  await signIn(page);
  await says(page, 'Số điện thoại hoặc mật khẩu chưa đúng.');
});

test('without a network the driver who empties his phone reads that his account is still there', async () => {
  const page = await start(used, {isFirst: true});
  await button(await register(page), 'Đóng tài khoản và sao lưu').click();
  // Only the request that deletes the account is cut off; the rest of the server can be reached.
  await page.route('**/api/auth/account', request => request.abort());
  await button(page, /^Mở cài đặt nâng cao/).click();
  await page.waitForTimeout(600);
  await button(page, /^Xoá dữ liệu máy/).click();
  await answer(page, 'Xoá dữ liệu thiết bị?', 'Xoá sạch dữ liệu');
  await says(page, 'chưa xoá được tài khoản');
});

test('the form leads to what is to be mended, and keeps the password to itself', async () => {
  const page = await start({}, {isFirst: true});
  // Listening starts before the form is opened, so everything logged or requested while typing is
  // caught.
  const [lines, addresses]: [string[], string[]] = [[], []];
  page.on('console', line => lines.push(line.text()));
  page.on('request', request => addresses.push(request.url()));
  const sheet = await openAccount(page);
  await button(sheet, /^Chưa có tài khoản/).click();
  // In each row the form is sent, must complain about this field, and then gets the given text.
  // That text may be wrong itself and lead to the next row: the first number brings up the
  // complaint about its format, and "ngan" with its 4 characters the one about at least 6.
  for (const [name, text, typed] of [
    [/^Số điện thoại/, 'Vui lòng nhập số điện thoại.', '0212345678'],
    [/^Số điện thoại/, /^Số điện thoại chưa đúng định dạng/, NUMBER],
    [/^Tên tài xế/, 'Vui lòng nhập tên hiển thị của bạn.', 'Nguyễn Văn An'],
    [/^Mật khẩu/, 'Vui lòng nhập mật khẩu.', 'ngan'],
    [/^Mật khẩu/, 'Mật khẩu cần ít nhất 6 ký tự.', PASSWORD],
  ] as const) {
    await button(sheet, 'Đăng ký tài khoản').click();
    await sheet.getByRole('alert').getByText(text).waitFor();
    // The field to be mended must have the focus. It is polled, as the focus may move after the
    // message appears.
    await expect.poll(() => field(page, name).evaluate(input => input === document.activeElement)).toBe(true);
    await field(page, name).fill(typed);
  }
  await button(sheet, 'Đăng ký tài khoản').dblclick();
  await button(sheet, /^Sao lưu ngay/).waitFor();
  // Neither the refused attempts nor the second click of the double click sent a request.
  expect(addresses.filter(address => address.endsWith('/api/auth/register'))).toHaveLength(1);

  await page.waitForTimeout(600);
  await button(sheet, 'Đăng xuất tài khoản Pelmor').click();
  await answer(page, 'Đăng xuất tài khoản Pelmor?', 'Đăng xuất');
  await field(page, /^Mật khẩu/).fill('not this one');
  await button(sheet, /^(?:Đăng nhập|Đã có tài khoản\? Đăng nhập)$/).click();
  // Only the form for registering has a name field. Were it still open, the next click would test
  // the wrong form.
  if (await field(page, /^Tên tài xế/).count()) throw new Error('The form still registers');
  await button(sheet, 'Đăng nhập').click();
  await sheet.getByRole('alert').getByText('Số điện thoại hoặc mật khẩu chưa đúng.').waitFor();
  // After a refusal the driver can correct what he typed instead of starting over.
  expect(await field(page, /^Mật khẩu/).inputValue()).toBe('not this one');
  expect(await field(page, /^Số điện thoại/).inputValue()).toBe(NUMBER);

  const kept = await page.evaluate(() => JSON.stringify([{...localStorage}, {...sessionStorage}]));
  // Addresses are decoded first: the spaces in the password would stand there as %20, and a plain
  // search would miss it.
  expect([kept, ...lines, ...addresses.map(decodeURIComponent)].filter(text => text.includes(PASSWORD))).toEqual([]);
});

test.each(DRIVERS)('account and notices can be read and hit in the $theme theme', async ({theme, viewport}) => {
  const page = await start({uiSettings: {themeMode: theme}}, {isFirst: true, viewport});
  const announcement = {enabled: true, title: 'Bảo trì', message: 'Tối nay từ 23 giờ.', level: 'maintenance'};
  // Set up after the page was first opened, so it needs the reload below to take effect.
  await page.route('**/api/config/bootstrap', answered =>
    answered.fulfill({
      json: {
        ok: true,
        maintenanceMode: true,
        announcement: {...announcement, actionUrl: 'https://a.vn', actionLabel: 'Xem'},
      },
    }),
  );
  await page.reload();
  // Faults are gathered at each stop and judged at the end, so one run reports those of all
  // screens.
  const {faults, look} = faultsOnTheWay(page);
  await page.getByText(/^Máy chủ đang bảo trì ngắn/).waitFor();
  await look('rides');
  let sheet = await openAccount(page);
  await look('form');
  // Sent while empty, to bring up the form with its error messages.
  await button(sheet, 'Đăng nhập').click();
  await look('refused form');
  await button(sheet, 'Đóng tài khoản và sao lưu').click();
  await look('signed out');
  sheet = await register(page);
  await button(sheet, /^Sao lưu ngay/).click();
  await page.waitForTimeout(600);
  await look('signed in');
  await button(sheet, 'Đóng tài khoản và sao lưu').click();
  await button(page, 'Đóng thông báo hệ thống').click();
  await look('hub');
  // The announcement was closed above, so its text must be gone from the page.
  expect(await page.getByText('Tối nay từ 23 giờ.').count()).toBe(0);
  expect(faults).toEqual([]);
});

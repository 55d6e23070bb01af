/*
 * Plays a driver's evenings in the messenger tab: logging in by code, choosing groups, silencing
 * one, losing the connection. `open` resets the local messenger, lays groups and a fault on it,
 * stores the app's state and only then loads the app, so that the scene is complete before the app
 * starts. It hands back the page with a few helpers. From there a test acts on two sides: through
 * the page as the driver, and through `steer` as the messenger, whose answers the page must then
 * show.
 */
import type {Locator, Page} from 'playwright-core';
import {expect, test} from 'vitest';
import type {Fault} from '../peers/messenger/faults';
import {groups, people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {faultsOnTheWay} from './find-faults';
import {DRIVERS, PHONE, phone, steer} from './phone';

const openPage = phone();
const [AIRPORT, HAI_PHONG] = groups;
const LAN = people[0]?.id ?? '';
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678';
const filters = [buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'})];

interface Evening {
  scene?: string;
  watched?: string[];
  addGroups?: string[];
  fault?: Fault;
  viewport?: typeof PHONE;
  /** What else the phone remembers. */
  state?: object;
}

/** The driver opens the messenger's tab. */
async function open({
  scene = 'session=none',
  watched = [],
  addGroups = [],
  fault,
  viewport = PHONE,
  state: own,
}: Evening = {}) {
  // The chat page and the app share an origin, so what is put into localStorage here is what the
  // app finds when it is loaded below.
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  const added: string[] = await steer(page, 'addGroups', addGroups);
  // The fault is spread into separate values, while the group names above go as one:
  // `['getLoginInfo', {delayMs: 800}]` is posted as just that array, but two names as an array
  // within an array.
  if (fault) await steer(page, 'fail', ...fault);
  // `own` comes last and wins: the theme test hands in its own `selectedZaloGroupIds`, which
  // replaces the empty `watched`.
  const state = {filters, selectedZaloGroupIds: watched, driverProfile: {onboardingCompleted: true}, ...own};
  await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(state));
  // The scene is given without its question mark: 'session=none' becomes "/?session=none", and an
  // empty scene a bare "/?".
  await page.goto(new URL(`/?${scene}`, page.url()).href);
  await openTab(page, 'Tin nhắn');
  return {
    page,
    added,
    press: (name: string | RegExp) => button(page, name).click(),
    /** "Watched/known", as the title of the list has it. */
    counts: async () => (await page.getByRole('heading', {name: /^Chọn nhóm/}).innerText()).match(/\d+\/\d+/)?.[0],
    post: (to: string, text = OFFER) => steer(page, 'post', {to, from: LAN, text}),
  };
}

const openTab = (page: Page, name: string) => page.getByRole('tab', {name, exact: true}).click();
/**
 * Playwright ignores `exact` when the name is a pattern, so /^Cấu hình nhóm/ fits many buttons;
 * `first` takes one where a click would otherwise fail for having several matches.
 */
const button = (where: Page | Locator, name: string | RegExp) => where.getByRole('button', {name, exact: true}).first();
const code = (page: Page) => page.getByRole('img', {name: 'Mã QR đăng nhập Zalo'});
/**
 * Without `exact` the row of "Xe ghép" would also match that of "Xe ghép Hà Nội", and a click on
 * two matches throws.
 */
const row = (page: Page, name: string) =>
  page.getByRole('checkbox', {name: `Tích chọn hiển thị nhóm ${name}`, exact: true});
const list = (page: Page) => page.getByRole('heading', {name: /^Chọn nhóm/});

/** A question is answered only once it can have been read. */
async function confirm(page: Page, title: string, label: string) {
  const question = page.getByRole('dialog', {name: title});
  await question.waitFor();
  await page.waitForTimeout(600);
  // The button is sought inside the dialog, because 'Bỏ chọn hết' is also the name of the button
  // in the list that raises the question.
  await button(question, label).click();
  await question.waitFor({state: 'detached'});
}

async function logIn(page: Page) {
  // A code must be on the screen before it can be scanned. The function returns once the messenger
  // has confirmed; waiting for what the app makes of it is left to the caller, as a fault may hold
  // it up.
  await code(page).waitFor();
  await steer(page, 'scanQr');
  // The app has to show that it noticed the scan before the confirmation follows, or this step
  // could pass unseen.
  await page.getByText(/^Đã quét mã/).waitFor();
  await steer(page, 'confirmQr');
}

test('the first evening: a code, a group, an offer', async () => {
  const {page, press, post} = await open({fault: ['getLoginInfo', {delayMs: 800}]});
  // The wait starts together with the login, not after it: the text stands only while the delayed
  // answer is on its way, about 800 ms, and could be gone by the time `logIn` returns.
  await Promise.all([page.getByText('Đang hoàn tất liên kết Zalo...').waitFor(), logIn(page)]);
  await list(page).waitFor();
  await row(page, AIRPORT?.name ?? '').click();
  await press('Xong · Hiển thị 1 nhóm');

  await openTab(page, 'Canh cuốc');
  // The handle points to an array that lives in the page. The listener refills that same array
  // with `splice` instead of making a new one, so a later `jsonValue` reads the latest state. It
  // must be in place before the offers are posted.
  const heard = await page.evaluateHandle(() => {
    const texts: string[] = [];
    addEventListener('phone', ({detail}) => texts.splice(0, Infinity, ...detail.spoken.map(({text}) => text)));
    return texts;
  });
  // Both offers fit the route; only the group differs. The one from the unwatched group goes
  // first, so that once the second is on the screen, the absence of "400k" means something.
  await post(HAI_PHONG?.id ?? '', 'Nội Bài về Cầu Giấy 400k 9h');
  await post(AIRPORT?.id ?? '');
  await page.getByText(OFFER).waitFor();
  expect(await page.getByText('400k', {exact: true}).count()).toBe(0);
  // Exactly one text was spoken: a second entry, for the 400k ride, would fail the comparison as
  // well.
  await expect.poll(() => heard.jsonValue()).toEqual([expect.stringContaining('350 nghìn')]);

  await page.waitForTimeout(500);
  // The address no longer carries `session=none`, so the app has to get by with what it kept from
  // the first visit.
  await page.goto(new URL('/', page.url()).href);
  await openTab(page, 'Tin nhắn');
  await page.getByText('Đang theo dõi 1 nhóm').waitFor();
  expect(await code(page).count()).toBe(0);
});

test('no code comes, until the messenger answers again; an expired one is replaced', async () => {
  const {page, press} = await open({
    scene: 'session=none&pace=10',
    fault: ['qrGenerate', {status: 503}, 100],
  });
  await page.getByText('Chưa tải được mã QR Zalo').waitFor();
  // The fault is lifted before the button is pressed; otherwise the new request would run into the
  // same 503.
  await steer(page, 'mend');
  await press('Tải lại mã QR');
  await code(page).waitFor();
  await page.getByText('Mã QR đã hết hạn').waitFor();
  await press('Lấy mã QR mới');
  await code(page).waitFor();
});

test('a login that hangs is given up for a new code', async () => {
  // The confirmed login waits 25 seconds for its answer, which leaves time to press the button for
  // another try.
  const {page, press} = await open({scene: 'session=none&pace=4', fault: ['getLoginInfo', {delayMs: 25_000}]});
  await logIn(page);
  await press('Thử kết nối lại');
  // `count` does not wait: it looks right after the press, when the abandoned login must not have
  // led to the list.
  expect(await list(page).count()).toBe(0);
  await logIn(page);
  await list(page).waitFor();
});

test('one group in three hundred is found in two letters, and no row moves under the thumb', async () => {
  const names = Array.from({length: 300}, (_, i) => `Hội xe ghép tiện chuyến số ${i + 1}`);
  const {page, press, counts} = await open({scene: '', addGroups: names});
  await page.getByText(`(0/${names.length + groups.length})`).waitFor();

  const rows = page.getByRole('checkbox');
  // Places and names are taken before the first tap. Should a ticked row jump to the top, the
  // later taps at the old places would hit other rows, and the names below would not be the
  // checked ones.
  const boxes = await Promise.all([2, 3, 4].map(index => rows.nth(index).boundingBox()));
  const wanted = await Promise.all([2, 3, 4].map(index => rows.nth(index).getAttribute('aria-label')));
  for (const box of boxes) await page.touchscreen.tap((box?.x ?? 0) + 40, (box?.y ?? 0) + 30);
  await button(page, 'Xong · Hiển thị 3 nhóm').waitFor();
  for (const name of wanted)
    expect(await page.getByRole('checkbox', {name: name ?? '', checked: true}).count()).toBe(1);

  const search = page.getByRole('textbox', {name: 'Tìm tên nhóm...'});
  // Typed without accents, it must still find "Nội Bài". None of the 300 added names contains it,
  // so both hits are groups the messenger had already.
  await search.fill('noi bai');
  await expect.poll(() => rows.count()).toBe(2);
  expect(await rows.first().innerText()).toMatch('Nội Bài');
  await press('Chọn tất cả');
  await press('Xoá từ khoá tìm nhóm');
  // The figure is read after the search is cleared and compared again after 'Huỷ', which must
  // leave the choice untouched.
  const ticked = await counts();
  await press('Bỏ chọn hết');
  await confirm(page, 'Bỏ chọn tất cả nhóm?', 'Huỷ');
  expect(await counts()).toBe(ticked);
  await press('Bỏ chọn hết');
  await confirm(page, 'Bỏ chọn tất cả nhóm?', 'Bỏ chọn hết');
  await page.getByText(`(0/${names.length + groups.length})`).waitFor();
});

test('a noisy group falls silent, and no other one with it', async () => {
  const names = ['Xe ghép', 'Xe ghép Hà Nội'];
  const {page, added, press, post} = await open({scene: '', addGroups: names});
  for (const name of names) await row(page, name).click();
  await press('Cấu hình nhóm Xe ghép');
  const sheet = page.getByRole('dialog', {name: 'Xe ghép'});
  await sheet.getByRole('switch', {name: 'Nhận thông báo từ nhóm'}).click();
  await button(sheet, 'Xong').click();
  await row(page, 'Xe ghép').getByText('Đã chọn · Tắt thông báo').waitFor();

  await openTab(page, 'Canh cuốc');
  // `added` holds the ids in the order of the names, so the first offer goes to the silenced
  // group. The second, from the group with the longer name, shows that messages do arrive.
  await post(added[0] ?? '', 'Nội Bài về Cầu Giấy 400k 9h');
  await post(added[1] ?? '');
  await page.getByText(OFFER).waitFor();
  expect(await page.getByText('400k', {exact: true}).count()).toBe(0);
});

test('opened elsewhere, the driver reads why there is a code again, and keeps his groups', async () => {
  const {page} = await open({scene: '', watched: [AIRPORT?.id ?? '']});
  const inbox = page.getByText('Đang theo dõi 1 nhóm');
  await inbox.waitFor();
  await page.context().setOffline(true);
  await page.getByText('Không có kết nối Internet — vui lòng bật lại Wi-Fi hoặc 4G').waitFor();
  // Being offline must not take the watched groups off the screen; the notice stands beside them.
  expect(await inbox.isVisible()).toBe(true);
  await page.context().setOffline(false);

  await steer(page, 'fail', 'socket', 'opened elsewhere');
  await page
    .getByRole('status')
    .getByText(/^Tài khoản Zalo vừa mở ở nơi khác/)
    .waitFor();
  await logIn(page);
  await inbox.waitFor();
});

const LONG_NAME = 'Hội lái xe ghép, bao xe, tiện chuyến Hải Dương – Hà Nội – Sân bay Nội Bài uy tín';

test.each(DRIVERS)('every view and sheet can be read and hit in the $theme theme', async ({theme, viewport}) => {
  // Every third rule is MUTED, beginning with the first: 0, 3 and 6 are, while 1, 2, 4 and 5 are
  // VIP. The ids run from 88000 to 88299, and the first three are the watched ones below.
  const groupRules = Array.from({length: 300}, (_, i) => ({
    groupId: String(88_000 + i),
    groupName: `${LONG_NAME} ${i}`,
    mode: i % 3 ? 'VIP' : 'MUTED',
  }));
  const blockedSenders = Array.from({length: 2000}, (_, i) => ({
    blockedZaloId: `0912.000.${i}`,
    displayName: `${LONG_NAME} ${i}`,
    reason: LONG_NAME,
  }));
  const {page, press} = await open({
    scene: '',
    viewport,
    state: {
      groupRules,
      blockedSenders,
      uiSettings: {themeMode: theme},
      selectedZaloGroupIds: ['88000', '88001', '88002'],
    },
  });
  const {faults, look: lookAround} = faultsOnTheWay(page);
  // Waits for a view to show before it is examined, since the faults of a half-opened sheet would
  // say nothing about the finished one.
  const look = async (where: string, shown: Locator) => {
    await shown.waitFor();
    await lookAround(where);
  };
  const sheet = (name: string | RegExp) => page.getByRole('dialog', {name});

  await look('inbox', page.getByText('Chọn nhóm để nhận tin')); // The account has none of these.
  await press('Chọn nhóm theo dõi');
  await press('Lọc danh sách nhóm');
  await look('groups', page.getByRole('tab', {name: 'Chưa chọn'}));
  await press(/^Cấu hình nhóm/);
  await look('settings', sheet(/^Hội lái xe/));
  await button(page, 'Xong').click();
  await press('Cấu hình');
  await look('settings of several', sheet('Cấu hình 3 nhóm đã chọn'));
  await button(page, 'Xong').click();
  await press(/^Xong · /);

  await press('Tuỳ chọn Zalo');
  await look('options', sheet('Tuỳ chọn Zalo'));
  await press(/^Người bị chặn/);
  await look('blocked', sheet('Người bị chặn (2000)'));
  await sheet('Người bị chặn (2000)').getByRole('button', {name: 'Đóng danh sách chặn'}).last().click();

  await press('Tuỳ chọn Zalo');
  await press(/^Đăng xuất Zalo/);
  await confirm(page, 'Đăng xuất tài khoản Zalo?', 'Đăng xuất');
  await look('code', code(page));
  await press('Tuỳ chọn Zalo');
  await page.getByRole('switch', {name: 'Bật hoặc tắt Zalo Trực tiếp'}).click();
  await confirm(page, 'Tắt kết nối Zalo Trực tiếp?', 'Tắt kết nối');
  await look('switched off', button(page, 'Bật & Quét mã QR'));
  // The faults are gathered along the way and compared only here, so one run reports those of
  // several views.
  expect(faults).toEqual([]);
});

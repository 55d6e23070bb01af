/*
 * Plays a driver who sets up the app, changes its settings and gets offers from a group. `start`
 * puts a state into the browser's storage, opens the app on it and collects what the phone
 * reports. From there a test taps through sheets by their accessible names, while `steer` plays
 * the other side: it posts messages or scans the QR code. What comes of it is read in three
 * places: on the page, in what `told` returns, and in the group itself, which `openGroup` shows in
 * a second tab.
 */
import type {Locator, Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {faultsOnTheWay} from './find-faults';
import {DRIVERS, isInView, PHONE, phone, steer} from './phone';

const openPage = phone();
const [AIRPORT] = groups;
const [GROUP, LAN] = [AIRPORT?.id ?? '', people[0]?.id ?? ''];
/**
 * The offers that the tests post name these same two places, so they match this route unless a
 * test replaces `filters`.
 */
const route = buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'});

/** The driver has a route and a group, unless the given state says otherwise. Null: the phone holds nothing yet. */
async function start(own: object | null = {}, scene = '', viewport = PHONE) {
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  // The spread comes last and replaces whole keys, not parts of them: `{driverProfile: {}}` takes
  // `onboardingCompleted` away, so the setup opens, while the route and the group stay.
  const state = {filters: [route], selectedZaloGroupIds: [GROUP], driverProfile: {onboardingCompleted: true}, ...own};
  if (own) await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(state));
  // Storage belongs to the origin, so what was written on the peer's page is there when the app
  // loads. The path changes, the host and port don't.
  await page.goto(new URL(`/?${scene}`, page.url()).href);
  /** What the phone has said and done, the newest first. */
  const told = await page.evaluateHandle(() => {
    const lists = {spoken: [] as string[], deeds: [] as string[]};
    // Each event brings the full lists, so they are replaced, not added to. The object stays the
    // same one, which is why the handle returned below shows the latest state whenever `told` is
    // called. It lives in this document and is gone after a reload.
    addEventListener('phone', ({detail}) => {
      lists.spoken = detail.spoken.map(({text}) => text);
      lists.deeds = detail.deeds.map(({text}) => text);
    });
    return lists;
  });
  return {page, told: () => told.jsonValue()};
}

/**
 * `exact` counts for strings and is ignored for patterns, hence the `^` in those. With `first`,
 * several matches are no error: the first in the document is taken.
 */
const button = (where: Page | Locator, name: string | RegExp) => where.getByRole('button', {name, exact: true}).first();
const openTab = (page: Page, name: string) => page.getByRole('tab', {name, exact: true}).click();
const post = (page: Page, text: string) => steer(page, 'post', {to: GROUP, from: LAN, text});
const back = (page: Page) => page.keyboard.press('Escape');

async function findSheet(page: Page, name: string | RegExp) {
  const sheet = page.getByRole('dialog', {name});
  await sheet.waitFor();
  return sheet;
}

async function openSettings(page: Page, row: RegExp, name: string | RegExp) {
  await openTab(page, 'Cài đặt');
  await button(page, row).click();
  return findSheet(page, name);
}

/** A question is answered only once it can have been read. */
async function answer(page: Page, title: string, label: string) {
  // Waiting until the question is gone keeps the next step from finding a sheet that is still
  // closing.
  const question = await findSheet(page, title);
  await page.waitForTimeout(600);
  await button(question, label).click();
  await question.waitFor({state: 'detached'});
}

const openReply = (page: Page) => openSettings(page, /^Mở cài đặt trả lời/, 'Trả lời nhận cuốc');

/** What the group reads. */
async function openGroup(page: Page) {
  const group = await page.context().newPage();
  await group.goto(new URL(`/peer/zalo/chat?group=${GROUP}`, page.url()).href);
  // A locator looks anew each time it is used, so this one means the newest message at that
  // moment, not the one that was last when the tab opened.
  return group.locator('#messages > li').last();
}

test('from nothing to the first offer', async () => {
  const viewport = {width: 360, height: 800};
  const {page, told} = await start(null, 'driver=new&session=none', viewport);
  const setup = await findSheet(page, 'Thiết lập nhanh Pelmor');
  await setup.getByRole('radio', {name: '7 chỗ'}).click();
  // The next step has a button with this label too. If the second tap counted there, the battery
  // step would be passed over and the next line would find nothing to click.
  await button(setup, 'Tiếp tục').dblclick();
  await button(setup, 'Mở cài đặt pin (Không hạn chế)').click();
  await setup.getByText('Đã bật chạy nền không giới hạn pin ✓').waitFor();
  expect((await told()).deeds[0]).toMatch(/^Mở cài đặt pin/);
  await button(setup, 'Tiếp tục').click();
  await setup.getByText('Đã cho phép ứng dụng bật thông báo ✓').waitFor();
  await page.waitForTimeout(600); // What comes sooner at the same spot is the second tap of a double tap.
  await button(setup, 'Hoàn tất').click();
  await setup.waitFor({state: 'detached'}); // By itself, after three seconds.

  await button(page, 'Kết nối Zalo ngay').click();
  await page.getByRole('img', {name: 'Mã QR đăng nhập Zalo'}).waitFor();
  await steer(page, 'scanQr');
  await page.getByText(/^Đã quét mã/).waitFor();
  await steer(page, 'confirmQr');
  await page.getByRole('checkbox', {name: `Tích chọn hiển thị nhóm ${AIRPORT?.name}`, exact: true}).click();
  await button(page, 'Xong · Hiển thị 1 nhóm').click();

  await openTab(page, 'Canh cuốc');
  await button(page, 'Tạo tuyến canh đầu tiên').click();
  for (const [end, place] of [
    ['Điểm đón', 'Nội Bài'],
    ['Điểm đến (trống = mọi nơi)', 'Cầu Giấy'],
  ]) {
    await page.getByRole('textbox', {name: end ?? '', exact: true}).fill(place ?? '');
    await page.keyboard.press('Enter');
  }
  await button(page, 'Lưu tuyến').click();
  await page.getByText('Đang trực 1 nhóm · 1 tuyến').waitFor();
  await button(page, 'Thử 1 cuốc mẫu').click();
  await page.getByText(/^Cần xe 7 chỗ Nội Bài về Cầu Giấy/).waitFor();
  // The list must hold exactly this one entry: the sample ride is read aloud once, and nothing was
  // spoken before it.
  await expect.poll(async () => (await told()).spoken).toEqual([expect.stringContaining('280 nghìn')]);
  await page.waitForTimeout(600);
  await button(page, 'Bỏ qua chuyến này').click();

  await post(page, 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678');
  await page.getByText('350k', {exact: true}).waitFor();
  await page.waitForTimeout(600);
  await button(page, 'Nhận chuyến').click();
  await button(page, 'Gọi khách 0912 345 678').waitFor();
  expect(await (await openGroup(page)).innerText()).toMatch(/ ok\n/);

  await page.waitForTimeout(500);
  // The app starts again from what it has kept. The ride is awaited first, because `count` doesn't
  // wait and would find no setup on a page that is still empty.
  await page.reload();
  await button(page, 'Gọi khách 0912 345 678').waitFor();
  expect(await setup.count()).toBe(0);
});

test('his own words: the group reads what the preview showed, until the template is gone', async () => {
  // The group points to a template by its id. Once that template is deleted below, the group has
  // to fall back to the common setting, which its own sheet then shows as `{ok} {ma_so}`.
  const groupRules = [{groupId: GROUP, groupName: AIRPORT?.name, mode: 'NORMAL', replyTemplateId: 'own'}];
  const {page} = await start({customReplyTemplates: [{id: 'own', name: 'Của nhóm', content: 'chốt'}], groupRules});
  let reply = await openReply(page);
  await reply.getByRole('radio', {name: 'nhận', exact: true}).click();
  await button(reply, 'Lưu câu trả lời').click();
  await reply.getByRole('switch', {name: 'Trả lời kèm @nhắc tên'}).click();

  await button(reply, /^Chọn kiểu câu trả lời/).click();
  const picker = await findSheet(page, 'Mẫu trả lời chung');
  await button(picker, 'Xoá mẫu Của nhóm').click();
  await answer(page, 'Xoá mẫu trả lời “Của nhóm”?', 'Xoá');
  await button(picker, 'Tự tạo mẫu').click();
  // The two inserts make `{ok} {ma_so}`. The first becomes the word saved above, “nhận”, the
  // second the ride's number, so the preview reads “nhận 88”. The message posted later carries
  // #88, so that the real answer can be compared with the preview word for word.
  await button(picker, 'Chèn Từ mặc định').click();
  await button(picker, 'Chèn Mã số cuốc').click();
  await button(picker, 'Lưu & áp dụng').click();
  reply = await findSheet(page, 'Trả lời nhận cuốc');
  await reply.getByText('nhận 88', {exact: true}).waitFor();
  await back(page);

  await openTab(page, 'Tin nhắn');
  await button(page, 'Chọn nhóm theo dõi').click();
  await button(page, `Cấu hình nhóm ${AIRPORT?.name}`).click();
  await page.getByText('Theo cài đặt chung · {ok} {ma_so}').waitFor();
  await back(page);

  await openTab(page, 'Canh cuốc');
  await post(page, '#88 Nội Bài về Cầu Giấy 280k');
  await page.getByText('280k', {exact: true}).waitFor();
  await page.waitForTimeout(600);
  await button(page, 'Nhận chuyến').click();
  const group = await openGroup(page);
  // The answer stands on a line of its own, without the name before it, since the mention was
  // switched off above.
  await expect.poll(() => group.innerText()).toMatch(/\nnhận 88\n/);
});

test('off is off, and by hand is by hand', async () => {
  const {page, told} = await start({filters: [{...route, autoAccept: true}], uiSettings: {autoAcceptDelayMs: 0}});
  const group = await openGroup(page);
  const offer = async (price: number, {isHeard, isAnswered}: {isHeard: boolean; isAnswered: boolean}) => {
    // The price makes every offer a different ride: 310 gives 5h and a phone number ending in 10,
    // 320 gives 10h and 20. Its last two digits must not be below 10, or the number comes out a
    // digit short.
    const text = `Mai ${(price % 100) / 2}h Nội Bài về Cầu Giấy ${price}k 09123456${price % 100}`;
    await post(page, text);
    if (isAnswered) await expect.poll(() => group.innerText()).toMatch(`${text}\n@Lan Điều Xe ok`);
    else await page.getByText(`${price}k`, {exact: true}).waitFor();
    // That something does not happen can't be awaited: a poll for false passes at its first look.
    // This pause gives an unwanted reading or answer the time to show up.
    await page.waitForTimeout(800);
    const hasHeard = async () => (await told()).spoken.some(one => one.includes(`${price} nghìn`));
    await expect.poll(hasHeard).toBe(isHeard); // It waits while the ride before it is read.
    expect((await group.innerText()).includes(' ok\n')).toBe(isAnswered);
  };
  const watch = (name: string) => page.getByRole('switch', {name, exact: true}).click();
  await page.getByText('Đang trực 1 nhóm · 1 tuyến').waitFor();

  await watch('Tắt canh cuốc');
  await page.getByText('Tạm dừng', {exact: true}).first().waitFor();
  // While the watch is paused the ride still appears on the page, which `offer` waits for, but it
  // is neither read aloud nor answered.
  await offer(310, {isHeard: false, isAnswered: false});
  await watch('Bật canh cuốc');
  await page.getByText('Đang canh', {exact: true}).waitFor();
  await offer(320, {isHeard: true, isAnswered: true});

  await button(page, 'Tắt tự nhận nhanh').click();
  await offer(330, {isHeard: true, isAnswered: false});
  await button(page, 'Bật lại tự nhận nhanh').click();
  await offer(340, {isHeard: true, isAnswered: true});
});

test('on an unwilling phone the setup still ends, and the settings say what is missing', async () => {
  const scene = 'session=none&deny=notifications,battery&without=QuillbernTtsBoost';
  const {page} = await start({driverProfile: {}}, scene);
  const setup = await findSheet(page, 'Thiết lập nhanh Pelmor');
  await button(setup, 'Tiếp tục').click();
  await button(setup, 'Mở cài đặt pin (Không hạn chế)').click();
  await button(setup, 'Tiếp tục').click();
  const ask = button(setup, 'Cho phép bật thông báo');
  // The first refusal leads straight back to the step. After the second one a further sheet says
  // that the permission is off, and it has to be closed before the step can be finished.
  for (const last of [false, true]) {
    await ask.click();
    await answer(page, 'Bật thông báo canh cuốc', 'Tiếp tục');
    if (last) await answer(page, 'Quyền Thông báo đang bị tắt', 'Đóng');
  }
  await ask.waitFor();
  await button(setup, 'Hoàn tất').click();
  await setup.waitFor({state: 'detached'});

  await openTab(page, 'Cài đặt');
  await page.getByText('Cần kiểm tra quyền & pin').waitFor();
  const alerts = await openSettings(page, /^Mở cài đặt thông báo/, 'Thông báo & Loa đọc');
  await button(alerts, 'Nghe thử loa').click();
  await alerts.getByText('Chưa phát được giọng đọc — hãy kiểm tra âm lượng loa máy.').waitFor();
  // A failed try must not leave the button locked, so that the driver can turn up the volume and
  // listen again.
  expect(await button(alerts, 'Nghe thử loa').isEnabled()).toBe(true);
});

test('what was typed is not lost without a question', async () => {
  const {page} = await start();
  let reply = await openReply(page);
  const field = page.getByRole('textbox', {name: 'Nội dung trả lời mặc định'});
  await field.fill('em nhận');
  await back(page);
  await answer(page, 'Bỏ câu trả lời chưa lưu?', 'Tiếp tục sửa');

  await button(reply, /^Chọn kiểu câu trả lời/).click();
  const picker = await findSheet(page, 'Mẫu trả lời chung');
  // The picker already quotes the typed words, though they haven't been saved.
  await picker.getByRole('radio', {name: /^Chỉ gửi chữ mặc định \(“em nhận”\)/}).waitFor();
  await button(picker, 'Tự tạo mẫu').click();
  const content = picker.getByRole('textbox', {name: 'Nội dung mẫu'});
  await content.fill('nhận');
  await back(page);
  await answer(page, 'Bỏ mẫu đang soạn?', 'Bỏ thay đổi');
  await content.waitFor({state: 'detached'});
  await back(page);

  reply = await findSheet(page, 'Trả lời nhận cuốc');
  // Dropping the template draft must leave the other draft alone: the sheet beneath still holds
  // what was typed there. Only the second “Bỏ thay đổi” discards it, and the settings then show
  // “ok” as before.
  expect(await field.inputValue()).toBe('em nhận');
  await back(page);
  await answer(page, 'Bỏ câu trả lời chưa lưu?', 'Bỏ thay đổi');
  await reply.waitFor({state: 'detached'});
  await page.getByText('Chỉ gửi “ok”', {exact: true}).waitFor();
});

test.each(DRIVERS)('every setting and step can be read and hit in the $theme theme', async ({theme, viewport}) => {
  const state = {
    driverProfile: {},
    uiSettings: {themeMode: theme, quietHours: {enabled: true}},
    customReplyTemplates: [{id: 'own', name: 'Nhận nhanh kèm mã số cuốc và tên', content: 'nhận {ma_so} ạ'}],
  };
  const {page} = await start(state, 'session=none&deny=battery', viewport);
  const {faults, look} = faultsOnTheWay(page);

  const setup = await findSheet(page, 'Thiết lập nhanh Pelmor');
  await page.evaluate(() => {
    // Only timers of exactly 1000 ms are stretched, all others run as they were. The original is
    // kept in `later`, because `slow` would otherwise call itself.
    const later = window.setTimeout;
    // The last step counts down three seconds and closes, and a busy machine takes longer to look at it.
    const slow = (run: TimerHandler, ms?: number) => later(run, ms === 1000 ? 100_000 : ms);
    window.setTimeout = slow as typeof later;
  });
  for (const next of ['Tiếp tục', 'Tiếp tục', 'Hoàn tất', 'Vào Canh cuốc ngay']) {
    await look(`before ${next}`);
    await page.waitForTimeout(600);
    // Asked before the click, because Playwright scrolls a button into view before clicking it,
    // and one below the edge of the screen would go unnoticed.
    await expect.poll(() => isInView(button(setup, next))).toBe(true);
    await button(setup, next).click();
  }

  await openTab(page, 'Cài đặt');
  await look('hub');
  for (const row of [/^Mở cài đặt thông báo/, /^Mở cài đặt chạy nền/, /^Mở cài đặt nâng cao/]) {
    // The pattern fits any sheet with a name, so the one before must be gone first. That is why
    // each round ends by waiting for `detached`.
    const sheet = await openSettings(page, row, /./);
    await look(`${row}`);
    await back(page);
    await sheet.waitFor({state: 'detached'});
  }
  await button(await openReply(page), /^Chọn kiểu câu trả lời/).click();
  const picker = await findSheet(page, 'Mẫu trả lời chung');
  await button(picker, /^Sửa mẫu/).click();
  await look('templates');
  await button(picker, 'Huỷ').click();
  await back(page);
  await findSheet(page, 'Trả lời nhận cuốc');
  await look('reply');
  expect(faults).toEqual([]);
});

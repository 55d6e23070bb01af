/*
 * Tries the shared parts of the interface on their sample page: sheets, questions, toasts, rows,
 * scrollbars and the photo viewer. Most tests open that page through openKit, act with press and
 * then compare what is on the screen. Only the test of the dark theme opens it by hand, because
 * its clock has to be set before the page loads.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {findFaults} from './find-faults';
import {phone} from './phone';

const open = phone();

async function openKit(parameters = '', width = 412, height = 915): Promise<Page> {
  const page = await open(`?kit${parameters}`, {width, height});
  await page.getByRole('heading', {name: 'Bộ giao diện'}).waitFor();
  return page;
}

/**
 * The last of the name, because what lies on top comes later in the page, and a sheet's closing
 * button comes after the ground that shares its name.
 */
const press = (page: Page, name: string) => page.getByRole('button', {name, exact: true}).last().click();

test('everything can be read and pressed in both themes', async () => {
  const page = await openKit('&theme=light');
  expect(await findFaults(page)).toEqual([]);

  await press(page, 'Bảng thẻ');
  // Saving fails in this sample, which brings the error message into view for the next look.
  await press(page, 'Lưu lại');
  await page.getByText('Chưa lưu được').waitFor();
  expect(await findFaults(page)).toEqual([]);
  await press(page, 'Đóng cài đặt nhóm');

  await press(page, 'Mở bảng');
  await press(page, 'Lưu');
  // The question opens over the sheet, so both layers are examined together.
  await press(page, 'Đăng xuất');
  await page.getByRole('dialog', {name: 'Đăng xuất tài khoản Zalo?'}).waitFor();
  expect(await findFaults(page)).toEqual([]);
});

test('a tick moves no other row', async () => {
  const page = await openKit('', 360, 800);
  const rows = page.getByRole('region', {name: 'Hàng để chọn'}).getByRole('checkbox');
  // Read in one call for all rows, and compared only after every row has been clicked, so a row
  // that grows when a neighbour is ticked shows up too.
  const heights = () => rows.evaluateAll(all => all.map(row => row.clientHeight));
  const before = await heights();
  for (const row of await rows.all()) await row.click();
  expect(await heights()).toEqual(before);
});

test('in a low window the buttons of a sheet stand beside its title', async () => {
  const page = await openKit('', 915, 412);
  await press(page, 'Bảng thẻ');
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('button', {name: 'Lưu lại'}).waitFor();
  // All at one moment: the sheet is still rising.
  const [title = 0, cancel = 0, save] = await sheet.evaluate(element =>
    ['Nội Bài', 'Huỷ', 'Lưu lại'].map(name => {
      const all = [...element.querySelectorAll('[role=button], [role=heading], h1')];
      const box = all.find(({textContent}) => textContent?.includes(name))?.getBoundingClientRect();
      return box && Math.round(box.y + box.height / 2);
    }),
  );
  expect(save).toBe(cancel);
  expect(Math.abs(cancel - title)).toBeLessThan(20);
});

test('a toast over an open sheet is one alert, and stays when the sheet closes', async () => {
  const page = await openKit();
  await press(page, 'Mở bảng');
  const sheet = page.getByRole('dialog', {name: 'Cấu hình nhóm'});
  await sheet.getByRole('button', {name: 'Lưu'}).click();
  await sheet.getByRole('alert', {name: '✓ Đã lưu cấu hình nhóm.'}).waitFor();
  // One message must be announced once, not by the sheet and by the page behind it.
  expect(await page.getByRole('alert').count()).toBe(1);

  await press(page, 'Đóng cấu hình nhóm');
  await sheet.waitFor({state: 'detached'});
  // The click waits for an alert, so it also proves that the toast has outlived its sheet; a tap
  // then dismisses it.
  await page.getByRole('alert').click();
  expect(await page.getByRole('alert').count()).toBe(0);
});

test('the back button closes the topmost question or sheet alone, and a dismissed question answers null', async () => {
  const page = await openKit();
  const dialogs = page.getByRole('dialog');
  await press(page, 'Mở bảng');
  await press(page, 'Đăng xuất');
  await page.getByRole('dialog', {name: 'Đăng xuất tài khoản Zalo?'}).waitFor();

  // Escape plays the part of the back button.
  await page.keyboard.press('Escape');
  // Waiting for the answer first makes sure the question has closed before the dialogs are
  // counted; the sheet below must be the one that remains.
  await page.getByText('Trả lời: null').waitFor();
  expect(await dialogs.count()).toBe(1);
  await page.keyboard.press('Escape');
  expect(await dialogs.count()).toBe(0);

  await press(page, 'Hỏi điều phải trả lời');
  // This question must ignore Escape: the choice below can still be pressed, and the answer is not
  // null.
  await page.keyboard.press('Escape');
  await page.waitForTimeout(600); // A question is answered only once it can have been read.
  await press(page, 'Chỉ khi mở ứng dụng');
  await page.getByText('Trả lời: 1').waitFor();
});

test('at 18:00 everything turns dark, and what was typed stays', async () => {
  const page = await open();
  // Installed before the sample page loads, so that its scripts see this time from the start.
  await page.clock.install({time: new Date('2026-06-01T17:58:30+07:00')});
  await page.goto(new URL('?kit', page.url()).href);
  const field = page.getByLabel('Tên tuyến', {exact: true});
  // The colour is read from the element around the input, which carries the ground of the field.
  const ground = () => field.evaluate(input => getComputedStyle(input.parentElement ?? input).backgroundColor);
  await field.fill('Nội Bài → Cầu Giấy');
  expect(await ground()).toBe('rgb(255, 255, 255)');

  // Fires the timers on the way from 17:58:30 to 18:00:30, across the change of theme and without
  // a reload, which would empty the field.
  await page.clock.runFor(2 * 60_000);
  expect(await ground()).toBe('rgb(20, 20, 23)');
  expect(await field.inputValue()).toBe('Nội Bài → Cầu Giấy');
});

test.each([
  ['the scrollbar shows how much there is, and where the driver is in it', 'Thanh cuộn', [0, 31, 61]],
  ['a list that begins at the bottom has its thumb there', 'Danh sách từ dưới lên', [61, 31, 0]],
])('%s', async (_, sample, places) => {
  const page = await openKit();
  // Found by position alone: the scroller, the track as its next sibling, the thumb as the track's
  // child. Another nesting in the sample breaks these three lines.
  const scroller = page.getByRole('region', {name: sample}).locator('> :last-child > * > :first-child');
  const track = scroller.locator('+ *');
  const thumb = track.locator('> *');
  await thumb.waitFor();
  // Scrolls to a share of the whole way, 0 to 1, and returns the thumb's distance from the top of
  // the track and its height, in whole pixels.
  const scrolled = async (share: number) => {
    await scroller.evaluate((scroller, share) => {
      scroller.scrollTop = share * (scroller.scrollHeight - scroller.clientHeight);
    }, share);
    await page.waitForTimeout(200);
    const [outer, inner] = [await track.boundingBox(), await thumb.boundingBox()];
    return outer && inner && [inner.y - outer.y, inner.height].map(Math.round);
  };
  // 12 lines of 23 in a window of 160.
  expect([await scrolled(0), await scrolled(0.5), await scrolled(1)]).toEqual(places.map(place => [place, 83]));
});

test('the photos of an album are turned one by one, and only a tap beside the photo closes them', async () => {
  const page = await openKit();
  await press(page, 'Mở bộ ảnh');
  const viewer = page.getByRole('dialog', {name: 'Ảnh của Lan Điều Xe'});
  await viewer.getByText('Khách đứng cột 12, áo đỏ').waitFor();
  expect(await viewer.getByRole('button', {name: '‹ Ảnh trước'}).isDisabled()).toBe(true);
  await press(page, 'Ảnh sau ›');
  await viewer.getByText('2 / 3').waitFor();
  expect(await findFaults(page)).toEqual([]);

  // The second photo is narrow and leaves room beside it.
  await page.waitForTimeout(300);
  // The middle of the 412 wide window, so on the photo, which must stay open. The next click, 20
  // from the left edge, falls beside it.
  await page.mouse.click(206, 450);
  expect(await viewer.count()).toBe(1);
  await page.mouse.click(20, 450);
  await viewer.waitFor({state: 'detached'});
});

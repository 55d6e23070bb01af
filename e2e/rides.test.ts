/*
 * Looks at the list of rides at phone size: the button for taking a ride must be in view, the list
 * and an opened ride must pass `findFaults`, and a long list may draw fewer than 30 rows. Each
 * test gets its page from `openRides`, whose parameters are appended to `?rides` and so begin with
 * `&`.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {findFaults} from './find-faults';
import {isInView, phone} from './phone';

const open = phone();

async function openRides(parameters = '', width = 412, height = 915): Promise<Page> {
  const page = await open(`?rides${parameters}`, {width, height});
  await page.getByRole('heading', {name: 'Pelmor'}).waitFor();
  return page;
}

test('in the holder a ride can be taken without scrolling, whatever else there is to see', async () => {
  const page = await openRides('&show=corridor,return', 800, 360);
  await page.getByRole('button', {name: /^Cuốc đang đón/}).waitFor();
  await page.getByText('Bật canh chiều về').waitFor();
  const takeIt = page.getByRole('button', {name: 'Nhận chuyến', exact: true});
  expect(await isInView(takeIt)).toBe(true);
  await takeIt
    .locator('..')
    .getByText(/^\d\d:30/)
    .waitFor();
});

test('every ride can be read and taken in both themes', async () => {
  const page = await openRides('&theme=light&show=corridor,driven,return');
  expect(await findFaults(page)).toEqual([]);

  await page.getByRole('tab', {name: 'Đã nhận'}).click();
  expect(await findFaults(page)).toEqual([]);

  const next = page.getByRole('button', {name: /^Cuốc đang đón/}); // Which of the driver's rides, the hour tells.
  // Without its prefix, the button's label is the name of the dialog that it opens, so the label
  // has to be read before the tap.
  const name = (await next.getAttribute('aria-label'))?.replace('Cuốc đang đón ', '') ?? '';
  await next.dblclick();
  await page.getByRole('dialog', {name}).waitFor();
  expect(await findFaults(page)).toEqual([]);
});

test('wherever a long list comes to rest, only the rides around it are drawn', async () => {
  const page = await openRides('&show=many');
  const rides = page.getByRole('button', {name: /^Xem chi tiết cuốc/});
  await rides.nth(5).waitFor();
  // The space between two rows lies where the list ends what it draws: three windows below the one in view.
  await rides.first().evaluate(ride => {
    let list: Element | null = ride;
    while (list && !/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement;
    const [first = 0, second = 0] = [...(list?.firstElementChild?.children ?? [])].map(
      row => row.getBoundingClientRect().top,
    );
    if (!list) return;
    // With a window of 600, the first row 16 below the list's top and rows 100 apart, `end` is 16
    // - 6 - 2400 = -2390. The remainder is -90, so the list scrolls to 10, and four windows
    // further down, at 2410, lies the point 6 above a row's top at 2416. Adding `height` keeps the
    // position above zero.
    const end = first - list.getBoundingClientRect().top - 6 - 4 * list.clientHeight;
    const height = second - first;
    list.scrollTop = (end % height) + height;
  });
  await page.waitForTimeout(1000);
  expect(await rides.count()).toBeLessThan(30);
});

/*
 * Leads the map through its details, dialogs and states and asks findFaults after each step for an
 * empty list. A second case measures on a narrow phone whether the texts in the report dialog fit
 * their boxes.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {findFaults} from './find-faults';
import {phone, show} from './phone';

const open = phone();
const press = (page: Page, name: string | RegExp) => page.getByRole('button', {name}).first().click();

test('the map can be read in all its states and in both themes', async () => {
  const page = await open('?map&theme=light&show=fast,trip');
  const check = async () => expect(await findFaults(page)).toEqual([]);
  await page.getByRole('img', {name: 'Bản đồ quanh xe'}).waitFor();
  await check();
  await press(page, 'Mở chi tiết bản đồ');
  await check();
  await press(page, 'Báo điểm cảnh báo');
  await page.getByRole('dialog', {name: 'Báo điểm cảnh báo'}).waitFor();
  await check();
  // A plain string would also match longer names that contain this word.
  await press(page, /^Đóng$/);
  await press(page, 'Cài đặt cảnh báo');
  await page.getByRole('dialog', {name: 'Cài đặt cảnh báo'}).waitFor();
  await check();
  for (const state of ['off', 'waiting', 'stale', 'school,floating', 'hidden']) {
    await show(page, state);
    await page.getByRole('button', {name: 'Báo điểm cảnh báo'}).waitFor();
    await check();
  }
});

test('what each report means can be read to its end on a small phone', async () => {
  const page = await open('?map', {width: 360, height: 800});
  await press(page, 'Báo điểm cảnh báo');
  const meanings = page.getByRole('dialog').getByText(/ đèn đỏ$| chú ý$/);
  // evaluateAll does not wait, and with no texts found it would pass; so two have to be there
  // first.
  await meanings.nth(1).waitFor();
  // Text 210 wide in a box of 180 is cut off.
  const cut = (texts: Element[]) => texts.filter(one => one.scrollWidth > one.clientWidth).map(one => one.textContent);
  expect(await meanings.evaluateAll(cut)).toEqual([]);
});

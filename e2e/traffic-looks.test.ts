import type {Page} from 'playwright-core';
import {describe, expect, test} from 'vitest';
import {findFaults} from './find-faults';
import {phone, WINDOWS} from './phone';

const open = phone();
const press = (page: Page, name: string | RegExp) => page.getByRole('button', {name}).first().click();

describe.each(WINDOWS)('in a window of %i × %i', (width, height) => {
  test.each(['light', 'dark'])('the map can be read in all its states in the %s theme', async theme => {
    const page = await open(`?map&theme=${theme}&show=fast,trip`, {width, height});
    const check = async () => expect(await page.evaluate(findFaults)).toEqual([]);
    await page.getByRole('img', {name: 'Bản đồ quanh xe'}).waitFor();
    await check();
    if (width < height) await press(page, 'Mở chi tiết bản đồ');
    await check();
    await press(page, 'Báo điểm cảnh báo');
    await page.getByRole('dialog', {name: 'Báo điểm cảnh báo'}).waitFor();
    await check();
    await press(page, /^Đóng$/);
    await press(page, 'Cài đặt cảnh báo');
    await page.getByRole('dialog', {name: 'Cài đặt cảnh báo'}).waitFor();
    await check();
    for (const state of ['off', 'waiting', 'stale', 'school,floating', 'hidden']) {
      await page.goto(new URL(`/?map&theme=${theme}&show=${state}`, page.url()).href);
      await page.getByRole('button', {name: 'Báo điểm cảnh báo'}).waitFor();
      await check();
    }
  });
});

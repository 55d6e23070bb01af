import type {Page} from 'playwright-core';
import {describe, expect, test} from 'vitest';
import {findFaults} from './find-faults';
import {phone, WINDOWS} from './phone';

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
  const isInView = await page.getByRole('button', {name: 'Nhận chuyến', exact: true}).evaluate(button => {
    const {left, top, bottom} = button.getBoundingClientRect();
    return [top + 1, bottom - 1].every(y => button.contains(document.elementFromPoint(left + 40, y)));
  });
  expect(isInView).toBe(true);
});

describe.each(WINDOWS)('in a window of %i × %i', (width, height) => {
  test.each(['light', 'dark'])('every ride can be read and taken in the %s theme', async theme => {
    const page = await openRides(`&theme=${theme}&show=corridor,return`, width, height);
    expect(await page.evaluate(findFaults)).toEqual([]);

    await page.getByRole('tab', {name: 'Đã nhận'}).click();
    expect(await page.evaluate(findFaults)).toEqual([]);

    await page.getByRole('button', {name: /^Cuốc đang đón/}).dblclick();
    await page.getByRole('dialog', {name: 'Sân bay Nội Bài → Hoàn Kiếm'}).waitFor();
    expect(await page.evaluate(findFaults)).toEqual([]);
  });
});

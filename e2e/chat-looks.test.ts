import {describe, expect, test} from 'vitest';
import {findFaults} from './find-faults';
import {phone, WINDOWS} from './phone';

const openPage = phone();

describe.each(WINDOWS)('in a window of %i × %i', (width, height) => {
  test.each(['light', 'dark'])('all can be read and hit in the %s theme', async theme => {
    const page = await openPage(`?chat&theme=${theme}`, {width, height});
    const faults: string[] = [];
    const look = async (what: string) =>
      faults.push(...(await page.evaluate(findFaults)).map(fault => `${what}: ${fault}`));
    await page.getByRole('button', {name: 'Tuỳ chọn tin nhắn', exact: true}).first().click();
    await page.waitForTimeout(400);
    await look('sheet');
    await page.getByRole('button', {name: 'Đóng bảng tuỳ chọn'}).last().click();
    await page.mouse.move(width - 100, height / 2);
    for (let screen = 0; screen < 7; screen++) {
      await look(`screen ${screen}`);
      await page.mouse.wheel(0, -600);
      await page.waitForTimeout(150);
    }
    for (const show of SHOWS) {
      await page.goto(new URL(`/?chat&theme=${theme}&show=${show}`, page.url()).href);
      await page.getByRole('button').first().waitFor();
      await look(show);
    }
    expect(faults).toEqual([]);
  });
});

/** What else a conversation and its composer can be like. */
const SHOWS = [
  'list',
  'search,writing',
  'names,photo,strip',
  'loading,recording,transcribing',
  'none,unsent',
  'customer,none,dictating',
];

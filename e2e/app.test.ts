import {expect, test} from 'vitest';
import {phone} from './phone';

const open = phone();

test('the app fills a narrow window and stands in a phone in a wide one', async () => {
  const page = await open();
  const app = page.locator('#phone');
  await page.getByRole('heading', {name: 'Pelmor'}).waitFor();
  expect(await app.boundingBox()).toEqual({x: 0, y: 0, width: 412, height: 915});

  await page.setViewportSize({width: 1280, height: 1000});
  expect(await app.boundingBox()).toEqual({x: 424, y: 16, width: 432, height: 935});
});

test('the stored theme is there after a reload, and a damaged state does not keep the app from opening', async () => {
  const page = await open();
  const heading = page.getByRole('heading', {name: 'Pelmor'});
  const store = (text: string) => page.evaluate(state => localStorage.setItem('quillbern.app_state.v1', state), text);

  for (const [themeMode, gold] of [
    ['light', 'rgb(140, 104, 35)'],
    ['dark', 'rgb(212, 175, 106)'],
  ]) {
    await store(JSON.stringify({uiSettings: {themeMode}}));
    await page.reload();
    expect(await heading.evaluate(element => getComputedStyle(element).color)).toBe(gold);
  }

  await store('{"uiSettings');
  await page.reload();
  await heading.waitFor();
});

import {expect, test} from 'vitest';
import {DESK, phone} from './phone';

const open = phone();

test('the app fills a narrow window and stands in a phone in a wide one', async () => {
  const page = await open();
  const heading = {name: 'Pelmor'};
  await page.getByRole('heading', heading).waitFor();
  expect(await page.locator('#phone').boundingBox()).toEqual({x: 0, y: 0, width: 412, height: 915});

  await page.setViewportSize(DESK);
  await page.frameLocator('iframe').getByRole('heading', heading).waitFor();
  expect(await page.locator('iframe').boundingBox()).toMatchObject({width: 412, height: 915});
});

test('the stored theme is there after a reload, and a damaged state does not keep the app from opening', async () => {
  const page = await open();
  const heading = page.getByRole('heading', {name: 'Pelmor'});
  const store = (text: string) => page.evaluate(state => localStorage.setItem('quillbern.app_state.v1', state), text);

  for (const [themeMode, ink] of [
    ['light', 'rgb(22, 21, 19)'],
    ['dark', 'rgb(245, 242, 235)'],
  ]) {
    await store(JSON.stringify({uiSettings: {themeMode}}));
    await page.reload();
    expect(await heading.evaluate(element => getComputedStyle(element).color)).toBe(ink);
  }

  await store('{"uiSettings');
  await page.reload();
  await heading.waitFor();
});

/*
 * Drives the app in a browser page and checks how the width of the window frames it, and how it
 * starts from what localStorage holds.
 */
import {expect, test} from 'vitest';
import {DESK, phone} from './phone';

const open = phone();

test('the app fills a narrow window and stands in a phone in a wide one', async () => {
  const page = await open();
  const heading = {name: 'Pelmor'};
  await page.getByRole('heading', heading).waitFor();
  // In the narrow window the app must lie exactly in the corner. The wide check further down
  // leaves out x and y, so there the phone may stand anywhere.
  expect(await page.locator('#phone').boundingBox()).toEqual({x: 0, y: 0, width: 412, height: 915});

  await page.setViewportSize(DESK);
  await page.frameLocator('iframe').getByRole('heading', heading).waitFor();
  expect(await page.locator('iframe').boundingBox()).toMatchObject({width: 412, height: 915});
});

test('the stored theme is there after a restart, and a damaged state does not keep the app from opening', async () => {
  const page = await open();
  const heading = page.getByRole('heading', {name: 'Pelmor', exact: true});
  const startWith = async (state: string) => {
    await page.goto(new URL('/peer/zalo/chat', page.url()).href); // Where no app writes down what it knew before.
    await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), state);
    await page.goto(new URL('/', page.url()).href);
    await heading.waitFor();
  };

  for (const [themeMode, ink] of [
    ['light', 'rgb(22, 21, 19)'],
    ['dark', 'rgb(245, 242, 235)'],
  ]) {
    await startWith(JSON.stringify({uiSettings: {themeMode}, driverProfile: {onboardingCompleted: true}}));
    expect(await heading.evaluate(element => getComputedStyle(element).color)).toBe(ink);
  }
  // Cut off inside a key, this is not valid JSON, and the app must open as if nothing had been
  // stored.
  await startWith('{"uiSettings');
  await page.getByRole('dialog', {name: 'Thiết lập nhanh Pelmor'}).waitFor(); // As on the first day.
});

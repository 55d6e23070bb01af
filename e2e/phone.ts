import {basename} from 'node:path';
import {type Browser, chromium, type Locator, type Page} from 'playwright-core';
import {afterAll, beforeAll, expect, inject, onTestFinished} from 'vitest';

export const PHONE = {width: 412, height: 915};
/** Has room for the panel; the app is found with `page.frameLocator('iframe')`. */
export const DESK = {width: 1280, height: 1000};

/** Width and height of those in which every screen must be good: a small phone, a large one, and that one in the car's holder. */
export const WINDOWS: [width: number, height: number][] = [
  [360, 800],
  [412, 915],
  [915, 412],
];

/** The test files run side by side, and each has local peers to itself. */
const appUrl = () => inject('appUrls')[basename(expect.getState().testPath ?? '')] ?? '';

/** Opens the app in a page of its own, playing the given scene, until the test ends. */
export function phone(): (scene?: string, viewport?: typeof PHONE) => Promise<Page> {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.connect(inject('browser'));
  });
  afterAll(() => browser?.close());
  return async (scene = '', viewport = PHONE) => {
    const context = await browser.newContext({
      viewport,
      hasTouch: true,
      isMobile: viewport !== DESK,
      locale: 'vi-VN',
      timezoneId: 'Asia/Ho_Chi_Minh',
      permissions: ['geolocation', 'microphone', 'notifications', 'clipboard-read', 'clipboard-write'],
    });
    onTestFinished(() => context.close());
    context.setDefaultTimeout(20_000);
    // The local server has something to announce, which would be one more alert on every screen.
    await context.route('**/api/config/bootstrap', route => route.fulfill({json: {ok: true}}));
    const page = await context.newPage();
    await page.goto(appUrl() + scene);
    return page;
  };
}

/** For tests that stop the time: what has just come under the thumb takes no tap until half a second has passed. */
export async function pressInStoppedTime(page: Page, control: Locator) {
  try {
    await control.click({timeout: 3000});
  } catch {
    await page.clock.runFor(600);
    await control.click();
  }
}

/** Makes the local messenger do something, or the local server with "server/" before its operation. Gives the answer. */
export async function steer(page: Page, operation: string, ...values: unknown[]) {
  const path = operation.includes('/') ? operation : `messenger/${operation}`;
  const url = new URL(`/peer/control/${path}`, page.url()).href;
  return (await page.request.post(url, {data: values})).json();
}

import {basename} from 'node:path';
import {setTimeout as sleep} from 'node:timers/promises';
import {type Browser, chromium, type Locator, type Page} from 'playwright-core';
import {afterAll, beforeAll, expect, inject, onTestFinished} from 'vitest';

export const PHONE = {width: 412, height: 915};
/** Has room for the panel; the app is found with `page.frameLocator('iframe')`. */
export const DESK = {width: 1280, height: 1000};

const SMALL = {width: 360, height: 800};
const IN_THE_HOLDER = {width: 915, height: 412};

/** Those in which every screen must be good. */
export const WINDOWS = [SMALL, PHONE, IN_THE_HOLDER];

/** One has the phone upright by day, the other in the holder at night. */
export const DRIVERS = [
  {theme: 'light', viewport: SMALL},
  {theme: 'dark', viewport: IN_THE_HOLDER},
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
    context.setDefaultTimeout(60_000); // Only a true fault may come up against it, also on a busy machine.
    // The local server has something to announce, which would be one more alert on every screen.
    await context.route('**/api/config/bootstrap', route => route.fulfill({json: {ok: true}}));
    const page = await context.newPage();
    // By the page's own timers: on a busy machine they are late, and what was to be done by then has been done.
    page.waitForTimeout = ms => page.evaluate(ms => new Promise(done => setTimeout(done, ms)), ms);
    lookBeforeTapping(page.locator('body'));
    await page.goto(appUrl() + scene);
    return page;
  };
}

let isLooking = false;
let lastTap = {x: 0, y: 0, atMs: 0, control: ''};

/**
 * Lets `click` and `tap` wait as a person does, who looks at what has come under the thumb. The app takes a quicker tap
 * there for the second one of a double tap and does nothing; `dblclick` and `touchscreen` are as quick as ever.
 */
function lookBeforeTapping(any: Locator) {
  if (isLooking) return;
  isLooking = true;
  const locators: Pick<Locator, 'click' | 'tap'> = Object.getPrototypeOf(any);
  for (const way of ['click', 'tap'] as const) {
    const act = locators[way];
    locators[way] = async function (this: Locator, options) {
      await act.call(this, {...options, trial: true}); // Until it stands still.
      const {x = 0, y = 0, width = 0, height = 0} = (await this.boundingBox(options)) ?? {};
      const next = {x: x + width / 2, y: y + height / 2, control: `${this}`};
      const isNear = Math.hypot(next.x - lastTap.x, next.y - lastTap.y) < 40;
      const restMs = lastTap.atMs + 700 - Date.now();
      // Not by the page's time, which some tests let stand still.
      if (isNear && next.control !== lastTap.control && restMs > 0) await sleep(restMs);
      await act.call(this, options);
      lastTap = {...next, atMs: Date.now()};
    };
  }
}

/** Lets a sample page show another state, without loading it anew. */
export const show = (page: Page, state: string) => changeScene(page, 'show', state);

export const changeScene = (page: Page, name: 'show' | 'theme', value: string) =>
  page.evaluate(
    ([name, value]) => {
      const address = new URL(location.href);
      address.searchParams.set(name, value);
      history.replaceState(null, '', address);
      dispatchEvent(new Event('scene'));
    },
    [name, value] as const,
  );

/** Whether a button can be seen and pressed without scrolling. */
export const isInView = (button: Locator) =>
  button.evaluate(button => {
    const {left, top, bottom} = button.getBoundingClientRect();
    return [top + 2, bottom - 2].every(y => button.contains(document.elementFromPoint(left + 40, y)));
  });

/** Makes the local messenger do something, or the local server with "server/" before its operation. Gives the answer. */
export async function steer(page: Page, operation: string, ...values: unknown[]) {
  // Whoever posts does so at the page's hour: a test may have moved it.
  if (operation === 'post') await steer(page, 'clock/follow', {now: await page.evaluate(() => Date.now())});
  const path = operation.includes('/') ? operation : `messenger/${operation}`;
  const url = new URL(`/peer/control/${path}`, page.url()).href;
  return (await page.request.post(url, {data: values})).json();
}

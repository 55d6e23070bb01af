import {type Browser, chromium, type Page} from 'playwright-core';
import {afterAll, beforeAll, inject} from 'vitest';

/** Opens the app in a phone-sized page of its own; a test file's pages are closed at its end. */
export function phone(): () => Promise<Page> {
  let browser: Browser;
  beforeAll(async () => {
    browser = await chromium.connect(inject('browser'));
  });
  afterAll(() => browser?.close());
  return async () => {
    const context = await browser.newContext({
      viewport: {width: 412, height: 915},
      hasTouch: true,
      isMobile: true,
      locale: 'vi-VN',
      timezoneId: 'Asia/Ho_Chi_Minh',
    });
    context.setDefaultTimeout(10_000);
    const page = await context.newPage();
    await page.goto(inject('appUrl'));
    return page;
  };
}

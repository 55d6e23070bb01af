/*
 * Checks on a small window that each text field stays in view once it is tapped and the keyboard
 * has risen. Every case brings its own way to a screen and the least number of fields expected
 * there; the shared body prepares the stored state, opens the app with a simulated keyboard and
 * tries the fields in turn.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups} from '../peers/messenger/group-messages.json';
import {isInView, phone, steer} from './phone';

const openPage = phone();
const SMALL = {width: 360, height: 640};
const GROUP = groups[0] ?? {id: '', name: ''};

const openTab = (page: Page, name: string) => page.getByRole('tab', {name, exact: true}).tap();

test.each([
  {
    place: 'a conversation',
    fields: 1,
    async open(page: Page) {
      await openTab(page, 'Tin nhắn');
      await page.getByRole('button', {name: GROUP.name}).first().tap();
      await page.getByRole('textbox', {name: 'Tin nhắn', exact: true}).waitFor();
    },
  },
  {place: 'a ride for others', fields: 2, open: (page: Page) => openTab(page, 'Bắn cuốc')},
  {
    place: 'the filter editor',
    fields: 4,
    async open(page: Page) {
      await openTab(page, 'Bộ lọc');
      await openTab(page, 'Thủ công (0)');
      await page.getByRole('button', {name: '+ Tạo bộ lọc tuyến mới'}).tap();
      await page.getByRole('button', {name: /^Tuỳ chọn thêm/}).tap();
    },
  },
])('the keyboard covers no field of $place', async ({open, fields}) => {
  const page = await openPage('peer/zalo/chat', SMALL); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  const state = {selectedZaloGroupIds: [GROUP.id], driverProfile: {onboardingCompleted: true}};
  await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(state));
  await page.goto(new URL('/?keyboard=300', page.url()).href);
  await open(page);
  await page.waitForTimeout(600); // What has just come under the thumb takes no tap.

  // Takes the fields present now, without waiting for more, which is why each screen must be fully
  // open first.
  const all = await page.getByRole('textbox').all();
  // Without this an empty screen would pass, since the loop would have nothing to try.
  expect(all.length).toBeGreaterThanOrEqual(fields);
  for (const field of all) {
    await field.tap();
    await page.waitForTimeout(500); // The keyboard rises.
    expect(await isInView(field), (await field.getAttribute('aria-label')) ?? '').toBe(true);
    // Lets the keyboard go down again, so that the next field is not tried in a view already moved
    // for this one.
    await field.blur();
    await page.waitForTimeout(500);
  }
});

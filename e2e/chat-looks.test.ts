/*
 * Walks through a conversation, its message sheet and its other states, and gathers what cannot be
 * read or hit.
 */
import {expect, test} from 'vitest';
import {faultsOnTheWay} from './find-faults';
import {PHONE, phone, show} from './phone';

const openPage = phone();

test('all can be read and hit in both themes', async () => {
  const page = await openPage('?chat&theme=light');
  const {faults, look} = faultsOnTheWay(page);
  await page.getByRole('button', {name: 'Tuỳ chọn tin nhắn', exact: true}).first().click();
  await page.waitForTimeout(400);
  await look('sheet');
  await page.getByRole('button', {name: 'Đóng bảng tuỳ chọn'}).last().click();
  // The wheel scrolls what lies under the pointer, so it is moved over the messages first.
  await page.mouse.move(PHONE.width - 100, PHONE.height / 2);
  for (let screen = 0; screen < 7; screen++) {
    await look(`screen ${screen}`);
    await page.mouse.wheel(0, -600);
    await page.waitForTimeout(150);
  }
  for (const state of STATES) {
    await show(page, state);
    await page.getByRole('button').first().waitFor();
    await look(state);
  }
  // Judged at the very end, so that one run lists the faults of all the looks.
  expect(faults).toEqual([]);
});

/** What else a conversation and its composer can be like. */
const STATES = [
  'list',
  'search,writing',
  'names,photo,strip',
  'loading,recording,transcribing',
  'none,unsent',
  'customer,none,dictating',
];

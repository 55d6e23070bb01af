/*
 * Presses buttons and switches in a browser and checks that the message which follows neither
 * hides nor shifts the controls around it. A prepared page comes from start, which seeds the app's
 * stored state; watchControls then takes a snapshot inside the page, and its handle is asked after
 * the press what has been disturbed. The snapshot therefore belongs after all scrolling and before
 * the click. A separate case taps by coordinates twice in a row, to see that a message from the
 * first tap does not swallow the second.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups} from '../peers/messenger/group-messages.json';
import {phone, steer, WINDOWS} from './phone';

const openPage = phone();
/** Its name fills three lines of a message. */
const GROUP = groups.reduce((longest, group) => (group.name.length > longest.name.length ? group : longest));

async function start(viewport: {width: number; height: number}) {
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  const state = {selectedZaloGroupIds: [GROUP.id], driverProfile: {onboardingCompleted: true}};
  // Local storage belongs to the origin, so what is written on the chat page is there when the app
  // at the root loads next. Written after that load, the state could come too late for the app's
  // start.
  await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(state));
  await page.goto(new URL('/', page.url()).href);
  return page;
}

/** All that can be pressed now, and where. Afterwards it tells what of it has moved or lies below something else. */
const watchControls = (page: Page) =>
  page.evaluateHandle(() => {
    // Measured from the window's edge, not the document's, so scrolling counts as movement as
    // well.
    const middle = (control: Element) => {
      const {x, y, width, height} = control.getBoundingClientRect();
      return {x: x + width / 2, y: y + height / 2};
    };
    // An icon or label inside the control may be the topmost element, hence contains. Outside the
    // window elementFromPoint gives null, and contains(null) is false, so controls out of sight
    // are not free.
    const isFree = (control: Element) => {
      const {x, y} = middle(control);
      return control.contains(document.elementFromPoint(x, y));
    };
    /** By the end of its list, which can be scrolled. */
    function isCut(control: Element) {
      // The nearest ancestor that scrolls decides, and the search ends there. If that list ends at
      // 600 and the control's middle lies at 610, the control is cut, and a message is not blamed
      // for it.
      for (let at = control.parentElement; at; at = at.parentElement) {
        if (/auto|scroll/.test(getComputedStyle(at).overflowY))
          return at.getBoundingClientRect().bottom < middle(control).y;
      }
      return false;
    }
    const seen = [...document.querySelectorAll('[role=button], [role=switch], [role=tab], [role=radio], input')]
      .filter(isFree)
      .map(control => ({control, name: control.getAttribute('aria-label') ?? control.textContent, ...middle(control)}));
    return {
      count: seen.length,
      // Controls that the press itself took out of the document are skipped. Positions are
      // compared without tolerance, so a shift by a fraction of a pixel is reported too.
      findDisturbed: () =>
        seen
          .filter(({control}) => control.isConnected && !isCut(control))
          .filter(({control, x, y}) => !isFree(control) || middle(control).x !== x || middle(control).y !== y)
          .map(({name}) => name),
    };
  });

const tab = (page: Page, name: string) => page.getByRole('tab', {name, exact: true}).click();
const openSettings = async (page: Page, row: RegExp) => {
  await tab(page, 'Cài đặt');
  await page.getByRole('button', {name: row}).click();
};

test.each(WINDOWS)('at $width × $height a message covers and moves nothing that can be pressed', async viewport => {
  const page = await start(viewport);
  const presses: {open: () => Promise<void>; control: string | RegExp; says: RegExp}[] = [
    {open: () => tab(page, 'Canh cuốc'), control: /^(Tắt|Bật) loa đọc cuốc/, says: /loa đọc cuốc/},
    {open: () => tab(page, 'Bắn cuốc'), control: 'Lưu vào kho nháp cuốc', says: /Nhập nội dung cuốc/},
    {open: () => openSettings(page, /^Mở cài đặt trả lời/), control: 'Trả lời kèm @nhắc tên', says: /@nhắc tên/},
  ];
  for (const {open, control, says} of presses) {
    await open();
    await page.waitForTimeout(700); // A sheet has risen.
    const pressed = page
      .getByRole('switch', {name: control})
      .or(page.getByRole('button', {name: control}))
      .first();
    // A click scrolls by itself when it has to, and after the snapshot that would look as if the
    // message had moved everything.
    await pressed.scrollIntoViewIfNeeded();
    const controls = await watchControls(page);
    await pressed.click();
    await page.getByRole('alert', {name: says}).waitFor();
    // An empty snapshot would find nothing disturbed and pass, so a minimum of watched controls is
    // asked for.
    expect(await controls.evaluate(({count}) => count)).toBeGreaterThan(5);
    expect(await controls.evaluate(({findDisturbed}) => findDisturbed()), `${control}`).toEqual([]);
  }
});

test('a tap that was under way when a message came reaches the button that it was meant for', async () => {
  const page = await openPage('?rides&theme=light', {width: 360, height: 800});
  const accept = page.getByRole('button', {name: 'Nhận chuyến', exact: true}).nth(1);
  await accept.evaluate(button => button.scrollIntoView({block: 'end'}));
  await page.waitForTimeout(700);
  // Measured once, before either tap: the second goes to this spot whatever the first has brought
  // on the screen.
  const {x = 0, y = 0, width = 0, height = 0} = (await accept.boundingBox()) ?? {};
  const history = await page.getByRole('button', {name: /^Lịch sử cuốc/}).boundingBox();
  const accepted = page.getByRole('tab', {name: 'Đã nhận'});
  const before = await accepted.getAttribute('aria-valuetext');
  await page.touchscreen.tap((history?.x ?? 0) + 20, (history?.y ?? 0) + 20); // Which only says something.
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  await page.getByRole('alert').waitFor();
  // The tab's value is compared with the one read before the taps, and polled because the ride is
  // accepted some time after the tap.
  await expect.poll(() => accepted.getAttribute('aria-valuetext')).not.toBe(before);
});

test('a long message leaves a switch where it is, and the next one follows at once', async () => {
  const page = await start({width: 360, height: 640});
  await tab(page, 'Tin nhắn');
  await page.getByRole('button', {name: GROUP.name}).first().click();
  await page.getByRole('button', {name: `Cài đặt nhóm ${GROUP.name}`}).click();
  const notifications = page.getByRole('switch', {name: 'Nhận thông báo từ nhóm'});
  // A trial does all that a click does before pressing, scrolling included, so the snapshot sees
  // the final place.
  await notifications.click({trial: true});
  const controls = await watchControls(page);
  await notifications.click();
  await page.getByRole('alert', {name: `Đã tắt thông báo cho nhóm “${GROUP.name}”.`}).waitFor();
  expect(await controls.evaluate(({findDisturbed}) => findDisturbed())).toEqual([]);
  await notifications.click();
  await page.getByRole('alert', {name: `✓ Đã bật thông báo cho nhóm “${GROUP.name}”.`}).waitFor();
  // The second message has to replace the first, not stand beside it.
  expect(await page.getByRole('alert').count()).toBe(1);
});

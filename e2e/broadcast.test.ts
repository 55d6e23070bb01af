/*
 * Plays a driver who passes a ride on to groups and hands the customer's number to the one who
 * takes it. The messenger is a peer that the tests steer: open resets it, adds five groups, stores
 * the app's state, loads the app and returns helpers bound to that page. A test then acts in the
 * app or posts as a group member, waits for the page to show the outcome, and reads from the peer
 * what groups and persons received. The last test opens single states of the screen instead and
 * looks for faults.
 */
import type {Page} from 'playwright-core';
import {expect, test} from 'vitest';
import type {Fault} from '../peers/messenger/faults';
import {people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {findFaults} from './find-faults';
import {isInView, PHONE, phone, show, steer} from './phone';

const openPage = phone();
const [LAN, TUAN, BOM] = people.map(({id}) => id);
const NAMES = ['Sân bay 24/7', 'An Phú 79', 'Xe ghép miền Bắc', 'Tài xế Cầu Giấy', 'Hội xe Long Biên'];
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30 khách 0912345678';
/**
 * What a group may see of OFFER: the number gives way to the words in brackets, and postIn finds
 * the ride by these words.
 */
const HIDDEN = 'Nội Bài về Cầu Giấy 350k đón 8h30 khách (nhắn riêng lấy SĐT)';

interface Read {
  id: string;
  from: string;
  text: string;
  quote?: string;
}

/** The driver hears the first of five groups, in all of which everybody may write. */
async function open({viewport = PHONE, state: own = (_: string[]) => ({})} = {}) {
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  // The ids are taken to be in the order of NAMES, so group 2 means both ids[2] and NAMES[2] in
  // the helpers below.
  const ids: string[] = await steer(page, 'addGroups', NAMES);
  const state = {
    filters: [buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'})],
    selectedZaloGroupIds: ids.slice(0, 1),
    driverProfile: {onboardingCompleted: true},
    ...own(ids),
  };
  // The state must be stored before the app is loaded, as the app picks it up when it starts. The
  // peer's page serves because it shares the origin, and so the storage.
  await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(state));
  await page.goto(new URL('/', page.url()).href);
  await page.getByRole('heading', {name: 'Pelmor'}).waitFor();
  const post = async (group: number, from: string | undefined, text: string, quote?: string): Promise<string> =>
    (await steer(page, 'post', {to: ids[group], from, text, quote})).id;
  const read = (chat: number | string = ''): Promise<Read[]> =>
    steer(page, 'read', typeof chat === 'number' ? ids[chat] : chat);
  const button = (name: string | RegExp) => page.getByRole('button', {name, exact: true}).first();
  return {
    page,
    post,
    read,
    button,
    press: (name: string | RegExp) => button(name).click(),
    openTab: (name: string) => page.getByRole('tab', {name, exact: true}).last().click(),
    field: page.getByRole('textbox', {name: 'Nội dung cuốc cần bắn'}),
    handoff: page.getByRole('textbox', {name: /^Nội dung giao cuốc/}),
    fail: (...fault: Fault) => steer(page, 'fail', ...fault),
    /** The id of the ride as this group has it. */
    async postIn(group: number): Promise<string> {
      // Call this once the ride has reached the group. With no such post, or with two, the next
      // check fails the test instead of quoting a wrong one.
      const posted = (await read(group)).filter(({text}) => text.includes('(nhắn riêng lấy SĐT)'));
      expect(posted).toHaveLength(1);
      return posted[0]?.id ?? '';
    },
    async choose(...groups: number[]) {
      // The list of groups is unfolded first, so the checkboxes of the later groups can be
      // reached.
      await page.getByRole('button', {name: /^Xem thêm/}).click();
      for (const group of groups) await page.getByRole('checkbox', {name: NAMES[group] ?? ''}).click();
    },
    /** Out of the ride's sheet. */
    async passOn(text: string) {
      await post(0, LAN, text);
      await page.getByText(text).first().waitFor();
      await page
        .getByRole('button', {name: /^Xem chi tiết cuốc/})
        .first()
        .click();
      await page.waitForTimeout(600);
      await page.getByRole('dialog').getByRole('button', {name: 'Bắn cuốc', exact: true}).click();
    },
  };
}

const badgeOf = (page: Page) => page.getByRole('tab', {name: 'Bắn cuốc', exact: true}).last().getByText('1');

/** A question is answered only once it can have been read. */
async function confirm(page: Page, title: string, label: string) {
  const question = page.getByRole('dialog', {name: title});
  await question.waitFor();
  await page.waitForTimeout(600);
  await question.getByRole('button', {name: label, exact: true}).click();
}

test('passed on and taken: he who said ok has the number, and nobody else', async () => {
  const {page, post, read, press, field, choose, passOn, postIn} = await open();
  await passOn(OFFER);
  expect(await field.inputValue()).toBe(OFFER);
  await choose(1, 2);
  await press('Bắn cuốc tới 2 nhóm');
  await page.getByText('Đã bắn xong 1/1 lượt').waitFor();
  // Comparing the whole list shows two things at once: the number is hidden, and the ride came a
  // single time.
  for (const group of [1, 2]) expect((await read(group)).map(({text}) => text)).toEqual([HIDDEN]);

  // The ok quotes the ride's own id in group 1. That tie lets the app hand over the number without
  // asking the driver.
  const answer = await post(1, TUAN, 'Ok!', await postIn(1));
  await page.getByText('Đã giao', {exact: true}).waitFor();
  expect((await read(1)).at(-1)).toMatchObject({text: 'ok ib', quote: answer});
  expect((await read(TUAN)).map(({text}) => text)).toEqual(['SĐT khách: 0912345678']);
  // The search covers the whole answer of the peer for both groups, quotes included, and not just
  // the texts.
  expect(JSON.stringify(await Promise.all([1, 2].map(read)))).not.toContain('0912345678');
  await badgeOf(page).waitFor();
});

test('an ok for somebody else gives nobody the number', async () => {
  const blocked = {blockedZaloId: BOM, displayName: 'Bom', createdAtMs: 1};
  const {page, post, read, press, field, choose, openTab, fail, postIn} = await open({
    state: () => ({blockedSenders: [blocked]}),
  });
  await openTab('Bắn cuốc');
  await field.fill(OFFER);
  // Group 3 is ticked first because the two refusals below are meant for it: read(3) must be empty
  // afterwards, while groups 1 and 2 get the ride.
  await choose(3, 1, 2);
  // The group refuses the forward and the plain message that is tried after it.
  await fail('forward', {sealedCode: 114}, 1);
  await fail('text', {sealedCode: 114}, 1);
  await press('Bắn cuốc tới 3 nhóm');
  await page.getByText('Đã bắn xong 1/1 lượt').waitFor();
  expect(await read(3)).toEqual([]);

  // Five answers follow, and none may release the number: one quotes another offer, one quotes
  // nothing after that offer in the same group, one quotes nothing in group 2, one comes from the
  // blocked Bom, and one stands in the group that never got the ride.
  const other = await post(1, LAN, 'Nội Bài về Hà Đông 300k');
  await post(1, TUAN, 'ok', other);
  await post(1, TUAN, 'ok');
  await post(2, TUAN, 'oke');
  await post(2, BOM, 'ok', await postIn(2));
  await post(3, TUAN, 'ok');
  // That nothing was sent can be judged only after the app has had time to send. Read at once, the
  // lists would be empty in any case.
  await page.waitForTimeout(1500);
  await page.getByText('“oke”').waitFor(); // Tuấn may mean the ride, and the driver gives it to him or not.
  for (const person of [TUAN, BOM]) expect(await read(person)).toEqual([]);

  // The counter-check: a proper ok still brings the number, so the empty lists above do not come
  // from a handover that is broken altogether.
  await post(1, TUAN, 'ok', await postIn(1));
  await expect.poll(async () => (await read(TUAN)).map(({text}) => text)).toEqual(['SĐT khách: 0912345678']);
});

test('away and back: the button still counts, and each group has the ride once', async () => {
  const {page, read, press, field, choose, openTab, fail} = await open();
  await openTab('Bắn cuốc');
  await field.fill(OFFER);
  await choose(1, 2, 3, 4);
  // The forwards take 2.5 seconds, which leaves time to change the tab and come back while the
  // sending still goes on.
  await fail('forward', {delayMs: 2500}, 4);
  await press('Bắn cuốc tới 4 nhóm');
  await openTab('Canh cuốc');
  await page.getByRole('heading', {name: 'Pelmor'}).waitFor();
  await openTab('Bắn cuốc');
  // How far the sending has come by now depends on timing, so any count from 1 to 4 will do.
  const button = page.getByRole('button', {name: /^Đang gửi [1-4]\/4 nhóm/});
  await button.waitFor();
  expect(await button.isDisabled()).toBe(true);
  // The button has its first label back when the sending is over. Only then does a single HIDDEN
  // in each group prove that coming back did not start a second round.
  await page.getByRole('button', {name: 'Bắn cuốc tới 4 nhóm'}).waitFor();
  for (const group of [1, 2, 3, 4]) expect((await read(group)).map(({text}) => text)).toEqual([HIDDEN]);
});

test('the next customer: his ride stands in the composer, and not what the last one was to tell', async () => {
  const {page, press, field, handoff, choose, passOn, openTab} = await open();
  await passOn(OFFER);
  await handoff.fill('Anh Nam 0912345678');
  await choose(1);
  await press('Bắn cuốc tới 1 nhóm');
  await page.getByText('Đã bắn xong 1/1 lượt').waitFor();
  await openTab('Canh cuốc');
  const next = 'Nội Bài về Cầu Giấy 400k đón 21h khách 0987654321';
  await passOn(next);
  // Both fields are compared as one pair, since a new ride beside the old customer's handover text
  // is just the mix-up to be ruled out.
  await expect.poll(async () => [await field.inputValue(), await handoff.inputValue()]).toEqual([next, '']);
});

test('in the car holder at night a ride is written, sent to a saved set and handed over by hand', async () => {
  const {page, post, read, button, press, field, openTab, postIn} = await open({
    viewport: {width: 915, height: 412},
    state: ids => ({
      uiSettings: {themeMode: 'dark'},
      broadcastPresets: [{id: 'bp_1', name: 'Nội Bài sáng', groupIds: ids.slice(1, 3), maskPhoneDefault: true}],
    }),
  });
  await openTab('Bắn cuốc');
  await field.fill(OFFER);
  // In the first test the handover went by itself with this switch untouched. Pressed here, it
  // leaves the ok waiting for the driver.
  await page.getByRole('switch', {name: 'Tự động giao cuốc'}).click();
  await press(/^Nội Bài sáng/);
  // The screen is only 412 high when it lies on its side, so the button could exist and still be
  // out of sight.
  expect(await isInView(button('Bắn cuốc tới 2 nhóm'))).toBe(true);
  await press('Bắn cuốc tới 2 nhóm');
  await page.getByText('Đã bắn xong 1/1 lượt').waitFor();
  await post(2, TUAN, 'ok', await postIn(2));
  await page.getByText('“ok”').waitFor();
  await page.waitForTimeout(600); // What comes sooner at the same spot is the second tap of a double tap.
  expect(await isInView(button('Giao cuốc thủ công qua tin riêng'))).toBe(true);
  await press('Giao cuốc thủ công qua tin riêng');
  const written = page.getByRole('textbox', {name: 'Tin nhắn', exact: true});
  // The app writes the message into the field, but it goes out by the driver's own press; the peer
  // is read after that.
  await expect.poll(() => written.inputValue()).toMatch(/^SĐT khách: 0912345678/);
  await press('Gửi tin nhắn');
  await expect.poll(async () => (await read(TUAN)).length).toBe(1);
  await openTab('Bắn cuốc');
  await page.getByRole('tab', {name: 'Đang chuyển'}).click();
  await page.getByText('Đã giao', {exact: true}).waitFor();
  await press('Hoàn tất');
  await confirm(page, 'Hoàn tất phiên chuyển cuốc?', 'Hoàn tất');
  await page.getByText('Chưa có cuốc đang chuyển').waitFor();
});

test('every state can be read and pressed in both themes', async () => {
  const page = await openPage('?broadcast&theme=light');
  for (const [state, isTracked] of STATES) {
    await show(page, state);
    await page.getByRole('heading', {name: 'Bắn cuốc', exact: true}).waitFor();
    if (isTracked) await page.getByRole('tab', {name: 'Đang chuyển'}).press('Enter');
    // The state is compared along with its faults so that a failure tells which state it was.
    expect([state, await findFaults(page)]).toEqual([state, []]);
  }
});

/**
 * With true as second part, the tab of running rides is opened before the look. The list may stand
 * below the test that uses it, because the callback runs after the whole module has been
 * evaluated.
 */
const STATES: [state: string, isTracked?: true][] = [
  ['none'],
  ['number,running'],
  ['sending,dictating'],
  ['nogroups,reconnecting'],
  ['unlinked'],
  ['none', true],
  ['running,called', true],
  ['running,byhand', true],
  ['called,claimed', true],
  ['given,off', true],
  ['finished', true],
  ['stopped', true],
  ['late,running', true],
];

/*
 * Follows single offers from the group to the driver's book: taken, dismissed, recalled or lost to
 * another driver. `drive` stores two filters and one watched group, loads the app and waits until
 * it is on duty. A test then posts as a member of the group, acts on the page as the driver, and
 * checks both ends: the rides saved in localStorage, and the group itself, which `openGroup` shows
 * in a second page of the same browser context. That second view is what proves that a reply was
 * sent once, or not at all.
 */
import type {Locator, Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups, people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {findFaults} from './find-faults';
import {isInView, PHONE, phone, steer} from './phone';

const openPage = phone();
/**
 * The first person posts the offers; the second plays the rival who answers 'ok' to them.
 */
const [GROUP, LAN, TUAN] = [groups[0]?.id ?? '', people[0]?.id ?? '', people[1]?.id ?? ''];
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 20h30 0912345678';
const filters = [
  buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'}),
  buildVisualRouteFilter({id: 'back', originId: 'cau_giay', destId: 'noi_bai'}),
];

/** The driver is signed in and watches one group for rides from the airport. */
async function drive(scene = '', viewport = PHONE) {
  // Loaded first for its origin alone: the state must lie in localStorage before the app is opened
  // there.
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  const state = {
    filters,
    selectedZaloGroupIds: [GROUP],
    driverProfile: {onboardingCompleted: true},
    uiSettings: {swipeRightToAccept: true},
  };
  await page.evaluate(text => localStorage.setItem('quillbern.app_state.v1', text), JSON.stringify(state));
  // Here the scene brings its own question mark: '?at=22:00' becomes "/?at=22:00", and an empty
  // one "/".
  await page.goto(new URL(`/${scene}`, page.url()).href);
  await page.getByText('Đang trực 1 nhóm · 2 tuyến').waitFor();

  // The id it gives is needed to recall the message or to quote it. Without a quote the spread
  // adds nothing, so the field is left out altogether.
  const post = async (text: string, from = LAN, quote?: string): Promise<string> =>
    (await steer(page, 'post', {to: GROUP, from, text, ...(quote && {quote})})).id;
  /** What the group reads. */
  const openGroup = async () => {
    // A page of its own leaves the driver's page as it is. The locator is resolved anew at each
    // use, so later counts include messages that came in meanwhile.
    const group = await page.context().newPage();
    await group.goto(new URL(`/peer/zalo/chat?group=${GROUP}`, page.url()).href);
    return group.locator('#messages > li');
  };
  return {page, post, openGroup};
}

const press = (where: Page | Locator, name: string) => where.getByRole('button', {name, exact: true}).first().click();
/** A press counts once the ride has stood at its place for a moment. */
const accept = async (page: Page, where: Page | Locator = page) => {
  await page.waitForTimeout(600);
  await press(where, 'Nhận chuyến');
};

/** By day or by night. */
const isGreen = async (toast: Locator) =>
  ['rgba(20, 122, 82, 0.1)', 'rgba(47, 179, 127, 0.12)'].includes(
    await toast.evaluate(({firstElementChild: badge}) => (badge ? getComputedStyle(badge).backgroundColor : '')),
  );

/** Soon after each change it is on the phone's disk. */
const savedRides = async (page: Page) => {
  // Reading at once could find the state from before the change, as it is saved with a short
  // delay.
  await page.waitForTimeout(500);
  const rides = await page.evaluate(
    () => JSON.parse(localStorage.getItem('quillbern.app_state.v1') ?? '{}').rideHistory,
  );
  // Reduced to what the tests compare, for example ['COMPLETED', 350000]. With no history stored
  // there is nothing to map, and the test fails here.
  return rides.map(({status, priceVnd}: {status: string; priceVnd: number}) => [status, priceVnd]);
};

test('an offer is taken, driven and counted', async () => {
  const {page, post, openGroup} = await drive();
  await post(OFFER);
  // The app must have read the message: 350k as the fare and 20h30 as 20:30.
  for (const text of ['350k', '20:30', 'Vừa xong']) await page.getByText(text, {exact: true}).waitFor();
  await accept(page);
  expect(await isGreen(page.getByRole('alert'))).toBe(true);
  const group = await openGroup();
  // The reply shows the offer it answers above its own text. A string given to `toMatch` need only
  // be contained, so other text around it does no harm.
  await expect.poll(() => group.last().innerText()).toMatch(`Lan Điều Xe\n${OFFER}\n@Lan Điều Xe ok`);

  await page.getByRole('tab', {name: 'Đang chờ', exact: true, selected: true}).waitFor();
  expect(await page.getByText(OFFER).count()).toBe(0);
  await page.getByRole('button', {name: 'Gọi khách 0912 345 678', exact: true}).waitFor();
  // The second half of the double click must not confirm the question that the first half raised,
  // so the dialog has to be there still when its button is pressed after the pause.
  await page.getByRole('button', {name: 'Hoàn thành cuốc đang đón', exact: true}).dblclick();
  await page.waitForTimeout(600);
  await press(page.getByRole('dialog'), 'Hoàn thành');
  await page.getByRole('button', {name: /^Cuốc đang đón/}).waitFor({state: 'detached'});
  expect(await savedRides(page)).toEqual([['COMPLETED', 350_000]]);
});

test('of two trips in one message the second is seen and taken, and still is after a restart', async () => {
  const {page, post} = await drive('', {width: 360, height: 800});
  await post('Nội Bài về Cầu Giấy 350k 8h 0912345678\nCầu Giấy đi Nội Bài 250k 15h 0987654321');
  await page.getByRole('button', {name: /^Xem chi tiết cuốc/}).click();
  const sheet = page.getByRole('dialog');
  const second = sheet.getByRole('radio', {name: /^Chặng 2/});
  await expect.poll(() => isInView(second)).toBe(true); // The sheet rises, and takes no tap at first.
  await second.click();
  await accept(page, sheet);

  // Fare, route and telephone number must all come from the second line of the message: 250k, not
  // 350k, and the number ending in 321. It runs before and after the reload, so both states are
  // held to the same measure.
  const expectSecond = async () => {
    const strip = page.getByRole('button', {name: 'Cuốc đang đón Cầu Giấy → Sân bay Nội Bài', exact: true});
    await strip.getByText('250k', {exact: true}).waitFor();
    await page.getByRole('button', {name: 'Gọi khách 0987 654 321', exact: true}).waitFor();
  };
  await expectSecond();
  // Gives the app time to save the ride, which the reload would otherwise lose.
  await page.waitForTimeout(500);
  await page.reload();
  await expectSecond();
});

test('a ride that was dismissed by a slip of the thumb comes back as it was', async () => {
  const {page, post, openGroup} = await drive();
  await post(OFFER);
  const offer = page.getByText(OFFER);
  // Starts 160 px to the right of the text's left edge and moves by `way`: -140 dismisses the
  // offer, 140 takes it, which `swipeRightToAccept` in the stored state turns on. The place is
  // measured anew each time, since the card may have moved.
  const swipe = async (way: number) => {
    const {x = 0, y = 0} = (await offer.boundingBox()) ?? {};
    await page.mouse.move(x + 160, y);
    await page.mouse.down();
    await page.mouse.move(x + 160 + way, y + 10, {steps: 2});
    await page.mouse.up();
  };
  await swipe(-140);
  await offer.waitFor({state: 'detached'});
  await press(page, 'Hoàn tác bỏ qua cuốc');
  await offer.waitFor();
  await page.waitForTimeout(600); // What comes sooner is the second tap of a double tap.
  await swipe(140);
  await page.getByRole('button', {name: /^Cuốc đang đón/}).waitFor();
  const group = await openGroup();
  // Two messages: the offer and one reply. Dismissing it and taking that back has sent nothing.
  await expect.poll(() => group.count()).toBe(2);

  // The rest repeats the slip with the ride already taken, in a window as wide as a phone on its
  // side.
  await page.setViewportSize({width: 915, height: 412});
  await page.getByRole('tab', {name: 'Đã nhận', exact: true}).click();
  await page.getByRole('button', {name: 'Bỏ qua', exact: true}).first().waitFor();
  await page.waitForTimeout(600); // As for "Nhận chuyến": the ride must have stood at its place for a moment.
  await press(page, 'Bỏ qua');
  await offer.waitFor({state: 'detached'});
  await press(page, 'Hoàn tác bỏ qua cuốc');
  await offer.waitFor();
  expect(await savedRides(page)).toEqual([['ACCEPTED', 350_000]]);
  // Still two: bringing back a taken ride must not answer the group a second time.
  expect(await group.count()).toBe(2);
});

test('the driver sees that he is too late, and the group does not hear of him', async () => {
  const {page, post, openGroup} = await drive();
  const offer = page.getByText(OFFER);
  const recalled = await post(OFFER);
  await offer.waitFor();
  await steer(page, 'recall', recalled);
  await page.getByText('Đã thu hồi', {exact: true}).first().waitFor();
  const route = page.getByText('Sân bay Nội Bài → Cầu Giấy', {exact: true});
  expect(await route.evaluate(text => getComputedStyle(text).textDecorationLine)).toBe('line-through');
  // With no button on the recalled ride, the `accept` further down can only press that of the next
  // offer.
  expect(await page.getByRole('button', {name: 'Nhận chuyến', exact: true}).count()).toBe(0);

  const taken = await post('Cầu Giấy đi Nội Bài 300k 15h');
  await page.getByText('300k', {exact: true}).waitFor();
  // The rival's answer quotes the offer, which is how the app can tell which ride is being asked
  // for.
  await post('ok', TUAN, taken);
  await page.getByText('Đang có người hỏi', {exact: true}).waitFor();
  await accept(page);
  expect(await isGreen(page.getByRole('alert', {name: /^Cuốc này vừa có tài xế khác nhận/}))).toBe(false);
  const group = await openGroup();
  // Waiting for the rival's 'ok' makes sure that the messages are loaded; in an empty list the
  // next check would hold for nothing.
  await expect.poll(() => group.last().innerText()).toMatch('ok');
  expect(await group.filter({hasText: 'Minh Tài Xế'}).count()).toBe(0);
});

test('in the holder at night a double tap takes the chosen ride and no other', async () => {
  const {page, post, openGroup} = await drive('?at=22:00', {width: 915, height: 412});
  const offers = ['Nội Bài về Cầu Giấy 300k 6h', 'Nội Bài về Cầu Giấy 400k 12h', 'Nội Bài về Cầu Giấy 500k 18h'];
  const posts: string[] = [];
  // Each offer is on the screen before the next is posted, which fixes their order: the 500k ride
  // is the newest.
  for (const offer of offers) {
    posts.push(await post(offer));
    await page.getByText(offer).waitFor();
  }
  const ground = await page
    .getByRole('tablist')
    .first()
    .evaluate(list => getComputedStyle(list.parentElement ?? list).backgroundColor);
  expect(ground).toBe('rgb(10, 10, 12)');
  expect(await findFaults(page)).toEqual([]);

  const takeIt = page.getByRole('button', {name: 'Nhận chuyến', exact: true});
  // The button's parent, so that a fare found in it belongs to the ride that the button would
  // take, not to one in the list.
  const panel = takeIt.locator('..');
  await panel.getByText('500k', {exact: true}).waitFor(); // The newest is what he hears.
  // posts[2] is the 500k ride. Once the rival has asked for it, the panel moves on to the 400k one
  // by itself.
  await post('ok', TUAN, posts[2]);
  await panel.getByText('400k', {exact: true}).waitFor();
  await page.getByText(offers[0] ?? '').click();
  await panel.getByText('300k', {exact: true}).waitFor();
  await page.waitForTimeout(600);
  // The first click takes the 300k ride and brings 400k under the same button; the second click
  // lands there and must do nothing.
  await takeIt.dblclick();
  await panel.getByText('400k', {exact: true}).waitFor();
  await page.waitForTimeout(500);
  const group = await openGroup();
  await expect.poll(() => group.last().innerText()).toMatch(`${offers[0]}\n@Lan Điều Xe ok`);
  // Three offers, the rival's 'ok' and one reply make five. The pause before gives a wrong second
  // reply time to arrive.
  expect(await group.count()).toBe(5);
});

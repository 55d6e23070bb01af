/*
 * Lets a driver read and write in his conversations while a steered peer plays the messenger. Each
 * test calls open, which resets the peer, posts what should be there beforehand, stores the app's
 * state and chat history, and loads the app on its list of conversations. From then on others
 * speak through post and react, disturbances come through fail, and the driver acts through the
 * page. What he sees is checked on the page, what really went out by read, since the two can
 * differ when a request fails.
 */
import type {Locator, Page} from 'playwright-core';
import {expect, test} from 'vitest';
import type {Fault} from '../peers/messenger/faults';
import {groups, people} from '../peers/messenger/group-messages.json';
import {buildVisualRouteFilter} from '../src/core/filters/build-visual-route-filter';
import {PHONE, phone, steer} from './phone';

const openPage = phone();
const [GROUP, OTHER] = [groups[0] ?? {id: '', name: ''}, groups[1] ?? {id: '', name: ''}];
const [LAN, TUAN] = [people[0] ?? {id: '', name: ''}, people[1] ?? {id: '', name: ''}];
const HOLDER = {width: 915, height: 412};
const OFFER = 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678';
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/**
 * A message as the peer gives it back: quote is the id of the quoted message, mentions are ids of
 * persons, and type tells a text ('webchat') from 'chat.photo' and 'chat.voice'. A recalled
 * message stays in the list with isRecalled set.
 */
interface Read {
  from: string;
  type: string;
  text: string;
  quote?: string;
  mentions?: string[];
  isRecalled: boolean;
  reactions: string[];
}

/** The driver watches two groups and looks at his conversations. */
async function open(scene = '', viewport = PHONE, posted: object[] = [], stored: object[] = []) {
  const page = await openPage('peer/zalo/chat', viewport); // Where no app writes down what it knew before.
  await steer(page, 'reset');
  // These are posted before the app starts, one after the other to keep their order. What a
  // message brings along wins over the group and sender given here.
  for (const message of posted) await steer(page, 'post', {to: GROUP.id, from: LAN.id, ...message});
  const state = {
    filters: [buildVisualRouteFilter({id: 'home', originId: 'noi_bai', destId: 'cau_giay'})],
    selectedZaloGroupIds: [GROUP.id, OTHER.id],
    driverProfile: {onboardingCompleted: true},
  };
  await page.evaluate(
    ([app = '', chat = '']) => {
      localStorage.setItem('quillbern.app_state.v1', app);
      localStorage.setItem('quillbern.chat_history.v1', chat);
    },
    [state, stored].map(value => JSON.stringify(value)),
  );
  // The scene goes into the address, which is how a test asks for things like a refused location.
  await page.goto(new URL(`/${scene}`, page.url()).href);
  await openTab(page, 'Tin nhắn');
  await page.getByText('Đang theo dõi 2 nhóm').waitFor();
  await row(page, GROUP.name).waitFor();
  const press = (name: string | RegExp) => button(page, name).click();
  /** What has just come under the thumb takes no press: it may be the second tap of a double tap. */
  async function pressLater(name: string | RegExp) {
    await page.waitForTimeout(600);
    await press(name);
  }
  return {
    page,
    press,
    pressLater,
    field: page.getByRole('textbox', {name: 'Tin nhắn', exact: true}),
    // Gives back the id of the new message, which a later post can quote. Without more, Lan writes
    // into the first group.
    post: async (
      text: string,
      more: {from?: string; to?: string; quote?: string; voice?: string} = {},
    ): Promise<string> => (await steer(page, 'post', {to: GROUP.id, from: LAN.id, text, ...more})).id,
    /** What a group or a person has read. */
    read: (chat = GROUP.id): Promise<Read[]> => steer(page, 'read', chat),
    fail: (...fault: Fault) => steer(page, 'fail', ...fault),
    choosePhoto: async () => {
      // The listener must be there before the press, because the press is what opens the file
      // chooser.
      page.once('filechooser', chooser => chooser.setFiles({name: 'a.png', mimeType: 'image/png', buffer: PHOTO}));
      await pressLater('Chọn ảnh gửi nhanh');
    },
  };
}

const openTab = (page: Page, name: string) => page.getByRole('tab', {name, exact: true}).click();
const button = (where: Page | Locator, name: string | RegExp) => where.getByRole('button', {name, exact: true}).first();
/** In the list of conversations. */
const row = (page: Page, name: string) => page.getByRole('button').filter({hasText: name}).first();
/**
 * Something that is not drawn gives NaN, and comparisons with NaN are false, so a vanished row
 * cannot pass for one that stayed in its place.
 */
const topOf = async (shown: Locator) => (await shown.boundingBox())?.y ?? Number.NaN;
/** The bubble around a text. */
const bubble = (page: Page, text: string) =>
  page.locator('[tabindex="-1"]', {has: page.getByText(text, {exact: true})}).last();

async function swipeToReply(page: Page, text: string) {
  await page.waitForTimeout(600); // A room that has just opened takes no touch.
  const {x, y} = (await page.getByText(text, {exact: true}).last().boundingBox()) ?? {x: 0, y: 0};
  await page.mouse.move(x + 10, y + 8);
  await page.mouse.down();
  // The finger travels 120 pixels sideways and only 4 down, in two moves, so that it counts as a
  // swipe and not as scrolling or a tap.
  await page.mouse.move(x + 130, y + 12, {steps: 2});
  await page.mouse.up();
}

test('a word in the right place: the offer is quoted, its poster named, and the group reads it once', async () => {
  const {page, press, field, post, read} = await open();
  // The 95 old messages are opened once and so count as read. The five that come after the driver
  // has gone back to the list are the unread ones.
  for (let i = 1; i <= 95; i++) await post(`Cuốc cũ ${i}`);
  await row(page, GROUP.name).getByText('95', {exact: true}).waitFor();
  await row(page, GROUP.name).click();
  await page.getByText('Cuốc cũ 95', {exact: true}).waitFor();
  await press('Quay lại danh sách nhóm');
  const ids = [];
  for (let i = 1; i <= 5; i++) ids.push(await post(`Cuốc mới ${i}`));
  await row(page, GROUP.name).getByText('5', {exact: true}).waitFor();

  await row(page, GROUP.name).click();
  const line = page.getByText('Tin chưa đọc');
  const isAbove = async (text: string) => (await topOf(line)) < (await topOf(page.getByText(text, {exact: true})));
  await line.waitFor();
  expect(await page.getByText('Cuốc mới 5', {exact: true}).isVisible()).toBe(true);
  // Not above the last old message but above the first new one: the line stands exactly between
  // the two.
  expect([await isAbove('Cuốc cũ 95'), await isAbove('Cuốc mới 1')]).toEqual([false, true]);
  for (let i = 6; i <= 8; i++) await post(`Cuốc mới ${i}`);
  await page.getByText('Cuốc mới 8', {exact: true}).waitFor();
  // Messages that arrive while the room is open must not push the line further down.
  expect([await isAbove('Cuốc cũ 95'), await isAbove('Cuốc mới 1')]).toEqual([false, true]);

  await swipeToReply(page, 'Cuốc mới 4');
  await press(`@Nhắc tên ${LAN.name}`);
  await field.fill('ok em nhận');
  await press('Gửi tin nhắn');
  await bubble(page, `@${LAN.name} ok em nhận`).waitFor();
  // ids counts from 0, so ids[3] is 'Cuốc mới 4', the message that was swiped.
  const answer = {text: `@${LAN.name} ok em nhận`, quote: ids[3], mentions: [LAN.id]};
  // The list must match in length too, so a text sent twice would fail here.
  expect((await read()).filter(({text}) => text.includes('em nhận'))).toMatchObject([answer]);
  // Leaves time for the messenger's echo of the sent text, which could show up as a second bubble.
  await page.waitForTimeout(300);
  expect(await bubble(page, 'ok em nhận').count()).toBe(0); // It stands behind the name.
  // This search also finds the words inside a longer text, so a count of 1 means that the message
  // is drawn once, name and all.
  expect(await page.getByText('ok em nhận').count()).toBe(1);
});

test('reading back while the group talks on: nothing moves, and a quote leads to the very offer', async () => {
  const {page, press, post} = await open();
  const quoted = await post(OFFER);
  for (let i = 1; i <= 60; i++) await post(`Cuốc ${i}`);
  await post(OFFER, {from: TUAN.id}); // Drivers post the same words all day.
  await post('Cuốc này còn không chị', {from: TUAN.id, quote: quoted});
  await row(page, GROUP.name).click();
  await page.getByText('Cuốc này còn không chị').waitFor();

  await page.waitForTimeout(600); // What has just opened takes no touch.
  await page.mouse.move(200, 400);
  await page.mouse.wheel(0, -1500);
  // This button shows that the driver is away from the end. Only there must new messages leave his
  // place alone.
  await button(page, '↓ Tin mới nhất').waitFor();
  await page.waitForTimeout(300);
  const eye = page.getByText('Cuốc 40', {exact: true});
  const before = await topOf(eye);
  for (let i = 1; i <= 30; i++) await post(`Tin đến ${i}`);
  await page.waitForTimeout(500);
  // Thirty messages have come in below, and the row he reads may differ by less than 2 pixels,
  // which allows for rounding.
  expect(Math.abs((await topOf(eye)) - before)).toBeLessThan(2);

  await press('↓ Tin mới nhất');
  await page.getByText('Tin đến 30', {exact: true}).waitFor();
  await page.mouse.wheel(0, -2300);
  await button(page, 'Đi tới tin nhắn được trích dẫn').click();
  // 'Cuốc 1' was posted right after the quoted offer, so seeing it means that the list has reached
  // that far back.
  await page.getByText('Cuốc 1', {exact: true}).waitFor();
  const offer = bubble(page, OFFER);
  // Lan's and Tuấn's offers have the same words; the name in the bubble is what tells them apart.
  await expect.poll(() => offer.innerText()).toMatch(LAN.name);
  // The top of the offer must lie less than 350 pixels from 450, so between 100 and 800. At 120
  // the square is 108,900, below 122,500, and passes.
  await expect.poll(async () => ((await topOf(offer)) - 450) ** 2 < 350 ** 2).toBe(true);
});

test('the phone is full of messages: older ones come from the messenger all the same, and stay', async () => {
  // A minute ahead of the clock, all stored messages are newer than the one the peer holds, which
  // makes that one the older message to be fetched.
  const now = Date.now() + 60_000;
  // The ids are built with BigInt because milliseconds times ten million go far beyond the whole
  // numbers that a Number holds exactly.
  const stored = Array.from({length: 300}, (_, i) => ({
    msgId: String(BigInt(now + i) * 10_000_000n),
    cliMsgId: String(i),
    threadId: GROUP.id,
    groupName: GROUP.name,
    senderName: LAN.name,
    text: `Cuốc ${i}`,
    timestampMs: now + i,
  }));
  const {page, press} = await open('', PHONE, [{text: 'Cuốc hôm trước'}], stored);
  await row(page, GROUP.name).click();
  // Of the 300 messages 80 are shown at first, which leaves 220. A press brings 60 more, so the
  // button counts 160, 100 and 40 before the phone has no more to show.
  for (const hidden of [220, 160, 100, 40]) {
    const more = button(page, `Tải thêm tin cũ (+${hidden})`);
    await more.waitFor();
    const pressed = async () => {
      await more.click({timeout: 1000}).catch(() => {}); // Rows that are drawn meanwhile move it from under the pointer.
      return more.count();
    };
    // Trying again is harmless: the number is part of the button's name, so a late click cannot
    // hit the next step.
    await expect.poll(pressed).toBe(0);
  }
  const older = page.getByText('Cuốc hôm trước');
  // Asks the messenger again only while the old message is not there, and reports how often it is
  // shown.
  const ask = async () => {
    if ((await older.count()) === 0) await press('Tải thêm tin cũ');
    return older.count();
  };
  await expect.poll(ask, {interval: 1500}).toBe(1); // The messenger answers every few seconds only.
  await page.waitForTimeout(500);
  expect(await older.count()).toBe(1);
});

test('privately, in the holder: two texts and a photo reach the poster of a ride, and nobody else', async () => {
  const {page, pressLater, field, post, read, choosePhoto} = await open('', HOLDER);
  await openTab(page, 'Canh cuốc');
  await post(OFFER);
  await page.getByText(OFFER).first().waitFor();
  await pressLater('Nhận chuyến');
  await pressLater(/^Cuốc đang đón/);
  await button(page.getByRole('dialog'), 'Nhắn riêng').click();
  await page.getByText(`Nhắn riêng với ${LAN.name}`).waitFor();
  for (const text of ['Chị ơi khách ở cột mấy', 'Em tới rồi']) {
    await field.fill(text);
    await pressLater('Gửi tin nhắn');
    // The empty field marks the text as accepted. Filling in the next one sooner could mix the
    // two.
    await expect.poll(() => field.inputValue()).toBe('');
    await page.getByText(text, {exact: true}).waitFor();
  }
  await choosePhoto();
  await pressLater('Gửi ảnh');
  await page.getByText('Chạm phóng to').waitFor();
  // The group speaks up while the private conversation is open, and must not draw the driver out
  // of it.
  await post('Tin của nhóm');
  await row(page, GROUP.name).getByText('Tin của nhóm').waitFor();
  expect(await page.getByText('Em tới rồi', {exact: true}).isVisible()).toBe(true);

  expect((await read(LAN.id)).map(({type, text}) => [type, text])).toEqual([
    ['webchat', 'Chị ơi khách ở cột mấy'],
    ['webchat', 'Em tới rồi'],
    ['chat.photo', expect.anything()],
  ]);
  // The whole list is compared: beside the offer and the group's own message there is just the
  // acceptance ending in ok, and none of the private texts.
  expect((await read()).map(({text}) => text)).toEqual([OFFER, expect.stringMatching(/ok$/), 'Tin của nhóm']);
  expect(await read(OTHER.id)).toEqual([]);
});

// isRead says whether the group got the text although the app was told of no success. In all three
// cases the text must still stand in the field, as the app cannot know which case it is.
test.each<[how: string, fault: Fault, isRead: boolean]>([
  ['refused', ['text', {sealedCode: 114, message: 'Không được gửi'}], false],
  ['answered with an error', ['text', {status: 500}], false],
  ['done, but the answer is lost', ['text', {lost: true}], true],
])('a text that is %s stands ready, and goes out by the next tap only', async (_, fault, isRead) => {
  const {page, press, field, read, fail} = await open();
  await row(page, GROUP.name).click();
  await fail(...fault);
  await field.fill('Em nhận cuốc này');
  await press('Gửi tin nhắn');
  const toast = page.getByRole('alert');
  await toast.waitFor();
  expect(await toast.innerText()).not.toMatch('✓');
  const {y = 0, height = 0} = (await button(page, 'Quay lại danh sách nhóm').boundingBox()) ?? {};
  // The toast has to begin below the button that leads back, or it would cover it.
  expect(await topOf(toast)).toBeGreaterThanOrEqual(y + height);
  expect(await field.inputValue()).toBe('Em nhận cuốc này');
  expect(await read()).toHaveLength(isRead ? 1 : 0);
  // When the answer was lost the group already has the text, so the second tap is tried only in
  // the other two cases.
  if (isRead) return;
  await press('Gửi tin nhắn');
  await expect.poll(() => field.inputValue()).toBe('');
  expect(await read()).toHaveLength(1);
});

test('a ride rings: the voice note arrives though the driver has left, and his half text waits for him', async () => {
  const {page, pressLater, field, read, fail} = await open();
  await row(page, GROUP.name).click();
  await fail('voiceSend', {status: 500});
  await pressLater('Gửi tin nhắn thoại');
  // Waits until the recording is at least two seconds long; the same button then sends it.
  await page.getByText(/^Tin thoại · 0:0[2-9]/).waitFor();
  await pressLater('Gửi tin nhắn thoại');
  await page.getByRole('alert').waitFor();
  await page.getByText(/^Tin thoại · 0:0/).waitFor(); // It waits for a second try.
  expect(await read()).toEqual([]);

  // The upload is held up for a second so that the driver leaves the room while it is still under
  // way.
  await fail('voiceUpload', {delayMs: 1000});
  await pressLater('Gửi tin nhắn thoại');
  await openTab(page, 'Canh cuốc');
  await expect.poll(read).toMatchObject([{type: 'chat.voice'}]);
  await openTab(page, 'Tin nhắn');
  await row(page, GROUP.name).click();
  await field.fill('Em đang');
  await openTab(page, 'Canh cuốc');
  await openTab(page, 'Tin nhắn');
  await row(page, OTHER.name).click();
  // The half text has to outlast both the change of tab and the press on the other group's row.
  expect(await field.inputValue()).toBe('Em đang');
});

test('a recording is dropped, another one sent and heard without a network, and speech becomes text', async () => {
  const {page, press, pressLater, field, read} = await open('', PHONE, [{voice: 'Cuốc sảnh E khách ra muộn'}]);
  await row(page, GROUP.name).click();
  await press('Dịch thoại');
  await page.getByText('Cuốc sảnh E khách ra muộn').waitFor();

  await pressLater('Gửi tin nhắn thoại');
  await pressLater('Huỷ ghi âm thoại');
  await pressLater('Gửi tin nhắn thoại');
  await page.getByText(/^Tin thoại · 0:0[2-9]/).waitFor();
  await pressLater('Gửi tin nhắn thoại');
  // The first voice note is Lan's, the second the driver's. A third would mean that the dropped
  // recording went out as well.
  await expect.poll(async () => (await read()).map(({type}) => type)).toEqual(['chat.voice', 'chat.voice']);

  await field.fill('Em báo khách.');
  await pressLater('Nói thành văn bản');
  await page.getByText(/^Đang thu giọng nói \(0:0[2-9]\)/).waitFor();
  await press('Dừng nghe và điền chữ vào ô nhập');
  // What was spoken is added behind the typed words, with a space between, and does not replace
  // them.
  await expect.poll(() => field.inputValue()).toMatch(/^Em báo khách\. Nội bài về/);

  // Without a network the sound can come only from what the phone already has.
  await page.context().setOffline(true);
  await page
    .getByRole('button', {name: /^Nghe thoại/})
    .last()
    .click();
  await button(page, 'Dừng').waitFor();
  await page.context().setOffline(false);
});

test('a photo goes out with its caption, and the place once the driver has allowed it', async () => {
  const {page, press, pressLater, field, read, choosePhoto} = await open('?deny=location');
  await row(page, GROUP.name).click();
  await choosePhoto();
  await field.fill('Khách đứng đây');
  await pressLater('Gửi ảnh');
  await expect.poll(read).toMatchObject([{type: 'chat.photo', text: 'Khách đứng đây'}]);

  await press('Mở tùy chọn');
  await press('Gửi vị trí');
  const question = page.getByRole('dialog');
  await page.waitForTimeout(600); // It must have been read.
  await question.getByRole('button').last().click();
  await page.getByRole('alert').waitFor();
  expect(await read()).toHaveLength(1);
  await page.context().setGeolocation({latitude: 21.2187, longitude: 105.8042});
  // Takes the refusal out of the address without loading the page anew, so the conversation and
  // its open options stay as they are.
  await page.evaluate(() => history.replaceState(null, '', '/'));
  await press('Gửi vị trí');
  // The place is the second message, after the photo. Until it arrives there is no text, and the
  // poll goes on.
  await expect.poll(async () => (await read())[1]?.text).toMatch('21.2187');
});

test('taking back: reactions come and go, a message is recalled, and a deleted one stays away', async () => {
  const {page, press, field, read, post, fail} = await open();
  const id = await post('Cuốc T2 về Hà Đông 280k');
  // Tuấn's thumb comes first: with the driver's own it makes 2, and when he changes to OK it falls
  // back to 1 beside a new 👌 1.
  await steer(page, 'react', id, TUAN.id, '👍');
  await row(page, GROUP.name).click();
  const message = bubble(page, 'Cuốc T2 về Hà Đông 280k');
  const react = async (name: string) => {
    await button(message, 'Tuỳ chọn tin nhắn').click();
    await page.waitForTimeout(400);
    await press(name);
  };
  const reactions = async () => (await read())[0]?.reactions;
  await button(message, '👍 1').waitFor();
  await react('Thả biểu cảm Thích');
  await button(message, '👍 2').waitFor();
  await react('Thả biểu cảm OK');
  await button(message, '👌 1').waitFor();
  await expect.poll(reactions).toEqual(['👍', '👌']);
  await button(message, '👌 1').click();
  await expect.poll(reactions).toEqual(['👍']);
  await fail('reaction', {sealedCode: 114});
  await button(message, '👍 1').click();
  await page.getByRole('alert').waitFor();
  // The refused reaction must be undone on the screen, so the count is 1 again once the alert has
  // come.
  await button(message, '👍 1').waitFor();

  await field.fill('Nhầm nhóm');
  await press('Gửi tin nhắn');
  const own = bubble(page, 'Nhầm nhóm');
  await button(own, 'Tuỳ chọn tin nhắn').click();
  await page.waitForTimeout(400);
  await press('Thu hồi');
  await page.getByText('Tin đã thu hồi').waitFor();
  expect(await read()).toMatchObject([{isRecalled: false}, {isRecalled: true}]);

  // The messenger fails to delete, yet the message has to go from this phone.
  await fail('delete', {status: 500});
  await button(message, 'Tuỳ chọn tin nhắn').click();
  await page.waitForTimeout(400);
  await press('Xoá khỏi máy');
  await page.waitForTimeout(700);
  await button(page.getByRole('dialog'), 'Xoá khỏi máy').click();
  await message.waitFor({state: 'detached'});
  // Closing the socket makes the app connect again, which is when a deleted message could come
  // back. The new post proves that the connection stands before the absence is checked.
  await fail('socket', {close: 1006});
  await post('Còn ai ở Nội Bài không');
  await page.getByText('Còn ai ở Nội Bài không').waitFor();
  expect(await message.count()).toBe(0);
});

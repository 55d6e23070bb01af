/*
 * Checks the operations that a phone offers the app, on a page that lists them by module with one
 * button each and the outcome below its name. `call` presses one button and returns that outcome,
 * `pressAll` goes through a whole module and returns only what went wrong. Some outcomes come
 * later as events and appear in the rows of the listeners. In the wide window the app sits in an
 * iframe, and the page around it holds a panel that plays the outside world.
 */
import type {FrameLocator, Page} from 'playwright-core';
import {expect, test} from 'vitest';
import {groups, messages} from '../peers/messenger/group-messages.json';
import {DESK, phone, steer} from './phone';

const open = phone();
/**
 * The helpers take either one, since at `DESK` size the operations are inside the iframe while the
 * panel's buttons are on the page.
 */
type App = Page | FrameLocator;

/**
 * `exact` keeps 'sendReply' apart from 'sendReplyToGroup'.
 */
const row = (app: App, name: string) => app.getByRole('group', {name, exact: true});

/** Presses an operation and gives what stands below its name then. */
async function call(app: App, name: string): Promise<string> {
  const button = row(app, name).getByRole('button');
  await button.press('Enter'); // As many at once as a test wants, which no thumb could.
  // The dots stand for a call that is still running; read sooner, the text would be no answer yet.
  await button.getByText('…', {exact: true}).waitFor({state: 'detached'});
  // Only the first occurrence of the name is cut off. The rest is written like JSON, which is why
  // a string comes back with its quotes: '"IDLE"', but 'true' and 'null'.
  return (await button.innerText()).replace(name, '').trim();
}

test('an offer arrives as a notification, and the reply lands in its group', async () => {
  const page = await open('?phone');
  await steer(page, 'reset');
  const group = groups[1];
  // The sender is looked up among the messages of that very group, so the post comes from somebody
  // who writes there.
  const from = messages.find(message => message.group === group?.id)?.from;
  // Before any message has arrived there is nothing to reply to, and the call must say so instead
  // of throwing.
  expect(await call(page, 'sendReply')).toBe('"FAILED:unknown_notification"');
  expect(await call(page, 'startForegroundService')).toBe('true');
  await steer(page, 'post', {to: group?.id, from, text: 'Hải Phòng về Hà Nội 300k'});
  await row(page, 'addListener').getByText('Hải Phòng về Hà Nội 300k').waitFor();
  expect(await call(page, 'sendReply')).toBe('"DIRECT_REPLY_SENT"');

  await page.goto(new URL('/peer/zalo/chat', page.url()).href);
  await page
    .getByRole('button', {name: group?.name ?? ''})
    .getByText('Bạn: Em nhận')
    .waitFor();
});

test('a voice note is recorded, and played at one and a half times its speed', async () => {
  const page = await open('?phone');
  const speeds = await page.evaluateHandle(() => {
    const played: number[] = [];
    const {play} = HTMLMediaElement.prototype;
    // A `function` and not an arrow, because `this` has to be the media element: its speed is
    // noted at the moment of playing, and then the real `play` runs on it.
    HTMLMediaElement.prototype.play = function () {
      played.push(this.playbackRate);
      return play.call(this);
    };
    return played;
  });
  await call(page, 'startVoiceRecording');
  await page.waitForTimeout(1500);
  expect(await call(page, 'stopVoiceRecording')).toContain('"mimeType":"audio/mp4"');
  expect(await call(page, 'playAudioBase64')).toMatch(/^{"ok":true,"durationMs":\d+}$/);
  // One entry means that the note was played once, and at the right speed from the start.
  expect(await speeds.jsonValue()).toEqual([1.5]);
  await row(page, 'addVoiceReplayStoppedListener').getByText('1', {exact: true}).waitFor();
});

test('a stored value is there after a reload', async () => {
  const page = await open('?phone');
  await call(page, 'kvSet');
  await page.reload();
  expect(await call(page, 'kvGet')).toBe('"Xin chào"');
});

// The module that is left out, one of its operations, and the answer that the app must get all the
// same.
test.each([
  ['QuillbernRideListener', 'kvSet', 'false'],
  ['QuillbernTtsBoost', 'speak', 'false'],
  ['QuillbernTrafficHud', 'startGps', 'false'],
  ['QuillbernZaloWebBridge', 'getState', '"IDLE"'],
  ['PelmorGuard', 'signVpsApiRequestHeaders', '{}'],
  ['KeepAwake', 'keepAwake', 'undefined'],
])('a phone without %s answers every call, and fails at none', async (module, operation, fallback) => {
  const page = await open(`?phone&without=${module}`);
  expect(await pressAll(page, module)).toEqual([]);
  expect(await call(page, operation)).toBe(fallback);
});

test('a page without the local peers has a phone where nobody is signed in', async () => {
  const page = await open();
  // The route is set on a page already open, so the app is loaded again below: only then do its
  // requests to the peers fail from the first one on.
  await page.context().route('**/peer/**', route => route.abort());
  await page.goto(new URL('?phone', page.url()).href);
  for (const module of ['QuillbernRideListener', 'QuillbernTtsBoost', 'QuillbernTrafficHud', 'PelmorGuard']) {
    expect(await pressAll(page, module)).toEqual([]);
  }
  expect(await call(page, 'getSavedSession')).toBe('null');
  expect(await call(page, 'wsConnect')).toContain('Native wsConnect failed');
});

/** Presses every operation of a module and gives what went wrong. */
async function pressAll(page: Page, module: string): Promise<string[]> {
  const faults: string[] = [];
  // Listening starts before the first press, since an error thrown in between would not be
  // reported later.
  page.on('pageerror', ({message}) => faults.push(message));
  const buttons = page.getByRole('region', {name: module}).getByRole('button');
  // `evaluateAll` does not wait for elements; on a page still empty it would press nothing and
  // find no fault.
  await buttons.first().waitFor();
  const answers = await buttons.evaluateAll(async rows => {
    for (const row of rows) {
      (row as HTMLElement).click();
      // The buttons are pressed one after the other, each only when the one before has its answer.
      while (row.textContent?.endsWith('…')) await new Promise(resolve => setTimeout(resolve, 5));
    }
    return rows.map(row => row.textContent ?? '');
  });
  return [...faults, ...answers.filter(answer => /Error: /.test(answer))];
}

test('the panel tells what was spoken, and carries the driver’s touch of the floating display', async () => {
  const page = await open('?phone', DESK);
  const app = page.frameLocator('iframe');
  await call(app, 'speak');
  await page.getByRole('list', {name: 'Đã đọc'}).getByText('Nội Bài về Cầu Giấy, 350 nghìn, đón 8 giờ 30').waitFor();

  // The display may not be shown until the driver has allowed it, which the next call brings
  // about; the same operation then gives 'true'.
  expect(await call(app, 'showHud')).toBe('false');
  await call(app, 'openOverlayPermissionSettings');
  expect(await call(app, 'showHud')).toBe('true');
  await call(app, 'updateHudRideQueue');
  // This button is in the panel, outside the iframe, while the event it causes must arrive inside,
  // with the id of the ride.
  await page.getByRole('button', {name: 'Nhận'}).click();
  await row(app, 'addHudAcceptListener').getByText('"r1"').waitFor();
  await page.getByRole('button', {name: 'Đóng màn hình nổi'}).click();
  await row(app, 'addHudVisibilityListener').getByText('false').waitFor();
});

test('a phone without a network hears and sends nothing until it is back', async () => {
  const page = await open('?phone', DESK);
  const app = page.frameLocator('iframe');
  await call(app, 'getSavedSession');
  await call(app, 'wsConnect');
  await row(app, 'onWsOpen').getByText('{"seq":1}').waitFor();

  await page.getByLabel('Mất mạng').check();
  await row(app, 'addNetworkStatusListener').getByText('false').waitFor();
  // 1006 is the WebSocket code for a connection that broke off without a closing handshake.
  await row(app, 'onWsClosed').getByText('"code":1006').waitFor();
  expect(await call(app, 'httpRequest')).toContain('Network request failed');
  expect(await call(app, 'sendReplyToGroup')).toBe('false');

  await page.getByLabel('Mất mạng').uncheck();
  await row(app, 'addNetworkStatusListener').getByText('true').waitFor();
  expect(await call(app, 'httpRequest')).toContain('"status":200');
});

test('who is signed out gets in with the code that the panel scans', async () => {
  const page = await open('?phone&session=none', DESK);
  const app = page.frameLocator('iframe');
  expect(await call(app, 'getSavedSession')).toBe('null');
  await call(app, 'startFastQrLogin');
  // The code is scanned from the panel, so the app in the iframe learns of the login only through
  // its listener.
  await page.getByRole('button', {name: 'Quét mã'}).click();
  await row(app, 'addSessionReadyListener').getByText('zsession=').waitFor();
  expect(await call(app, 'getState')).toBe('"LOGGED_IN"');
});

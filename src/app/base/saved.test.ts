/*
 * Checks when changed state reaches the disk: after a pause, at the latest after a set time, again
 * after a refusal, and when the app goes to the background. Time is moved by hand, so the steps
 * below are tied to the delays in `createSaved`. A second app started on the same memory stands
 * for a restart and shows what was really written.
 */
import {expect, test, vi} from 'vitest';
import {storageKeys} from '../../store/key-value';
import {startTestApp} from '../testing/start-test-app';
import {createTestMemory} from '../testing/test-phone';

test('many changes are written once, when the driver rests', async () => {
  const {saved, settings} = startTestApp().app;
  const save = vi.spyOn(saved.disk, 'save');
  for (let n = 0; n < 10; n++) {
    settings.handleUpdateDefaultReplyText(`ok ${n}`);
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(save).not.toHaveBeenCalled();
  // The last change came at 900 ms and the clock now reaches 1250, just the 350 ms of quiet that a
  // write waits for.
  await vi.advanceTimersByTimeAsync(250);
  expect(save.mock.calls).toMatchObject([[{uiSettings: {defaultReplyText: 'ok 9'}}]]);

  // The same object comes back, so the store tells nobody and no second write follows.
  saved.change(state => state);
  await vi.advanceTimersByTimeAsync(1000);
  expect(save).toHaveBeenCalledOnce();
});

test('in an evening when the changes never end, they are written all the same', async () => {
  const {saved, settings} = startTestApp().app;
  const save = vi.spyOn(saved.disk, 'save');
  // Gaps of 300 ms never leave 350 ms of quiet, so only the limit of 1500 ms brings a write: two
  // within 3000 ms.
  for (let n = 0; n < 10; n++) {
    settings.handleUpdateDefaultReplyText(`ok ${n}`);
    await vi.advanceTimersByTimeAsync(300);
  }
  expect(save).toHaveBeenCalledTimes(2);
});

test.each([
  ['refuses', () => false],
  [
    'fails',
    () => {
      throw new Error('keystore is busy');
    },
  ],
])('what the phone %s to write is written when the driver leaves the app', async (_, answer) => {
  const memory = createTestMemory();
  const {set} = memory.storage;
  let write = set;
  // Looks up `write` at each call, so the test can make the phone refuse and recover while the app
  // runs.
  memory.storage.set = (...entry) => write(...entry);
  const {app, phone} = startTestApp({memory});
  write = answer;
  app.settings.handleChangeThemeMode('dark');
  // Long enough for the first write to be refused, but well before the retry 10 seconds later, so
  // only going to the background can save it.
  await vi.advanceTimersByTimeAsync(1000);
  write = set;
  phone.runState('background');
  expect(startTestApp({memory}).app.saved.getState().uiSettings.themeMode).toBe('dark');
});

test.each<[string, (passedMs: number, chatLength: number) => boolean, keepsChats: boolean, warnings: number]>([
  ['is busy for a moment', passedMs => passedMs > 5000, true, 0],
  ['is full of chats', (_, chatLength) => chatLength === 0, false, 0],
  ['is full of something else', () => false, false, 1],
])('what a phone refuses that %s is written soon after, if it can be', async (_, takes, keepsChats, warnings) => {
  const memory = createTestMemory();
  const {get, set} = memory.storage;
  let mayWrite = () => true;
  memory.storage.set = (key, text) => mayWrite() && set(key, text);
  const {app, phone} = startTestApp({memory});
  // Gives the phone some chats to drop: the second case takes a write only once this entry is
  // gone.
  set(storageKeys.chatHistory, '[]');
  const startMs = Date.now();
  mayWrite = () => takes(Date.now() - startMs, get(storageKeys.chatHistory)?.length ?? 0);
  app.settings.handleChangeThemeMode('dark');
  // Leaves time for several retries. The first refusal is only retried; the second makes room by
  // dropping the chats, and if that doesn't help, the driver is warned once, however many retries
  // follow.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(get(storageKeys.chatHistory) !== null).toBe(keepsChats);
  expect(phone.toastTexts().filter(text => text.includes('đã đầy'))).toHaveLength(warnings);
  expect(startTestApp({memory}).app.saved.getState().uiSettings.themeMode === 'dark').toBe(warnings === 0);
});

import {expect, test, vi} from 'vitest';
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
  await vi.advanceTimersByTimeAsync(250);
  expect(save.mock.calls).toMatchObject([[{uiSettings: {defaultReplyText: 'ok 9'}}]]);

  saved.change(state => state);
  await vi.advanceTimersByTimeAsync(1000);
  expect(save).toHaveBeenCalledOnce();
});

test('in an evening when the changes never end, they are written all the same', async () => {
  const {saved, settings} = startTestApp().app;
  const save = vi.spyOn(saved.disk, 'save');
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
  memory.storage.set = (...entry) => write(...entry);
  const {app, phone} = startTestApp({memory});
  write = answer;
  app.settings.handleChangeThemeMode('dark');
  await vi.advanceTimersByTimeAsync(1000);
  write = set;
  phone.runState('background');
  expect(startTestApp({memory}).app.saved.getState().uiSettings.themeMode).toBe('dark');
});

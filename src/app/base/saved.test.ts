import {expect, test, vi} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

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

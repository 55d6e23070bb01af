// @vitest-environment happy-dom
import {act, cleanup, fireEvent, render} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {createDialogs, DialogProvider} from './dialog';

afterEach(() => {
  cleanup();
  // The clock is shared by the tests, so a faked one must not outlive its test.
  vi.useRealTimers();
});

test('questions asked at once are shown one after the other, each with its own answer', async () => {
  const {ask, state} = createDialogs();
  const buttons = [{label: 'Huỷ'}, {label: 'Xoá'}];
  const answers = [ask({title: 'Xoá nhóm?', buttons}), ask({title: 'Xoá bộ lọc?', buttons})];
  const shown = () => state.getState().asked[0];

  expect(shown()?.title).toBe('Xoá nhóm?');
  shown()?.answer(1);
  expect(shown()?.title).toBe('Xoá bộ lọc?');
  shown()?.answer(null);
  expect(shown()).toBeUndefined();
  expect(await Promise.all(answers)).toEqual([1, null]);
});

test('only a question that has stood for a moment is answered, but each can be cancelled at once', async () => {
  vi.useFakeTimers();
  const dialogs = createDialogs();
  const {getByRole} = render(<DialogProvider dialogs={dialogs}>{null}</DialogProvider>);
  const press = (name: string) => fireEvent.click(getByRole('button', {name}));
  const answers: (number | null)[] = [];
  act(() => {
    for (const title of ['Hoàn thành cuốc này?', 'Xin huỷ cuốc?', 'Xoá bộ lọc?'])
      void dialogs.ask({title, buttons: [{label: 'Không'}, {label: 'Có'}]}).then(answer => answers.push(answer));
  });
  // The asynchronous form also runs promise callbacks, so even wait(0) lets an answer reach the
  // list.
  const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

  // At 450 ms the press is ignored; 50 more make exactly 500, which is enough, so the press after
  // that counts.
  await wait(450);
  press('Có');
  await wait(50);
  expect(answers).toEqual([]);
  press('Có');
  await wait(200);
  // The second question has its own clock and has stood for only 200 ms, so its last button does
  // nothing yet.
  press('Có'); // The next question stands where the first one did.
  await wait(0);
  expect(answers).toEqual([1]);
  // The first button cancels and needs no rest, so the same 200 ms are enough for it.
  press('Không');
  await wait(0);
  // The third question is on screen by now and still open, so it adds no answer.
  expect(answers).toEqual([1, 0]);
});

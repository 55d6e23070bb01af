/*
 * Checks the queue behind createDialogs without rendering: one question at a time, each promise
 * with its own answer.
 */
import {expect, test} from 'vitest';
import {createDialogs} from './dialog';

test('questions asked at once are shown one after the other, each with its own answer', async () => {
  const {ask, state} = createDialogs();
  const buttons = [{label: 'Huỷ'}, {label: 'Xoá'}];
  const answers = [ask({title: 'Xoá nhóm?', buttons}), ask({title: 'Xoá bộ lọc?', buttons})];
  const shown = () => state.getState().asked[0];

  expect(shown()?.title).toBe('Xoá nhóm?');
  // Answering takes the first question off in the same call, so the next can be read without
  // waiting.
  shown()?.answer(1);
  expect(shown()?.title).toBe('Xoá bộ lọc?');
  shown()?.answer(null);
  expect(shown()).toBeUndefined();
  expect(await Promise.all(answers)).toEqual([1, null]);
});

import {expect, test, vi} from 'vitest';
import {startTestApp} from './testing/start-test-app';

test('starts', async () => {
  const {app, phone} = startTestApp();
  await vi.advanceTimersByTimeAsync(1000);
  expect(phone.toasts).toEqual([]);
  expect(app.filters.activeFilters()).toEqual([]);
});

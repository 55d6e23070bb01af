/*
 * Floods createSaver with touches under fake timers, to pin its upper limit.
 */
import {expect, test, vi} from 'vitest';
import {createSaver} from './saver';

test('changes that leave no timer its turn are written all the same', () => {
  vi.useFakeTimers();
  const write = vi.fn();
  const {touch} = createSaver(350, write, 1500);
  setInterval(touch, 1); // Each comes just before the write would.
  vi.advanceTimersByTime(5000);
  // Writes near 1501, 3002 and 4503 ms; a fourth would need 6004.
  expect(write).toHaveBeenCalledTimes(3);
});

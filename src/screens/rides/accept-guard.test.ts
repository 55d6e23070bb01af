/*
 * Checks on a faked clock that a changed row starts the wait again for itself and for those below
 * it.
 */
import {expect, test, vi} from 'vitest';
import {createAcceptGuard} from './accept-guard';

test('where a ride is gone and makes room, those below it take no tap for a moment', () => {
  vi.useFakeTimers();
  const guard = createAcceptGuard();
  const settled = () => ['a', 'b', 'c'].filter(guard.hasSettled);
  guard.place(['a', 'b', 'c']);
  vi.advanceTimersByTime(500);
  expect(settled()).toEqual(['a', 'b', 'c']);
  // The first difference is at index 1, so 'a' alone keeps its time.
  guard.place(['a', 'b folded', 'c']);
  expect(settled()).toEqual(['a']);
  vi.advanceTimersByTime(500);
  // 'b folded' is not among the ids that settled() asks for.
  expect(settled()).toEqual(['a', 'c']);
  vi.useRealTimers();
});

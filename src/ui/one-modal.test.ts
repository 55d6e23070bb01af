// @vitest-environment happy-dom
import {act, cleanup, renderHook} from '@testing-library/react';
import {afterEach, expect, test, vi} from 'vitest';
import {useOneModal} from './one-modal';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('one modal is gone for a moment before the next one opens', () => {
  vi.useFakeTimers();
  const {result, rerender} = renderHook(useOneModal, {initialProps: null as 'ride' | 'photo' | null});
  const want = (kind: 'ride' | 'photo' | null, afterMs: number) => {
    rerender(kind);
    act(() => vi.advanceTimersByTime(afterMs));
    return result.current;
  };
  expect(want('ride', 0)).toBe('ride');
  // After 99 of the 100 ms nothing is shown yet. Asking for the same kind again on the next line
  // keeps the running timer, so 1 ms more completes the wait.
  expect(want('photo', 99)).toBe(null);
  expect(want('photo', 1)).toBe('photo');
  expect(want(null, 0)).toBe(null);
  // Null let the hook forget the photo, so this opens without a wait.
  expect(want('ride', 0)).toBe('ride');
});

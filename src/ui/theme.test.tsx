// @vitest-environment happy-dom
import {act, cleanup, render} from '@testing-library/react';
import {Text} from 'react-native';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {resolveThemeMode, type ThemeMode, ThemeProvider, useTheme} from './theme';

// The fake clock sets `new Date()` too, so each test decides which hour the provider reads.
beforeEach(() => {
  vi.useFakeTimers();
});
// Unmounting comes first, so that the provider clears its interval on the fake timers that made
// it.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * Hours past 23 roll over: `at(30, 0)` is 6:00 on the next day.
 */
const at = (hour: number, minute: number) => new Date(2026, 5, 1, hour, minute);

test.each([
  ['auto', 5, 59, 'dark'],
  ['auto', 6, 0, 'light'],
  ['auto', 17, 59, 'light'],
  ['auto', 18, 0, 'dark'],
  ['dark', 12, 0, 'dark'],
  ['light', 23, 0, 'light'],
] as const)('%s at %i:%i is %s', (mode, hour, minute, theme) => {
  expect(resolveThemeMode(mode, at(hour, minute))).toBe(theme);
});

const Shown = () => <Text>{useTheme().resolvedTheme}</Text>;

test('"auto" turns dark at 18:00 while the app is open and light when it comes back at 6:00; a fixed theme stays', () => {
  const draw = (themeMode: ThemeMode) => (
    <ThemeProvider themeMode={themeMode}>
      <Shown />
    </ThemeProvider>
  );
  vi.setSystemTime(at(17, 58));
  const {container, rerender} = render(draw('auto'));
  expect(container.textContent).toBe('light');

  // The checks fall at 17:59, 18:00 and 18:01, and the second one turns it dark.
  act(() => vi.advanceTimersByTime(3 * 60_000));
  expect(container.textContent).toBe('dark');

  rerender(draw('light'));
  expect(container.textContent).toBe('light');
  // Leaving "auto" unsubscribes from `watchHour`, whose cleanup clears the interval.
  expect(vi.getTimerCount()).toBe(0);

  rerender(draw('auto'));
  expect(container.textContent).toBe('dark');
  vi.setSystemTime(at(30, 0)); // The phone slept until six, and no timer ran.
  // No timer is advanced here, so the change has to come from the return to the foreground.
  act(() => document.dispatchEvent(new Event('visibilitychange')));
  expect(container.textContent).toBe('light');
});

// @vitest-environment happy-dom
import {act, cleanup, renderHook} from '@testing-library/react';
import {StatusBar} from 'react-native';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {nativeModules} from '../../web/native-modules';
import {readEffectiveSafeInsets, useSafeInsets} from './insets';

/**
 * Typed as unknown so that a test can also report nothing or malformed values.
 */
const getSystemWindowInsets = vi.fn((): unknown => ({}));
beforeEach(() => {
  vi.useFakeTimers();
  nativeModules.QuillbernTrafficHud = {getSystemWindowInsets};
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  // The height is shared state and would otherwise set the top inset of the next test.
  StatusBar.currentHeight = undefined;
});

const sides = (top: number, bottom: number, left = 0, right = 0) => ({top, bottom, left, right});

// The bottom is at least 16 and the top at least the status bar rounded up, or 24 where its height
// is unknown: 30.2 gives 31. The sides have no such minimum, so 40 stays and NaN becomes 0.
test.each([
  ['nothing', undefined, undefined, sides(24, 16)],
  ['text for a number', 23.4, {top: '30'}, sides(24, 16)],
  ['no bars at all', 30.2, sides(0, 0), sides(31, 16)],
  ['a high navigation bar', 24, {top: 0, bottom: 48}, sides(24, 48)],
  [
    'a low navigation bar and a cut-out',
    undefined,
    {top: -1, bottom: 8, left: 40, right: Number.NaN},
    sides(24, 16, 40),
  ],
])('keeps clear of the edges when the phone reports %s', (_, statusBar, reported, insets) => {
  StatusBar.currentHeight = statusBar;
  getSystemWindowInsets.mockReturnValue(reported);
  expect(readEffectiveSafeInsets()).toEqual(insets);
});

test('a phone whose module fails still has insets', () => {
  getSystemWindowInsets.mockImplementationOnce(() => {
    throw new Error('window is gone');
  });
  expect(readEffectiveSafeInsets()).toEqual(sides(24, 16));
});

test('after a turn of the phone all components share one reading, and a late report reaches them', () => {
  turnPhone(); // Another test may have read the window as it was.
  getSystemWindowInsets.mockReturnValue(sides(30, 20));
  const screens = [renderHook(useSafeInsets), renderHook(useSafeInsets)];
  const shown = (insets: object) => expect(screens.map(({result}) => result.current)).toEqual([insets, insets]);
  shown(sides(30, 20));
  // Runs the second reading that mounting has scheduled, so that it does not count among the calls
  // below.
  act(() => vi.advanceTimersByTime(250));

  getSystemWindowInsets.mockClear().mockReturnValue(sides(30, 20, 48));
  turnPhone();
  shown(sides(30, 20, 48));
  // The first component to ask after the turn takes the reading, and the other finds it stored for
  // the new size.
  expect(getSystemWindowInsets).toHaveBeenCalledTimes(1);

  getSystemWindowInsets.mockReturnValue(sides(24, 16, 0, 48));
  act(() => vi.advanceTimersByTime(250));
  shown(sides(24, 16, 0, 48));
  // The second call is the delayed reading, which picks up the bars reported late.
  expect(getSystemWindowInsets).toHaveBeenCalledTimes(2);

  for (const {unmount} of screens) unmount();
  // No timer may be left once the last component has gone.
  expect(vi.getTimerCount()).toBe(0);
});

/**
 * Swaps width and height and adds 1, so the new size differs from the old even for a square
 * window: 0 by 0 becomes 1 by 0. With an unchanged size the stored reading would be used again.
 */
function turnPhone() {
  const {clientWidth, clientHeight} = document.documentElement;
  vi.spyOn(document.documentElement, 'clientWidth', 'get').mockReturnValue(clientHeight + 1);
  vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(clientWidth);
  act(() => void window.dispatchEvent(new Event('resize')));
}

/*
 * Checks that the screen follows the wishes of several holders, and that a missing or failing
 * module does no harm. The tags held outlive a test, so each test has to reckon with what the one
 * before left behind.
 */
import {afterEach, expect, test, vi} from 'vitest';
import {nativeModules} from '../../web/native-modules';
import {keepAwake} from './keep-awake';

afterEach(() => {
  delete nativeModules.KeepAwake;
});

test('the screen stays on until nobody wants it any more', () => {
  let isOn = false;
  nativeModules.KeepAwake = {
    activate: () => {
      isOn = true;
    },
    deactivate: () => {
      isOn = false;
    },
  };
  const after = (tag: string, on: boolean) => {
    keepAwake(tag, on);
    return isOn;
  };
  // A tag asked for twice is held once, so a single release of "rides" is enough. The screen then
  // stays on for "shell" alone.
  expect([after('rides', true), after('shell', true), after('rides', true)]).toEqual([true, true, true]);
  expect([after('rides', false), after('shell', false)]).toEqual([true, false]);
});

test('a phone that cannot do it breaks nothing', () => {
  // No module is registered yet, and the call must pass quietly.
  keepAwake('rides', true);
  const activate = vi.fn(() => {
    throw new Error('no window');
  });
  nativeModules.KeepAwake = {activate};
  keepAwake('rides', true);
  // The failing call was really made, and its error did not reach the caller.
  expect(activate).toHaveBeenCalledTimes(1);
});

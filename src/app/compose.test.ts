import {expect, test, vi} from 'vitest';
import {startTestApp} from './testing/start-test-app';

test('what the driver changed is there after the app was sent to the background and ended', async () => {
  const first = startTestApp();
  first.app.settings.handleChangeThemeMode('dark');
  first.phone.runState('background');
  // Android ends it here, without a word.
  const second = startTestApp({memory: first.memory});
  expect(second.app.saved.getState().uiSettings.themeMode).toBe('dark');

  second.app.settings.handleChangeThemeMode('light');
  second.stop();
  expect(startTestApp({memory: first.memory}).app.saved.getState().uiSettings.themeMode).toBe('light');
});

test('an app that was stopped leaves nothing running', async () => {
  const {app, stop} = startTestApp();
  await vi.advanceTimersByTimeAsync(5000);
  app.clock.handleSetPauseMinutes(30);
  await app.monitoring.onToggleMonitoring();
  stop();
  app.settings.handleChangeThemeMode('dark'); // Late, from a screen that is still drawn.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(vi.getTimerCount()).toBe(0);
});

import {expect, test, vi} from 'vitest';
import {startTestApp} from '../testing/start-test-app';

test('back leads to the rides, and out of the app only when it is pressed twice', async () => {
  const {app, phone} = startTestApp();
  app.nav.openTab('settings');
  expect(phone.back()).toBe(true);
  expect(app.nav.state.getState().activeTab).toBe('canh-me');

  expect(phone.back()).toBe(true);
  await vi.advanceTimersByTimeAsync(2500);
  expect(phone.back()).toBe(true);
  await vi.advanceTimersByTimeAsync(1500);
  expect(phone.back()).toBe(false);
  expect(phone.toastTexts()).toEqual(Array(2).fill('Bấm quay lại lần nữa để thoát Pelmor'));
});

test('the rides fill the screen until the driver goes back or elsewhere', () => {
  const {app, phone} = startTestApp();
  const isFull = () => app.nav.state.getState().focusFullscreen;
  app.nav.onToggleFocusFullscreen();
  expect(isFull()).toBe(true);
  expect(phone.back()).toBe(true);
  expect(isFull()).toBe(false);

  app.nav.onToggleFocusFullscreen();
  app.nav.openZaloTab();
  app.nav.openTab('canh-me');
  expect(isFull()).toBe(false);
});

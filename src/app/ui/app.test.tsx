// @vitest-environment happy-dom
import {act, cleanup, fireEvent, render} from '@testing-library/react';
import {afterEach, beforeEach, expect, test, vi} from 'vitest';
import {useStore} from 'zustand';
import {nativeModules} from '../../../web/native-modules';
import {storageKeys} from '../../store/key-value';
import {useTheme} from '../../ui/theme';
import {App} from './app';
import type {AppShellProps} from './app-shell';

const drawn = vi.hoisted(() => ({shell: undefined as unknown}));
vi.mock('./app-shell', () => ({
  AppShell(props: AppShellProps) {
    drawn.shell = props;
    const themeMode = useStore(props.app.saved, ({uiSettings}) => uiSettings.themeMode);
    return `${themeMode} ${useTheme().resolvedTheme}`;
  },
}));
const shell = () => drawn.shell as AppShellProps;

const rideListener = (kvGet: () => string | null, kvSet = (_: string, __: string) => true) => ({
  kvGet,
  kvSet,
  kvRemove: () => true,
});

beforeEach(() => void vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Network request failed'))));
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  ['without any native module', undefined, /^auto/],
  ['with a module that lacks every operation', {}, /^auto/],
  ['with a stored state that is not JSON', rideListener(() => '{"uiSettings'), /^auto/],
  ['with the stored theme', rideListener(() => '{"uiSettings": {"themeMode": "dark"}}'), /^dark dark$/],
])('starts %s', (_, module, text) => {
  nativeModules.QuillbernRideListener = module as object;
  expect(render(<App />).container.textContent).toMatch(text);
});

test('the theme follows the driver at once, and an app that is taken away has stored it', () => {
  const kvSet = vi.fn(() => true);
  nativeModules.QuillbernRideListener = rideListener(() => '{}', kvSet);
  const {container, unmount} = render(<App />);
  act(() => shell().app.settings.handleChangeThemeMode('light'));
  expect(container.textContent).toBe('light light');

  unmount();
  expect(kvSet).toHaveBeenLastCalledWith(storageKeys.appState, expect.stringContaining('"themeMode":"light"'));
});

test('what fails to draw leaves the driver a sentence and a button that starts the app anew', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const kvGet = vi.fn((): string | null => {
    throw new Error('storage not ready');
  });
  nativeModules.QuillbernRideListener = rideListener(kvGet);
  const {container, getByRole} = render(<App />);
  expect(getByRole('alert').textContent).toBe('Ứng dụng vừa gặp sự cố và phải dừng lại.');

  kvGet.mockReturnValue('{"uiSettings": {"themeMode": "light"}}');
  fireEvent.click(getByRole('button', {name: 'Mở lại ứng dụng'}));
  expect(container.textContent).toBe('light light');
});

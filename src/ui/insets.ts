import {useSyncExternalStore} from 'react';
import {AppState, Dimensions, Platform, StatusBar} from 'react-native';
import {positive} from '../base/guards';
import {getSystemWindowInsets, type SystemWindowInsets} from '../base/window-insets';

export type SafeInsets = SystemWindowInsets;

/** How much of each edge to keep clear. Every component shares one reading and is redrawn when it changes. */
export const useSafeInsets = (): SafeInsets => useSyncExternalStore(subscribe, currentInsets);

export function readEffectiveSafeInsets(): SafeInsets {
  const fallback = resolveFallbackSafeInsets(Platform.OS, StatusBar.currentHeight);
  const reported = getSystemWindowInsets();
  if (!reported || Math.max(...Object.values(reported)) === 0) return fallback;
  const {top, bottom, left, right} = reported;
  return {top: Math.max(top, fallback.top), bottom: Math.max(bottom, fallback.bottom), left, right};
}

/** For a phone that reports nothing: its status bar, and a thin navigation bar. */
export const resolveFallbackSafeInsets = (platform: string, statusBarHeight?: number): SafeInsets =>
  platform === 'android'
    ? {top: Math.ceil(positive(statusBarHeight) ?? 24), bottom: 16, left: 0, right: 0}
    : {top: 0, bottom: 0, left: 0, right: 0};

const listeners = new Set<() => void>();
let reading: {width: number; height: number; insets: SafeInsets} | undefined;
let rereadTimer: ReturnType<typeof setTimeout> | undefined;
let stopWatching = () => {};

/** The reading for the window as it is now: whoever asks first after a turn of the phone takes it for all. */
function currentInsets(): SafeInsets {
  const {width, height} = Dimensions.get('window');
  return reading?.width === width && reading.height === height ? reading.insets : read();
}

function read(): SafeInsets {
  const {width, height} = Dimensions.get('window');
  const [known, insets] = [reading?.insets, readEffectiveSafeInsets()];
  const same = known && SIDES.every(side => known[side] === insets[side]);
  reading = {width, height, insets: same ? known : insets};
  return reading.insets;
}

const SIDES = ['top', 'bottom', 'left', 'right'] as const;

function subscribe(listener: () => void) {
  if (listeners.size === 0) stopWatching = watch();
  listeners.add(listener);
  rereadSoon();
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) stopWatching();
  };
}

function watch() {
  const turn = Dimensions.addEventListener('change', () => {
    tell();
    rereadSoon();
  });
  const foreground = AppState.addEventListener('change', state => {
    if (state === 'active') reread();
  });
  return () => {
    turn.remove();
    foreground.remove();
    clearTimeout(rereadTimer);
    rereadTimer = undefined;
  };
}

/** While a screen appears or turns, the phone may still report the old bars. */
function rereadSoon() {
  rereadTimer ??= setTimeout(() => {
    rereadTimer = undefined;
    reread();
  }, 250);
}

function reread() {
  read();
  tell();
}

const tell = () => {
  for (const listener of listeners) listener();
};

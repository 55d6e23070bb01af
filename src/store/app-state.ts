import {isRecord, oneOf} from '../base/guards';

/** Everything that the app remembers from one start to the next. */
export interface AppState {
  uiSettings: {themeMode: 'light' | 'dark' | 'auto'};
}

const readThemeMode = oneOf('light', 'dark', 'auto');

/** A whole state out of any stored record: what is missing or damaged gets its default. */
export function readAppState(stored: Record<string, unknown>): AppState {
  const uiSettings = isRecord(stored.uiSettings) ? stored.uiSettings : {};
  return {uiSettings: {themeMode: readThemeMode(uiSettings.themeMode) ?? 'auto'}};
}

export const createDefaultAppState = () => readAppState({});

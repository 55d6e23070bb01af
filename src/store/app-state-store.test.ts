import {expect, test} from 'vitest';
import {AppStateStore} from './app-state-store';
import {createMemoryKeyValueBackend} from './key-value';

const STATE = 'quillbern.app_state.v1';
const ASIDE = `${STATE}:corrupt_backup`;

test.each([
  ['{"uiSettings": {"themeMode": "dark"}}', 'dark', null],
  ['{"uiSettings": {"themeMode": "pink"}}', 'auto', null],
  ['{"uiSettings": null}', 'auto', null],
  ['', 'auto', null],
  ['{"uiSettings": {"themeMode"', 'auto', '{"uiSettings": {"themeMode"'],
  ['[1]', 'auto', '[1]'],
  ['null', 'auto', 'null'],
])('%s loads as %s and keeps %s aside', (text, themeMode, aside) => {
  const backend = createMemoryKeyValueBackend();
  backend.set(STATE, text);

  expect(new AppStateStore(backend).load()).toEqual({uiSettings: {themeMode}});
  expect(backend.get(ASIDE)).toBe(aside);
  expect(backend.get(STATE)).toBe(text);
});

test('a storage that refuses to keep the damaged text aside still gives the defaults', () => {
  const backend = createMemoryKeyValueBackend();
  backend.set(STATE, 'damaged');
  backend.set = () => {
    throw new Error('disk full');
  };

  expect(new AppStateStore(backend).load()).toEqual({uiSettings: {themeMode: 'auto'}});
});

import {AppStateStore} from '../src/store/app-state-store';
import {createMemoryKeyValueBackend} from '../src/store/key-value';
import type {Comparison} from './harness';

const state = JSON.stringify({uiSettings: {themeMode: 'dark'}});
const backend = createMemoryKeyValueBackend();
backend.set('quillbern.app_state.v1', state);
const store = new AppStateStore(backend);

export default [
  {
    what: 'load the saved state',
    run: () => store.load(),
    against: 'JSON.parse of its text',
    other: () => JSON.parse(state),
    atMost: 4,
  },
] satisfies Comparison[];

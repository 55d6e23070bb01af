import {isRecord} from '../base/guards';
import {type AppState, createDefaultAppState, readAppState} from './app-state';
import type {KeyValueBackend} from './key-value';

const APP_STATE_KEY = 'quillbern.app_state.v1';

export class AppStateStore {
  private readonly backend: KeyValueBackend;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** The stored state, or the defaults. A text that cannot be read is kept aside, not lost with the next save. */
  load(): AppState {
    const text = this.backend.get(APP_STATE_KEY);
    if (!text) return createDefaultAppState();
    const stored = parse(text);
    if (isRecord(stored)) return readAppState(stored);
    this.keepAside(text);
    return createDefaultAppState();
  }

  private keepAside(text: string) {
    try {
      this.backend.set(`${APP_STATE_KEY}:corrupt_backup`, text);
    } catch {
      // A full or broken storage must not keep the app from starting.
    }
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

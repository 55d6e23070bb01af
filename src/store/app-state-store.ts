import {isRecord} from '../base/guards';
import {type AppState, createDefaultAppState, readAppState, tidyAppState} from './app-state';
import {type KeyValueBackend, readJson, storageKeys} from './key-value';

export class AppStateStore {
  private readonly backend: KeyValueBackend;

  constructor(backend: KeyValueBackend) {
    this.backend = backend;
  }

  /** The stored state, or the defaults. A text that cannot be read is kept aside, not lost with the next save. */
  load(now = Date.now()): AppState {
    const text = this.backend.get(storageKeys.appState);
    const stored = readJson(text);
    if (isRecord(stored)) return readAppState(stored, now);

    const state = createDefaultAppState();
    try {
      if (text) this.backend.set(storageKeys.corruptAppState, text);
      else this.save(state); // Before anything else can fail: the device id must not change.
    } catch {
      // A full or broken storage must not keep the app from starting.
    }
    return state;
  }

  save(state: AppState): boolean {
    return this.backend.set(storageKeys.appState, JSON.stringify(tidyAppState(state)));
  }

  /** Forgets everything, a damaged text included. Whether the state is gone. */
  clear(): boolean {
    const {appState, ...others} = storageKeys;
    for (const key of Object.values(others)) this.backend.remove(key);
    return this.backend.remove(appState);
  }
}

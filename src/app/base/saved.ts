import {createStore} from 'zustand/vanilla';
import type {AppState} from '../../store/app-state';
import {AppStateStore} from '../../store/app-state-store';
import {clampTextScale, type UiSettings} from '../../store/display-settings';
import type {Outside} from '../outside';
import {createEvents} from './events';
import type {Life} from './life';
import {createPhoneStorage} from './phone-storage';
import {createSaver} from './saver';
import type {Readable} from './watch';

export interface Saved extends Readable<AppState>, ReturnType<typeof createSaved> {}

const RETRY_MS = 10_000;

/** What the app remembers. It is written soon after each change. */
export function createSaved({nativeAdapter, toast}: Pick<Outside, 'nativeAdapter' | 'toast'>, life: Life) {
  const disk = new AppStateStore(createPhoneStorage(nativeAdapter));
  const {setState, ...readable} = createStore<AppState>(() => disk.load());
  const saver = createSaver(350, write, 1500);
  const {on, tell} = createEvents<{written: undefined}>();
  let cancelRetry = () => {};
  /** The phone has refused a write already. */
  let mayBeFull = false;
  let isToldFull = false;

  function save(): boolean {
    const isSaved = disk.save(readable.getState());
    if (isSaved) tell('written', undefined);
    return isSaved;
  }

  function write(): boolean {
    cancelRetry();
    if (save()) return true;
    if (mayBeFull) {
      disk.makeRoom();
      if (save()) return true;
      if (!isToldFull) toast('Bộ nhớ điện thoại đã đầy — hãy xoá bớt để cuốc và cài đặt của bạn được lưu.', 'warning');
      isToldFull = true;
    }
    mayBeFull = true;
    cancelRetry = life.after(RETRY_MS, saver.flush);
    return false;
  }

  /** A function that gives back the same object changes nothing: nothing is saved or drawn then. */
  const change = (next: (state: AppState) => AppState) => setState(next, true);

  return {
    ...readable,
    disk,
    change,
    changeUi: (patch: Partial<UiSettings>) =>
      change(state => {
        const uiSettings = {...state.uiSettings, ...patch};
        return {...state, uiSettings: {...uiSettings, textScale: clampTextScale(uiSettings.textScale)}};
      }),
    start() {
      life.add(readable.subscribe(saver.touch));
      life.add(saver.flush);
      saver.touch(); // What was mended while loading is written back.
    },
    flush: saver.flush,
    /** Calls act right behind each write. */
    onWritten: (act: () => void) => on('written', act),
  };
}

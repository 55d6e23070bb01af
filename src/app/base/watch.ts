import type {StoreApi} from 'zustand/vanilla';
import type {Remove} from '../outside';

/** A store that others may read and watch; only its owner writes it. */
export type Readable<S> = Pick<StoreApi<S>, 'getState' | 'getInitialState' | 'subscribe'>;

/** Calls react whenever the picked value changes, inside the change. A failure never reaches the writer. */
export function watch<S, T>(
  store: Readable<S>,
  pick: (state: S) => T,
  react: (now: T, before: T) => void,
  same: (a: T, b: T) => boolean = Object.is,
): Remove {
  let last = pick(store.getState());
  return store.subscribe(() => {
    const now = pick(store.getState());
    if (same(last, now)) return;
    const before = last;
    last = now;
    guarded(() => react(now, before));
  });
}

/** Applies a value that comes out of several stores: now, and whenever it is another one. */
export function follow<T>(
  stores: readonly Readable<unknown>[],
  compute: () => T,
  apply: (value: T) => void,
  same: (a: T, b: T) => boolean = Object.is,
): Remove {
  let last = compute();
  apply(last);
  const check = () => {
    const now = compute();
    if (same(last, now)) return;
    last = now;
    apply(now);
  };
  const removers = stores.map(store => store.subscribe(() => guarded(check)));
  return () => {
    for (const remove of removers) remove();
  };
}

/** Runs what must not stop others. */
export function guarded(act: () => void): void {
  try {
    act();
  } catch (error) {
    console.error(error);
  }
}

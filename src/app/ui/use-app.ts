import {useState, useSyncExternalStore} from 'react';
import {shallow} from 'zustand/vanilla/shallow';
import type {Readable} from '../base/watch';
import type {App} from '../compose';

/**
 * What a component shows of the app. It is drawn anew only when the value is another one, or a field of it is, whatever
 * else goes on. `pick` is the same function at each drawing. `alsoFrom` names the stores that only this component needs.
 */
export function useApp<T>(app: App, pick: (app: App) => T, alsoFrom?: (app: App) => readonly Readable<unknown>[]): T {
  const [view] = useState(() => createView(app, pick, alsoFrom?.(app)));
  return useSyncExternalStore(view.subscribe, view.read, view.read);
}

function createView<T>(app: App, pick: (app: App) => T, others: readonly Readable<unknown>[] = []) {
  // A feature is watched because it is there. What must not redraw everybody keeps its store under another name.
  const stores = [
    app.saved,
    ...others,
    ...Object.values(app).flatMap(part => ('status' in part ? part.status : 'state' in part ? part.state : [])),
  ];
  let shown = pick(app);
  return {
    subscribe(redraw: () => void) {
      const removers = stores.map(store => store.subscribe(redraw));
      return () => {
        for (const remove of removers) remove();
      };
    },
    read() {
      const now = pick(app);
      if (!shallow(shown, now)) shown = now;
      return shown;
    },
  };
}

import {useState, useSyncExternalStore} from 'react';
import {shallow} from 'zustand/vanilla/shallow';
import {remembered} from '../base/remembered';
import type {Readable} from '../base/watch';
import type {App} from '../compose';

/**
 * What a component shows of the app. It is drawn anew only when the value is another one, or a field of it is, whatever
 * else goes on. `pick` is the same function at each drawing, and cheap: it runs at every change of the app.
 */
export function useApp<T>(app: App, pick: (app: App) => T): T {
  const [view] = useState(() => createView(app, pick));
  return useSyncExternalStore(view.subscribe, view.read, view.read);
}

function createView<T>(app: App, pick: (app: App) => T) {
  let shown = pick(app);
  return {
    subscribe(redraw: () => void) {
      const removers = listStores(app).map(store => store.subscribe(redraw));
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

/** All that the app has: a feature is a store or holds some, and so do its parts. */
const listStores = remembered((app: App) => {
  const features = Object.values(app);
  const parts = features.flatMap(membersOf);
  return [...features, ...parts, ...parts.flatMap(membersOf)].filter(isStore);
});

const membersOf = (value: unknown): unknown[] => (value instanceof Object ? Object.values(value) : []);

const isStore = (value: unknown): value is Readable<unknown> => value instanceof Object && 'getInitialState' in value;

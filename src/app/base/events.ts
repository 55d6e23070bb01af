import type {Remove} from '../outside';
import {guarded} from './watch';

/** What a feature tells others, in the same step. A failure never reaches the teller. */
export function createEvents<Events>() {
  type Listener = {event: keyof Events; act: (payload: never) => void};
  const listeners = new Set<Listener>();
  return {
    on<Name extends keyof Events>(event: Name, act: (payload: Events[Name]) => void): Remove {
      const listener: Listener = {event, act};
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell<Name extends keyof Events>(event: Name, payload: Events[Name]): void {
      for (const listener of [...listeners]) {
        if (listener.event === event) guarded(() => listener.act(payload as never));
      }
    },
  };
}

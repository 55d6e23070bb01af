/** A busy phone may be late, but not as late. */
const ASLEEP_MS = 10_000;

/** Waits that any of their ids can call off. */
export function createWaits() {
  const waiting = new Map<string, Set<() => void>>();

  /**
   * True when the time has passed, false when the wait was called off, or when the phone has slept over its end: nobody
   * knows yet what has happened meanwhile.
   */
  const wait = (ids: string[], ms: number) =>
    new Promise<boolean>(resolve => {
      const keys = [...new Set(ids.map(id => id.trim()).filter(Boolean))];
      const end = (passed: boolean) => {
        clearTimeout(timer);
        for (const key of keys) {
          const set = waiting.get(key);
          set?.delete(callOff);
          if (set?.size === 0) waiting.delete(key);
        }
        resolve(passed);
      };
      const callOff = () => end(false);
      const dueAtMs = Date.now() + ms;
      const timer = setTimeout(() => end(Date.now() - dueAtMs < ASLEEP_MS), ms);
      for (const key of keys) waiting.set(key, (waiting.get(key) ?? new Set()).add(callOff));
    });

  const callOff = (...ids: string[]) => {
    for (const id of ids) for (const end of [...(waiting.get(id.trim()) ?? [])]) end();
  };
  const callOffAll = () => callOff(...waiting.keys());
  return {wait, callOff, callOffAll};
}

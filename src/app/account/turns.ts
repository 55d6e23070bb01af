/** Runs one task after the other: each begins when the one before has ended, however it ended. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(act: () => Promise<T>): Promise<T> => {
    const own = last.then(act);
    last = own.catch(() => {});
    return own;
  };
}

/** Writes once, delayMs after the last touch; flush writes a waiting change at once. */
export function createSaver(delayMs: number, write: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const flush = () => {
    if (timer === undefined) return;
    cancel();
    write();
  };
  const touch = () => {
    cancel();
    timer = setTimeout(flush, delayMs);
  };
  return {touch, flush, cancel};
}

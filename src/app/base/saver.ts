/**
 * Writes once, delayMs after the last touch, or latestMs after the first where the touches don't end. flush writes a
 * waiting change at once.
 */
export function createSaver(delayMs: number, write: () => void, latestMs = Infinity) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let firstAtMs = 0;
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
    if (timer === undefined) firstAtMs = Date.now();
    cancel();
    timer = setTimeout(flush, Math.min(delayMs, firstAtMs + latestMs - Date.now()));
  };
  return {touch, flush, cancel};
}

/**
 * Writes once, delayMs after the last touch, or latestMs after the first where the touches don't end. flush writes a
 * waiting change at once, also one whose write gave false: the phone had refused it.
 */
export function createSaver(delayMs: number, write: () => unknown, latestMs = Infinity) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let firstAtMs = 0;
  let isRefused = false;
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
    isRefused = false;
  };
  const flush = () => {
    if (timer === undefined && !isRefused) return;
    cancel();
    isRefused = write() === false;
  };
  const touch = () => {
    if (timer === undefined) firstAtMs = Date.now();
    const leftMs = firstAtMs + latestMs - Date.now();
    if (leftMs <= 0) return; // Its timer only waits for its turn, which a new one would lose to the next change.
    cancel();
    timer = setTimeout(flush, Math.min(delayMs, leftMs));
  };
  return {touch, flush, cancel};
}

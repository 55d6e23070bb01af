/** Since a time on the phone's clock. One ahead of it says that the clock was set back: nobody should wait for that. */
export const msPassed = (sinceMs: number, now: number): number => (sinceMs <= now ? now - sinceMs : Infinity);

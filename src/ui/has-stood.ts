/**
 * Whether half a second has passed since then, or as long as is told: a press that comes sooner was meant for what was there
 * before.
 */
export const hasStood = (sinceMs: number, restMs = 500) => Math.abs(Date.now() - sinceMs) >= restMs; // The clock may have been set back.

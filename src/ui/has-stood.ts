/** Whether half a second has passed since then: a press that comes sooner was meant for what was there before. */
export const hasStood = (sinceMs: number) => Math.abs(Date.now() - sinceMs) >= 500; // The clock may have been set back.

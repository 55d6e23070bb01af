/**
 * Whether what came under the thumb at that time takes a press by now. Until then a press is the second tap of a double
 * tap, and meant something else.
 */
export const hasStood = (sinceMs: number) => Math.abs(Date.now() - sinceMs) >= 500; // The clock may have been set back.

/** How many passengers or seats an offer fills, 1 to 16. */
export function extractPassengerCount(text: string, rawText?: string): number | null {
  throw new Error(`Not written yet: ${text}${rawText}`);
}

/** The short forms "2k", "2kh" and "2kkhach". */
export function extractShortKPassengerCount(text: string): number | null {
  throw new Error(`Not written yet: ${text}`);
}

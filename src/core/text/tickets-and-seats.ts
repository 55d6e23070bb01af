/** The offer counts its passengers in tickets: "2 vé". */
export function detectVePassengerToken(text: string, rawText?: string): boolean {
  throw new Error(`Not written yet: ${text}${rawText}`);
}

/** Whether the digit and "ve" from start to end of a ride form are a ticket ("vé") and not a direction ("về"). */
export function isQualifiedUnaccentedVeMatch(text: string, start: number, end: number): boolean {
  throw new Error(`Not written yet: ${text}${start}${end}`);
}

/** Overwrites seats ("ghế") and tickets ("vé") of equal length, so that "ghe" is left as a stop and "ve" as a direction. */
export function maskSeatGheForWaypoints(text: string, rawText?: string): string {
  throw new Error(`Not written yet: ${text}${rawText}`);
}

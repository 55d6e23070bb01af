/** The whole car is hired. */
export function detectCharter(text: string): boolean {
  throw new Error(`Not written yet: ${text}`);
}

/** A "bx" without a size that means "bao xe" (hire), not "bến xe" (bus station). */
export function hasBareBxCharter(text: string): boolean {
  throw new Error(`Not written yet: ${text}`);
}

/** The passengers share the car with others. */
export function detectSharedSeat(text: string, rawText?: string): boolean {
  throw new Error(`Not written yet: ${text}${rawText}`);
}

/** Each refused hire ("ko bao xe") becomes one space. */
export function removeNegatedCharter(text: string): string {
  throw new Error(`Not written yet: ${text}`);
}

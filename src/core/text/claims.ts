/** By character of a text: it belongs to something that was found. Typed arrays take ten times as long to make. */
export type Claims = boolean[];

export const noClaims = (text: string): Claims => new Array(text.length);

/** Takes the characters from start to end, unless one of them is taken. */
export function claim(claims: Claims, start: number, end: number): boolean {
  if (isClaimed(claims, start, end)) return false;
  for (let i = start; i < end; i++) claims[i] = true;
  return true;
}

export function isClaimed(claims: Claims, start: number, end = start + 1): boolean {
  for (let i = start; i < end; i++) if (claims[i]) return true;
  return false;
}

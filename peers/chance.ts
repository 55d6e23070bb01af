/** Gives the same numbers for the same seed. */
export function createChance(start: number) {
  let state = start;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  // next stays below 1, so below(6) gives 0 to 5. For 0 it gives 0, and oneOf then finds undefined
  // in an empty list.
  const below = (limit: number) => Math.floor(next() * limit);
  return {next, below, oneOf: <T>(list: readonly T[]) => list[below(list.length)] as T};
}
export type Chance = ReturnType<typeof createChance>;

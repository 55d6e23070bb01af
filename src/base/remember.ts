/** Makes the value of each key once and keeps it in the given map; a WeakMap lets go of it together with its key. */
export const remember =
  <K, V extends object | string>(
    made: {get(key: K): V | undefined; set(key: K, value: V): unknown},
    make: (key: K) => V,
  ) =>
  (key: K): V => {
    const known = made.get(key);
    if (known) return known;
    const value = make(key);
    made.set(key, value);
    return value;
  };

/** Holds the last value only: for calls that ask for the same one many times in a row. */
export function lastOnly<K, V>() {
  let last: {key: K; value: V} | undefined;
  return {
    get: (key: K) => (last?.key === key ? last.value : undefined),
    set: (key: K, value: V) => {
      last = {key, value};
    },
  };
}

/** Holds the last few values: for calls that come back to the same ones within a moment. */
export function lastFew<K, V>(size = 8) {
  const keys: K[] = [];
  const values: V[] = [];
  let next = 0;
  return {
    get: (key: K) => {
      const at = keys.indexOf(key);
      return at < 0 ? undefined : values[at];
    },
    set: (key: K, value: V) => {
      keys[next] = key;
      values[next] = value;
      next = (next + 1) % size;
    },
  };
}

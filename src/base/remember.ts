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

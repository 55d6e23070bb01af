/** Turns any stored value into a valid one and never throws; undefined: leave the field out, drop the entry. */
export type Guard<T> = (value: unknown) => T;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** True for whatever is there and not empty: for 1 too, which `boolean` leaves out. */
export const flag: Guard<boolean> = Boolean;
export const boolean: Guard<boolean | undefined> = value => (typeof value === 'boolean' ? value : undefined);
export const finite: Guard<number | undefined> = value => (Number.isFinite(value) ? (value as number) : undefined);
/** Taken at its word, whatever its type; only a missing one gives the fallback. */
export const given =
  <T>(fallback: T): Guard<T> =>
  value =>
    (value ?? fallback) as T;
/** Trimmed, then cut; never blank. */
export const text =
  (max?: number): Guard<string | undefined> =>
  value =>
    (typeof value === 'string' && value.trim().slice(0, max)) || undefined;
/** Keeps the blanks around it; only cut. */
export const rawText =
  (max?: number): Guard<string | undefined> =>
  value =>
    typeof value === 'string' ? value.slice(0, max) : undefined;
export const oneOf =
  <const T>(...allowed: T[]): Guard<T | undefined> =>
  value =>
    allowed.find(one => one === value);

export const map =
  <T, U>(guard: Guard<T | undefined>, change: (good: T) => U): Guard<U | undefined> =>
  value => {
    const good = guard(value);
    return good === undefined ? undefined : change(good);
  };
export const only = <T>(guard: Guard<T | undefined>, test: (good: T) => boolean): Guard<T | undefined> =>
  map(guard, good => (test(good) ? good : undefined));
export const or =
  <T, const F>(guard: Guard<T | undefined>, fallback: F): Guard<T | F> =>
  value => {
    const good = guard(value);
    return good === undefined ? fallback : good;
  };

/** Null stays: it says that there is none, while a missing value says nothing. */
export const keepNull =
  <T>(guard: Guard<T>): Guard<T | null> =>
  value =>
    value === null ? null : guard(value);

export const clamp = (min: number, max: number) => (n: number) => Math.min(max, Math.max(min, n));
export const positive = only(finite, n => n > 0);
/** Both ends included. */
export const within = (min: number, max = Infinity) => only(finite, n => n >= min && n <= max);

export const rounded = map(finite, n => Math.round(n) + 0); // -0.4 gives 0, not -0
/** Their names tell the order: 0.4 rounded is not above 0, while 0.4 itself is and becomes 0. */
export const roundedAbove0 = only(rounded, n => n > 0);
export const roundedFrom0 = only(rounded, n => n >= 0);
export const above0Rounded = map(positive, Math.round);
export const from0Rounded = map(within(0), Math.round);

type Fields = Record<string, Guard<unknown>>;
type MayLack<F extends Fields, Required> = {
  [K in keyof F]: K extends Required ? never : undefined extends ReturnType<F[K]> ? K : never;
}[keyof F];
type Made<F extends Fields, Required> = {
  [K in Exclude<keyof F, MayLack<F, Required>>]: Exclude<ReturnType<F[K]>, undefined>;
} & {
  [K in MayLack<F, Required>]?: Exclude<ReturnType<F[K]>, undefined>;
};

/** Keeps the good fields of a record, and no others; without one of the required fields there is none. */
export const record = <F extends Fields, Required extends keyof F & string = never>(
  fields: F,
  ...required: Required[]
): Guard<Made<F, Required> | undefined> => {
  const read = fieldReader(fields, () => undefined); // once, not for every record
  return value => {
    if (!isRecord(value)) return undefined;
    const made = read(value);
    return required.every(name => name in made) ? (made as Made<F, Required>) : undefined;
  };
};

/** Corrects the given fields and keeps all others as they are. */
export const mend = <T extends object>(fields: {[K in keyof T]?: Guard<T[K] | undefined>}): ((value: T) => T) => {
  const read = fieldReader(fields as Fields, other => other);
  return value => read(value as Record<string, unknown>) as T;
};

/** Copies the record and writes only what must change: building it anew takes twice the time and memory. */
function fieldReader(fields: Fields, others: Guard<unknown>) {
  const guards = new Map(Object.entries(fields));
  const withDefault = [...guards].filter(([, guard]) => guard(undefined) !== undefined);
  return (value: Record<string, unknown>) => {
    const made = {...value};
    for (const name in value) {
      const stored = value[name];
      const field = (guards.get(name) ?? others)(stored);
      if (field === undefined) delete made[name];
      else if (field !== stored) made[name] = field;
    }
    for (const [name, guard] of withDefault) if (made[name] === undefined) made[name] = guard(undefined);
    return made;
  };
}

/** A record that needs none of its fields, so that any value gives one. */
export const settings = <F extends Fields>(fields: F): Guard<Made<F, never>> => {
  const read = record(fields);
  return value => read(isRecord(value) ? value : {}) as Made<F, never>;
};

/** Keeps the good entries in order, of equal keys the first, at most max. Position counts every stored entry, place the kept ones. */
export const listOf =
  <T>(
    entry: (stored: unknown, position: number, place: number) => T | undefined,
    {max = Infinity, key}: {max?: number | undefined; key?: (good: T) => unknown} = {},
  ): Guard<T[]> =>
  value => {
    const kept: T[] = [];
    const keys = new Set<unknown>();
    for (const [index, stored] of Array.isArray(value) ? value.entries() : []) {
      if (kept.length >= max) break;
      const good = entry(stored, index + 1, kept.length + 1);
      if (good === undefined || (key && keys.has(key(good)))) continue;
      if (key) keys.add(key(good));
      kept.push(good);
    }
    return kept;
  };

/** Where "not there" differs from "nothing good in it". */
export const when =
  <T>(isThere: (value: unknown) => boolean, guard: Guard<T>): Guard<T | undefined> =>
  value =>
    isThere(value) ? guard(value) : undefined;
export const ifGiven = <T>(guard: Guard<T>) => when(value => value !== undefined, guard);
export const ifList = <T>(list: Guard<T[]>) => when(Array.isArray, list);
export const filled = <T>(list: Guard<T[]>) => only(list, entries => entries.length > 0);

/** Whole counts above 0 by trimmed name; the first max good entries. */
export const countsOf =
  (max: number, maxName?: number): Guard<Record<string, number>> =>
  value => {
    const good = Object.entries(isRecord(value) ? value : {}).flatMap(([name, stored]) => {
      const [key, n] = [text(maxName)(name), roundedAbove0(stored)];
      return key && n ? [[key, n] as const] : [];
    });
    return Object.fromEntries(good.slice(0, max));
  };

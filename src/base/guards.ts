/** Turns any stored value into a valid one and never throws; undefined: leave the field out, drop the entry. */
export type Guard<T> = (value: unknown) => T;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const oneOf =
  <const T>(...allowed: T[]): Guard<T | undefined> =>
  value =>
    allowed.find(one => one === value);

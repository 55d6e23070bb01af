type WithoutUndefined<T> = {[K in keyof T as undefined extends T[K] ? never : K]: T[K]} & {
  [K in keyof T as undefined extends T[K] ? K : never]?: Exclude<T[K], undefined>;
};

/** The record without the fields that have no value: spread over another one, they would wipe what it knows. */
export function withoutUndefined<T extends object>(record: T): WithoutUndefined<T> {
  const known: Record<string, unknown> = {};
  for (const name in record) if (record[name] !== undefined) known[name] = record[name];
  return known as WithoutUndefined<T>;
}

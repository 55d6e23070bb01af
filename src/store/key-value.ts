/** Texts by key, read and written in one step, so that the first screen already has them. */
export interface KeyValueBackend {
  get(key: string): string | null;
  set(key: string, value: string): boolean;
  remove(key: string): boolean;
}

export function createMemoryKeyValueBackend(): KeyValueBackend {
  const texts = new Map<string, string>();
  return {
    get: key => texts.get(key) ?? null,
    set: (key, value) => Boolean(texts.set(key, value)),
    remove: key => texts.delete(key),
  };
}

import {pruneMap, setNewest} from '../../base/newest-last';

/** Writes an entry; above the limit those go that were longest not written or touched. */
export function setBoundedLru<K, V>(cache: Map<K, V>, key: K, value: V, limit: number): void {
  setNewest(cache, key, value);
  pruneMap(cache, limit);
}

export function touchBoundedLru<K, V>(cache: Map<K, V>, key: K): V | undefined {
  const value = cache.get(key);
  if (value !== undefined) setNewest(cache, key, value);
  return value;
}

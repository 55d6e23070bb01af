/** Writes an entry behind all others: maps and sets keep the order in which their keys came. */
export function setNewest<K, V>(map: Map<K, V>, key: K, value: V): void {
  map.delete(key);
  map.set(key, value);
}

/** Drops the oldest entries of a map or set until it holds at most so many. */
export function pruneMap<K>(map: Pick<Map<K, unknown>, 'size' | 'keys' | 'delete'>, limit: number): void {
  for (const key of map.keys()) {
    if (map.size <= limit) return;
    map.delete(key);
  }
}

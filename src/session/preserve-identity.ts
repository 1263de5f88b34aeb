import { dequal } from "dequal";

/**
 * The next map, with every record that did not change taken from the previous one; the previous map itself when its
 * keys, their order and their records are the same.
 */
export function preserveMapIdentity<Value>(
  previous: ReadonlyMap<string, Value>,
  next: ReadonlyMap<string, Value>,
): ReadonlyMap<string, Value> {
  if (next === previous) return previous;
  const merged = new Map<string, Value>();
  const before = previous.entries();
  let isUnchanged = previous.size === next.size;
  for (const [key, value] of next) {
    const known = previous.get(key);
    const kept = known !== undefined && dequal(known, value) ? known : value;
    merged.set(key, kept);
    const [previousKey, previousValue] = before.next().value ?? [];
    if (previousKey !== key || previousValue !== kept) isUnchanged = false;
  }
  return isUnchanged ? previous : merged;
}

/** Takes one entry out or puts it in; the same map when it already was so. */
export function withEntry<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
  value: Value | undefined,
): ReadonlyMap<string, Value> {
  if (map.get(key) === value && (value !== undefined || !map.has(key))) return map;
  const next = new Map(map);
  if (value === undefined) next.delete(key);
  else next.set(key, value);
  return next;
}

/** The same map when it has none of the keys. */
export function withoutKeys<Value>(
  map: ReadonlyMap<string, Value>,
  keys: readonly string[],
): ReadonlyMap<string, Value> {
  if (!keys.some((key) => map.has(key))) return map;
  const next = new Map(map);
  for (const key of keys) next.delete(key);
  return next;
}

const MAX_CHANGES = 16;

/** A map that shares all but its last changes with the one that it was made of. */
class LayeredMap<Value> implements ReadonlyMap<string, Value> {
  readonly base: ReadonlyMap<string, Value>;
  /** Undefined: the base has it, but it is gone. */
  readonly changes: ReadonlyMap<string, Value | undefined>;

  constructor(base: ReadonlyMap<string, Value>, changes: ReadonlyMap<string, Value | undefined>) {
    this.base = base;
    this.changes = changes;
  }

  get(key: string): Value | undefined {
    return this.changes.has(key) ? this.changes.get(key) : this.base.get(key);
  }

  has(key: string): boolean {
    return this.get(key) !== undefined;
  }

  /** All of it, as a plain map. Whatever is read but single entries pays for this. */
  merge(): Map<string, Value> {
    const merged = new Map(this.base);
    for (const [key, value] of this.changes) {
      if (value === undefined) merged.delete(key);
      else merged.set(key, value);
    }
    return merged;
  }

  get size(): number {
    return this.merge().size;
  }

  entries() {
    return this.merge().entries();
  }

  keys() {
    return this.merge().keys();
  }

  values() {
    return this.merge().values();
  }

  [Symbol.iterator]() {
    return this.entries();
  }

  forEach(callback: (value: Value, key: string, map: ReadonlyMap<string, Value>) => void): void {
    this.merge().forEach(callback);
  }
}

/**
 * Does what `withEntry` does, at a cost that doesn't grow with the map. For maps that are read by key and change with
 * every streamed word.
 */
export function withHotEntry<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
  value: Value | undefined,
): ReadonlyMap<string, Value> {
  if (map.get(key) === value) return map;
  if (!(map instanceof LayeredMap)) return new LayeredMap(map, new Map([[key, value]]));
  const changes = new Map(map.changes).set(key, value);
  const next = new LayeredMap(map.base, changes);
  return changes.size > MAX_CHANGES ? next.merge() : next;
}

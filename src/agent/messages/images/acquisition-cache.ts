interface Entry<Value> {
  pending: Promise<Value>;
  isResolved: boolean;
  value?: Value;
  release?: () => void;
  consumers: number;
}

interface Options<Value> {
  /** How many values are kept. More stay while somebody holds them. */
  capacity: number;
  /** Called with each value; what it gives back is called once the value leaves the cache. */
  onRetain?: (value: Value) => (() => void) | undefined;
}

export interface RetainedAcquisition<Value> {
  promise: Promise<Value>;
  /** Only if it was in the cache already; else the promise brings it. */
  value?: Value;
  release: () => void;
}

export interface AssistantImageAcquisitionCache<Value> {
  acquire: (key: string, locate: () => Promise<Value>) => Promise<Value>;
  /** Holds the value until its release. */
  acquireRetained: (key: string, locate: () => Promise<Value>) => RetainedAcquisition<Value>;
  peek: (key: string) => Value | undefined;
  size: () => number;
}

/** Makes each value once, shares it, and lets go of those that were not used for the longest time. */
export function createAssistantImageAcquisitionCache<Value>(
  options: Options<Value>,
): AssistantImageAcquisitionCache<Value> {
  const { capacity, onRetain } = options;
  if (!Number.isInteger(capacity) || capacity < 1)
    throw new Error("Assistant image acquisition cache capacity must be a positive integer.");
  const entries = new Map<string, Entry<Value>>();

  const touch = (key: string, entry: Entry<Value>) => {
    entries.delete(key);
    entries.set(key, entry);
  };
  const evict = (key: string, entry: Entry<Value>) => {
    if (entries.get(key) === entry) entries.delete(key);
    const { release } = entry;
    entry.release = undefined;
    release?.();
  };
  const enforceCapacity = () => {
    for (const [key, entry] of entries) {
      if (entries.size <= capacity) return;
      if (entry.consumers === 0) evict(key, entry);
    }
  };

  const settle = async (key: string, entry: Entry<Value>) => {
    try {
      const value = await entry.pending;
      const release = onRetain?.(value);
      if (entries.get(key) !== entry) return release?.();
      Object.assign(entry, { isResolved: true, value, release });
    } catch {
      // Those who await the promise get the error; the next call tries again.
      evict(key, entry);
    }
  };

  const find = (key: string, locate: () => Promise<Value>, consumers: number): Entry<Value> => {
    let entry = entries.get(key);
    if (entry) {
      entry.consumers += consumers;
      touch(key, entry);
      return entry;
    }
    entry = { pending: locate(), isResolved: false, consumers };
    entries.set(key, entry);
    void settle(key, entry);
    enforceCapacity();
    return entry;
  };

  return {
    acquire: async (key, locate) => find(key, locate, 0).pending,
    acquireRetained(key, locate) {
      const entry = find(key, locate, 1);
      let isHeld = true;
      const release = () => {
        if (!isHeld) return;
        isHeld = false;
        entry.consumers -= 1;
        enforceCapacity();
      };
      return { promise: entry.pending, value: entry.value, release };
    },
    peek(key) {
      const entry = entries.get(key);
      if (!entry?.isResolved) return undefined;
      touch(key, entry);
      return entry.value;
    },
    size: () => entries.size,
  };
}

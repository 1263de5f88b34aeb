/*
 * Keeps texts in a Map behind the promise-returning calls of device storage. The same Map is
 * handed out as `entries`, so a test can look at or change what is stored without awaiting
 * anything; a missing key reads as null.
 */
import type { BulkKeyValueStore } from "../../src/base/key-value-store.ts";

/** Device storage that holds these texts, and shows what it holds. */
export function createMemoryStore(
  texts: Record<string, string> = {},
): BulkKeyValueStore & { entries: Map<string, string> } {
  const entries = new Map(Object.entries(texts));
  return {
    entries,
    getItem: async (key) => entries.get(key) ?? null,
    setItem: async (key, value) => void entries.set(key, value),
    getAllKeys: async () => [...entries.keys()],
    removeItem: async (key) => void entries.delete(key),
    multiGet: async (keys) => keys.map((key) => [key, entries.get(key) ?? null]),
    async multiRemove(keys) {
      for (const key of keys) entries.delete(key);
    },
  };
}

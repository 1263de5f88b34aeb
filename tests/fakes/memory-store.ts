import type { ListableKeyValueStore } from "../../src/base/key-value-store.ts";

/** Device storage that holds these texts, and shows what it holds. */
export function createMemoryStore(
  texts: Record<string, string> = {},
): ListableKeyValueStore & { entries: Map<string, string> } {
  const entries = new Map(Object.entries(texts));
  return {
    entries,
    getItem: async (key) => entries.get(key) ?? null,
    setItem: async (key, value) => void entries.set(key, value),
    getAllKeys: async () => [...entries.keys()],
    removeItem: async (key) => void entries.delete(key),
  };
}

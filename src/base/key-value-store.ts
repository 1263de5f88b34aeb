import type { z } from "zod";

export interface KeyValueStore {
  getItem: (key: string) => Promise<string | null>;
  setItem: (key: string, value: string) => Promise<void>;
  removeItem: (key: string) => Promise<void>;
}

/** A store that also tells which keys it holds. */
export interface ListableKeyValueStore extends KeyValueStore {
  getAllKeys: () => Promise<readonly string[]>;
}

/** A store that handles many entries at a time, which on a phone is much faster than one by one. */
export interface BulkKeyValueStore extends ListableKeyValueStore {
  /** Gives each key with its text, or with null. */
  multiGet: (keys: readonly string[]) => Promise<readonly (readonly [key: string, text: string | null])[]>;
  multiRemove: (keys: readonly string[]) => Promise<void>;
}

async function readValidated<T>(store: KeyValueStore, key: string, parse: (text: string) => T): Promise<T | null> {
  const text = await store.getItem(key);
  if (text === null) return null;
  try {
    return parse(text);
  } catch {
    // A broken record reads as absent, whether it can be removed or not.
    await store.removeItem(key).catch(() => {});
    return null;
  }
}

/** Gives null for an entry that is missing or fails the schema, and removes the latter. */
export function readValidatedString<T>(store: KeyValueStore, key: string, schema: z.ZodType<T>): Promise<T | null> {
  return readValidated(store, key, (text) => schema.parse(text));
}

/**
 * Gives null for an entry that is missing, is not JSON or fails the schema, and removes the latter two. A list of
 * which one bad record must not cost the others needs a schema that forgives single records.
 */
export function readValidatedJson<T>(store: KeyValueStore, key: string, schema: z.ZodType<T>): Promise<T | null> {
  return readValidated(store, key, (text) => schema.parse(JSON.parse(text)));
}

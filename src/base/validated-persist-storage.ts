import { z } from "zod";
import type { PersistStorage } from "zustand/middleware";
import { readValidatedJson, type KeyValueStore } from "./key-value-store.ts";

/**
 * Stands between a persisted store and its storage. What does not have the shape of the schema is removed, read or
 * written, so that the store starts from its own first state rather than from damaged data.
 */
export function createValidatedPersistStorage<State extends object>(
  storage: KeyValueStore,
  stateSchema: z.ZodType<State>,
): PersistStorage<State> {
  const schema = z.strictObject({ state: stateSchema, version: z.int().min(0).optional() });
  return {
    getItem: (key) => readValidatedJson(storage, key, schema),
    async setItem(key, record) {
      const { data } = schema.safeParse(record);
      await (data ? storage.setItem(key, JSON.stringify(data)) : storage.removeItem(key));
    },
    removeItem: (key) => storage.removeItem(key),
  };
}

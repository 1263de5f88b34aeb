import { expect, test } from "vitest";
import { z } from "zod";
import { readValidatedJson, readValidatedString, type KeyValueStore } from "./key-value-store.ts";

function storeWith(entry: string | null) {
  const entries = new Map(entry === null ? [] : [["key", entry]]);
  const store: KeyValueStore = {
    getItem: async (key) => entries.get(key) ?? null,
    setItem: async (key, value) => void entries.set(key, value),
    removeItem: async (key) => void entries.delete(key),
  };
  return { store, entries };
}

// Forgives anything, so that only the JSON itself can fail.
const forgiving = z.array(z.number()).catch([]);

test.each([
  { entry: null, schema: z.array(z.number()), value: null, stays: false },
  { entry: "[1]", schema: z.array(z.number()), value: [1], stays: true },
  { entry: '["1"]', schema: z.array(z.number()), value: null, stays: false },
  { entry: "[1", schema: forgiving, value: null, stays: false },
])("reads $entry as $value", async ({ entry, schema, value, stays }) => {
  const { store, entries } = storeWith(entry);
  expect(await readValidatedJson(store, "key", schema)).toEqual(value);
  expect(entries.has("key")).toBe(stays);
});

test("an entry that fails reads as absent even where it cannot be removed; a failed read is an error", async () => {
  const { store } = storeWith("short");
  const broken = { ...store, removeItem: () => Promise.reject(new Error("full")) };
  expect(await readValidatedString(broken, "key", z.string().min(9))).toBeNull();
  const unreadable = { ...store, getItem: () => Promise.reject(new Error("locked")) };
  await expect(readValidatedString(unreadable, "key", z.string())).rejects.toThrow("locked");
});

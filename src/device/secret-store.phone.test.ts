/*
 * Stores, reads back and deletes awkward keys with a Map in place of the keychain, so that the
 * names it receives can be checked.
 */
import { expect, test, vi } from "vitest";
import { secretStore } from "./secret-store";

const keychain = vi.hoisted(() => new Map<string, string>());
vi.mock("expo-secure-store", () => ({
  getItemAsync: async (name: string) => keychain.get(name) ?? null,
  setItemAsync: async (name: string, secret: string) => void keychain.set(name, secret),
  deleteItemAsync: async (name: string) => void keychain.delete(name),
}));

test("every key has a name of its own that the keychain takes", async () => {
  // The first three stay apart as "a_2520b", "a_5f20b" and "a_252520b", because both "%" and "_"
  // are escaped.
  const keys = ["a b", "a_20b", "a%20b", "host:ü", "A-1.x"];
  for (const key of keys) await secretStore.set(key, key);
  expect(await Promise.all(keys.map(secretStore.get))).toEqual(keys);
  expect([...keychain.keys()].join("")).toMatch(/^[\w.-]+$/);
  for (const key of keys) await secretStore.delete(key);
  expect(keychain.size).toBe(0);
});

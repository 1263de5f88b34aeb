/*
 * Runs the page's secret store with real encryption over Maps that replace IndexedDB. The tests
 * look into those Maps to see what was kept, and stub `isSecureContext`, which the store reads on
 * each call, to choose between the database and the tab's storage.
 */
import { afterEach, expect, test, vi } from "vitest";
import { secretStore } from "./secret-store";

const databases = vi.hoisted(() => new Map<string, Map<string, unknown>>());
vi.mock("idb-keyval", () => {
  type Database = Map<string, unknown>;
  return {
    createStore(name: string) {
      // Filled while the store's module loads, so both databases exist before the first test and
      // are shared by all tests.
      databases.set(name, new Map());
      return databases.get(name);
    },
    get: async (key: string, database: Database) => database.get(key),
    set: async (key: string, value: unknown, database: Database) => database.set(key, value),
    del: async (key: string, database: Database) => database.delete(key),
    update: async (key: string, change: (value: unknown) => unknown, database: Database) =>
      database.set(key, change(database.get(key))),
  };
});

afterEach(() => vi.unstubAllGlobals());

test("a page keeps secrets so that only its own scripts can read them", async () => {
  vi.stubGlobal("isSecureContext", true);
  // Both calls start without a key and may each make one. Only the first to be saved counts, and
  // both secrets must be readable with it.
  await Promise.all([secretStore.set("attic", "pässword"), secretStore.set("cellar", "other")]);
  expect(await Promise.all(["attic", "cellar", "roof"].map(secretStore.get))).toEqual(["pässword", "other", null]);

  const key = databases.get("ruvak-keys")!.get("secrets") as CryptoKey;
  await expect(crypto.subtle.exportKey("raw", key)).rejects.toThrow("not extractable");
  const sealed = databases.get("ruvak-secrets")!;
  const { data } = sealed.get("cellar") as { data: ArrayBuffer };
  expect(Buffer.from(data).toString()).not.toContain("other");
  // The sealed bytes are intact, but "cellar" was authenticated along with them. Decrypting under
  // "attic" therefore fails instead of returning the wrong secret.
  sealed.set("attic", sealed.get("cellar"));
  await expect(secretStore.get("attic")).rejects.toHaveProperty("name", "OperationError");

  await secretStore.delete("cellar");
  expect(await secretStore.get("cellar")).toBeNull();
});

test("a page that cannot encrypt keeps a secret for its tab alone", async () => {
  const ofTab = new Map<string, string>();
  vi.stubGlobal("isSecureContext", false);
  vi.stubGlobal("sessionStorage", {
    getItem: (key: string) => ofTab.get(key) ?? null,
    setItem: (key: string, value: string) => ofTab.set(key, value),
    removeItem: (key: string) => ofTab.delete(key),
  });
  await secretStore.set("shed", "password");
  expect(databases.get("ruvak-secrets")!.has("shed")).toBe(false);
  expect(await secretStore.get("shed")).toBe("password");
  await secretStore.delete("shed");
  expect([await secretStore.get("shed"), ofTab.size]).toEqual([null, 0]);
});

/*
 * Runs the resolver on a store in memory, with numbers in place of random ids, so that an id tells
 * which attempt made it.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { createClientIdResolver } from "./client-identity";

// The module makes its own resolver when loaded, but that touches the store only when asked for an
// id.
vi.mock("@/device/key-value-store", () => ({ keyValueStore: {} }));

const key = "@ruvak:client-id-v1";

function prepare(stored?: string) {
  const storage = createMemoryStore(stored === undefined ? {} : { [key]: stored });
  let count = 0;
  const resolver = createClientIdResolver({ storage, generateUuid: () => String((count += 1)) });
  return { storage, getOrCreate: () => resolver.getOrCreate() };
}

// A second creation would show as cid_2. A stored id is trimmed when read, not rewritten.
test.each([
  [undefined, "cid_1", "cid_1"],
  ["  ", "cid_1", "cid_1"],
  [" mine ", "mine", " mine "],
])("with %j stored the id is %s", async (stored, id, kept) => {
  const { storage, getOrCreate } = prepare(stored);
  expect(await Promise.all([getOrCreate(), getOrCreate()])).toEqual([id, id]);
  expect(storage.entries.get(key)).toBe(kept);
});

// The failed attempt has used up cid_1.
test("an id that could not be written is not used", async () => {
  const { storage, getOrCreate } = prepare();
  vi.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("Disk full"));
  await expect(Promise.all([getOrCreate(), getOrCreate()])).rejects.toThrow("Disk full");
  expect(await getOrCreate()).toBe("cid_2");
});

/*
 * Checks how stored preferences are read, including older and malformed records, and that updates
 * do not overwrite each other. Storage is a map in memory, exposed so that the tests can see which
 * keys remain and in what order.
 */
import { QueryClient } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import {
  CHANGES_PREFERENCES_QUERY_KEY,
  CHANGES_PREFERENCES_STORAGE_KEY as key,
  DEFAULT_CHANGES_PREFERENCES as defaults,
  LEGACY_WRAP_LINES_STORAGE_KEY as legacyKey,
  loadChangesPreferencesFromStorage,
  updateChangesPreferences,
} from "./changes-preferences";

/**
 * `getItem` is a mock so that a single read can be made to fail; the rest work on the map
 * directly.
 */
function createStorage(entries: Record<string, string> = {}) {
  const stored = new Map(Object.entries(entries));
  return {
    stored,
    getItem: vi.fn<(name: string) => Promise<string | null>>(async (name) => stored.get(name) ?? null),
    setItem: async (name: string, text: string) => void stored.set(name, text),
    removeItem: async (name: string) => void stored.delete(name),
  };
}

// Columns are the title, the stored entries, the expected preferences and the keys left
// afterwards. Key order matters: in the last row `key` comes after `legacyKey` because the broken
// record was removed and then written anew; overwriting it would have kept it first.
test.each([
  ["nothing", {}, defaults, [key]],
  ["an older choice", { [legacyKey]: "true" }, { ...defaults, wrapLines: true }, [legacyKey, key]],
  ["an older choice that makes no sense", { [legacyKey]: "yes" }, defaults, [key]],
  ["the older tree", { [key]: '{"viewMode":"tree"}' }, { ...defaults, desktopTreeVisible: true }, [key]],
  ["both", { [key]: '{"viewMode":"tree","desktopTreeVisible":false}' }, defaults, [key]],
  ["an unknown member", { [key]: '{"wrapLines":true,"zoom":2}' }, defaults, [key]],
  ["no JSON", { [key]: "{", [legacyKey]: "true" }, { ...defaults, wrapLines: true }, [legacyKey, key]],
])("where %s is stored", async (_, entries, loaded, keys) => {
  const { stored, ...storage } = createStorage(entries);
  expect(await loadChangesPreferencesFromStorage(storage)).toEqual(loaded);
  expect([...stored.keys()]).toEqual(keys);
});

test("a choice made before anything was loaded costs no other, also after a read that failed", async () => {
  const { stored, ...storage } = createStorage({ [key]: JSON.stringify({ ...defaults, layout: "split" }) });
  const queryClient = new QueryClient();
  // Only the next read fails, so the first update rejects and the later ones reach the stored
  // record.
  storage.getItem.mockRejectedValueOnce(new Error("Busy"));
  const update = (updates: Partial<typeof defaults>) => updateChangesPreferences({ queryClient, updates, storage });
  await expect(update({ wrapLines: true })).rejects.toThrow("Busy");
  // Both updates wait for the same load, then save in turn. The second builds on the cache the
  // first has just set, so "split", `wrapLines` and `hideWhitespace` all survive.
  await Promise.all([update({ wrapLines: true }), update({ hideWhitespace: true })]);
  const all = { ...defaults, layout: "split", wrapLines: true, hideWhitespace: true };
  expect(queryClient.getQueryData(CHANGES_PREFERENCES_QUERY_KEY)).toEqual(all);
  expect(JSON.parse(stored.get(key)!)).toEqual(all);
});

/*
 * Runs the settings store against a storage in memory and a real query cache, and compares what is
 * returned, cached and stored. The cases cover the first start, the takeover of the older record,
 * one-time changes of defaults, broken or full storage, and saves, resets and reads that overlap.
 * Several of them leave out an await on purpose, because the order in which calls start is what
 * they test.
 */
import { QueryClient } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { createAppSettingsStore } from "./app-settings-store";
import { DEFAULT_CLIENT_SETTINGS } from "./client-settings";

/**
 * Written out instead of imported, so that renaming a key in the store fails here: under a new
 * key, users' stored settings would no longer be found.
 */
const key = "@ruvak:app-settings";
const legacyKey = "@ruvak:settings";
const migrationsKey = "@ruvak:settings-migrations";

/**
 * Each call has a storage and a cache of its own, so nothing carries over between tests. Values
 * are stored as JSON text; a test that needs broken text sets the entry itself.
 */
function setUp(stored: Record<string, unknown> = {}, native = false) {
  const texts = Object.entries(stored).map(([name, value]) => [name, JSON.stringify(value)]);
  const storage = createMemoryStore(Object.fromEntries(texts));
  // Queries run whatever the cache believes about the network.
  const queryClient = new QueryClient({ defaultOptions: { queries: { networkMode: "always" } } });
  const store = createAppSettingsStore({ queryClient, storage, native });
  return {
    store,
    storage,
    cached: () => queryClient.getQueryData(["app-settings"]),
    // Goes through the query and fills the cache, whereas store.load() reads storage and leaves
    // the cache alone.
    open: () => queryClient.fetchQuery(store.query),
    saved: (name = key): unknown => JSON.parse(storage.entries.get(name) ?? "null"),
  };
}

/**
 * Marks both migrations as done, for tests in which they would change values or add writes.
 */
const applied = { [migrationsKey]: { applied: ["steer-default", "mobile-content-16"] } };

test("a first start on a phone stores the defaults, and which changes it had", async () => {
  const { store, saved } = setUp({}, true);
  const defaults = { ...DEFAULT_CLIENT_SETTINGS, contentFontSize: 16 };
  // The migrations run on the defaults too, which is why a phone starts with a content size of 16.
  expect(await store.load()).toEqual(defaults);
  expect(saved()).toEqual(defaults);
  expect(saved(migrationsKey)).toEqual(applied[migrationsKey]);
});

test("takes over the record of earlier versions and leaves it where it is", async () => {
  const { store, storage, saved } = setUp({
    [legacyKey]: { uiFontSize: 20, contentFontSize: 11, sendBehavior: "interrupt" },
  });
  // The old content size of 11 is dropped: the takeover sets it to the interface's base size, 18
  // here. The old uiFontSize of 20 stays in the new record as it was.
  expect(await store.load()).toMatchObject({ uiBaseFontSize: 18, contentFontSize: 18, sendBehavior: "steer" });
  expect(saved()).toMatchObject({ uiFontSize: 20, contentFontSize: 18, sendBehavior: "steer" });
  expect(storage.entries.has(legacyKey)).toBe(true);
});

test("changes an old default once, so that it can be chosen again", async () => {
  const { store, open } = setUp({ [key]: { sendBehavior: "interrupt", contentFontSize: 15 } });
  // The size of 15 stays, because the migration to 16 is for native apps and this store is not
  // one.
  expect(await open()).toMatchObject({ sendBehavior: "steer", contentFontSize: 15 });
  await store.save({ sendBehavior: "interrupt" });
  expect(await store.load()).toMatchObject({ sendBehavior: "interrupt" });
});

test("a record that is not JSON counts as missing", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const { store, storage } = setUp({ [legacyKey]: { theme: "dark" }, ...applied });
  storage.entries.set(key, "{");
  // The broken entry is removed, and the read goes on to the older record as if the new key had
  // never been there.
  expect(await store.load()).toMatchObject({ theme: "dark" });
  expect(warn).toHaveBeenCalledWith(`[AppSettings] Removing corrupt ${key}: invalid JSON.`);
});

test("what can be read counts also where nothing can be stored", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const { open, storage } = setUp({ [key]: { theme: "dark" } });
  vi.spyOn(storage, "setItem").mockRejectedValue(new Error("full"));
  // The migrations are still due, so the read does try to write. The failure is logged and the
  // settings are returned all the same.
  expect(await open()).toMatchObject({ theme: "dark" });
});

test("saves are in the cache at once, build on each other, and keep what other versions stored", async () => {
  const { store, open, cached, saved } = setUp({
    [key]: { contentFontSize: 15, later: 1, sidebarRowItems: { scripts: false } },
    ...applied,
  });
  const { sidebarRowItems } = await open();
  const first = store.save({ codeFontSize: 14, sidebarRowItems: { ...sidebarRowItems, branch: true } });
  // The first save has changed the cache before its promise is returned, so this function gets 14
  // and makes it 15, with nothing stored yet.
  const second = store.save(({ codeFontSize }) => ({ codeFontSize: codeFontSize + 1 }));
  expect(cached()).toMatchObject({ codeFontSize: 15 });
  await Promise.all([first, second]);
  expect(saved()).toMatchObject({
    codeFontSize: 15,
    later: 1,
    sidebarRowItems: { scripts: false, branch: true, services: false },
  });
});

test("what is saved or reset while the first load runs outlives it", async () => {
  const { store, open, cached, saved } = setUp({ [key]: { theme: "dark", contentFontSize: 15 }, ...applied });
  const opening = open();
  // Neither save finds anything in the cache, so both wait for the load that is already running
  // and then apply their change to its result. Starting from the defaults instead would lose the
  // dark theme.
  await Promise.all([store.save({ codeFontSize: 14 }), store.save({ vimKeybindings: true }), opening]);
  expect(cached()).toMatchObject({ theme: "dark", codeFontSize: 14, vimKeybindings: true });
  expect(saved()).toMatchObject({ theme: "dark", codeFontSize: 14, vimKeybindings: true });

  // The reset fills the cache while the load is still reading, and the query then prefers the
  // cache to what it has read. The unknown "later" goes too, since a reset does not merge with the
  // stored record.
  const other = setUp({ [key]: { theme: "dark", later: 1 }, ...applied });
  const otherOpening = other.open();
  await other.store.reset();
  await otherOpening;
  expect(other.cached()).toEqual(DEFAULT_CLIENT_SETTINGS);
  expect(other.saved()).toEqual(DEFAULT_CLIENT_SETTINGS);
});

test("a reset is not undone by the save before it", async () => {
  const { store, open, saved } = setUp({ [key]: { theme: "dark" }, ...applied });
  await open();
  // Both writes go through one queue in the order of the calls, so the defaults are written last.
  await Promise.all([store.save({ codeFontSize: 14 }), store.reset()]);
  expect(saved()).toEqual(DEFAULT_CLIENT_SETTINGS);
});

test("what another tab has chosen holds here too, and is not written over", async () => {
  const { store, open, storage, cached, saved } = setUp({ [key]: { theme: "dark" }, ...applied });
  await open();
  // Writing to the storage directly stands for another tab: this store's cache learns nothing of
  // it until readAgain.
  storage.entries.set(key, JSON.stringify({ ...DEFAULT_CLIENT_SETTINGS, theme: "light" }));
  await store.readAgain();
  expect(cached()).toMatchObject({ theme: "light" });

  storage.entries.set(key, JSON.stringify({ ...DEFAULT_CLIENT_SETTINGS, theme: "auto" }));
  // The save replaces the cached settings while readAgain waits for storage. On finding another
  // object than it started with, readAgain drops the "auto" it has read, and the save's "dark"
  // stands in both places.
  await Promise.all([store.readAgain(), store.save({ theme: "dark" })]);
  expect([cached(), saved()]).toMatchObject([{ theme: "dark" }, { theme: "dark" }]);
});

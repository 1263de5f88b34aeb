/*
 * Checks the overrides store through the methods of its state, on a storage in memory: changes
 * that queue up, reads and writes that fail, and two stores that share one storage.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { createShortcutOverridesStore } from "./shortcut-overrides-store";

/**
 * Must equal the key that the store uses, or the records seeded here would not be found.
 */
const key = "@ruvak:keyboard-shortcut-overrides";
const logged = vi.spyOn(console, "error");
// `void` keeps the hook from returning the mock, which Vitest would call as a cleanup function.
beforeEach(() => void logged.mockReset().mockImplementation(() => {}));

test("changes of the first moment join what is stored, each after the one before", async () => {
  const storage = createMemoryStore({ [key]: '{"a":"Ctrl+A","b":null}' });
  const { getState } = createShortcutOverridesStore(storage);
  // None waits for the first read, so the queue must put them behind it: c is added, then a
  // removed, then d set to null.
  await Promise.all([
    getState().setOverride("c", "Ctrl+C"),
    getState().removeOverride("a"),
    getState().clearOverride("d"),
  ]);
  expect(getState()).toMatchObject({ overrides: { b: null, c: "Ctrl+C", d: null }, isLoading: false });
  expect(storage.entries.get(key)).toBe('{"b":null,"c":"Ctrl+C","d":null}');
  await getState().resetAll();
  expect([getState().overrides, storage.entries.has(key)]).toEqual([{}, false]);
});

test("a record that could not be read is never written over", async () => {
  const storage = createMemoryStore({ [key]: '{"a":"Ctrl+A"}' });
  const failure = new Error("Busy");
  // The first failure meets the read on creation, the second the read before the change. The later
  // `setOverride` reads normally.
  vi.spyOn(storage, "getItem").mockRejectedValueOnce(failure).mockRejectedValueOnce(failure);
  const { getState } = createShortcutOverridesStore(storage);
  await getState().setOverride("b", "Ctrl+B");
  expect(storage.entries.get(key)).toBe('{"a":"Ctrl+A"}');
  expect(logged).toHaveBeenCalledTimes(2);
  await getState().setOverride("b", "Ctrl+B");
  expect(getState().overrides).toEqual({ a: "Ctrl+A", b: "Ctrl+B" });
});

test("a change that cannot be stored is taken back, and the next one starts from there", async () => {
  const storage = createMemoryStore();
  vi.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("Full"));
  const { getState } = createShortcutOverridesStore(storage);
  // Only the write of a fails, so b starts from the empty overrides that were restored.
  await Promise.all([getState().setOverride("a", "Ctrl+A"), getState().setOverride("b", "Ctrl+B")]);
  expect(getState().overrides).toEqual({ b: "Ctrl+B" });
  expect(logged).toHaveBeenCalledOnce();
});

test("what another tab has chosen meanwhile stays", async () => {
  const storage = createMemoryStore();
  const [here, there] = [createShortcutOverridesStore(storage), createShortcutOverridesStore(storage)];
  await there.getState().setOverride("a", "Ctrl+A");
  await here.getState().setOverride("b", "Ctrl+B");
  // `here` read a before it wrote b, but `there` learns of b only by reading again.
  await there.getState().readAgain();
  const both = { a: "Ctrl+A", b: "Ctrl+B" };
  expect([here.getState().overrides, there.getState().overrides]).toEqual([both, both]);
});

/*
 * Runs the callout store against a storage held in memory, and checks which callout is chosen,
 * what a withdrawal removes and how closed keys are kept. Each test makes its own store, whose
 * first reading of the storage is asynchronous, so tests that depend on it wait for it.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { createSidebarCalloutStore, selectActiveSidebarCallout } from "./sidebar-callout-store";

const KEY = "@ruvak:sidebar-callout-dismissals";

function setUp(stored: Record<string, string> = {}) {
  const storage = createMemoryStore(stored);
  const store = createSidebarCalloutStore(storage);
  return {
    ...store.getState(),
    storage,
    // Takes the state anew at each call; the actions spread above are taken once, which is enough
    // for functions.
    active: () => selectActiveSidebarCallout(store.getState())?.id,
    hasRead: () => vi.waitFor(() => expect(store.getState().hasReadDismissals).toBe(true)),
  };
}

test("shows the most urgent callout, the earlier one among equals, and withdraws only what was meant", () => {
  const { show, clear, active } = setUp();
  show({ id: "hint", priority: 100 });
  show({ id: "other hint", priority: 100 });
  expect(active()).toBe("hint");
  const withdrawEarlier = show({ id: "warning", priority: 300 });
  const withdraw = show({ id: "warning", priority: 200 });
  // The second show has replaced the registration under this id, so the first withdrawal finds
  // another object there and does nothing.
  withdrawEarlier();
  expect(active()).toBe("warning");
  withdraw();
  expect(active()).toBe("hint");
  clear();
  expect(active()).toBeUndefined();
});

test("what was closed stays closed, also where it was closed before the stored keys were read", async () => {
  const { show, dismiss, active, hasRead, storage } = setUp({ [KEY]: '["old"]' });
  const onDismiss = vi.fn<() => void>();
  show({ id: "1", dismissalKey: "old", priority: 1 });
  show({ id: "2", dismissalKey: "new", priority: 1, onDismiss });
  expect(active()).toBeUndefined(); // so that nothing closed flashes up at the start
  dismiss("2");
  await hasRead();
  expect(onDismiss).toHaveBeenCalledOnce();
  show({ id: "3", dismissalKey: "new", priority: 1 });
  expect(active()).toBeUndefined();
  show({ id: "4", dismissalKey: "newer", priority: 1 });
  expect(active()).toBe("4");
  // The write waits in the queue behind the first reading and merges with what is stored, hence
  // "old" before "new".
  await vi.waitFor(() => expect(storage.entries.get(KEY)).toBe('["old","new"]'));
});

test("a record that is no list of keys counts as none", async () => {
  const { hasRead, storage } = setUp({ [KEY]: '{"a":1}' });
  await hasRead();
  expect(storage.entries.has(KEY)).toBe(false);
});

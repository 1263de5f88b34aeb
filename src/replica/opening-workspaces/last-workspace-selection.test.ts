/*
 * Checks how the store settles between a choice made by the person and the text in storage, and
 * what it does with text it cannot use.
 */
import { expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import { createLastWorkspaceSelectionStore, type LastWorkspaceSelectionStorage } from "./last-workspace-selection";

function storageWith(read: LastWorkspaceSelectionStorage["read"]) {
  return {
    read,
    write: vi.fn<LastWorkspaceSelectionStorage["write"]>(async () => {}),
    clear: vi.fn<LastWorkspaceSelectionStorage["clear"]>(async () => {}),
  };
}

test("a choice made while storage is read goes before what it holds, and is written once", async () => {
  // Keeps the read open, so that the choices below fall between its start and its end.
  const reading = createDeferred<string | null>();
  const storage = storageWith(() => reading.promise);
  const store = createLastWorkspaceSelectionStore(storage);
  const hydration = store.hydrate();
  // " h " is trimmed to "h", so the next call brings an equal selection and is skipped, and the
  // one after has a blank id and is refused. That leaves a single write.
  store.remember({ serverId: " h ", workspaceId: "new" });
  store.remember({ serverId: "h", workspaceId: "new" });
  store.remember({ serverId: "h", workspaceId: " " });
  expect(store.isHydrated()).toBe(false);
  reading.resolve('{"serverId":"h","workspaceId":"old"}');
  await hydration;
  expect([store.isHydrated(), store.getSelection()]).toEqual([true, { serverId: "h", workspaceId: "new" }]);
  expect(storage.write.mock.calls).toEqual([['{"serverId":"h","workspaceId":"new"}']]);
  expect(store.hydrate()).toBe(hydration);
});

// The schema is strict: one extra key makes the whole text unusable, and unusable text is cleared
// from storage.
test.each([
  ['{"serverId":"h","workspaceId":"w"}', { serverId: "h", workspaceId: "w" }, 0],
  ['{"serverId":"h","workspaceId":"w","extra":1}', null, 1],
  ["not json", null, 1],
])("%s reads as %o", async (text, selection, clears) => {
  const storage = storageWith(async () => text);
  const store = createLastWorkspaceSelectionStore(storage);
  await store.hydrate();
  expect(store.getSelection()).toEqual(selection);
  expect(storage.clear).toHaveBeenCalledTimes(clears);
});

/*
 * Checks that stored folds join with one made while they are still being read, and that the result
 * is written under the current names.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { createSidebarSectionsStore } from "./sidebar-sections-store";

test("what was folded is folded again, also under its former name, with what was folded meanwhile", async () => {
  const key = "sidebar-collapsed-sections";
  const state = { collapsedStatusGroupKeys: ["done"], collapsedProjectKeys: "damaged" };
  const storage = createMemoryStore({ [key]: JSON.stringify({ state }) });
  const store = createSidebarSectionsStore(storage);
  // Comes before the asynchronous reading has ended, so "p" has to outlive it.
  store.getState().toggleProjectCollapsed("p");
  await vi.waitFor(() => expect(store.getState().collapsedWorkspaceGroupKeys).toEqual(["done"]));
  store.getState().toggleWorkspaceGroupCollapsed("done");
  // "done" came folded from storage, so the toggle has opened it.
  const kept = { collapsedProjectKeys: ["p"], collapsedWorkspaceGroupKeys: [], collapsedPinned: false };
  await vi.waitFor(() => expect(JSON.parse(storage.entries.get(key)!).state).toEqual(kept));
});

/*
 * Checks how views of earlier shapes are taken over, and how the store starts from the former key
 * and tidies its filters.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { migrateSidebarViewState } from "./sidebar-view-state";
import { createSidebarViewStore } from "./sidebar-view-store";

// One "status" among the hosts' modes is enough to win, and the host filter beside such modes is
// dropped. An array is no record and gives the default view.
test.each([
  ["a mode for each host", { groupModeByServerId: { a: "project", b: "status" }, hostFilters: ["a"] }, "status", []],
  ["a mode that is gone", { groupMode: "label", hostFilter: "a" }, "project", ["a"]],
  ["something else", ["status"], "project", []],
])("an earlier view is taken over: %s", (_, stored, groupMode, hostFilters) => {
  expect(migrateSidebarViewState(stored)).toMatchObject({ groupMode, hostFilters });
});

test("starts from the former record, and leaves out only what is known to be gone", async () => {
  const former = JSON.stringify({ state: { groupMode: "status" }, version: 1 });
  const storage = createMemoryStore({ "sidebar-group-mode": former });
  const store = createSidebarViewStore(storage);
  await vi.waitFor(() => expect(store.getState().groupMode).toBe("status"));

  const { toggleLabelFilter, reconcileLabelFilter, reconcileHostFilters } = store.getState();
  // The empty name stands for workspaces without labels and stays, though the list of known names
  // lacks it.
  for (const name of ["Bug", "", "Old"]) toggleLabelFilter(name);
  reconcileLabelFilter(["BUG"]);
  const { labelFilter } = store.getState();
  expect(labelFilter.labels).toEqual(["bug", ""]);
  const told = vi.fn<() => void>();
  store.subscribe(told);
  // Nothing drops out this time, so the updater returns the same state and zustand tells no one.
  reconcileLabelFilter(["Bug"]);
  reconcileHostFilters([]);
  expect(told).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(storage.entries.get("sidebar-view")).toContain('"bug"'));
  expect(storage.entries.get("sidebar-group-mode")).toBe(former);
});

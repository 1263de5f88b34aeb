/*
 * Checks how a pane's tabs are derived from the workspace's tabs and layout, and that descriptors
 * are reused by identity when they show the same. Two small builders make tabs and panes, so each
 * case spells out only ids and targets.
 */
import { expect, test } from "vitest";
import { deriveWorkspacePaneState, keepPaneTabDescriptors } from "./pane-state";

const tab = (tabId: string, target: unknown = { kind: "agent", agentId: tabId }) =>
  ({ tabId, target, createdAt: 0 }) as Parameters<typeof deriveWorkspacePaneState>[0]["tabs"][number];
const pane = (id: string, tabIds: string[], focusedTabId: string | null = null) => ({
  kind: "pane" as const,
  pane: { id, tabs: [], tabIds, focusedTabId },
});

test("a pane shows its own tabs in its own order, and only what is still a tab", () => {
  const tabs = [tab("a"), tab("b"), tab(" "), tab("c", { kind: "agent" }), tab("d")];
  // Of the six ids only "d" and the first "a" survive: "gone" matches no tab, "c" has an agent
  // target without an agentId, " " is empty once trimmed, and the last "a" is a duplicate.
  const children = [pane("main", ["d", "gone", "c", "a", " ", "a"], "gone"), pane("side", ["b"], "b")];
  const root = {
    kind: "group" as const,
    group: { id: "g", direction: "horizontal" as const, sizes: [1, 1], children },
  };
  const layout = { root, focusedPaneId: "side" };

  const main = deriveWorkspacePaneState({ tabs, layout, paneId: " main " });
  expect(main.tabs.map(({ descriptor }) => descriptor.key)).toEqual(["d", "a"]);
  // The focused id is reported as the layout has it, even though that tab is gone; only the active
  // one falls back to the first.
  expect([main.focusedTabId, main.activeTabId]).toEqual(["gone", "d"]);
  expect(deriveWorkspacePaneState({ tabs, layout }).activeTabId).toBe("b");
  expect(deriveWorkspacePaneState({ tabs: [], pane: children[0]!.pane })).toMatchObject({ tabs: [], activeTab: null });
});

test("tabs that show the same as before are the same", () => {
  const describe = (...tabs: ReturnType<typeof tab>[]) =>
    deriveWorkspacePaneState({ tabs }).tabs.map(({ descriptor }) => descriptor);
  const before = describe(tab("a"), tab("new", { kind: "new_tab" }));
  expect(keepPaneTabDescriptors(before, [...before])).toBe(before);
  // The result follows the new order, and "b" in front does not stop the other two from being
  // found by key.
  const after = keepPaneTabDescriptors(before, describe(tab("b"), tab("a"), tab("new", { kind: "new_tab" })));
  expect(after.map((one) => before.includes(one))).toEqual([false, true, true]);
});

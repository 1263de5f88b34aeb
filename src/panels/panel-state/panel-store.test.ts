/*
 * Checks the panel store through its actions, each test with a fresh store over memory, and then
 * the reading of kept records by calling migratePanelState directly. The store tests follow the
 * revision of the compact panel, the remembered explorer tabs, and the limits of widths and paths.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { createPanelStore } from "./panel-store";
import { migratePanelState } from "./stored-panel-state";

const checkout = { serverId: "s", cwd: "/w", isGit: true };

test("a compact screen shows one panel at a time, and each change is known as the later one", () => {
  const store = createPanelStore(createMemoryStore());
  const { getState } = store;
  const heard = vi.fn<() => void>();
  store.subscribe(heard);
  getState().showMobileAgent();
  getState().closeAgentListForLayout(true);
  getState().exitFocusMode();
  // All three actions ask for what a new store already has, so no listener may hear of them.
  expect(heard).not.toHaveBeenCalled();

  getState().openCompactFileExplorer(checkout);
  getState().toggleMobileAgentList();
  getState().openAgentListForLayout(true);
  // The explorer makes revision 1 and the list 2; asking for the list again adds nothing.
  expect(getState().mobilePanel).toEqual({ target: "agent-list", revision: 2 });
  getState().toggleCompactFileExplorer(checkout);
  getState().toggleCompactFileExplorer(checkout);
  // The first toggle goes from the list to the explorer, revision 3, and the second back to the
  // agent, revision 4.
  expect(getState().mobilePanel).toEqual({ target: "agent", revision: 4 });
  expect(getState().desktop.agentListOpen).toBe(true);
  getState().toggleAgentListForLayout(false);
  expect(getState()).toMatchObject({ mobilePanel: { revision: 4 }, desktop: { agentListOpen: false } });
});

test("the explorer comes back on the tab that it was left on, as far as the checkout has it", () => {
  const { getState } = createPanelStore(createMemoryStore());
  const tabOf = (place: typeof checkout) => {
    getState().activateExplorerTabForCheckout(place);
    return getState().explorerTab;
  };
  getState().setExplorerTabForCheckout({ ...checkout, cwd: " /w ", tab: "pr" });
  getState().setExplorerTabForCheckout({ ...checkout, cwd: "/plain", isGit: false, tab: "changes" });
  getState().setExplorerTabForCheckout({ ...checkout, cwd: " ", tab: "files" });
  // Blanks around the directory are trimmed from the key, a blank directory is not remembered, and
  // without git "changes" is stored as "files".
  expect(getState().explorerTabByCheckout).toEqual({ "s::/w": "pr", "s::/plain": "files" });
  expect(tabOf(checkout)).toBe("pr");
  // The tab in front was "pr", so this shows that an unknown checkout does not inherit it.
  expect(tabOf({ ...checkout, cwd: "/new" })).toBe("changes");
  expect(tabOf({ ...checkout, cwd: "/new", isGit: false })).toBe("files");
});

test("widths stay within their bounds, and the first look into a tree begins at its root", () => {
  const { getState } = createPanelStore(createMemoryStore());
  const widths = [150, 700, NaN].map((width) => {
    getState().setSidebarWidth(width);
    getState().setTreeRailWidth(width);
    return [getState().sidebarWidth, getState().treeRailWidth];
  });
  expect(widths).toEqual([
    [200, 180],
    [600, 600],
    [200, 180],
  ]);
  getState().setExpandedPathsForWorkspace("s:w", (before) => [...before, "src"]);
  expect(getState().expandedPathsByWorkspace).toEqual({ "s:w": [".", "src"] });
});

const paths = { "s:w": ["src"] };

// The same rail width of 900 stays as it is at version 16, becomes 600 at 17, and at 15 a rail
// width is dropped while the sidebar's is kept. One strange member or value costs the whole
// record, the good width of 300 included.
test.each([
  [
    "of this version",
    16,
    { treeRailWidth: 900, desktop: {} },
    { treeRailWidth: 900, desktop: { agentListOpen: false } },
  ],
  ["of a later one", 17, { treeRailWidth: 900 }, { treeRailWidth: 600 }],
  ["from before the rail", 15, { treeRailWidth: 300, sidebarWidth: 300 }, { sidebarWidth: 300 }],
  [
    "of an early one",
    3,
    { explorerTabByCheckout: { k: "pr" }, sidebarWidth: 300, expandedPathsByWorkspace: paths },
    {},
  ],
  ["with an old name", 7, { desktop: { zoomed: true } }, { desktop: { focusModeEnabled: true } }],
  ["with two old names", 7, { desktop: { zoomed: true, focused: false } }, { desktop: { focusModeEnabled: false } }],
  ["with a strange member", 16, { sidebarWidth: 300, color: "red" }, {}],
  ["with a strange value", 16, { sidebarWidth: 300, explorerTab: "notes" }, {}],
])("of a record %s", (_, version, stored, restored) => {
  const state = migratePanelState(stored, version);
  expect(state).toMatchObject(restored);
  // toMatchObject passes over extra members, so the keys are compared as well to show that the
  // dropped ones are gone.
  expect(Object.keys(state)).toEqual(Object.keys(restored));
});
